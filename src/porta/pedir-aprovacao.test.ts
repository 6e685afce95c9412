/*
 * Follows a request for approval from its POST through the repeated readings of its state to the
 * decision. The time is fake, so waits of many minutes pass at once. `criarLer` is the real one
 * over a scripted `chamar`, so the answers are also checked against the schema that
 * `pedirAprovacao` uses.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { espera } from '../kit/espera';
import { criarLer } from './ler';
import { pedirAprovacao } from './pedir-aprovacao';
import { FalhaDaLoja } from './resultado';

/**
 * The stubbed `navigator` is this one object, so a test can take the phone off the network in the
 * middle of a wait. It must be put back on the network for the tests that follow.
 */
const aparelho = { onLine: true };
beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('navigator', aparelho);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

type Leitura = { state: string; approvalId?: string } | Error;
const esperando = (n: number): Leitura[] => Array(n).fill({ state: 'PENDING' });
/** Readings that each take fifteen seconds and get no answer. */
const caladas = (n: number): Leitura[] => Array(n).fill(new FalhaDaLoja('Sem rede.', 0, 'STORE_OFFLINE'));

// Each row has the name, the answers to the readings in their order, the expected result, and how
// many readings it takes. The 37 silent readings last 555 s by themselves; the pauses between them
// bring the silence past ten minutes.
test.each<[string, Leitura[], unknown, number]>([
  ['approved', [...esperando(2), { state: 'APPROVED', approvalId: 'a1' }], { ok: true, data: { approvalId: 'a1' } }, 3],
  ['approved without an id', [{ state: 'APPROVED', approvalId: '' }], { ok: true, data: { approvalId: null } }, 1],
  ['denied', [...esperando(1), { state: 'DENIED' }], { ok: true, data: { approvalId: null } }, 2],
  [
    'approved while the cloud asks for a pause',
    [new FalhaDaLoja('Aguarde.', 429, 'RATE_LIMITED'), { state: 'APPROVED', approvalId: 'a1' }],
    { ok: true, data: { approvalId: 'a1' } },
    2,
  ],
  ['left undecided', esperando(400), { ok: true, data: { approvalId: null } }, 300],
  [
    'approved while the store is silent, which is known only after its ten minutes',
    [...caladas(36), { state: 'APPROVED', approvalId: 'a1' }],
    { ok: true, data: { approvalId: 'a1' } },
    37,
  ],
  [
    'lost in a silence of more than ten minutes',
    caladas(400),
    { ok: false, motivo: 'Sem rede.', codigo: 'STORE_OFFLINE', talvezFeita: true },
    37,
  ],
  [
    'refused by the store itself',
    [new FalhaDaLoja('Não pode.', 403, 'FORBIDDEN')],
    { ok: false, motivo: 'Não pode.', codigo: 'FORBIDDEN' },
    1,
  ],
  [
    'broken',
    [new TypeError('x')],
    { ok: false, motivo: 'Não foi possível pedir a aprovação. Tente de novo.', talvezFeita: true },
    1,
  ],
])('a request that is %s ends the wait', async (_, leituras, resultado, lidas) => {
  const pedidos: [string, unknown][] = [];
  const chamar = async <T>(metodo: string, rota: string, corpo?: unknown): Promise<T> => {
    pedidos.push([rota, corpo]);
    // The slash in the id shows, in the last check, that the route is percent-encoded: `r/1`
    // becomes `r%2F1`. Each reading uses up one entry of `leituras`.
    const resposta = metodo === 'POST' ? { requestId: 'r/1' } : leituras.shift();
    // Only a failure with status 0 takes the fifteen seconds; refusals such as 429 and 403 are
    // answers and come at once.
    if (resposta instanceof FalhaDaLoja && !resposta.status) await espera(15_000);
    if (resposta instanceof Error) throw resposta;
    return resposta as T;
  };
  const decisao = pedirAprovacao(
    { chamar, ler: criarLer(chamar) },
    { action: 'PERMISSION_USE', permissionItemId: 'produtos' },
    'x'.repeat(250),
  );
  // One millisecond short of two seconds only the request itself has gone out, with its reason cut
  // from 250 characters to 200.
  await vi.advanceTimersByTimeAsync(1999);
  expect(pedidos).toEqual([
    [
      '/v1/pdv/approvals/requests',
      {
        action: 'PERMISSION_USE',
        permissionItemId: 'produtos',
        saleId: null,
        saleItemId: null,
        cashSessionId: null,
        amount: null,
        reason: 'x'.repeat(200),
      },
    ],
  ]);
  await vi.runAllTimersAsync();
  expect(await decisao).toEqual(resultado);
  // Counts the readings exactly: one too many, after the decision, would fail here as well.
  expect(pedidos.slice(1)).toEqual(Array(lidas).fill(['/v1/pdv/approvals/requests/r%2F1', undefined]));
});

test('a phone that wakes up without a network waits for it, and learns that it was approved', async () => {
  const chamar = async <T>(metodo: string): Promise<T> => {
    if (!aparelho.onLine) throw new FalhaDaLoja('Sem rede.', 0, 'STORE_OFFLINE');
    return (metodo === 'POST' ? { requestId: 'r1' } : { state: 'APPROVED', approvalId: 'a1' }) as T;
  };
  const decisao = pedirAprovacao(
    { chamar, ler: criarLer(chamar) },
    { action: 'PERMISSION_USE', permissionItemId: 'x' },
    '',
  );
  await vi.advanceTimersByTimeAsync(0);
  // Only now, when the request has gone out: offline from the start, the POST itself would fail.
  aparelho.onLine = false;
  // Fifteen minutes, more than the ten after which a silent store ends the wait in the table
  // above. Time without a network must not count towards that.
  await vi.advanceTimersByTimeAsync(900_000);
  aparelho.onLine = true;
  await vi.advanceTimersByTimeAsync(2000);
  expect(await decisao).toEqual({ ok: true, data: { approvalId: 'a1' } });
});
