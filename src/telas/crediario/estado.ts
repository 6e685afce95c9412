import type { Leitura } from '../../porta/consulta';
import type { FormaDePagamento } from '../../porta/formas';
import type { RecebiveisDoCliente } from '../../porta/recebiveis';
import type { CaixaDoRecibo, Concessoes, CrediarioDeHoje, LinhaDoCrediario, ResumoDoDia } from './contrato';
import type { Escolha, Ordem } from './lista';

/** The whole feature is one inner screen: back from a customer, the person finds the list where they left it. */
export interface TelaDoCrediario {
  t: 'cred';
  aberta: { tela: 'painel' } | { tela: 'lista' } | EstadoDoReceber | ReciboNaTela;
}

/** Receiving from one customer. Each opening has a record of its own. */
export interface EstadoDoReceber {
  tela: 'receber';
  linha: LinhaDoCrediario;
  view: RecebiveisDoCliente | null;
  /** The marked instalments, by `titleId`. */
  marcadas: Set<string>;
  /** The amount as typed. */
  valor: string;
  /** The chosen payment method. Null stands for cash, where the store takes it. */
  formaId: string | null;
  /** What prints the receipt: "NAO", "CAIXA:<stationId>" or "BT:<id>". */
  impressora: string;
  erro: string | null;
}

export interface Impressao {
  tipo: 'imprimindo' | 'certo' | 'erro';
  texto: string;
}
export interface ReciboNaTela {
  tela: 'recebido';
  cliente: string;
  linhas: string[];
  /** The amount received, in cents. */
  total: number;
  /** The store has answered that the payment is booked. Without that answer only the lower instalments tell of it. */
  confirmado: boolean;
  /** What prints the receipt, as in `EstadoDoReceber`. */
  impressora: string;
  /** How the printing goes; null while none was asked for. */
  impresso: Impressao | null;
}

/** What the feature remembers during one login; the next login begins with a new record. */
export interface EstadoDoCrediario extends Escolha {
  /** The last card that came; `erro` tells why there is no newer one. */
  hoje: CrediarioDeHoje | null;
  erro: string | null;
  /** Ids of the customers who have paid since that card came: the card still shows their old debt. */
  pagaram: Set<string>;
  dia: ResumoDoDia | null;
  erroDoDia: string | null;
  ord: Ordem;
  /** So many rows are drawn; the person may ask for more. */
  naTela: number;
  acesso: Concessoes | null;
  formas: Leitura<readonly FormaDePagamento[]>;
  caixas: Leitura<readonly CaixaDoRecibo[]>;
  /** The pocket printers paired with this phone. */
  bt: readonly { id: string; nome: string }[];
  /** The customer whose payment is on its way: there is never a second one. */
  recebendo: LinhaDoCrediario | null;
}

export const LINHAS_NA_TELA = 80;

export const estadoCredInicial = (): EstadoDoCrediario => ({
  hoje: null,
  erro: null,
  pagaram: new Set(),
  dia: null,
  erroDoDia: null,
  aba: null,
  filtroDia: null,
  ord: { col: 'NOME', desc: false },
  naTela: LINHAS_NA_TELA,
  acesso: null,
  formas: { fase: 'buscando' },
  caixas: { fase: 'buscando' },
  bt: [],
  recebendo: null,
});

/** The credit's figures stand on this person's Home. */
export const painelNoInicio = ({ acesso }: EstadoDoCrediario) => acesso?.['inicio.crediario'] === true;
/** The store has granted this person to receive payments. It checks that again when a payment comes. */
export const podeReceberApp = ({ acesso }: EstadoDoCrediario) => acesso?.['crediario.receber'] === true;
