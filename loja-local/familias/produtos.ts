/*
 * Registers products, shows and saves their full record and corrects their stock, all on the
 * store's shared catalogue. Small readers turn untyped input into cents, thousandths and codes, or
 * throw the refusal that the app gets. The writes run these readers first, then ask for approval
 * where it is needed, and change the catalogue last, so that a refused call leaves the product as
 * it was. Details that the catalogue's product does not hold are kept beside it in `restos`, and
 * `ficha` joins both.
 */
import { escreverCanonico } from '../assinatura.ts';
import { type Embalagem, ehLocal, escopoDe, LOCAIS, type Produto } from '../dados/produtos.ts';
import { centavos, decimalOuNada } from '../dinheiro.ts';
import type { Loja } from '../loja.ts';
import { type Chamada, type Corpo, comFuncao, Recusa, type Rotas, texto } from '../rotas.ts';
import { escreverLido } from './estoque.ts';

/**
 * Codes are in lower case here, while products keep their unit in upper case; `ficha` and
 * `cadastrar` convert between the two.
 */
const UNIDADES = [
  { code: 'un', description: 'Unidade', fractional: false, active: true },
  { code: 'kg', description: 'Quilo', fractional: true, active: true },
  { code: 'm', description: 'Metro', fractional: true, active: true },
  { code: 'm2', description: 'Metro quadrado', fractional: true, active: true },
  { code: 'm3', description: 'Metro cúbico', fractional: true, active: true },
  { code: 'l', description: 'Litro', fractional: true, active: true },
  { code: 'pct', description: 'Pacote', fractional: false, active: true },
  { code: 'sc', description: 'Saco', fractional: false, active: true },
  { code: 'jg', description: 'Jogo', fractional: false, active: false },
];

/** What is known of products that no store here has registered yet. */
const ACERVO: Readonly<Record<string, Corpo>> = {
  '7896000001238': {
    description: { value: 'SELANTE ACRÍLICO PARA TRINCAS BRANCO BISNAGA 280ML', state: 'AGREEMENT' },
    ncm: { value: '32141010', state: 'AGREEMENT' },
    cest: { value: '1000100', state: 'CONFLICT' },
  },
};

/**
 * The same for each product. It is among the untouched fields, so the app has to send it back
 * unchanged.
 */
const SEM_LOTE = {
  controlLot: false,
  controlExpiry: false,
  lotRequiredOnReceipt: false,
  expiryRequiredOnReceipt: false,
};

/** Fields that the app cannot change: it must send them back as it got them. */
const INTOCADOS = ['shortDescription', 'group', 'brand', 'mainCode', 'traceability'] as const;

/** What only a product's own page shows. */
interface Resto {
  cest: string | null;
  origem: string | null;
  /** The product is sold in fractions although its unit is not. */
  fraciona: boolean;
}

/**
 * Only builds the refusal; the caller throws it.
 */
const campo = (field: string) => new Recusa(400, 'FIELD_INVALID', { field });
const objeto = (valor: unknown, nome: string): Corpo => {
  if (typeof valor !== 'object' || !valor) throw campo(nome);
  return { ...valor };
};

/**
 * Null means that there is no price. Zero passes here, and `cadastrar` refuses it for the selling
 * price.
 */
const precoOuNada = (valor: unknown, nome: string): number | null => {
  const lido = centavos(valor);
  if (valor !== null && (lido === null || lido < 0)) throw campo(nome);
  return lido;
};

const fatorDe = (valor: unknown): number => {
  const fator = Number(valor);
  // Written as a negation so that NaN, from text that is no number, is refused too.
  if (!(fator > 0)) throw new Recusa(422, 'FACTOR_INVALID');
  return fator;
};

/** Reads a quantity of stock; in thousandths of a unit. */
const quantidade = (valor: unknown, { fracionado }: Pick<Produto, 'fracionado'>): number => {
  // Each quantity has just one accepted spelling: "1.5" passes, but "1.50", "01" and "1,5" do not.
  // `ajustar` relies on this, as it puts the text into the change to be approved. A sign is
  // refused as well; the direction comes from the mode.
  if (typeof valor !== 'string' || !/^(0|[1-9]\d{0,8})(\.\d{0,2}[1-9])?$/.test(valor)) throw campo('quantity');
  // Rounded because 1.005 * 1000 gives 1004.9999999999999 in binary fractions.
  const milesimos = Math.round(Number(valor) * 1000);
  // 1500 leaves 500 and is refused for a product sold whole; 2000 leaves nothing and passes.
  if (!fracionado && milesimos % 1000) throw new Recusa(422, 'FRACTION_NOT_ALLOWED');
  return milesimos;
};

