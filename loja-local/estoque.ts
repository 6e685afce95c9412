/*
 * Answers the store's routes for counting stock by sector, looking up products and changing
 * prices, from lists kept in memory for each store. A product has a catalogue price and a till
 * price. A raise changes the first at once and puts the product into a map of pending labels;
 * confirming the label, by list or by scan, removes that entry and lets the till follow. Counts
 * are tied to the person who opened them and take lines until they are closed.
 */
import { centavos, decimal } from './dinheiro.ts';
import type { Familia } from './loja.ts';
import type { Pessoa } from './pessoas.ts';
import { type Chamada, type Corpo, comFuncao, Recusa, texto } from './rotas.ts';

interface Pacote {
  nome: string;
  unidade: string;
  /**
   * How many base units one package holds, as text; a scan of the package's code reports it as the
   * quantity per reading.
   */
  fator: string;
  codigo: string | null;
}
interface Produto {
  productId: string;
  sku: string;
  codigo: string;
  descricao: string;
  unidade: string;
  pacotes: Pacote[];
  /** Cents; null while nobody has priced it. The till's stays behind until a new label is confirmed. */
  preco: number | null;
  noCaixa: number | null;
}
/**
 * Exists only while a raised price waits for its new shelf label.
 */
interface Etiqueta {
  desde: number;
  por: string;
  naFila: boolean;
}
interface Contagem {
  readonly id: string;
  readonly setor: string;
  readonly de: Pessoa;
  aberta: boolean;
  /** Thousandths, by product. */
  readonly linhas: Map<string, number>;
}

const caixa = (fator: number, codigo: string | null = null): Pacote => {
  return { nome: `Caixa com ${fator}`, unidade: 'cx', fator: String(fator), codigo };
};

/** Description, unit, cents, code, packages. */
const FICHAS: readonly [string, string, number | null, string, Pacote[]][] = [
  ['CIMENTO CP II-E-32 SACO 50KG', 'UN', 3890, '2000002001003', []],
  [
    'TINTA ACRÍLICA PREMIUM FOSCA ANTIMOFO INTERIOR E EXTERIOR BRANCO NEVE GELO LATA 18 LITROS',
    'UN',
    48990,
    '2000002002000',
    [caixa(2)],
  ],
  [
    'FITA ISOLANTE ANTICHAMA 19MM X 20M PRETA',
    'UN',
    1290,
    '2000002003007',
    [
      caixa(12, '12000002003007'),
      { ...caixa(12), nome: 'Display balcão' },
      { ...caixa(6), nome: 'Pacote com 6', unidade: 'pct' },
    ],
  ],
  ['AREIA MÉDIA LAVADA A GRANEL', 'KG', 35, '2000002004004', []],
  ['PREGO 17X27 COM CABEÇA', 'KG', 1890, '2000002005001', []],
  ['DOBRADIÇA 3" ZINCADA COM ANEL', 'UN', null, '2000002006008', []],
  ['LÂMPADA LED BULBO 9W E27 BRANCA FRIA 6500K', 'UN', 899, '2000002007005', [caixa(100)]],
];

/**
 * The keys are the sector ids that the routes take, and their order here is the order of the list.
 */
const SETORES: Readonly<Record<string, string>> = {
  ferragens: 'Corredor 1 · Ferragens e ferramentas',
  tintas: 'Corredor 2 · Tintas',
  eletrica: 'Corredor 3 · Elétrica e iluminação',
  patio: 'Pátio coberto: cimento, areia e demais materiais a granel',
};

/**
 * Milliseconds. The waiting time keeps its fraction, so a label held for 90 minutes reads 1.5.
 */
const HORA = 3_600_000;
/**
 * NFD splits an accented letter into the letter and its mark, and the marks are then dropped:
 * "lâmpada " becomes "LAMPADA". Search term and description both pass through here, or they would
 * not meet.
 */
const semAcento = (t: string) => t.normalize('NFD').replace(/\p{M}/gu, '').toUpperCase().trim();
const decimalOuNada = (valor: number | null) => (valor === null ? null : decimal(valor));

