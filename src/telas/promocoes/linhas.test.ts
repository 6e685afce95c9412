/*
 * Checks how a typed discount becomes lines, items for the store and a mean margin, mostly on the
 * same three products. `desconto` builds the state that the functions under test read, with no
 * preview in it, so the figures are the app's own until one test lays the store's over them. Lines
 * hold whole cents, while the store's side uses decimal text.
 */
import { expect, test } from 'vitest';
import type { PreviaDaPromocao, TipoDeRegra } from './contrato';
import { assinaturaDe, itensDaPromocao, linhasDaPromocao, margemMedia, regraGeral, valorInicial } from './linhas';
import { produtoDeTeste } from './promocao-de-teste';

const CAFE = produtoDeTeste('cafe', '16.90', '12.00');
const SAL = produtoDeTeste('sal', '2.00', '1.90');
/**
 * Has no cost, so it covers the cases where neither margin nor markup can be worked out.
 */
const BALA = produtoDeTeste('bala', '1.00');
const TODOS = [CAFE, SAL, BALA];

const desconto = (regra: TipoDeRegra, valor: string, porItem: Record<string, string> = {}, escolhidos = TODOS) => ({
  regra,
  valor,
  porItem: new Map(Object.entries(porItem)),
  escolhidos,
  previa: null,
});

test.each<[TipoDeRegra, string, Record<string, string>, string]>([
  ['PERCENTUAL', '0', {}, 'fora 1690, fora 200, fora 100'],
  ['PERCENTUAL', '10', { cafe: '14,99' }, 'ok 1499, abaixo 180, ok 90'],
  // "1.290" is a valid percentage, but no amount in reais: there it may mean 1290 or 1.29.
  ['PERCENTUAL', '1.290', { cafe: '1.290' }, 'erro Confira o "por" só deste., ok 197, ok 99'],
  [
    'VALOR_MENOS',
    '1.290',
    {},
    'erro Confira o valor de R$ a menos., erro Confira o valor de R$ a menos., erro Confira o valor de R$ a menos.',
  ],
  ['VALOR_MENOS', '2,00', {}, 'ok 1490, erro 0, erro -100'],
  ['PRECO_FINAL', '', { cafe: '', sal: '1,90' }, 'erro Digite o preço da promoção., ok 190, fora 100'],
  ['MARGEM_MINIMA', '20', {}, 'ok 1500, fora 200, sem-custo null'],
])('%s %s %j', (regra, valor, porItem, esperado) => {
  // The price comes before the reason, so an error line with an impossible price shows 0 or -100,
  // and only one without a price shows its reason.
  const linhas = linhasDaPromocao(desconto(regra, valor, porItem));
  expect(linhas.map(l => `${l.situacao} ${l.porC ?? (l.situacao === 'erro' ? l.motivo : null)}`).join(', ')).toBe(
    esperado,
  );
});

test('the store gets products with a discount or an impossible price, and a value of at most two decimals', () => {
  const s = desconto('VALOR_MENOS', '2,00', { bala: '0,50' });
  expect(itensDaPromocao(s).items.map(i => [i.productId, i.rule?.value])).toEqual([
    ['cafe', undefined],
    ['sal', undefined],
    ['bala', '0.50'],
  ]);
  expect(itensDaPromocao(desconto('PRECO_FINAL', '', { cafe: '' })).erro).toBe('CAFE: Digite o preço da promoção.');
  // `toFixed` rounds the binary number, so 2,675 gives 2.67 while 12,345 gives 12.35. With at most
  // two decimals the text goes through as it is, so 10,0 stays 10.0.
  const valores = ['12,345', '2,675', '', '10,0'].map(v => regraGeral(desconto('PERCENTUAL', v)).value);
  expect(valores).toEqual(['12.35', '2.67', '0.00', '10.0']);
  expect(valorInicial('MARGEM_MINIMA', TODOS)).toBe('28,99');
});

test("the store's figures show only while the discount is still the one that they were calculated for", () => {
  const s = desconto('PERCENTUAL', '10', {}, [CAFE]);
  const dados: PreviaDaPromocao = {
    items: [
      {
        productId: 'cafe',
        description: 'CAFE',
        cost: '12.00',
        from: '16.90',
        to: '15.20',
        discountPercent: 10,
        margin: '21.05',
        markupBefore: null,
        markupAfter: undefined,
        outcome: 'OK',
        reason: null,
      },
    ],
    ok: 1,
    belowCost: 0,
    refused: 0,
    labels: 1,
  };
  const comPrevia = { ...s, previa: { assinatura: assinaturaDe(s), dados } };
  const [linha] = linhasDaPromocao(comPrevia);
  expect(linha).toMatchObject({ porC: 1520, mkA: null, mkD: 26.66, mgD: 21.05, loja: true });
  // 10,0 equals 10 as a number but gives another signature, so the store's 1520 gives way to the
  // app's own 1521.
  const precos = ['10,0', '10'].map(valor => linhasDaPromocao({ ...comPrevia, valor })[0]?.porC);
  expect(precos).toEqual([1521, 1520]);
});

test('the mean margin is that of the discounted products; while none is discounted, that of all with a cost', () => {
  const de = (valor: string, escolhidos = TODOS) =>
    margemMedia(linhasDaPromocao(desconto('PERCENTUAL', valor, {}, escolhidos)));
  // BALA has no cost and is left out of each mean. CAFE at 1521 keeps (1521 - 1200) / 1521, about
  // 21.1%.
  expect([de('0'), de('10', [CAFE, BALA]), de('10', [BALA])]).toEqual([
    { antes: (28.99 + 5) / 2, promocao: (28.99 + 5) / 2 },
    { antes: 28.99, promocao: 21.1 },
    null,
  ]);
});
