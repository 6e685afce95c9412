import type { AbaDoSino, AlertaDoSino, EscopoDosAjustes, HorasDoSino, NumerosDosAlertas } from './contrato';

/** The bell's sheet. The lists themselves are in `listas.ts`: they stay on the screen while they are read anew. */
export interface FolhaDoSino {
  t: 'sino';
  aba: AbaDoSino;
  /** The alert that a notice leads to, until it is found. */
  procurado: string | null;
  passo: PassoDoSino;
  /** The end of a long list is drawn too. At first only its first lines are, so that the sheet opens at once. */
  inteira: boolean;
}
export type PassoDoSino =
  | { passo: 'lendo' | 'lida' }
  /** The alert of the tapped notice is in neither list any more. */
  | { passo: 'sumiu' }
  /** `tentar`: the action that tries again what failed. */
  | { passo: 'falhou'; motivo: string; tentar: 'sn-atualizar' | 'sn-vistos' };

export interface FolhaDoAlerta {
  t: 'sino-det';
  /** The list that the alert was opened from, and to which the way back leads. */
  aba: AbaDoSino;
  /** The alert as it was when it was opened: its button must not change under a finger. */
  a: AlertaDoSino;
}

/** The sheet of a store without the bell. */
export interface FolhaDosAlertas {
  t: 'alertas';
  numeros: NumerosDosAlertas | 'lendo' | { erro: string };
}

export interface EstadoDeMeusAlertas {
  /** The areas whose kinds are shown. */
  abertos: string[];
  /** The owner is looking at the staff's settings, not at their own. */
  equipe: boolean;
  /** The kind of alert for which the screen was opened; it is marked. */
  foco: string | null;
  /** Why the settings did not come. */
  erro: string | null;
  /** Why the store refused a change, by the setting that it was about. */
  recusas: Partial<Record<string, string>>;
}
export interface TelaDeMeusAlertas {
  t: 'meus-alertas';
  m: EstadoDeMeusAlertas;
}

// These sheets keep the values that they opened with: an answer that comes meanwhile must not replace what is typed.
export interface FolhaDoLimite {
  t: 'ma-limite';
  kind: string;
  valor: string;
  erro: string | null;
}
export interface FolhaDosHorarios {
  t: 'ma-horario';
  escopo: EscopoDosAjustes;
  horas: HorasDoSino;
  erro: string | null;
}

export type FolhasDoSino = FolhaDoSino | FolhaDoAlerta | FolhaDosAlertas | FolhaDoLimite | FolhaDosHorarios;
