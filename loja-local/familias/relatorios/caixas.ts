import type { Loja } from '../../loja.ts';
import { diaLocal } from '../../tempo.ts';
import { type Forma, type Situacao, somar } from '../dia.ts';
import { lerPeriodo, turnosDo } from './periodo.ts';

export const vendido = (turnos: readonly Situacao[], forma?: Forma) =>
  somar(turnos, t => somar(t.vendas, v => (!forma || v.forma === forma ? v.total : 0)));
export const recebido = (turnos: readonly Situacao[], forma?: Forma) =>
  somar(turnos, t => somar(t.recebimentos, r => (!forma || r.forma === forma ? r.total : 0)));

/**
 * By how much the counted cash differs from what should be there; null while the drawer is open, for it is counted when
 * it closes. Register 006 always lacks ten reais, and 007 had ten too many on earlier days.
 */
export const diferencaDe = ({ numero, estado, dia }: Situacao, hoje: string) => {
  if (estado === 'ABERTO' && dia === hoje) return null;
  if (numero === '006') return -10_00;
  return numero === '007' && dia !== hoje ? 10_00 : 0;
};
/** The differences of several drawers together; null while one of them is not counted yet. */
export const diferenca = (turnos: readonly Situacao[], hoje: string) =>
  turnos.reduce<number | null>((s, t) => {
    const d = diferencaDe(t, hoje);
    return s === null || d === null ? null : s + d;
  }, 0);

/** The shifts that a report asks for, and the figures that both models of the cash flow report share. */
export const apurar = (loja: Loja, busca: URLSearchParams) => {
  const periodo = lerPeriodo(busca);
  const ids = (campo: string) => busca.get(campo)?.split(',') ?? null;
  const [caixas, operadores] = [ids('stationIds'), ids('operatorIds')];
  const idDoCaixa = ({ numero }: Situacao) => `${loja.id}-cx-${numero}`;
  const idDoOperador = ({ numero }: Situacao) => `${loja.id}-op-${numero}`;
  const escolhido = (t: Situacao) =>
    (!caixas || caixas.includes(idDoCaixa(t))) && (!operadores || operadores.includes(idDoOperador(t)));

  const deHoje = loja.turnos();
  const escolhidos = deHoje.filter(escolhido);
  const turnos = turnosDo(loja, periodo).filter(escolhido);
  const porCaixa = escolhidos.flatMap(({ numero, operador }) => {
    const seus = turnos.filter(t => t.numero === numero);
    return seus.length ? { station: `Caixa ${numero}`, operator: operador, seus } : [];
  });
  return {
    periodo,
    hoje: diaLocal(loja.agora()),
    turnos,
    porCaixa,
    /** The person has chosen registers or cashiers, and so left some of the registers out. */
    filtrado: escolhidos.length < deHoje.length,
    comum: {
      ...periodo,
      truncated: false,
      stations: deHoje.map(t => ({ stationId: idDoCaixa(t), name: `Caixa ${t.numero}` })),
      operators: deHoje.map(t => ({ userId: idDoOperador(t), name: t.operador })),
      totals: {
        stations: porCaixa.length,
        sessions: turnos.length,
        salesCount: somar(turnos, t => t.vendas.length),
      },
    },
  };
};
export type Apuracao = ReturnType<typeof apurar>;
