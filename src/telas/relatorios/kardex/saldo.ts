import { somarDias } from '../../../kit/dia';
import { esc, html, type Marcacao } from '../../../kit/marcacao';
import { ddmmDoDia } from '../../../kit/visoes';
import type { ExtratoKardex } from './contrato';

const LARGURA = 600;
const ALTURA = 64;

/** The balance over the period, with a step at each movement. If the store has cut the list, the line ends there. */
export const linhaDoSaldo = ({ from, to, initial, entries, truncated }: ExtratoKardex): Marcacao | null => {
  const inicio = new Date(`${from}T00:00`).getTime();
  const fim = new Date(`${somarDias(to, 1)}T00:00`).getTime();
  // Several movements may fall into one column of the drawing: the last balance counts.
  const passos = new Map([[0, Number(initial)]]);
  for (const { at, balance } of entries) {
    const x = Math.round((LARGURA * (Date.parse(at) - inicio)) / (fim - inicio));
    passos.set(Math.min(LARGURA, Math.max(0, x)), Number(balance));
  }
  const saldos = [...passos.values()];
  if (entries.length < 2 || !saldos.every(Number.isFinite)) return null;
  const maior = Math.max(0, ...saldos);
  const menor = Math.min(0, ...saldos);
  const y = (saldo: number) => Math.round((ALTURA * (maior - saldo)) / (maior - menor || 1));
  const degraus = [...passos].map(([x, saldo]) => `H${x}V${y(saldo)}`).join('');
  return html`
  <div class="cartao linha-do-saldo">
    <svg viewBox="0 0 ${esc(LARGURA)} ${esc(ALTURA)}" width="100%" height="${esc(ALTURA)}" preserveAspectRatio="none" role="img" aria-label="O saldo ao longo do período">
      <path class="zero" d="M0 ${esc(y(0))}H${esc(LARGURA)}"/>
      <path d="M0 ${esc(y(Number(initial)))}${esc(degraus)}${!truncated && html`H${esc(LARGURA)}`}"/>
    </svg>
    <small><span>${ddmmDoDia(from)}</span><span>${ddmmDoDia(to)}</span></small>
  </div>`;
};
