import type { PosicaoDoAparelho } from '../../aparelho/localizacao';
import type { Dia } from '../../kit/dia';
import type {
  CarteiraDeCobranca,
  DiaAberto,
  DiaDeCobranca,
  FichaDeCobranca,
  FormaDaCobranca,
  ItemDaCarteira,
  MesDeCobranca,
  ReciboDeCobranca,
  ResultadoDaVisita,
  Situacao,
} from './contrato';

export interface TelaDaCobranca {
  t: 'cobranca';
}

export type Filtro = Situacao | 'TODOS';
export type Ordem = 'ATRASO' | 'PERTO' | 'BAIRRO';

/** One customer. The record stays the same for as long as the screen is open. */
export interface FichaAberta {
  t: 'ficha';
  item: ItemDaCarteira;
  /** The customer's sheet; null until it has come. */
  ficha: FichaDeCobranca | null;
  erro: string | null;
  /** The chosen instalments, by their `titleId`. */
  sel: Set<string>;
}

export interface Recebido {
  t: 'recebido';
  recibo: ReciboDeCobranca;
  /** What the customer's record says of notices. */
  consentimento: string | null;
}

export interface MesAberto {
  t: 'mes';
  mes: string;
  lido: MesDeCobranca | null;
  erro: string | null;
}

export interface EstadoDaCobranca {
  tela: { t: 'carteira' } | FichaAberta | Recebido | { t: 'dia' } | MesAberto;
  /** The last portfolio that came. `erroDaCarteira`: why the latest reading failed. Likewise for the day. */
  carteira: CarteiraDeCobranca | null;
  erroDaCarteira: string | null;
  dia: DiaDeCobranca | null;
  erroDoDia: string | null;
  filtro: Filtro;
  ordem: Ordem;
  busca: string;
  /** So many cards are drawn; the others follow as the collector comes near them. */
  cartoes: number;
  /** The collector's position. It orders the portfolio, and is sent with every receipt and visit. */
  aqui: PosicaoDoAparelho | null;
  /** The month that was looked at last. */
  mes: string;
  /** What the store is being asked for: to open the day, or for the accounts of the day with this id. */
  abrindo: 'dia' | `contas:${string}` | null;
}

// ---- sheets. What they send belongs to the customer and the day for which they were opened ----

interface Folha {
  erro: string | null;
  /**
   * Whether the sheet is sending. `demora`: the answer takes so long that the collector may close the sheet before it
   * comes.
   */
  enviando: false | 'agora' | 'demora';
}

export interface FolhaReceber extends Folha {
  t: 'cb-receber';
  /** The customer as shown when the sheet opened: an answer that comes later changes no amount being received. */
  de: FichaAberta;
  forma: FormaDaCobranca;
  /** The cash that the customer hands over, as typed. */
  entregue: string;
  referencia: string;
  /** The store takes no more cash from this collector. */
  semDinheiro: boolean;
}

export interface FolhaVisita extends Folha {
  t: 'cb-visita';
  item: ItemDaCarteira;
  outcome: ResultadoDaVisita;
  returnOn: Dia | null;
  /** The days that are offered for the next visit. */
  datas: readonly Dia[];
}

export interface FolhaMarcar extends Folha {
  t: 'cb-marcar';
  de: FichaAberta;
  lendo: boolean;
  posicao: PosicaoDoAparelho | null;
  consentimento: boolean;
}

export interface FolhaPrestar extends Folha {
  t: 'cb-prestar';
  /** The day as it was when the sheet opened: its amount does not change while the collector counts the money. */
  dia: DiaAberto;
}

export type FolhaDaCobranca = FolhaReceber | FolhaVisita | FolhaMarcar | FolhaPrestar;
