/*
 * Draws the live list of registers: a heading with the counts of all stores, then a section for
 * each store with a line for each register in its panel. A store that is not `viva` keeps the
 * lines of its last panel, but their dots turn to closed, they cannot be tapped and they say how
 * old they are. Everything is worked out from the arguments on each call.
 */
import { pontoDaLoja, pontoDoCaixa, vendasPorExtenso } from '../../kit/dia-da-loja';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { haQuanto, hhmm, reaisOu } from '../../kit/visoes';
import type { CaixaAoVivo } from '../../porta/contrato';
import type { DadosDaLoja } from './estado';
import { abertos, type Como, desde, NADA, viva } from './pecas';

/** The registers of all stores, listed store by store. */
export const caixasDasLojas = (lojas: readonly DadosDaLoja[], como: Como): Marcacao => {
  const todos = lojas.flatMap(d => d.painel?.caixas ?? []);
  // The open count looks only at stores that are `viva`, the total at every panel held. A silent
  // store with two registers thus adds two to the total and none to the open ones.
  const agora = lojas.filter(viva).flatMap(d => d.painel?.caixas ?? []);
  return html`
  <h2 class="titulo">Caixas ao vivo <small>${esc(abertos(agora))} de ${esc(todos.length)} abertos</small></h2>
  ${lojas.map((d, i) => caixasDaLoja(d, i, como))}`;
};

const caixasDaLoja = (d: DadosDaLoja, i: number, como: Como) => {
  const caixas = d.painel?.caixas ?? [];
  return html`
  <section class="cartao caixas-da-loja">
    <h3 class="linha">${pontoDaLoja(i)}<span class="meio">${esc(d.loja.nome)}</span><small>${quantos(d, como)}</small></h3>
    ${caixas.map(c => caixaDaLoja(c, d, como))}
    ${
      // Before a store's first answer nobody knows whether it has registers today.
      d.painel && !caixas.length && html`<p class="nota">Nenhum caixa hoje.</p>`
    }
  </section>`;
};

/**
 * Silence is tested first because a silent store may still hold a panel, whose counts would pass
 * for current ones. Without a panel, a refusal shows `NADA`, and a store still to answer shows
 * dots.
 */
const quantos = (d: DadosDaLoja, { agora }: Como) => {
  if (d.resposta.tipo === 'calada') return html`offline desde ${desde(d, agora) ?? NADA}`;
  if (!d.painel) return d.resposta.tipo === 'recusa' ? NADA : html`…`;
  const { caixas } = d.painel;
  return caixas.length === 1
    ? html`${esc(abertos(caixas))} caixa aberto`
    : html`${esc(abertos(caixas))} de ${esc(caixas.length)} abertos`;
};

/** Only the open store's registers can be opened: the summary of another store's is asked of that store. */
const caixaDaLoja = (c: CaixaAoVivo, d: DadosDaLoja, { agora, ocultar }: Como) => {
  const aoVivo = viva(d);
  // A live store's line tells of the register's last sale, or nothing if there was none; otherwise
  // it tells how old the store's figures are.
  const ultima = aoVivo
    ? c.ultimaVenda && html`última ${haQuanto(c.ultimaVenda, agora)}`
    : html`última informação ${desde(d, agora) ?? NADA}`;
  // The same id names both spans and is repeated in the button's `aria-describedby`; if they
  // differ, the description is lost.
  const id = esc(c.cashSessionId);
  const linha = html`${pontoDoCaixa(aoVivo ? c.estado : 'FECHADO')}
    <span class="meio" id="caixa-${id}"><b>Caixa ${esc(c.numero)}${c.operador && html` · ${esc(c.operador)}`}</b><small>${estadoEscrito(c)}</small></span>
    <span class="fim" id="valores-${id}">${c.total !== null && html`<b>${reaisOu(c.total, ocultar)}</b>`}${ultima && html`<small>${ultima}</small>`}</span>`;
  // A screen reader reads only the label, which says what a tap opens. As the button's description the figures are read
  // too.
  return d.loja.atual && aoVivo
    ? html`<button type="button" class="linha abre" data-acao="caixa:${id}" data-na-hora aria-label="Resumo do caixa ${esc(c.numero)}" aria-describedby="caixa-${id} valores-${id}">${linha}</button>`
    : html`<p class="linha">${linha}</p>`;
};

/**
 * The order decides what wins: a closed register hides any `pendencia`, and a `pendencia` hides
 * the opening time and the sales. Null sales are left out, but a count of 0 is written.
 */
const estadoEscrito = (c: CaixaAoVivo) => {
  if (c.estado === 'FECHADO') return html`fechado`;
  if (c.pendencia) return esc(c.pendencia);
  return html`aberto ${c.abertoEm && hhmm(c.abertoEm)}${c.vendas !== null && html` · ${vendasPorExtenso(c.vendas)}`}`;
};
