/*
 * Builds the markup of the collector's portfolio screen from the screen state and a map of entity
 * names. `telaCarteira` takes the list that `ordenarCarteira` returns, cuts it to the number of
 * cards the state allows and hands it to `cartoes`, which draws each card with its place, amount
 * and tag. Taps leave through `data-acao` codes and the search through `data-form`, so nothing
 * here changes state. The bar that leads to the day's work closes the screen with or without a
 * loaded portfolio.
 */
import { ficha, segmento } from '../../kit/ficha';
import { emBlocos, listaVazia, semLista } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { plural } from '../../kit/quantidade';
import { comValores, ddmmDoDia, reais, svg } from '../../kit/visoes';
import { distancia, distTexto, ordenarCarteira } from './carteira';
import type { CarteiraDeCobranca, DiaDeCobranca, ItemDaCarteira } from './contrato';
import type { EstadoDaCobranca, Filtro, Ordem } from './estado';
import { totaisDoDia } from './somas';

/** The names of the store's legal entities, by their ids. */
export type Cnpjs = Readonly<Record<string, string>>;

const FILTROS: Readonly<Record<Filtro, Marcacao>> = {
  A_VISITAR: html`A visitar`,
  VOLTAR: html`Voltar`,
  RECEBIDO: html`Recebidos`,
  TODOS: html`Todos`,
};
const ORDENS: Readonly<Record<Ordem, Marcacao>> = {
  PERTO: html`Mais perto`,
  ATRASO: html`Mais atrasado`,
  BAIRRO: html`Bairro`,
};

export const diasDeAtraso = (n: number): Marcacao => plural(n, html`dia`);

export const telaCarteira = (e: EstadoDaCobranca, cnpjs: Cnpjs): Marcacao => {
  const { carteira, erroDaCarteira } = e;
  // Without a portfolio the day bar is still drawn, so the collector can reach the day while the
  // list loads or after it failed.
  if (!carteira)
    return html`${semLista(erroDaCarteira, html`cb-carteira`, html`Buscando a sua carteira…`)}${barraDoDia(e.dia)}`;
  const { items, totals } = carteira;
  // `achados` feeds the cards and the result count, while the filter counters and `semCartoes` use
  // the whole of `items`. With 45 found and `e.cartoes` at 20, the first 20 are drawn and the
  // "Mostrar mais" button appears.
  const achados = ordenarCarteira(items, e);
  return html`
    <form class="campo com-botao" data-form="cb-busca" role="search">
      <input type="search" name="q" value="${esc(e.busca)}" placeholder="Buscar cliente, rua ou bairro" aria-label="Buscar na carteira" enterkeyhint="search" autocomplete="off">
      <button type="submit" class="b claro" aria-label="Buscar">${svg('busca')}</button>
    </form>
    <div class="segmentos situacoes" role="group" aria-label="Situação">${escolhas(FILTROS).map(([codigo, nome]) =>
      segmento(
        `cb-filtro:${codigo}`,
        html`<span>${nome}</span> <b>${esc(contar(items, codigo))}</b>`,
        e.filtro === codigo,
      ),
    )}</div>
    <div class="fichas ordens" role="group" aria-label="Ordem">${escolhas(ORDENS).map(([codigo, nome]) => ficha(`cb-ordem:${codigo}`, nome, e.ordem === codigo))}</div>
    <p class="linha vencido"><span class="meio">Vencido na carteira <b>${reais(totals.overdue)}</b></span><small class="fim">${plural(totals.customers, html`cliente`)}</small></p>
    ${e.busca && achados.length > 0 && html`<p class="voz" role="status">${plural(achados.length, html`cliente`)}</p>`}
    ${achados.length ? cartoes(achados.slice(0, e.cartoes), carteira, e, cnpjs) : semCartoes(items.length > 0)}
    ${achados.length > e.cartoes && html`<button type="button" class="b claro largo" data-acao="cb-mais">Mostrar mais</button>`}
    ${barraDoDia(e.dia)}`;
};

/**
 * `Object.entries` widens the codes to plain strings, which is why `contar` accepts a `string` and
 * not a `Filtro`.
 */
const escolhas = <C extends string>(nomes: Readonly<Record<C, Marcacao>>) => Object.entries<Marcacao>(nomes);

const contar = (itens: readonly ItemDaCarteira[], filtro: string) =>
  filtro === 'TODOS' ? itens.length : itens.filter(i => i.situation === filtro).length;

/**
 * `haOutros` tells an empty result from an empty portfolio: true means there are customers, but
 * the current choice shows none.
 */
const semCartoes = (haOutros: boolean) =>
  haOutros
    ? listaVazia('CLIENTES', html`Nenhum cliente neste filtro.`)
    : listaVazia(
        'COBRANCA',
        html`Nenhuma cobrança destinada a você. Quem destina é a Dervona (Financeiro › Cobrança).`,
      );

// ---- the cards ----

