/*
 * Plays a small store against `criarPagamentos`, with calls that fail in chosen or random ways and
 * a clock that the test moves. The store keeps the debt and the one payment of which the person
 * has not been told. Pages opened on it share the device's storage, so a reload loses the memory
 * but not the stored doubts. Assertions inside the store fail as soon as a second payment is
 * booked while the first is still untold.
 */
import fc from 'fast-check';
import { beforeEach, expect, test, vi } from 'vitest';
import { contextoDeTeste } from '../../casca/contexto-de-teste';
import { armazemDeTeste } from '../../kit/armazem-de-teste';
import { centavos, deCentavos } from '../../kit/dinheiro';
import { relogio } from '../../kit/espera-de-teste';
import type { RecebiveisDoCliente } from '../../porta/recebiveis';
import { planoDaBaixaApp, totalDaBaixa } from './baixa';
import { criarPagamentos, type NovoPagamento, type Recebido } from './pagamento';

// Vitest moves this call above the imports, so the payment code already gets the replaced waiting.
// The later spread wins: the test's versions cover the real ones, and the rest of the module
// stays.
vi.mock('../../kit/espera', async original => ({
  ...(await original<object>()),
  ...(await import('../../kit/espera-de-teste')),
}));

// The returned function is run by Vitest after each test and takes the stub away.
beforeEach(() => {
  vi.stubGlobal('localStorage', armazemDeTeste());
  return () => {
    vi.unstubAllGlobals();
  };
});

/**
 * `talvezFeita` is what makes `pagar` keep its doubt; a refusal without it counts as certain.
 */
const SEM_RESPOSTA = { ok: false, motivo: 'A loja não respondeu.', talvezFeita: true } as const;

/**
 * With "answer lost" the payment is booked, with "request lost" it is not, yet both look the same
 * to the page. Only "silent" also makes the reading of the instalments fail.
 */
const SORTES = ['answer lost', 'request lost', 'refused', 'silent', 'fine'] as const;
/**
 * What becomes of a call. A number: another counter receives so many cents before it. `line cut`: the store goes on
 * with the payment, and is done `TARDE_MS` later.
 */
type Sorte = (typeof SORTES)[number] | 'line cut' | number;
const TARDE_MS = 8000;

/** A store that settles whatever comes, as often as it comes and as long as so much is owed. */
const abrirLoja = (sortes: Sorte[]) => {
  // R$ 100,00 of principal and R$ 10,00 of fine.
  let devido = 110_00;
  /** The payment received from here of which the person has not been told yet. */
  let porContar: number | null = null;
  // A payment's place in this list is its `settlementId`: the first one gets "0".
  const baixas: number[] = [];
  /** The principal that is still owed. What is owed above R$ 100,00 is a fine, which is paid first. */
  const aberto = () => Math.min(devido, 100_00);
  const parcela = (number: number, open: number, fine: number) => ({
    titleId: `p${number}`,
    number,
    count: 2,
    dueDate: '2026-03-07' as const,
    open: deCentavos(open),
    fine: deCentavos(fine),
    interest: '0.00',
    daysLate: 0,
  });
  /** The customer's instalments: after the fine the first one is paid, of R$ 30,00, and then the second. */
  const ver = (): RecebiveisDoCliente => {
    // At the start this gives 70,00 here and 30,00 with a fine of 10,00 in the first. After 50,00
    // are paid, 60,00 are left, all in the second, and the first drops out of the list.
    const segunda = Math.min(aberto(), 70_00);
    const installments = [parcela(1, aberto() - segunda, devido - aberto()), parcela(2, segunda, 0)];
    return {
      open: deCentavos(aberto()),
      purchases: [{ reference: null, installments: installments.filter(i => i.open !== '0.00') }],
    };
  };
  let tarde: { em: number; valor: number } | null = null;
  // No timer runs: a late payment lands only when the next call, or `acabar`, finds its time over.
  // It is dropped if less than its amount is owed by then.
  const chegarTarde = () => {
    if (!tarde || tarde.em > relogio.passaram) return;
    const { valor } = tarde;
    tarde = null;
    if (valor <= devido) baixar(valor);
  };
  const baixar = (valor: number) => {
    // The heart of the test: nothing more may be booked from here before the person has heard of
    // the last payment.
    expect(porContar).toBeNull();
    porContar = valor;
    devido -= valor;
    return String(baixas.push(valor) - 1);
  };
  // Each call to the store uses up one fate. Amounts on the way are taken off the debt until a
  // word comes, and an empty list means "fine".
  const proxima = (): Sorte => {
    chegarTarde();
    const sorte = sortes.shift() ?? 'fine';
    if (typeof sorte !== 'number') return sorte;
    devido = Math.max(0, devido - sorte);
    return proxima();
  };
  // Each page has a new `criarPagamentos`, which knows earlier doubts only from the storage.
  const abrirPagina = (estado: Parameters<typeof contextoDeTeste>[0] = {}) => {
    const ctx = contextoDeTeste(estado);
    const pagamentos = criarPagamentos({
      ...ctx,
      agora: () => new Date(Date.parse('2026-03-07T14:00:00Z') + relogio.passaram),
      hoje: () => '2026-03-07',
      porta: {
        parcelas: async () => (proxima() === 'silent' ? SEM_RESPOSTA : { ok: true, data: ver() }),
        receber: async ({ tenders }) => {
          const sorte = proxima();
          if (sorte === 'request lost' || sorte === 'silent') return SEM_RESPOSTA;
          const valor = centavos(tenders[0]?.amount ?? '');
          if (sorte === 'line cut') {
            // While a cut-off payment can still land, no other may be sent.
            expect(tarde).toBeNull();
            tarde = { em: relogio.passaram + TARDE_MS, valor };
            return SEM_RESPOSTA;
          }
          if (sorte === 'refused' || valor > devido) return { ok: false, motivo: 'Confira o valor.' };
          // Booked before the answer is chosen, so that a lost answer leaves a real payment
          // behind.
          const settlementId = baixar(valor);
          return sorte === 'answer lost'
            ? SEM_RESPOSTA
            : { ok: true, data: { items: [{ settlements: [{ settlementId }] }] } };
        },
      },
    });
    return pagamentos;
  };
  /** The person is told of a payment: it has to be the one that the store has. */
  const contar = ({ pagamento, settlementId, saldo }: Recebido) => {
    // With an id, the amount told must be the one booked under it. Without one, only the remaining
    // principal can be checked.
    if (settlementId !== null) expect(totalDaBaixa(pagamento.itens)).toBe(baixas[Number(settlementId)]);
    else expect(saldo).toBe(aberto());
    porContar = null;
  };
  const acabar = () => {
    relogio.passaram += TARDE_MS;
    chegarTarde();
  };
  return { ver, abrirPagina, contar, acabar, baixas, porContar: () => porContar };
};

