/** What writes and feature operations answer. `motivo` is the phrase to show, `codigo` the store's reason. */
export type ResultadoDaPorta<T = null> = { ok: true; data: T } | Recusa;
export interface Recusa {
  ok: false;
  motivo: string;
  codigo?: string;
  detalhes?: Record<string, unknown>;
  /** The answer got lost, and the store may have done the write. Without this it was not done. */
  talvezFeita?: true;
}

/** What plain reads throw. `status` is 0 when no answer came or the refusal is the device's own. */
export class FalhaDaLoja extends Error {
  /** An earlier try of the same write got no answer, and this failure tells nothing of it. */
  tentadaAntes = false;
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

// ---- what a failure means ----

/** The person, or any phone, may not do this: only another login can change it. */
const SEM_DIREITO = ['FORBIDDEN', 'PERMISSION_DENIED', 'ROUTE_NOT_ALLOWED', 'APP_FUNCTION_OFF'];
const NA_PORTA = [
  ...SEM_DIREITO,
  'SESSION_EXPIRED',
  'ACCESS_NOT_ALLOWED',
  'NOT_PAIRED_PERSON',
  'DEVICE_UNKNOWN',
  'DEVICE_REVOKED',
  'DEVICE_IN_STORE_ONLY',
  'SIGNATURE_INVALID',
  'CLOCK_SKEW',
  'RATE_LIMITED',
];
/** `NONCE_REUSED`: the connection broke and the browser repeated the request by itself. The first may have arrived. */
const SEM_RESPOSTA = ['STORE_OFFLINE', 'STORE_TIMEOUT', 'STORE_CHANGED', 'NONCE_REUSED'];

/**
 * What became of a write that failed.
 * - `talvez-feita`: the answer got lost.
 * - `na-porta`: refused for who asks, from where or when. Nobody looked at the write: the same one may pass
 *   later, and whether an earlier try of it was done stays as open as it was.
 * - `recusada`: the store refused the write itself.
 */
export type Desfecho = 'talvez-feita' | 'na-porta' | 'recusada';

export const desfecho = (falha: unknown): Desfecho => {
  if (!(falha instanceof FalhaDaLoja)) return 'talvez-feita';
  const { status, reason, detalhes } = falha;
  if (detalhes?.access || NA_PORTA.includes(reason ?? '')) return 'na-porta';
  if (status >= 500 || SEM_RESPOSTA.includes(reason ?? '')) return 'talvez-feita';
  // A store that has judged the write gives a reason. Without one, something on the way or the app itself refused it.
  return reason && status > 0 ? 'recusada' : 'na-porta';
};

/** Nobody at the store has answered, so nobody has refused either. */
export const semResposta = (falha: unknown): boolean =>
  falha instanceof FalhaDaLoja && falha.reason !== 'STORE_CHANGED' && desfecho(falha) === 'talvez-feita';

/** Whether the store itself refused: not a café's network that wants a login, nor the cloud that asks for a pause. */
export const lojaRecusou = (falha: unknown): falha is FalhaDaLoja =>
  falha instanceof FalhaDaLoja &&
  falha.status > 0 &&
  falha.status !== 429 &&
  Boolean(falha.reason || falha.detalhes?.access) &&
  !semResposta(falha);

export const talvezFeita = (falha: unknown): boolean =>
  desfecho(falha) === 'talvez-feita' || (falha instanceof FalhaDaLoja && falha.tentadaAntes);

/**
 * Whether the person is refused for as long as the login lasts. A refusal for the hour, the place or the device passes
 * by itself, so the app goes on asking.
 */
export const recusadaDeVez = (falha: unknown): boolean =>
  falha instanceof FalhaDaLoja && !falha.detalhes?.access && SEM_DIREITO.includes(falha.reason ?? '');

const BLOQUEIAM = ['ACCESS_NOT_ALLOWED', 'DEVICE_REVOKED', 'USER_BLOCKED', 'LOCKDOWN'];
const PASSAM = ['OUT_OF_HOURS', 'OUT_OF_STORE'];

/**
 * Whether person or device are blocked until somebody at the store decides otherwise. What the hour or the place
 * forbids passes by itself.
 */
export const bloqueia = ({ reason, detalhes }: FalhaDaLoja): boolean => {
  const regra = String(detalhes?.access);
  return !PASSAM.includes(regra) && (BLOQUEIAM.includes(regra) || BLOQUEIAM.includes(reason ?? ''));
};

/** The store did not do the write, because its body had no approval or not a valid one. */
export const faltaAprovacao = (codigo: string | null | undefined): boolean =>
  codigo === 'APPROVAL_REQUIRED' || codigo === 'APPROVAL_INVALID';

// ---- failures as results and as words ----

/** A refusal as a result. What did not come from the store gets the operation's own phrase. */
export const falhaApp = (erro: unknown, padrao = 'Não deu para falar com a loja agora.'): Recusa => ({
  ok: false,
  motivo: erro instanceof FalhaDaLoja ? erro.motivo : padrao,
  ...(erro instanceof FalhaDaLoja && erro.reason && { codigo: erro.reason }),
  ...(talvezFeita(erro) && { talvezFeita: true }),
});

/** The same for operations that tell why in words only. */
export const falhaSemCodigo = (erro: unknown, padrao?: string): Recusa => {
  const { codigo: _, ...recusa } = falhaApp(erro, padrao);
  return recusa;
};

/**
 * As `falhaApp`, but with the feature's own phrases for the refusals in `frases`, and with the details that the store
 * sent. `semRota` is the phrase for a store whose server is older than the feature.
 */
export const falhaDaFamilia =
  (frases: Readonly<Record<string, string>>, semRota?: string) =>
  (erro: unknown, padrao?: string): Recusa => {
    if (semRota && erro instanceof FalhaDaLoja && erro.status === 404 && !erro.reason)
      return { ok: false, motivo: semRota, codigo: 'SEM_ROTA' };
    const recusa = falhaApp(erro, padrao);
    const { codigo = '' } = recusa;
    const motivo = Object.hasOwn(frases, codigo) ? frases[codigo] : undefined;
    const detalhes = erro instanceof FalhaDaLoja && erro.detalhes;
    return { ...recusa, ...(motivo && { motivo }), ...(detalhes && { detalhes }) };
  };

/** For operations that never throw: what came, or why it did not. */
export const comoResultado = <T>(
  pedido: Promise<T>,
  falha: (erro: unknown) => Recusa = falhaApp,
): Promise<ResultadoDaPorta<T>> => pedido.then(data => ({ ok: true, data }), falha);

/** The reverse of `comoResultado`: throws the failure, as plain reads do. */
export const dadosDe = <T>(r: ResultadoDaPorta<T>): T => {
  if (r.ok) return r.data;
  throw new FalhaDaLoja(r.motivo, 0, r.codigo ?? null);
};

/** What to tell the person about an operation that threw. What the browser throws has no words for them. */
export const fraseDaFalha = (
  falha: unknown,
  padrao = 'Não deu para falar com a loja agora. Tente de novo.',
): string => {
  const nossa = falha instanceof FalhaDaLoja || (falha instanceof Error && falha.name === 'Error');
  return (nossa && falha.message) || padrao;
};
