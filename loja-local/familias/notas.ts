/*
 * Serves the routes by which people list purchase invoices, fetch one by its key, link its lines
 * to catalogue products and save new sale prices. The handlers share one array of invoices,
 * created when the factory runs, and change its objects in place, so a later request sees what an
 * earlier one did. Linking comes before pricing, because a price decision is refused for a line
 * that has no product.
 */
import { criarNotas, custoUnitario, type Item, type Nota } from '../dados/notas.ts';
import type { Embalagem, Produto } from '../dados/produtos.ts';
import { centavos, decimal, decimalOuNada } from '../dinheiro.ts';
import type { Loja } from '../loja.ts';
import { type Atender, type Chamada, type Corpo, comFuncao, Recusa, type Rotas, texto } from '../rotas.ts';
import { paraBusca } from '../texto.ts';

const DA_SEFAZ_MS = 10_000;
/**
 * A percentage, sent as text with each invoice that is written out in full; nothing here
 * calculates with it.
 */
const MARGEM_MINIMA = '18';
const MAXIMO_DA_LISTA = 500;

const espera = (ms: number) => new Promise(pronto => setTimeout(pronto, ms));

/** Suppliers' invoices, by which the products get their prices. */
export const criarNotasDeCompra = (loja: Loja) => {
  const { doId, produtos, mudarPreco } = loja.catalogo;
  const notas = criarNotas(loja.id, loja.semente, produtos, loja.agora());

  // A package without a price of its own costs the unit price times its factor: 250 cents and a
  // factor of 12 give 3000 cents. With neither price the answer is null.
  const apresentacao = ({ preco }: Produto, e: Embalagem) => ({
    presentationId: e.presentationId,
    name: e.nome,
    unit: e.unidade,
    factor: String(e.fator),
    price: decimalOuNada(e.preco ?? (preco === null ? null : preco * e.fator)),
  });

  // `custo` counts hundredths of a cent per base unit, hence the division by 100: a cost of 12345,
  // quantity 2 and factor 10 give 2469 cents. An unknown cost is marked by `nulo`, and the '0'
  // beside it is then no real total. A line without a linked product has a null `product`.
  const escreverItem = ({ produto, revisao, ...i }: Item) => ({
    itemNumber: i.numero,
    description: i.descricao,
    supplierItemCode: i.codigo,
    gtin: produto?.codigo ?? null,
    quantity: String(i.quantidade),
    unit: i.unidade,
    factor: String(i.fator),
    unitCost: custoUnitario(i.custo),
    acquisitionCost: {
      nulo: i.custo === null,
      custoTotal: i.custo === null ? '0' : decimal(Math.round((i.custo * i.quantidade * i.fator) / 100)),
    },
    product: produto && {
      productId: produto.productId,
      sku: produto.sku,
      description: produto.descricao,
      baseUnit: produto.unidade.toLowerCase(),
      currentCost: decimalOuNada(produto.custo),
      currentPrice: decimalOuNada(produto.preco),
      presentations: produto.embalagens.map(e => apresentacao(produto, e)),
    },
    review: revisao && {
      price: decimalOuNada(revisao.preco),
      priceBefore: decimalOuNada(revisao.antes),
      kept: revisao.mantido,
      by: revisao.por,
      at: revisao.em,
    },
  });

  // Rounds each line before adding, so that the sum agrees with the line totals shown: two lines
  // of 1.5 cents give 4, not 3. A line of unknown cost counts as zero.
  const total = ({ itens }: Nota) =>
    decimal(itens.reduce((soma, i) => soma + Math.round(((i.custo ?? 0) * i.quantidade * i.fator) / 100), 0));

  const cabecalho = (n: Nota) => ({
    documentId: n.id,
    documentKey: n.chave,
    number: n.numero,
    series: '1',
    issueDate: n.emitidaEm,
    supplier: n.fornecedor,
    priceReview: n.revisadaPor === null ? null : { by: n.revisadaPor },
    receivingStatus: n.recebida ? 'RECEIVED' : 'READY_TO_RECEIVE',
  });

  // `source` is not stored on the invoice. The answer that imports one says SEFAZ, and later reads
  // of the same invoice say LOJA.
  const escrever = (n: Nota, source = 'LOJA') => ({
    ...cabecalho(n),
    totalNet: total(n),
    source,
    minimumMarginPercent: MARGEM_MINIMA,
    items: n.itens.map(escreverItem),
  });

  const achar = (id: string) => {
    const nota = notas.find(n => n.id === id);
    if (!nota) throw new Recusa(404, 'DOCUMENT_NOT_FOUND');
    return nota;
  };
  const itemDa = ({ itens }: Nota, numero: unknown) => {
    // `numero` is text when it comes from the path and may be a number when it comes from a body,
    // so it is converted before comparing.
    const item = itens.find(i => i.numero === Number(numero));
    if (!item) throw new Recusa(404, 'ITEM_NOT_FOUND');
    return item;
  };
  /** Invoices show what the store pays: only people who may change prices get to see them. */
  const precificando = (atender: Atender) =>
    comFuncao('precificarNota', (chamada, ...ids) => {
      if (!chamada.pessoa.altera) throw new Recusa(403, 'FORBIDDEN');
      return atender(chamada, ...ids);
    });

  const buscar = async ({ corpo }: Chamada) => {
    const nota = notas.find(n => n.chave === texto(corpo, 'documentKey'));
    if (!nota) {
      const message = 'A SEFAZ não tem esta nota para o CNPJ da loja. Confira a chave no DANFE.';
      return { outcome: 'NOT_FOUND', message, note: null };
    }
    if (!nota.naSefaz) return { outcome: 'FOUND', message: 'Nota encontrada em Compras.', note: escrever(nota) };
    // The flag is cleared after the wait, so the list leaves the invoice out until the import is
    // done.
    await espera(DA_SEFAZ_MS);
    nota.naSefaz = false;
    return { outcome: 'IMPORTED', message: 'Nota baixada da SEFAZ pela chave.', note: escrever(nota, 'SEFAZ') };
  };

  /** The invoices of a period, the latest first. */
  const listar = ({ busca }: Chamada) => {
    // An older store doesn't have this route.
    if (!loja.nova) throw new Recusa(403, 'ROUTE_NOT_ALLOWED');
    const [de, ate, q] = ['from', 'to', 'q'].map(campo => busca.get(campo) ?? '');
    if (!de || !ate) throw new Recusa(400, 'FIELD_INVALID', { field: 'from' });
    const termo = paraBusca(q ?? '');
    // People may type the number as it is printed on the invoice: "Nº 000.020.860".
    const numero = termo.replace(/\D/g, '').replace(/^0+/, '');
    // Both ends of the period count. Dates are compared as text, which is right for year-first
    // forms such as 2030-05-01. The typed "Nº 000.020.860" has become 20860 here and must equal
    // the whole number or key, while a supplier matches on part of the name. An empty `termo`
    // matches every name. Sorting works on the filtered copy, so `notas` keeps its order.
    const achadas = notas
      .filter(n => !n.naSefaz && n.emitidaEm >= de && n.emitidaEm <= ate)
      .filter(n => [n.chave, n.numero].includes(numero) || paraBusca(n.fornecedor.name).includes(termo))
      .sort((a, b) => b.emitidaEm.localeCompare(a.emitidaEm));
    const items = achadas.slice(0, MAXIMO_DA_LISTA).map(n => ({
      ...cabecalho(n),
      total: total(n),
      items: n.itens.length,
      cancelled: n.cancelada,
    }));
    // With 620 invoices found, 500 are sent and `truncated` is true.
    return { from: de, to: ate, items, truncated: achadas.length > items.length };
  };

  const precoDe = (valor: unknown) => {
    const preco = centavos(valor);
    // Zero, negative and unreadable prices are all refused, so callers get a positive number of
    // cents.
    if (!preco || preco < 0) throw new Recusa(400, 'FIELD_INVALID', { field: 'price' });
    return preco;
  };

  /** Reads and checks one decision of the batch. All are checked before any price changes. */
  const lerDecisao = (nota: Nota, dados: Corpo) => {
    const item = itemDa(nota, dados.itemNumber);
    const { produto } = item;
    // The caller names the product that it priced. If the line is now linked to another one, or to
    // none, the decision is refused instead of pricing the wrong product.
    if (!produto || produto.productId !== dados.productId) throw new Recusa(409, 'COMMAND_CONFLICT');
    const { price, presentations } = dados;
    const pacotes = (Array.isArray(presentations) ? presentations : []).map(p => {
      const embalagem = produto.embalagens.find(e => e.presentationId === p.presentationId);
      if (!embalagem) throw new Recusa(404, 'PRODUCT_NOT_FOUND');
      return { embalagem, preco: precoDe(p.price) };
    });
    // An explicit null means that the old price stays; any other value must pass `precoDe`.
    return { item, produto, preco: price === null ? null : precoDe(price), pacotes };
  };

  const salvar = (chamada: Chamada, id: string) => {
    const { nome } = chamada.pessoa;
    const { items, effectiveFrom } = chamada.corpo;
    const nota = achar(id);
    if (!Array.isArray(items) || !items.length) throw new Recusa(400, 'FIELD_INVALID', { field: 'items' });
    const decisoes = items.map(i => lerDecisao(nota, i));
    // Stands after all checks and before the first change: if it throws, no price has moved.
    loja.exigirAprovacao(chamada, { action: 'PERMISSION_USE', permissionItemId: 'produtos' });

    const valeEm = typeof effectiveFrom === 'string' ? effectiveFrom : null;
    const em = loja.agora().toISOString();
    // Read before the loop, because a product on two lines may already have its new price when the
    // second line is reached. Both lines then report the same old price.
    const antes = new Map(decisoes.map(({ produto }) => [produto, produto.preco]));
    /** For each product, whether its new price waits for the label. One product may stand on several lines. */
    const mudaram = new Map<Produto, boolean>();
    for (const { item, produto, preco, pacotes } of decisoes) {
      const mantido = preco === null;
      item.revisao = { preco, antes: antes.get(produto) ?? null, mantido, por: nome, em };
      // A kept line gets its review entry but changes nothing, and package prices sent with it are
      // not applied.
      if (mantido) continue;
      mudaram.set(produto, mudarPreco(produto, preco, nome, { valeEm }));
      for (const { embalagem, preco: novo } of pacotes) embalagem.preco = novo;
    }
    nota.revisadaPor = nome;
    // Counts products, not lines: with 4 products changed and 3 of them waiting for a label, 3
    // count as raised and 1 as lowered. `espera` is the map's flag here, not the delay function
    // above.
    const raised = [...mudaram.values()].filter(espera => espera).length;
    return {
      changed: mudaram.size,
      kept: decisoes.filter(d => d.preco === null).length,
      raised,
      lowered: mudaram.size - raised,
      labelsQueued: mudaram.size,
      effectiveFrom: valeEm,
      review: { by: nome },
      note: escrever(nota),
    };
  };

  const rotas: Rotas = {
    'GET /v1/app/purchases': precificando(listar),
    'POST /v1/app/pricing/notes/by-key': precificando(buscar),
    'GET /v1/app/pricing/notes/:id': precificando((_, id) => escrever(achar(id))),
    'POST /v1/app/pricing/notes/:id/items/:item/product': precificando(({ corpo }, id, numero) => {
      const nota = achar(id);
      const item = itemDa(nota, numero);
      const produto = doId(corpo.productId);
      // The earlier price decision was about another product, so it goes.
      if (item.produto !== produto) item.revisao = null;
      item.produto = produto;
      return escrever(nota);
    }),
    'POST /v1/app/pricing/notes/:id/prices': precificando(salvar),
  };
  return { rotas };
};
