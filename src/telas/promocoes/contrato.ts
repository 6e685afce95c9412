import * as v from 'valibot';
import type { Dia } from '../../kit/dia';
import { dia, dinheiroOuNada, lista, numeroOuNada, seVier, sim, textoOuNada } from '../../porta/esquemas';
import type { ResultadoDaPorta } from '../../porta/resultado';

const texto = v.fallback(v.string(), '');
const quantos = v.fallback(v.number(), 0);

// ---- what a promotion is made of ----

export type TipoDeRegra = 'PERCENTUAL' | 'VALOR_MENOS' | 'PRECO_FINAL' | 'MARGEM_MINIMA';
/** How a price comes down; `value` is decimal text. */
export interface RegraDaPromocao {
  kind: TipoDeRegra;
  value: string;
}

const onde = v.picklist(['CAIXAS', 'TOTENS', 'AMBOS']);
export type OndeVale = v.InferOutput<typeof onde>;

/** A product as the search for products to promote answers it. */
export const produtoDaPromocao = v.object({
  productId: v.string(),
  sku: texto,
  mainCode: textoOuNada,
  description: texto,
  price: dinheiroOuNada,
  cost: dinheiroOuNada,
  weighable: sim,
  activePromotion: v.fallback(v.nullable(v.object({ code: v.string() })), null),
});
export type ProdutoDaPromocao = v.InferOutput<typeof produtoDaPromocao>;

export interface ItemDaPromocao {
  productId: string;
  labelModel: 'GONDOLA';
  labelQty: 1;
  /** This product's own price. Without it the promotion's general rule applies. */
  rule?: RegraDaPromocao;
}

export interface EntradaDaPrevia {
  rule: RegraDaPromocao;
  scope: 'TODAS';
  items: ItemDaPromocao[];
}

export interface EntradaDaPromocao extends EntradaDaPrevia {
  name: string;
  startsOn: Dia;
  endsOn: Dia;
  where: OndeVale;
  /** The person has confirmed that they know of products below cost. */
  belowCost: boolean;
  totem: null;
}

const itemDaPrevia = v.object({
  productId: v.string(),
  description: texto,
  cost: dinheiroOuNada,
  from: dinheiroOuNada,
  to: dinheiroOuNada,
  discountPercent: numeroOuNada,
  margin: textoOuNada,
  markupBefore: seVier(v.nullable(v.string())),
  markupAfter: seVier(v.nullable(v.string())),
  /** A newer store may answer an outcome that this app does not know: such a product counts as refused. */
  outcome: v.fallback(v.picklist(['OK', 'ABAIXO_DO_CUSTO', 'RECUSADO']), 'RECUSADO'),
  reason: textoOuNada,
});
export type ItemDaPrevia = v.InferOutput<typeof itemDaPrevia>;

/** The store's calculation of a promotion, before it is saved. */
export const previaDaPromocao = v.object({
  items: lista(itemDaPrevia),
  ok: quantos,
  belowCost: quantos,
  refused: quantos,
  /** How many shelf labels the store will print for the promotion. */
  labels: quantos,
});
export type PreviaDaPromocao = v.InferOutput<typeof previaDaPromocao>;

// ---- the store's promotions ----

const situacao = v.picklist(['AGENDADA', 'ATIVA', 'VENCIDA', 'ENCERRADA']);
export type SituacaoDaPromocao = v.InferOutput<typeof situacao>;

export const promocaoDaLoja = v.object({
  promotionId: v.string(),
  code: texto,
  name: texto,
  startsOn: dia,
  endsOn: dia,
  where: v.fallback(onde, 'AMBOS'),
  status: situacao,
  items: quantos,
  /**
   * `labelsToSwap` counts shelf labels that still have to be changed back. `labelsHolding` counts labels that wait to
   * be taken down: until somebody confirms that, the register charges the price on the label.
   */
  labelsToSwap: quantos,
  labelsHolding: quantos,
  archivedAt: textoOuNada,
  /** The promotion's labels say "Enquanto durarem os estoques". */
  stockPhrase: v.fallback(v.boolean(), true),
  mediaPendingCorrectionId: textoOuNada,
});
export type PromocaoDaLoja = v.InferOutput<typeof promocaoDaLoja>;

export const promocoesDaLoja = v.object({ items: lista(promocaoDaLoja) });

const itemDaLoja = v.object({
  productId: v.string(),
  description: texto,
  from: dinheiroOuNada,
  to: dinheiroOuNada,
  /** Whether a shelf label of the promotion was ever printed for this product. When null, `labelPrintedAt` tells. */
  labelEverPrinted: v.fallback(v.nullable(v.boolean()), null),
  labelPrintedAt: textoOuNada,
  lotEndedAt: textoOuNada,
});
export type ItemDaLoja = v.InferOutput<typeof itemDaLoja>;

