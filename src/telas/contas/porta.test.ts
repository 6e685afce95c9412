import { expect, test } from 'vitest';
import { criarLer } from '../../porta/ler';
import { FalhaDaLoja } from '../../porta/resultado';
import { contasNuvem } from './porta';

/**
 * The slash in the id shows whether the path is encoded. `settlements` and `group` are left out on
 * purpose, so that the list test can see them filled in with an empty list and a count of 1.
 */
const CONTA = {
  titleId: 't/1',
  counterparty: { name: 'Luz' },
  description: 'Outubro',
  status: 'OPEN',
  dueDate: '2026-10-31',
  amount: '10.00',
  balance: '10.00',
  paid: '0',
};

/** A store that gives this answer, or refuses with this reason. */
const ligar = (resposta: unknown) => {
  const chamadas: unknown[] = [];
  const chamar = async <T>(...chamada: unknown[]): Promise<T> => {
    chamadas.push(chamada);
    // A string is taken as a refusal code and anything else as the answer, so no test can use a
    // plain string as a successful answer.
    if (typeof resposta === 'string') throw new FalhaDaLoja('Não pode.', 409, resposta);
    return resposta as T;
  };
  return { porta: contasNuvem({ ler: criarLer(chamar), chamar }), chamadas };
};

test('a bill that cannot be read hides no other, nor does a missing summary', async () => {
  // The due date 31/10 is not in the form that the schema reads, so of these two bills only the
  // second is expected back.
  const { porta, chamadas } = ligar({ items: [{ ...CONTA, dueDate: '31/10' }, CONTA], truncated: true });
  const lista = await porta.lista({ today: '2026-10-31', status: 'OPEN_ALL', to: '2026-10-30' });
  expect(lista).toMatchObject({ items: [{ titleId: 't/1', group: { count: 1 }, settlements: [] }], summary: null });
  const rota = '/v1/finance/titles?kind=PAYABLE&today=2026-10-31&status=OPEN_ALL&to=2026-10-30';
  expect(chamadas).toMatchObject([['GET', rota, undefined, {}]]);
});

const BAIXA = {
  date: '2026-10-31',
  principal: '11.00',
  interest: '0',
  discount: '0',
  methodId: null,
  note: null,
} as const;

// The last row has a code without a wording of its own, so the store's message stays. The balance
// 1234.50 is written with a decimal comma in the refusal.
test.each([
  ['TITLE_NOT_FOUND', 'Conta não encontrada.'],
  ['TITLE_CLOSED', 'Esta conta já está paga.'],
  ['OVERPAYMENT', 'O valor passa do saldo da conta (1234,50).'],
  ['OUT_OF_HOURS', 'Não pode.'],
])('a payment refused with %s reads "%s"', async (codigo, motivo) => {
  const { porta, chamadas } = ligar(codigo);
  expect(await porta.pagar('t/1', BAIXA, '1234.50')).toEqual({ ok: false, codigo, motivo });
  expect(chamadas).toEqual([['POST', '/v1/finance/titles/t%2F1/settle', BAIXA]]);
});

// The call itself succeeds and only the reading fails, so the result must not pass for a plain
// refusal: paying again could pay twice.
test('a payment whose answer cannot be read may be made all the same', async () => {
  const { porta } = ligar({ items: [{}] });
  expect(await porta.pagar('t/1', BAIXA, '10.00')).toMatchObject({ ok: false, talvezFeita: true });
});
