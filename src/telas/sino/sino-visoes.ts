/*
 * Draws the bell's two sheets, the list of alerts and the detail of one alert, as markup built
 * from the arguments alone. `folhaSino` sets up the header and the tabs and leaves the middle to
 * `corpo`, which chooses between waiting, failure and a list; the NEW tab is grouped by priority,
 * the other one by day. Rows of both tabs pass through `item`. No state is kept here: taps leave
 * as `data-acao` names, some with an argument after a colon, and sino.ts handles the `sn-` ones by
 * the same names.
 */
import { segmento } from '../../kit/ficha';
import { emFolha } from '../../kit/folha';
import { emBlocos, linhaDoErro, listaBuscando, listaFalhou, listaVazia } from '../../kit/lista';
import { esc, html, type Marcacao, VAZIO } from '../../kit/marcacao';
import { ajuda, comValores, hhmm, svg } from '../../kit/visoes';
import { SE_FOR_DE_OUTRA } from '../../porta/frases';
import { entradaDoAlerta } from './catalogo';
import type { AbaDoSino, AlertaDoSino, DestinoDoAlerta, ListaDoSino } from './contrato';
import type { FolhaDoSino } from './estado';
import { sinalDoAlerta, svgDoSino } from './icones';
import { diaRotulo, haQuanto } from './regras';

/**
 * The groups are drawn in this order. An alert whose priority is not listed here would count in
 * the tab's number but stand under no heading.
 */
const PRIORIDADES = ['URGENT', 'ATTENTION', 'INFO'] as const;
const NOME_PRIORIDADE = { URGENT: html`Urgente`, ATTENTION: html`Atenção`, INFO: html`Informativo` };
/** The class that gives a priority its colour. */
const TOM = { URGENT: html`ruim`, ATTENTION: html`at`, INFO: html`info` };

/**
 * A resolved alert shows the check mark, whatever its kind and priority. The colours of `TOM` are
 * for those still open.
 */
const sinal = (a: AlertaDoSino) =>
  a.resolvedAt
    ? svg('aprovar', html`class="sn-sinal ok"`)
    : svgDoSino(sinalDoAlerta(a.kind), html`class="sn-sinal ${TOM[a.priority]}"`);

// ---- the bell's sheet ----

/** So many lines of a long list are drawn first: more than any screen shows. */
const PRIMEIRAS = 50;

/**
 * `lista`: the store's last answer for the open tab, null before there is one. `loja`: its name, for people with
 * several.
 */
export const folhaSino = (
  f: FolhaDoSino,
  lista: ListaDoSino | null,
  agora: Date,
  loja: string | null,
  avisamOutras: boolean,
): Marcacao => {
  // Zero on the DONE tab and before the first answer, which leaves out the button. It can be lower
  // than `newCount`, because an alert that was seen may still be in the NEW list.
  const naoVistos = f.aba === 'NEW' && lista ? lista.unseenCount : 0;
  return emFolha(
    { rotulo: html`Alertas`, fechar: html`fechar-folha`, classe: html`alta sn` },
    html`
    <header>
      <h2>Alertas</h2>
      ${naoVistos > 0 && html`<button type="button" class="b texto" data-acao="sn-vistos">Marcar vistos</button>`}
      <button type="button" class="fecha" data-acao="sn-meus" aria-label="Meus alertas" title="Meus alertas">${svgDoSino('ajustes')}</button>
    </header>
    ${loja && html`<p class="nota">${esc(loja)}</p>`}
    <div class="segmentos">
      ${aba(f, 'NEW', html`Novos${lista && html` · ${esc(lista.newCount)}`}`)}
      ${aba(f, 'DONE', html`Vistos e resolvidos`)}
    </div>
    ${corpo(f, lista, agora, avisamOutras)}
    <footer><button type="button" class="b claro largo" data-acao="fechar-folha">Fechar</button></footer>`,
  );
};

const aba = (f: FolhaDoSino, qual: AbaDoSino, rotulo: Marcacao) => segmento(`sn-aba:${qual}`, rotulo, f.aba === qual);

/**
 * Unless one alert is being looked for, a list at hand stays on the screen during a new reading.
 * It also stays after a failure, which then becomes a line above it.
 */
