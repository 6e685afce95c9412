/*
 * Flattens bill payments and customer instalments into two lists of the same shape, oldest first,
 * and sums them, so that the reports can add and print both alike.
 */
import type { Loja } from '../../loja.ts';
import type { Pessoa } from '../../pessoas.ts';
import { diaLocal } from '../../tempo.ts';
import { somar } from '../dia.ts';
import { nomeDaForma } from '../formas.ts';
import { noPeriodo, type Periodo } from './periodo.ts';

/**
 * What the store paid and received in the period outside its registers: bills, and instalments of its customers. Null
 * when the person may not see the store's finance.
 */
export const financeiroDe = ({ contas, clientes, recebidos }: Loja, { modulos }: Pessoa, periodo: Periodo) => {
  // Null means no access, while a person with access but no entries gets empty lists and zeros.
  if (!modulos.includes('CONTAS_PAGAR')) return null;
  // The day of payment decides whether an entry counts; 100.00 principal with 2.00 interest and
  // 5.00 discount counts as 97.00.
  const pagas = contas.flatMap(({ descricao, credor, centro, baixas }) =>
    baixas
      .filter(b => noPeriodo(b.date, periodo))
      .map(b => ({
        date: b.date,
        descricao,
        quem: credor,
        forma: nomeDaForma(b.methodId),
        mercadoria: centro === 'mercadoria',
        valor: b.principal + b.interest - b.discount,
      })),
  );
  // toSorted makes a copy, so the store's own list keeps its order.
  const recebidas = recebidos
    .toSorted((a, b) => a.em - b.em)
    .map(({ em, customerId, parcelas, methodId, total }) => ({
      date: diaLocal(new Date(em)),
      descricao: parcelas === 1 ? 'Parcela do crediário' : `${parcelas} parcelas do crediário`,
      quem: clientes.find(c => c.customerId === customerId)?.nome ?? '',
      forma: nomeDaForma(methodId),
      mercadoria: false,
      valor: total,
    }))
    .filter(r => noPeriodo(r.date, periodo));
  // mercadoria is a part of total, so callers subtract it to get the other expenses.
  return {
    pagas: pagas.sort((a, b) => a.date.localeCompare(b.date)),
    total: somar(pagas, p => p.valor),
    mercadoria: somar(pagas, p => (p.mercadoria ? p.valor : 0)),
    recebidas,
    recebido: somar(recebidas, r => r.valor),
  };
};
export type Financeiro = NonNullable<ReturnType<typeof financeiroDe>>;
