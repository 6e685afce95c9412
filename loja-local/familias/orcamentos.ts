/*
 * Lets sellers search products at register prices and save, list, read and cancel quotes, and
 * gives tests the means to act as a register or to let a quote run out. All quotes live in one
 * array, from which nothing is removed; the next quote's number is made from its length. A quote
 * keeps its own copy of each presentation and price, so later changes in the catalogue do not
 * reach it. Its state is not stored but worked out at each reading from the cancellation, the sale
 * and two dates.
 */
import { type Produto, saldo } from '../dados/produtos.ts';
import { desenharBarras, desenharQr } from '../desenhos.ts';
import { decimal } from '../dinheiro.ts';
import type { Loja } from '../loja.ts';
import { cnpjsDe, type Pessoa } from '../pessoas.ts';
import { type Chamada, type Corpo, comFuncao, comModulo, Recusa, type Rotas, texto } from '../rotas.ts';
import { diaLocal, somarDias } from '../tempo.ts';

/**
 * Both periods count from the day of saving, and their last day is still valid: a quote made on
 * the 10th keeps its prices through the 13th and can be used through the 20th.
 */
const PRECO_DIAS = 3;
const GUARDAR_DIAS = 10;
/** The most products that a search answers: they must fit into one answer through the cloud. */
const MAXIMO_DA_BUSCA = 200;

/**
 * One way of selling a product, copied from the catalogue at the time of the request. `centavos`
 * is the price of one such unit, so a package has the price of the whole package. `code` is the
 * product's and the same for all its presentations; `presentationId` tells them apart.
 */
interface Apresentacao {
  productId: string;
  presentationId: string;
  description: string;
  unit: string;
  centavos: number;
  fractional: boolean;
  /**
   * Set for the single unit, where a stock of 12500 thousandths becomes "12.5"; packages have
   * null.
   */
  onHand: string | null;
  code: string;
  ean: string | null;
  codes: string[];
}

/** The units in which a product is sold, the single one first, at the price that the register charges now. */
const apresentacoes = (p: Produto): Apresentacao[] => {
  const { productId, sku: code, descricao, noCaixa } = p;
  // Without a register price the product cannot be sold: a search shows nothing of it, and a quote
  // with it is refused. Below, a package without its own price costs the unit price times its
  // factor, so 250 cents and 12 give 3000.
  if (noCaixa === null) return [];
  return [
    {
      productId,
      presentationId: `${productId}-un`,
      description: descricao,
      unit: p.unidade,
      centavos: noCaixa,
      fractional: p.fracionado,
      onHand: String(saldo(p) / 1000),
      code,
      ean: p.codigo,
      codes: [p.codigo],
    },
    ...p.embalagens.map(e => ({
      productId,
      presentationId: e.presentationId,
      description: `${descricao} · ${e.nome.toUpperCase()}`,
      unit: e.unidade.toUpperCase(),
      centavos: e.preco ?? noCaixa * e.fator,
      fractional: false,
      onHand: null,
      code,
      ean: e.codigo,
      codes: e.codigo ? [e.codigo] : [],
    })),
  ];
};

interface Item {
  apresentacao: Apresentacao;
  /**
   * The quantity in thousandths, a whole number: 2.5 is kept as 2500.
   */
  milesimos: number;
}

interface Orcamento {
  readonly id: string;
  readonly numero: string;
  readonly cnpj: string;
  /**
   * The list of quotes compares this person by identity, so it must be the same object that later
   * requests carry.
   */
  readonly de: Pessoa;
  readonly criadoEm: Date;
  precoAte: string;
  guardadoAte: string;
  readonly cliente: { customerId: null; name: string; phone: string | null } | null;
  readonly observacao: string | null;
  readonly itens: readonly Item[];
  venda: { station: string; finalizada: boolean } | null;
  /**
   * The reason, or null while the quote is not cancelled. It is compared with null, not tested for
   * truth, so even an empty reason would count as a cancellation.
   */
  cancelado: string | null;
}

