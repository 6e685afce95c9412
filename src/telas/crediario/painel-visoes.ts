/*
 * Builds the markup of the day's panel, of the overdue alert and of the shortcuts into the credit
 * screens, from state that it only reads. Two sources feed it: dia, the day's summary, and hoje,
 * the credit figures. Each card tests its own part of them, so one source can be missing without
 * emptying the rest. telaPainelApp puts sales and tills on top and leaves the other cards to
 * restoDoPainel. The flag ocultar is passed down to the money amounts, while counts stay readable.
 * Taps leave as data-acao names; no handler is attached here.
 */
import { centavos } from '../../kit/dinheiro';
import { barra } from '../../kit/graficos';
import { linhaDoErro, semLista } from '../../kit/lista';
import { esc, html, type Marcacao, VAZIO } from '../../kit/marcacao';
import { botaoOlho, type Icone, reaisOu, svg } from '../../kit/visoes';
import type { CrediarioDeHoje, ResumoDoDia } from './contrato';
import type { EstadoDoCrediario } from './estado';
import { corDoBanco, curto, fraseAlerta } from './pecas';

/** Label, figure and the line that explains it. */
const cartao = (rotulo: Marcacao, valor: Marcacao, detalhe: Marcacao, extra = VAZIO): Marcacao => html`
  <section class="cartao cred-resumo"><h2>${rotulo}</h2><p class="valor">${valor}</p>${extra}<p class="nota">${detalhe}</p></section>`;

export const telaPainelApp = (e: EstadoDoCrediario, ocultar: boolean): Marcacao => {
  const { dia, hoje } = e;
  // Only one error is told: when both reads failed, that of the day's summary wins.
  const erro = e.erroDoDia ?? e.erro;
  // Either source is enough to draw the panel. The waiting text, or the error in its place, takes
  // the whole screen only while both are missing.
  if (!dia && !hoje) return semLista(erro, html`cr-buscar-painel`, html`Buscando o dia da loja…`);
  // An error stands above the cards and does not replace them: what was already read stays in
  // view.
  return html`
    ${linhaDoErro(erro, html`cr-buscar-painel`)}
    <div class="cred-ordem">${botaoOlho(ocultar, true)}</div>
    ${dia && vendasECaixas(dia, ocultar)}
    ${restoDoPainel(e, ocultar)}`;
};

/**
 * The tests are against null, not for truth, so a day with zero sales still gets its card. With
 * net null and count 3 the figure is "3 vendas" and the detail is empty; with both known, the
 * amount is the figure and the count moves below it. With both null there is no sales card.
 */
const vendasECaixas = ({ sales, cash }: ResumoDoDia, ocultar: boolean) => {
  // The defaults turn absent fields into null, so the tests below have one missing value to deal
  // with, also when sales itself is missing.
  const { net = null, count = null } = sales ?? {};
  const vendas = count === null ? VAZIO : html`${esc(count)} ${count === 1 ? html`venda` : html`vendas`}`;
  return html`
  <div class="cred-par">
    ${(net !== null || count !== null) && cartao(html`VENDAS HOJE`, net === null ? vendas : reaisOu(net, ocultar), net === null ? VAZIO : vendas)}
    ${
      cash &&
      cartao(
        html`CAIXAS`,
        html`${esc(cash.openSessions)} ${cash.openSessions === 1 ? html`aberto` : html`abertos`}`,
        html`${cash.expectedCash !== null && html`${reaisOu(cash.expectedCash, ocultar)} `}em caixa`,
      )
    }
  </div>`;
};

