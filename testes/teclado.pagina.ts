/** What the journeys of a wide window's keys call inside the page. */
export * from '../src/casca/leitor.ts';
export * from '../src/casca/teclado.ts';
