/*
 * Paints one frame of the offers video from the plan, the timeline and a time in seconds.
 * `desenharQuadro` resets the canvas, then works from back to front: ground, header, current scene
 * with its validity strip, progress bars, footer, and at the end a fade to black. Ground, header
 * and strip are layers made with `camada` and put down with `colocar`, while the bars are drawn
 * directly. A scene and its times are matched by index alone, so `plan.scenes` and `linha.cenas`
 * must keep the same order.
 */
import { camada, colocar, ensaiar, numeroDaImagem } from './camadas.ts';
import { cenaOferta } from './cena-oferta.ts';
import { cenaAbertura, cenaFecho } from './cenas.ts';
import { linhaNoMeio, logo } from './pecas.ts';
import {
  AMARELO,
  BRANCO,
  cantos,
  cheia,
  claro,
  encaixar,
  fonte,
  MARROM,
  medir,
  mistura,
  outCubic,
  type Pincel,
  p,
  quebrar,
  TINTA,
} from './pincel.ts';
import { type LinhaDoTempo, MOTOR_VIDEO, type PlanoDoVideo, type RecursosDoQuadro } from './plano.ts';

const { largura: LARGURA, altura: ALTURA } = MOTOR_VIDEO;

const fundo = (ctx: Pincel, { store }: PlanoDoVideo, { fundo: imagem }: RecursosDoQuadro) =>
  camada(ctx, ['fundo', imagem ? numeroDaImagem(imagem) : store.color], () => ({
    caixa: [0, 0, LARGURA, ALTURA],
    pintar(ctx) {
      if (imagem) {
        // The larger ratio makes the picture cover the whole frame, and what sticks out is cut
        // equally on both sides. A picture of 1000 by 1000 gets the scale 1.92, becomes 1920 by
        // 1920 and starts at x = -420.
        const escala = Math.max(LARGURA / imagem.width, ALTURA / imagem.height);
        const [largura, altura] = [imagem.width * escala, imagem.height * escala];
        ctx.drawImage(imagem, (LARGURA - largura) / 2, (ALTURA - altura) / 2, largura, altura);
      } else {
        const luz = ctx.createRadialGradient(540, 0, 0, 540, 0, 0.95 * ALTURA);
        luz.addColorStop(0, mistura(store.color, 255, 0.12));
        luz.addColorStop(0.38, cheia(store.color));
        luz.addColorStop(0.72, mistura(store.color, 0, 0.32));
        luz.addColorStop(1, mistura(store.color, 0, 0.58));
        ctx.fillStyle = luz;
        ctx.fillRect(0, 0, LARGURA, ALTURA);
      }
      const brilho = ctx.createRadialGradient(540, 1070, 0, 540, 1070, 640);
      brilho.addColorStop(0, 'rgba(255,214,90,.22)');
      brilho.addColorStop(1, 'rgba(255,214,90,0)');
      ctx.fillStyle = brilho;
      ctx.fillRect(0, 400, LARGURA, 1300);
    },
  }));

/** Without a theme's picture the texts stand on the store's colour itself. */
const fundoClaro = ({ store }: PlanoDoVideo, { fundo }: RecursosDoQuadro) => !fundo && claro(store.color);

const cabecalho = (ctx: Pincel, plan: PlanoDoVideo, rec: RecursosDoQuadro) => {
  const { store, theme } = plan;
  const noClaro = fundoClaro(plan, rec);
  // The list holds what the painting depends on; `noClaro` is in it because it decides the colour
  // and the shadow of the store's name.
  return camada(ctx, ['cabecalho', store, theme.title, noClaro], () => ({
    caixa: [0, 90, LARGURA, 260],
    pintar(ctx, sombra) {
      logo(ctx, sombra, 122, 215, 62, plan);
      // The tag is as wide as its longer line plus 26 on each side. It ends at x = 1020, and the
      // name, from x = 210, gets what is left less a gap of 30: a tag of 300 leaves 480.
      const tag = Math.max(...theme.title.map(linha => medir(ctx, linha, 700, 34))) + 52;
      const lugar = 1020 - tag - 30 - 210;

      ctx.fillStyle = noClaro ? TINTA : BRANCO;
      if (!noClaro) sombra('rgba(0,0,0,.35)', 8);
      // `encaixar` runs before `fillText` and leaves the fitted font set on the canvas, so its
      // `tam` is not needed here. Without a place below it, the name sits 20 lower.
      ctx.fillText(encaixar(ctx, store.name, lugar, 700, 44, 28).texto, 210, store.place ? 210 : 230);
      if (store.place) {
        ctx.globalAlpha = 0.88;
        ctx.fillText(encaixar(ctx, store.place, lugar, 500, 26, 20).texto, 210, 252);
        ctx.globalAlpha = 1;
      }

      // With the origin moved to the middle of the tag, the turn of 3 degrees tilts it about its
      // own centre; what follows is placed relative to that point.
      ctx.translate(1020 - tag / 2, 212);
      ctx.rotate((-3 * Math.PI) / 180);
      sombra('rgba(0,0,0,.3)', 24, 10);
      ctx.fillStyle = AMARELO;
      cantos(ctx, -tag / 2, -50, tag, 100, 16);
      ctx.fill();
      sombra();
      ctx.fillStyle = MARROM;
      ctx.font = fonte(700, 34);
      ctx.textAlign = 'center';
      theme.title.forEach((linha, i) => {
        ctx.fillText(linha, 0, i ? 32 : -6);
      });
    },
  }));
};

