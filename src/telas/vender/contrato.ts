import * as v from 'valibot';
import { dia, lista, seVier, sim, texto, textoOuNada } from '../../porta/esquemas';
import type { Orcamento } from '../../porta/orcamento';
import type { ResultadoDaPorta } from '../../porta/resultado';

/** One for each presentation of a product: the unit, the box, the kilogram. */
export const itemParaVender = v.object({
  productId: v.string(),
  presentationId: v.string(),
  description: v.string(),
  unit: texto,
  price: v.pipe(v.string(), v.regex(/^\d+(\.\d+)?$/)),
  /** Sold by weight: parts of a unit may be asked for. */
  fractional: sim,
  /** Of the unit alone; null for what is packed. */
  onHand: textoOuNada,
  /** The product's own code. */
  code: texto,
  ean: textoOuNada,
  /** Every active code of the presentation; older stores do not send them. */
  codes: seVier(lista(v.string())),
});
export type ItemParaVender = v.InferOutput<typeof itemParaVender>;

/** What a quote saved today would promise. */
export const validadeDoOrcamento = v.object({ priceValidityDays: v.number(), priceValidUntil: dia, validUntil: dia });
export type ValidadeDoOrcamento = v.InferOutput<typeof validadeDoOrcamento>;

export interface NovoOrcamento {
  itens: { productId: string; presentationId: string; quantidade: string }[];
  cliente: { nome: string; telefone: string | null } | null;
  observacao: string | null;
}

export interface PortaDoVender {
  /** A code finds every presentation of its product, the unit first. "*" is asked for the validity alone. */
  buscarParaVender(
    termo: string,
    sinal?: AbortSignal,
  ): Promise<{ itens: ItemParaVender[]; validade: ValidadeDoOrcamento | null }>;
  /** The store would save it once more if it came twice. */
  salvarOrcamento(novo: NovoOrcamento): Promise<ResultadoDaPorta<Orcamento>>;
  /** The latest ones of whoever asks, in every state, perhaps without their drawings. */
  meusOrcamentos(): Promise<Orcamento[]>;
  orcamento(quoteId: string): Promise<ResultadoDaPorta<Orcamento>>;
  cancelarOrcamento(quoteId: string, motivo: string): Promise<ResultadoDaPorta<Orcamento>>;
}
