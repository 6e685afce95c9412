/*
 * Draws the alert settings: the quiet hours, a folding section for each area with its kinds of
 * alert, and the sheets for a limit and for the hours. quemAjusta first settles who is looking and
 * whose settings are shown, and that answer goes down through the sections to decide which mode is
 * read and which buttons work. The catalogue supplies titles and rules, the settings supply
 * current values, and a kind needs both to get a line. Refused changes come in through recusas and
 * appear beside the setting they belong to.
 */
import { segmento } from '../../kit/ficha';
import { emFolha } from '../../kit/folha';
import { linhaDoErro, listaVazia, semLista } from '../../kit/lista';
import { esc, html, type Marcacao, VAZIO, verdade } from '../../kit/marcacao';
import { comVirgula } from '../../kit/quantidade';
import { ajuda, comValores } from '../../kit/visoes';
import {
  APP_ALERT_AREAS,
  APP_ALERT_CATALOG,
  type AreaDosAlertas,
  type EntradaDoAlerta,
  entradaDoAlerta,
  type Limite,
} from './catalogo';
import type { AjusteDoAlerta, AjustesDoSino, EscopoDosAjustes, HorasDoSino } from './contrato';
import { diaDoSilencio } from './dia-visoes';
import type { EstadoDeMeusAlertas, FolhaDoLimite, FolhaDosHorarios } from './estado';
import { svgDoSino } from './icones';
import { chipDoLimite } from './regras';

type Modo = AjusteDoAlerta['mode'];
const ROTULO = { PUSH: html`PUSH`, BELL: html`SINO`, OFF: html`NÃO` };
/**
 * Sets the order of the three buttons on each line, which matches the legend above the sections.
 */
const MODOS: readonly Modo[] = ['PUSH', 'BELL', 'OFF'];

const AJUDA_SILENCIO = html`Ex.: das 22:00 às 07:00 nada toca, só o URGENTE; o resto espera no sino e vai no resumo da manhã`;
const AJUDA_RESUMO = html`Ex.: às 08:00 um push só com tudo o que esperou no sino (contas do dia, produtos vencendo, pedidos de compra)`;

/** Whose settings are on screen. */
interface Quem {
  /**
   * True for the owner in both scopes, also while looking at their own alerts.
   */
  dono: boolean;
  /**
   * TEAM comes with dono true, as quemAjusta builds it; podeEscolher relies on this when it passes
   * over editable for the team.
   */
  escopo: EscopoDosAjustes;
}
/**
 * The equipe switch counts for the owner alone. For any other role the scope stays ME even if
 * equipe is set, so the team's settings are not shown by a leftover switch.
 */
export const quemAjusta = (v: AjustesDoSino, { equipe }: EstadoDeMeusAlertas): Quem => {
  const dono = v.role === 'OWNER';
  return { dono, escopo: dono && equipe ? 'TEAM' : 'ME' };
};

/**
 * The settings carry the person's own hours at their top level, which is why v itself can be
 * returned. The same happens for TEAM when there are no hours for the team.
 */
export const horasDe = (v: AjustesDoSino, escopo: EscopoDosAjustes): HorasDoSino => (escopo === 'TEAM' && v.team) || v;

export const telaMeusAlertas = (m: EstadoDeMeusAlertas, v: AjustesDoSino | null): Marcacao => {
  // Without settings there is nothing to draw, so the error or the wait takes the whole screen.
  // Once they are there, an error is a line above them.
  if (!v) return semLista(m.erro, html`ma-atualizar`);
  // Worked out once and passed on, so that the hours, the sections and the refusals all speak of
  // the same scope. A refusal of the hours is kept under the bare scope, ME or TEAM.
  const quem = quemAjusta(v, m);
  return html`
    ${linhaDoErro(m.erro, html`ma-atualizar`)}
    ${quem.dono && trocaDeEscopo(quem.escopo)}
    ${horarios(horasDe(v, quem.escopo), quem, m.recusas[quem.escopo])}
    <p class="ma-legenda nota"><span><b>PUSH</b> toca no celular</span> <span><b>SINO</b> só na lista</span> <span><b>NÃO</b> desligado</span></p>
    ${APP_ALERT_AREAS.map(({ area, title }) => grupo(area, title, m, v, quem))}
    ${!v.items.length && listaVazia('sino', html`Nenhum alerta para o seu perfil.`)}`;
};