/** The parts of a text: the dates in it stand out from the rest. */
const trechos = (texto: string) =>
  texto
    .split(/(\d{2}\/\d{2}\/\d{4})/)
    .map((trecho, i) => ({ trecho, data: i % 2 === 1 }))
    .filter(({ trecho }) => trecho);

const faixaValidade = (ctx: Pincel, texto: string) =>
  camada(ctx, ['faixa', texto], () => {
    // Dates are measured in weight 700 and the rest in 600, just as they are painted, so the sum
    // is the true width of the line.
    const medidos = (linha: string, tam: number) => {
      const partes = trechos(linha).map(t => ({ ...t, largura: medir(ctx, t.trecho, t.data ? 700 : 600, tam) }));
      return { partes, largura: partes.reduce((soma, { largura }) => soma + largura, 0) };
    };
    let tam = 33;
    while (tam > 26 && medidos(texto, tam).largura > 900) tam--;
    let linhas = [texto];
    if (medidos(texto, tam).largura > 900) {
      // A text too wide even at 26 goes on two lines, which leaves room for 30 again; words beyond
      // the second line are dropped. The font is set anew because `quebrar` measures with the
      // current one, and `medidos` leaves that of its last part.
      tam = 30;
      ctx.font = fonte(600, tam);
      linhas = quebrar(ctx, texto, 900).slice(0, 2);
    }
    // Both shapes end at y = 1702 (1574 + 128 and 1610 + 92), so the strip grows upwards and keeps
    // its distance from the bars.
    const [topo, altura, primeira] = linhas.length > 1 ? [1574, 128, 52] : [1610, 92, 57];
    return {
      caixa: [60, topo, 960, altura],
      pintar(ctx) {
        ctx.fillStyle = 'rgba(20,0,2,.66)';
        cantos(ctx, 60, topo, 960, altura, 24);
        ctx.fill();
        linhas.forEach((linha, i) => {
          const { partes, largura } = medidos(linha, tam);
          let x = 540 - largura / 2;
          for (const { trecho, data, largura } of partes) {
            ctx.font = fonte(data ? 700 : 600, tam);
            ctx.fillStyle = data ? AMARELO : BRANCO;
            ctx.fillText(trecho, x, topo + primeira + 44 * i);
            x += largura;
          }
        });
      },
    };
  });

/** How far the video is: a bar for each offer. */
const pontos = (ctx: Pincel, cheios: readonly number[], alfa: number) => {
  if (alfa <= 0 || cheios.length < 2) return;
  const passo = 64 + 16;
  // The last bar has no gap after it, hence the 16 taken off: five bars are 384 wide and start at
  // x = 348.
  const esquerda = 540 - (cheios.length * passo - 16) / 2;
  cheios.forEach((cheio, i) => {
    ctx.globalAlpha = alfa;
    ctx.fillStyle = 'rgba(255,255,255,.3)';
    cantos(ctx, esquerda + i * passo, 1736, 64, 10, 9);
    ctx.fill();
    if (cheio <= 0) return;
    ctx.fillStyle = BRANCO;
    cantos(ctx, esquerda + i * passo, 1736, 64 * cheio, 10, 9);
    ctx.fill();
  });
  ctx.globalAlpha = 1;
};

