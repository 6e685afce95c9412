import { emFolha } from '../../kit/folha';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { svg } from '../../kit/visoes';
import type { FuncoesDoScanner } from '../../porta/funcoes';
import type { Setor } from './contrato';

/** Asks whether to count or to check prices. */
export const folhaScanner = (setor: Setor | null, podeContar: boolean, funcoes: FuncoesDoScanner): Marcacao =>
  emFolha(
    { rotulo: html`O que vai ler?`, fechar: html`fechar-folha`, soVeuFecha: true },
    html`
    <h2>O que vai ler?</h2>
    ${
      funcoes.contagem &&
      html`<button type="button" class="cartao toca escolha" data-acao="scan-contagem"${!podeContar && html` disabled`}>
        <span class="tinta">${svg('contar')}</span>
        <span class="meio"><b>Contagem</b><small>${podeContar ? html`Contar o que está na prateleira` : html`Seu acesso atual permite só consultar`}</small>
          <span class="fichas"><span class="selo">Inventário · ${setor ? esc(setor.nome) : html`escolher o setor`}</span><span class="selo">Rápida</span></span></span>
      </button>`
    }
    ${
      funcoes.precos &&
      html`<button type="button" class="cartao toca escolha" data-acao="scan-precos">
        <span class="tinta">${svg('etiqueta')}</span>
        <span class="meio"><b>Preços</b><small>Conferir a etiqueta e ajustar o preço</small></span>
      </button>`
    }
    ${funcoes.contagem && funcoes.precos && html`<p class="nota">Na contagem você vê o preço e já pode ajustar, sem sair dela.</p>`}`,
  );
