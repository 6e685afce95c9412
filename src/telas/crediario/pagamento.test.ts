import fc from 'fast-check';
import { beforeEach, expect, test, vi } from 'vitest';
import { contextoDeTeste } from '../../casca/contexto-de-teste';
import { armazemDeTeste } from '../../kit/armazem-de-teste';
import { centavos, deCentavos } from '../../kit/dinheiro';
import { espera } from '../../kit/espera';
import type { RecebiveisDoCliente } from '../../porta/recebiveis';
import { planoDaBaixaApp, totalDaBaixa } from './baixa';
import { criarPagamentos, type Pagamento, type Recebido } from './pagamento';

beforeEach(() => {
  vi.stubGlobal('localStorage', armazemDeTeste());
  return () => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  };
});

const SEM_RESPOSTA = { ok: false, motivo: 'A loja não respondeu.', talvezFeita: true } as const;

const SORTES = ['answer lost', 'request lost', 'refused', 'silent', 'fine'] as const;
/** What becomes of a call; before it another counter may receive as much. */
type Sorte = (typeof SORTES)[number] | 'slow' | number;

/** A store that settles whatever comes, as often as it comes and as long as so much is owed. */
const abrirLoja = (sortes: Sorte[]) => {
  let devido = 110_00;
  /** Received from here, of which nobody has been told. */
  let porContar: number | null = null;
  const baixas: number[] = [];
  /** Of that a fine, which is paid first. */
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
  /** Then the first instalment, of 30, and the second. */
  const ver = (): RecebiveisDoCliente => {
    const segunda = Math.min(aberto(), 70_00);
    const installments = [parcela(1, aberto() - segunda, devido - aberto()), parcela(2, segunda, 0)];
    return {
      open: deCentavos(aberto()),
      purchases: [{ reference: null, installments: installments.filter(i => i.open !== '0.00') }],
    };
  };
  const proxima = (): Sorte => {
    const sorte = sortes.shift() ?? 'fine';
    if (typeof sorte !== 'number') return sorte;
    devido = Math.max(0, devido - sorte);
    return proxima();
  };
  const abrirPagina = () => {
    const ctx = contextoDeTeste();
    const pagamentos = criarPagamentos({
      ...ctx,
      hoje: () => '2026-03-07',
      porta: {
        parcelas: async () => (proxima() === 'silent' ? SEM_RESPOSTA : { ok: true, data: ver() }),
        receber: async ({ tenders }) => {
          const sorte = proxima();
          if (sorte === 'slow') await espera(20_000);
          if (sorte === 'request lost' || sorte === 'silent') return SEM_RESPOSTA;
          const valor = centavos(tenders[0]?.amount ?? '');
          if (sorte === 'refused' || valor > devido) return { ok: false, motivo: 'Confira o valor.' };
          expect(porContar).toBeNull();
          porContar = valor;
          devido -= valor;
          const settlementId = String(baixas.push(valor) - 1);
          return sorte === 'answer lost'
            ? SEM_RESPOSTA
            : { ok: true, data: { items: [{ settlements: [{ settlementId }] }] } };
        },
      },
    });
    return pagamentos;
  };
  /** What the person reads is what the store holds. */
  const contar = ({ pagamento, settlementId, depois }: Recebido) => {
    if (settlementId !== null) expect(totalDaBaixa(pagamento.itens)).toBe(baixas[Number(settlementId)]);
    expect([null, ver()]).toContainEqual(depois);
    porContar = null;
  };
  return { ver, abrirPagina, contar, baixas, porContar: () => porContar };
};

/** As the counter sends it that sees these instalments. */
const pagamentoDe = (valor: number, { purchases }: RecebiveisDoCliente): Pagamento => {
  const plano = planoDaBaixaApp(purchases[0]?.installments ?? [], valor);
  return {
    customerId: 'c',
    itens: plano.ok ? plano.itens.map(i => ({ ...i, ref: '1/1' })) : [],
    methodId: 'pix',
    forma: 'Pix',
    quando: new Date().toISOString(),
  };
};

test('whatever gets lost, wherever the page ends and whoever else receives, nobody pays twice without being told', () =>
  fc.assert(
    fc.asyncProperty(
      fc.array(fc.constantFrom(...SORTES, 10_00, 40_00), { maxLength: 16 }),
      fc.array(fc.record({ valor: fc.constantFrom(10_00, 40_00), recarregar: fc.boolean() }), { maxLength: 6 }),
      async (sortes, toques) => {
        localStorage.clear();
        const loja = abrirLoja(sortes);
        let pagina = loja.abrirPagina();
        let vista = loja.ver();
        for (const { valor, recarregar } of toques) {
          const pagamento = { ...pagamentoDe(valor, vista), quando: '2020-03-07T14:00:00Z' };
          if (!pagamento.itens.length) break;
          const r = await pagina.pagar(pagamento, vista, agora => {
            vista = agora;
            return '';
          });
          if (r.ok) loja.contar(r.data);
          if (r.ok || recarregar) vista = loja.ver();
          if (recarregar) pagina = loja.abrirPagina();
        }
        // In the end the customer's instalments are on screen again.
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
  expect(await loja.abrirPagina().pagar(pagamentoDe(50_00, vista), vista, () => 'Mudaram.')).toMatchObject(
    dito as object,
  );
  expect(loja.baixas).toEqual([]);
});

test('nothing more is sent while the store may be at what a closed app has sent', async () => {
  vi.useFakeTimers();
  const loja = abrirLoja(['fine', 'slow']);
  const vista = loja.ver();
  const primeiro = pagamentoDe(50_00, vista);
  void loja.abrirPagina().pagar(primeiro, vista, () => '');
  await vi.advanceTimersByTimeAsync(0);
  const r = loja.abrirPagina().pagar(pagamentoDe(20_00, vista), vista, () => '');
  await vi.advanceTimersByTimeAsync(30_000);
  expect(await r).toMatchObject({ ok: true, data: { pagamento: primeiro, settlementId: null } });
  expect(loja.baixas).toEqual([50_00]);
});
