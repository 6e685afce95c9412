/*
 * Draws one store as a button with two layouts: figures in columns when `como.larga`, otherwise
 * two lines with a dot for each register. Both take the amount from `vendidoHoje` and its age from
 * `ateQuando`, and the badges of `selos` sit in the first line of the wide layout and the last of
 * the narrow one. The index `i` picks the store's dot and also the store that a tap opens, so it
 * must be the place in the full list.
 */
import { pontoDaLoja, vendasPorExtenso } from '../../kit/dia-da-loja';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { reaisOu } from '../../kit/visoes';
import { sangriaPedeAviso } from '../../porta/funcoes';
import type { DadosDaLoja } from './estado';
import { abertos, type Como, desde, NADA, offline, viva } from './pecas';

/** One store at a glance. A tap opens it. */
export const cartaoDaLoja = (d: DadosDaLoja, i: number, como: Como): Marcacao => html`
  <button type="button" class="cartao toca uma-loja${como.larga && html` abre`}${!viva(d) && html` calada`}" data-acao="lojas-abrir:${esc(i)}" data-na-hora>
    <span class="linha">${pontoDaLoja(i)}<b class="meio">${esc(d.loja.nome)}</b><small>${situacao(d)}</small>${como.larga && selos(d, como)}</span>
    ${como.larga ? figuras(d, como) : emDuasLinhas(d, como)}
    ${d.resposta.tipo === 'recusa' && html`<span class="recusa">${esc(d.resposta.motivo)}</span>`}
  </button>`;

/**
 * An answer can be `certa` without a panel, when only the requests were read; that still shows
 * dots. Silence and refusal give false here, since a badge and the `recusa` line tell of them.
 */
const situacao = ({ painel, resposta }: DadosDaLoja) => {
  if (resposta.tipo === 'certa' && painel) return html`online`;
  return (resposta.tipo === 'certa' || resposta.tipo === 'nenhuma') && html`…`;
};

/**
 * The loose comparison covers both a missing panel and sales that are null; '0.00' is still shown
 * as an amount.
 */
const vendidoHoje = ({ painel }: DadosDaLoja, { ocultar }: Como) =>
  html`<b class="valor">${painel?.vendasHoje == null ? NADA : reaisOu(painel.vendasHoje, ocultar)}</b>`;

/** A silent store's figures say from when they are. */
const ateQuando = (d: DadosDaLoja, { agora }: Como) => {
  // This is false for a live store, and `desde` may have no time to give; in both cases the word
  // "até" is left out too.
  const quando = !viva(d) && desde(d, agora);
  return quando && html`até ${quando}`;
};

/** Why the owner should look at this store: requests that wait, withdrawals, silence. */
const selos = (d: DadosDaLoja, { agora }: Como) => {
  const n = d.pedidos.length;
  // A silent store gets no withdrawal badge, because its cash figures may be out of date.
  const noLimite = viva(d) && d.painel?.caixas.some(c => sangriaPedeAviso(c, 'VALORES'));
  return html`
    <span class="selos">
      ${d.resposta.tipo === 'calada' && html`<span class="selo cinza">${offline(d, agora)}</span>`}
      ${n > 0 && html`<span class="selo ambar">${n === 1 ? html`1 pedido` : html`${esc(n)} pedidos`}</span>`}
      ${noLimite && html`<span class="selo ambar">sangria</span>`}
    </span>`;
};

// ---- on a phone ----

const emDuasLinhas = (d: DadosDaLoja, como: Como) => {
  // A count of 0 is written, null is not. The separator needs both the count and the age, so
  // neither stands next to a stray dot. When there is an age, it takes the place of the register
  // count.
  const vendas = d.painel?.numeroVendas;
  const ate = ateQuando(d, como);
  return html`
    <span class="linha">${vendidoHoje(d, como)}<small>${vendas != null && vendasPorExtenso(vendas)}${vendas != null && ate && html` · `}${ate}</small></span>
    <span class="linha">${marcas(d)}${!ate && html`<small>${quantosCaixas(d)}</small>`}${selos(d, como)}</span>`;
};

/**
 * A single register is written without its open count; with more, the open ones come first, as in
 * "2 de 3 caixas".
 */
const quantosCaixas = (d: DadosDaLoja) => {
  if (!viva(d) || !d.painel) return NADA;
  const { caixas } = d.painel;
  return caixas.length === 1 ? html`1 caixa` : html`${esc(abertos(caixas))} de ${esc(caixas.length)} caixas`;
};

/**
 * Class names for the dots. `marcas` looks up FECHADO for every register of a store that is not
 * live, whatever state its last panel gave.
 */
const MARCA = { ABERTO: html`aberto`, PENDENCIA: html`ambar`, FECHADO: html`fechado` } as const;

/** One dot for each register, in the colour of its state. */
const marcas = (d: DadosDaLoja) =>
  html`<span class="marcas-dos-caixas" aria-hidden="true">${d.painel?.caixas.map(c => html`<i class="${MARCA[viva(d) ? c.estado : 'FECHADO']}"></i>`)}</span>`;

// ---- on a wide window ----

const figuras = (d: DadosDaLoja, como: Como) => {
  // Each figure is tested for null by itself, as a panel can be there while one of its values is
  // not.
  const { painel } = d;
  const ate = ateQuando(d, como);
  return html`
    <span class="linha figuras-da-loja">
      <span class="meio"><small>Vendas hoje${ate && html` · ${ate}`}</small>${vendidoHoje(d, como)}</span>
      <span class="linha">
        ${figura(html`Nº de vendas`, painel?.numeroVendas == null ? NADA : esc(painel.numeroVendas))}
        ${figura(html`Ticket médio`, painel?.ticketMedio == null ? NADA : reaisOu(painel.ticketMedio, como.ocultar))}
        ${figura(html`Caixas`, caixasEmNumeros(d))}
      </span>
    </span>`;
};

const figura = (rotulo: Marcacao, valor: Marcacao) => html`<span><small>${rotulo}</small><b>${valor}</b></span>`;

/**
 * Follows the rules of `quantosCaixas`, but leaves out the noun, which the label of the figure
 * already gives.
 */
const caixasEmNumeros = (d: DadosDaLoja) => {
  if (!viva(d) || !d.painel) return NADA;
  const { caixas } = d.painel;
  return caixas.length === 1 ? html`1` : html`${esc(abertos(caixas))} de ${esc(caixas.length)}`;
};
