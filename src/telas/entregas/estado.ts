import type { Aviso } from '../../kit/aviso';
import type { Marcacao } from '../../kit/marcacao';
import { type Comprovante, comprovanteVazio } from './comprovante';
import type { EntregaAPegar } from './conferencia';
import type { AvisoDoCliente, SituacaoDaAprovacao } from './contrato';
import type { RotaProjetada } from './modelo';

/**
 * The courier's screen is open. Its record holds nothing else: the day goes on while another screen is open, so the
 * controller keeps its state.
 */
export interface TelaDasEntregas {
  t: 'entregador';
}

export type TelaDoEntregador =
  | 'inicio'
  | 'carga'
  | 'diferencas'
  | 'avisos'
  | 'dia'
  | 'parada'
  | 'comprovante'
  | 'ocorrencia'
  | 'mes'
  | 'ajuda'
  | 'pegar';

/** The courier's own tabs. */
export type Secao = 'carga' | 'dia' | 'mes';

/** A stop stands open: its own screen, or its proof. */
export const naParada = (tela: TelaDoEntregador) =>
  tela === 'parada' || tela === 'comprovante' || tela === 'ocorrencia';

/** Where the courier is in the app, and what they have begun there. It is the same with a store and in the demo. */
export interface Andamento {
  tela: TelaDoEntregador;
  /** The stop that was opened last. */
  paradaId: string | null;
  /** The stop whose items the load screen lists. */
  clienteCarga: string | null;
  comprovante: Comprovante;
  /** What became of the last code that was read. */
  ultimoBipe: Aviso | null;
  /** Codes are being read one after the other. */
  leitura: boolean;
  pegarPendente: EntregaAPegar | null;
}

export const andamentoInicial = (clienteCarga: string | null = null): Andamento => ({
  tela: 'inicio',
  paradaId: null,
  clienteCarga,
  comprovante: comprovanteVazio(),
  ultimoBipe: null,
  leitura: false,
  pegarPendente: null,
});

/** A send that the store has refused. `comprovante`: the id by which a proof is discarded; null for any other send. */
export interface Recusado {
  texto: string;
  comprovante: string | null;
}

/** What the screens show only with a store, not in the demo. */
interface NaLoja {
  demonstracao: false;
  avisosClientes: readonly AvisoDoCliente[];
  avisosErro: string | null;
  localizacaoAviso: string | null;
  /** The code of the delivery that the courier is taking over. */
  codigo: string;
  /** What the manager was asked about the load, the stub or the code that is on screen. */
  pedido: SituacaoDaAprovacao | null;
  /** The action that waits for the store's answer. Until it comes, no other one that needs an answer begins. */
  ocupado: string | null;
  /** The proof is being written to the phone. */
  guardando: boolean;
  recusados: readonly Recusado[];
  /** What the courier must know before they leave this phone, for example that it is full. */
  avisosDoAparelho: readonly string[];
}
interface NaDemonstracao {
  demonstracao: true;
  /** The form that takes a delivery over. */
  pegar(): Marcacao;
}

interface Arredores {
  nome: string;
  /** The person also collects. */
  combinado: boolean;
  /** The bottom bar is not the courier's, so the screens have tabs of their own. */
  comAbas: boolean;
  /** The window has room for the route beside the screen. */
  largo: boolean;
  podePegar: boolean;
}

/** All that a screen of the courier is drawn from. */
export type EstadoDoEntregador = Andamento & Arredores & (NaLoja | NaDemonstracao) & { rota: RotaProjetada };
/** The store has no route for the courier, or has not answered yet. */
export type EstadoSemRota = Andamento & Arredores & NaLoja;
