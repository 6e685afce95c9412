/*
 * Drives the purchases controller against the demo's invoices on a fake clock, so that waiting
 * times become exact steps. The tests that need the controller get it from `abrir`, which returns
 * it with spies on the store and with helpers that move the clock, type into the search field and
 * read the panel as plain text. They act through clicks, arrows and searches, move the clock, then
 * compare what was asked for with what is shown. The last two tests skip the controller and call
 * `notasDaTela` and `comprasDemo` directly.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { contextoDeTeste, preencher } from '../../casca/contexto-de-teste';
import { CHAVE_DEMO } from '../../demonstracao/camera';
import { criarDadosDaDemo } from '../../demonstracao/dados';
import { mudou } from '../../kit/em-dia';
import { criarPrecificarDemonstracao } from '../precificar/demonstracao';
import { criarControleCompras } from './compras';
import type { ConsultaDeCompras } from './contrato';
import { comprasDemo, criarComprasDemo, notaDeCompraDemo } from './demonstracao';
import type { EstadoDasCompras } from './estado';
import { estadoInicial, notasDaTela, periodoCompras } from './regras';

const AGORA = new Date('2026-11-10T15:00:00');
/**
 * Thirty days with today counted: from 29 days ago to today. The controller starts with the same
 * period, so its first request must equal this.
 */
const DO_MES: ConsultaDeCompras = { ...periodoCompras('30', AGORA), q: '' };

beforeEach(() => void vi.useFakeTimers({ now: AGORA }));
afterEach(() => void vi.useRealTimers());

/** Opens the screen on the demo's invoices, and notes down what it asks the store for. */
const abrir = async () => {
  // The spies wrap only what the controller gets. The demo's own list also reads every invoice,
  // but through its inner `nota`, so those reads are not counted.
  const ctx = contextoDeTeste();
  const loja = criarComprasDemo(
    () => AGORA,
    criarPrecificarDemonstracao(
      criarDadosDaDemo(() => AGORA),
      notaDeCompraDemo,
    ),
  );
  const nota = vi.fn(loja.nota);
  const lista = vi.fn(loja.lista);
  const precificar = vi.fn();
  const controle = criarControleCompras({ ...ctx, agora: () => AGORA, porta: { lista, nota }, precificar });
  // 500 ms outlast the demo list's wait of 150 ms and the rest of 200 ms before the chosen invoice
  // is asked for.
  const passar = (ms = 500) => vi.advanceTimersByTimeAsync(ms);
  controle.abrir();
  await passar();
  // Each run of tags and blanks becomes one space, so that an expectation can span several
  // elements.
  const painel = () => controle.painel().replace(/(<[^>]+>|\s)+/g, ' ');
  const digitar = (q: string) => preencher(ctx, 'cx-busca', { q });
  return { controle, casca: ctx.casca, lista, nota, precificar, passar, painel, digitar };
};

test('a held arrow key asks only for the invoice on which it stops; an earlier failure does not show', async () => {
  const { controle, nota, passar, painel } = await abrir();
  nota.mockClear();
  nota.mockImplementation(async id => {
    await new Promise(r => setTimeout(r, 300));
    throw new Error(`${id} não veio.`);
  });
  // Starting from 7781, the four steps pass 120455, 88213 and the bags invoice and stop on 3302.
  // At 33 ms apart, each step cancels the timer of the one before.
  for (let i = 0; i < 4; i++) {
    controle.seta('linha', 1);
    await passar(33);
  }
  await passar(200);
  // This step comes 233 ms after the fourth, when 3302 has been under way for 33 ms. It chooses
  // 87990, whose own request is still 50 ms off when the calls are compared.
  controle.seta('linha', 1);
  await passar(150);
  // So far only the first invoice on which the arrow had stopped was asked for.
  expect(nota.mock.calls).toEqual([['demo-nf-3302']]);
  expect(painel()).toMatch(/Atacado.+Abrindo a nota/);
  // Both failures fall into these 500 ms: first that of 3302, dropped because its turn is over,
  // then that of 87990, which is shown.
  await passar();
  expect(painel()).toContain('demo-nf-87990 não veio.');
});

