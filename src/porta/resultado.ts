/** What writes and feature operations answer. `motivo` is the phrase to show, `codigo` the store's reason. */
export type ResultadoDaPorta<T = null> = { ok: true; data: T } | Recusa;
export interface Recusa {
  ok: false;
  motivo: string;
  codigo?: string;
  detalhes?: Record<string, unknown>;
}

/** What plain reads throw. `status` is 0 when no answer came or the refusal is the device's own. */
export class FalhaDaLoja extends Error {
  constructor(
    readonly motivo: string,
    readonly status: number,
    readonly reason: string | null = null,
    readonly detalhes: Record<string, unknown> | null = null,
  ) {
    super(motivo);
    this.name = 'FalhaDaLoja';
  }
}

/** A refusal as a result. What did not come from the store gets the operation's own phrase. */
export const falhaApp = (erro: unknown, padrao = 'Não deu para falar com a loja agora.'): Recusa => {
  if (!(erro instanceof FalhaDaLoja)) return { ok: false, motivo: padrao };
  return { ok: false, motivo: erro.motivo, ...(erro.reason && { codigo: erro.reason }) };
};

/** For operations that never throw: what came, or why it did not. */
export const comoResultado = <T>(
  pedido: Promise<T>,
  falha: (erro: unknown) => Recusa = falhaApp,
): Promise<ResultadoDaPorta<T>> => pedido.then(data => ({ ok: true, data }), falha);

/**
 * Refused for as long as the login lasts. A refusal for the hour or the place passes by itself, and
 * so may a revocation: asking on is right.
 */
export const recusadaDeVez = (falha: unknown): boolean =>
  falha instanceof FalhaDaLoja && falha.status === 403 && !falha.detalhes?.access && falha.reason !== 'DEVICE_REVOKED';

/** What to tell the person about an operation that threw. */
export const fraseDaFalha = (falha: unknown, padrao = 'Não deu para falar com a loja agora. Tente de novo.'): string =>
  (falha instanceof Error && falha.message) || padrao;

const INCERTOS = ['NONCE_REUSED', 'STORE_OFFLINE', 'STORE_TIMEOUT', 'RATE_LIMITED'];
/** The answer got lost: the store may have done the write or not. Everything else is a refusal. */
export const talvezFeita = (falha: unknown): boolean =>
  !(falha instanceof FalhaDaLoja) ||
  falha.status >= 500 ||
  falha.status === 429 ||
  INCERTOS.includes(falha.reason ?? '');

/** The write was never done, for want of the approval that its body should have carried. */
export const faltaAprovacao = (codigo: string | null | undefined): boolean =>
  codigo === 'APPROVAL_REQUIRED' || codigo === 'APPROVAL_INVALID';
