/** What the journeys of the redraw call inside the page. */
export * from '../src/casca/redesenho.ts';
export * from '../src/casca/sem-perder-toque.ts';
export * from '../src/casca/toque-no-que-mexeu.ts';
export { esc, html } from '../src/kit/marcacao.ts';
export * from '../src/kit/remendo.ts';
