/*
 * Draws the screen where a quote is checked before it is saved: its lines, the customer's form,
 * how long the prices hold, and the total with the save button. It turns the draft into markup and
 * changes nothing in it; taps and the submit are named in data attributes for other code to
 * answer. The amounts come from the cart's arithmetic in whole cents and become text at the very
 * end.
 */
import { diaBR } from '../../kit/dia';
import { deCentavos } from '../../kit/dinheiro';
import { emBlocos, linhaDoErro, soDepoisDeLer } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { fraseValidade } from '../../kit/orcamento';
import { ddmmDoDia, reais } from '../../kit/visoes';
import { totalDaLinha, totalDoCarrinho } from './carrinho';
import type { Carrinho, LinhaDoOrcamento, RascunhoDoOrcamento } from './estado';
import { precoUn, qtdUn } from './textos';

export const telaConferir = (v: RascunhoDoOrcamento): Marcacao => {
  const { carrinho, cliente, enviando, validade } = v;
  // `validade` is null while the answer is awaited and 'nao-veio' when none came. In both cases
  // the total stands without a date.
  const ate = validade && validade !== 'nao-veio' ? html` · preço até ${ddmmDoDia(validade.priceValidUntil)}` : null;
  // Nothing can be typed while the quote is being saved: it would not be in it.
  const trava = enviando && html` readonly`;
  // The save button stands outside the form and submits it through its `form` attribute, so that
  // name and the form's id must stay equal. It is disabled for an empty cart as well as during
  // saving.
  return html`
  ${
    carrinho.size
      ? html`<fieldset class="cartao linhas"${enviando && html` disabled`}>${emBlocos([...carrinho.values()], linha)}</fieldset>`
      : html`<p class="nota por-onde">O orçamento está vazio. Volte e busque os produtos.</p>`
  }
  <form id="vender-salvar" class="cartao lista" data-form="vender-salvar" autocomplete="off">
    <div class="campo"><label for="nome">Cliente (opcional)</label>
      <input id="nome" name="nome" value="${esc(cliente.nome)}" maxlength="120" placeholder="Nome" autocapitalize="words" enterkeyhint="next"${trava}></div>
    <div class="campo"><label for="telefone">Telefone (WhatsApp)</label>
      <input id="telefone" name="telefone" type="tel" value="${esc(cliente.telefone)}" maxlength="20" placeholder="(92) 9 0000-0000" enterkeyhint="next"${trava}></div>
    <div class="campo"><label for="obs">Observação (opcional)</label>
      <input id="obs" name="obs" value="${esc(v.obs)}" maxlength="300" placeholder="Ex.: entrega no sábado" enterkeyhint="done"${trava}></div>
  </form>
  ${ateQuando(validade)}
  <div class="ao-alcance"><div class="cartao total-do-orcamento">
    ${linhaDoErro(v.erro)}
    <p class="numero"><small>Total${ate}</small><b data-r="total" data-dito>${esc(totalEscrito(carrinho))}</b></p>
    <button type="submit" form="vender-salvar" class="b"${soDepoisDeLer(v.erro)}${(enviando || !carrinho.size) && html` disabled`}${enviando && html` aria-busy="true"`}>${enviando ? html`Salvando…` : html`Salvar orçamento`}</button>
  </div></div>`;
};

/**
 * Lines are cut to the cent first and added afterwards: 872 and 1078 cents make 1950, and that sum
 * alone is converted.
 */
export const totalEscrito = (carrinho: Carrinho): string => reais(deCentavos(totalDoCarrinho(carrinho)));
export const totalDaLinhaEscrito = (l: LinhaDoOrcamento): string => reais(deCentavos(totalDaLinha(l)));

/**
 * The presentation's id ties the row, its three buttons and the described quantity together, as in
 * `vender-mais:p-cafe-fd10`. The cart is keyed by the same id, so no two rows share one.
 */
const linha = (l: LinhaDoOrcamento) => {
  const id = esc(l.item.presentationId);
  return html`
  <li data-de="${id}">
    <b>${esc(l.item.description.toUpperCase())}</b>
    <div class="linha">
      <span class="meio"><small>${esc(precoUn(l.item))} · </small><b data-r="da-linha">${esc(totalDaLinhaEscrito(l))}</b></span>
      <span class="fim mais-menos"><button type="button" data-acao="vender-menos:${id}" aria-label="Menos um">−</button><button type="button" data-acao="vender-qtd:${id}" aria-label="Digitar a quantidade" aria-describedby="qtd-${id}"><span id="qtd-${id}" data-r="qtd" data-dito>${esc(qtdUn(l))}</span></button><button type="button" data-acao="vender-mais:${id}" aria-label="Mais um">+</button></span>
    </div>
  </li>`;
};

/** The text shown while the store is asked is as tall as its answer, so that nothing moves when that comes. */
const ateQuando = (validade: RascunhoDoOrcamento['validade']) => {
  if (validade === null)
    return html`<p class="validade nota" role="status">Perguntando até quando os preços valem…</p>`;
  if (validade === 'nao-veio')
    return html`<p class="validade nota" role="status">A loja não informou até quando os preços valem. A data sai no orçamento salvo.</p>`;
  // Two dates are told apart here: the prices end with `priceValidUntil`, while the quote itself
  // can be fetched until `validUntil`.
  return html`
    <p class="validade"><b>${esc(fraseValidade(validade))}</b>
      <small>Fica guardado até ${esc(diaBR(validade.validUntil))}: o caixa traz pelo número ou pelo QR.</small></p>`;
};
