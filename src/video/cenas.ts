/*
 * Draws the opening and the closing scene as they look at one moment, `u` seconds after the scene
 * began. Positions are fixed numbers around x = 540, and movement comes from `u` and the scene's
 * marks, so neither function keeps anything from one picture to the next. What is drawn later lies
 * over what came before, so the order of the calls counts. Both put the canvas state back before
 * they return.
 */
import { diaBR } from '../kit/dia.ts';
import { camada, colocar } from './camadas.ts';
import { type Linha, linhaNoMeio, logo } from './pecas.ts';
import {
  AMARELO,
  ARDOSIA,
  BRANCO,
  cantos,
  medir,
  noBranco,
  outBack,
  outCubic,
  type Pincel,
  p,
  TINTA,
} from './pincel.ts';
import type { CenaAbertura, CenaFecho, PlanoDoVideo, TempoDaCena } from './plano.ts';

/** A text that stands on the background. On a light store colour (`noClaro`) it is ink. */
const noFundo = (noClaro: boolean, cor: string, sombra: Linha['sombra']) =>
  noClaro ? { cor: TINTA } : { cor, sombra };

export const cenaAbertura = (
  ctx: Pincel,
  plan: PlanoDoVideo,
  s: CenaAbertura,
  c: TempoDaCena,
  u: number,
  noClaro: boolean,
): void => {
  const { store, until } = plan;
  ctx.save();
  // Multiplied and not set, so that an alpha already on the canvas still counts. In a scene of 4.6
  // s the fade begins at 4.25 s.
  ctx.globalAlpha *= 1 - p(u, c.duracao - 0.35, 0.35);
  colocar(
    ctx,
    camada(ctx, ['logo', store], () => ({
      caixa: [350, 390, 380, 390],
      eixo: [540, 580],
      pintar: (ctx, sombra) => logo(ctx, sombra, 540, 580, 150, plan),
    })),
    { escala: outBack(p(u, 0.1, 0.55)) },
  );
  colocar(
    ctx,
    linhaNoMeio(ctx, store.name, 830, {
      largura: 960,
      peso: 700,
      max: 58,
      min: 34,
      ...noFundo(noClaro, BRANCO, ['rgba(0,0,0,.35)', 10]),
    }),
    { alfa: p(u, 0.45, 0.35) },
  );

  // `linhaDoTempo` sets this mark to 0.8 in a silent scene and to the start of the speech in a
  // spoken one. The 0.85 is for speech that has no part marked `tit`.
  const tt = c.marcas.tit ?? 0.85;
  s.title.forEach((linha, i) => {
    // The lines come in one after the other, 0.22 s apart: with the mark at 0.8 they start at 0.7
    // and 0.92.
    const k = p(u, tt - 0.1 + 0.22 * i, 0.45);
    if (k <= 0) return;
    const titulo = linhaNoMeio(ctx, linha, 1080 + 185 * i, {
      largura: 980,
      peso: 700,
      max: 190,
      min: 110,
      espaco: -0.05,
      ...noFundo(noClaro, i ? AMARELO : BRANCO, ['rgba(0,0,0,.35)', 30, 10]),
    });
    colocar(ctx, titulo, { alfa: k, dy: (1 - outCubic(k)) * 90, escala: 0.8 + 0.2 * outBack(k) });
  });

  // The pill waits until the title stands: with the mark at 0.8 it starts at 1.7 s.
  const ka = p(u, tt + 0.9, 0.45);
  const texto = until ? `Válidas até ${diaBR(until)}` : 'Confira a validade de cada oferta';
  if (ka > 0)
    colocar(
      ctx,
      camada(ctx, ['pilula', texto, store.color], () => ({
        caixa: [0, 1330, 1080, 190],
        eixo: [540, 1425],
        pintar(ctx, sombra) {
          // The pill follows its text, with 44 on each side. The radius of 42 is half the height
          // of 84, which makes the ends round.
          const largura = medir(ctx, texto, 700, 46) + 88;
          sombra('rgba(0,0,0,.3)', 28, 12);
          ctx.fillStyle = BRANCO;
          cantos(ctx, 540 - largura / 2, 1383, largura, 84, 42);
          ctx.fill();
          sombra();
          ctx.fillStyle = noBranco(store.color);
          ctx.textAlign = 'center';
          ctx.fillText(texto, 540, 1441);
        },
      })),
      { alfa: ka, escala: 0.6 + 0.4 * outBack(ka) },
    );
  ctx.restore();
};

