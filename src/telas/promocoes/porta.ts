/*
 * Connects the promotions screens to the store's server: it turns calls of the `PortaDasPromocoes`
 * contract into requests and the answers into checked data. Each request goes through `ler` or
 * `chamar` of the given `nuvem`, and its answer is checked against a valibot schema. `comPadrao`
 * and `daTv` then wrap the promise, so that a rejected request or an answer of the wrong shape
 * becomes a failure with a phrase for the person. Nothing is remembered between calls.
 */
import * as v from 'valibot';
import { dinheiroOuNada, lista, sim } from '../../porta/esquemas';
import type { Nuvem } from '../../porta/nuvem';
import { pedirAprovacao } from '../../porta/pedir-aprovacao';
import { comoResultado, falhaDaFamilia } from '../../porta/resultado';
import {
  detalheDaPromocao,
  type EsgotouNaTv,
  type PortaDasPromocoes,
  previaDaPromocao,
  produtoDaPromocao,
  promocaoDaLoja,
  promocoesDaLoja,
  resultadoDaAlteracao,
} from './contrato';
import { FRASES_PROMOCAO, FRASES_TV } from './frases';

const PROMOCOES = '/v1/promotions';
const TV = '/v1/tv-offers';
/**
 * The search field in produtos-visoes.ts stops at the same length; the cut here also covers text
 * that did not pass through that field.
 */
const BUSCA_MAXIMA = 80;
/**
 * Identifiers become parts of a path: a `/` inside one would otherwise lead to another route.
 * `a/b` is sent as `a%2Fb`.
 */
const id = encodeURIComponent;

const NAO_RESPONDEU = 'A loja não respondeu. Tente de novo.';

/**
 * The promotions and the TV routes have their own phrases, so each family gets its own translator
 * of errors.
 */
const falhaPromocao = falhaDaFamilia(FRASES_PROMOCAO);
const falhaTv = falhaDaFamilia(
  FRASES_TV,
  'O servidor da loja ainda não tem o Esgotou pelo App: atualize o servidor da loja.',
);

/** The TV settings that the back office's own panel sends when it asks what the TVs show. */
const CONFIG_TV_ESGOTOU = {
  name: 'Esgotou',
  model: 'V1',
  sector: null,
  show: 'PROMOCOES',
  strikeFrom: true,
  perScreen: { V1: '4', V2: '4', V3: '12', V4: '1', V5: '7', V6: '4' },
  seconds: 12,
  phrase: 'ATE',
  theme: 'VERMELHO',
  color: null,
  useBackgrounds: false,
  schedule: [],
  v5Title: 'SEMANA',
  v6Strip: true,
};

/**
 * A missing or malformed text becomes empty instead of spoiling the entry it belongs to.
 * `productId` has no such fallback below, because later calls need it.
 */
const texto = v.fallback(v.string(), '');
const ligado = v.object({ on: sim });
const naTela = v.object({ offers: lista(v.object({ productId: v.string(), name: texto, to: dinheiroOuNada })) });
/**
 * Without a usable `caller` the person counts as not allowed to mark products as sold out, and
 * without a usable `stockMode` the stock counts as switched off.
 */
const esgotadas = v.object({
  soldOut: lista(v.object({ productId: v.string(), description: texto, at: texto, by: texto })),
  caller: v.fallback(v.object({ soldOut: sim }), { soldOut: false }),
  stockMode: v.fallback(ligado, { on: false }),
});

const SEM_FILTRO = { group: null, expiringDays: null, idleDays: null, highStockDays: null, marginAbove: null };

