import { compararNomes } from '../../kit/comparar-nomes';
import { centavos } from '../../kit/dinheiro';
import type { BancoDoCrediario, CrediarioDeHoje, LinhaDoCrediario } from './contrato';

export const COLUNAS = ['NOME', 'VENCIDO', 'ABERTO'] as const;
export interface Ordem {
  col: (typeof COLUNAS)[number];
  desc: boolean;
}

/** The tab of the customers who pay through no bank. */
export const SEM_BANCO = 'SEM';
const idDaAba = ({ bankId }: Pick<BancoDoCrediario, 'bankId'>) => bankId ?? SEM_BANCO;

/** The tabs of a store that doesn't run its credit by bank. */
export const ABAS = ['ATRASO', 'HOJE', 'PROX7'] as const;
export type AbaSemBanco = (typeof ABAS)[number];

/** What the person chose last. The next card may have no such tab, or no such day. */
export interface Escolha {
  /** The chosen tab: a bank's id, `SEM_BANCO` or one of `ABAS`. */
  aba: string | null;
  /** Within a bank: the day of the month on which the customers shown pay. */
  filtroDia: number | null;
}

type DaAba =
  | {
      porBanco: true;
      aba: string;
      banco: BancoDoCrediario | undefined;
      bancos: BancoDoCrediario[];
      linhas: LinhaDoCrediario[];
    }
  | { porBanco: false; aba: AbaSemBanco; linhas: LinhaDoCrediario[] };

const NA_ABA: Readonly<Record<AbaSemBanco, (l: LinhaDoCrediario) => boolean>> = {
  ATRASO: l => l.situation === 'EM_ATRASO',
  HOJE: l => l.situation === 'VENCE_HOJE',
  PROX7: l => l.situation === 'EM_DIA' && l.dueNext7,
};

/** The chosen tab and its customers. */
export const abasDaLista = ({ porBanco, bancos, linhas }: CrediarioDeHoje, { aba, filtroDia }: Escolha): DaAba => {
  if (!porBanco) {
    const escolhida = ABAS.find(a => a === aba) ?? 'ATRASO';
    return { porBanco, aba: escolhida, linhas: linhas.filter(NA_ABA[escolhida]) };
  }
  // With banks there is no tab for all overdue customers: `ATRASO` opens the first bank that has some.
  const procurada = aba === 'ATRASO' ? bancos.find(b => b.emAtraso > 0)?.bankId : aba;
  const banco = bancos.find(b => idDaAba(b) === procurada) ?? bancos.find(b => b.clientes > 0);
  const escolhida = banco ? idDaAba(banco) : SEM_BANCO;
  return {
    porBanco,
    aba: escolhida,
    banco,
    bancos: bancos.filter(b => b.bankId !== null || b.clientes > 0),
    linhas: linhas.filter(l => idDaAba(l) === escolhida && (filtroDia === null || l.payDay === filtroDia)),
  };
};

/** Puts the customers in the order of their names. Done once, when the card comes: comparing names is slow. */
export const pelosNomes = (hoje: CrediarioDeHoje): CrediarioDeHoje => ({
  ...hoje,
  linhas: [...hoje.linhas].sort((a, b) => compararNomes(a.name, b.name)),
});

/**
 * Takes the customers in the order of their names. Those with the same amount stay in that order, whatever the
 * direction.
 */
export const ordenarLista = (linhas: readonly LinhaDoCrediario[], { col, desc }: Ordem): LinhaDoCrediario[] => {
  if (col === 'NOME') return desc ? [...linhas].reverse() : [...linhas];
  const sentido = desc ? -1 : 1;
  return linhas
    .map(linha => ({ linha, valor: centavos(col === 'VENCIDO' ? linha.overdue : linha.open) }))
    .sort((a, b) => sentido * (a.valor - b.valor))
    .map(({ linha }) => linha);
};
