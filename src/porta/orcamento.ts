import type { Dia } from '../kit/dia';

/** A sales quote as the store keeps it: money and quantities are decimal texts with a point. */
export interface Orcamento {
  quoteId: string;
  number: string;
  createdAt: string;
  /** The last calendar day on which the prices hold. */
  priceValidUntil: Dia;
  priceValidityDays: number;
  fiscalEstablishment: { fiscalEstablishmentId: string; displayName: string; cnpj: string };
  customer: { name: string; phone: string } | null;
  seller: { displayName: string };
  items: ItemDoOrcamento[];
  totals: { itemCount: number; quantityTotal: string; total: string };
  observation: string | null;
  /** The store's drawings of the number. */
  qrSvg?: string;
  barcodeSvg?: string;
}

export interface ItemDoOrcamento {
  line: number;
  code: string | null;
  ean: string | null;
  quantity: string;
  unit: string;
  unitPrice: string;
  /** The store rounds it its own way; never worked out again here. */
  lineTotal: string;
  description: string;
}
