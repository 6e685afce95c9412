import '../estilos/dia.css';
import type { EstadoDoCaixa } from '../porta/contrato';
import { esc, html, type Marcacao, VAZIO } from './marcacao';
import { botaoOlho } from './visoes';

// What the Home of one store and that of several are made of, and what tells one store from another.

const PONTO = { ABERTO: html`ponto`, PENDENCIA: html`ponto ambar`, FECHADO: html`ponto cinza` } as const;
export const pontoDoCaixa = (estado: EstadoDoCaixa): Marcacao => html`<i class="${PONTO[estado]}"></i>`;

const CORES = [html`tl-c0`, html`tl-c1`, html`tl-c2`, html`tl-c3`] as const;
/** A store's colour goes by its place in the list: so it is the same wherever the store is shown. */
export const corDaLoja = (i: number): Marcacao => CORES[i % CORES.length] ?? CORES[0];
export const pontoDaLoja = (i: number): Marcacao => html`<i class="cor ${corDaLoja(i)}"></i>`;

export const vendasPorExtenso = (n: number): Marcacao => (n === 1 ? html`1 venda` : html`${esc(n)} vendas`);

/** The day's sales: the figure for which people open the app. */
export const cartaoDeVendas = (
  titulo: Marcacao,
  total: Marcacao,
  abaixo: Marcacao | readonly Marcacao[],
  ocultar: boolean,
): Marcacao => html`
  <section class="vendas-hoje">
    ${botaoOlho(ocultar)}
    <h2>${titulo}</h2>
    <p class="grande">${total}</p>
    ${abaixo}
  </section>`;

export const variacao = (pct: number | null): Marcacao =>
  pct === null
    ? VAZIO
    : html`<p class="${pct < 0 ? html`variacao desce` : html`variacao`}">${pct < 0 ? html`▼` : html`▲`} ${esc(Math.abs(pct))}% sobre o mesmo dia da semana passada</p>`;

export interface PartesDoInicio {
  resumo: Marcacao;
  caixas: Marcacao;
}

export const inicioDuasColunas = (
  atalhos: Marcacao,
  { resumo, caixas }: PartesDoInicio,
  abaixo: Marcacao | false | null = null,
): Marcacao =>
  caixas
    ? html`<div class="metades"><div>${atalhos}${resumo}</div><div>${caixas}${abaixo}</div></div>`
    : html`${atalhos}${resumo}${abaixo}`;
