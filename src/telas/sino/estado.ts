import type { AbaDoSino, AlertaDoSino, EscopoDosAjustes, HorasDoSino, NumerosDosAlertas } from './contrato';

/** The bell's sheet. What the store said last of each list stands beside the controller, and stays while it is read anew. */
export interface FolhaDoSino {
  t: 'sino';
  aba: AbaDoSino;
  /** The alert that a notice leads to, until it is found. */
  procurado: string | null;
  passo: PassoDoSino;
  /** Of a long list the first lines are drawn at once, and the others when those are on the screen. */
  inteira: boolean;
}
export type PassoDoSino =
  | { passo: 'lendo' | 'lida' }
  /** What was looked for is in neither list any more. */
  | { passo: 'sumiu' }
  /** `tentar` does again what did not work. */
  | { passo: 'falhou'; motivo: string; tentar: 'sn-atualizar' | 'sn-vistos' };

export interface FolhaDoAlerta {
  t: 'sino-det';
  /** Where it came from, and where the way back leads. */
  aba: AbaDoSino;
  /** As it was when it opened: its button must not change under a finger. */
  a: AlertaDoSino;
}

/** For stores without the bell. */
export interface FolhaDosAlertas {
  t: 'alertas';
  numeros: NumerosDosAlertas | 'lendo' | { erro: string };
}

export interface EstadoDeMeusAlertas {
  /** The open groups. */
  abertos: string[];
  /** The owner looks at the staff's. */
  equipe: boolean;
  /** A kind to point out. */
  foco: string | null;
  /** Why the settings did not come. */
  erro: string | null;
  /** Why the store did not take a change, by what it was about. */
  recusas: Partial<Record<string, string>>;
}
export interface TelaDeMeusAlertas {
  t: 'meus-alertas';
  m: EstadoDeMeusAlertas;
}

// What these were filled with stays: an answer that comes meanwhile must not write over what is typed.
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
