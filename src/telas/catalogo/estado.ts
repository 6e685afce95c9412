import type { Consulta } from '../../porta/consulta';
import type { ConsultaDoCatalogo, TabelaDeProdutos } from './contrato';

export interface TelaDoCatalogo {
  t: 'produtos';
}

/** The page that is shown, and the question that it answers. */
export type PaginaDoCatalogo = TabelaDeProdutos & { readonly de: ConsultaDoCatalogo };

/** The state of the table. It is kept when the screen closes: back from a product's sheet, the same row is chosen. */
export interface EstadoDoCatalogo extends Consulta {
  /** The newest question. Until its answer arrives, `pagina` still shows an earlier one. */
  pede: ConsultaDoCatalogo;
  pagina: PaginaDoCatalogo | null;
  /** The id of the chosen product, not its row number: a new order moves the row. */
  sel: string | null;
}