const cartoes = (
  itens: readonly ItemDaCarteira[],
  { items, today }: CarteiraDeCobranca,
  { ordem, aqui }: EstadoDaCobranca,
  cnpjs: Cnpjs,
) => {
  // Counted over the whole portfolio, not the cards shown, so the card layout stays the same when
  // a filter leaves only one entity.
  const varios = new Set(items.map(i => i.fiscalEstablishmentId)).size > 1;
  let bairro: string | null | undefined;
  return emBlocos(
    itens,
    i => {
      // Must run before `bairro` is updated. `bairro` starts as undefined, so even a first card
      // whose district is null differs from it and gets the "SEM BAIRRO" heading.
      const outro = ordem === 'BAIRRO' && i.district !== bairro;
      bairro = i.district;
      // Empty parts drop out with their separator: district Centro, street Rua A, number 10 and no
      // known position give "Centro · Rua A, 10".
      const onde = [i.district, ruaENumero(i.address), longe(i, aqui)].filter(Boolean).join(' · ');
      return html`<li>${outro && html`<h2 class="titulo">${esc(i.district?.toLocaleUpperCase('pt-BR') ?? 'SEM BAIRRO')}</h2>`}
        <button type="button" class="cartao toca" data-acao="cb-cliente:${esc(i.customerId)}|${esc(i.fiscalEstablishmentId)}">
          <span class="linha"><b class="meio duas-linhas">${esc(i.name)}</b><b class="fim">${reais(Number(i.overdue) > 0 ? i.overdue : i.open)}</b></span>
          ${varios && html`<small class="duas-linhas">${comValores(onde)}</small>`}
          <span class="linha"><small class="meio duas-linhas${varios && html` empresa`}">${comValores(varios ? nomeDoCnpj(cnpjs, i.fiscalEstablishmentId) : onde)}</small>${chipSituacao(i, today)}</span>
        </button></li>`;
    },
    varios ? html`clientes altas` : html`clientes`,
  );
};

export const ruaENumero = ({ street, number }: { street: string | null; number: string | null }): string =>
  [street, number].filter(Boolean).join(', ');

/**
 * An id without a name in the map is shown as it is.
 */
export const nomeDoCnpj = (cnpjs: Cnpjs, id: string): string => cnpjs[id] ?? id;

const longe = ({ address: { geo } }: ItemDaCarteira, aqui: EstadoDaCobranca['aqui']) => {
  // Tested before `aqui`, so a missing map position is reported even when the collector's own
  // position is unknown.
  if (!geo) return 'sem marcação no mapa';
  return aqui && distTexto(distancia(aqui, geo));
};

const selo = (texto: Marcacao, cor = html`selo`) => html`<span class="${cor}">${texto}</span>`;

/** The tag on a customer's card: of several that apply, the first. */
export const chipSituacao = (i: ItemDaCarteira, hoje: string): Marcacao | null => {
  // The order of these tests is the priority: a blocked customer shows only that, even when also
  // overdue.
  if (i.blocked) return selo(html`Bloqueado`, html`selo vermelho`);
  if (i.situation === 'RECEBIDO') return selo(html`Recebido`);
  // Without a return date this falls through to the due-date tags.
  if (i.situation === 'VOLTAR' && i.returnOn) return selo(html`Voltar ${ddmmDoDia(i.returnOn)}`, html`selo azul`);
  if (Number(i.overdue) > 0) return selo(html`Vencida · ${diasDeAtraso(i.overdueDaysMax)}`, html`selo vermelho`);
  if (i.nextDueDate === hoje) return selo(html`Vence hoje`, html`selo ambar`);
  return i.nextDueDate && selo(html`A vencer ${ddmmDoDia(i.nextDueDate)}`);
};

// ---- the way to the day ----

const barraDoDia = (dia: DiaDeCobranca | null) => html`
  <button type="button" class="barra-do-dia" data-acao="cb-dia"><span>Meu dia · ${oDia(dia)}</span><span aria-hidden="true">›</span></button>`;

/**
 * Zero yields false instead of markup, so the leading dot goes away with the count.
 */
const quantos = (n: number, texto: Marcacao) => n > 0 && html` · <span class="inteiro">${esc(n)} ${texto}</span>`;

const oDia = (dia: DiaDeCobranca | null) => {
  const { pendingSync = 0, refused = 0 } = dia ?? {};
  const resto = html`${quantos(pendingSync, html`a enviar`)}${quantos(refused, refused === 1 ? html`recusado` : html`recusados`)}`;
  // A missing day and one with nothing open are treated alike. With `pendingSync` 2 and `refused`
  // 1 the bar reads "abrir o dia de cobrança · 2 a enviar · 1 recusado", unless an earlier day
  // still has to be closed.
  if (!dia?.open.length)
    return html`${dia?.pendingClose ? html`prestar contas do dia anterior` : html`abrir o dia de cobrança`}${resto}`;
  const { total, receipts } = totaisDoDia(dia);
  return html`<span class="inteiro">${reais(total)}</span> recebidos (${esc(receipts)})${resto}`;
};
