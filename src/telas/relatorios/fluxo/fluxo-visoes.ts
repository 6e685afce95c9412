/*
 * Draws the cash flow screen, and is where the two models part: an answer with `direct` goes to
 * the screen of the second model, anything else is drawn here as the ladder. The ladder's screen
 * has the period and register chips, a line that says what the figures are of, the steps with
 * their bars, and a list by register and cashier. It does no sums of its own: the amounts come
 * ready in the answer, and cents are worked out only for bars and comparisons.
 */
import { diaBR } from '../../../kit/dia';
import { ficha } from '../../../kit/ficha';
import { barra } from '../../../kit/graficos';
import { linhaDoErro, semLista } from '../../../kit/lista';
import { esc, html, type Marcacao } from '../../../kit/marcacao';
import { plural } from '../../../kit/quantidade';
import { ajuda, botaoOlho } from '../../../kit/visoes';
import { botaoAtualizar, formDatas, ocupada, PERIODOS, situacao } from '../comum-visoes';
import type { BlocoDoFluxo, EscadaDoFluxo, FluxoDeCaixa } from './contrato';
import { telaFluxoDiretoApp } from './direto-visoes';
import type { EstadoDoFluxo } from './estado';
import { emCentavos, valorOu } from './valores';

const AJUDA_DA_ESCADA = html`A escada do Resumo de Caixa: vendas em dinheiro + a prazo + outras formas = total vendido; entram os recebimentos de crediário e os suprimentos; saem as sangrias e as devoluções em dinheiro. Ex.: hoje, só o Caixa 001.`;

/**
 * A step of the ladder. Without `tipo` it is a plain amount that goes into a later total.
 */
interface Degrau {
  campo: keyof EscadaDoFluxo;
  rotulo: Marcacao;
  /** `sai`: the amount is subtracted. */
  tipo?: 'total' | 'sai';
}
/**
 * The order is what makes the ladder readable: each total stands below the amounts that go into
 * it. `cashTotal` is not a running total, though. In the demo it is cash sales, instalments in
 * cash and supplies, without the credit and other sales that stand above it.
 */
const ESCADA: readonly Degrau[] = [
  { campo: 'cashSales', rotulo: html`Vendas em dinheiro` },
  { campo: 'creditSales', rotulo: html`Vendas a prazo (crediário)` },
  { campo: 'otherSales', rotulo: html`Vendas nas outras formas` },
  { campo: 'salesTotal', rotulo: html`Total vendido`, tipo: 'total' },
  { campo: 'creditReceiptsCash', rotulo: html`Recebimentos de crediário em dinheiro` },
  { campo: 'supplies', rotulo: html`Suprimentos` },
  { campo: 'cashTotal', rotulo: html`Total em dinheiro`, tipo: 'total' },
  { campo: 'creditReceiptsOther', rotulo: html`Recebimentos nas outras formas` },
  { campo: 'total', rotulo: html`Total`, tipo: 'total' },
  { campo: 'withdrawals', rotulo: html`Sangrias`, tipo: 'sai' },
  { campo: 'cashRefunds', rotulo: html`Devoluções em dinheiro`, tipo: 'sai' },
  { campo: 'grandTotal', rotulo: html`Total geral`, tipo: 'total' },
];

/** The store's answer decides which of its two models is drawn. */
export const telaFluxoCaixaApp = (e: EstadoDoFluxo, ocultar = false): Marcacao => {
  const { view, periodo, loading, erro } = e;
  // Setting `direct` again in the copy lets the compiler see that it is not null, as
  // `FluxoModelo2` demands. Until the first answer arrives the model is unknown, and the frame
  // below is drawn.
  if (view?.direct) return telaFluxoDiretoApp(e, { ...view, direct: view.direct }, ocultar);
  return html`
  <div class="lista relatorio"${ocupada(loading)}>
    <div class="fichas">${PERIODOS.map(p => ficha(`fx-periodo:${p.periodo}`, p.rotulo, p.periodo === periodo))}</div>
    ${periodo === 'DATAS' && formDatas(html`fx-datas`, e, e.falta)}
    ${view && view.stations.length > 0 && caixas(view, e.caixas)}
    ${situacao(loading && view !== null, view ? deQue(view, (erro ?? e.falta) !== null) : html`Fluxo de caixa`, html`${botaoOlho(ocultar, true)}${botaoAtualizar(html`fx-atualizar`, loading)}`)}
    ${view ? html`${linhaDoErro(erro)}${escada(view, ocultar)}${blocos(view, ocultar)}` : semLista(erro, html`fx-atualizar`)}
  </div>`;
};

