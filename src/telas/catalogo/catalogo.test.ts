/*
 * Checks the catalogue table from three sides: the controller with the markup it draws, the
 * addresses that the cloud port asks for, and the filters and order of the demo. Controller tests
 * begin with `abrir`, which has already read page 1 of 120 products through a mocked
 * `produtosTabela`. Steps that need an answer go through `fazer`; the outcome is then read from
 * the markup, often with `ver`, or from the last question sent.
 */
import { expect, test, vi } from 'vitest';
import { assentar, contextoDeTeste, preencher } from '../../casca/contexto-de-teste';
import { criarDadosDaDemo } from '../../demonstracao/dados';
import { recado } from '../../kit/aviso';
import { criarControleCatalogo } from './catalogo';
import type { ConsultaDoCatalogo, ProdutoDaTabela, TabelaDeProdutos } from './contrato';
import { criarCatalogoDemo, produtosTabelaDemo } from './demonstracao';
import { catalogoNuvem } from './porta';

// Vitest moves this call above the imports, so code that waits through `espera` gets the version
// that resolves at once.
vi.mock('../../kit/espera', () => ({ espera: async () => {} }));

/**
 * Equals the question of a freshly opened table; the tests spread their differences over it.
 */
const TUDO: ConsultaDoCatalogo = {
  q: '',
  filter: 'ALL',
  group: '',
  ordem: { campo: 'DESCRIPTION', dir: 'ASC' },
  page: 1,
};

/** 120 products, whose prices the test changes. */
const abrir = async () => {
  // Product p7 has SKU 000007 and price 7.00. The padding makes the order by description follow
  // the numbers, and the highest prices first put 120 to 71 on page 1.
  const produtos = Array.from({ length: 120 }, (_, i): ProdutoDaTabela => {
    const sku = String(i + 1).padStart(6, '0');
    const resto = { unit: 'UN', group: null, cost: null, marginPercent: null, balance: null };
    return { ...resto, productId: `p${i + 1}`, sku, description: `PRODUTO ${sku}`, price: `${i + 1}.00` };
  });
  const ctx = contextoDeTeste();
  // Each call reads the same array, so a price changed by a test shows at the next reading.
  const produtosTabela = vi.fn(
    async (q: ConsultaDoCatalogo): Promise<TabelaDeProdutos> => produtosTabelaDemo(produtos, q),
  );
  const controle = criarControleCatalogo({
    ...ctx,
    porta: { produtosTabela },
    abrirFicha: vi.fn(),
    podeCadastrar: () => true,
    cadastrar: vi.fn(),
  });
  // Ignores what the step returns and lets pending answers arrive, so the next line sees the
  // finished state.
  const fazer = async (faz: () => unknown) => {
    faz();
    await assentar();
  };
  // This is the first call of `produtosTabela`, and later counts include it.
  await fazer(controle.abrir);
  const ver = () => {
    const corpo = controle.tela().corpo;
    return {
      painel: /CÓD (\d+)/.exec(controle.painel())?.[1],
      faixa: /· (\d+–\d+)/.exec(corpo)?.[1],
      erro: corpo.includes('role="alert"'),
    };
  };
  const digitar = (q: string) => preencher(ctx, 'pd-busca', { q });
  return { controle, casca: ctx.casca, produtos, produtosTabela, fazer, ver, digitar };
};

