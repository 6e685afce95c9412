/*
 * Draws the sheet for finding a product over the count, from the search state alone. The form name
 * and the actions written here are what ties it to its handlers; `criarBusca` finds the input by
 * that same form name to focus it.
 */
import { achadosDaBusca, type BuscaDeProduto } from '../../kit/busca-de-produto';
import { emFolha } from '../../kit/folha';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import type { ProdutoDaBusca } from './contrato';

const COMO = {
  dica: html`Digite parte do nome (ex.: "arroz 5"), o código do produto ou o EAN.`,
  conselho: html`Tente outra parte do nome.`,
  // Choosing a find sends its `sku` along in the action, escaped because it comes from data.
  escolher: ({ sku }: ProdutoDaBusca) => html`coleta-escolher:${esc(sku)}`,
};

/**
 * The typed term is drawn back into the input in each phase, and the button is disabled only
 * during a search.
 */
export const folhaBuscaColeta = (b: BuscaDeProduto<ProdutoDaBusca>): Marcacao =>
  emFolha(
    { rotulo: html`Procurar produto`, fechar: html`fechar-folha`, classe: html`alta` },
    html`
    <h2>Procurar produto</h2>
    <form class="campo com-botao" data-form="busca-coleta">
      <label for="termo">Nome, código do produto ou EAN</label>
      <input id="termo" name="termo" value="${esc(b.termo)}" enterkeyhint="search" maxlength="120" placeholder="ex.: arroz 5 kg" autocomplete="off">
      <button type="submit" class="b claro"${b.fase === 'buscando' && html` disabled`}>Procurar</button>
    </form>
    ${achadosDaBusca(b, COMO)}
    <button type="button" class="b claro largo" data-acao="fechar-folha">Voltar à contagem</button>`,
  );
