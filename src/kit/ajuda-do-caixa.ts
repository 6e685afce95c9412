import type { PedidoDeAjuda } from '../porta/contrato';
import { semAcento } from './sem-acento';

/** The store's own rule, so that both agree: accents and case do not count. */
export const ajudaUrgente = (motivo: string): boolean => /^(sos|sem troco)/i.test(semAcento(motivo.trim()));

/** What a register's call for help is called, wherever it is told. */
export const tituloDaAjuda = ({ motivo, caixa }: Pick<PedidoDeAjuda, 'motivo' | 'caixa'>): string => {
  const nome = /^sos/i.test(motivo.trim()) ? 'SOS' : ajudaUrgente(motivo) ? 'Sem troco' : 'Ajuda';
  return `${nome} · ${caixa}`;
};
