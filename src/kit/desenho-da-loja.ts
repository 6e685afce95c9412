import { esc, html, type Marcacao } from './marcacao';

const FORMA =
  /^<svg xmlns="http:\/\/www\.w3\.org\/2000\/svg" viewBox="0 0 (\d{1,3}) (\d{1,3})" width="(\d{1,3})mm" height="(\d{1,3})mm" shape-rendering="crispEdges"><rect width="100%" height="100%" fill="#fff"\/><path d="([MHVhvz\d .-]*)" fill="#000"\/><\/svg>$/;

/**
 * The store's drawing of a QR code or of bars, only when it has exactly the shape the store draws:
 * nothing else of what a server sends becomes part of a page.
 */
export const qrSeguro = (svg: string | null | undefined): Marcacao | null => {
  const [, colunas = '', linhas = '', largura = '', altura = '', tracos = ''] = FORMA.exec(svg ?? '') ?? [];
  if (!colunas) return null;
  return html`<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${esc(colunas)} ${esc(linhas)}" width="${esc(largura)}mm" height="${esc(altura)}mm" shape-rendering="crispEdges"><rect width="100%" height="100%" fill="#fff"/><path d="${esc(tracos)}" fill="#000"/></svg>`;
};

const QUADRADO = /M(\d+) (\d+)h1v1h-1z/g;
const BARRA = /M(\d+) 0h(\d+)v\d+h-\d+z/g;

/** The drawing's numbers, or null as soon as its path holds anything besides the one figure looked for. */
const lerFiguras = (svg: string, figura: RegExp) => {
  const modulos = Number(/ viewBox="0 0 (\d+) \d+"/.exec(svg)?.[1] ?? 0);
  const tracos = /<path d="([^"]*)"/.exec(svg)?.[1] ?? '';
  const figuras = [...tracos.matchAll(figura)];
  if (!modulos || !figuras.length || figuras.map(f => f[0]).join('') !== tracos) return null;
  return { modulos, figuras: figuras.map(([, a, b]) => [Number(a), Number(b)] as const) };
};

export interface Faixa {
  x: number;
  y: number;
  largura: number;
}
export interface Faixas {
  /** How many modules the drawing is wide, its white border included. */
  modulos: number;
  faixas: Faixa[];
}

/** Neighbouring squares of a row become one strip: readers draw hair lines between touching squares. */
export const lerQuadrados = (svg: string): Faixas | null => {
  const lido = lerFiguras(svg, QUADRADO);
  if (!lido) return null;
  const linhas = new Map<number, number[]>();
  for (const [x, y] of lido.figuras) linhas.set(y, [...(linhas.get(y) ?? []), x]);
  const faixas = [...linhas].flatMap(([y, quadrados]) => {
    const daLinha: Faixa[] = [];
    for (const x of quadrados.sort((a, b) => a - b)) {
      const ultima = daLinha.at(-1);
      if (ultima && x <= ultima.x + ultima.largura) ultima.largura = x - ultima.x + 1;
      else daLinha.push({ x, y, largura: 1 });
    }
    return daLinha;
  });
  return { modulos: lido.modulos, faixas };
};

export const lerBarras = (svg: string): Faixas | null => {
  const lido = lerFiguras(svg, BARRA);
  return lido && { modulos: lido.modulos, faixas: lido.figuras.map(([x, largura]) => ({ x, y: 0, largura })) };
};
