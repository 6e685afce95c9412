import * as v from 'valibot';
import type { Unidade } from '../../kit/unidades';
import { lista, seVier, sim, textoOuNada } from '../../porta/esquemas';
import type { AreaDoEstoque } from '../../porta/produto';
import type { ProdutoLido } from '../../porta/produto-lido';
import type { ResultadoDaPorta } from '../../porta/resultado';

// ---- a product's sheet ----

/** A field that the app does not show: it goes back to the store as it came. */
const intocado = v.nullish(v.unknown(), null);
const textoOuNulo = v.nullish(v.string(), null);

const codigoDoProduto = v.object({ type: v.string(), value: v.string() });
export type CodigoDoProduto = v.InferOutput<typeof codigoDoProduto>;

const apresentacao = v.object({
  presentationId: v.string(),
  kind: v.string(),
  active: v.boolean(),
  name: v.string(),
  unit: textoOuNulo,
  /** Base units in one package, decimal text. */
  factor: v.string(),
  price: textoOuNulo,
  codes: v.array(codigoDoProduto),
});
export type ApresentacaoDaFicha = v.InferOutput<typeof apresentacao>;

/**
 * All of it must be read: a package or a figure that was left out would be taken off the product when the
 * sheet is saved.
 */
export const fichaDoProduto = v.object({
  productId: v.string(),
  sku: v.string(),
  description: v.string(),
  shortDescription: intocado,
  /** The product's unit, written in small letters. */
  baseUnit: v.string(),
  fractionalSale: v.boolean(),
  /** This product is sold in fractions although its unit is not. Older stores do not send it. */
  fractionalOwn: v.optional(v.boolean()),
  /** "GROUP" when the product is sold in fractions because its whole group is. */
  capabilitiesSource: v.optional(v.string()),
  group: intocado,
  brand: intocado,
  price: textoOuNulo,
  cost: textoOuNulo,
  fiscal: v.looseObject({ ncm: textoOuNulo, cest: textoOuNulo, origin: textoOuNulo }),
  traceability: intocado,
  presentations: v.array(apresentacao),
  /** Whether the product has a photo. */
  photo: v.pipe(v.nullish(v.unknown(), null), v.transform(Boolean)),
  /** False while the product was never bought, sold or counted. */
  hasMovement: v.optional(v.boolean()),
});
export type FichaDoProduto = v.InferOutput<typeof fichaDoProduto>;

/** The sheet as it is saved: the same full change that the back office makes. */
export interface EntradaDaEdicao {
  description: string;
  shortDescription: unknown;
  baseUnit: string;
  fractionalSale: boolean;
  fractionalOwn?: boolean;
  group: unknown;
  brand: unknown;
  mainCode: CodigoDoProduto | null;
  price: string | null;
  cost: string | null;
  fiscal: FichaDoProduto['fiscal'];
  traceability: unknown;
  /** All packages but the base unit. A package that is missing here is taken off the product. */
  presentations: {
    presentationId: string | null;
    name: string;
    unit: string;
    factor: string;
    code: CodigoDoProduto | null;
    price: string | null;
  }[];
  initialStock: null;
}

// ---- a new product ----

const cnpj = v.object({ fiscalEstablishmentId: v.string(), nome: v.string() });
export const areaInicial = v.object({
  stockLocationId: v.string(),
  nome: v.string(),
  establishments: v.fallback(lista(cnpj), []),
});
/** Where a new product's first stock may go, and in the books of which company. */
export type AreaInicial = v.InferOutput<typeof areaInicial>;

export const donoDoCodigo = v.object({
  productId: v.string(),
  sku: v.string(),
  descricao: textoOuNada,
  preco: textoOuNada,
  /** The product was taken out of sale: it keeps its codes. */
  arquivado: sim,
});
export type DonoDoCodigo = v.InferOutput<typeof donoDoCodigo>;

/** What makers and other shops agree on about a code. */
export interface Sugestao {
  descricao?: string;
  ncm?: string;
  cest?: string;
}

/** Amounts and quantities are decimal text with a point. An empty text means that there is no value. */
export interface RascunhoDoCadastro {
  codigo: string;
  descricao: string;
  unidade: string;
  unidadeFracionada: boolean;
  /** The product is sold in fractions although its unit is not. */
  fracionar: boolean;
  custo: string | null;
  preco: string;
  fardo: { nome: string; fator: string; preco: string } | null;
  ncm: string;
  cest: string;
  origem: string;
  estoque: { stockLocationId: string; fiscalEstablishmentId: string; quantidade: string } | null;
}

// ---- its stock ----

export type ModoDoAjuste = 'SET' | 'ADD' | 'REMOVE';

export interface AjusteDeEstoque {
  /** The place in the store, with its balance as the person saw it. */
  area: AreaDoEstoque;
  mode: ModoDoAjuste;
  quantity: string;
  reason: string;
}

export const estoqueAjustado = v.object({
  antes: v.string(),
  depois: v.string(),
  unidade: v.string(),
  aprovadoPor: seVier(textoOuNada),
});
export type EstoqueAjustado = v.InferOutput<typeof estoqueAjustado>;

type Aprovacao = Promise<ResultadoDaPorta<{ approvalId: string | null }>>;

/** What the app asks of the store to register products, to edit them and to adjust their stock. */
export interface PortaDosProdutos {
  /** The units to choose from; empty where the store has none of its own. */
  unidades(): Promise<Unidade[]>;
  sugerirCadastro(codigo: string): Promise<Sugestao>;
  donoDoCodigo(codigo: string): Promise<DonoDoCodigo | null>;
  estoqueInicial(): Promise<AreaInicial[]>;
  /** The number that the next product will get; null when the store does not tell. Never fails. */
  proximoSku(): Promise<string | null>;
  cadastrar(r: RascunhoDoCadastro): Promise<ResultadoDaPorta<ProdutoLido>>;

  readonly produtos: {
    ficha(productId: string): Promise<ResultadoDaPorta<FichaDoProduto>>;
    /** `visto`: the product as the person saw it. The same change over another one is a new change, and made again. */
    salvar(
      productId: string,
      entrada: EntradaDaEdicao,
      visto: string,
      approvalId: string | undefined,
    ): Promise<ResultadoDaPorta<unknown>>;
    /** Waits for a manager, up to ten minutes; without an id it was not approved. */
    pedirAprovacao(motivo: string): Aprovacao;
  };
  readonly estoque: {
    ajustar(productId: string, a: AjusteDeEstoque, approvalId?: string): Promise<ResultadoDaPorta<EstoqueAjustado>>;
    /** The approval is for this very adjustment. */
    pedirAprovacao(productId: string, a: AjusteDeEstoque, resumo: string): Aprovacao;
  };
}
