/*
 * Draws the form that edits a promotion of the store, from the promotion as it was read and the
 * draft of what the person has typed. Draft values win over stored ones, and null or absent draft
 * values show what the store has. Rows for current products come first, then those about to be
 * added. The field names and data-acao values are the link to the controller, so renaming one here
 * breaks the handling there.
 */
import { emBlocos, linhaDoErro } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { ajuda, reaisOuTraco, svg } from '../../kit/visoes';
import { lendoCodigos } from './codigos-lidos';
import { cent } from './contas-promocao';
import type { ItemDaLoja, ProdutoDaPromocao } from './contrato';
import { queEntram } from './edicao';
import type { PassoDaEdicao, RascunhoDaEdicao } from './estado';
import { campoReais } from './linhas';
import { queFaltam } from './produtos-visoes';

/**
 * Both examples follow the directions that mudancasDaEdicao tells apart: an earlier end or a
 * higher price can raise the label question, a later end or a lower price does not.
 */
const DICA_ATE = html`Ex.: estender de 20/11 para 25/11 vale na hora; encurtar uma promoção já anunciada pede o motivo`;
const DICA_POR = html`Ex.: baixar de R$ 14,99 para R$ 13,99 vale na hora; subir o preço de uma promoção já anunciada pede o motivo`;
const DICA_CODIGO = html`Ex.: 000301 (código) ou 2000001000137 (EAN)`;

/**
 * While the edit is being sent, the fields are inert and the submit button is disabled, but
 * Cancelar lies outside the inert block and stays usable. The box about cost appears once the
 * draft has pedeCiencia set.
 */
export const telaEditarLoja = (
  { detalhe, rascunho: r }: PassoDaEdicao,
  erro: string | null,
  enviando: boolean,
): Marcacao => {
  const { promotion: p, items } = detalhe;
  // This must stay the same test as in mudancasDaEdicao, which sends a name or first day only for
  // a scheduled promotion. Otherwise the form would offer a field whose text is dropped without a
  // word.
  const agendada = p.status === 'AGENDADA';
  // A product that somebody else has added meanwhile is already among the items, so it is left out
  // here and does not get two rows.
  const entram = queEntram(detalhe, r);
  // Name and dates fall back with ??, so a field that the person has emptied stays empty on the
  // screen, although mudancasDaEdicao then keeps the stored day. The first day of a promotion that
  // is not scheduled has no field name and is disabled, which keeps it out of the submitted form.
  return html`
  <form data-form="pr-ed" data-de="${esc(p.promotionId)}" autocomplete="off">
    <div class="campos-promo"${enviando && html` inert`}>
      <section class="cartao campos-promo">
        ${agendada && html`<div class="campo"><label for="nome">Nome</label><input id="nome" name="nome" value="${esc(r.nome ?? p.name)}" maxlength="120" autocomplete="off"></div>`}
        <div class="lado-a-lado">
          <div class="campo"><label for="de">De</label><input id="de" type="date"${agendada ? html` name="de" value="${esc(r.de ?? p.startsOn)}"` : html` value="${esc(p.startsOn)}" disabled`}></div>
          <div class="campo"><label for="ate">Até</label>${ajuda(DICA_ATE)}<input id="ate" name="ate" type="date" value="${esc(r.ate ?? p.endsOn)}"></div>
        </div>
      </section>
      <div class="com-ajuda titulo-promo"><h2>Por</h2>${ajuda(DICA_POR)}</div>
      <div class="cartao registros">${emBlocos(items, i => produto(i, r))}${entram.length > 0 && html`<ul class="bloco">${entram.map(entra)}</ul>`}</div>
      ${
        agendada &&
        html`
        <div class="cartao"><div class="campo com-botao">
          <div class="com-ajuda"><label for="codigo">Incluir produto</label>${ajuda(DICA_CODIGO)}</div>
          <input id="codigo" name="codigo" data-leitor="produto" value="${esc(r.codigo)}" maxlength="80" placeholder="código ou EAN" enterkeyhint="done" autocomplete="off" autocapitalize="none" spellcheck="false">
          <button type="button" class="b claro" data-acao="pl-incluir"${lendoCodigos(r) && html` aria-busy="true"`}>Incluir</button>
        </div></div>
        ${queFaltam(r, html`pl`)}`
      }
    </div>
    <div class="ao-alcance">
      ${r.pedeCiencia && html`<label class="ciencia"><input type="checkbox" name="ciencia"${r.ciencia && html` checked`}><span>Ciente: há produto abaixo do custo</span></label>`}
      ${linhaDoErro(erro)}
      <div class="botoes">
        <button type="button" class="b claro" data-acao="pl-editar-nao">Cancelar</button>
        <button type="submit" class="b"${enviando && html` disabled aria-busy="true"`}>${enviando ? html`Salvando…` : html`Salvar`}</button>
      </div>
    </div>
  </form>`;
};

/**
 * A product marked for removal keeps its row, with the price field disabled, and the same pl-tirar
 * action carries both Tirar and Manter.
 */
const produto = ({ productId, description, from, to }: ItemDaLoja, r: RascunhoDaEdicao) => {
  const sai = r.tirar.has(productId);
  const id = esc(productId);
  // What was typed is shown as it stands, even when it is no valid price, so the person can
  // correct it. Without typed text the stored price is turned into cents and formatted for the
  // field; a missing one counts as 0.
  const valor = r.por.get(productId) ?? campoReais(cent(to) ?? 0);
  return html`
  <li class="linha por-produto${sai && html` sai-da-promo`}" data-de="${id}">
    <span class="meio"><b>${esc(description)}</b><small>${sai ? html`sai da promoção` : html`de ${reaisOuTraco(from)}`}</small></span>
    <span class="campo"><input name="por:${id}" value="${esc(valor)}" inputmode="decimal" maxlength="12" data-troca enterkeyhint="next" autocomplete="off" aria-label="Por — ${esc(description)}"${sai && html` disabled`}></span>
    <button type="button" class="fecha" data-acao="pl-tirar:${id}" aria-label="${sai ? html`Manter` : html`Tirar`} ${esc(description)}">${sai ? html`↺` : svg('fechar')}</button>
  </li>`;
};

/**
 * A product to be added has no price field, because its price comes from the promotion's rule; its
 * button takes it out of the draft again.
 */
const entra = ({ productId, description }: ProdutoDaPromocao) => html`
  <li class="linha por-produto" data-de="${esc(productId)}">
    <span class="meio"><b>${esc(description)}</b><small>entra pela regra da promoção</small></span>
    <button type="button" class="fecha" data-acao="pl-desincluir:${esc(productId)}" aria-label="Não incluir ${esc(description)}">${svg('fechar')}</button>
  </li>`;
