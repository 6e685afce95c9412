/*
 * Renders a debt collector's day as HTML and, in a sheet, the form with which a day is closed. The
 * day and the screen's options come in as arguments and nothing is kept here, so the same input
 * gives the same screen. `telaDia` picks one of three views and puts the error line and the
 * warnings above it. Taps leave through `data-acao` and the form through `data-form`, which carry
 * the `dayId` they concern. Amounts travel as strings and become cents only for the bar and the
 * commission.
 */
import { centavos, deCentavos } from '../../kit/dinheiro';
import { emFolha } from '../../kit/folha';
import { barra } from '../../kit/graficos';
import { linhaDoErro, semLista } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { din } from '../../kit/orcamento';
import { comVirgula } from '../../kit/quantidade';
import { ddmmDoDia, reais, svg } from '../../kit/visoes';
import { type Cnpjs, nomeDoCnpj } from './carteira-visoes';
import type { DiaAberto, DiaDeCobranca, ReciboDeCobranca } from './contrato';
import type { EstadoDaCobranca, FolhaPrestar } from './estado';
import { botoes, FORMA } from './ficha-visoes';
import { formaDoRecibo, totaisDoDia } from './somas';

/**
 * Limits the list of receipts only; the totals are worked out from the whole day.
 */
const MAXIMO_DE_RECIBOS = 8;

interface OpcoesDoDia {
  cnpjs: Cnpjs;
  /**
   * `dia` while a day is being opened, `contas:` plus the `dayId` while that day's accounts are.
   * Any value that is set disables the buttons for both.
   */
  abrindo: EstadoDaCobranca['abrindo'];
  /** Why the latest reading did not come. */
  erro: string | null;
  /** Customers may be visited now. */
  naHora: boolean;
  /** A legal entity of the portfolio has no open day. */
  faltaAbrir: boolean;
}

export const telaDia = (dia: DiaDeCobranca | null, o: OpcoesDoDia): Marcacao => {
  if (!dia) return semLista(o.erro, html`cb-dia`, html`Buscando o seu dia…`);
  // The order matters: an earlier day still to be closed hides the open days and the button that
  // opens one, until its accounts are rendered.
  const doDia = dia.pendingClose
    ? diaPorFechar(dia, dia.pendingClose, o)
    : dia.open.length
      ? diaAberto(dia, o)
      : diaFechado(dia, o);
  // With a day at hand, an error does not replace it: the last known day stays on view below the
  // reason.
  return html`${linhaDoErro(o.erro)}${avisos(dia, o)}${doDia}`;
};

const guardados = (n: number) => (n === 1 ? html`1 recebimento guardado` : html`${esc(n)} recebimentos guardados`);

/**
 * `oQueFazer` ends the sentence, so it comes without a full stop. The day screen and the accounts
 * sheet give different advice here.
 */
const naoConfirmado = (r: ReciboDeCobranca, oQueFazer: Marcacao) => html`
  <p class="atencao" role="status">A loja não confirmou o ${esc(FORMA[formaDoRecibo(r)])} de ${esc(r.customer.name)}, <span class="inteiro">${reais(r.total)}</span>. Se o cliente pagou, ${oQueFazer}.</p>`;

/** Whether the payment can be confirmed on the customer's screen: only in the permitted hours, and on its own day. */
const podeConfirmar = ({ dayId }: ReciboDeCobranca, { open, pendingClose }: DiaDeCobranca, { naHora }: OpcoesDoDia) =>
  naHora && !pendingClose && open.some(d => d.dayId === dayId);

/**
 * `completar` counts `refused` over the same `refusal !== undefined` that filters the list here,
 * so the number and the items agree. Payments without an answer get their advice one by one, as
 * each may belong to a different day.
 */
const avisos = (dia: DiaDeCobranca, o: OpcoesDoDia) => html`
  ${
    dia.refused > 0 &&
    html`<div class="erro recusados" role="alert"><p>${guardados(dia.refused)} ${dia.refused === 1 ? html`foi recusado` : html`foram recusados`} pela loja: fale com o gerente antes de prestar contas.</p>
      <ul>${dia.receipts.filter(r => r.refusal !== undefined).map(recusado)}</ul></div>`
  }
  ${dia.semResposta.map(r => naoConfirmado(r, podeConfirmar(r, dia, o) ? html`confirme de novo na ficha dele` : html`avise o gerente junto com as contas`))}
  ${dia.pendingSync > 0 && html`<p class="atencao" role="status">${guardados(dia.pendingSync)} no celular: vão à loja quando a conexão voltar.</p>`}
  ${dia.deOutros.map(nome => html`<p class="atencao" role="status">Há recebimentos de ${esc(nome)} neste celular: só vão à loja quando ${esc(nome)} entrar aqui.</p>`)}`;

/**
 * `||` rather than `??`, so that an empty number also falls back to the form of payment.
 */
