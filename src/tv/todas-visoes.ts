/*
 * Builds the markup of the screen that sets the stores side by side. telaTodas works out the title
 * and the short store names once and hands them, with the whole panel, to one card per store. A
 * card is put together from its figures, its approvals strip and its register lines. The number of
 * stores picks both the grid class and how many registers a card lists, so the two have to be read
 * from the same list. Nothing is kept between calls: what is drawn follows from the panel and the
 * moment passed in.
 */
import './todas.css';
import { corNaTv } from '../kit/cor-na-tv';
import { esc, html, type Marcacao, VAZIO } from '../kit/marcacao';
import type { CaixaDaTv, LojaDaTv, PainelDaTv } from './contrato';
import {
  abertos,
  classeCaixa,
  classeValor,
  desce,
  dinheiro,
  inteiro,
  type Momento,
  maisCaixas,
  nomeCaixa,
  nomeDoCaixa,
  nomesDasLojas,
  ouTraco,
  pe,
  porCento,
  semResposta,
  topo,
  trilho,
  variacao,
  vendas,
  vendasDoDia,
} from './pecas';

/** How the stores stand beside one another, and how many registers each has room for. */
export const gradeTodas = (lojas: number) => {
  // Up to three stores, each count has a class of its own: 2 gives lojas-2 with 7 registers a
  // card.
  if (lojas <= 3) return { classe: html`lojas-${esc(lojas)}`, caixas: 7 };
  if (lojas === 4) return { classe: html`lojas-4`, caixas: 3 };
  // From here on counts share a grid: 5 stores use lojas-6 with 3 registers each, 7 use lojas-8
  // with 2.
  return lojas <= 6 ? { classe: html`lojas-6`, caixas: 3 } : { classe: html`lojas-8`, caixas: 2 };
};

const MAIOR_GRADE = 8;

/**
 * With hidden amounts the number of sales takes the place of the total, so the separate line for
 * it is left out and the figure isn't shown twice.
 */
const faixaDoGrupo = ({ tv, grupo }: PainelDaTv, titulo: Marcacao): Marcacao => html`
  <section class="grupo">
    <p class="grupo-numero">${titulo} · todas as lojas<b>${tv.oculto ? vendas(grupo.numeroVendas) : dinheiro(grupo.total)}</b></p>
    ${!tv.oculto && html`<p class="grupo-numero">Nº de vendas<b>${inteiro(grupo.numeroVendas)}</b></p>`}
    <p class="grupo-numero">Caixas abertos<b>${abertos(grupo)}</b></p>
    <p class="grupo-aprovar${!grupo.aprovar && html` nenhum`}"><span>Aprovar<br>pendente</span><b>${inteiro(grupo.aprovar)}</b></p>
  </section>`;

const numeros = (loja: LojaDaTv, titulo: Marcacao, oculto: boolean): Marcacao => {
  // A change of 0 is still drawn, since the test below is against null and not for a falsy value.
  const { variacaoPct: pct } = loja;
  const valor = oculto ? html`${porCento(loja.pctGrupo ?? null)} <small>do grupo</small>` : dinheiro(loja.total);
  return html`
  <div class="loja-numeros">
    <p class="vendeu"><span class="ja-dito">${titulo}</span><b class="${classeValor(loja.total)}">${ouTraco(loja, valor)}</b>${
      pct !== null &&
      html`<span class="mudou${desce(pct)}">${variacao(pct)}<span class="por-extenso"> sobre a semana passada</span></span>`
    }</p>
    <p>Nº de vendas<b>${ouTraco(loja, inteiro(loja.numeroVendas))}</b></p>
    <p class="terceiro">${
      oculto
        ? html`Abertos<b>${ouTraco(loja, abertos(loja))}</b>`
        : html`Ticket médio<b>${ouTraco(loja, dinheiro(loja.ticketMedio))}</b>`
    }</p>
  </div>`;
};

/**
 * Missing data is checked first, because such a store may carry a count of 0 and would otherwise
 * claim that nothing waits for approval.
 */
