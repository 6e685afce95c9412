/** What the journeys of the offers screens call inside the page. */
import '../src/tv/ofertas/ofertas.css';
import '../src/tv/ofertas/pagina.css';

export * from '../src/tv/ofertas/exemplo.ts';
export * from '../src/tv/ofertas/modelos.ts';
export * from '../src/tv/ofertas/palco.ts';