const recusado = (r: ReciboDeCobranca) => html`
  <li>${esc(r.number || FORMA[formaDoRecibo(r)])} · ${esc(r.customer.name)} · <span class="inteiro">${reais(r.total)}</span>. ${esc(r.refusal ?? '')}</li>`;

/**
 * Only `null` means no commission; a rate of zero would still be shown as a percentage.
 */
const comissao = ({ commissionPercent: taxa }: DiaDeCobranca) => html`
  <p class="nota">${taxa === null ? html`Sem comissão` : html`Comissão: ${esc(comVirgula(taxa))}% sobre o recebido e conferido`}</p>`;

/**
 * The caller words the cash label, because the same list serves an earlier day, the open day and
 * the accounts sheet.
 */
const porForma = (cash: Marcacao, valor: string, pix: string) => html`
  <ul class="cartao formas-do-dia">
    <li class="linha"><span class="meio">${cash}</span><b class="fim">${reais(valor)}</b></li>
    <li class="linha"><span class="meio">Pix</span><b class="fim">${reais(pix)}</b></li>
  </ul>`;

const deQuem = ({ fiscalEstablishmentId }: DiaAberto, { cnpjs }: OpcoesDoDia) =>
  html` · ${esc(nomeDoCnpj(cnpjs, fiscalEstablishmentId))}`;

/**
 * With two open days, `contas:A` disables both buttons but marks only that of day A as busy.
 */
const botaoPrestar = ({ dayId }: DiaAberto, rotulo: Marcacao, { abrindo }: OpcoesDoDia) => html`
  <button type="button" class="b largo" data-acao="cb-prestar:${esc(dayId)}"${abrindo && html` disabled`}${abrindo === `contas:${dayId}` && html` aria-busy="true"`}>${rotulo}</button>`;

const botaoAbrir = ({ abrindo }: OpcoesDoDia, claro = false) => html`
  <button type="button" class="b largo${claro && html` claro`}" data-acao="cb-abrir"${abrindo && html` disabled`}${abrindo === 'dia' && html` aria-busy="true"`}>${abrindo === 'dia' ? html`Abrindo…` : html`Abrir o dia de cobrança`}</button>`;

/**
 * The totals are those of the earlier day itself, not of today. The establishment is named only if
 * the portfolio has more than one.
 */
const diaPorFechar = (dia: DiaDeCobranca, anterior: DiaAberto, o: OpcoesDoDia) => html`
  ${comissao(dia)}
  <p class="erro" role="alert">O dia de ${ddmmDoDia(anterior.date)} ainda está aberto: preste contas dele antes de abrir o de hoje.</p>
  ${porForma(html`Dinheiro daquele dia`, anterior.totals.cash, anterior.totals.pix)}
  ${botaoPrestar(anterior, html`Prestar contas de ${ddmmDoDia(anterior.date)}${Object.keys(o.cnpjs).length > 1 && deQuem(anterior, o)}`, o)}`;

const diaFechado = (dia: DiaDeCobranca, o: OpcoesDoDia) => html`
  ${comissao(dia)}
  <p class="nota">Dinheiro em mãos: <span class="inteiro">${reais(dia.cashInHands)}</span>${dia.cashLimit !== null && html` de <span class="inteiro">${reais(dia.cashLimit)}</span>`} (até a loja conferir).</p>
  <div class="vazio">${svg('COBRANCA')}<b>Dia de cobrança fechado</b>
    <p>Abra o dia para receber. O dinheiro que você receber fica marcado com você até a loja conferir.</p></div>
  ${botaoAbrir(o)}`;

/** A bar that shows how near the collector's cash is to the limit. */
const enchimento = ({ cashInHands, cashLimit, cashAllowed }: DiaDeCobranca) => {
  // Without a limit there is no scale to draw against, so the bar is left out.
  if (cashLimit === null) return null;
  // Compared as numbers of cents: as strings, "90.00" would come after "1000.00".
  const [valor, escala] = [centavos(cashInHands), centavos(cashLimit)];
  // Red comes first, so a collector barred from taking cash sees it even below the limit. With a
  // limit of 500 reais (50000 cents), amber starts at 40000 and red at 50000.
  const cor = !cashAllowed || valor >= escala ? html`vermelho` : valor >= escala * 0.8 ? html`ambar` : null;
  // `cor` is left out when there is none, instead of being passed as `null`.
  return barra({ escala, partes: [{ valor, ...(cor && { cor }) }] });
};

