import type { ResultadoDaPorta } from '../../porta/resultado';

/** What a TV's QR begins with; its code follows. */
export const PREFIXO_QR_TV = 'ARUVE-TV:';
export const CODIGO_TV_TAMANHO = 6;

/** Which store it is, for the cloud and for the TVs that show it. */
export interface LojaNaNuvem {
  physicalSiteId: string;
  storeNodeId: string;
}

/** A listed store that a TV can show. */
export interface LojaParaTv extends LojaNaNuvem {
  id: string;
  nome: string;
  online: boolean | null;
}

/** How a TV shows several stores: one after the other, or all of them side by side. */
export type ModoDaTv = 'ALTERNAR' | 'LADO';
export const SEGUNDOS_POR_LOJA = [15, 30, 60] as const;
export type SegundosPorLoja = (typeof SEGUNDOS_POR_LOJA)[number];

/** How a TV shows its stores. */
export interface AjustesDaTv {
  nome: string;
  modo: ModoDaTv;
  segundos: SegundosPorLoja;
  /** The TV shows no amounts, only percentages and counts. */
  oculto: boolean;
}

export interface TvEncontrada {
  tvId: string;
  codigo: string;
  plataforma: string;
  expiraEm: string;
}

export interface TvLigada extends AjustesDaTv {
  tvId: string;
  plataforma: string;
  lojas: LojaNaNuvem[];
  desde: string;
  ligadaPor: string;
}

export interface LigacaoDaTv extends AjustesDaTv {
  tvId: string;
  /** The code on the TV's screen; null for a TV that is linked already. */
  codigo: string | null;
  lojas: readonly LojaParaTv[];
  grupo: string;
  pessoa: string;
}

/** The owner's TVs, as the cloud knows them. */
export interface PortaDoModoTv {
  encontrar(codigo: string): Promise<ResultadoDaPorta<TvEncontrada>>;
  /** Before the cloud links the TV, each store has to let it in. A refusal names the first store that does not. */
  ligar(ligacao: LigacaoDaTv): Promise<ResultadoDaPorta<TvLigada>>;
  listar(): Promise<ResultadoDaPorta<TvLigada[]>>;
  desligar(tv: TvLigada): Promise<ResultadoDaPorta>;
}

/** Lets a TV show the sales of one store, or no longer. Only the store's owner may do that. */
export interface TvNaLoja {
  autorizar(tvId: string): Promise<ResultadoDaPorta>;
  revogar(tvId: string): Promise<ResultadoDaPorta>;
}