/** Sales quotes: the phone makes them, a register brings them into a sale. */
export const criarOrcamentos = (loja: Loja) => {
  const { agora, catalogo, estabelecimentos } = loja;
  const orcamentos: Orcamento[] = [];
  const hoje = () => diaLocal(agora());

  // Accepts an establishment only if it is among those of this person; a missing id is refused in
  // the same way.
  const doCnpj = ({ pessoa }: Chamada, id: unknown): string => {
    const cnpj = cnpjsDe(pessoa, loja).find(e => e.fiscalEstablishmentId === id);
    if (!cnpj) throw new Recusa(403, 'FISCAL_ESTABLISHMENT_OUT_OF_SCOPE');
    return cnpj.fiscalEstablishmentId;
  };
  const doId = (id: string): Orcamento => {
    const orcamento = orcamentos.find(o => o.id === id);
    if (!orcamento) throw new Recusa(404, 'QUOTE_NOT_FOUND');
    return orcamento;
  };

  // ---- quotes as the app reads them ----

  const estado = ({ cancelado, venda, precoAte, guardadoAte }: Orcamento) => {
    // The order decides: a cancelled quote or one in a sale no longer expires. `guardadoAte` is
    // tested before `precoAte`, because once the whole quote has run out its prices usually have
    // too, and it would otherwise show as PRICE_EXPIRED.
    if (cancelado !== null) return 'CANCELLED';
    if (venda) return venda.finalizada ? 'CONVERTED' : 'IN_SALE';
    if (hoje() > guardadoAte) return 'EXPIRED';
    return hoje() > precoAte ? 'PRICE_EXPIRED' : 'VALID';
  };

  /** A line's total in cents. Fractions of a cent are cut off. */
  const total = ({ apresentacao, milesimos }: Item) => Math.floor((milesimos * apresentacao.centavos) / 1000);
  // Adding with `total` sums line totals that are already cut, so the quote's total equals the
  // lines shown: two lines of 249.7 cents give 498, not 499.
  const soma = (itens: readonly Item[], de: (item: Item) => number) => itens.reduce((s, i) => s + de(i), 0);

  /** A quote as a list shows it: without the drawings of its number. */
  const naLista = (o: Orcamento) => {
    const cnpj = estabelecimentos.find(e => e.fiscalEstablishmentId === o.cnpj);
    return {
      quoteId: o.id,
      number: o.numero,
      state: estado(o),
      createdAt: o.criadoEm.toISOString(),
      priceValidUntil: o.precoAte,
      priceValidityDays: PRECO_DIAS,
      validUntil: o.guardadoAte,
      fiscalEstablishment: { fiscalEstablishmentId: o.cnpj, cnpj: cnpj?.cnpj, displayName: cnpj?.razaoSocial },
      customer: o.cliente,
      seller: { displayName: o.de.nome },
      items: o.itens.map((item, i) => {
        // Takes out the fields that the app does not get in a quote line; `centavos` returns below
        // as the decimal `unitPrice`.
        const { centavos, fractional, onHand, codes, ...apresentacao } = item.apresentacao;
        const quantity = String(item.milesimos / 1000);
        return {
          line: i + 1,
          ...apresentacao,
          quantity,
          unitPrice: decimal(centavos),
          lineTotal: decimal(total(item)),
        };
      }),
      totals: {
        itemCount: o.itens.length,
        quantityTotal: String(soma(o.itens, i => i.milesimos) / 1000),
        total: decimal(soma(o.itens, total)),
      },
      observation: o.observacao,
      sale: o.venda && { station: o.venda.station },
      cancellation: o.cancelado === null ? null : { reason: o.cancelado },
    };
  };
  const completo = async (o: Orcamento) => ({
    ...naLista(o),
    qrSvg: desenharQr(o.numero),
    barcodeSvg: await desenharBarras(o.numero),
  });

  // ---- searching products, saving and cancelling quotes ----

  const procurar = (busca: string) => {
    if (busca === '*') return [];
    // An exact code wins over the text search and gives that one product, though with all its
    // presentations.
    const codigo = catalogo.doCodigo(busca);
    const produtos = codigo ? [codigo.produto] : catalogo.procurar(busca);
    // The limit is applied after the products are spread out, so it counts presentations: a
    // product with two packages uses up 3 of the 200.
    return produtos
      .flatMap(apresentacoes)
      .slice(0, MAXIMO_DA_BUSCA)
      .map(({ centavos, ...apresentacao }) => ({ ...apresentacao, price: decimal(centavos) }));
  };

  const lerItem = ({ productId, presentationId, quantity }: Corpo): Item => {
    const todas = apresentacoes(catalogo.doId(productId));
    if (!todas.length) throw new Recusa(409, 'PRODUCT_NOT_SELLABLE');
    // A missing presentation is accepted only where there is no choice to make.
    if (!presentationId && todas.length > 1) throw new Recusa(422, 'PRESENTATION_AMBIGUOUS');
    const apresentacao = presentationId ? todas.find(a => a.presentationId === presentationId) : todas[0];
    if (!apresentacao) throw new Recusa(404, 'PRODUCT_NOT_FOUND');
    // Rounding is needed because 1.005 * 1000 comes out just under 1005 in floating point.
    // Malformed text becomes 0, so the next line refuses it together with a real zero.
    const milesimos = /^\d{1,7}(\.\d{1,3})?$/.test(String(quantity)) ? Math.round(Number(quantity) * 1000) : 0;
    if (!milesimos) throw new Recusa(400, 'FIELD_INVALID', { field: 'quantity' });
    // For goods sold whole, "2.000" passes, but "1.5" leaves a remainder of 500 and is refused.
    if (!apresentacao.fractional && milesimos % 1000) throw new Recusa(422, 'QUANTITY_INVALID');
    return { apresentacao, milesimos };
  };

  const lerCliente = (cliente: unknown): Orcamento['cliente'] => {
    if (!cliente) return null;
    const { phone, ...corpo } = Object(cliente);
    return { customerId: null, name: texto(corpo, 'name'), phone: phone ? String(phone) : null };
  };

  const salvar = (chamada: Chamada) => {
    const { pessoa, corpo } = chamada;
    const cnpj = doCnpj(chamada, corpo.fiscalEstablishmentId);
    if (!Array.isArray(corpo.items) || !corpo.items.length) throw new Recusa(400, 'FIELD_INVALID', { field: 'items' });
    // With 41 quotes stored, the next one in 2030 is OR-2030-000042; the count does not start
    // again with a new year.
    const orcamento: Orcamento = {
      id: crypto.randomUUID(),
      numero: `OR-${hoje().slice(0, 4)}-${String(orcamentos.length + 1).padStart(6, '0')}`,
      cnpj,
      de: pessoa,
      criadoEm: agora(),
      precoAte: somarDias(hoje(), PRECO_DIAS),
      guardadoAte: somarDias(hoje(), GUARDAR_DIAS),
      cliente: lerCliente(corpo.customer),
      observacao: corpo.observation ? String(corpo.observation) : null,
      itens: corpo.items.map(lerItem),
      venda: null,
      cancelado: null,
    };
    // Added only when the whole quote has been read, so a refused item or customer leaves no quote
    // behind and uses up no number.
    orcamentos.push(orcamento);
    return completo(orcamento);
  };

  const cancelar = ({ corpo }: Chamada, id: string) => {
    const orcamento = doId(id);
    if (orcamento.cancelado !== null) throw new Recusa(409, 'QUOTE_CANCELLED');
    // Expired quotes are not refused here, since only a cancellation or a sale stands in the way.
    if (orcamento.venda) throw new Recusa(409, orcamento.venda.finalizada ? 'QUOTE_CONVERTED' : 'QUOTE_IN_SALE');
    orcamento.cancelado = texto(corpo, 'reason');
    return completo(orcamento);
  };

  const soVendedores = (atender: Rotas[keyof Rotas]) => comModulo('VENDER', comFuncao('vender', atender));
  const rotas: Rotas = {
    'GET /v1/sales/quotes/catalog': soVendedores(chamada => {
      // Called for its refusal alone; the prices found do not depend on the establishment.
      doCnpj(chamada, chamada.busca.get('fiscalEstablishmentId'));
      return {
        items: procurar(chamada.busca.get('q') ?? ''),
        validity: {
          priceValidityDays: PRECO_DIAS,
          priceValidUntil: somarDias(hoje(), PRECO_DIAS),
          validityDays: GUARDAR_DIAS,
          validUntil: somarDias(hoje(), GUARDAR_DIAS),
        },
      };
    }),
    'GET /v1/sales/quotes': soVendedores(chamada => {
      const cnpj = doCnpj(chamada, chamada.busca.get('fiscalEstablishmentId'));
      // Sellers see their own quotes of this establishment. The array runs from oldest to newest,
      // hence the reversal before the limit is applied.
      const daqui = orcamentos.filter(o => o.cnpj === cnpj && o.de === chamada.pessoa);
      return {
        items: daqui
          .toReversed()
          .slice(0, Number(chamada.busca.get('limit') ?? 30))
          .map(naLista),
      };
    }),
    'POST /v1/sales/quotes': soVendedores(salvar),
    'GET /v1/sales/quotes/:id': soVendedores((_, id) => completo(doId(id))),
    'POST /v1/sales/quotes/:id/cancel': soVendedores(cancelar),
  };

  // ---- what registers and time do to a quote, for tests ----

  const doNumero = (numero: string): Orcamento => {
    const orcamento = orcamentos.find(o => o.numero === numero);
    if (!orcamento) throw new Error(`não há o orçamento ${numero}`);
    return orcamento;
  };
  return {
    rotas,
    /** A register brings the quote into a sale; with `finalizada` it has also finished that sale. */
    vender: (numero: string, finalizada: boolean) => {
      // Replaces any earlier sale, so a second call with true takes the quote from IN_SALE to
      // CONVERTED.
      doNumero(numero).venda = { station: 'Caixa 002', finalizada };
    },
    /** The quote's prices ended yesterday; with `tudo` the whole quote did. */
    vencer: (numero: string, tudo: boolean) => {
      const orcamento = doNumero(numero);
      // Shows as PRICE_EXPIRED, or as EXPIRED with `tudo`, unless the quote is cancelled or in a
      // sale, which `estado` tests first.
      orcamento.precoAte = somarDias(hoje(), -1);
      if (tudo) orcamento.guardadoAte = orcamento.precoAte;
    },
  };
};
