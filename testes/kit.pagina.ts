/** What the journeys of the kit call inside the page. */
export * from '../src/kit/area-da-camera.ts';
export * from '../src/kit/camera-de-foto.ts';
export * from '../src/kit/compartilhar.ts';
export * from '../src/kit/copiar.ts';
export * from '../src/kit/logo-pdf.ts';
