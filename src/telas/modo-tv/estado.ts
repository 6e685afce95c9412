import type { AjustesDaTv, LojaNaNuvem, LojaParaTv, TvEncontrada, TvLigada } from './contrato';

/** The last answer, and why there is no newer one. Without both it is on its way. */
export interface Lida<T> {
  lista: readonly T[] | null;
  falha: string | null;
}

export type LugarDoModoTv =
  | { t: 'inicio' }
  | { t: 'ligar'; tv: TvEncontrada }
  | { t: 'editar'; tv: TvLigada }
  /** `confirmar`: the TV that a second tap switches off. */
  | { t: 'tvs'; confirmar: string | null };

/** One visit: what was chosen for one TV is offered for the next. */
export interface EstadoModoTv extends AjustesDaTv {
  t: 'modo-tv';
  tela: LugarDoModoTv;
  /** As typed, normalised. */
  codigo: string;
  /** In the order in which they were chosen; null while that is all there are, also those still to come. */
  marcadas: readonly LojaNaNuvem[] | null;
  lojas: Lida<LojaParaTv>;
  tvs: Lida<TvLigada>;
  /** Why the last tap came to nothing. */
  erro: string | null;
  /** A find, a link or a switch-off is on its way. */
  enviando: boolean;
  lendoQr: boolean;
}