const diaAberto = (dia: DiaDeCobranca, o: OpcoesDoDia) => {
  const { total, cash, pix, receipts } = totaisDoDia(dia);
  const { commissionPercent: taxa, visits } = dia;
  // `receipts` can hold receipts of days already closed, since the queue keeps what was made since
  // the app was opened. Refused ones are left out because the warnings above already list them.
  const deHoje = dia.receipts.filter(r => dia.open.some(d => d.dayId === r.dayId) && r.refusal === undefined);
  // The list below relies on the order that `completar` gives the receipts: of ten, `slice` keeps
  // the third to the tenth and `reverse` puts the tenth on top.
  return html`
  <section class="destaque linha recebido-hoje">
    <p class="meio"><small>Recebido hoje</small><b>${reais(total)}</b></p>
    <p class="fim"><small>Recebimentos</small><b>${esc(receipts)}</b></p>
  </section>
  <p class="cartao numero em-maos${!dia.cashAllowed && html` cheio`}"><small>Dinheiro em mãos</small><b>${reais(dia.cashInHands)}</b>
    ${enchimento(dia)}
    ${dia.cashLimit !== null && html`<small>de ${reais(dia.cashLimit)}${!dia.cashAllowed && html` · só Pix`}</small>`}</p>
  <p class="cartao numero"><small>Comissão estimada${taxa !== null && html` (${esc(comVirgula(taxa))}%)`}</small><b>${taxa === null ? html`—` : reais(comissaoEstimada(total, taxa))}</b>
    <small>${taxa === null ? html`Sem comissão` : html`sobre o recebido hoje; vale depois de conferido`}</small></p>
  <h2 class="titulo">POR FORMA</h2>
  ${porForma(html`Dinheiro (está com você)`, cash, pix)}
  ${deHoje.length > 0 && html`<h2 class="titulo">RECIBOS</h2><ul class="cartao formas-do-dia">${deHoje.slice(-MAXIMO_DE_RECIBOS).reverse().map(linhaDoRecibo)}</ul>`}
  <p class="nota">${visits.length === 1 ? html`1 visita hoje.` : html`${esc(visits.length)} visitas hoje.`}</p>
  ${o.faltaAbrir && botaoAbrir(o, true)}
  ${dia.open.map(d => botaoPrestar(d, html`Prestar contas do dia${dia.open.length > 1 && deQuem(d, o)}`, o))}`;
};

/**
 * `pending` marks a receipt still to be sent; `reciboDaLoja` clears it once the store has accepted
 * the receipt.
 */
const linhaDoRecibo = (r: ReciboDeCobranca) => html`
  <li class="linha"><span class="meio">${esc(r.number)} · ${esc(r.customer.name)}${r.pending && html` · a enviar`}</span><b class="fim">${esc(din(r.total))}</b></li>`;

/**
 * The commission to expect of a total. It is worked out in whole numbers and rounded down: fractions would lose a cent.
 */
export const comissaoEstimada = (total: string, taxa: string): string => {
  // The rate needs a point as its separator: "2.5" gives "2" and "5", and "3" leaves the fraction
  // empty. With a comma, `BigInt` would throw below.
  const [inteiro = '0', fracao = ''] = taxa.split('.');
  const base = 10n ** BigInt(fracao.length);
  // Joining the digits scales the rate by `base`, which the divisor takes out again along with the
  // percent. For 123.45 at "2.5": 12345 × 25 = 308625, divided by 100 × 10 is 308 cents, or 3.08.
  // The product stays a `BigInt`, so it cannot lose digits before the division.
  return deCentavos(Number((BigInt(centavos(total)) * BigInt(inteiro + fracao)) / (100n * base)));
};

// ---- rendering accounts ----

/**
 * The sheet in which the collector renders accounts. `semResposta`: what the store has not confirmed, of whichever day.
 */
export const folhaPrestar = (
  { dia, erro, enviando }: FolhaPrestar,
  semResposta: readonly ReciboDeCobranca[],
): Marcacao =>
  emFolha(
    { rotulo: html`Prestar contas`, fechar: html`fechar-folha` },
    html`
    <form class="form-da-cobranca" data-form="cb-prestar" data-de="${esc(dia.dayId)}">
      <h2>Prestar contas do dia ${ddmmDoDia(dia.date)}</h2>
      <p class="nota">Encerra o dia. A loja confere o dinheiro na Dervona.</p>
      ${porForma(html`Dinheiro recebido`, dia.totals.cash, dia.totals.pix)}
      ${semResposta.filter(r => r.dayId === dia.dayId).map(r => naoConfirmado(r, html`escreva isso na observação`))}
      <p class="campo"><label for="cb-declarado">Dinheiro que você está entregando</label>
        <input id="cb-declarado" name="declarado" inputmode="decimal" data-troca autocomplete="off" value="${esc(din(dia.totals.cash))}"${enviando && html` readonly`}></p>
      <p class="campo"><label for="cb-nota">Observação (opcional)</label>
        <input id="cb-nota" name="obs" maxlength="300" autocomplete="off"${enviando && html` readonly`}></p>
      ${linhaDoErro(erro)}
      ${botoes(enviando, html`Encerrar o dia`, html`Encerrando…`)}
    </form>`,
  );