const direitos = v.object({
  /** The person may change promotions that customers have already seen. */
  fixesActive: sim,
  owner: sim,
});
export type DireitosNasPromocoes = v.InferOutput<typeof direitos>;

export const detalheDaPromocao = v.object({
  promotion: promocaoDaLoja,
  items: lista(itemDaLoja),
  /** The corrections of the promotion, the newest first. */
  corrections: v.fallback(lista(v.object({ correctionId: v.string() })), []),
  caller: v.fallback(direitos, { fixesActive: false, owner: false }),
});
export type DetalheDaPromocao = v.InferOutput<typeof detalheDaPromocao>;

const meio = v.picklist(['WHATSAPP', 'PANFLETO', 'REDE_SOCIAL']);
/** Where a promotion may have been advertised. */
export type MeioDeAnuncio = v.InferOutput<typeof meio>;
export const MEIOS: readonly MeioDeAnuncio[] = meio.options;

export const resultadoDaAlteracao = v.object({
  outcome: v.picklist(['ALTERADA', 'APAGADA', 'ARQUIVADA', 'ENCERRADA']),
  /** Set when customers had already seen what was changed: the store then records the change as a correction. */
  correctionId: textoOuNada,
  labelsHolding: quantos,
  media: v.fallback(lista(meio), []),
});
export type ResultadoDaAlteracao = v.InferOutput<typeof resultadoDaAlteracao>;

export interface MotivoDaCorrecao {
  reason?: { kind: string; note?: string };
  /** Whether the old labels are off the shelf already. */
  labelsRemoved?: boolean;
}

/** What an edit sends: only the values that change. */
export interface EdicaoDaPromocao extends MotivoDaCorrecao {
  name?: string;
  startsOn?: Dia;
  endsOn?: Dia;
  items?: { productId: string; to: string }[];
  remove?: string[];
  add?: Omit<ItemDaPromocao, 'rule'>[];
  belowCost?: true;
}

export type EstadoDoAnuncio = 'CORRIGIDO' | 'NAO_USADO';
export interface ConferenciaDosAnuncios {
  checked: { medium: MeioDeAnuncio; state: EstadoDoAnuncio }[];
}

// ---- offers on the store's TVs ----

export interface EsgotouNaTv {
  ofertas: { productId: string; nome: string; preco: string | null }[];
  /** Offers that were taken off the TVs because they ran out. */
  tiradas: { productId: string; descricao: string; em: string; por: string }[];
  podeEsgotar: boolean;
  /** True where the store does not check its stock, so that people have to mark what ran out. */
  estoqueLigado: boolean;
}

export interface PortaDasPromocoes {
  buscar(texto: string): Promise<ResultadoDaPorta<ProdutoDaPromocao[]>>;
  previa(entrada: EntradaDaPrevia): Promise<ResultadoDaPorta<PreviaDaPromocao>>;
  criar(entrada: EntradaDaPromocao, approvalId?: string): Promise<ResultadoDaPorta<PromocaoDaLoja>>;
  listar(): Promise<ResultadoDaPorta<PromocaoDaLoja[]>>;
  detalhe(promotionId: string): Promise<ResultadoDaPorta<DetalheDaPromocao>>;
  editar(
    promotionId: string,
    edicao: EdicaoDaPromocao,
    approvalId?: string,
  ): Promise<ResultadoDaPorta<ResultadoDaAlteracao>>;
  excluir(
    promotionId: string,
    motivo: MotivoDaCorrecao,
    approvalId?: string,
  ): Promise<ResultadoDaPorta<ResultadoDaAlteracao>>;
  conferirAnuncios(
    promotionId: string,
    correctionId: string,
    conferencia: ConferenciaDosAnuncios,
  ): Promise<ResultadoDaPorta<unknown>>;
  /** Asks for a manager's approval and waits for it, up to ten minutes. `approvalId` is null when nobody approved. */
  pedirAprovacao?(funcoes: string, motivo: string): Promise<ResultadoDaPorta<{ approvalId: string | null }>>;
  readonly tv: {
    naTv(): Promise<ResultadoDaPorta<EsgotouNaTv>>;
    esgotou(productId: string, esgotou: boolean): Promise<ResultadoDaPorta<unknown>>;
    estoque(): Promise<ResultadoDaPorta<{ on: boolean }>>;
    tenhoProdutos(promotionId: string, tem: boolean): Promise<ResultadoDaPorta<{ on: boolean }>>;
  };
}
