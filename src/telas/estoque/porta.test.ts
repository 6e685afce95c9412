/*
 * Checks the stock port made by `estoqueNuvem` without a network: `ligar` puts a table of answers
 * by route in place of the store. One responder serves reads, plain calls and writes, so its list
 * holds them in the order they were made. The tests then compare what the port returns or throws,
 * and the exact routes and data that it sent.
 */
import { expect, test } from 'vitest';
import type { Pessoa } from '../../porta/contrato';
import { criarLer } from '../../porta/ler';
import type { Nuvem } from '../../porta/nuvem';
import { FalhaDaLoja } from '../../porta/resultado';
import { estoqueNuvem } from './porta';

/** A store that gives these answers by route, and notes each call: one that came by `escrever` as "ESCREVER". */
const ligar = (respostas: Record<string, unknown>, pessoa: Partial<Pessoa> | null = null) => {
  const chamadas: unknown[] = [];
  const responder = async <T>(...chamada: unknown[]): Promise<T> => {
    chamadas.push(chamada);
    const rota = String(chamada[1]);
    // A route missing from the table is refused, so `ligar({})` is a store that refuses
    // everything, and a wrongly encoded route fails its test.
    if (!(rota in respostas)) throw new FalhaDaLoja('Não pode.', 403, 'FORBIDDEN');
    return respostas[rota] as T;
  };
  const nuvem: Nuvem = {
    ler: criarLer(responder),
    lerSempre: criarLer(responder),
    chamar: responder,
    // The word stands where other calls have their HTTP method, which keeps the route at index 1,
    // where `responder` looks for it. The options with `visto` are not noted.
    escrever: (rota, dados) => responder('ESCREVER', rota, dados),
    registro: async () => Promise.reject(new Error()),
    agora: () => new Date(),
    pessoaLida: () =>
      pessoa && { pessoa: { nome: '', perfil: '', loja: '', unidade: '', modulos: [], ...pessoa }, cnpj: null },
    dono: () => null,
    cnpj: async () => '',
  };
  return { porta: estoqueNuvem(nuvem), chamadas };
};

const COMO = { expectedPrice: '1.00', printLabel: false };
const precificar = (canPrice: boolean) => ({ precificar: { canPrice, needsApproval: false } });
const scanner = (manage: boolean) => ({ scanner: { count: true, manage } });

// Both sides must agree. `canPrice` decides where the person has `precificar`, even against
// `manage: true`; `manage` counts where `precificar` is absent. The text 'true' is not taken for a
// yes.
test.each<[unknown, Partial<Pessoa> | null, boolean]>([
  [true, precificar(true), true],
  [true, { ...precificar(false), ...scanner(true) }, false],
  [true, scanner(true), true],
  [true, scanner(false), false],
  [true, null, false],
  ['true', precificar(true), false],
])('where the store says podeAlterarPreco %j, a person with %j gets %s', async (podeAlterarPreco, pessoa, pode) => {
  const produto = { productId: 'p1', codigo: '12', descricao: 'CAFÉ', unidade: 'UN', podeAlterarPreco };
  const { porta } = ligar({ '/v1/app/collect/product?code=%2312%2F3': produto }, pessoa);
  expect((await porta.produto(' #12/3 '))?.podeAlterarPreco).toBe(pode);
});

test('a repeat doubles neither a count line, which brings its own id, nor a price change', async () => {
  const { porta, chamadas } = ligar({
    '/v1/app/collect/counts/n%2F1/lines': { counted: '12.5' },
    '/v1/app/collect/products/p1/price': { antes: '1.00', depois: '2.00' },
  });
  expect(await porta.contar('n/1', 'p1', -2, 'op1')).toBe(12.5);
  await porta.alterarPreco('p1', '2.00', COMO, '');
  expect(chamadas).toEqual([
    ['POST', '/v1/app/collect/counts/n%2F1/lines', { productId: 'p1', delta: -2, operationId: 'op1' }],
    ['ESCREVER', '/v1/app/collect/products/p1/price', { price: '2.00', releaseNow: true, ...COMO }],
  ]);
});

test('a refused price change has the store’s code, a refused label only words, a refused reading throws', async () => {
  const { porta } = ligar({});
  expect(await porta.alterarPreco('p1', '2.00', COMO, '')).toEqual({
    ok: false,
    motivo: 'Não pode.',
    codigo: 'FORBIDDEN',
  });
  expect(await porta.etiquetas.confirmar([])).toEqual({ ok: false, motivo: 'Não pode.' });
  await expect(porta.produto('1')).rejects.toThrow('Não pode.');
});
