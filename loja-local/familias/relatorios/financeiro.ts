import type { Loja } from '../../loja.ts';
import type { Pessoa } from '../../pessoas.ts';
import { somar } from '../dia.ts';
import { FORMAS } from '../formas.ts';
import { noPeriodo, type Periodo } from './periodo.ts';

/** The bills that were paid in the period; null when the person may not see the store's finance. */
export const contasPagas = ({ contas }: Loja, { modulos }: Pessoa, periodo: Periodo) => {
  if (!modulos.includes('CONTAS_PAGAR')) return null;
  const pagas = contas.flatMap(({ descricao, credor, centro, baixas }) =>
    baixas
      .filter(b => noPeriodo(b.date, periodo))
      .map(b => ({
        date: b.date,
        descricao,
        credor,
        forma: FORMAS.find(f => f.methodId === b.methodId)?.displayName ?? null,
        mercadoria: centro === 'mercadoria',
        valor: b.principal + b.interest - b.discount,
      })),
  );
  return {
    pagas: pagas.sort((a, b) => a.date.localeCompare(b.date)),
    total: somar(pagas, p => p.valor),
    mercadoria: somar(pagas, p => (p.mercadoria ? p.valor : 0)),
  };
};
export type ContasPagas = NonNullable<ReturnType<typeof contasPagas>>;
