/*
 * Serves stock counts by sector, product lookups, price changes and the shelf labels that go with
 * them. Counts live here in a list: a person opens one for a sector, adds amounts to it line by
 * line and closes it. Prices and waiting labels belong to the store's catalogue, which this code
 * reads and changes through the functions it takes from there. A product carries two prices, the
 * one set in the catalogue and the one charged at the register, and they differ while a label is
 * waiting to be changed.
 */
import type { Catalogo } from '../dados/catalogo.ts';
import { LOCAIS, type Produto } from '../dados/produtos.ts';
import { centavos, decimal, decimalOuNada } from '../dinheiro.ts';
import type { Loja } from '../loja.ts';
import type { Pessoa } from '../pessoas.ts';
import { type Chamada, type Corpo, comFuncao, Recusa, type Rotas, texto } from '../rotas.ts';
import { HORA } from '../tempo.ts';

/** The most products that a search answers: they must fit into one answer through the cloud. */
const MAXIMO_DA_BUSCA = 200;

interface Contagem {
  readonly id: string;
  readonly setor: string;
  readonly de: Pessoa;
  aberta: boolean;
  /** How much was counted of each product, in thousandths of a unit. */
  readonly linhas: Map<string, number>;
}

/** What the app gets when it scans one of a product's codes. */
export const escreverLido = ({ doCodigo }: Catalogo, codigo: string, { altera }: Pessoa) => {
  // A code may belong to a package rather than to the single unit. The answer then also names the
  // package and how many units one scan stands for.
  const achado = doCodigo(codigo);
  if (!achado) return null;
  const { produto, embalagem } = achado;
  return {
    productId: produto.productId,
    codigo,
    descricao: produto.descricao,
    unidade: produto.unidade,
    preco: decimalOuNada(produto.noCaixa),
    catalogPrice: decimalOuNada(produto.preco),
    semPreco: produto.preco === null,
    podeAlterarPreco: altera,
    embalagens: produto.embalagens.map(({ nome, unidade, fator }) => ({ nome, unidade, fator: String(fator) })),
    ...(embalagem && { apresentacao: embalagem.nome, quantidadePorLeitura: String(embalagem.fator) }),
  };
};

