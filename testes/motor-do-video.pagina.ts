/** What the journeys of the offers video's engine call inside the page. */
export * from '../src/video/letras.ts';
export * from '../src/video/linha.ts';
export * from '../src/video/mascara.ts';
export * from '../src/video/quadro.ts';
export * from '../src/video/som.ts';
export * from '../src/video/voz.ts';