/**
 * The switch between the owner's own alerts and the team's. telaMeusAlertas draws it for the owner
 * alone.
 */
const trocaDeEscopo = (escopo: EscopoDosAjustes) => {
  const botao = (qual: EscopoDosAjustes, rotulo: Marcacao) => segmento(`ma-escopo:${qual}`, rotulo, escopo === qual);
  return html`<div class="segmentos">${botao('ME', html`Os meus`)}${botao('TEAM', html`Alertas da equipe`)}</div>`;
};

/**
 * Everyone sees the hours, but the buttons are disabled for people who are not the owner.
 */
const horarios = (horas: HorasDoSino, { dono }: Quem, recusa: string | undefined) => {
  // Both rows send the same ma-horario action, since the silence and the summary are edited
  // together in one form.
  const linha = (nome: Marcacao, rotulo: Marcacao, dica: Marcacao, valor: Marcacao) => html`
    <div class="com-ajuda" data-de="${nome}"><b>${rotulo}</b>${ajuda(dica)}
      <button type="button" class="ma-hora" data-acao="ma-horario" aria-label="${rotulo}: ${valor}"${!dono && html` disabled`}>${valor}</button></div>`;
  const { quiet, summaryAt } = horas;
  return html`
  <section class="cartao ma-horarios">
    ${diaDoSilencio(horas)}
    ${linha(html`silencio`, html`Silêncio`, AJUDA_SILENCIO, html`${esc(quiet.start)} – ${esc(quiet.end)}`)}
    ${linha(html`resumo`, html`Resumo da manhã`, AJUDA_RESUMO, esc(summaryAt))}
    ${linhaDoErro(recusa ?? null)}
  </section>`;
};

// ---- the kinds, by area ----

const modoDe = (e: EntradaDoAlerta, item: AjusteDoAlerta, escopo: EscopoDosAjustes): Modo =>
  escopo === 'TEAM' ? (item.teamMode ?? e.defaultMode) : item.mode;

const grupo = (
  area: AreaDosAlertas,
  titulo: string,
  m: EstadoDeMeusAlertas,
  v: AjustesDoSino,
  quem: Quem,
): Marcacao => {
  // Pairs each catalogue entry of this area with its setting, in catalogue order. An entry without
  // a setting is left out, and so is one meant for the owner while the team's alerts are shown.
  const tipos = APP_ALERT_CATALOG.flatMap(e => {
    const item = e.area === area && v.items.find(i => i.kind === e.kind);
    return item && !(quem.escopo === 'TEAM' && e.audience === 'OWNER') ? [{ e, item }] : [];
  });
  // An area with no kinds left gives no section at all, rather than a heading that opens onto
  // nothing.
  if (!tipos.length) return VAZIO;
  // Kinds yet to come are in the total but in neither count, and those switched off are in neither
  // as well. Four kinds, one of them SOON, two on PUSH and one on BELL, read "4 · 2 push · 1
  // sino".
  const quantos = (modo: Modo) =>
    tipos.filter(({ e, item }) => e.availability !== 'SOON' && modoDe(e, item, quem.escopo) === modo).length;
  // A closed section leaves its lines out of the markup altogether; the counts in its heading
  // still cover them.
  const aberto = m.abertos.includes(area);
  return html`
  <section class="cartao ma-grupo" data-de="${esc(area)}">
    <h2><button type="button" data-acao="ma-area:${esc(area)}" aria-expanded="${verdade(aberto)}">
      <span class="meio"><b>${esc(titulo)}</b><small>${esc(tipos.length)} · ${esc(quantos('PUSH'))} push · ${esc(quantos('BELL'))} sino</small></span>${svgDoSino('seta')}
    </button></h2>
    ${aberto && html`<ul>${tipos.map(({ e, item }) => linha(e, item, m, v, quem))}</ul>`}
  </section>`;
};