/** The payment that a counter sends when it sees these instalments. */
const pagamentoDe = (valor: number, { purchases }: RecebiveisDoCliente): NovoPagamento => {
  // A plan that fails gives no items, which the loop below takes as the end of the run.
  const plano = planoDaBaixaApp(purchases[0]?.installments ?? [], valor);
  return {
    customerId: 'c',
    itens: plano.ok ? plano.itens.map(i => ({ ...i, ref: '1/1' })) : [],
    methodId: 'pix',
    forma: 'Pix',
  };
};

// Payments from another counter and cut lines are drawn in separate lists, so one run never has
// both.
test('whatever gets lost, wherever the page ends and whoever else receives, nobody pays twice without being told', () =>
  fc.assert(
    fc.asyncProperty(
      fc.oneof(
        fc.array(fc.constantFrom(...SORTES, 10_00, 40_00), { maxLength: 16 }),
        fc.array(fc.constantFrom(...SORTES, 'line cut'), { maxLength: 16 }),
      ),
      fc.array(fc.record({ valor: fc.constantFrom(10_00, 40_00), recarregar: fc.boolean() }), { maxLength: 6 }),
      async (sortes, toques) => {
        // `beforeEach` runs once for all the runs of the property, so each must empty the storage
        // itself.
        localStorage.clear();
        const loja = abrirLoja(sortes);
        let pagina = loja.abrirPagina();
        let vista = loja.ver();
        for (const { valor, recarregar } of toques) {
          const pagamento = pagamentoDe(valor, vista);
          if (!pagamento.itens.length) break;
          const r = await pagina.pagar(pagamento, vista, agora => {
            vista = agora;
            return '';
          });
          if (r.ok) loja.contar(r.data);
          // After a failure without a reload the old view stays, as on a real screen, and the next
          // tap starts from it.
          if (r.ok || recarregar) vista = loja.ver();
          if (recarregar) pagina = loja.abrirPagina();
        }
        // In the end the customer's instalments are on screen again.
        loja.acabar();
        const achado = pagina.achado('c', loja.ver());
        if (achado) loja.contar(achado);
        expect(loja.porContar()).toBeNull();
      },
    ),
    { numRuns: 1000 },
  ));

test.each<[string, Sorte[], object]>([
  ['as much before the tap: what changed is told', [50_00], { ok: false, motivo: 'Mudaram.' }],
  [
    'as much while the request gets lost: the store names nobody, and so no success is told',
    ['fine', 50_00, 'request lost'],
    { ok: true, data: { settlementId: null } },
  ],
  [
    'the first of two instalments while it gets lost: that was not this payment',
    ['fine', 40_00, 'request lost'],
    SEM_RESPOSTA,
  ],
])('another counter receives %s', async (_, sortes, dito) => {
  const loja = abrirLoja(sortes);
  const vista = loja.ver();
  // The payment would leave 0,00 and 60,00 open. In the second case another counter's 50,00 leaves
  // just that, so it may have been this one. In the third its 40,00 leaves 70,00 in the second
  // instalment, more than 60,00, so the doubt remains.
  expect(await loja.abrirPagina().pagar(pagamentoDe(50_00, vista), vista, () => 'Mudaram.')).toMatchObject(
    dito as object,
  );
  expect(loja.baixas).toEqual([]);
});

test.each([{ fase: 'carregando' as const }, { esperando: 'Terminando de enviar…' }])(
  'a payment that is answered while the person leaves (%j) is told at the next login, also beside another one in doubt',
  async saida => {
    // The two fates go to the first customer's reading and payment; all later calls are fine.
    const loja = abrirLoja(['fine', 'request lost']);
    const vista = loja.ver();
    await loja.abrirPagina().pagar({ ...pagamentoDe(40_00, vista), customerId: 'outro' }, vista, () => '');
    await loja.abrirPagina(saida).pagar(pagamentoDe(40_00, vista), vista, () => '');
    // The new page finds the stored record with its `settlementId`, which settles the question
    // without comparing instalments.
    expect(loja.abrirPagina().achado('c', loja.ver())).toMatchObject({
      pagamento: { customerId: 'c' },
      settlementId: expect.any(String),
    });
  },
);
