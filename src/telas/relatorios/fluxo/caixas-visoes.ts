/*
 * Draws the second model's money split by who took it: a card for each register and cashier, then
 * one for the store's finance, which is there even when no register has anything to show. Every
 * amount passes through helpers that are given `ocultar`, so a new figure must go through them
 * too.
 */
import { listaVazia } from '../../../kit/lista';
import { esc, html } from '../../../kit/marcacao';
import { plural } from '../../../kit/quantidade';
import type { CaixaDireto, FluxoModelo2 } from './contrato';
import { BATEU, difere } from './gaveta';
import { dinheiro, emCentavos, inteiro, naoApurado, siglaApp, simples, somar, type Valor } from './valores';

export const porCaixa = (view: FluxoModelo2, ocultar: boolean) => {
  const { direct } = view;
  const valor = (v: Valor) => inteiro(simples(v, ocultar));
  // The order of the checks counts: a null difference gives a dash before difere is asked, and a
  // drawer that matches says so even when amounts are hidden. With `ocultar`, a mismatch is still
  // told, but without its size.
  const gavetaDo = (c: CaixaDireto) => {
    if (c.drawer.difference === null) return html`—`;
    if (!difere(c)) return BATEU;
    return ocultar ? html`com diferença` : valor(c.drawer.difference);
  };
  return html`
  ${
    direct.stations.length
      ? direct.stations.map(
          c => html`
    <section class="cartao quadro${difere(c) && html` atencao`}">
      <div class="linha">
        <b class="meio">${esc(c.station)} · ${esc(c.operator)}<small>&nbsp;· ${inteiro(plural(c.sessions, html`turno`))}</small></b>
        <b class="fim valor">${dinheiro(c.entries, ocultar)}</b>
      </div>
      <ul class="por-forma">${c.byForm.map(f => html`<li><small>${siglaApp(view, f.formKey)}</small><b>${simples(f.amount, ocultar)}</b></li>`)}</ul>
      <small>a prazo ${valor(somar(c.storeCredit, c.billed))}${emCentavos(c.refunds) !== 0 && html` · devolvido ${valor(c.refunds)}`} · ${inteiro(html`gaveta ${gavetaDo(c)}`)}</small>
    </section>`,
        )
      : listaVazia('PDV', html`Nenhum caixa no período.`)
  }
  <section class="cartao quadro">
    <div class="linha">
      <b class="meio">Loja · Financeiro</b>
      ${
        direct.finance === 'OK'
          ? html`<b class="fim valor saiu">${dinheiro(direct.outflows.bills, ocultar)}</b>`
          : html`<span class="fim nao-apurado">${naoApurado(direct)}</span>`
      }
    </div>
    ${direct.finance === 'OK' && html`<small>${plural(direct.bills?.length ?? 0, html`conta paga`, html`contas pagas`)} · fornecedor ${valor(direct.outflows.merchandise)}</small>`}
  </section>`;
};
