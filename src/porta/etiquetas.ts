import type { ResultadoDaPorta } from './resultado';

/** A label of a product's base unit (`presentationId` null) or of one of its packages. */
export interface ItemDaEtiqueta {
  productId: string;
  presentationId?: string | null;
}
export interface EtiquetaPendente {
  productId: string;
  presentationId: string | null;
  description: string;
  presentationName?: string | null;
  previousPrice: string | null;
  price: string;
  waitingHours: number;
  by?: string | null;
  effectiveAt?: string | null;
  printJob?: 'PENDENTE' | 'ENVIANDO' | 'ENVIADA' | 'INCERTA' | null;
  printed?: boolean;
}
export interface EtiquetasPendentes {
  /** Increases that the till still holds. */
  holding: number;
  /** Labels still to be changed, decreases included. */
  pending: number;
  /** Some back-office computer prints labels for the app. */
  printer: boolean;
  items: EtiquetaPendente[];
}
export interface EtiquetaConfirmada {
  confirmed: boolean;
  priceNow?: string | null;
  /** "AGORA", or the instant from which the till charges the new price. */
  inForceAt?: string | null;
  pending: number;
}

export interface PortaDasEtiquetas {
  pendentes(): Promise<EtiquetasPendentes>;
  confirmar(itens: ItemDaEtiqueta[]): Promise<ResultadoDaPorta<{ confirmed: number; pending: number }>>;
  imprimir(itens: ItemDaEtiqueta[]): Promise<ResultadoDaPorta<{ queued: number; already: number; skipped: number }>>;
}
