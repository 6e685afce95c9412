import type { Consulta } from '../../porta/consulta';
import type { ConsultaDoCatalogo, TabelaDeProdutos } from './contrato';

export interface TelaDoCatalogo {
  t: 'produtos';
}

/** The page that is shown, with what it answers. */
export type PaginaDoCatalogo = TabelaDeProdutos & { readonly de: ConsultaDoCatalogo };

/** It outlives the screen: whoever comes back from a product's sheet finds the row where it was. */
export interface EstadoDoCatalogo extends Consulta {
  /** What is asked for; the page shown may still be that of an earlier question. */
  pede: ConsultaDoCatalogo;
  pagina: PaginaDoCatalogo | null;
  /** The chosen product: its row may move. */
  sel: string | null;
}
