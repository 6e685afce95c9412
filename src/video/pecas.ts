import { type Camada, camada, type Sombra } from './camadas.ts';
import { BRANCO, cheia, encaixar, espacar, fonte, iniciais, noBranco, type Pincel, sobre } from './pincel.ts';
import { MOTOR_VIDEO, type PlanoDoVideo } from './plano.ts';

/** The store's initials on a disc; inverted, on its colour. */
export const logo = (
  ctx: Pincel,
  sombra: Sombra,
  cx: number,
  cy: number,
  r: number,
  { store }: PlanoDoVideo,
  invertido = false,
): void => {
  ctx.beginPath();
  ctx.arc(cx, cy, r, 0, 2 * Math.PI);
  ctx.fillStyle = invertido ? cheia(store.color) : BRANCO;
  sombra('rgba(0,0,0,.3)', 22, 8);
  ctx.fill();
  sombra();
  ctx.save();
  ctx.fillStyle = (invertido ? sobre : noBranco)(store.color);
  ctx.font = fonte(700, Math.round(0.8 * r));
  ctx.textAlign = 'center';
  ctx.textBaseline = 'middle';
  ctx.fillText(store.initials || iniciais(store.name), cx, cy + 0.04 * r);
  ctx.restore();
};

export interface Linha {
  largura: number;
  peso: number;
  max: number;
  min: number;
  cor?: string;
  sombra?: readonly [cor: string, borrao: number, abaixo?: number] | undefined;
  /** The space between the letters, as a part of their size. */
  espaco?: number;
}

/** One centred line of text, as large as fits. It grows about the middle of its baseline. */
export const linhaNoMeio = (ctx: Pincel, texto: string, y: number, linha: Linha): Camada =>
  camada(ctx, ['linha', texto, y, linha], () => ({
    caixa: [0, y - 1.2 * linha.max, MOTOR_VIDEO.largura, 1.7 * linha.max],
    eixo: [540, y],
    pintar(ctx, sombra) {
      const { largura, peso, max, min, cor = BRANCO, espaco = 0 } = linha;
      const { texto: cabe, tam } = encaixar(ctx, texto, largura, peso, max, min);
      const entre = espaco * tam;
      const x = 540 - (ctx.measureText(cabe).width + ([...cabe].length - 1) * entre) / 2;
      ctx.fillStyle = cor;
      if (linha.sombra) sombra(...linha.sombra);
      espacar(ctx, cabe, x, y, entre);
      if (!linha.sombra || !entre) return;
      // Written letter by letter, each letter lies in the shadow of the next: write them once more without a shadow.
      sombra();
      espacar(ctx, cabe, x, y, entre);
    },
  }));
