import { diaLocal, somarDias } from '../../kit/dia';
import { comPonto } from '../../kit/dinheiro';
import { html, type Marcacao } from '../../kit/marcacao';
import { comVirgula } from '../../kit/quantidade';
import { ddmm, hhmm, haQuanto as noMesmoDia, reais } from '../../kit/visoes';
import type { EntradaDoAlerta } from './catalogo';

// ---- when ----

/** How many days ago something was: 0 for today, 1 for yesterday, 2 for any day before. */
const haDias = (instante: string, agora: Date) => {
  const dia = diaLocal(new Date(instante));
  const hoje = diaLocal(agora);
  if (dia === hoje) return 0;
  return dia === somarDias(hoje, -1) ? 1 : 2;
};

/** How long ago an alert came. Unlike what the rest of the app shows so, it may be from days ago. */
export const haQuanto = (instante: string, agora: Date): Marcacao => {
  const minutos = Math.round((agora.getTime() - Date.parse(instante)) / 60_000);
  const dias = minutos < 60 ? 0 : haDias(instante, agora);
  if (!dias) return noMesmoDia(instante, agora);
  return html`${dias === 1 ? html`ontem` : ddmm(instante)} ${hhmm(instante)}`;
};

export const diaRotulo = (instante: string, agora: Date): Marcacao =>
  html`${[html`Hoje, `, html`Ontem, `][haDias(instante, agora)]}${ddmm(instante)}`;

// ---- limits ----

/** Reads a typed limit as the store wants it, with a point. Null if it is no number or out of the kind's range. */
export const lerLimite = ({ threshold }: EntradaDoAlerta, texto: string): string | null => {
  const valor = comPonto(texto.trim());
  if (!threshold || !/^\d{1,6}(\.\d{1,2})?$/.test(valor)) return null;
  const n = Number(valor);
  return n >= Number(threshold.min) && n <= Number(threshold.max) ? String(n) : null;
};

/** The limit in force, in words; null for a kind of alert without one. */
export const chipDoLimite = ({ threshold, thresholdText }: EntradaDoAlerta, valor: string | null): string | null => {
  if (!threshold || valor === null) return thresholdText;
  const n = comVirgula(String(Number(valor)));
  switch (threshold.unit) {
    case 'BRL':
      return `acima de ${reais(valor)}`;
    case 'HOURS':
      return `mais de ${n} h`;
    case 'MINUTES':
      return `mais de ${n} min`;
    case 'COUNT':
      return `${n} por operador`;
    case 'PERCENT':
      return `acima de ${n}%`;
    case 'DAYS':
      return `em até ${n} dias`;
  }
};

export const HORA = /^([01]\d|2[0-3]):[0-5]\d$/;
export const minutosDoDia = (hora: string): number => 60 * Number(hora.slice(0, 2)) + Number(hora.slice(3));