/** Scene `i`, `u` seconds after its start, with the strip that says how long its offers hold. */
const pintarCena = (
  ctx: Pincel,
  plan: PlanoDoVideo,
  linha: LinhaDoTempo,
  i: number,
  u: number,
  rec: RecursosDoQuadro,
) => {
  const cena = plan.scenes[i];
  const tempo = linha.cenas[i];
  if (!cena || !tempo) return;
  const faixa = (texto: string) => texto && colocar(ctx, faixaValidade(ctx, texto));
  switch (cena.kind) {
    case 'ABERTURA':
      cenaAbertura(ctx, plan, cena, tempo, u, fundoClaro(plan, rec));
      faixa(cena.validityBadge);
      break;
    case 'OFERTA':
      cenaOferta(ctx, plan, cena, tempo, u, rec);
      faixa(cena.offer.validity);
      break;
    case 'FECHO': {
      cenaFecho(ctx, plan, cena, tempo, u);
      // Without a moment named `val` the strip stays for 1.3 seconds (0.8 + 0.5).
      const [primeira] = plan.scenes;
      // The strip says how long the offers hold until the closing card says it itself.
      if (primeira?.kind === 'ABERTURA' && u < (tempo.marcas.val ?? 0.8) + 0.5) faixa(primeira.validityBadge);
      break;
    }
  }
};

/**
 * Paints the video as it looks `t` seconds after its start, on a surface of 9:16. The letters must have been
 * loaded (`carregarLetras`).
 */
export const desenharQuadro = (
  ctx: Pincel,
  largura: number,
  altura: number,
  plan: PlanoDoVideo,
  linha: LinhaDoTempo,
  t: number,
  rec: RecursosDoQuadro,
): void => {
  // From here on all positions are in units of 1080 by 1920, whatever the real size: a surface of
  // 540 by 960 gets the scale 0.5.
  ctx.setTransform(largura / LARGURA, 0, 0, altura / ALTURA, 0, 0);
  ctx.globalAlpha = 1;
  ctx.textAlign = 'left';
  ctx.textBaseline = 'alphabetic';
  colocar(ctx, fundo(ctx, plan, rec));

  const ofertas = linha.cenas.filter((_, i) => plan.scenes[i]?.kind === 'OFERTA');
  const fecho = linha.cenas[linha.cenas.length - 1]?.inicio ?? 0;
  const ini = ofertas[0]?.inicio ?? fecho;
  // Rises over 0.45 seconds from the first offer and falls over the 0.3 before the last scene.
  // Without offers `ini` equals `fecho`, and the value stays 0.
  const kc = t >= ini - 0.05 && t < fecho ? outCubic(p(t, ini, 0.45)) * (1 - p(t, fecho - 0.3, 0.3)) : 0;
  if (kc > 0) colocar(ctx, cabecalho(ctx, plan, rec), { alfa: kc, dy: (kc - 1) * 40 });

  // Starts are rounded and may leave an instant between two scenes: the last one that has begun holds.
  const atual = linha.cenas.reduce((ultima, { inicio }, i) => (inicio <= t ? i : ultima), 0);
  pintarCena(ctx, plan, linha, atual, t - (linha.cenas[atual]?.inicio ?? 0), rec);

  // Past offers give 1 and coming ones 0; one that starts at 10 and lasts 6 gives 0.5 at t = 13.
  const cheios = ofertas.map(({ inicio, duracao }) => p(t, inicio, duracao));
  pontos(ctx, cheios, kc);
  const rodape = { largura: 1000, peso: 500, max: 26, min: 18, sombra: ['rgba(0,0,0,.45)', 6] } as const;
  colocar(ctx, linhaNoMeio(ctx, plan.footer, 1836, rodape), { alfa: 0.78 });

  const some = p(t, linha.total - 0.5, 0.5);
  if (some > 0) {
    ctx.globalAlpha = some;
    ctx.fillStyle = '#000';
    ctx.fillRect(0, 0, LARGURA, ALTURA);
    ctx.globalAlpha = 1;
  }

  // Prepares the layers of the next scene, as it looks when all of it has come in.
  const proxima = linha.cenas[atual + 1];
  if (proxima)
    ensaiar(ctx, () => {
      // `pintarCena` does not draw the header, so it is prepared apart, and only during the first
      // scene: nothing in its list changes from scene to scene.
      if (atual === 0) cabecalho(ctx, plan, rec);
      pintarCena(ctx, plan, linha, atual + 1, proxima.duracao - 1, rec);
    });
};
