/** What the journeys of the redraw call inside the page. */

export { esc, html } from '../src/kit/marcacao.ts';
export * from '../src/kit/remendo.ts';
export * from '../src/pagina/redesenho.ts';
export * from '../src/pagina/sem-perder-toque.ts';
export * from '../src/pagina/toque-no-que-mexeu.ts';
