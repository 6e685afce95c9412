/*
 * Draws the screens of a TV that is not linked yet: the code with its QR image, and the wait for a
 * connection. Both turn values into markup and keep no state, so the countdown moves only when the
 * caller draws again with a new `expiraEmSeg`.
 */
import './codigo.css';
import { doisDigitos } from '../kit/dia';
import { esc, html, type Marcacao } from '../kit/marcacao';
import { CELULAR, moldura, RELOGIO } from '../kit/tracos';
import { MARCA, SEM_REDE } from './pecas';

interface TelaDoCodigo {
  codigo: string | undefined;
  expiraEmSeg: number;
  qrSvg: Marcacao | undefined;
  semConexao: boolean;
}

const TITULO = html`<p class="ligar-linha">${MARCA}ARUVÉ Nuvem</p><h1 class="ligar-titulo">Modo TV</h1>`;

/**
 * Without a code six blanks hold its place. 292 seconds show as 4:52: 292 / 60 rounded down, then
 * the remainder.
 */
export const telaLigar = ({ codigo, expiraEmSeg, qrSvg, semConexao }: TelaDoCodigo): Marcacao => html`
  <main class="ligar">
    <div>
      ${TITULO}
      <p class="codigo">${Array.from(codigo ?? '      ', letra => html`<b>${esc(letra)}</b>`)}</p>
      <p class="ligar-linha">${moldura(CELULAR)}App ARUVÉ › Mais › Modo TV</p>
      <p class="ligar-linha">${
        semConexao
          ? html`${moldura(SEM_REDE)}Sem conexão`
          : html`${moldura(RELOGIO)}expira em <b class="falta">${esc(Math.floor(expiraEmSeg / 60))}:${esc(doisDigitos(expiraEmSeg % 60))}</b>`
      }</p>
    </div>
    ${qrSvg && html`<div class="qr">${qrSvg}</div>`}
  </main>`;

export const telaConectando = (): Marcacao => html`
  <main class="ligar conectando">
    <div>${TITULO}<p class="ligar-linha">${moldura(SEM_REDE)}Conectando…</p></div>
  </main>`;
