/*
 * Draws one month as a grid of day buttons with the chosen period marked, and wraps it either as a
 * sheet or as a standing panel; the wrappers differ in the action that Cancelar sends. It keeps no
 * state: the markup follows from the Calendario and the time passed in, and taps leave as action
 * names such as rp-mes, rp-dia and rp-ver.
 */
import { type Dia, diaDaSemana, diaLocal, diasEntre, fimDoMes, somarDias } from '../../../kit/dia';
import { emFolha, emPainel } from '../../../kit/folha';
import { linhaDoErro } from '../../../kit/lista';
import { esc, html, type Marcacao, verdade } from '../../../kit/marcacao';
import { ddmmDoDia, svg } from '../../../kit/visoes';
import type { Calendario } from './calendario';

const MESES = [
  'Janeiro',
  'Fevereiro',
  'Março',
  'Abril',
  'Maio',
  'Junho',
  'Julho',
  'Agosto',
  'Setembro',
  'Outubro',
  'Novembro',
  'Dezembro',
];

export const folhaCalendarioResumo = (c: Calendario, agora: Date): Marcacao =>
  emFolha({ rotulo: html`Escolher as datas`, fechar: html`fechar-folha` }, calendario(c, agora, html`fechar-folha`));

/** On a wide window the calendar always stands open beside the summary. */
export const painelCalendarioResumo = (c: Calendario, agora: Date): Marcacao =>
  emPainel({ rotulo: html`Escolher as datas` }, calendario(c, agora, html`rp-desfazer`));

const calendario = (c: Calendario, agora: Date, cancelar: Marcacao): Marcacao => {
  const hoje = diaLocal(agora);
  // Days are year-month-day strings, so they compare in date order. The next-month button is
  // disabled once this last day reaches today: with today 2026-10-19, October ends on 2026-10-31
  // and there is no way on.
  const fim = fimDoMes(c.mes);
  // diasEntre leaves one end out, hence the + 1: from 2026-10-01 to 2026-10-31 it gives 30, and
  // the month needs 31 buttons.
  const dias = Array.from({ length: diasEntre(c.mes, fim) + 1 }, (_, i) => somarDias(c.mes, i));
  // A start without an end shows the same day under INÍCIO and FIM, since it means that one day.
  return html`
  <div class="calendario">
    <div class="mes">
      <button type="button" data-acao="rp-mes:-1" aria-label="Mês anterior">${svg('voltar')}</button>
      <h2><span role="status">${esc(MESES[Number(c.mes.slice(5, 7)) - 1] ?? '')} ${esc(c.mes.slice(0, 4))}</span></h2>
      <button type="button" class="proximo" data-acao="rp-mes:1" aria-label="Próximo mês"${fim >= hoje && html` disabled`}>${svg('voltar')}</button>
    </div>
    <div class="dias" data-sem-foco>
      ${['D', 'S', 'T', 'Q', 'Q', 'S', 'S'].map(letra => html`<small aria-hidden="true">${esc(letra)}</small>`)}
      ${Array.from({ length: diaDaSemana(c.mes) }, () => html`<span></span>`)}
      ${dias.map(d => dia(d, c, hoje))}
    </div>
    <p class="escolhidos">
      <span><small>INÍCIO</small><b>${ouTraco(c.ini)}</b></span>
      <span aria-hidden="true">→</span>
      <span><small>FIM</small><b>${ouTraco(c.fim ?? c.ini)}</b></span>
    </p>
    ${linhaDoErro(c.erro)}
    <div class="botoes">
      <button type="button" class="b claro" data-acao="${cancelar}">Cancelar</button>
      <button type="button" class="b" data-acao="rp-ver" data-enter${!c.ini && html` disabled`}>Ver</button>
    </div>
  </div>`;
};

const ouTraco = (d: Dia | null) => (d ? ddmmDoDia(d) : html`—`);

const dia = (d: Dia, { ini, fim }: Calendario, hoje: Dia) => {
  const ponta = d === ini || d === fim;
  // With ini on the 2nd and fim on the 4th, the 2nd gets inicio, the 3rd dentro and the 4th fim.
  // The start is tested first, so a period of one day is inicio with so, not fim.
  const classes = [
    d === ini ? 'inicio' : d === fim ? 'fim' : ini && fim && d > ini && d < fim ? 'dentro' : '',
    d === ini && (!fim || fim === ini) ? 'so' : '',
    d === hoje ? 'hoje' : '',
  ];
  return html`
  <button type="button" class="${esc(classes.filter(Boolean).join(' '))}" data-acao="rp-dia:${esc(d)}" aria-pressed="${verdade(ponta)}"${ponta && html` data-escolhido`}${d === hoje && html` aria-current="date"`}>${esc(Number(d.slice(8)))}</button>`;
};
