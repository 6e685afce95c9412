/*
 * Draws the picker of stores and the button that opens it. The sheet offers all stores first, then
 * each store in the order of the list, and its buttons name a store by that place, so it holds
 * only for the list it was drawn from.
 */
import { pontoDaLoja } from '../../kit/dia-da-loja';
import { emFolha } from '../../kit/folha';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import type { DadosDaLoja } from './estado';
import { offline } from './pecas';

interface Escolha {
  acao: string;
  ponto: Marcacao;
  nome: string;
  selo: Marcacao | false;
  ativa: boolean;
}

/** On a wide window each store shows the digit that opens it from the Home. A tenth store has none. */
export const folhaSeletorLojas = (
  lojas: readonly DadosDaLoja[],
  todas: boolean,
  agora: Date,
  teclas: boolean,
): Marcacao => {
  // The digit is the place among the choices: all stores have 0, the first store 1, the ninth 9.
  const escolha = ({ acao, ponto, nome, selo, ativa }: Escolha, tecla: number) => html`
    <button type="button" class="linha" data-acao="${esc(acao)}"${ativa && html` aria-current="true"`}>${ponto}<span class="meio">${esc(nome)}${selo && html`<small>${selo}</small>`}</span>${teclas && tecla < 10 && html`<kbd>${esc(tecla)}</kbd>`}</button>`;
  // Silence outranks being open: an open store that does not answer is marked offline, not aberta.
  // While all stores are shown, no single store is active.
  const escolhas: Escolha[] = [
    {
      acao: 'lojas-vista:TODAS',
      ponto: html`<i class="cor todas"></i>`,
      nome: 'Todas as lojas',
      selo: false,
      ativa: todas,
    },
    ...lojas.map((d, i) => ({
      acao: `lojas-abrir:${i}`,
      ponto: pontoDaLoja(i),
      nome: d.loja.nome,
      selo: d.resposta.tipo === 'calada' ? offline(d, agora) : d.loja.atual && html`aberta`,
      ativa: !todas && d.loja.atual,
    })),
  ];
  return emFolha(
    { rotulo: html`Lojas`, fechar: html`fechar-folha`, soVeuFecha: true, classe: html`seletor` },
    html`<h2>Lojas</h2><div>${escolhas.map(escolha)}</div>`,
  );
};

export const botaoSeletorLojas = (rotulo: string): Marcacao => html`
  <button type="button" class="b claro pequeno seletor" data-acao="lojas-seletor" aria-haspopup="dialog"><span class="pelo-fim"><bdi>${esc(rotulo)}</bdi></span><span aria-hidden="true">▾</span></button>`;