/** Counts by sector, prices, and the labels that hold a raised price back. */
export const criarEstoque = (loja: Loja) => {
  const { doId, doCodigo, procurar, etiquetas, mudarPreco, trocarEtiqueta } = loja.catalogo;
  // Closed counts stay in the list, because a sector with only closed ones shows as ENCERRADO and
  // not as LIVRE.
  const contagens: Contagem[] = [];

  // ---- counts ----

  const setor = (id: string, nome: string, pessoa: Pessoa) => {
    const daqui = contagens.filter(c => c.setor === id);
    const aberta = daqui.find(c => c.aberta);
    // Several people can count one sector at once. The details describe the first open count,
    // while `countId` is given only to the person whose own count is open.
    const minha = daqui.find(c => c.aberta && c.de === pessoa);
    return {
      id,
      nome,
      situacao: aberta ? 'CONTANDO' : daqui.length ? 'ENCERRADO' : 'LIVRE',
      detalhe: aberta ? `${aberta.de.nome} · ${aberta.linhas.size} produtos` : 'Ninguém contando',
      ...(minha && { countId: minha.id }),
    };
  };

  // Somebody else's count is reported as not found. One's own closed count answers 409.
  const aberta = ({ pessoa }: Chamada, id: string) => {
    const contagem = contagens.find(c => c.id === id && c.de === pessoa);
    if (!contagem) throw new Recusa(404, 'COUNT_NOT_FOUND');
    if (!contagem.aberta) throw new Recusa(409, 'COUNT_NOT_OPEN');
    return contagem;
  };

  const contar = (chamada: Chamada, id: string) => {
    const { linhas } = aberta(chamada, id);
    const produto = doId(chamada.corpo.productId);
    // Whole thousandths keep repeated additions exact: '1.5' becomes 1500. A missing or unreadable
    // delta becomes NaN and is refused on the next line.
    const delta = Math.round(Number(chamada.corpo.delta) * 1000);
    if (!Number.isFinite(delta)) throw new Recusa(400, 'FIELD_INVALID', { field: 'delta' });
    // A product sold only whole takes multiples of 1000: 2000 passes, 1500 is refused.
    if (!produto.fracionado && delta % 1000) throw new Recusa(422, 'FRACTION_NOT_ALLOWED');
    // Negative deltas correct a count but stop at zero: 2 counted and -3 sent leaves 0. The line
    // remains, so a product counted as 0 still counts as counted.
    const total = Math.max(0, (linhas.get(produto.productId) ?? 0) + delta);
    linhas.set(produto.productId, total);
    return { counted: String(total / 1000) };
  };

  // ---- prices and labels ----

  const alterarPreco = (chamada: Chamada, productId: string) => {
    const { corpo, pessoa } = chamada;
    const produto = doId(productId);
    const novo = centavos(corpo.price);
    if (!pessoa.altera) throw new Recusa(403, 'FORBIDDEN');
    if (!novo || novo < 0) throw new Recusa(400, 'FIELD_INVALID', { field: 'price' });
    // Compares with the catalogue price, not the one at the register. If somebody changed it since
    // the app read it, the new price is not written over theirs.
    if (centavos(corpo.expectedPrice) !== produto.preco) throw new Recusa(409, 'COMMAND_CONFLICT');
    loja.exigirAprovacao(chamada, { action: 'PERMISSION_USE', permissionItemId: 'produtos' });
    // Read before the change, since the answer reports the old price next to the new one.
    const antes = produto.preco;
    // The result says whether the old price is held at the register until the label is changed. A
    // print job is reported only if that is so and the app asked for a label.
    const segura = mudarPreco(produto, novo, pessoa.nome, { naFila: corpo.printLabel === true });
    return {
      antes: decimalOuNada(antes),
      depois: decimal(novo),
      priceNow: decimalOuNada(produto.noCaixa),
      holding: segura,
      printJob: segura && corpo.printLabel === true ? { state: 'PENDENTE' } : null,
    };
  };

  const itens = (corpo: Corpo): Produto[] => {
    if (!Array.isArray(corpo.items)) throw new Recusa(400, 'FIELD_INVALID', { field: 'items' });
    return corpo.items.map(i => doId(i?.productId));
  };

  const rotas: Rotas = {
    'GET /v1/app/collect/sectors': comFuncao('scanner.contar', ({ pessoa }) => ({
      items: Object.entries(LOCAIS).map(([id, nome]) => setor(id, nome, pessoa)),
    })),
    'POST /v1/app/collect/counts': comFuncao('scanner.contar', ({ pessoa, corpo }) => {
      const id = texto(corpo, 'stockLocationId');
      if (!pessoa.scanner.count) throw new Recusa(403, 'FORBIDDEN');
      const nome = Object.entries(LOCAIS).find(([local]) => local === id)?.[1];
      if (!nome) throw new Recusa(404, 'STOCK_LOCATION_NOT_FOUND');
      // Starting again in the same sector returns to the person's open count instead of opening a
      // second one.
      if (!contagens.some(c => c.aberta && c.setor === id && c.de === pessoa))
        contagens.push({ id: crypto.randomUUID(), setor: id, de: pessoa, aberta: true, linhas: new Map() });
      return setor(id, nome, pessoa);
    }),
    'POST /v1/app/collect/counts/:id/lines': contar,
    'POST /v1/app/collect/counts/:id/close': (chamada, id) => {
      const contagem = aberta(chamada, id);
      // An empty count cannot be closed. It stays open until at least one product has a line.
      if (!contagem.linhas.size) throw new Recusa(409, 'NOTHING_COUNTED');
      contagem.aberta = false;
      return null;
    },

    'GET /v1/app/collect/product': ({ busca, pessoa }) => escreverLido(loja.catalogo, busca.get('code') ?? '', pessoa),
    'GET /v1/catalog/registry/search': ({ busca }) => ({
      items: procurar(busca.get('q') ?? '')
        .slice(0, MAXIMO_DA_BUSCA)
        .map(p => ({
          productId: p.productId,
          sku: p.sku,
          description: p.descricao,
          baseUnit: p.unidade.toLowerCase(),
          price: decimalOuNada(p.noCaixa),
          mainCode: p.codigo,
          active: true,
        })),
    }),
    'POST /v1/app/collect/products/:id/price': comFuncao('precificar', alterarPreco),

    'GET /v1/catalog/price-labels/app-pending': () => ({
      holding: etiquetas.size,
      pending: etiquetas.size,
      printer: true,
      items: [...etiquetas].map(([p, e]) => ({
        productId: p.productId,
        presentationId: null,
        description: p.descricao,
        previousPrice: decimalOuNada(p.noCaixa),
        price: decimalOuNada(p.preco),
        waitingHours: (loja.agora().getTime() - e.desde) / HORA,
        by: e.por,
        effectiveAt: e.valeEm ?? null,
        printJob: e.naFila ? 'PENDENTE' : null,
      })),
    }),
    'POST /v1/catalog/price-labels/confirmed': ({ corpo }) => {
      // The filter does the work: it changes the label of each product and keeps those for which
      // that succeeded. The pending number is read afterwards.
      const confirmed = itens(corpo).filter(trocarEtiqueta).length;
      return { confirmed, pending: etiquetas.size };
    },
    'POST /v1/catalog/price-labels/print-jobs/request': ({ corpo }) => {
      // Products without a waiting label give undefined and end up as skipped. Of 5 products, 1
      // without a label and 1 already queued leave 3 queued, 1 already and 1 skipped.
      const pedidas = itens(corpo).map(p => etiquetas.get(p));
      const novas = pedidas.filter(e => e && !e.naFila);
      for (const e of novas) if (e) e.naFila = true;
      const skipped = pedidas.filter(e => !e).length;
      return { queued: novas.length, already: pedidas.length - novas.length - skipped, skipped };
    },
    'POST /v1/catalog/price-labels/confirm-scan': ({ corpo }) => {
      const produto = doCodigo(texto(corpo, 'code'))?.produto;
      // An unknown code stops here with `found` and `confirmed` both false. The price in the
      // answer is read after the change, so it is the one now charged.
      const confirmed = produto !== undefined && trocarEtiqueta(produto);
      return {
        found: produto !== undefined,
        confirmed,
        priceNow: decimalOuNada(produto?.noCaixa ?? null),
        inForceAt: confirmed ? 'AGORA' : null,
        pending: etiquetas.size,
      };
    },
  };
  return { rotas };
};
