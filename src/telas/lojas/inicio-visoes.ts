import { cartaoDeVendas, corDaLoja, type PartesDoInicio, pontoDaLoja, variacao } from '../../kit/dia-da-loja';
import { deCentavos } from '../../kit/dinheiro';
import { esc, html, type Marcacao, VAZIO } from '../../kit/marcacao';
import { A_CAMINHO } from '../../kit/numeros';
import { quadroDasSangrias } from '../../kit/sangria';
import { comValores, reaisOu, svg } from '../../kit/visoes';
import { caixasDasLojas } from './caixas-visoes';
import { cartaoDaLoja } from './cartao-visoes';
import type { DadosDaLoja } from './estado';
import { grupo, type Parte } from './grupo';
import { type Como, desde, NADA, viva } from './pecas';

/** The Home of all stores. A phone shows the registers as dots on the stores' cards, without a list of their own. */
export const partesTodas = (lojas: readonly DadosDaLoja[], como: Como): PartesDoInicio => ({
  resumo: html`
  ${doGrupo(lojas, como)}
  ${lojas.map((d, i) => cartaoDaLoja(d, i, como))}
  ${aprovacoes(lojas, como)}
  ${quadroSangriaTodas(lojas)}
  ${lojas.map(alertas)}`,
  caixas: como.larga ? caixasDasLojas(lojas, como) : VAZIO,
});

// ---- the group ----

const doGrupo = (lojas: readonly DadosDaLoja[], como: Como) => {
  const { total, variacao: pct, partes } = grupo(lojas, como.agora);
  const cartao = cartaoDeVendas(
    html`Vendas hoje · grupo`,
    total === null ? A_CAMINHO : reaisOu(deCentavos(total), como.ocultar),
    html`${variacao(pct)}${fatias(partes)}<ul class="partes${lojas.length > 3 && html` muitas`}">${lojas.map((d, i) => legenda(d, i, partes, como))}</ul>`,
    como.ocultar,
  );
  // The status line, as for a silent store, must not cover the total: with `data-inteiro` the page makes room for it.
  return html`<div data-inteiro>${cartao}</div>`;
};

const legenda = (d: DadosDaLoja, i: number, partes: readonly Parte[], { agora }: Como) => {
  const parte = partes.find(p => p.i === i);
  // A store that is about to answer keeps its line, so that the others do not move.
  if (!parte && (d.resposta.tipo !== 'nenhuma' || d.loja.online === false)) return VAZIO;
  return html`
    <li>${pontoDaLoja(i)}<span class="pelo-fim"><bdi>${esc(d.loja.nome)}</bdi></span><b>${parte ? html`${esc(Math.round(parte.fracao * 100))}%` : html`…`}</b>${parte && !viva(d) && html`<span class="inteiro"> · até ${desde(d, agora) ?? NADA}</span>`}</li>`;
};

/** The gap between two stores, in percent of the width. */
const VAO = 0.6;

const fatias = (partes: readonly Parte[]) => {
  let x = 0;
  const trechos = partes.map(({ i, dados, fracao }) => {
    const largura = Math.max(0, fracao * 100 - (partes.length > 1 ? VAO : 0));
    const trecho = html`<rect class="${corDaLoja(i)}${!viva(dados) && html` calada`}" x="${esc(x.toFixed(2))}%" width="${esc(largura.toFixed(2))}%" height="6" rx="3"/>`;
    x += fracao * 100;
    return trecho;
  });
  return html`<svg class="fatias" width="100%" height="6" aria-hidden="true">${trechos}</svg>`;
};

// ---- what waits, in words ----

const aprovacoes = (lojas: readonly DadosDaLoja[], { larga }: Como) => {
  const total = lojas.reduce((soma, d) => soma + d.pedidos.length, 0);
  if (!total) return VAZIO;
  const porLoja = lojas.flatMap((d, i) =>
    d.pedidos.length
      ? html`<span>${pontoDaLoja(i)}<span class="${larga ? html`pelo-fim` : html`voz`}"><bdi>${esc(d.loja.nome)}</bdi></span><b>${esc(d.pedidos.length)}</b></span>`
      : [],
  );
  return html`
  <button type="button" class="cartao toca atalho abre esperando" data-acao="aba:aprovar" data-na-hora>${svg('atencao')}
    <b>${total === 1 ? html`1 aprovação` : html`${esc(total)} aprovações`}${larga ? html` esperando você` : html` ·`}</b><span class="por-loja">${porLoja}</span>
  </button>`;
};

/**
 * Registers that need a withdrawal. A tap opens the register's summary, or first its store when that is another one.
 */
export const quadroSangriaTodas = (lojas: readonly DadosDaLoja[], resumido = false): Marcacao =>
  quadroDasSangrias(
    lojas.flatMap((d, i) =>
      (viva(d) ? (d.painel?.caixas ?? []) : []).map(caixa => ({
        caixa,
        loja: d.loja.nome,
        acao: d.loja.atual ? `sangria-caixa:${caixa.cashSessionId}` : `lojas-abrir:${i}`,
      })),
    ),
    'VALORES',
    resumido,
  );

const alertas = (d: DadosDaLoja) => {
  // Requests that wait for approval are counted in the strip above already.
  const outros = viva(d) ? (d.painel?.alertas.filter(a => !/aprova[çc]/i.test(a)) ?? []) : [];
  return outros.length
    ? html`<p class="alertas" role="status">${svg('atencao')}<span>${comValores(`${d.loja.nome}: ${outros.join(' · ')}`)}</span></p>`
    : VAZIO;
};
