/*
 * Builds the update notice as markup from the update state alone. A page to reload comes before
 * all else, and without a newer version the result is empty. A required version becomes a dialog
 * and an optional one a strip, each with a second form once the download was asked for. Buttons
 * carry just an action name in data-acao; acting on it is left to the click handler around the
 * notice.
 */
import { esc, html, type Marcacao, VAZIO } from '../kit/marcacao';
import type { SituacaoDaVersao, VersaoInstalada, VersaoPublicada } from './versao';

export interface EstadoDaAtualizacao {
  publicada: VersaoPublicada | null;
  situacao: SituacaoDaVersao;
  instalada: VersaoInstalada | null;
  /** The person has asked for this version's package. */
  baixando: boolean;
  /** The page is older than the files on the server. */
  recarregar: boolean;
}

const ICONE = html`<img src="./icones/aruve-256.png" width="44" height="44" alt="">`;

const botao = (acao: Marcacao, texto: Marcacao, classe = VAZIO) =>
  html`<button type="button" class="b pequeno${classe}" data-acao="${acao}">${texto}</button>`;

const faixa = (titulo: Marcacao, texto: Marcacao, botoes: Marcacao) => html`
  <section class="faixa" role="status">
    ${ICONE}
    <div><b>${titulo}</b>${texto}</div>
    <div class="botoes">${botoes}</div>
  </section>`;

const veu = (texto: Marcacao, botoes: Marcacao) => html`
  <dialog aria-labelledby="atualizacao-titulo">
    ${ICONE}
    <h2 id="atualizacao-titulo" tabindex="-1" autofocus>Atualize o App para continuar</h2>
    ${texto}
    ${botoes}
  </dialog>`;

/**
 * Counts 1024 × 1024 bytes as one MB, with at most one decimal in Brazilian notation: 5767168
 * bytes give "5,5 MB".
 */
const tamanho = (bytes: number) => `${(bytes / 1_048_576).toLocaleString('pt-BR', { maximumFractionDigits: 1 })} MB`;

const passos = ({ tamanhoBytes }: VersaoPublicada) => html`
  <ol>
    <li>Espere o download terminar${tamanhoBytes !== null && esc(` (${tamanho(tamanhoBytes)})`)}.</li>
    <li>Toque em <b>Abrir</b> no aviso do download.</li>
    <li>Toque em <b>Instalar</b>. O pareamento e os dados continuam.</li>
  </ol>`;

/**
 * Sends the same action as the first button, so the package address is simply opened again.
 */
const DE_NOVO = botao(html`atualizar`, html`Baixar de novo`);
const ATUALIZAR = botao(html`atualizar`, html`Atualizar`);

export const avisoDaAtualizacao = (e: EstadoDaAtualizacao): Marcacao => {
  // Stands before the check of publicada, because a reload can be due while no published version
  // has been read.
  if (e.recarregar)
    return faixa(
      html`Nova versão — toque para recarregar`,
      html`<p>O App foi atualizado. Recarregue para usar a versão nova.</p>`,
      botao(html`recarregar`, html`Recarregar`),
    );
  const { publicada } = e;
  if (!publicada || e.situacao === 'EM_DIA') return VAZIO;
  const nome = esc(publicada.versionName);

  // Neither form offers depois or fechar, so a required version cannot be put off from here.
  // Installed 5, published 7 and minimum 6 lead to this branch.
  if (e.situacao === 'OBRIGATORIA')
    return e.baixando
      ? veu(html`<p>Baixando a versão ${nome} pelo navegador do celular.</p>${passos(publicada)}`, DE_NOVO)
      : veu(
          html`
            <p>Esta versão do App${e.instalada && esc(` (${e.instalada.versionName})`)} não funciona mais com a loja. Para continuar, instale a versão ${nome}.</p>
            ${publicada.notas && html`<p class="notas">${esc(publicada.notas)}</p>`}
            <p>O pareamento, a digital e os dados do App continuam: a versão nova instala por cima.</p>`,
          ATUALIZAR,
        );

  // While baixando is set, fechar replaces depois: it clears that state and also puts the version
  // off for the day, so the strip goes away instead of returning to its first form.
  return e.baixando
    ? faixa(
        html`Baixando a versão ${nome}`,
        passos(publicada),
        html`${botao(html`fechar`, html`Fechar`, html` claro`)}${DE_NOVO}`,
      )
    : faixa(
        html`Atualização disponível — versão ${nome}`,
        html`<p>${esc(publicada.notas ?? 'Instala por cima: o pareamento e os dados continuam.')}</p>`,
        html`${botao(html`depois`, html`Depois`, html` claro`)}${ATUALIZAR}`,
      );
};
