/*
 * Runs the customers' port against a fake `chamar` that records each request's body, or its route
 * when there is no body. It covers the fallback for the list of banks and the fields added to a
 * photo.
 */
import { expect, test } from 'vitest';
import { criarLer } from '../../porta/ler';
import type { Nuvem } from '../../porta/nuvem';
import { FalhaDaLoja } from '../../porta/resultado';
import { clientesNuvem } from './porta';

test("an older store's banks come from the day's credit, and a photo is sent as authorised", async () => {
  const pedidos: unknown[] = [];
  const chamar = async (_: string, rota: string, corpo?: object) => {
    pedidos.push(corpo ?? rota);
    if (rota.includes('by-bank-option')) throw new FalhaDaLoja('', 403, 'ROUTE_NOT_ALLOWED');
    // The second bank has no id, so it must be missing from the result below.
    const bancos = [
      { bankId: 'b1', nome: 'Norteban', clientes: 3 },
      { bankId: null, nome: 'Sem banco' },
    ];
    return rota.startsWith('/v1/credit/today?today=2026-03-07') ? { porBanco: true, bancos } : { photo: {} };
  };
  const { crediario } = clientesNuvem({
    chamar,
    ler: criarLer(chamar),
    // Noon without a time zone is local time, so the day asked for is 2026-03-07 wherever the test
    // runs.
    agora: () => new Date('2026-03-07T12:00'),
  } as Nuvem);
  expect(await crediario.opcao()).toEqual({
    ok: true,
    data: { porBanco: true, bancos: [{ id: 'b1', nome: 'Norteban' }] },
  });
  await crediario.gravarFoto('c/1', { mime: 'image/jpeg', dataBase64: 'Zg==' });
  expect(pedidos.at(-1)).toEqual({ mime: 'image/jpeg', dataBase64: 'Zg==', origin: 'CELULAR', authorized: true });
});
