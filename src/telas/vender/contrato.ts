import * as v from 'valibot';
import { dia, lista, seVier, sim, texto, textoOuNada } from '../../porta/esquemas';
import type { Orcamento } from '../../porta/orcamento';
import type { ResultadoDaPorta } from '../../porta/resultado';

/** What can be put into a quote. Each presentation of a product is one of these: the unit, the box, the kilogram. */
export const itemParaVender = v.object({
  productId: v.string(),
  presentationId: v.string(),
  description: v.string(),
  unit: texto,
  price: v.pipe(v.string(), v.regex(/^\d+(\.\d+)?$/)),
  /** The presentation is sold by weight: parts of its unit may be asked for. */
  fractional: sim,
  /** The stock. The store tells it with the unit alone: null for a box or another package. */
  onHand: textoOuNada,
  /** The product's own code. */
  code: texto,
  ean: textoOuNada,
  /** Every active code of the presentation; older stores do not send them. */
  codes: seVier(lista(v.string())),
});
export type ItemParaVender = v.InferOutput<typeof itemParaVender>;

/** Until when the prices of a quote and the quote itself would be valid, if it was saved today. */
export const validadeDoOrcamento = v.object({ priceValidityDays: v.number(), priceValidUntil: dia, validUntil: dia });
export type ValidadeDoOrcamento = v.InferOutput<typeof validadeDoOrcamento>;

export interface NovoOrcamento {
  itens: { productId: string; presentationId: string; quantidade: string }[];
  cliente: { nome: string; telefone: string | null } | null;
  observacao: string | null;
}

export interface PortaDoVender {
  /** A code finds every presentation of its product, the unit first. "*" is sent only to learn the validity. */
  buscarParaVender(
    termo: string,
    sinal?: AbortSignal,
  ): Promise<{ itens: ItemParaVender[]; validade: ValidadeDoOrcamento | null }>;
  /** When the same quote is sent twice, the store saves two. */
  salvarOrcamento(novo: NovoOrcamento): Promise<ResultadoDaPorta<Orcamento>>;
  /** This person's latest quotes, in every state. Their QR and bars may be missing. */
  meusOrcamentos(): Promise<Orcamento[]>;
  orcamento(quoteId: string): Promise<ResultadoDaPorta<Orcamento>>;
  cancelarOrcamento(quoteId: string, motivo: string): Promise<ResultadoDaPorta<Orcamento>>;
}