const faixaDeAprovar = ({ temDados, aprovar, aprovarPorCaixa }: LojaDaTv): Marcacao => {
  if (!temDados) return html`<p class="loja-aprovar sem-dados">Aprovar —</p>`;
  if (!aprovar) return html`<p class="loja-aprovar nenhum">Aprovar 0</p>`;
  // The count follows a register's name only from two orders up: one order gives the bare name,
  // three add (3).
  const caixas = aprovarPorCaixa.map(
    a => html` · ${nomeCaixa(a.caixa)}${a.pedidos > 1 && html` (${inteiro(a.pedidos)})`}`,
  );
  return html`<p class="loja-aprovar">Aprovar <b>${inteiro(aprovar)}</b>${caixas}</p>`;
};

const linhaCaixa = (caixa: CaixaDaTv): Marcacao => {
  const { estado, sangria, pctDia, total } = caixa;
  const fechado = estado === 'FECHADO';
  // The drawer's percentage is written out only where the line shows a share of the day and the
  // level is not OK. The template reads sangria.pct behind this flag alone, which type-checks only
  // while both stay const.
  const cheia = pctDia !== undefined && sangria && sangria.nivel !== 'OK';
  // A share of 0 or null still counts as a share and goes to porCento; only an undefined one
  // brings the amount back.
  return html`
  <li class="caixa linha ${classeCaixa(caixa)}">
    ${nomeDoCaixa(caixa, !fechado && html`<span class="quantas">${vendas(caixa.vendas)}</span>`)}
    ${cheia && html`<span class="cheia">${porCento(sangria.pct)}</span>`}
    ${
      fechado
        ? html`<span class="fim">fechado</span>`
        : html`<b class="valor">${pctDia === undefined ? dinheiro(total) : porCento(pctDia)}</b>`
    }
    ${sangria && trilho(sangria.pct)}
  </li>`;
};

const cartaoLoja = (
  loja: LojaDaTv,
  i: number,
  nome: Marcacao,
  titulo: Marcacao,
  { tv, lojas }: PainelDaTv,
): Marcacao => {
  const cabem = gradeTodas(lojas.length).caixas;
  const calada = loja.situacao === 'SEM_RESPOSTA';
  // Negative when there is room to spare, hence the test for more than 0 below. With 4 stores 3
  // registers fit, so a store with 5 lists 3 and counts 2.
  const sobram = loja.caixas.length - cabem;
  // Silence and missing data are separate conditions: a card can show figures and the notice of no
  // answer together. The line for no open register needs data, for an empty list alone proves
  // nothing.
  return html`
  <section class="loja ${corNaTv(i)}${calada && html` calada`}">
    <h2 class="loja-nome"><i></i>${nome}<small class="abertos">${ouTraco(loja, html`${abertos(loja)} abertos`)}</small></h2>
    ${numeros(loja, titulo, tv.oculto)}
    ${faixaDeAprovar(loja)}
    <ul class="linhas">
      ${loja.caixas.slice(0, cabem).map(linhaCaixa)}
      ${sobram > 0 && html`<li class="resto">${maisCaixas(sobram)}</li>`}
      ${loja.temDados && !loja.caixas.length && html`<li class="resto">Nenhum caixa aberto</li>`}
    </ul>
    ${calada && html`<p class="sem-resposta">${semResposta(loja)}</p>`}
  </section>`;
};

export const telaTodas = (painel: PainelDaTv, m: Momento): Marcacao => {
  const { tv, lojas } = painel;
  const { classe } = gradeTodas(lojas.length);
  // Made from the full list before it is cut, so that index i here and in the cards means the same
  // store.
  const nomes = nomesDasLojas(lojas);
  const titulo = vendasDoDia(m);
  // One cell is given up for the count of the rest: 8 stores are all drawn, 9 become 7 cards and
  // "+2 lojas".
  const mostra = lojas.length > MAIOR_GRADE ? MAIOR_GRADE - 1 : MAIOR_GRADE;
  return html`
  <main class="painel">
    ${topo(esc(tv.grupo || tv.nome), html`<p>Todas as lojas</p>`, painel, m)}
    ${faixaDoGrupo(painel, titulo)}
    <div class="todas ${classe}">
      ${lojas.slice(0, mostra).map((loja, i) => cartaoLoja(loja, i, nomes[i] ?? VAZIO, titulo, painel))}
      ${lojas.length > mostra && html`<p class="resto">+${inteiro(lojas.length - mostra)} lojas</p>`}
    </div>
    ${pe(painel, m)}
  </main>`;
};
