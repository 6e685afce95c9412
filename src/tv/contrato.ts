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

/** An amount or a percentage that the cloud could not work out is null. */
export type Dinheiro = string | null;
export type Percentual = number | null;

/** The drawer of one register, against the cash that it may hold. The amounts come only where the TV shows values. */
export interface SangriaDaTv {
  nivel: 'OK' | 'ALERTA' | 'LIMITE';
  /** How full the drawer is, which may be over 100. */
  pct: Percentual;
  dinheiro?: Dinheiro;
  limite?: Dinheiro;
  sugerido?: Dinheiro;
}

export interface CaixaDaTv {
  /** The register's number, or its name. */
  numero: string;
  operador: string | null;
  estado: 'ABERTO' | 'PENDENCIA' | 'FECHADO';
  vendas: number;
  abertoEm: string | null;
  ultimaVenda: string | null;
  /** Requests that wait for an approval. */
  aprovar: number;
  sangria: SangriaDaTv | null;
  /** What the register has sold: money or, where the TV hides values, the share of the store's day (`pctDia`). */
  total?: Dinheiro;
  pctDia?: Percentual;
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
  /** By how much the sales differ from the same day of last week; null without one. */
  variacaoPct: Percentual;
  aprovar: number;
  aprovarPorCaixa: { caixa: string; pedidos: number }[];
  caixas: CaixaDaTv[];
  /** What the store has sold: money or, where the TV hides values, the share of all its stores (`pctGrupo`). */
  total?: Dinheiro;
  ticketMedio?: Dinheiro;
  pctGrupo?: Percentual;
}

export interface PainelDaTv {
  contrato: string;
  atualizadoEm: string;
  tv: { nome: string; grupo: string; modo: 'ALTERNAR' | 'LADO'; segundos: number; oculto: boolean };
  grupo: { total?: Dinheiro; numeroVendas: number; caixasAbertos: number; caixasTotal: number; aprovar: number };
  lojas: LojaDaTv[];
}

/** One text that the TV keeps. Without storage it lasts as long as the page. */
export interface GuardaDaTv {
  ler(): string | null;
  gravar(texto: string | null): void;
}
