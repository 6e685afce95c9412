import { encode } from 'uqr';
import { esc, html, type Marcacao, VAZIO } from '../kit/marcacao';

/** Draws a QR from its matrix, which has the white border already. */
export const qrSvgDaMatriz = (lado: number, escuro: (coluna: number, linha: number) => boolean): Marcacao => {
  const quadrados: string[] = [];
  for (let linha = 0; linha < lado; linha++)
    for (let coluna = 0; coluna < lado; coluna++)
      if (escuro(coluna, linha)) quadrados.push(`M${coluna} ${linha}h1v1h-1z`);
  return html`<svg viewBox="0 0 ${esc(lado)} ${esc(lado)}" shape-rendering="crispEdges" role="img" aria-label="QR"><path fill="#fff" d="M0 0h${esc(lado)}v${esc(lado)}H0z"/><path fill="#0C3B37" d="${esc(quadrados.join(''))}"/></svg>`;
};

/** The QR of a text. Empty when it cannot be drawn: the code beside it can be typed. */
export const qrDoTexto = (texto: string): Marcacao => {
  try {
    const { size, data } = encode(texto, { border: 4 });
    return qrSvgDaMatriz(size, (coluna, linha) => data[linha]?.[coluna] === true);
  } catch {
    return VAZIO;
  }
};
