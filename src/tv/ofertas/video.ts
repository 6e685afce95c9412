import { espera } from '../../kit/espera';
import { ehObjeto, type Objeto } from '../../kit/objeto';
import { esquecerCamadas } from '../../video/camadas';
import { carregarLetras } from '../../video/letras';
import { linhaDoTempo } from '../../video/linha';
import type { CenaOferta, Imagem, LinhaDoTempo, PlanoDoVideo } from '../../video/plano';
import { desenharQuadro } from '../../video/quadro';
import type { Clip } from './arquivos';
import type { Foto, OfertasDaTv } from './resposta';
import { centavos } from './textos';

// The store's offers video, drawn live between the screens.

/** The least time between two pictures: about 30 a second, also on a screen that shows 60. */
const QUADRO_MS = 30;
/** On a TV that does not stand upright the video has a column only 608 px wide: a canvas of this size is enough. */
const CANVAS_DA_TV = { width: 720, height: 1280 };

/** How long after its scene a clip begins, and how long the scene goes on after the clip. */
const INICIO_DA_VOZ_S = 0.35;
const FOLGA_DA_VOZ_S = 0.5;

const textos = (x: unknown, ...campos: string[]): x is Objeto =>
  ehObjeto(x) && campos.every(campo => typeof x[campo] === 'string');

const ehCena = (c: unknown): boolean => {
  if (!ehObjeto(c)) return false;
  switch (c.kind) {
    case 'ABERTURA':
      return Array.isArray(c.title) && textos(c, 'validityBadge');
    case 'OFERTA':
      return (
        textos(c.offer, 'productId', 'name', 'sub', 'toInt', 'toDec', 'validity') && typeof c.offer.toCents === 'number'
      );
    case 'FECHO':
      return textos(c, 'validityLine1', 'validityLine2', 'validityLine3');
    default:
      return false;
  }
};

/** Whether a plan has all that the painter cannot do without. */
const ehPlano = (p: unknown): p is PlanoDoVideo =>
  textos(p, 'footer') &&
  textos(p.store, 'name', 'initials', 'color') &&
  ehObjeto(p.theme) &&
  Array.isArray(p.theme.title) &&
  Array.isArray(p.scenes) &&
  p.scenes.length >= 3 &&
  p.scenes.every(ehCena);

/** Whether all that the video offers still holds, to the cent. */
export const planoVale = (plan: PlanoDoVideo, { offers }: OfertasDaTv, agora: number): boolean => {
  const cenas = plan.scenes.filter((c): c is CenaOferta => c.kind === 'OFERTA');
  const vale = ({ offer: { productId, toCents } }: CenaOferta) => {
    const viva = offers.find(o => o.productId === productId);
    if (!viva || centavos(viva.to) !== toCents) return false;
    const comecou = viva.startsAt === null || Date.parse(viva.startsAt) <= agora;
    return comecou && (viva.endsAt === null || agora < Date.parse(viva.endsAt));
  };
  return cenas.length > 0 && cenas.every(vale);
};

export const videoDaVez = (r: OfertasDaTv, agora: number): PlanoDoVideo | null => {
  const { offerVideo: plan, config } = r;
  return config.betweenVideo === 'OFERTAS' && ehPlano(plan) && planoVale(plan, r, agora) ? plan : null;
};

/** Each scene lasts until its clip has been heard. What it shows comes in when it would without a voice. */
export const linhaComVoz = (plan: PlanoDoVideo, duracoes: readonly (number | null)[]): LinhaDoTempo => {
  const arredondar = (s: number) => Math.round(s * 10_000) / 10_000;
  let t = 0;
  const cenas = linhaDoTempo(plan, null).cenas.map(({ duracao: calada, marcas }, i) => {
    const clip = duracoes[i] ?? 0;
    const duracao = clip > 0 ? Math.max(calada, INICIO_DA_VOZ_S + clip + FOLGA_DA_VOZ_S) : calada;
    const inicio = arredondar(t);
    t += duracao;
    return { inicio, duracao: arredondar(duracao), marcas };
  });
  return { cenas, total: arredondar(t), falas: [] };
};

interface Exibicao {
  plan: PlanoDoVideo;
  canvas: HTMLCanvasElement;
  emPe: boolean;
  /** A clip or null for each scene; an empty list for a silent video. */
  vozes: readonly (Clip | null)[];
  fotoDe: Foto;
  fundoDe(galleryId: string): string;
  podeMostrar(): boolean;
  falar(clip: Clip): void;
  /** Called at the video's end, but not after `parar`. */
  aoAcabar(): void;
}

const carregar = (url: string, aoChegar: (imagem: Imagem) => void) => {
  const imagem = new Image();
  imagem.onload = () => aoChegar(imagem);
  imagem.src = url;
};

export const tocarVideo = (o: Exibicao): { parar(): void } => {
  const { plan, canvas, vozes } = o;
  const linha = linhaComVoz(
    plan,
    vozes.map(v => v?.duracao ?? null),
  );
  if (!o.emPe) Object.assign(canvas, CANVAS_DA_TV);
  const ctx = canvas.getContext('2d');

  const fotos = new Map<string, Imagem>();
  let fundo: Imagem | null = null;
  for (const cena of plan.scenes) {
    const sha = cena.kind === 'OFERTA' && cena.offer.photoSha256;
    const url = sha && o.fotoDe(sha);
    if (sha && url) carregar(url, foto => fotos.set(sha, foto));
  }
  if (plan.theme.galleryId)
    carregar(o.fundoDe(plan.theme.galleryId), imagem => {
      fundo = imagem;
    });
  let comLetras = false;
  // If the video's letters do not come within a second, the device's own are used.
  Promise.race([carregarLetras(), espera(1000)]).then(() => {
    comLetras = true;
  });

  const inicio = performance.now();
  let pintado = 0;
  let falada = -1;
  let parado = false;

  const parar = () => {
    parado = true;
    esquecerCamadas();
  };

  /** Has each clip spoken with its scene. A clip whose scene has gone by is left out. */
  const falar = (t: number) => {
    for (let i = falada + 1; i < linha.cenas.length; i++) {
      const cena = linha.cenas[i];
      if (!cena || t < cena.inicio + INICIO_DA_VOZ_S) return;
      falada = i;
      const voz = vozes[i];
      if (voz && t < cena.inicio + cena.duracao) o.falar(voz);
    }
  };

  const passo = () => {
    if (parado) return;
    const agora = performance.now();
    const t = (agora - inicio) / 1000;
    if (t >= linha.total || !o.podeMostrar()) {
      parar();
      o.aoAcabar();
      return;
    }
    // The next picture is asked for first: if this one fails, the video still goes on and comes to its end.
    requestAnimationFrame(passo);
    falar(t);
    if (!ctx || !comLetras || agora - pintado < QUADRO_MS) return;
    pintado = agora;
    desenharQuadro(ctx, canvas.width, canvas.height, plan, linha, t, { fundo, fotos });
  };
  requestAnimationFrame(passo);
  return { parar };
};
