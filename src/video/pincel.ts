/** What all painters of the video share: colours, motion, and lines of text that fit. */

export type Pincel = CanvasRenderingContext2D | OffscreenCanvasRenderingContext2D;

export const BRANCO = '#FFFFFF';
export const TINTA = '#1B1F20';
/** The colour of second lines on white. */
export const ARDOSIA = '#5B6568';
export const AMARELO = '#FFD21F';
/** The colour of texts on yellow. */
export const MARROM = '#3A2300';

export const clamp = (x: number, a = 0, b = 1): number => Math.min(b, Math.max(a, x));

/** How far an animation is that starts at `t0` and lasts `d`. */
export const p = (t: number, t0: number, d: number): number => clamp((t - t0) / d);
export const outCubic = (x: number): number => 1 - (1 - x) ** 3;
export const inCubic = (x: number): number => x ** 3;
/** The pace of a motion that goes a little too far before it settles at 1. */
export const outBack = (x: number): number => 1 + 2.70158 * (x - 1) ** 3 + 1.70158 * (x - 1) ** 2;

export const rgb = (hex: string): [number, number, number] => {
  const n = Number.parseInt(/^#[\da-f]{6}$/i.test(hex) ? hex.slice(1) : 'B3141C', 16);
  return [n >> 16, (n >> 8) & 255, n & 255];
};

/** A colour on its way to black (0) or white (255). */
export const mistura = (cor: string, alvo: 0 | 255, k: number): string =>
  `rgb(${rgb(cor)
    .map(canal => Math.round(canal + (alvo - canal) * k))
    .join(',')})`;

/** Whether a colour is so light that a text on it has to be dark. */
export const claro = (cor: string): boolean => {
  const [r, g, b] = rgb(cor);
  return (0.299 * r + 0.587 * g + 0.114 * b) / 255 > 0.62;
};

/** The store's own colour, for the ground of a plate. */
export const cheia = (cor: string): string => mistura(cor, 0, 0);
/** The colours of texts on such a plate, and of texts that have the store's colour on white. */
export const sobre = (cor: string): string => (claro(cor) ? TINTA : BRANCO);
export const noBranco = (cor: string): string => (claro(cor) ? TINTA : cheia(cor));

/** The path of a rectangle with round corners: not every browser's canvas has `roundRect`. */
export const cantos = (ctx: Pincel, x: number, y: number, largura: number, altura: number, raio: number): void => {
  const r = Math.min(raio, largura / 2, altura / 2);
  ctx.beginPath();
  ctx.moveTo(x + r, y);
  ctx.arcTo(x + largura, y, x + largura, y + altura, r);
  ctx.arcTo(x + largura, y + altura, x, y + altura, r);
  ctx.arcTo(x, y + altura, x, y, r);
  ctx.arcTo(x, y, x + largura, y, r);
  ctx.closePath();
};

export const fonte = (peso: number, tam: number): string => `${peso} ${tam}px Inter, "Segoe UI", Arial, sans-serif`;

export const medir = (ctx: Pincel, texto: string, peso: number, tam: number): number => {
  ctx.font = fonte(peso, tam);
  return ctx.measureText(texto).width;
};

/** The largest size at which a text is no wider than `largura`, or `min`. */
export const caber = (ctx: Pincel, texto: string, largura: number, peso: number, max: number, min: number): number => {
  for (let tam = max; tam > min; tam -= 2) if (medir(ctx, texto, peso, tam) <= largura) return tam;
  return min;
};

/** Sets the font for a line, and ends it in "…" where it is too wide even at its least size. */
export const encaixar = (
  ctx: Pincel,
  texto: string,
  largura: number,
  peso: number,
  max: number,
  min: number,
): { texto: string; tam: number } => {
  const tam = caber(ctx, texto, largura, peso, max, min);
  if (medir(ctx, texto, peso, tam) <= largura) return { texto, tam };
  const letras = [...texto];
  const cortado = () => `${letras.join('').trim()}…`;
  while (letras.length > 1 && ctx.measureText(cortado()).width > largura) letras.pop();
  return { texto: cortado(), tam };
};

/** Lines of whole words, in the font that is set. */
export const quebrar = (ctx: Pincel, texto: string, largura: number): string[] => {
  const linhas: string[] = [];
  let linha = '';
  for (const palavra of texto.split(/\s+/).filter(Boolean)) {
    const comEla = linha ? `${linha} ${palavra}` : palavra;
    if (linha && ctx.measureText(comEla).width > largura) {
      linhas.push(linha);
      linha = palavra;
    } else linha = comEla;
  }
  return linha ? [...linhas, linha] : linhas;
};

/**
 * Writes with space between the letters, or less of it. Letter by letter, for old TVs know no other way; each
 * stands where the words before it end, so pairs keep their distance.
 */
export const espacar = (ctx: Pincel, texto: string, x: number, y: number, espaco: number): void => {
  if (espaco === 0) {
    ctx.fillText(texto, x, y);
    return;
  }
  let antes = '';
  [...texto].forEach((letra, i) => {
    antes += letra;
    ctx.fillText(letra, x + ctx.measureText(antes).width - ctx.measureText(letra).width + i * espaco, y);
  });
};

export const iniciais = (nome: string): string =>
  nome
    .split(/\s+/)
    .filter(palavra => palavra && !/^(d[aeo]|d[aeo]s|e)$/i.test(palavra))
    .slice(0, 2)
    .map(palavra => [...palavra][0])
    .join('')
    .toUpperCase() || 'A';