/** What the panel shows of accounts and stock; it stands on the Home too. */
export const restoDoPainel = ({ hoje, dia }: EstadoDoCrediario, ocultar: boolean): Marcacao => html`
  ${hoje && aReceber(hoje, dia, ocultar)}
  ${
    dia?.finance &&
    cartao(
      html`CONTAS A PAGAR`,
      reaisOu(dia.finance.payableDueToday, ocultar),
      html`vencem hoje · vencidas ${reaisOu(dia.finance.payableOverdue, ocultar)}`,
    )
  }
  ${
    dia?.stock &&
    cartao(
      html`ESTOQUE`,
      html`${esc(dia.stock.zero)} sem estoque`,
      html`<b${dia.stock.negative > 0 && html` class="cred-vencido"`}>${esc(dia.stock.negative)} negativos</b>`,
    )
  }
  ${alertaDeAtraso(hoje)}`;

const aReceber = ({ totais, porBanco, bancos }: CrediarioDeHoje, dia: ResumoDoDia | null, ocultar: boolean) => {
  // The day's summary has precedence over the credit total. A zero from it counts as an answer;
  // only a missing value falls back to venceHoje.
  const hoje = dia?.finance?.receivableDueToday ?? totais.venceHoje;
  // The open debt is the whole, and overdue and due today are parts of it. With 100,00 open, 30,00
  // overdue and 20,00 due today, half of the scale is left without a part.
  const desenho = barra({
    escala: centavos(totais.emAberto),
    partes: [
      { valor: centavos(totais.vencido), cor: html`vermelho` },
      { valor: centavos(hoje), cor: html`ambar` },
    ],
  });
  // The entry without a bankId and banks with no customers get no chip. When the store does not
  // work by bank the list is empty, and the length test below then leaves out the whole ul.
  const fichas = porBanco
    ? bancos
        .filter(b => b.bankId !== null && b.clientes > 0)
        .map(b => html`<li class="selo ${corDoBanco(b)}">${esc(curto(b))} ${esc(b.clientes)}</li>`)
    : [];
  // Hiding the values drops the bar as well, since its proportions speak of the amounts. The bank
  // chips stay, because they count customers.
  return cartao(
    html`CONTAS A RECEBER`,
    reaisOu(totais.emAberto, ocultar),
    html`<b class="cred-vencido">${reaisOu(totais.vencido, ocultar)} vencidos</b> · <span class="inteiro">${reaisOu(hoje, ocultar)} vencem hoje</span>`,
    html`${!ocultar && desenho}${fichas.length > 0 && html`<ul class="cred-bancos">${fichas}</ul>`}`,
  );
};

/** The alert counts people, not money: it is shown also when the person hides the values. */
const alertaDeAtraso = (hoje: CrediarioDeHoje | null): Marcacao =>
  hoje && hoje.alerta.clientesEmAtraso > 0
    ? html`
  <button type="button" class="atencao atalho cred-alerta" data-acao="cr-lista:ATRASO">${svg('atencao')}
    <span class="meio"><b>${esc(fraseAlerta(hoje.alerta.clientesEmAtraso))}</b><small>toque para ver${hoje.porBanco && html` por banco`}</small></span></button>`
    : VAZIO;

/** Nearly always some customer is late: the alert has its place already while the store is asked. */
const ALERTA_A_CAMINHO = html`
  <p class="atencao atalho cred-alerta">${svg('atencao')}<span class="meio lendo"><b>Conferindo o crediário…</b><small>&nbsp;</small></span></p>`;

const atalho = (acao: Marcacao, icone: Icone, titulo: Marcacao, texto: Marcacao) => html`
  <button type="button" class="cartao toca atalho" data-acao="${acao}">${svg(icone)}<span class="meio"><b>${titulo}</b><small>${texto}</small></span></button>`;

/** Above the lists of customers and of what is owed: the alert, and the ways into these screens. */
export const atalhosDoCrediario = ({ hoje, erro }: EstadoDoCrediario): Marcacao => html`
  ${hoje || erro ? alertaDeAtraso(hoje) : ALERTA_A_CAMINHO}
  <div class="cred-atalhos">
    ${atalho(html`cr-painel`, 'RELATORIOS', html`Painel`, html`vendas, caixas, contas e estoque de hoje`)}
    ${atalho(html`cr-lista:`, 'crediario', html`Crediário`, html`quem está devendo · receber parcela`)}
  </div>`;
