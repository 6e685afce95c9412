import { milesimos, pontoAmbiguo, pontoConfunde, quantidade } from '../../kit/quantidade';
import type { AreaDoEstoque } from '../../porta/produto';
import { quantidadeAjuste } from './campos';
import type { AjusteDeEstoque, ModoDoAjuste } from './contrato';
import type { FolhaDoAjuste } from './estado';

export const MODOS: readonly (readonly [ModoDoAjuste, string])[] = [
  ['SET', 'Novo saldo'],
  ['ADD', 'Somar ao saldo'],
  ['REMOVE', 'Tirar do saldo'],
];

/** The balance after the adjustment, only to show it: the store calculates its own. */
export const saldoDepois = (agora: string, modo: ModoDoAjuste, quanto: string): number => {
  const [saldo, mudanca] = [Number(agora), Number(quanto)];
  return milesimos(modo === 'SET' ? mudanca : modo === 'ADD' ? saldo + mudanca : saldo - mudanca);
};

export const areaDoAjuste = ({ info, area }: FolhaDoAjuste): AreaDoEstoque | undefined =>
  info.areas[area] ?? info.areas[0];

/** The adjustment that was typed, or what is still wrong with it. */
export const lerAjuste = (f: FolhaDoAjuste): AjusteDeEstoque | string => {
  const { fracionado } = f.info;
  const area = areaDoAjuste(f);
  if (!fracionado && pontoAmbiguo(f.quantidade)) return pontoConfunde(f.quantidade);
  const quantity = quantidadeAjuste(f.quantidade, fracionado);
  const reason = f.motivo.trim();
  if (!area || quantity === null)
    return fracionado
      ? 'Digite a quantidade (ex.: 12 ou 1,250).'
      : 'Digite a quantidade em unidades inteiras (ex.: 12).';
  return reason ? { area, mode: f.modo, quantity, reason } : 'Escreva o motivo do ajuste.';
};

const SINAL: Readonly<Record<ModoDoAjuste, string>> = { SET: '', ADD: '+', REMOVE: '−' };

/** The store cuts the text of a request after so many characters. */
const CABE = 200;

/** What the manager reads: of a long name the end is left out, never of the change. */
export const resumoDoAjuste = (descricao: string, { area, mode, quantity, reason }: AjusteDeEstoque): string => {
  const mudanca = ` · ${area.nome} ${area.saldo} → ${SINAL[mode]}${quantity} · ${reason}`;
  const sobra = Math.max(40, CABE - 'Pelo App: '.length - mudanca.length);
  const nome = descricao.length > sobra ? `${descricao.slice(0, sobra - 1)}…` : descricao;
  return `Pelo App: ${nome}${mudanca}`;
};

/** A balance from the store, written as people read it. */
export const saldoEscrito = (saldo: string): string => quantidade(Number(saldo));
