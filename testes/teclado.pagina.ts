/** What the journeys of a wide window's keys call inside the page. */
export * from '../src/pagina/leitor.ts';
export * from '../src/pagina/teclado.ts';
