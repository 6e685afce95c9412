import type { Dia } from '../../kit/dia';
import { centavos, deCentavos } from '../../kit/dinheiro';
import { reais } from '../../kit/visoes';
import type { ParcelaEmAberto, RecebiveisDoCliente } from '../../porta/recebiveis';
import type { BaixaEmLote } from './contrato';

/** What one instalment gets of a payment; all amounts are cents. */
export interface ItemDaBaixa {
  titleId: string;
  principal: number;
  /** What goes to interest and fine together. */
  encargos: number;
  juros: number;
  multa: number;
  quita: boolean;
  /** The principal that stays open on the instalment. */
  resta: number;
  /** The interest and the fine that stay open on the instalment. */
  restaDeEncargos: number;
}

export type PlanoDaBaixa = { ok: true; itens: ItemDaBaixa[] } | { ok: false; motivo: string };

export const somar = <T>(lista: readonly T[], valor: (item: T) => number) =>
  lista.reduce((s, item) => s + valor(item), 0);

/** What an instalment costs today, with fine and interest. */
export const valorDaParcela = ({ open, fine, interest }: ParcelaEmAberto): number =>
  centavos(open) + centavos(fine) + centavos(interest);

/** An instalment of the customer's. Undefined when the store does not list it, as it may with a settled one. */
const parcelaNa = ({ purchases }: RecebiveisDoCliente, titleId: string) =>
  purchases.flatMap(c => c.installments).find(i => i.titleId === titleId);

/** The principal still owed on an instalment. */
export const abertoNa = (view: RecebiveisDoCliente, titleId: string): number =>
  centavos(parcelaNa(view, titleId)?.open ?? '0');

export const encargosNa = (view: RecebiveisDoCliente, titleId: string): number => {
  const parcela = parcelaNa(view, titleId);
  return parcela ? centavos(parcela.fine) + centavos(parcela.interest) : 0;
};

export const totalDasParcelas = (parcelas: readonly ParcelaEmAberto[]): number => somar(parcelas, valorDaParcela);

export const totalDaBaixa = (itens: readonly Pick<ItemDaBaixa, 'principal' | 'encargos'>[]): number =>
  somar(itens, i => i.principal + i.encargos);

const emOrdem = (parcelas: readonly ParcelaEmAberto[]) =>
  [...parcelas].sort((a, b) => (a.dueDate === b.dueDate ? a.number - b.number : a.dueDate < b.dueDate ? -1 : 1));

/**
 * Spreads an amount over the marked instalments, the oldest first, and in each over interest, fine and
 * principal. The order is this counter's own: the collectors take the fine first.
 */
export const planoDaBaixaApp = (marcadas: readonly ParcelaEmAberto[], valor: number | null): PlanoDaBaixa => {
  if (!marcadas.length) return { ok: false, motivo: 'Marque a parcela que o cliente está pagando.' };
  if (valor === null || !Number.isInteger(valor) || valor <= 0)
    return { ok: false, motivo: 'Informe o valor que o cliente está pagando.' };
  const total = totalDasParcelas(marcadas);
  if (valor > total)
    return { ok: false, motivo: `Passa do total das parcelas marcadas (${reais(deCentavos(total))}).` };

  const itens: ItemDaBaixa[] = [];
  let resto = valor;
  for (const { titleId, open, fine, interest } of emOrdem(marcadas)) {
    if (!resto) break;
    const aberto = centavos(open);
    const juros = Math.min(resto, centavos(interest));
    const multa = Math.min(resto - juros, centavos(fine));
    const encargos = juros + multa;
    const principal = Math.min(resto - encargos, aberto);
    itens.push({
      titleId,
      principal,
      encargos,
      juros,
      multa,
      quita: principal === aberto,
      resta: aberto - principal,
      restaDeEncargos: centavos(interest) + centavos(fine) - encargos,
    });
    resto -= encargos + principal;
  }
  return { ok: true, itens };
};

/** The first marked instalment that the payment doesn't settle, with the principal that stays on it. */
export const primeiraAberta = (marcadas: readonly ParcelaEmAberto[], itens: readonly ItemDaBaixa[]) => {
  for (const parcela of emOrdem(marcadas)) {
    const item = itens.find(i => i.titleId === parcela.titleId);
    if (!item?.quita) return { parcela, resta: item?.resta ?? centavos(parcela.open) };
  }
  return null;
};

export const entradaDaBaixa = (itens: readonly ItemDaBaixa[], date: Dia, methodId: string): BaixaEmLote => ({
  date,
  methodId,
  note: 'Recebido pelo App',
  lines: itens.map(({ titleId, principal, encargos }) => ({
    titleId,
    principal: deCentavos(principal),
    interest: deCentavos(encargos),
    discount: '0.00',
  })),
  tenders: [{ methodId, amount: deCentavos(totalDaBaixa(itens)) }],
});
