import type { FormaDePagamento } from '../../porta/formas';
import type { CentroDeCusto, ListaDeContas, ResumoDasContas } from './contrato';

export type AbaDasContas = 'VENCIDAS' | 'AVENCER' | 'PAGAS';
export type FiltroDasContas = 'TODOS' | '7' | 'MES' | 'MES_ANT';

export interface EstadoDasContas {
  aba: AbaDasContas;
  filtro: FiltroDasContas;
  /** The bills of this tab and filter; null until they come. */
  lista: ListaDeContas | null;
  /** The last summary that came. It is about all open bills, so it stays when the tab changes. */
  resumo: ResumoDasContas | null;
  /** The chosen bill in the table of a wide window. */
  sel: string | null;
  /** The place in the list where the last paid bill stood: the arrow keys go on from there. */
  vaga: number;
  /**
   * The sheets of payments that are on their way or were refused, by `parteAberta`. A person who comes back to such a
   * bill finds its sheet again.
   */
  pagamentos: Map<string, FolhaPagar>;
  /** The form that lies below another feature's sheet, as the bell. */
  coberta: FolhaDasContas | null;
  loading: boolean;
  erro: string | null;
  /** Cost centres and payment methods; null until they come: the sheets then offer none. */
  centros: CentroDeCusto[] | null;
  formas: FormaDePagamento[] | null;
}
export interface TelaDasContas {
  t: 'contas';
  c: EstadoDasContas;
}

/** What the person typed, by the names of the fields. */
export type CamposDaNova = Record<
  'nome' | 'descricao' | 'valor' | 'vencimento' | 'centro' | 'parcelas' | 'data' | 'formaPaga' | 'forma',
  string
>;
export type CamposDoPagamento = Record<'data' | 'forma' | 'valor' | 'juros' | 'desconto' | 'nota', string>;

interface Escrita {
  erro: string | null;
  /** The payment is on its way: the sheet stays until the store has answered. */
  enviando: boolean;
  /** The error is the store's. One of the form itself is corrected, and sent again at once. */
  recusada?: boolean;
}
export interface FolhaNovaConta extends Escrita {
  t: 'cp-nova';
  r: CamposDaNova;
  /** "Já está paga" is ticked: the bill was paid before it was written down. */
  paga: boolean;
}
export interface FolhaPagar extends Escrita {
  t: 'cp-pagar';
  titleId: string;
  r: CamposDoPagamento;
}
export type FolhaDasContas = FolhaNovaConta | FolhaPagar;
