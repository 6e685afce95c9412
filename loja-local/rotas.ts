import type { Pessoa } from './pessoas.ts';
import type { Sessao } from './sessoes.ts';

export type Corpo = Readonly<Record<string, unknown>>;

/** One call to the store, as a route's handler gets it: already checked, and with the person who calls. */
export interface Chamada {
  /** The person who is logged in; without a login, the person the device was paired for. */
  readonly pessoa: Pessoa;
  readonly aparelho: string;
  /** The login with which the call came; null for a call of the person the device was paired for. */
  readonly sessao: Sessao | null;
  /** The body without the login's token; an empty object when nothing was sent. */
  readonly corpo: Corpo;
  readonly busca: URLSearchParams;
}

/** A route's handler. It gets the ids of the path in their order, and returns what the app finds under `data`. */
export type Atender = (chamada: Chamada, ...ids: string[]) => unknown;

/**
 * A family's routes: `'POST /v1/app/stock/products/:id/adjust': (c, productId) => …`.
 * The first line that fits a call answers it, so a fixed path stands above one with an id.
 */
export type Rotas = Readonly<Record<`${'GET' | 'POST'} /v1/${string}`, Atender>>;

/** Thrown by a handler to refuse: the app reads `details.reason` and, for some reasons, more of `details`. */
export class Recusa extends Error {
  constructor(
    readonly status: number,
    reason: string,
    detalhes: Corpo = {},
  ) {
    super(reason);
    this.details = { ...detalhes, reason };
  }
  readonly details: Corpo;
}

/** Wraps a handler that the person's app profile can switch off. */
export const comFuncao =
  (chave: string, atender: Atender): Atender =>
  (c, ...ids) => {
    if (c.pessoa.funcoes[chave] === false) throw new Recusa(403, 'APP_FUNCTION_OFF', { function: chave });
    return atender(c, ...ids);
  };

/** Wraps a handler that only the profiles with this module of the store reach. */
export const comModulo =
  (modulo: string, atender: Atender): Atender =>
  (c, ...ids) => {
    if (!c.pessoa.modulos.includes(modulo)) throw new Recusa(403, 'FORBIDDEN');
    return atender(c, ...ids);
  };

export const soDono =
  (atender: Atender): Atender =>
  (c, ...ids) => {
    if (!c.pessoa.dono) throw new Recusa(403, 'OWNER_ONLY');
    return atender(c, ...ids);
  };

/** Wraps a handler that only people who may decide the registers' requests reach. */
export const soAprovadores = (atender: Atender): Atender => comModulo('APROVAR', comFuncao('aprovar', atender));

/** A text that the body must carry. */
export const texto = (corpo: Corpo, campo: string): string => {
  const valor = corpo[campo];
  if (typeof valor !== 'string' || valor.trim() === '') throw new Recusa(400, 'FIELD_INVALID', { field: campo });
  return valor;
};

export const procurarRota = <C>(
  rotas: Readonly<Record<string, (chamada: C, ...ids: string[]) => unknown>>,
  metodo: string,
  caminho: string,
) => {
  const partes = caminho.split('/');
  for (const [chave, atender] of Object.entries(rotas)) {
    const [seuMetodo, seuCaminho = ''] = chave.split(' ');
    const moldes = seuCaminho.split('/');
    if (seuMetodo !== metodo || moldes.length !== partes.length) continue;
    if (!moldes.every((m, i) => m === partes[i] || (m.startsWith(':') && partes[i] !== ''))) continue;
    const ids = partes.filter((_, i) => moldes[i]?.startsWith(':')).map(decodeURIComponent);
    return (c: C) => atender(c, ...ids);
  }
  return null;
};
