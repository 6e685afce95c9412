import { semAcento } from '../../kit/sem-acento';
import type { PedidoDeAjuda } from '../../porta/contrato';

/** The store's own rule, so that both agree: accents and case do not count. */
export const ajudaUrgente = (motivo: string): boolean => /^(sos|sem troco)/i.test(semAcento(motivo.trim()));

export const tituloDaAjuda = ({ motivo, caixa }: Pick<PedidoDeAjuda, 'motivo' | 'caixa'>): string => {
  const nome = /^sos/i.test(motivo.trim()) ? 'SOS' : ajudaUrgente(motivo) ? 'Sem troco' : 'Ajuda';
  return `${nome} · ${caixa}`;
};

export const textoDoAvisoAjuda = (p: PedidoDeAjuda): { titulo: string; corpo: string } => ({
  titulo: tituloDaAjuda(p),
  corpo: `${p.operador} pediu ajuda: ${p.motivo}`,
});

/** Urgent ones first, then whoever waits longest. */
export const ordenarAjudas = (lista: readonly PedidoDeAjuda[]): PedidoDeAjuda[] =>
  [...lista].sort(
    (a, b) =>
      Number(ajudaUrgente(b.motivo)) - Number(ajudaUrgente(a.motivo)) ||
      (a.pedidoEm < b.pedidoEm ? -1 : Number(a.pedidoEm > b.pedidoEm)),
  );

/** Someone is waiting: unlike the view kit's, whole minutes only count once they are over. */
export const haQuanto = (instante: string, agora: Date): string => {
  const minutos = Math.max(0, Math.floor((agora.getTime() - Date.parse(instante)) / 60_000)) || 0;
  if (!minutos) return 'agora';
  if (minutos < 60) return `há ${minutos} min`;
  return `há ${Math.floor(minutos / 60)} h ${String(minutos % 60).padStart(2, '0')}`;
};
