import { esc, html, type Marcacao } from '../kit/marcacao';
import { svg } from '../kit/visoes';
import type { Atalhos } from './largas';
import type { AcaoDoMenu, EntradaNaTela, GrupoNaTela } from './menu';
import { ladoDireito, linhaDeAviso, marcaDaLoja, type OpcoesDaMoldura } from './moldura';

interface OpcoesDaMolduraLarga extends OpcoesDaMoldura {
  loja: string;
  /** The name and the profile of the person who is in. */
  pessoa: string;
  menu: readonly GrupoNaTela[];
  /** The menu entry that is lit. */
  ativo: AcaoDoMenu | null;
  atalhos: Atalhos;
  /** The body takes the whole width; otherwise it stands in the middle, as wide as on a phone. */
  larga: boolean;
  painel?: Marcacao | undefined;
}

/**
 * The frame of a wide window. Bars, menu and panel stand still, and the page scrolls between them. Whoever
 * turns a tablet finds the same body in the same `main`, with all that was typed into it.
 */
export const molduraLarga = (o: OpcoesDaMolduraLarga): Marcacao => html`
  ${topo(o)}
  ${menuLateral(o.menu, o.ativo)}
  <main class="conteudo${o.larga && html` larga`}" tabindex="-1" aria-label="${esc(o.titulo)}"${o.lugar && html` data-de="${esc(o.lugar)}"`}>${linhaDeAviso(o)}${o.corpo}</main>
  ${o.painel && html`<aside class="lado">${o.painel}</aside>`}
  ${barraAtalhos(o.atalhos)}
  ${o.extra}`;

/** A longer name of a store takes two lines, in smaller letters. */
const UMA_LINHA = 24;

const topo = (o: OpcoesDaMolduraLarga) => html`
  <header class="topo">
    <div class="dona">${marcaDaLoja(o, '36')}<p><b class="${o.loja.length > UMA_LINHA ? html`em-duas` : html`pelo-fim`}"><bdi>${esc(o.loja)}</bdi></b><small>${esc(o.pessoa)}</small></p></div>
    ${o.voltar && html`<button type="button" class="volta" data-acao="${esc(o.voltar)}" aria-label="Voltar" title="Voltar (Esc)">${svg('voltar')}</button>`}
    <div class="lugar"><h1>${esc(o.titulo)}</h1>${o.subtitulo && o.subtitulo !== o.titulo && html`<small>${esc(o.subtitulo)}</small>`}</div>
    ${o.seletor}
    ${ladoDireito(o)}
  </header>`;

// ---- side menu ----

const LEITOR = html`Leitor de código de barras USB: bipe em qualquer tela. Ex.: o EAN abre a ficha do produto; a chave de 44 números do DANFE abre a nota.`;

const menuLateral = (grupos: readonly GrupoNaTela[], ativo: AcaoDoMenu | null) => html`
  <nav class="lateral" aria-label="Menu">
    ${grupos.map(
      ({ titulo, entradas }) => html`
    <div>${titulo && html`<h2>${titulo}</h2>`}${entradas.map(e => entrada(e, e.acao === ativo))}</div>`,
    )}
    <p class="leitor" title="${LEITOR}">${svg('scanner')}<b>Leitor USB</b><span>pronto</span></p>
  </nav>`;

const entrada = ({ acao, icone, rotulo, numero }: EntradaNaTela, acesa: boolean) => html`
  <button type="button" data-acao="${esc(acao)}"${acesa && html` aria-current="page"`}>${svg(icone)}<span>${rotulo}</span>${numero > 0 && html`<i>${esc(numero)}</i>`}</button>`;

// ---- what the keys do ----

const kbd = (tecla: string) => html`<kbd>${esc(tecla)}</kbd>`;

const barraAtalhos = (atalhos: Atalhos) => html`
  <footer class="atalhos" aria-label="Atalhos">
    ${atalhos.map(([teclas, faz]) => html`<span>${teclas.map(kbd)} ${faz}</span>`)}
  </footer>`;
