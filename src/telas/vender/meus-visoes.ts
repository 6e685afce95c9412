/*
 * Draws the person's list of quotes: a row of filter chips with their counts, then one card for
 * each quote that passes the chosen filter. While the list is being fetched, or when that failed,
 * a notice takes the place of both. It keeps no state: everything comes from the screen's data,
 * and a tap is named in `data-acao` for a handler elsewhere.
 */
import { ficha } from '../../kit/ficha';
import { linhaDoErro, listaBuscando, listaFalhou, listaVazia } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { ddmmDoDia, reais } from '../../kit/visoes';
import type { Orcamento } from '../../porta/orcamento';
import { FILTROS, type FiltroDosOrcamentos, type TelaDosMeus } from './estado';
import { doFiltro, seloDoEstado } from './situacao';
import { quantosItens } from './textos';

/**
 * The first form labels the chip, as in "Vencidos 3"; the second completes the sentence for an
 * empty filter, as in "Nenhum orçamento vencido agora."
 */
const NOME_FILTRO: Readonly<Record<FiltroDosOrcamentos, readonly [varios: Marcacao, um: Marcacao]>> = {
  VALIDOS: [html`Válidos`, html`válido`],
  VENCIDOS: [html`Vencidos`, html`vencido`],
  FINALIZADOS: [html`Finalizados`, html`finalizado`],
  CANCELADOS: [html`Cancelados`, html`cancelado`],
};

export const telaMeus = ({ lista, filtro, abrindo }: TelaDosMeus): Marcacao => {
  if (lista.fase === 'buscando') return listaBuscando(html`Buscando os seus orçamentos…`);
  if (lista.fase === 'falhou') return listaFalhou(lista.motivo, html`vender-meus`);
  // Each chip counts over the whole list, not over the cards now shown, so the counts stay the
  // same when the filter changes.
  const botao = (f: FiltroDosOrcamentos) =>
    ficha(`orc-filtro:${f}`, html`${NOME_FILTRO[f][0]} ${esc(doFiltro(lista.dados, f).length)}`, f === filtro);
  const daqui = doFiltro(lista.dados, filtro);
  return html`
    ${linhaDoErro(lista.falha, html`vender-meus`)}
    <div class="fichas">${FILTROS.map(botao)}</div>
    ${
      daqui.length
        ? daqui.map(q => orcamento(q, abrindo))
        : listaVazia('nota', html`Nenhum orçamento ${NOME_FILTRO[filtro][1]} agora.`)
    }`;
};

const orcamento = (q: Orcamento, abrindo: string | null) => html`
  <button type="button" class="cartao toca" data-acao="orc-abrir:${esc(q.quoteId)}"${abrindo === q.quoteId && html` aria-busy="true"`}>
    <span class="linha"><span class="meio"><b>${esc(q.number)} · ${esc(q.customer?.name ?? 'sem cliente')}</b><small>${detalhe(q)}</small></span>${seloDoEstado(q)}</span>
  </button>`;

const detalhe = (q: Orcamento): Marcacao => {
  const total = html`<span class="inteiro">${reais(q.totals.total)}</span>`;
  const base = html`${esc(quantosItens(q.totals.itemCount))} · ${total}`;
  // Falsy without a sale or a station name. "virou venda" then drops the place, while "no … agora"
  // needs a word there and falls back to "caixa".
  const caixa = q.sale?.station && esc(q.sale.station);
  switch (q.state) {
    case 'VALID':
      return html`${base} · <span class="inteiro">preço até ${ddmmDoDia(q.priceValidUntil)}</span>`;
    // The price date has passed, so the card shows the later limit: until when the quote itself is
    // kept.
    case 'PRICE_EXPIRED':
      return html`${base} · <span class="inteiro">guardado até ${ddmmDoDia(q.validUntil)}</span>`;
    case 'EXPIRED':
      return html`${base} · <span class="inteiro">venceu ${ddmmDoDia(q.validUntil)}</span>`;
    case 'CONVERTED':
      return html`virou venda${caixa && html` no ${caixa}`} · ${total}`;
    case 'IN_SALE':
      return html`no ${caixa || html`caixa`} agora · ${total}`;
    case 'CANCELLED':
      return html`cancelado${q.cancellation?.reason && html` · ${esc(q.cancellation.reason)}`}`;
    // Without a known state there is no date or outcome to tell, only the item count and the
    // total.
    case null:
      return base;
  }
};
