/*
 * Carries out the products' port over the store's HTTP interface: reads are checked against a
 * schema, and writes go out with what tells a repeat from a new change. Registration, sheet, stock
 * adjustment and approvals answer with a result whose refusals are worded by their own family of
 * sentences. The units, the suggestion, the code's owner and the first stock's places are plain
 * promises instead, so a failed request rejects and the caller has to catch it, as the opening of
 * the edit does for the units.
 */
import * as v from 'valibot';
import { gtinValido } from '../../kit/codigos';
import type { Objeto } from '../../kit/objeto';
import { lista, sim, textoOuNada } from '../../porta/esquemas';
import type { Nuvem } from '../../porta/nuvem';
import { type AlvoDaAprovacao, pedirAprovacao } from '../../porta/pedir-aprovacao';
import { FRASES_EDICAO_PRODUTO } from '../../porta/produto';
import { produtoLidoPor } from '../../porta/produto-lido';
import { comoResultado, falhaDaFamilia } from '../../porta/resultado';
import {
  type AjusteDeEstoque,
  areaInicial,
  donoDoCodigo,
  estoqueAjustado,
  fichaDoProduto,
  type PortaDosProdutos,
  type RascunhoDoCadastro,
  type Sugestao,
} from './contrato';
import { FRASES_CADASTRO, FRASES_ESTOQUE } from './frases';

const COLETA = '/v1/app/collect';
/**
 * Keeps a code in one piece of the path: `A/1` becomes `A%2F1` and not two segments.
 */
const id = encodeURIComponent;

const unidade = v.object({ code: v.string(), description: v.string(), fractional: sim, active: v.boolean() });

/**
 * A malformed field counts as one without value or state, so it is not suggested but does not
 * spoil the other two.
 */
const campoDoAcervo = v.fallback(v.object({ value: textoOuNada, state: textoOuNada }), { value: null, state: null });
const acervo = v.object({
  product: v.nullish(
    v.object({ fields: v.object({ description: campoDoAcervo, ncm: campoDoAcervo, cest: campoDoAcervo }) }),
  ),
});

const falhaCadastro = falhaDaFamilia(FRASES_CADASTRO);
const falhaProduto = falhaDaFamilia(FRASES_EDICAO_PRODUTO);
const falhaEstoque = falhaDaFamilia(FRASES_ESTOQUE);
const SEM_PEDIDO = 'Não foi possível pedir a aprovação. Tente de novo.';

/**
 * The parameters below have no types of their own: they get them from `satisfies PortaDosProdutos`
 * at the end, which also checks that no method is missing.
 */
export const produtosNuvem = (nuvem: Nuvem) => {
  const { ler, escrever } = nuvem;
  // The sheet is read from and saved to this same path.
  const ficha = (productId: string) => `/v1/app/catalog/products/${id(productId)}`;

  return {
    // Units that are no longer active are left out. The abbreviation is put in capitals for the
    // screen, and `entradaDoCadastro` turns it back: `kg` is shown as `KG` and sent as `kg`.
    unidades: async () => {
      const { items } = await ler('/v1/app/catalog/units', v.object({ items: lista(unidade) }));
      return items
        .filter(u => u.active)
        .map(u => ({ sigla: u.code.toUpperCase(), nome: u.description, fracionada: u.fractional }));
    },
    // Asks for codes of 8, 12, 13 or 14 digits only, and does not check their last digit. A field
    // is suggested only if its sources agree and it has a value; otherwise its key is absent, so
    // the answer may be an empty object.
    sugerirCadastro: async codigo => {
      // A code that is no barcode is the shop's own: the catalogue that all shops share does not know it.
      if (!/^(\d{8}|\d{12,14})$/.test(codigo)) return {};
      const { product } = await ler(`/v1/catalog/lookup/${id(codigo)}`, acervo);
      const { description, ncm, cest } = product?.fields ?? {};
      const sugestao: Sugestao = {};
      if (description?.state === ACORDO && description.value) sugestao.descricao = description.value;
      if (ncm?.state === ACORDO && ncm.value) sugestao.ncm = ncm.value;
      if (cest?.state === ACORDO && cest.value) sugestao.cest = cest.value;
      return sugestao;
    },
    donoDoCodigo: async codigo => {
      // The cut to 64 characters comes before the encoding. After it, it could split an escape
      // such as `%2F` and make the address invalid.
      const code = id(codigo.trim().slice(0, 64));
      const { owner } = await ler(`${COLETA}/code-owner?code=${code}`, v.object({ owner: v.nullish(donoDoCodigo) }));
      return owner ?? null;
    },
    // A malformed list of places counts as none, and then the registration has no fourth step.
    estoqueInicial: async () =>
      (await ler(`${COLETA}/initial-stock`, v.object({ areas: v.fallback(lista(areaInicial), []) }))).areas,
    // Any failure becomes null, for the number is only a forecast and the registration can go on
    // without it.
    proximoSku: async () => {
      const numero = v.object({ sku: v.pipe(v.string(), v.regex(/^\d{6,12}$/)) });
      const r = await comoResultado(ler('/v1/catalog/registry/next-sku', numero));
      return r.ok ? r.data.sku : null;
    },

    // A registration without an answer holds back only another one of the same code.
    cadastrar: r =>
      comoResultado(
        escrever(
          `${COLETA}/products`,
          { product: entradaDoCadastro(r) },
          { assunto: `codigo:${r.codigo}`, visto: null },
        ).then(p => v.parse(produtoLidoPor(nuvem), p)),
        erro => falhaCadastro(erro, 'Não foi possível confirmar o cadastro. Tente novamente.'),
      ),

    produtos: {
      ficha: productId =>
        comoResultado(ler(ficha(productId), fichaDoProduto), erro =>
          falhaProduto(erro, 'Não foi possível abrir a ficha. Tente de novo.'),
        ),
      // `visto` is what the person's change was based on. The edit builds it from the form's
      // opening and the sheet just read, so the same change over another sheet is not taken for a
      // repeat. `approvalId` is left out of the body when there is none.
      salvar: (productId, entrada, visto, approvalId) =>
        comoResultado(escrever(ficha(productId), { ...entrada, ...(approvalId && { approvalId }) }, { visto }), erro =>
          falhaProduto(erro, 'Não foi possível salvar o produto. Tente de novo.'),
        ),
      // The manager learns which product it is from `motivo`. The request for a stock adjustment
      // differs: its target itself holds the product, quantity and place.
      pedirAprovacao: motivo =>
        pedirAprovacao(nuvem, { action: 'PERMISSION_USE', permissionItemId: 'produtos' }, motivo, erro =>
          falhaProduto(erro, SEM_PEDIDO),
        ),
    },

    estoque: {
      ajustar: (productId, a, approvalId) => {
        // Only the place's id and scope go to the store. Its balance stays out of the body and
        // serves as `visto`: setting 12 over a shown 10 and setting 12 over a shown 8 are two
        // adjustments.
        const { area, ...ajuste } = a;
        const { stockLocationId, scope, saldo } = area;
        const dados = { stockLocationId, scope, ...ajuste, ...(approvalId && { approvalId }) };
        return comoResultado(
          // Setting the same balance over another old one is a new adjustment. Adding or removing the same is not:
          // after a lost answer the person may see the new balance and type it all again, which must not count twice.
          escrever(`/v1/app/stock/products/${id(productId)}/adjust`, dados, {
            assunto: stockLocationId,
            visto: ajuste.mode === 'SET' ? saldo : null,
          }).then(r => v.parse(estoqueAjustado, r)),
          erro => falhaEstoque(erro, 'Não foi possível ajustar o estoque. Tente de novo.'),
        );
      },
      // The target comes from the same adjustment that `ajustar` sends. Mode `SET`, quantity 5 and
      // place `A1` give `SET:5:A1`, or `SET:5:A1:LOJA` with the scope `LOJA`, so another quantity
      // needs another approval.
      pedirAprovacao: (productId, a, resumo) =>
        pedirAprovacao(nuvem, alvoDoAjusteDeEstoque(productId, a), resumo, erro => falhaEstoque(erro, SEM_PEDIDO)),
    },
  } satisfies PortaDosProdutos;
};

