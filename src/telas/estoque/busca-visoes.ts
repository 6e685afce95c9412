import { emFolha } from '../../kit/folha';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { reais } from '../../kit/visoes';
import type { ProdutoDaBusca } from './contrato';
import type { BuscaDaColeta } from './estado';

const achado = (p: ProdutoDaBusca) => html`
  <button type="button" class="cartao toca" data-acao="coleta-escolher:${esc(p.sku)}">
    <span class="linha"><span class="meio"><b>${esc(p.descricao)}</b><small>Cód. ${esc(p.sku)}${p.codigo && html` · ${esc(p.codigo)}`}</small></span><b class="fim">${p.preco === null ? html`sem preço` : reais(p.preco)}</b></span>
  </button>`;

const resultado = (b: BuscaDaColeta): Marcacao => {
  switch (b.fase) {
    case 'digitar':
      return html`<p class="nota">Digite parte do nome (ex.: "arroz 5"), o código do produto ou o EAN.</p>`;
    case 'buscando':
      return html`<p class="nota" role="status">Procurando…</p>`;
    case 'falhou':
      return html`<p class="erro" role="alert">${esc(b.motivo)}</p>`;
    case 'pronta':
      return b.itens.length
        ? html`<div class="lista">${b.itens.map(achado)}</div>`
        : html`<p class="nota" role="status">Nada encontrado para “${esc(b.termo)}”. Tente outra parte do nome.</p>`;
  }
};

export const folhaBuscaColeta = (b: BuscaDaColeta): Marcacao =>
  emFolha(
    { rotulo: html`Procurar produto`, fechar: html`fechar-folha`, classe: html`alta` },
    html`
    <h2>Procurar produto</h2>
    <form class="campo com-botao" data-form="busca-coleta">
      <label for="termo">Nome, código do produto ou EAN</label>
      <input id="termo" name="termo" value="${esc(b.termo)}" enterkeyhint="search" maxlength="120" placeholder="ex.: arroz 5 kg" autocomplete="off">
      <button type="submit" class="b"${b.fase === 'buscando' && html` disabled`}>Procurar</button>
    </form>
    ${resultado(b)}
    <button type="button" class="b claro largo" data-acao="fechar-folha">Voltar à contagem</button>`,
  );