export const cenaFecho = (ctx: Pincel, plan: PlanoDoVideo, s: CenaFecho, c: TempoDaCena, u: number): void => {
  const { store } = plan;
  const kf = outCubic(p(u, 0, 0.5));
  const aparece = p(u, 0, 0.25);
  ctx.save();
  // Moves the origin to the middle of the card (470 + 900 / 2 = 920) and back again, so that the
  // card grows from its own centre while it rises 160.
  ctx.translate(540, 920 + (1 - kf) * 160);
  ctx.scale(0.92 + 0.08 * kf, 0.92 + 0.08 * kf);
  ctx.translate(-540, -920);
  colocar(
    ctx,
    camada(ctx, ['cartao-do-fecho'], () => ({
      caixa: [-30, 405, 1140, 1090],
      pintar(ctx, sombra) {
        sombra('rgba(0,0,0,.38)', 60, 26);
        ctx.fillStyle = BRANCO;
        cantos(ctx, 60, 470, 960, 900, 48);
        ctx.fill();
      },
    })),
    { alfa: aparece },
  );
  colocar(
    ctx,
    camada(ctx, ['logo-do-fecho', store], () => ({
      caixa: [400, 500, 280, 290],
      eixo: [540, 640],
      pintar: (ctx, sombra) => logo(ctx, sombra, 540, 640, 100, plan, true),
    })),
    { alfa: aparece, escala: outBack(p(u, 0.25, 0.5)) },
  );

  // A line without text is left out, but the others keep their fixed `y`. The smallest size is 60%
  // of the largest: 38 gives 23.
  const linha = (texto: string | null, t0: number, y: number, peso: number, max: number, cor: string) => {
    const k = p(u, t0, 0.4);
    if (!texto || k <= 0) return;
    const min = Math.round(0.6 * max);
    colocar(ctx, linhaNoMeio(ctx, texto, y, { largura: 860, peso, max, min, cor }), {
      alfa: k,
      dy: (1 - outCubic(k)) * 24,
    });
  };
  const tv = c.marcas.val ?? 0.8;
  // A silent scene has 3.4 here; 4.4 counts only when the speech has no part marked `end`.
  const te = c.marcas.end ?? 4.4;
  linha(store.name, 0.4, 838, 700, 66, TINTA);
  linha(s.validityLine1, tv, 928, 500, 38, ARDOSIA);
  if (s.validityLine2)
    colocar(
      ctx,
      linhaNoMeio(ctx, s.validityLine2, 1020, {
        largura: 860,
        peso: 700,
        max: 92,
        min: 56,
        cor: noBranco(store.color),
      }),
      { alfa: p(u, tv + 0.5, 0.4), escala: 0.7 + 0.3 * outBack(p(u, tv + 0.5, 0.5)) },
    );
  linha(s.validityLine3, tv + 1.6, 1080, 500, 36, ARDOSIA);
  if (s.address || s.place) {
    // The rule has its own save and restore, or its alpha would also dim the address and the
    // place.
    ctx.save();
    ctx.globalAlpha *= p(u, te, 0.4);
    ctx.fillStyle = '#E6E9EA';
    ctx.fillRect(110, 1130, 860, 3);
    ctx.restore();
  }
  linha(s.address, te, 1196, 600, 38, TINTA);
  // Without an address the place moves up into its line.
  linha(s.place, te, s.address ? 1246 : 1196, 500, 32, ARDOSIA);
  // The shift and zoom of the card end here. The notice stands below the card, whose edge is at
  // 1370, and does not move with it.
  ctx.restore();

  // White on a store of any colour, for the background is dark down here.
  if (s.aiNotice)
    colocar(
      ctx,
      linhaNoMeio(ctx, s.aiNotice, 1430, {
        largura: 1000,
        peso: 500,
        max: 28,
        min: 20,
        sombra: ['rgba(0,0,0,.4)', 6],
      }),
      { alfa: 0.9 * p(u, 1.6, 0.4) },
    );
};