const corpo = (
  { aba, passo, procurado, inteira }: FolhaDoSino,
  lista: ListaDoSino | null,
  agora: Date,
  avisamOutras: boolean,
) => {
  // After a tapped notice the sheet waits for that one alert, and does not show the list meanwhile.
  if (passo.passo === 'lendo' && (!lista || procurado !== null)) return listaBuscando(html`Consultando a loja…`);
  if (passo.passo === 'falhou' && !lista) return listaFalhou(passo.motivo, html`${esc(passo.tentar)}`);
  // `slice` with an undefined end takes everything. The limit holds for each priority in `novos`,
  // but for the whole list in `feitos`: 60 urgent and 10 informative alerts give 50 and 10 rows at
  // first.
  const ate = inteira ? undefined : PRIMEIRAS;
  return html`
    ${passo.passo === 'falhou' && linhaDoErro(passo.motivo, html`${esc(passo.tentar)}`)}
    ${passo.passo === 'sumiu' && html`<p class="atencao" role="status">Este alerta já saiu da lista.${avisamOutras && html` ${esc(SE_FOR_DE_OUTRA)}`}</p>`}
    ${lista && (aba === 'NEW' ? novos(lista.items, agora, ate) : feitos(lista.items.slice(0, ate), agora))}`;
};

const novos = (itens: readonly AlertaDoSino[], agora: Date, ate?: number) =>
  itens.length
    ? html`${PRIORIDADES.map(p =>
        grupo(
          TOM[p],
          NOME_PRIORIDADE[p],
          itens.filter(a => a.priority === p),
          agora,
          ate,
        ),
      )}`
    : listaVazia('aprovar', html`Nenhum alerta novo`);

/**
 * The heading counts the full group and not the rows drawn: 60 urgent alerts say 60 above the
 * first 50. An empty group loses its heading too.
 */
const grupo = (tom: Marcacao, nome: Marcacao, itens: readonly AlertaDoSino[], agora: Date, ate?: number) =>
  itens.length > 0
    ? html`<h3 class="${tom}">${nome} · ${esc(itens.length)}</h3>${emBlocos(itens.slice(0, ate), a => itemNovo(a, agora))}`
    : VAZIO;

/**
 * `novo` means unseen, not "on the NEW tab": `itemNovo` passes `!a.seenAt`, so a seen alert there
 * has no dot. The tests count the label of the dot to know how many rows are unseen.
 */
const item = (a: AlertaDoSino, detalhe: Marcacao, novo = false) =>
  html`<li><button type="button" class="sn-alerta${!novo && html` visto`}" data-acao="sn-abrir:${esc(a.alertId)}">${sinal(a)}<b>${comValores(a.title)}</b><small>${detalhe}</small>${novo && html`<i role="img" aria-label="não visto"></i>`}</button></li>`;

export const itemNovo = (a: AlertaDoSino, agora: Date): Marcacao =>
  item(
    a,
    html`${a.body && html`${comValores(a.body)}&nbsp;· `}<span class="inteiro">${haQuanto(a.createdAt, agora)}${a.pushed && html` <span class="sn-push">PUSH</span>`}</span>`,
    !a.seenAt,
  );

const feitos = (itens: readonly AlertaDoSino[], agora: Date) => {
  if (!itens.length) return listaVazia('aprovar', html`Nada nos últimos 7 dias`);
  const dias: { rotulo: Marcacao; itens: AlertaDoSino[] }[] = [];
  for (const a of itens) {
    // The same order of dates as in `itemFeito`, so that the time in a row belongs to the day
    // above it. Created on Monday, seen on Tuesday and resolved on Wednesday, an alert stands
    // under Wednesday.
    const rotulo = diaRotulo(a.resolvedAt ?? a.seenAt ?? a.createdAt, agora);
    const ultimo = dias.at(-1);
    // Looks at the last group alone, so the items must come sorted by this same date, or one day
    // would get several headings. The `===` also needs `diaRotulo` to give equal values, not fresh
    // objects, for the same day.
    if (ultimo?.rotulo === rotulo) ultimo.itens.push(a);
    else dias.push({ rotulo, itens: [a] });
  }
  return html`${dias.map(d => html`<h3>${d.rotulo}</h3>${emBlocos(d.itens, itemFeito)}`)}`;
};

