/*
 * Draws the TV's screen for one store: the day's sales, the requests to approve and a card for
 * each register that has room. `telaLoja` picks the store that the moment points to and hands its
 * parts to the card functions, which turn values into markup and keep no state. Where the TV hides
 * values, percentages and counts take the place of money. The number of registers settles how
 * dense the column is, and the cards follow that.
 */
import './loja.css';
import { haQuanto } from '../kit/ha-quanto';
import { esc, html, type Marcacao } from '../kit/marcacao';
import { plural } from '../kit/quantidade';
import { reais } from '../kit/reais';
import { ATENCAO, CERTO, moldura } from '../kit/tracos';
import type { CaixaDaTv, LojaDaTv, PainelDaTv, SangriaDaTv } from './contrato';
import {
  abertos,
  classeCaixa,
  classeValor,
  desce,
  dinheiro,
  hhmm,
  inteiro,
  type Momento,
  maisCaixas,
  nomeCaixa,
  nomeDoCaixa,
  ouTraco,
  pe,
  peloFim,
  porCento,
  semResposta,
  topo,
  trilho,
  variacao,
  vendas,
  vendasDoDia,
} from './pecas';

const NA_SEMANA_PASSADA = html`sobre o mesmo dia da semana passada`;

const cartaoDeVendas = (loja: LojaDaTv, titulo: Marcacao, oculto: boolean): Marcacao => {
  const { variacaoPct: pct, total } = loja;
  // Compared with null because 0 is a real result, sales equal to last week's. On a TV that hides
  // values the variation stands where the amount would, or a dash without a base.
  const variou = pct !== null && variacao(pct);
  return html`
  <section class="hoje">
    <h2>${titulo}</h2>
    ${
      oculto
        ? html`<b class="valor${desce(pct)}">${variou || html`—`}</b><p class="variou${desce(pct)}">${variou ? NA_SEMANA_PASSADA : html`sem base na semana passada`}</p>`
        : html`<b class="${classeValor(total)}">${ouTraco(loja, dinheiro(total))}</b>${variou && html`<p class="variou${desce(pct)}">${variou} ${NA_SEMANA_PASSADA}</p>`}`
    }
  </section>`;
};

const numero = (rotulo: Marcacao, valor: Marcacao) => html`<p class="numero">${rotulo}<b>${valor}</b></p>`;

/** How many registers with requests are named; the others are counted. */
const NOMEADOS = 4;

const cartaoDeAprovar = (loja: LojaDaTv): Marcacao => {
  const { aprovar, aprovarPorCaixa } = loja;
  // Comes before the test for zero: a store that has never answered must show a dash, not the tick
  // that says nothing is pending.
  if (!loja.temDados)
    return html`<section class="aprovar sem-dados"><h2>Aprovar pendente</h2><b class="zero">—</b></section>`;
  if (!aprovar)
    return html`<section class="aprovar nenhum"><h2>Aprovar pendente</h2><b class="zero">${moldura(CERTO)}0</b></section>`;
  return html`
  <section class="aprovar">
    <h2 class="quantos">Aprovar pendente<b>${inteiro(aprovar)}</b></h2>
    <ul>
      ${aprovarPorCaixa.slice(0, NOMEADOS).map(a => html`<li>${nomeCaixa(a.caixa)}<span class="pedidos">${plural(a.pedidos, html`pedido`)}</span></li>`)}
      ${aprovarPorCaixa.length > NOMEADOS && html`<li>${maisCaixas(aprovarPorCaixa.length - NOMEADOS)}</li>`}
    </ul>
  </section>`;
};

/** How close the registers stand, and how many have room. */
export const caixasNaColuna = (quantos: number) => {
  // `mostra` is the most cards drawn, not the number there are. Seven registers get the compact
  // cards with room for nine; twenty get the double column with 18, and a last line counts the
  // other two.
  if (quantos <= 6) return { classe: html`folgada`, mostra: 6, compacta: false };
  if (quantos <= 9) return { classe: html`media`, mostra: 9, compacta: true };
  return { classe: html`dupla`, mostra: 18, compacta: true };
};

const linhaGaveta = ({ nivel, pct, dinheiro, limite }: SangriaDaTv, compacta: boolean): Marcacao => {
  // Holds the limit's text or something falsy. The limit is left out on compact cards, on a drawer
  // already at its limit and where values are hidden.
  const comLimite = !compacta && nivel !== 'LIMITE' && limite;
  // A drawer without an amount shows its percentage: 85% instead of the 3400 reais in it.
  const cheia = dinheiro ? reais(dinheiro) : porCento(pct);
  return html`<span class="gaveta">${trilho(pct)}${cheia}${comLimite && html` / ${reais(comLimite)}`}</span>`;
};

