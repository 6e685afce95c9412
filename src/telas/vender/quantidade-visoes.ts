/*
 * Draws the sheet that sets the quantity of one cart line or takes the line out. The
 * presentation's id, which is also the cart's key, goes into the form and the remove button, so
 * that either action names its line. A refused entry comes back as `erro`, shown below the field.
 */
import { emFolha } from '../../kit/folha';
import { linhaDoErro } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { qtd } from '../../kit/orcamento';
import type { LinhaDoOrcamento } from './estado';
import { precoUn } from './textos';

export const folhaQuantidadeVender = ({ item, quantidade }: LinhaDoOrcamento, erro: string | null): Marcacao => {
  const id = esc(item.presentationId);
  return emFolha(
    { rotulo: html`Quantidade`, fechar: html`fechar-folha` },
    html`
    <form class="lista" data-form="vender-qtd" data-de="${id}" data-apresentacao="${id}">
      <h2>Quantidade</h2>
      <p class="nota">${esc(item.description)} · ${esc(precoUn(item))}</p>
      <div class="campo"><label for="qtd">Quantidade (${oQue(item)})</label>
        <input id="qtd" name="qtd" class="valor" value="${esc(qtd(quantidade))}" inputmode="${item.fractional ? html`decimal` : html`numeric`}" maxlength="12" autocomplete="off" enterkeyhint="done"></div>
      ${linhaDoErro(erro)}
      <div class="botoes">
        <button type="button" class="b claro" data-acao="vender-tirar:${id}">Tirar do orçamento</button>
        <button type="submit" class="b">Confirmar</button>
      </div>
    </form>`,
  );
};

/**
 * A fractional item is labelled in kg whatever its unit says. Otherwise "", "un" and " UN " all
 * read "unidades", while "CX" is shown as it is.
 */
const oQue = ({ fractional, unit }: LinhaDoOrcamento['item']): Marcacao => {
  if (fractional) return html`kg, até 3 casas`;
  return /^\s*(un)?\s*$/i.test(unit) ? html`unidades` : esc(unit);
};