/** Counts by sector, prices, and the labels that hold a raised price back. */
export const rotasDoEstoque: Familia = loja => {
  const produtos = FICHAS.map(([descricao, unidade, preco, codigo, pacotes], i): Produto => {
    const sku = String(101 + i).padStart(6, '0');
    return { productId: `${loja.id}-p-${sku}`, sku, codigo, descricao, unidade, pacotes, preco, noCaixa: preco };
  });
  const contagens: Contagem[] = [];
  // Keyed by the product object itself, so lookups need the very objects of the list above. Its
  // size is the number of pending labels.
  const etiquetas = new Map<Produto, Etiqueta>();

  const doId = (id: unknown) => {
    const produto = produtos.find(p => p.productId === id);
    if (!produto) throw new Recusa(404, 'PRODUCT_NOT_FOUND');
    return produto;
  };
  /** A product by its own code, its number or a package's code; the package too, when it is one. */
  const doCodigo = (codigo: string) => {
    // The first product in list order wins. When its own code matches, no package is found and the
    // caller reads a single unit.
    for (const produto of produtos) {
      const pacote = produto.pacotes.find(p => p.codigo === codigo);
      if (pacote || produto.codigo === codigo || produto.sku === codigo) return { produto, pacote };
    }
    return null;
  };

  // ---- counts ----

  const setor = (id: string, pessoa: Pessoa) => {
    const daqui = contagens.filter(c => c.setor === id);
    // Several people may count one sector at once. State and detail describe the count opened
    // first, while countId is given only for the caller's own.
    const aberta = daqui.find(c => c.aberta);
    const minha = daqui.find(c => c.aberta && c.de === pessoa);
    return {
      id,
      nome: SETORES[id],
      situacao: aberta ? 'CONTANDO' : daqui.length ? 'ENCERRADO' : 'LIVRE',
      detalhe: aberta ? `${aberta.de.nome} · ${aberta.linhas.size} produtos` : 'Ninguém contando',
      ...(minha && { countId: minha.id }),
    };
  };

  const aberta = ({ pessoa }: Chamada, id: string) => {
    // Another person's count is answered as not found, even when it is open.
    const contagem = contagens.find(c => c.id === id && c.de === pessoa);
    if (!contagem) throw new Recusa(404, 'COUNT_NOT_FOUND');
    if (!contagem.aberta) throw new Recusa(409, 'COUNT_NOT_OPEN');
    return contagem;
  };

  const contar = (chamada: Chamada, id: string) => {
    const { linhas } = aberta(chamada, id);
    const produto = doId(chamada.corpo.productId);
    // Thousandths keep the sums in whole numbers: 0.25 becomes 250. Text that is no number gives
    // NaN and is refused on the next line.
    const delta = Math.round(Number(chamada.corpo.delta) * 1000);
    if (!Number.isFinite(delta)) throw new Recusa(400, 'FIELD_INVALID', { field: 'delta' });
    // A remainder means part of a unit: 1.5 gives 1500, leaving 500, which only products sold by
    // KG may have. It works for negative corrections too, as -500 leaves -500.
    if (produto.unidade !== 'KG' && delta % 1000) throw new Recusa(422, 'FRACTION_NOT_ALLOWED');
    // A correction cannot take the count below zero: 2 counted and -3 sent leaves 0.
    const total = Math.max(0, (linhas.get(produto.productId) ?? 0) + delta);
    linhas.set(produto.productId, total);
    return { counted: String(total / 1000) };
  };

  // ---- prices and labels ----

  const lido = (codigo: string, { altera }: Pessoa) => {
    const achado = doCodigo(codigo);
    if (!achado) return null;
    const { produto, pacote } = achado;
    // Here preco is what the till charges and catalogPrice what was last decided. They differ
    // while a raise waits for its label.
    return {
      productId: produto.productId,
      codigo,
      descricao: produto.descricao,
      unidade: produto.unidade,
      preco: decimalOuNada(produto.noCaixa),
      catalogPrice: decimalOuNada(produto.preco),
      semPreco: produto.preco === null,
      podeAlterarPreco: altera,
      embalagens: produto.pacotes.map(({ nome, unidade, fator }) => ({ nome, unidade, fator })),
      ...(pacote && { apresentacao: pacote.nome, quantidadePorLeitura: pacote.fator }),
    };
  };

  // All refusals come before the first write, so a refused change leaves price, till and label as
  // they were.
  const alterarPreco = (chamada: Chamada, productId: string) => {
    const { corpo, pessoa } = chamada;
    const produto = doId(productId);
    const novo = centavos(corpo.price);
    if (!pessoa.altera) throw new Recusa(403, 'FORBIDDEN');
    if (!novo || novo < 0) throw new Recusa(400, 'FIELD_INVALID', { field: 'price' });
    // The caller must name the price it saw, so a change made in between is not overwritten
    // unseen. For an unpriced product, leaving it out matches, as both sides are null.
    if (centavos(corpo.expectedPrice) !== produto.preco) throw new Recusa(409, 'COMMAND_CONFLICT');
    loja.exigirAprovacao(chamada, { action: 'PERMISSION_USE', permissionItemId: 'produtos' });
    const antes = produto.preco;
    // Compared with the till, not with the last catalogue price. With 12.90 at the till and 13.90
    // waiting, a new 13.50 is still held, while 11.90 takes effect at once. A first price has no
    // till price to protect and is not held.
    const segura = produto.noCaixa !== null && novo > produto.noCaixa;
    produto.preco = novo;
    // Drops the label of the earlier price. Without this, a cut would leave an entry pending, and
    // a second raise would keep its old place in the list.
    etiquetas.delete(produto);
    if (segura)
      etiquetas.set(produto, { desde: loja.agora().getTime(), por: pessoa.nome, naFila: corpo.printLabel === true });
    else produto.noCaixa = novo;
    return {
      antes: decimalOuNada(antes),
      depois: decimal(novo),
      priceNow: decimalOuNada(produto.noCaixa),
      holding: segura,
      printJob: segura && corpo.printLabel === true ? { state: 'PENDENTE' } : null,
    };
  };

  const confirmar = (produto: Produto) => {
    // Deleting tells whether a label was pending, so a product named twice in a request is
    // confirmed once.
    if (!etiquetas.delete(produto)) return false;
    produto.noCaixa = produto.preco;
    return true;
  };

  const itens = (corpo: Corpo): Produto[] => {
    if (!Array.isArray(corpo.items)) throw new Recusa(400, 'FIELD_INVALID', { field: 'items' });
    // The whole list is resolved before the callers act on it, so one unknown product refuses the
    // request with nothing changed.
    return corpo.items.map(i => doId(i?.productId));
  };

  return {
    'GET /v1/app/collect/sectors': comFuncao('scanner.contar', ({ pessoa }) => ({
      items: Object.keys(SETORES).map(id => setor(id, pessoa)),
    })),
    'POST /v1/app/collect/counts': comFuncao('scanner.contar', ({ pessoa, corpo }) => {
      const id = texto(corpo, 'stockLocationId');
      if (!pessoa.scanner.count) throw new Recusa(403, 'FORBIDDEN');
      // Own keys only; a plain lookup would also find inherited names such as "toString".
      if (!Object.hasOwn(SETORES, id)) throw new Recusa(404, 'STOCK_LOCATION_NOT_FOUND');
      // Asking again while one's own count is open returns that count with its lines instead of
      // starting a second.
      if (!contagens.some(c => c.aberta && c.setor === id && c.de === pessoa))
        contagens.push({ id: crypto.randomUUID(), setor: id, de: pessoa, aberta: true, linhas: new Map() });
      return setor(id, pessoa);
    }),
    'POST /v1/app/collect/counts/:id/lines': contar,
    'POST /v1/app/collect/counts/:id/close': (chamada, id) => {
      const contagem = aberta(chamada, id);
      // A line whose total went back to 0 still counts as something counted.
      if (!contagem.linhas.size) throw new Recusa(409, 'NOTHING_COUNTED');
      contagem.aberta = false;
      return null;
    },

    'GET /v1/app/collect/product': ({ busca, pessoa }) => lido(busca.get('code') ?? '', pessoa),
    'GET /v1/catalog/registry/search': ({ busca }) => {
      const termo = semAcento(busca.get('q') ?? '');
      // A term matches as a whole code or as part of a description.
      const achados = produtos.filter(p => doCodigo(termo)?.produto === p || semAcento(p.descricao).includes(termo));
      return {
        items: achados.map(p => ({
          productId: p.productId,
          sku: p.sku,
          description: p.descricao,
          baseUnit: p.unidade.toLowerCase(),
          price: decimalOuNada(p.noCaixa),
          mainCode: p.codigo,
          active: true,
        })),
      };
    },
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
        printJob: e.naFila ? 'PENDENTE' : null,
      })),
    }),
    'POST /v1/catalog/price-labels/confirmed': ({ corpo }) => {
      const confirmed = itens(corpo).filter(confirmar).length;
      return { confirmed, pending: etiquetas.size };
    },
    'POST /v1/catalog/price-labels/print-jobs/request': ({ corpo }) => {
      const pedidas = itens(corpo).map(p => etiquetas.get(p));
      // Picked before the flags are set, since afterwards new and already queued labels look
      // alike. Of five products, two without a label and one queued give queued 2, skipped 2,
      // already 1.
      const novas = pedidas.filter(e => e && !e.naFila);
      for (const e of novas) if (e) e.naFila = true;
      const skipped = pedidas.filter(e => !e).length;
      return { queued: novas.length, already: pedidas.length - novas.length - skipped, skipped };
    },
    'POST /v1/catalog/price-labels/confirm-scan': ({ corpo }) => {
      const produto = doCodigo(texto(corpo, 'code'))?.produto;
      // Must run before the answer is built, so that priceNow is the price just put in force. A
      // package's code confirms its product as well.
      const confirmed = produto !== undefined && confirmar(produto);
      return {
        found: produto !== undefined,
        confirmed,
        priceNow: decimalOuNada(produto?.noCaixa ?? null),
        inForceAt: confirmed ? 'AGORA' : null,
        pending: etiquetas.size,
      };
    },
  };
};
