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

/** A store that settles whatever comes, as often as it comes. */
const abrirLoja = (sortes: string[]) => {
  let aberto = 1000_00;
  const ver = (): RecebiveisDoCliente => ({
    open: deCentavos(aberto),
    purchases: [
      {
        reference: null,
        installments: [
          {
            titleId: 'a',
            number: 1,
            count: 1,
            dueDate: '2026-03-07',
            open: deCentavos(aberto),
            fine: '0.00',
            interest: '0.00',
            daysLate: 0,
          },
        ],
      },
    ],
  });
  const abrirPagina = () =>
    criarPagamentos({
      ...contextoDeTeste(),
      hoje: () => '2026-03-07',
      porta: {
        parcelas: async () => (sortes.shift() === 'silent' ? SEM_RESPOSTA : { ok: true, data: ver() }),
        receber: async ({ tenders }) => {
          const sorte = sortes.shift();
          if (sorte === 'slow') await espera(20_000);
          if (sorte === 'request lost') return SEM_RESPOSTA;
          if (sorte === 'refused') return { ok: false, motivo: 'Fora do horário.' };
          aberto -= centavos(tenders[0]?.amount ?? '');
          return sorte === 'answer lost' ? SEM_RESPOSTA : { ok: true, data: {} };
        },
      },
    });
  return { ver, abrirPagina, recebido: () => 1000_00 - aberto };
};

/** As the counter sends it that sees the store's instalment of now. */
const pagamentoDe = (valor: number, { open, purchases }: RecebiveisDoCliente): Pagamento => {
  const plano = planoDaBaixaApp(purchases[0]?.installments ?? [], valor);
  return {
    customerId: 'c',
    itens: plano.ok ? plano.itens.map(i => ({ ...i, ref: '1/1' })) : [],
    saldoCliente: centavos(open) - valor,
    methodId: 'pix',
    forma: 'Pix',
    quando: new Date().toISOString(),
  };
};

test('what the person was told is what the store settled, whatever gets lost and wherever the page ends', () =>
  fc.assert(
    fc.asyncProperty(
      fc.array(fc.constantFrom('answer lost', 'request lost', 'refused', 'silent', 'fine'), { maxLength: 12 }),
      fc.array(fc.record({ valor: fc.integer({ min: 1, max: 5000 }), recarregar: fc.boolean() }), { maxLength: 6 }),
      async (sortes, toques) => {
        localStorage.clear();
        const loja = abrirLoja(sortes);
        let pagina = loja.abrirPagina();
        const contados: Recebido['pagamento'][] = [];
        for (const { valor, recarregar } of toques) {
          const r = await pagina.pagar({ ...pagamentoDe(valor, loja.ver()), quando: '2020-03-07T14:00:00Z' });
          if (r.ok) contados.push(r.data.pagamento);
          if (recarregar) pagina = loja.abrirPagina();
        }
        // In the end the customer's instalments are on screen again.
        contados.push(...[pagina.confirmado('c', loja.ver())].flatMap(p => p ?? []));
        expect(contados.reduce((s, p) => s + totalDaBaixa(p.itens), 0)).toBe(loja.recebido());
      },
    ),
    { numRuns: 500 },
  ));

test('nothing more is sent while the store may be at what a closed app has sent', async () => {
  vi.useFakeTimers();
  const loja = abrirLoja(['slow']);
  const primeiro = pagamentoDe(50_00, loja.ver());
  void loja.abrirPagina().pagar(primeiro);
  const r = loja.abrirPagina().pagar(pagamentoDe(20_00, loja.ver()));
  await vi.advanceTimersByTimeAsync(30_000);
  expect(await r).toEqual({ ok: true, data: { pagamento: primeiro, settlementId: null } });
  expect(loja.recebido()).toBe(50_00);
});

test('who has left takes no money any more', async () => {
  const loja = abrirLoja(['request lost']);
  const pagina = loja.abrirPagina();
  await pagina.pagar(pagamentoDe(50_00, loja.ver()));
  const outraVez = pagina.pagar(pagamentoDe(50_00, loja.ver()));
  pagina.esquecer();
  await outraVez;
  expect(loja.recebido()).toBe(0);
});