test('back from pricing all is read again with the same search; a screen opened anew has no search', async () => {
  const { controle, casca, lista, nota, precificar, passar, painel } = await abrir();
  controle.enviar('cx-busca', () => ' 0088213 ');
  await passar();
  expect(painel()).toMatch(/Atacado.+6 itens/);
  nota.mockClear();
  controle.clique('cx-precificar');
  await passar();
  // The invoice is read again before it is priced: what the panel shows may be hours old.
  expect(nota.mock.calls).toEqual([['demo-nf-88213']]);
  const [[aberta, volta]] = precificar.mock.calls as [[{ documentId: string }, { t: 'compras' }]];
  expect(aberta.documentId).toBe('demo-nf-88213');

  // Stands in for the move to pricing. As `volta` is set, `montar` must keep the search, and
  // `abrir` must put back this very object.
  casca.sub = { t: 'precificar', volta };
  controle.montar();
  nota.mockClear();
  controle.abrir();
  expect(casca.sub).toBe(volta);
  await passar();
  expect(nota.mock.calls).toEqual([['demo-nf-88213']]);
  expect(lista).toHaveBeenLastCalledWith({ ...DO_MES, q: '0088213' }, expect.anything());

  // Its prices were still being saved when the person came back.
  lista.mockClear();
  // The redraw notices the change and reads everything again. `nota` was not cleared since the
  // screen opened, so its two calls are that opening and this reading.
  mudou('produtos');
  controle.montar();
  await passar();
  expect([lista.mock.calls.length, nota.mock.calls.length]).toEqual([1, 2]);

  // An access key finds its invoice, whatever filter and period are chosen.
  controle.clique('cx-filtro', 'REVISAR');
  // Both choices would hide the invoice sought. `buscar` sets the filter back to TODAS, and the
  // query starts in the key's month instead of six days ago.
  controle.clique('cx-periodo', '7');
  controle.buscar(CHAVE_DEMO);
  await passar();
  expect(painel()).toContain('Igarapé');
  // Leaving the screen drops the search but keeps period, filter and order. Without this click the
  // last request would cover seven days and not equal `DO_MES`.
  controle.clique('cx-periodo', '30');

  casca.sub = null;
  controle.montar();
  controle.abrir();
  await passar();
  expect(lista).toHaveBeenLastCalledWith(DO_MES, expect.anything());
  expect(painel()).toContain('Frigorífico');
});

test('words typed and not yet sent count for the next filter too, which asks nothing else', async () => {
  const { controle, lista, digitar } = await abrir();
  lista.mockClear();
  controle.clique('cx-filtro', 'REVISAR');
  // Only fills the field. The filter click finds the text and searches for it; the sort click then
  // finds it equal to the current search and just redraws.
  digitar('serra');
  controle.clique('cx-filtro', 'TODAS');
  controle.clique('cx-ordem', 'TOTAL');
  expect(lista.mock.calls.map(([q]) => q)).toEqual([{ ...DO_MES, q: 'serra' }]);

  // The field still shows the key as it was pasted. It was searched already.
  const colada = CHAVE_DEMO.replace(/\d{4}/g, '$& ');
  // The typed text is compared after being reduced to the bare key, so its blanks do not make it a
  // new search. The two requests are `serra` and the key.
  digitar(colada);
  controle.buscar(colada);
  controle.clique('cx-filtro', 'REVISAR');
  expect(lista).toHaveBeenCalledTimes(2);
});

test('an invoice that the list no longer shows is not left open beside it', async () => {
  const { controle, lista, passar, painel } = await abrir();
  controle.clique('cx-filtro', 'REVISAR');
  expect(painel()).toContain('NF-e 7781');
  // Somebody has priced all invoices meanwhile.
  lista.mockImplementationOnce(async q => comprasDemo(AGORA, q, () => true));
  // The list still has its invoices, but none passes REVISAR any more. The choice must then be
  // cleared, although its invoice is being read again at the same time.
  controle.abrir();
  await passar();
  expect(painel()).not.toContain('NF-e');
});

test('sorting the other way also reverses invoices of the same day; a missing total counts as zero', () => {
  const [a, b, c] = comprasDemo(AGORA, DO_MES, () => false).items;
  if (!a || !b || !c) throw new Error('notas');
  // The first two share a day, so their numbers decide, compared as text: '10' comes before '2'.
  // The third is older and cancelled, which keeps it out of REVISAR; the second is out because it
  // has been priced.
  const items = [
    { ...a, number: '2', total: '9.00' },
    { ...b, number: '10', total: null, issueDate: a.issueDate },
    { ...c, number: '3', total: '100.00', cancelled: true },
  ];
  const ver = (mudanca: Partial<EstadoDasCompras>) =>
    notasDaTela({ ...estadoInicial(), lista: { items, truncated: false, de: DO_MES }, ...mudanca }).map(n => n.number);
  expect(ver({})).toEqual(['2', '10', '3']);
  expect(ver({ ordem: { campo: 'DATA', dir: 'ASC' } })).toEqual(['3', '10', '2']);
  expect(ver({ ordem: { campo: 'TOTAL', dir: 'DESC' } })).toEqual(['3', '2', '10']);
  expect(ver({ filtro: 'REVISAR' })).toEqual(['2']);
});

test('the demo finds an invoice by number, by part of its supplier and by its key', () => {
  // The table has thirteen invoices, but the one issued 31 days ago lies outside the period. That
  // leaves twelve, and two of the three from Serra Azul.
  const achar = (q: string) => comprasDemo(AGORA, { ...DO_MES, q }, () => false).items.map(n => n.number);
  expect(achar('')).toHaveLength(12);
  for (const q of ['7781', '0007781', 'NF 7781']) expect(achar(q)).toEqual(['7781']);
  expect(achar('SERRA azul')).toEqual(['88213', '87990']);
  expect(achar(CHAVE_DEMO)).toEqual(['45812']);
});