export const promocoesNuvem = (nuvem: Nuvem) => {
  const { ler, chamar } = nuvem;
  // `v.parse` throws when the answer has another shape, so the promise rejects just as for a
  // failed request. For a route that saves, such a failure therefore does not prove that the store
  // did nothing.
  const postar = async <T>(rota: string, corpo: object, esquema: v.GenericSchema<unknown, T>) =>
    v.parse(esquema, await chamar('POST', rota, { ...corpo }));

  const comPadrao = <T>(pedido: Promise<T>, padrao: string) => comoResultado(pedido, e => falhaPromocao(e, padrao));
  const daTv = <T>(pedido: Promise<T>, padrao: string) => comoResultado(pedido, e => falhaTv(e, padrao));
  // Spreading `undefined` adds no key: without an approval the body has no `approvalId` at all,
  // rather than an empty one.
  const aprovado = (approvalId: string | undefined) => approvalId && { approvalId };

  // The two questions go out together, and `Promise.all` rejects as soon as one fails, so the
  // screen gets both lists or a failure.
  const naTv = async (): Promise<EsgotouNaTv> => {
    const [{ soldOut, caller, stockMode }, { offers }] = await Promise.all([
      ler(TV, esgotadas),
      postar(`${TV}/preview`, { config: CONFIG_TV_ESGOTOU }, naTela),
    ]);
    return {
      ofertas: offers.map(({ productId, name, to }) => ({ productId, nome: name, preco: to })),
      tiradas: soldOut.map(({ productId, description, at, by }) => ({
        productId,
        descricao: description,
        em: at,
        por: by,
      })),
      podeEsgotar: caller.soldOut,
      estoqueLigado: stockMode.on,
    };
  };

  // The `satisfies` at the end gives the parameters below their types and checks the object
  // against the contract.
  return {
    buscar: procurado => {
      // Trims before cutting, so that leading spaces do not use up the 80 characters. `'  café '`
      // becomes `'café'`, and a text of spaces alone becomes `null`.
      const text = procurado.trim().slice(0, BUSCA_MAXIMA) || null;
      const achados = postar(
        `${PROMOCOES}/products/search`,
        { filter: { text, ...SEM_FILTRO }, limit: 50 },
        v.object({ items: lista(produtoDaPromocao) }),
      );
      return comPadrao(
        achados.then(r => r.items),
        'A loja não respondeu à busca. Tente de novo.',
      );
    },
    previa: entrada =>
      comPadrao(
        postar(`${PROMOCOES}/preview`, entrada, previaDaPromocao),
        'Não foi possível calcular a prévia. Tente de novo.',
      ),
    criar: (entrada, approvalId) =>
      comPadrao(
        postar(PROMOCOES, { ...entrada, ...aprovado(approvalId) }, promocaoDaLoja),
        'Não foi possível salvar a promoção. Tente de novo.',
      ),

    listar: () =>
      comPadrao(
        ler(PROMOCOES, promocoesDaLoja).then(r => r.items),
        NAO_RESPONDEU,
      ),
    detalhe: promotionId => comPadrao(ler(`${PROMOCOES}/${id(promotionId)}`, detalheDaPromocao), NAO_RESPONDEU),
    editar: (promotionId, edicao, approvalId) =>
      comPadrao(
        postar(`${PROMOCOES}/${id(promotionId)}/edit`, { ...edicao, ...aprovado(approvalId) }, resultadoDaAlteracao),
        'Não foi possível salvar a alteração. Tente de novo.',
      ),
    excluir: (promotionId, motivo, approvalId) =>
      comPadrao(
        postar(`${PROMOCOES}/${id(promotionId)}/remove`, { ...motivo, ...aprovado(approvalId) }, resultadoDaAlteracao),
        'Não foi possível excluir a promoção. Tente de novo.',
      ),
    // The body of the answer is not used: `v.unknown()` accepts whatever comes, and only success
    // or failure counts.
    conferirAnuncios: (promotionId, correctionId, conferencia) =>
      comPadrao(
        postar(`${PROMOCOES}/${id(promotionId)}/corrections/${id(correctionId)}/media`, conferencia, v.unknown()),
        'Não foi possível gravar a conferência. Tente de novo.',
      ),
    // The inner call reaches the imported function and not this method, because a property's name
    // is not in scope inside its own arrow function.
    pedirAprovacao: (funcoes, motivo) =>
      pedirAprovacao(nuvem, { action: 'PERMISSION_USE', permissionItemId: funcoes }, motivo, erro =>
        falhaPromocao(erro, 'Não foi possível pedir a aprovação. Tente de novo.'),
      ),

    tv: {
      naTv: () => daTv(naTv(), NAO_RESPONDEU),
      // Sends the wanted state and not a switch-over, so a repeated request asks for the same
      // thing again. The phrase for a failure follows the direction.
      esgotou: (productId, esgotou) =>
        daTv(
          postar(`${TV}/sold-out`, { productId, soldOut: esgotou }, v.unknown()),
          esgotou ? 'Não deu para tirar da TV. Tente de novo.' : 'Não deu para voltar à TV. Tente de novo.',
        ),
      estoque: () => daTv(ler(`${TV}/stock-mode`, ligado), NAO_RESPONDEU),
      tenhoProdutos: (promotionId, tem) =>
        daTv(
          postar(`${TV}/promotions/${id(promotionId)}/have-products`, { haveProducts: tem }, ligado),
          'Não deu para marcar "Tenho estes produtos na loja". Tente de novo.',
        ),
    },
  } satisfies PortaDasPromocoes;
};