test('the chosen row is a product: it stays chosen wherever a new order or price puts it', async () => {
  const { controle, produtos, fazer, ver } = await abrir();
  await fazer(() => controle.clique('pd-linha', 'p7'));
  await fazer(() => controle.clique('pd-ordem', 'PRICE'));
  // The chosen product is not on this page, so the first one is chosen.
  expect(ver()).toMatchObject({ painel: '000120', faixa: '1–50' });
  expect(controle.tela().corpo).toMatch(/aria-sort="descending"><button[^>]+pd-ordem:PRICE/);
  await fazer(() => controle.clique('pd-linha', 'p100'));
  expect(controle.tela().corpo).toMatch(/pd-linha:p100" tabindex="0" aria-current="true"/);
  // p100 stands at index 99. It was the 21st row by price; at 500.00 it passes p120 and becomes
  // the first.
  const cem = produtos[99];
  if (cem) cem.price = '500.00';
  await fazer(controle.abrir);
  expect(ver()).toMatchObject({ painel: '000100', faixa: '1–50' });
  expect(controle.painel()).toContain('R$ 500,00');
});

test('arrow keys go on in the next page; if that fails, range and buttons stay those of the page shown', async () => {
  const { controle, produtosTabela, fazer, ver } = await abrir();
  // p50 is the last row of page 1, so the next arrow down has to read page 2.
  await fazer(() => controle.clique('pd-linha', 'p50'));
  produtosTabela.mockRejectedValueOnce(new Error('Sem rede.'));
  await fazer(() => controle.seta('linha', 1));
  expect(ver()).toEqual({ painel: '000050', faixa: '1–50', erro: true });
  // The failed question already says page 2, but the footer counts from the page shown, so its
  // button still leads to 2 and not to 3.
  expect(controle.tela().corpo).toContain('pd-pagina:2');
  await fazer(() => controle.seta('linha', 1));
  expect(ver()).toEqual({ painel: '000051', faixa: '51–100', erro: false });
  // Going up from the first row of page 2 must choose the last product of page 1, not its first.
  await fazer(() => controle.seta('linha', -1));
  expect(ver()).toMatchObject({ painel: '000050', faixa: '1–50' });
  // 0 is too low, 'abc' becomes NaN, and 120 products fill only 3 pages, so none of these reaches
  // the store.
  for (const pagina of ['0', 'abc', '4']) controle.clique('pd-pagina', pagina);
  // The four calls are the opening, the failed page 2, page 2 again and the way back to page 1.
  expect(produtosTabela).toHaveBeenCalledTimes(4);
});

test('a code from the reader drops filter and order, and no late answer to an earlier question counts', async () => {
  const { controle, casca, produtosTabela, fazer, ver } = await abrir();
  await fazer(() => controle.clique('pd-ordem', 'SKU'));
  // This answer comes late and has no rows: if it counted, the product found by the reader's code
  // would vanish from the screen.
  produtosTabela.mockImplementationOnce(async q => {
    await assentar();
    return produtosTabelaDemo([], q);
  });
  // Not awaited, so this question is still open when the code arrives.
  controle.clique('pd-filtro', 'NO_COST');
  await fazer(() => controle.abrirCodigo('7890000000033', recado('Leitor')));
  await assentar();
  expect(produtosTabela).toHaveBeenLastCalledWith({ ...TUDO, q: '7890000000033' }, expect.anything());
  expect(ver()).toMatchObject({ painel: '000033', faixa: '1–1' });
  // While the table is open its search stays; once the table is closed, the search is dropped.
  for (const [sub, q] of [
    [casca.sub, '7890000000033'],
    [null, ''],
  ] as const) {
    // A null `sub` means the table is closed. `montar` has to run before the next opening, because
    // it is what drops the search.
    casca.sub = sub;
    controle.montar();
    await fazer(controle.abrir);
    expect(produtosTabela).toHaveBeenLastCalledWith({ ...TUDO, q }, expect.anything());
  }
});

test('words typed and not yet sent count for the next filter or page', async () => {
  const { controle, produtosTabela, fazer, digitar } = await abrir();
  const pediu = (mudanca: Partial<ConsultaDoCatalogo>) =>
    expect(produtosTabela).toHaveBeenLastCalledWith({ ...TUDO, ...mudanca }, expect.anything());
  digitar('produto');
  // New words begin at page 1, so this first click on page 2 asks for page 1. The second click
  // finds nothing newly typed and goes to page 2.
  await fazer(() => controle.clique('pd-pagina', '2'));
  pediu({ q: 'produto' });
  await fazer(() => controle.clique('pd-pagina', '2'));
  pediu({ q: 'produto', page: 2 });
  // An emptied field counts as typed text: the question takes '' and does not fall back to
  // 'produto'.
  digitar('');
  await fazer(() => controle.clique('pd-filtro', 'NO_COST'));
  pediu({ filter: 'NO_COST' });
});

test('the app offers to register a code that no product has, but not while a filter may hide the product', async () => {
  const { controle, fazer } = await abrir();
  const oferece = () => controle.tela().corpo.includes('data-acao="pd-cadastrar:7896000001238"');
  await fazer(() => controle.abrirCodigo('7896000001238', recado('Leitor')));
  expect(oferece()).toBe(true);
  await fazer(() => controle.clique('pd-filtro', 'NO_COST'));
  expect(oferece()).toBe(false);
});

test('only what differs from the store’s defaults is sent', async () => {
  const rotas: string[] = [];
  // Only the address matters here, so `ler` notes it and then fails; `pedir` swallows the failure.
  const { produtosTabela } = catalogoNuvem({
    ler: async rota => {
      rotas.push(rota);
      throw new Error();
    },
  });
  const pedir = (q: ConsultaDoCatalogo) => produtosTabela(q).catch(() => {});
  await pedir(TUDO);
  await pedir({ q: 'a b', filter: 'NO_COST', group: 'Açougue', ordem: { campo: 'COST', dir: 'DESC' }, page: 2 });
  // The first question equals the defaults, so nothing follows the question mark. In the second a
  // space becomes + and ç its two UTF-8 bytes, %C3%A7.
  expect(rotas).toEqual([
    '/v1/app/products/table?',
    '/v1/app/products/table?q=a+b&filter=NO_COST&group=A%C3%A7ougue&sort=COST&dir=DESC&page=2',
  ]);
});

test.each<[Partial<ConsultaDoCatalogo>, number, string?]>([
  [{ page: 5 }, 30],
  [{ filter: 'NEGATIVE' }, 2],
  [{ filter: 'NO_COST' }, 6],
  [{ filter: 'LOW_MARGIN' }, 3],
  [{ q: 'acucar  1kg' }, 1, '000307'],
  [{ q: '7891234000303' }, 1, '000303'],
  [{ ordem: { campo: 'COST', dir: 'ASC' } }, 30, '000602'],
  [{ ordem: { campo: 'COST', dir: 'DESC' } }, 30, '000506'],
])('the demo: %j lists %d products', async (pede, quantos, primeiro) => {
  const { produtosTabela } = criarCatalogoDemo(criarDadosDaDemo());
  const { items, total, page, pages, groups } = await produtosTabela({ ...TUDO, ...pede });
  // Every case expects page 1 of 1, so the page 5 asked for in the first case is brought back into
  // range. The 10 groups stay whatever the filter.
  expect([total, page, pages, groups.length]).toEqual([quantos, 1, 1, 10]);
  if (primeiro) expect(items[0]?.sku).toBe(primeiro);
  // The demo has six products without a cost. They come last in both directions, so an unknown
  // cost counts neither as the lowest nor as the highest.
  if (pede.ordem) expect(items.slice(-6).every(p => p.cost === null)).toBe(true);
});