const linha = (e: EntradaDoAlerta, item: AjusteDoAlerta, m: EstadoDeMeusAlertas, v: AjustesDoSino, quem: Quem) => {
  // A refusal kept for this scope, under a key such as TEAM: followed by the kind, comes before
  // one kept under the kind alone. The latter shows in both scopes.
  const recusa = m.recusas[`${quem.escopo}:${e.kind}`] ?? m.recusas[e.kind];
  return html`
  <li class="ma-tipo${e.kind === m.foco && html` foco`}${e.availability === 'SOON' && html` breve`}" data-de="${esc(e.kind)}">
    <div class="com-ajuda"><b>${esc(e.title)}</b>${ajuda(esc(e.help))}</div>
    ${e.availability === 'ACTIVE' ? html`<div class="linha"><span class="meio">${limite(e, item, v)}</span>${escolha(e, item, quem)}</div>` : semEscolha(e, item)}
    ${linhaDoErro(recusa ?? null)}
  </li>`;
};

const limite = (e: EntradaDoAlerta, { threshold }: AjusteDoAlerta, v: AjustesDoSino) => {
  // A null text means that this kind has no limit to show. Otherwise the same text becomes a
  // button or plain small print, depending on podeMudarLimite.
  const texto = chipDoLimite(e, threshold);
  if (texto === null) return null;
  return podeMudarLimite(e, threshold, v)
    ? html`<button type="button" class="ma-limite" data-acao="ma-limite:${esc(e.kind)}" aria-label="Limite: ${esc(texto)}">${comValores(texto)}</button>`
    : html`<small>${comValores(texto)}</small>`;
};

/**
 * Being the owner is not asked here: the settings say through canEditLimits who may change limits.
 * The kind must also be active and have a limit both in the catalogue and in the setting.
 */
export const podeMudarLimite = (e: EntradaDoAlerta, threshold: string | null, v: AjustesDoSino): boolean =>
  v.canEditLimits && e.availability === 'ACTIVE' && e.threshold !== null && threshold !== null;

/** A kind of alert that nobody can set: the line says how it reaches people, or that it is yet to come. */
const semEscolha = (e: Exclude<EntradaDoAlerta, { availability: 'ACTIVE' }>, { threshold }: AjusteDoAlerta) => {
  // A FIXED kind ends here with its own label. What remains is SOON, which is the one that has a
  // soonReason.
  if (e.availability === 'FIXED') return html`<small>${esc(e.fixedLabel)}</small>`;
  // A kind yet to come can already tell its limit, as plain text in front of "em breve".
  const limite = chipDoLimite(e, threshold);
  return html`<div class="com-ajuda"><small>${limite !== null && html`${esc(limite)} · `}em breve</small>${ajuda(html`Ainda não: ${esc(e.soonReason)}`)}</div>`;
};

/**
 * Each of the three buttons is tested by itself, so a person may find some open and others
 * disabled on the same line. The marked one is the mode of the scope on screen.
 */
const escolha = (e: EntradaDoAlerta, item: AjusteDoAlerta, quem: Quem) => {
  const atual = modoDe(e, item, quem.escopo);
  return html`
    <div class="segmentos ma-modos" role="radiogroup" aria-label="${esc(e.title)}">${MODOS.map(
      modo =>
        html`<button type="button" role="radio" data-acao="ma-modo:${esc(e.kind)}:${esc(modo)}" aria-checked="${verdade(modo === atual)}"${!podeEscolher(e, item, modo, quem) && html` disabled`}>${ROTULO[modo]}</button>`,
    )}</div>`;
};