/**
 * Null clears a field. A CEST is accepted only together with an NCM. A missing NCM is stored as
 * empty text, which `ficha` turns back into null and reports as an incomplete record.
 */
const lerFiscal = (valor: unknown) => {
  const { ncm, cest, origin } = objeto(valor, 'fiscal');
  if (ncm !== null && !(typeof ncm === 'string' && /^\d{8}$/.test(ncm))) throw new Recusa(422, 'NCM_INVALID');
  if (cest !== null && !(ncm && typeof cest === 'string' && /^\d{7}$/.test(cest)))
    throw new Recusa(422, 'CEST_INVALID');
  return { ncm: ncm ?? '', cest, origem: typeof origin === 'string' ? origin : null };
};

/** Registering products, editing their record and correcting their stock. */
export const criarCadastroDeProdutos = (loja: Loja) => {
  const { catalogo } = loja;
  // Keyed by the product object itself, so a product must be changed in place; a replaced object
  // would lose its entry.
  const restos = new Map<Produto, Resto>();
  // A product that was neither registered nor saved through these routes gets these defaults.
  const restoDe = (p: Produto): Resto => restos.get(p) ?? { cest: null, origem: '0', fraciona: false };

  const ficha = (p: Produto) => {
    const { cest, origem, fraciona } = restoDe(p);
    // Thirteen digits are enough to count as EAN13; the check digit is not looked at.
    const codigo = (value: string) => ({ type: /^\d{13}$/.test(value) ? 'EAN13' : 'INTERNAL', value });
    // The base presentation is made up from the product on each call and is not among its
    // `embalagens`. The app must not send it back with the others, because `lerEmbalagens` does
    // not find its id and answers 404.
    const base = {
      presentationId: `${p.productId}-base`,
      kind: 'BASE',
      active: true,
      name: p.unidade,
      unit: p.unidade.toLowerCase(),
      factor: '1',
      price: decimalOuNada(p.preco),
      codes: [codigo(p.codigo)],
    };
    // A package without a price of its own shows the base price times its factor: 250 cents and
    // factor 12 give 3000 cents. If the product has no price either, the package shows none.
    return {
      productId: p.productId,
      sku: p.sku,
      description: p.descricao,
      shortDescription: p.descricao.slice(0, 20),
      baseUnit: p.unidade.toLowerCase(),
      fractionalSale: p.fracionado,
      fractionalOwn: fraciona,
      capabilitiesSource: 'PRODUCT',
      group: { groupId: p.grupo, name: p.grupo },
      brand: null,
      mainCode: codigo(p.codigo),
      price: decimalOuNada(p.preco),
      cost: decimalOuNada(p.custo),
      fiscal: {
        ncm: p.ncm || null,
        cest,
        origin: origem,
        cfopOut: '5102',
        cfopIn: '1102',
        cstCsosn: '102',
        pis: '49',
        cofins: '49',
        taxableUnit: p.unidade,
        complete: p.ncm !== '',
      },
      traceability: SEM_LOTE,
      presentations: [
        base,
        ...p.embalagens.map(e => ({
          presentationId: e.presentationId,
          kind: 'ADDITIONAL',
          active: true,
          name: e.nome,
          unit: e.unidade,
          factor: String(e.fator),
          price: decimalOuNada(e.preco ?? (p.preco === null ? null : Math.round(p.preco * e.fator))),
          codes: e.codigo ? [codigo(e.codigo)] : [],
        })),
      ],
      photo: catalogo.fotos.has(p) ? {} : null,
      hasMovement: Object.keys(p.saldos).length > 0,
    };
  };

  // ---- codes ----

  /** Reads a code. Refuses one that another product has, and says whose it is. */
  const codigoLivre = (valor: unknown, de?: Produto): string | null => {
    if (valor === null) return null;
    const value = texto(objeto(valor, 'code'), 'value');
    const dono = catalogo.doCodigo(value)?.produto;
    // A code that this same product already has, on itself or on a package, is no conflict.
    if (dono && dono !== de) throw new Recusa(409, 'CODE_IN_USE', { value, productId: dono.productId, sku: dono.sku });
    return value;
  };

  const lerEmbalagens = (valor: unknown, p?: Produto): Embalagem[] => {
    if (!Array.isArray(valor)) throw campo('presentations');
    return valor.map(a => {
      const { presentationId, name, unit, factor, price, code } = objeto(a, 'presentations');
      // A null id asks for a new package; another id must belong to this product. At registration
      // there is no product yet, so only null is accepted. The result replaces the whole list: a
      // package that the app leaves out is gone after saving.
      const antes = p?.embalagens.find(e => e.presentationId === presentationId);
      if (presentationId !== null && !antes) throw new Recusa(404, 'PRESENTATION_NOT_FOUND');
      return {
        presentationId: antes?.presentationId ?? crypto.randomUUID(),
        nome: texto({ name }, 'name'),
        unidade: texto({ unit }, 'unit'),
        fator: fatorDe(factor),
        preco: precoOuNada(price, 'price'),
        codigo: codigoLivre(code, p),
      };
    });
  };

  // ---- writes ----

  const podeMudar = ({ pessoa }: Chamada) => {
    if (!pessoa.altera) throw new Recusa(403, 'PERMISSION_DENIED');
    return pessoa;
  };

  const cadastrar = (chamada: Chamada) => {
    const { scanner, nome: by } = chamada.pessoa;
    if (!scanner.manage) throw new Recusa(403, 'PERMISSION_DENIED');
    const novo = objeto(chamada.corpo.product, 'product');
    const preco = precoOuNada(novo.price, 'price');
    const fiscal = lerFiscal(novo.fiscal);
    const codigo = codigoLivre(novo.mainCode);
    // Registration needs a price above zero and a code. The price is reported first when both are
    // missing.
    if (!preco || !codigo) throw campo(preco ? 'mainCode' : 'price');
    const fracionado = novo.fractionalSale === true;
    // Null has to be sent to say that there is no opening stock; a missing field is refused.
    const inicial = novo.initialStock === null ? null : objeto(novo.initialStock, 'initialStock');
    const local = inicial?.stockLocationId;
    // Place and establishment are checked before the product is created, so a refusal leaves no
    // product without its opening stock.
    if (inicial && !ehLocal(local)) throw new Recusa(404, 'STOCK_LOCATION_NOT_FOUND');
    if (inicial && !loja.estabelecimentos.some(e => e.fiscalEstablishmentId === inicial.fiscalEstablishmentId))
      throw new Recusa(404, 'ESTABLISHMENT_NOT_FOUND');
    const quanto = inicial ? quantidade(inicial.quantity, { fracionado }) : 0;
    // The readers among these arguments run before the call itself, so they can still refuse
    // without a trace in the catalogue.
    const produto = catalogo.cadastrar({
      codigo,
      descricao: texto(novo, 'description'),
      grupo: 'Sem grupo',
      ncm: fiscal.ncm,
      unidade: texto(novo, 'baseUnit').toUpperCase(),
      fracionado,
      embalagens: lerEmbalagens(novo.presentations),
      preco,
      custo: precoOuNada(novo.cost, 'cost'),
    });
    // `local` is undefined when no opening stock was sent. An opening quantity of 0 still goes to
    // `mover`.
    if (ehLocal(local))
      catalogo.mover(produto, local, { kind: 'INITIAL', document: 'Cadastro pelo App', by, detail: '', quanto });
    restos.set(produto, { cest: fiscal.cest, origem: fiscal.origem, fraciona: novo.fractionalOwn === true });
    return escreverLido(catalogo, codigo, chamada.pessoa);
  };

  const salvar = (chamada: Chamada, id: string) => {
    const { corpo } = chamada;
    const { nome } = podeMudar(chamada);
    const produto = catalogo.doId(id);
    // Taken before anything changes, to compare what the app sent with what it had been given.
    const antes = ficha(produto);
    // Compared as written text, since some of these fields are objects, which `!==` would find
    // different even with equal contents.
    for (const nome of INTOCADOS)
      if (escreverCanonico(corpo[nome]) !== escreverCanonico(antes[nome])) throw campo(nome);
    const descricao = texto(corpo, 'description');
    const unidade = texto(corpo, 'baseUnit').toUpperCase();
    const preco = precoOuNada(corpo.price, 'price');
    const custo = precoOuNada(corpo.cost, 'cost');
    const fiscal = lerFiscal(corpo.fiscal);
    const embalagens = lerEmbalagens(corpo.presentations, produto);
    // Comes after all the readers, so that invalid input does not use up an approval, and before
    // the first change.
    loja.exigirAprovacao(chamada, { action: 'PERMISSION_USE', permissionItemId: 'produtos' });

    const fracionado = corpo.fractionalSale === true;
    // The price is left out on purpose: the comparison below needs the old one, and a new one has
    // to go through `mudarPreco`.
    Object.assign(produto, { descricao, unidade, fracionado, custo, ncm: fiscal.ncm, embalagens });
    restos.set(produto, { cest: fiscal.cest, origem: fiscal.origem, fraciona: corpo.fractionalOwn === true });
    // Without a price the product also leaves the registers and the pending labels, and the code
    // lookup reports it as archived.
    if (preco === null) {
      catalogo.etiquetas.delete(produto);
      Object.assign(produto, { preco, noCaixa: null });
    } else if (preco !== produto.preco) catalogo.mudarPreco(produto, preco, nome);
    return ficha(produto);
  };

  const ajustar = (chamada: Chamada, id: string) => {
    const { stockLocationId: local, scope, mode, quantity, reason } = chamada.corpo;
    const { nome } = podeMudar(chamada);
    const produto = catalogo.doId(id);
    // The scope has to be the one that belongs to the place, not just a valid one.
    if (!ehLocal(local) || scope !== escopoDe(local)) throw new Recusa(404, 'STOCK_LOCATION_NOT_FOUND');
    const motivo = typeof reason === 'string' && reason.trim();
    if (!motivo) throw new Recusa(400, 'REASON_REQUIRED');
    const quanto = quantidade(quantity, produto);
    const antes = produto.saldos[local] ?? 0;
    // With 5000 in stock and "1.5" sent, SET gives 1500, ADD gives 6500 and subtracting gives
    // 3500.
    const depois = mode === 'SET' ? quanto : mode === 'ADD' ? antes + quanto : antes - quanto;
    // Checked before the approval is asked for, so a change without effect does not use one up.
    if (depois === antes) throw new Recusa(409, 'NO_CHANGE');
    // The adjustment is packed into the sale fields, so the approval holds for this product, mode,
    // quantity and place only. The app must build exactly the same texts when it asks for
    // approval.
    const aprovadoPor = loja.exigirAprovacao(chamada, {
      action: 'STOCK_ADJUST',
      saleId: `estoque:${id}`,
      saleItemId: `${mode}:${quantity}:${local}${scope === 'LOJA' ? ':LOJA' : ''}`,
    });
    // `mover` gets the signed difference in thousandths, not the new balance: from 5000 to 1500 it
    // is -3500.
    catalogo.mover(produto, local, {
      kind: 'ADJUSTMENT',
      document: 'Ajuste pelo App',
      by: nome,
      detail: motivo,
      quanto: depois - antes,
    });
    return {
      productId: id,
      antes: String(antes / 1000),
      depois: String(depois / 1000),
      unidade: produto.unidade,
      por: nome,
      motivo: `${motivo} · pelo App`,
      at: loja.agora().toISOString(),
      aprovadoPor,
    };
  };

  const rotas: Rotas = {
    'GET /v1/app/catalog/units': () => ({ items: UNIDADES }),
    'GET /v1/catalog/registry/next-sku': () => ({ sku: catalogo.proximoSku() }),
    'GET /v1/catalog/lookup/:codigo': (_, codigo) => {
      const fields = ACERVO[codigo];
      return { product: fields ? { fields } : null };
    },
    'GET /v1/app/collect/code-owner': ({ busca }) => {
      const dono = catalogo.doCodigo(busca.get('code') ?? '')?.produto;
      if (!dono) return { owner: null };
      const { productId, sku, descricao, preco } = dono;
      return { owner: { productId, sku, descricao, preco: decimalOuNada(preco), arquivado: preco === null } };
    },
    'GET /v1/app/collect/initial-stock': () => ({
      areas: Object.entries(LOCAIS).map(([stockLocationId, nome]) => ({
        stockLocationId,
        nome,
        establishments: loja.estabelecimentos.map(e => ({
          fiscalEstablishmentId: e.fiscalEstablishmentId,
          nome: e.razaoSocial,
        })),
      })),
    }),
    'POST /v1/app/collect/products': comFuncao('produto.cadastrar', cadastrar),

    'GET /v1/app/catalog/products/:id': comFuncao('produto.alterar', (chamada, id) => {
      // Even reading the record needs the right to change it, just as saving does.
      podeMudar(chamada);
      return ficha(catalogo.doId(id));
    }),
    'POST /v1/app/catalog/products/:id': comFuncao('produto.alterar', salvar),
    'POST /v1/app/stock/products/:id/adjust': ajustar,
  };
  return { rotas };
};
