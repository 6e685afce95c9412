import { deCentavos, lerValorApp } from '../../kit/dinheiro';
import { reais } from '../../kit/visoes';
import type { FormaDePagamento } from '../../porta/formas';
import type { ParcelaEmAberto, RecebiveisDoCliente } from '../../porta/recebiveis';
import { type ItemDaBaixa, planoDaBaixaApp, primeiraAberta, valorDaParcela } from './baixa';
import type { EstadoDoCrediario, EstadoDoReceber } from './estado';

/** What follows from the instalments that are marked and the amount that is typed. */
interface Conta {
  /** What each marked instalment gets of the amount; null while there is nothing to settle. */
  itens: ItemDaBaixa[] | null;
  /** The words under the field of the amount. */
  nota: string;
  recusa: boolean;
  botao: string;
  pode: boolean;
}

export const refDaParcela = ({ number, count }: ParcelaEmAberto): string => `${number}/${count}`;

/** The instalments with something left to pay: the store may still list settled ones. */
export const parcelasDe = ({ purchases }: RecebiveisDoCliente): ParcelaEmAberto[] =>
  purchases.flatMap(c => c.installments).filter(i => valorDaParcela(i) > 0);

export const marcadasDe = ({ view, marcadas }: EstadoDoReceber): ParcelaEmAberto[] =>
  view ? parcelasDe(view).filter(i => marcadas.has(i.titleId)) : [];

const NO_BALCAO = ['CASH', 'PIX', 'DEBIT', 'CREDIT'];

export const formasDoBalcao = ({ formas }: EstadoDoCrediario): readonly FormaDePagamento[] =>
  formas.fase === 'pronta' ? formas.dados.filter(f => f.active && NO_BALCAO.includes(f.kind)) : [];

export const formaEscolhida = (e: EstadoDoCrediario, { formaId }: EstadoDoReceber) =>
  formasDoBalcao(e).find(f => (formaId === null ? f.kind === 'CASH' : f.methodId === formaId));

export const contaDoReceber = (e: EstadoDoCrediario, rec: EstadoDoReceber): Conta => {
  const valor = lerValorApp(rec.valor);
  const marcadas = marcadasDe(rec);
  const plano = planoDaBaixaApp(marcadas, valor);
  const aberta = plano.ok ? primeiraAberta(marcadas, plano.itens) : null;
  const { recebendo } = e;
  return {
    itens: plano.ok ? plano.itens : null,
    nota: notaDoValor(valor, plano.ok ? null : plano.motivo, aberta),
    recusa: !plano.ok,
    botao: recebendo
      ? recebendoDe(recebendo.customerId === rec.linha.customerId ? '' : recebendo.name)
      : aReceber(valor, plano.ok, aberta !== null),
    pode: plano.ok && !recebendo && formaEscolhida(e, rec) !== undefined,
  };
};

const notaDoValor = (valor: number | null, motivo: string | null, aberta: ReturnType<typeof primeiraAberta>) => {
  if (valor === null) return '';
  if (motivo) return motivo;
  return aberta
    ? `Baixa parcial: na ${refDaParcela(aberta.parcela)} ficam ${reais(deCentavos(aberta.resta))}`
    : 'Quita as parcelas marcadas.';
};

const recebendoDe = (outro: string) => (outro ? `Recebendo de ${outro.split(' ')[0]}…` : 'Recebendo…');

/** The amount has a non-breaking space, so that it is not broken over two lines. */
const aReceber = (valor: number | null, pode: boolean, parcial: boolean) =>
  pode && valor !== null
    ? `Receber ${reais(deCentavos(valor)).replace(' ', '\u00a0')}${parcial ? ' (parcial)' : ''}`
    : 'Receber';