/** People who are not the owner can choose: off, what the owner set for the staff, or what they have now. */
export const podeEscolher = (e: EntradaDoAlerta, item: AjusteDoAlerta, modo: Modo, { dono, escopo }: Quem): boolean => {
  // This binds the owner too: a kind that is not active cannot be set. editable matters for one's
  // own alerts and is passed over for the team's.
  if (e.availability !== 'ACTIVE' || !(escopo === 'TEAM' || item.editable)) return false;
  // If the team has BELL and a person has PUSH, that person may choose all three. After moving to
  // OFF, PUSH is no longer open to them, because it is neither the team's mode nor their own. With
  // no team mode, the catalogue's default stands in.
  return dono || modo === 'OFF' || modo === (item.teamMode ?? e.defaultMode) || modo === item.mode;
};

// ---- sheets ----

const PALAVRA: Readonly<Record<Limite['unit'], Marcacao>> = {
  BRL: html`R$`,
  HOURS: html`horas`,
  MINUTES: html`minutos`,
  COUNT: html`por operador`,
  PERCENT: html`%`,
  DAYS: html`dias`,
};

/**
 * Salvar is a submit button without an action name, so these buttons must stay inside the form:
 * its data-form is what tells which sheet was sent.
 */
const botoes = (erro: string | null) => html`
  ${linhaDoErro(erro)}
  <div class="botoes"><button type="button" class="b claro" data-acao="fechar-folha">Cancelar</button><button type="submit" class="b">Salvar</button></div>`;

export const folhaLimite = ({ kind, valor, erro }: FolhaDoLimite): Marcacao | null => {
  const e = entradaDoAlerta(kind);
  // Covers both a kind that the catalogue does not know and one without a limit; no sheet is drawn
  // for either.
  if (!e?.threshold) return null;
  const { unit, min, max } = e.threshold;
  // Amounts of money use one fixed example; the other units show the default of the kind itself.
  const exemplo = unit === 'BRL' ? '100,00' : comVirgula(e.threshold.default);
  // novalidate keeps the browser from stopping the form with messages of its own, so a wrong value
  // is reported through erro above the buttons. The range in the help text informs and does not
  // enforce.
  return emFolha(
    { rotulo: html`Limite do alerta`, fechar: html`fechar-folha` },
    html`
    <form class="lista" data-form="ma-limite" novalidate>
      <h2>${esc(e.title)}</h2>
      <div class="campo"><label for="ma-valor">Limite (${PALAVRA[unit]})</label>${ajuda(html`Ex.: ${esc(exemplo)} · de ${esc(comVirgula(min))} a ${esc(comVirgula(max))}`)}
        <input id="ma-valor" name="valor" value="${esc(comVirgula(valor))}" inputmode="decimal" data-troca maxlength="12" autocomplete="off" required></div>
      ${botoes(erro)}
    </form>`,
  );
};

export const folhaHorarios = ({ escopo, horas, erro }: FolhaDosHorarios): Marcacao => {
  const { quiet, summaryAt } = horas;
  // One name serves the id, the label's target and the field name of the form, so de, ate and
  // resumo are also the keys under which the times are sent.
  const hora = (nome: Marcacao, rotulo: Marcacao, valor: string, dica?: Marcacao) => html`
    <div class="campo"><label for="ma-${nome}">${rotulo}</label>${dica && ajuda(dica)}<input id="ma-${nome}" name="${nome}" type="time" value="${esc(valor)}" required></div>`;
  // The scope changes the heading alone: the fields are the same for a person and for the team,
  // and show the hours held by the sheet.
  return emFolha(
    { rotulo: html`Horários dos alertas`, fechar: html`fechar-folha` },
    html`
    <form class="lista" data-form="ma-horario" novalidate>
      <h2>${escopo === 'TEAM' ? html`Silêncio da equipe` : html`Silêncio e resumo`}</h2>
      <div class="lado-a-lado">
        ${hora(html`de`, html`Silêncio de`, quiet.start)}
        ${hora(html`ate`, html`até`, quiet.end, html`Ex.: 22:00 até 07:00 — só o URGENTE toca nesse horário`)}
      </div>
      ${hora(html`resumo`, html`Resumo da manhã`, summaryAt, html`Ex.: 08:00 — um push só com o que esperou no sino`)}
      ${botoes(erro)}
    </form>`,
  );
};
