import * as v from 'valibot';
import { dia, dinheiroOuNada, lista, sim, texto, textoOuNada } from '../../porta/esquemas';
import type { ResultadoDaPorta } from '../../porta/resultado';

const quantos = v.fallback(v.number(), 0);
const diaDaNota = v.pipe(
  v.string(),
  v.transform(t => t.slice(0, 10)),
  dia,
);

const apresentacao = v.object({
  presentationId: v.string(),
  name: texto,
  unit: texto,
  /** Base units in the package. */
  factor: texto,
  price: textoOuNada,
});

const produto = v.object({
  productId: v.string(),
  sku: texto,
  description: texto,
  baseUnit: texto,
  currentCost: textoOuNada,
  currentPrice: textoOuNada,
  presentations: v.fallback(lista(apresentacao), []),
});

/** What was decided when the invoice was reviewed before. */
const revisao = v.object({ price: textoOuNada, priceBefore: textoOuNada, kept: sim, at: texto });

const item = v.object({
  itemNumber: v.number(),
  description: texto,
  supplierItemCode: textoOuNada,
  gtin: textoOuNada,
  quantity: texto,
  unit: texto,
  /** Base units in one unit of the supplier, as 12 in a box. */
  factor: texto,
  /** The cost of one base unit, with up to four decimals. */
  unitCost: textoOuNada,
  /** The cost of all that came, freight and taxes included; `nulo` where no cost could be worked out. */
  acquisitionCost: v.fallback(v.object({ nulo: sim, custoTotal: dinheiroOuNada }), { nulo: false, custoTotal: null }),
  /** The store's product that the item is; null while none is linked. */
  product: v.nullish(produto, null),
  review: v.fallback(v.nullable(revisao), null),
});

/** A supplier's invoice, as every pricing route answers it. */
export const notaParaPrecificar = v.object({
  documentId: v.string(),
  documentKey: texto,
  number: texto,
  series: texto,
  issueDate: v.fallback(v.nullable(diaDaNota), null),
  supplier: v.fallback(v.object({ name: texto, cnpj: texto }), { name: '', cnpj: '' }),
  totalNet: textoOuNada,
  /** Where the invoice comes from. "SEFAZ": the store has downloaded it by its key. */
  source: texto,
  priceReview: v.fallback(v.nullable(v.object({ by: texto })), null),
  receivingStatus: texto,
  minimumMarginPercent: texto,
  items: lista(item),
});
export type NotaParaPrecificar = v.InferOutput<typeof notaParaPrecificar>;
export type ItemDaNota = NotaParaPrecificar['items'][number];
export type ProdutoDoItem = NonNullable<ItemDaNota['product']>;

export const notaPelaChave = v.object({
  /** How the search by key ended. "IMPORTED": the store has just got the invoice from the tax authority. */
  outcome: texto,
  /** Why there is no invoice. */
  message: texto,
  note: v.nullish(notaParaPrecificar, null),
});
export type NotaPelaChave = v.InferOutput<typeof notaPelaChave>;

export const precosSalvos = v.object({
  note: notaParaPrecificar,
  changed: quantos,
  kept: quantos,
  /** How many prices went up. They wait for the shelf label, or for `effectiveFrom`. */
  raised: quantos,
  /** How many prices went down. They are in force at once. */
  lowered: quantos,
  effectiveFrom: textoOuNada,
  labelsQueued: quantos,
  review: v.fallback(v.object({ by: texto }), { by: '' }),
});
export type PrecosSalvos = v.InferOutput<typeof precosSalvos>;

export interface LoteDePrecos {
  items: {
    itemNumber: number;
    productId: string;
    /** The new price; null keeps today's. */
    price: string | null;
    presentations?: { presentationId: string; price: string }[];
  }[];
  /** From when on raised prices apply; null: each once its label is changed. */
  effectiveFrom: string | null;
  approvalId: string | null;
}

/** Prices by a supplier's invoice. `porChave` and `nota` throw when the store refuses or stays silent. */
export interface PortaDoPrecificar {
  porChave(documentKey: string): Promise<NotaPelaChave>;
  nota(documentId: string): Promise<NotaParaPrecificar>;
  /** Links an item to a product. Answers the whole invoice again. */
  vincular(
    documentId: string,
    itemNumber: number,
    productId: string,
    presentationId: string,
  ): Promise<ResultadoDaPorta<NotaParaPrecificar>>;
  /** `visto` is what the person saw: the same new prices over other old ones are another change. */
  salvarPrecos(documentId: string, lote: LoteDePrecos, visto: string): Promise<ResultadoDaPorta<PrecosSalvos>>;
  /** Waits for a manager, up to ten minutes; without an id the change was not approved. */
  pedirAprovacao?(motivo: string): Promise<ResultadoDaPorta<{ approvalId: string | null }>>;
}
