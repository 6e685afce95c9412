import type { Aviso } from '../../kit/aviso';
import type { Marcacao } from '../../kit/marcacao';
import { type Comprovante, comprovanteVazio } from './comprovante';
import type { EntregaAPegar } from './conferencia';
import type { AvisoDoCliente, SituacaoDaAprovacao } from './contrato';
import type { RotaProjetada } from './modelo';

/** The day itself goes on while another screen is open; its state is the controller's. */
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

/** What the courier moves about in, the same with a store and in the demo. */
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

/** Something that the store has refused, in words. A proof is given up by the id it was sent under. */
export interface Recusado {
  texto: string;
  comprovante: string | null;
}

/** What only a store has to tell. */
interface NaLoja {
  demonstracao: false;
  avisosClientes: readonly AvisoDoCliente[];
  avisosErro: string | null;
  localizacaoAviso: string | null;
  /** Of the delivery that is being taken over. */
  codigo: string;
  /** What the manager was asked about the load, the stub or the code that is on screen. */
  pedido: SituacaoDaAprovacao | null;
  /** The action that waits for the store's answer. Until then none other of its kind begins. */
  ocupado: string | null;
  /** The proof is being written to the phone. */
  guardando: boolean;
  recusados: readonly Recusado[];
  /** To be known before the phone is left alone. */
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
  /** The bottom bar is not the courier's: the screens bring their own way from one to the next. */
  comAbas: boolean;
  /** The window has room for the route beside the screen. */
  largo: boolean;
  podePegar: boolean;
}

/** All that a screen of the courier is drawn from. */
export type EstadoDoEntregador = Andamento & Arredores & (NaLoja | NaDemonstracao) & { rota: RotaProjetada };
/** The store has no route for the courier, or has not answered yet. */
export type EstadoSemRota = Andamento & Arredores & NaLoja;