export const itemFeito = (a: AlertaDoSino): Marcacao => {
  const quando = a.resolvedAt
    ? html`resolvido ${hhmm(a.resolvedAt)}`
    : a.seenAt
      ? html`visto ${hhmm(a.seenAt)}`
      : hhmm(a.createdAt);
  const oQue = a.summarized ? html`resumo da manhã` : comValores(a.body);
  return item(a, html`<span class="inteiro">${quando}</span>${oQue && html` · ${oQue}`}`);
};

// ---- one alert ----

const BOTAO_DESTINO: Readonly<Record<DestinoDoAlerta, Marcacao>> = {
  CASH_FLOW: html`Ver o fluxo de caixa`,
  CASH_SESSION: html`Ver o caixa`,
  APPROVALS: html`Abrir Aprovar`,
  PAYABLES: html`Ver as contas`,
  PROMOTIONS: html`Criar promoção`,
  PURCHASE_REQUESTS: html`Ver os pedidos`,
  LABELS: html`Ver as etiquetas`,
  STOCK_NEGATIVE: html`Ver o estoque`,
  COLLECTIONS: html`Abrir a cobrança`,
};
const botaoDestino = ({ target }: AlertaDoSino): Marcacao | null => target && BOTAO_DESTINO[target];

/** `destino`: the person may open the screen where the alert is handled. */
export const folhaAlertaDetalhe = (a: AlertaDoSino, agora: Date, destino: boolean, loja: string | null): Marcacao => {
  const tipo = entradaDoAlerta(a.kind);
  // The X stands for a limit, so a title such as "Desconto acima de X" is cut to "Desconto", and
  // `limitText` tells the limit below. A kind that the catalogue does not know keeps the alert's
  // own title and gets no help.
  const curto = tipo ? tipo.title.replace(/ acima de X$/, '') : a.title;
  // Falsy if the person may not open the screen or if the alert has no target. The button that
  // leads there is then left out.
  const vai = destino && botaoDestino(a);
  // Closing goes through `sn-voltar`, which leads back to the tab that the alert was opened from
  // instead of closing the bell.
  return emFolha(
    { rotulo: esc(curto), fechar: html`sn-voltar`, classe: html`sn` },
    html`
    <header>${sinal(a)}<h2>${esc(curto)}</h2></header>
    <div class="com-ajuda"><span class="nota">${NOME_PRIORIDADE[a.priority]}${a.limitText && html` · ${comValores(a.limitText)}`}</span>${tipo && ajuda(esc(tipo.help))}</div>
    ${a.title !== curto && html`<p class="oque">${comValores(a.title)}</p>`}
    <dl>${loja && html`<div><dt>Loja</dt><dd>${esc(loja)}</dd></div>`}${linhas(a, agora).map(([rotulo, valor]) => html`<div><dt>${rotulo}</dt><dd>${valor}</dd></div>`)}</dl>
    <div class="botoes">
      <button type="button" class="b${vai && html` claro`}" data-acao="sn-voltar">${a.seenAt || a.resolvedAt ? html`Voltar` : html`Visto`}</button>
      ${vai && html`<button type="button" class="b" data-acao="sn-ir:${esc(a.alertId)}">${vai}</button>`}
    </div>
    <button type="button" class="b texto" data-acao="sn-meus:${esc(a.kind)}">Ajustar este alerta ›</button>`,
  );
};

/**
 * Matched against the whole label as the store sends it: "Valor" is drawn bold, "Valor total"
 * would not be.
 */
const FORTES = ['Valor', 'Diferença'];
const DA_HORA = ['Hora', 'Quando'];

const linhas = (a: AlertaDoSino, agora: Date): (readonly [Marcacao, Marcacao])[] => {
  const fatos = a.facts.map(({ label, value }) => {
    const valor = comValores(value);
    return [esc(label), FORTES.includes(label) ? html`<b>${valor}</b>` : valor] as const;
  });
  // If a fact already tells the time, the line made from `createdAt` is left out, so that the
  // sheet does not give two times for one event.
  const temHora = a.facts.some(f => DA_HORA.includes(f.label));
  return [
    ...fatos,
    ...(temHora ? [] : [[html`Quando`, html`${hhmm(a.createdAt)} · ${haQuanto(a.createdAt, agora)}`] as const]),
    ...(a.resolvedAt ? [[html`Resolvido`, hhmm(a.resolvedAt)] as const] : []),
  ];
};