/** `agora` is the cloud's time: by the TV's own clock, which may be wrong, a sale just made could be an hour old. */
const detalhes = (caixa: CaixaDaTv, agora: Date): Marcacao => {
  if (caixa.estado === 'FECHADO') return html`fechado`;
  const { abertoEm, ultimaVenda, sangria } = caixa;
  // A register without a sale has no time to tell and says so instead. When the drawer shares this
  // line, the opening time and the word before the last sale are dropped.
  const quando = ultimaVenda && haQuanto(ultimaVenda, agora);
  return html`${abertoEm && !sangria && html`aberto ${hhmm(abertoEm)} · `}${vendas(caixa.vendas)} · ${quando ? html`${!sangria && html`última `}${quando}` : html`sem venda`}`;
};

const vendido = ({ estado, pctDia, total }: CaixaDaTv): Marcacao => {
  if (estado === 'FECHADO') return html`—`;
  // Tests for undefined, not for null: a share that the cloud could not work out is null, and
  // still has to go through `porCento` instead of being read as money.
  return pctDia === undefined ? dinheiro(total) : html`${porCento(pctDia)} <small>do dia</small>`;
};

const cartaoCaixa = (caixa: CaixaDaTv, agora: Date, compacta: boolean): Marcacao => {
  // The gauge is drawn once: beside the name on a compact card, which has no details, and after
  // the details on a full one.
  const gaveta = caixa.sangria && linhaGaveta(caixa.sangria, compacta);
  return html`
  <li class="caixa ${classeCaixa(caixa)}">
    ${nomeDoCaixa(caixa, compacta && gaveta)}
    <b class="${classeValor(caixa.total)}">${vendido(caixa)}</b>
    ${!compacta && html`<p class="detalhes">${detalhes(caixa, agora)}${gaveta}</p>`}
  </li>`;
};

const colunaDosCaixas = (loja: LojaDaTv, agora: Date): Marcacao => {
  // Counts closed registers too, since they also get a card.
  const { classe, mostra, compacta } = caixasNaColuna(loja.caixas.length);
  return html`
  <section class="caixas">
    <h2 class="caixas-titulo">Caixas ao vivo <span class="caixas-abertos">${ouTraco(loja, html`${abertos(loja)} abertos`)}</span></h2>
    <ul class="cartoes ${classe}">
      ${loja.caixas.slice(0, mostra).map(c => cartaoCaixa(c, agora, compacta))}
      ${loja.caixas.length > mostra && html`<li class="resto">${maisCaixas(loja.caixas.length - mostra)}</li>`}
      ${loja.temDados && !loja.caixas.length && html`<li class="resto">Nenhum caixa aberto</li>`}
    </ul>
  </section>`;
};

export const telaLoja = (painel: PainelDaTv, m: Momento): Marcacao => {
  const { tv } = painel;
  const loja = painel.lojas[m.lojaAtual];
  // The caller has to keep `lojaAtual` inside the list, also when a new panel brings fewer stores;
  // an empty list ends here as well.
  if (!loja) throw new Error(`sem a loja ${m.lojaAtual}`);
  // A silent store stays on the screen with the figures it has, under the `apagada` class, and the
  // alert takes the place of the group's name.
  const calada = loja.situacao === 'SEM_RESPOSTA';
  const abaixo = calada
    ? html`<p class="alerta">${moldura(ATENCAO)}${semResposta(loja)}</p>`
    : html`<p>${esc(tv.grupo)}</p>`;
  return html`
  <main class="painel">
    ${topo(peloFim(loja.nome), abaixo, painel, m)}
    <div class="uma${calada && html` apagada`}">
      <div class="resumo">
        ${cartaoDeVendas(loja, vendasDoDia(m), tv.oculto)}
        <div class="numeros">
          ${numero(html`Nº de vendas`, ouTraco(loja, inteiro(loja.numeroVendas)))}
          ${
            tv.oculto
              ? numero(
                  html`Caixas abertos`,
                  ouTraco(loja, html`${inteiro(loja.caixasAbertos)} <small>de ${inteiro(loja.caixasTotal)}</small>`),
                )
              : numero(html`Ticket médio`, ouTraco(loja, dinheiro(loja.ticketMedio)))
          }
        </div>
        ${cartaoDeAprovar(loja)}
      </div>
      ${colunaDosCaixas(loja, new Date(painel.atualizadoEm))}
    </div>
    ${pe(painel, m)}
  </main>`;
};
