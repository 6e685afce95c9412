import type { AjustesDaTv, LojaNaNuvem, LojaParaTv, TvEncontrada, TvLigada } from './contrato';

/** The last list that came, and why a newer one did not. While both are null, the first answer is on its way. */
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

/** The state of one visit to this screen: what the person chose for one TV is offered for the next. */
export interface EstadoModoTv extends AjustesDaTv {
  t: 'modo-tv';
  tela: LugarDoModoTv;
  /** The code as typed, in capitals and without anything but letters and digits. */
  codigo: string;
  /** The chosen stores, in the order of choosing. Null stands for all stores, also those that are not read yet. */
  marcadas: readonly LojaNaNuvem[] | null;
  lojas: Lida<LojaParaTv>;
  tvs: Lida<TvLigada>;
  /** Why the last tap did not work. */
  erro: string | null;
  /** A search for a TV, a link or a switch-off is on its way. */
  enviando: boolean;
  lendoQr: boolean;
}