/** The state of a field about which all sources of the shared catalogue agree. */
const ACORDO = 'AGREEMENT';

/**
 * What the manager approves. When the adjustment arrives, the store makes the same text from it and compares: both must
 * be equal to the letter.
 */
export const alvoDoAjusteDeEstoque = (
  productId: string,
  { area: { stockLocationId, scope }, mode, quantity }: AjusteDeEstoque,
): AlvoDaAprovacao => ({
  action: 'STOCK_ADJUST',
  saleId: `estoque:${productId}`,
  saleItemId: `${mode}:${quantity}:${stockLocationId}${scope === 'LOJA' ? ':LOJA' : ''}`,
});

/** 8 or 13 digits that are no valid barcode are the store's own code. All else is "OTHER", unlike in the edit. */
const tipoNoCadastro = (codigo: string): string => {
  // Codes of 12 or 14 digits end here as `OTHER` too, although `sugerirCadastro` looks them up as
  // barcodes.
  if (!/^(\d{8}|\d{13})$/.test(codigo)) return 'OTHER';
  // The check digit decides: `12345670` is valid and becomes `EAN8`, while `12345678` becomes
  // `INTERNAL`.
  return gtinValido(codigo) ? `EAN${codigo.length}` : 'INTERNAL';
};

const SEM_LOTE = {
  controlLot: false,
  controlExpiry: false,
  lotRequiredOnReceipt: false,
  expiryRequiredOnReceipt: false,
};

/**
 * What the registration form does not ask, such as group, brand and most tax fields, is sent as an
 * explicit null, and so is a tax field left empty. A bundle becomes the only package, new and
 * without a code of its own.
 */
const entradaDoCadastro = (r: RascunhoDoCadastro): Objeto => {
  // True only when the person allows fractions for a unit that has none itself. For a fractional
  // `KG` just `fractionalSale` is sent as true; for a whole `UN` with fractions allowed, both are;
  // without them, `fractionalSale` is false and `fractionalOwn` is absent.
  const fractionalOwn = r.fracionar && !r.unidadeFracionada;
  return {
    description: r.descricao,
    shortDescription: null,
    baseUnit: r.unidade.toLowerCase(),
    fractionalSale: r.unidadeFracionada || fractionalOwn,
    ...(fractionalOwn && { fractionalOwn }),
    group: null,
    brand: null,
    mainCode: { type: tipoNoCadastro(r.codigo), value: r.codigo },
    price: r.preco,
    cost: r.custo,
    fiscal: {
      ncm: r.ncm || null,
      cest: r.cest || null,
      origin: r.origem || null,
      cfopOut: null,
      cfopIn: null,
      cstCsosn: null,
      pis: null,
      cofins: null,
      taxableUnit: null,
    },
    traceability: SEM_LOTE,
    presentations: r.fardo
      ? [
          {
            presentationId: null,
            name: r.fardo.nome,
            unit: 'fd',
            factor: r.fardo.fator,
            price: r.fardo.preco,
            code: null,
          },
        ]
      : [],
    initialStock: r.estoque && {
      stockLocationId: r.estoque.stockLocationId,
      fiscalEstablishmentId: r.estoque.fiscalEstablishmentId,
      quantity: r.estoque.quantidade,
    },
  };
};