/** "CAIXA  001" reads as "Caixa 001". */
const nomeDoCaixa = (nome: string) => esc(nome.replace(/^caixa\s+/i, 'Caixa '));

const caixas = ({ stations }: FluxoDeCaixa, escolhidos: readonly string[]) => html`
  <div class="fichas" role="group" aria-label="Caixas">
    ${ficha('fx-caixa:ALL', html`Todos os caixas`, !escolhidos.length)}
    ${stations.map(c => ficha(`fx-caixa:${c.stationId}`, nomeDoCaixa(c.name), escolhidos.includes(c.stationId)))}
  </div>`;

/**
 * What the figures are of. Older ones also say how many registers they cover: the person may have chosen others since.
 */
const deQue = ({ from, to, totals, truncated }: FluxoDeCaixa, antigas: boolean) =>
  html`${esc(diaBR(from))}${to !== from && html` a ${esc(diaBR(to))}`}${antigas && html` · ${plural(totals.stations, html`caixa`)}`} · ${plural(totals.sessions, html`turno`)} · ${plural(totals.salesCount, html`venda`)}${truncated && html` · lista cortada: encurte o período`}`;

// ---- the ladder ----

const escada = ({ summary }: FluxoDeCaixa, ocultar: boolean) => {
  const valores = ESCADA.map(({ campo }) => emCentavos(summary?.[campo]));
  // One scale for the whole ladder, so that the bars can be compared with each other. It uses
  // absolute amounts, because a total can be negative. For a day of the demo it is 4082.20, the
  // step `total`.
  const escala = Math.max(...valores.map(Math.abs));
  // Amounts of the type `sai` arrive without a sign, and the minus is put in front here. It is
  // left out while amounts are hidden or when there is none. A null amount also gets no bar, which
  // tells it apart from a zero.
  const degrau = ({ campo, rotulo, tipo }: Degrau) => {
    const valor = summary?.[campo];
    return html`
    <li${tipo === 'total' ? html` class="total"` : tipo && html` class="sai"`}>
      <span>${rotulo}</span><b>${tipo === 'sai' && !ocultar && valor != null && html`-`}${valorOu(valor, ocultar)}</b>
      ${valor != null && barra({ escala, partes: [{ valor: Math.abs(emCentavos(valor)), ...(tipo === 'sai' && { cor: html`laranja` }) }] })}
    </li>`;
  };
  return html`
  <div class="com-ajuda"><h2 class="titulo">Acumulado do período</h2>${ajuda(AJUDA_DA_ESCADA)}</div>
  <ul class="cartao escada">${ESCADA.map(degrau)}</ul>`;
};

// ---- by register and cashier ----

const blocos = ({ blocks }: FluxoDeCaixa, ocultar: boolean) => html`
  <h2 class="titulo">Por caixa e operador · ${esc(blocks.length)}</h2>
  ${
    blocks.length
      ? html`<ul class="cartao registros">${blocks.map(b => bloco(b, ocultar))}</ul>`
      : html`<p class="cartao nota">Nenhum caixa no período.</p>`
  }`;

/**
 * The difference is mentioned only when it is not zero in cents, so a register that balanced stays
 * quiet. Open shifts are likewise named only when there are some.
 */
const bloco = ({ station, operator, sessions, openSessions, difference, total }: BlocoDoFluxo, ocultar: boolean) => {
  const valor = (v: string | null) => html`<span class="inteiro">${valorOu(v, ocultar)}</span>`;
  return html`
  <li class="linha">
    <div class="meio">
      <b>${nomeDoCaixa(station)} · ${esc(operator)}</b>
      <small>${plural(sessions, html`turno`)}${openSessions > 0 && html` (${plural(openSessions, html`aberto`)})`}&nbsp;· sangrias ${valor(total.withdrawals)}&nbsp;· suprimentos ${valor(total.supplies)}${emCentavos(difference) !== 0 && html` · diferença ${valor(difference)}`}</small>
    </div>
    <b class="fim">${valorOu(total.sales, ocultar)}</b>
  </li>`;
};
