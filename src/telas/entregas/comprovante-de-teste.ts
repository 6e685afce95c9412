/*
 * Gives tests one fixed body for a delivery proof, with no items listed.
 */
import type { CorpoDoComprovante } from './contrato';

export const COMPROVANTE: CorpoDoComprovante = {
  outcome: 'ENTREGUE',
  receiverName: 'Zilda',
  items: [],
  geo: null,
  capturedAt: '2026-03-07T12:00:00.000Z',
  note: null,
  rescheduleTo: null,
  approvalId: null,
};
