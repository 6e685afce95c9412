/*
 * Drives the claim form through a refused code, a lost answer, a blocked code and two successes,
 * then compares the codes and ids that reached enviar.
 */
import { expect, test, vi } from 'vitest';
import type { RespostaDoPegar } from './contrato';
import { criarPegarEntrega } from './pegar';

const RESPOSTA = { reason: null, route: null, stop: 5, approvalRequestId: null, customerName: null };

test('a claim whose answer got lost is repeated as the same one, before any other code', async () => {
  let n = 0;
  const enviar = vi.fn<Parameters<typeof criarPegarEntrega>[0]['enviar']>();
  const respostas: RespostaDoPegar[] = [];
  const pegar = criarPegarEntrega({
    pode: () => true,
    uuid: () => `op${++n}`,
    desenhar() {},
    enviar,
    recebido: r => respostas.push(r),
  });
  const enviados = () => enviar.mock.calls.map(([{ code }, id]) => `${code} ${id}`);
  const tentar = async (codigo: string) => {
    pegar.digitar(codigo);
    // The second call returns at once, because the first sets enviando before it awaits anything.
    // So a double tap sends one claim.
    await Promise.all([pegar.confirmar(), pegar.confirmar()]);
    return pegar.estado.erro;
  };

  // Seven characters are one too few, so nothing is sent and no id is used up.
  expect(await tentar('1234567')).toMatch(/^Leia o QR/);
  enviar.mockRejectedValueOnce(new Error('sem rede'));
  expect(await tentar('12345678')).toMatch(/^A loja não confirmou/);
  expect(await tentar('87654321')).toMatch(/^Confira primeiro/);
  enviar.mockResolvedValue({ ...RESPOSTA, result: 'ENTROU' });
  expect([await tentar('12345678'), await tentar('87654321')]).toEqual([null, null]);
  // The lost claim and its repeat share op1. The blocked code was not sent until that claim had
  // its answer, and then got op2.
  expect(enviados()).toEqual(['12345678 op1', '12345678 op1', '87654321 op2']);
  expect(respostas).toHaveLength(2);
  expect(pegar.tela()).toContain('Entrou como parada 5.');
});
