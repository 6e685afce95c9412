/*
 * Checks the choice of tab, the order of the rows and the short labels. The tab and order tests
 * start from the demonstration's card for one fixed day, so the expected counts depend on that
 * data and change with it.
 */
import { expect, test } from 'vitest';
import { criarDadosDaDemo } from '../../demonstracao/dados';
import { criarCrediarioDemo } from './demonstracao';
import { abasDaLista, type Ordem, ordenarLista, pelosNomes } from './lista';
import { curto, iniciais } from './pecas';

const card = async (crediario?: 'banco') => {
  const r = await criarCrediarioDemo(criarDadosDaDemo(), crediario ? { crediario } : {}).hoje('2026-03-07');
  if (!r.ok) throw new Error(r.motivo);
  return r.data;
};

test('without banks the tabs are situations', async () => {
  const hoje = await card();
  // No choice and a bank's id both fall back to `ATRASO`, hence 7 for the first and the last.
  const quantos = (aba: string | null) => abasDaLista(hoje, { aba, filtroDia: null }).linhas.length;
  expect([null, 'ATRASO', 'HOJE', 'PROX7', 'demo-bc-1'].map(quantos)).toEqual([7, 7, 1, 3, 7]);
});

test('with banks, the way to the overdue customers opens the first bank that has some', async () => {
  const hoje = await card('banco');
  // Only the banks are replaced; the customers' rows stay those of the card.
  const abrir = (aba: string | null, filtroDia: number | null = null, bancos = hoje.bancos) => {
    const { aba: aberta, linhas } = abasDaLista({ ...hoje, bancos }, { aba, filtroDia });
    return [aberta, linhas.length];
  };
  // The first bank now has nobody overdue, so `ATRASO` must go on to the second.
  const emDia = hoje.bancos.map((b, i) => (i ? b : { ...b, emAtraso: 0 }));
  expect(abrir('ATRASO')).toEqual(['demo-bc-1', 6]);
  expect(abrir('ATRASO', null, emDia)).toEqual(['demo-bc-2', 2]);
  expect(abrir('demo-bc-1', 5)).toEqual(['demo-bc-1', 4]);
  expect(abrir('SEM')).toEqual(['SEM', 1]);
  // Customers who are all without a bank.
  expect(
    abrir(
      null,
      null,
      hoje.bancos.map(b => ({ ...b, clientes: b.bankId ? 0 : 1 })),
    ),
  ).toEqual(['SEM', 1]);
});

test('equal amounts stand in the order of the names, whatever the direction', async () => {
  const hoje = await card();
  const nomes = ['bruno', 'CAIO', 'Ágata'];
  // Bruno owes 10.00, the other two 9.50 each. Merely reversing the ascending list would put CAIO
  // before Ágata, which the second expectation rules out.
  const linhas = hoje.linhas.slice(0, 3).map((l, i) => ({ ...l, name: nomes[i] ?? '', overdue: i ? '9.50' : '10.00' }));
  const emOrdem = (ordem: Ordem) => ordenarLista(pelosNomes({ ...hoje, linhas }).linhas, ordem).map(l => l.name);
  // `pelosNomes` has to come first, because `ordenarLista` relies on rows already sorted by name.
  expect(emOrdem({ col: 'NOME', desc: true })).toEqual(['CAIO', 'bruno', 'Ágata']);
  expect(emOrdem({ col: 'VENCIDO', desc: true })).toEqual(['bruno', 'Ágata', 'CAIO']);
  expect(emOrdem({ col: 'VENCIDO', desc: false })).toEqual(['Ágata', 'CAIO', 'bruno']);
});

test.each([
  ['MARIA DE SOUZA', 'MS'],
  [' ana  ', 'a'],
  ['DA SILVA', 'S'],
  ['DE', 'D'],
])('%s has the initials %s', (nome, letras) => {
  // Connecting words are skipped unless the name has nothing else, and the letters keep their
  // case.
  expect(iniciais(nome)).toBe(letras);
});

test("a bank's label is cut where it has more than six letters", () => {
  expect(['Serras', 'Serrano'].map(nome => curto({ nome, sigla: null }))).toEqual(['Serras', 'Serr']);
});
