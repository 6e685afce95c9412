/*
 * Takes one collector through two days at a local store and checks which receipts are accepted and
 * what they earn. Requests go straight to `atender`, and the clock is a variable that the test
 * moves from Monday to the next morning. The steps build on one another: the day opened on Monday
 * takes a late receipt, is then closed, and after that yields commission.
 */
import { expect, test } from 'vitest';
import { criarChaveDaLoja } from '../lacre.ts';
import { criarLoja } from '../loja.ts';
import type { Corpo } from '../rotas.ts';

const EU = '/v1/collections/me';

test('a receipt counts for the day on which the cash was taken, and only once, whichever device sends it', async () => {
  let agora = '2026-03-09T10:00-04:00';
  const loja = criarLoja({
    ficha: { id: 'centro', nome: 'Centro', semente: 1, clientela: 40, nova: true },
    // Evaluated at each call, so assigning `agora` later moves the store's clock.
    agora: () => new Date(agora),
    movimento: false,
    usuario: 'dona',
    senha: 'loja1234',
    chave: criarChaveDaLoja(),
    sessoes: [],
    autorizacoes: [],
    aoMudar() {},
  });
  const chamar = async (pedido: string, corpo: Corpo | null = null, aparelho = 'a') => {
    const [metodo = '', rota = ''] = pedido.split(' ');
    const resposta = loja.atender({ aparelho, dono: 'cobrador', metodo, rota: EU + rota, corpo });
    // A refusal becomes its code as a plain string, and the JSON round trip drops undefined
    // fields.
    return JSON.parse(JSON.stringify(await resposta.catch(recusa => recusa.message)));
  };
  await chamar('POST /days', { today: '2026-03-09', fiscalEstablishmentId: 'centro-matriz' });
  const [{ dayId }] = (await chamar('GET /day')).open;
  const { receivables } = await chamar('GET /customers/centro-c-00003');
  const [atrasada, seguinte] = receivables.purchases[0].installments;
  const recibo = (operationId: string, { titleId }: { titleId: string }, amount: string, capturedAt: string) => ({
    operationId,
    dayId,
    customerId: 'centro-c-00003',
    lines: [{ titleId, amount }],
    tenders: [{ method: 'CASH', amount, reference: null }],
    capturedAt,
  });

  agora = '2026-03-10T08:30-04:00';
  const ontem = recibo('op', atrasada, '102.50', '2026-03-09T17:59-04:00');
  expect(await chamar('POST /receipts', { ...ontem, capturedAt: '2026-03-09T18:00-04:00' })).toBe('OUT_OF_HOURS');
  const feito = await chamar('POST /receipts', ontem);
  expect(feito).toMatchObject({ number: 'COB-000001', lines: [{ principal: '100.00', fees: '2.50' }] });
  // The stored answer comes back before the hour or the day is looked at, so another device and a
  // missing `capturedAt` change nothing.
  expect(await chamar('POST /receipts', { ...ontem, capturedAt: undefined }, 'outro')).toEqual(feito);
  expect(await chamar('POST /receipts', recibo('de hoje', seguinte, '100.00', agora))).toBe('DAY_NOT_OPEN');
  expect(await chamar('GET /day')).toMatchObject({
    open: [],
    pendingClose: { totals: { cash: '102.50', receipts: 1 } },
  });

  await chamar(`POST /days/${dayId}/close`, { declaredCash: '102.50', note: null });
  expect(await chamar('POST /receipts', recibo('tarde', seguinte, '100.00', ontem.capturedAt))).toBe('DAY_NOT_OPEN');
  // 3 percent of 10250 cents is 307.5, rounded down to 3.07.
  expect(await chamar('GET /month?month=2026-03')).toMatchObject({ commission: { pending: '3.07' } });
});
