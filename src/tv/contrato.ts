/** What the cloud answers to a TV that asks for a code. */
export interface CodigoDaTv {
  pairingId: string;
  /** Proves to the cloud that the same TV asks again; never shown. */
  secret: string;
  code: string;
  expiresAt: string;
  qrText: string;
}

/** What has become of the code. */
export type SituacaoDoCodigo =
  { state: 'WAITING' | 'EXPIRED' } | { state: 'LINKED'; kind?: 'OFERTAS' | string; token: string };

export type PareamentoDaTv = CodigoDaTv | SituacaoDoCodigo;

/** The drawer of one register, against the cash that it may hold. Money only where the TV shows values. */
export interface SangriaDaTv {
  nivel: 'OK' | 'ALERTA' | 'LIMITE';
  /** May pass 100. */
  pct: number;
  dinheiro?: string;
  limite?: string;
  sugerido?: string;
}

export interface CaixaDaTv {
  /** Its number, or its name. */
  numero: string;
  operador: string | null;
  estado: 'ABERTO' | 'PENDENCIA' | 'FECHADO';
  vendas: number;
  abertoEm: string | null;
  ultimaVenda: string | null;
  /** Requests that wait for an approval. */
  aprovar: number;
  sangria: SangriaDaTv | null;
  /** Money, or where the TV hides values the share of the store's day. */
  total?: string;
  pctDia?: number;
}

export interface LojaDaTv {
  id: string;
  nome: string;
  situacao: 'OK' | 'SEM_RESPOSTA';
  semRespostaDesde: string | null;
  /** False while the store has never answered: it has no figures, not zeros. */
  temDados: boolean;
  numeroVendas: number;
  caixasAbertos: number;
  caixasTotal: number;
  /** Against the same day of last week; null without one. */
  variacaoPct: number | null;
  aprovar: number;
  aprovarPorCaixa: { caixa: string; pedidos: number }[];
  caixas: CaixaDaTv[];
  /** Money, or where the TV hides values the share of all its stores. */
  total?: string;
  ticketMedio?: string;
  pctGrupo?: number;
}

export interface PainelDaTv {
  contrato: string;
  atualizadoEm: string;
  tv: { nome: string; grupo: string; modo: 'ALTERNAR' | 'LADO'; segundos: number; oculto: boolean };
  grupo: { total?: string; numeroVendas: number; caixasAbertos: number; caixasTotal: number; aprovar: number };
  lojas: LojaDaTv[];
}

/** One text that the TV keeps. Without storage it lasts as long as the page. */
export interface GuardaDaTv {
  ler(): string | null;
  gravar(texto: string | null): void;
}
