import '../estilos/lojas-na-tv.css';
import { esc, html, type Marcacao } from './marcacao';

/** A class that sets `--cor`, by the store's place in the list; the ninth has the first one's. */
export const corNaTv = (i: number): Marcacao => html`na-tv-${esc(i % 8)}`;
