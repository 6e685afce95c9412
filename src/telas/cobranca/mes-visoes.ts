/*
 * Turns the state of the monthly report into markup: the form to choose a month, then an error, a
 * waiting list or the report. `telaMes` picks among these, and `relatorio` adds up the days and
 * hands each one to `dia` and each commission entry to `lancamento`. Amounts arrive as decimal
 * text and are added in cents, then turned back into text for display. The functions keep no state
 * of their own.
 */
import { centavos, deCentavos } from '../../kit/dinheiro';
import { barra } from '../../kit/graficos';
import { linhaDoErro, listaBuscando } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { cartaoNumero } from '../../kit/numeros';
import { comVirgula, plural } from '../../kit/quantidade';
import { ddmm, ddmmDoDia, reais } from '../../kit/visoes';
import type { MesDeCobranca } from './contrato';
import type { MesAberto } from './estado';
import { somar } from './somas';

type DiaDoMes = MesDeCobranca['days'][number];
type Lancamento = MesDeCobranca['entries'][number];

/**
 * Keyed by the contract's status type, so a status added there does not compile until it has a
 * label here.
 */
const SITUACAO: Readonly<Record<DiaDoMes['status'], Marcacao>> = {
  OPEN: html`Aberto`,
  CLOSED: html`Aguardando conferência`,
  SETTLED: html`Conferido`,
};

/**
 * The form is there in each state, so another month can be asked for after an error. An error also
 * hides a report that was read before, so old figures never stand under it.
 */
export const telaMes = ({ mes, lido, erro }: MesAberto): Marcacao => {
  // Waiting is not a flag of its own: it means that neither an answer nor an error is there yet.
  const lendo = !lido && !erro;
  return html`
  <form class="campo com-botao" data-form="cb-mes" novalidate>
    <label for="cb-mes">Mês de referência</label>
    <input id="cb-mes" name="mes" type="month" min="0001-01" max="9999-12" required value="${esc(mes)}">
    <button type="submit" class="b"${lendo && html` disabled`}>Consultar</button>
  </form>
  ${linhaDoErro(erro)}
  ${lendo && listaBuscando(html`Buscando seu relatório mensal…`)}
  ${lido && !erro && relatorio(lido)}`;
};

const recebimentos = (n: number) => plural(n, html`recebimento`);

const relatorio = ({ days, commission, entries }: MesDeCobranca) => {
  const de = (qual: 'total' | 'cash' | 'pix') => deCentavos(somar(days, d => d.totals[qual]));
  const recibos = days.reduce((s, d) => s + d.totals.receipts, 0);
  // Confirmed commission is what was paid plus what is still due: `10.50` and `4.50` become 1050 +
  // 450 cents, shown as `15.00`. The bar below uses this sum as its scale, so its two parts fill
  // it exactly.
  const confirmada = deCentavos(centavos(commission.pending) + centavos(commission.paid));
  // Counts open days as well as closed ones that wait for the check, since neither has led to
  // confirmed commission.
  const porConferir = days.filter(d => d.status !== 'SETTLED').length;
  // The zero covers a month without days, where `Math.max` of nothing would be `-Infinity`. The
  // result is the common scale of the days' bars: beside a best day of `600.00`, a day with
  // `200.00` in cash and `100.00` in Pix gets parts of 20000 and 10000 on a scale of 60000.
  const maior = Math.max(0, ...days.map(d => centavos(d.totals.total)));
  return html`
  <p class="destaque"><small>Recebido no mês</small><b>${reais(de('total'))}</b><small>${recebimentos(recibos)}</small></p>
  <div class="numeros comissoes">
    <p class="cartao numero"><small>Comissão confirmada</small><b>${reais(confirmada)}</b><small>já conferida pela loja</small>
      ${barra({ escala: centavos(confirmada), partes: [{ valor: centavos(commission.paid) }, { valor: centavos(commission.pending), cor: html`ambar` }] })}</p>
    ${cartaoNumero(html`Comissão a receber`, reais(commission.pending))}
    ${cartaoNumero(html`Comissão já paga`, reais(commission.paid))}
  </div>
  <p class="nota">Recebimentos pela data do dia de cobrança. Comissão pelo mês em que a loja conferiu ou estornou. Movimentos ainda guardados no celular aparecem depois do envio à loja.</p>
  <ul class="cartao formas-do-dia">
    <li class="linha"><span class="meio">Dinheiro recebido</span><b class="fim">${reais(de('cash'))}</b></li>
    <li class="linha"><span class="meio">Pix recebido</span><b class="fim">${reais(de('pix'))}</b></li>
  </ul>
  ${porConferir > 0 && html`<p class="atencao">${porConferir === 1 ? html`1 dia ainda depende` : html`${esc(porConferir)} dias ainda dependem`} de fechamento ou conferência. Esses valores ainda não geraram comissão confirmada.</p>`}
  <h2 class="titulo">Seus dias de cobrança</h2>
  ${days.length ? html`<ul class="lista">${days.map(d => dia(d, maior))}</ul>` : html`<p class="nota">Nenhum dia de cobrança neste mês.</p>`}
  <h2 class="titulo">Lançamentos de comissão</h2>
  <p class="nota">Créditos e estornos registrados pela loja, com o percentual de cada recebimento.</p>
  ${entries.length ? html`<ul class="cartao formas-do-dia">${entries.map(lancamento)}</ul>` : html`<p class="nota">Nenhuma comissão apurada neste mês.</p>`}`;
};

/** An amount that is not broken over two lines. */
const inteiro = (valor: string) => html`<span class="inteiro">${reais(valor)}</span>`;

/** One day of the month. Its bar compares it with the best day. */
const dia = ({ date, status, totals, settlement }: DiaDoMes, maior: number) => html`
  <li><details class="cartao dia-do-mes"><summary>
      <span class="linha"><span class="meio"><b>${ddmmDoDia(date)}</b><small>${SITUACAO[status]}</small></span><b class="fim">${reais(totals.total)}</b></span>
      ${barra({ escala: maior, partes: [{ valor: centavos(totals.cash) }, { valor: centavos(totals.pix), cor: html`azul` }] })}
    </summary>
    <p>${recebimentos(totals.receipts)} · Dinheiro ${inteiro(totals.cash)} · Pix ${inteiro(totals.pix)}</p>
    <p>Estornos: ${inteiro(totals.reversed)}${settlement && html` · Comissão na conferência: ${inteiro(settlement.commission)}`}</p>
  </details></li>`;

/**
 * Any kind other than `REVERSAL` reads as commission. Whether it is paid is shown for reversals
 * too, independently of the kind.
 */
const lancamento = (l: Lancamento) => html`
  <li class="linha"><span class="meio"><b>${esc(l.receiptNumber)} · ${inteiro(l.amount)}</b><small>${esc(l.customerName)} · ${ddmm(l.at)}</small></span>
    <small>${l.kind === 'REVERSAL' ? html`Estorno` : html`Comissão`} · ${esc(comVirgula(l.percent))}% sobre ${inteiro(l.base)} · ${l.paid ? html`Paga` : html`A receber`}</small></li>`;
