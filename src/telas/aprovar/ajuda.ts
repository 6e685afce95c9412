import { ajudaUrgente, tituloDaAjuda } from '../../kit/ajuda-do-caixa';
import type { PedidoDeAjuda } from '../../porta/contrato';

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

/** How long a cashier has waited. Only full minutes count, while the `haQuanto` of the view kit rounds. */
export const haQuanto = (instante: string, agora: Date): string => {
  const minutos = Math.max(0, Math.floor((agora.getTime() - Date.parse(instante)) / 60_000)) || 0;
  if (!minutos) return 'agora';
  if (minutos < 60) return `há ${minutos} min`;
  return `há ${Math.floor(minutos / 60)} h ${String(minutos % 60).padStart(2, '0')}`;
};
