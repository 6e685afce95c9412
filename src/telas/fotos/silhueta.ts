/*
 * A neural network finds the product in a photo. It is given a square of 320 points a side, and tells for each of them
 * how much it belongs to the product. From that follow the cut-out, and whether it is good enough for the catalogue.
 */

export const LADO_MODELO = 320;
export const FOTO_LADO = 800;
/** The store takes no photo whose base64 text is longer. */
export const FOTO_MAX_BASE64 = 180_000;

/** The verdict on a photo. `BOA` alone may be saved. */
export type Avaliacao = 'VAZIA' | 'GRANDE' | 'BORDAS' | 'PEQUENO' | 'DUVIDA' | 'BOA';

/** A part of the picture. Its edges are shares of the side; `x1` and `y1` lie just beyond the last point. */
export interface Caixa {
  x0: number;
  y0: number;
  x1: number;
  y1: number;
}

export interface MedidaDaMascara {
  /** How many points are product, and how many are uncertain, as shares of all points. */
  area: number;
  duvida: number;
  /** The smallest box around the product; null when no point is product. */
  caixa: Caixa | null;
  /** The edges that the product touches. */
  bordas: { cima: boolean; direita: boolean; baixo: boolean; esquerda: boolean };
}

// ---- into the network and out of it ----

const MEDIA = [0.485, 0.456, 0.406] as const;
const DESVIO = [0.229, 0.224, 0.225] as const;

const exigir = (tem: ArrayLike<number>, precisa: number) => {
  if (tem.length < precisa) throw new Error(`${tem.length} of ${precisa} values`);
};

/** The picture as the network takes it: all reds, then all greens, then all blues, relative to the brightest value. */
export const entradaDoModelo = (rgba: ArrayLike<number>, n = LADO_MODELO): Float32Array => {
  const pontos = n * n;
  exigir(rgba, pontos * 4);
  let maior = 0;
  for (let i = 0; i < pontos * 4; i++) if (i % 4 !== 3) maior = Math.max(maior, rgba[i] ?? 0);
  const entrada = new Float32Array(pontos * 3);
  for (const [cor, media] of MEDIA.entries())
    for (let i = 0; i < pontos; i++)
      entrada[cor * pontos + i] = ((rgba[i * 4 + cor] ?? 0) / (maior || 1) - media) / (DESVIO[cor] ?? 1);
  return entrada;
};

/**
 * The network's answer as a mask, from 0 (surely background) to 255 (surely product). Equal values are all background.
 */
export const mascaraDaSaida = (saida: ArrayLike<number>, n = LADO_MODELO): Uint8ClampedArray => {
  const pontos = n * n;
  exigir(saida, pontos);
  let menor = Number.POSITIVE_INFINITY;
  let maior = Number.NEGATIVE_INFINITY;
  for (let i = 0; i < pontos; i++) {
    const valor = saida[i] ?? 0;
    menor = Math.min(menor, valor);
    maior = Math.max(maior, valor);
  }
  const mascara = new Uint8ClampedArray(pontos);
  if (!(maior - menor > 0.000001)) return mascara;
  for (let i = 0; i < pontos; i++) mascara[i] = Math.floor((((saida[i] ?? 0) - menor) / (maior - menor)) * 255 + 0.5);
  return mascara;
};

// ---- the verdict ----

/**
 * The product touches an edge when it fills `ENCOSTO_MINIMO` of a strip along it, which is this share of the side wide.
 */
const FAIXA_DA_BORDA = 0.02;
const ENCOSTO_MINIMO = 0.08;

export const medirMascara = (mascara: ArrayLike<number>, n = LADO_MODELO): MedidaDaMascara => {
  exigir(mascara, n * n);
  const faixa = Math.max(1, Math.round(n * FAIXA_DA_BORDA));
  const encosta = n * faixa * ENCOSTO_MINIMO;
  let produto = 0;
  let duvidosos = 0;
  let [x0, y0, x1, y1] = [n, n, 0, 0];
  let [cima, direita, baixo, esquerda] = [0, 0, 0, 0];
  for (let y = 0; y < n; y++)
    for (let x = 0; x < n; x++) {
      const valor = mascara[y * n + x] ?? 0;
      if (valor >= 64 && valor <= 191) duvidosos++;
      if (valor < 128) continue;
      produto++;
      x0 = Math.min(x0, x);
      y0 = Math.min(y0, y);
      x1 = Math.max(x1, x + 1);
      y1 = Math.max(y1, y + 1);
      if (y < faixa) cima++;
      if (x >= n - faixa) direita++;
      if (y >= n - faixa) baixo++;
      if (x < faixa) esquerda++;
    }
  return {
    area: produto / (n * n),
    duvida: duvidosos / (n * n),
    caixa: produto ? { x0: x0 / n, y0: y0 / n, x1: x1 / n, y1: y1 / n } : null,
    bordas: {
      cima: cima >= encosta,
      direita: direita >= encosta,
      baixo: baixo >= encosta,
      esquerda: esquerda >= encosta,
    },
  };
};

const LIMITES_DA_FOTO = { vazia: 0.01, grande: 0.8, bordas: 2, pequeno: 0.3, duvida: 0.25 };

/** The first fault that is found, or `BOA`. */
export const avaliarMascara = ({ area, duvida, caixa, bordas }: MedidaDaMascara): Avaliacao => {
  if (!caixa || area < LIMITES_DA_FOTO.vazia) return 'VAZIA';
  // The background did not come off.
  if (area > LIMITES_DA_FOTO.grande) return 'GRANDE';
  // The product is cut, or a hand, a shelf or the table came along.
  if (Object.values(bordas).filter(Boolean).length >= LIMITES_DA_FOTO.bordas) return 'BORDAS';
  if (Math.max(caixa.x1 - caixa.x0, caixa.y1 - caixa.y0) < LIMITES_DA_FOTO.pequeno) return 'PEQUENO';
  // The product's outline would be blurred.
  if (duvida > LIMITES_DA_FOTO.duvida * area) return 'DUVIDA';
  return 'BOA';
};

// ---- the finished photo ----

const OCUPACAO_DO_PRODUTO = 0.88;

/**
 * Where to draw the cut-out, so that the product stands in the middle of the photo. It is drawn whole, and what lies
 * beyond the photo is lost: cut along the product's box, soft edges and shadows would end in straight lines.
 */
export const enquadrar = (caixa: Caixa | null, final = FOTO_LADO): { x: number; y: number; lado: number } => {
  if (!caixa) return { x: 0, y: 0, lado: final };
  const { x0, y0, x1, y1 } = caixa;
  const lado = (final * OCUPACAO_DO_PRODUTO) / Math.max(x1 - x0, y1 - y0);
  return { x: (final - (x0 + x1) * lado) / 2, y: (final - (y0 + y1) * lado) / 2, lado };
};

const QUALIDADES_DA_FOTO = [0.9, 0.82, 0.74, 0.66, 0.58, 0.5, 0.42, 0.34];

/** The photo in the best quality that the store takes; null when it is too large in all of them. */
export const reduzirAteCaber = async (
  codificar: (qualidade: number) => Promise<string>,
  limite = FOTO_MAX_BASE64,
  qualidades: readonly number[] = QUALIDADES_DA_FOTO,
): Promise<string | null> => {
  for (const qualidade of qualidades) {
    const base64 = await codificar(qualidade);
    if (base64 && base64.length <= limite) return base64;
  }
  return null;
};
