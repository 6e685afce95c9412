import type { Pincel } from './pincel.ts';
import { type Imagem, MOTOR_VIDEO } from './plano.ts';

/**
 * Texts, cards and shadows cost a phone more than it has between two frames. So each part of the picture that
 * stands still in itself is painted once, on a sheet of its own, and then only placed.
 */
export interface Camada {
  /** The sheet that the layer is painted on. None where the device has no memory left for it. */
  folha: Pincel['canvas'] | undefined;
  x: number;
  y: number;
  largura: number;
  altura: number;
  /** The point about which the layer turns and grows. */
  eixo: readonly [x: number, y: number];
}

/** Sets the shadow of what is painted next; without a colour there is none. */
export type Sombra = (cor?: string, borrao?: number, abaixo?: number) => void;

/** All measures are points of the picture. The box holds the shadow too. */
export interface Desenho {
  caixa: readonly [x: number, y: number, largura: number, altura: number];
  eixo?: Camada['eixo'];
  pintar(ctx: Pincel, sombra: Sombra): void;
}

const VAZIA: Camada = { folha: undefined, x: 0, y: 0, largura: 0, altura: 0, eixo: [0, 0] };

/** How many layers are kept, more than a picture shows: a new scene's layers push out those of the last one. */
const MAXIMO = 24;
const prontas = new Map<string, Camada>();

const soltar = (chave: string, { folha }: Camada) => {
  prontas.delete(chave);
  // An empty sheet frees its memory at once, not only when the browser cleans up.
  if (folha) folha.width = 0;
};

/** Forgets all layers. This is needed when letters have been loaded, for the texts were painted without them. */
export const esquecerCamadas = (): void => {
  for (const [chave, camada] of prontas) soltar(chave, camada);
};

const numeros = new WeakMap<Imagem, number>();
let ultimoNumero = 0;

/** Tells one picture from another in a layer's key. */
export const numeroDaImagem = (imagem: Imagem | null | undefined): number => {
  if (!imagem) return 0;
  const numero = numeros.get(imagem) ?? ++ultimoNumero;
  numeros.set(imagem, numero);
  return numero;
};

const novoPincel = (largura: number, altura: number): Pincel | null =>
  typeof document === 'undefined'
    ? new OffscreenCanvas(largura, altura).getContext('2d')
    : Object.assign(document.createElement('canvas'), { width: largura, height: altura }).getContext('2d');

const pintarCamada = (ctx: Pincel, { caixa, eixo, pintar }: Desenho): Camada => {
  const escalaX = ctx.canvas.width / MOTOR_VIDEO.largura;
  const escalaY = ctx.canvas.height / MOTOR_VIDEO.altura;
  const [x, y, largura, altura] = caixa;
  // On whole pixels of the surface: a sheet that isn't moved stays as sharp as if it were painted there.
  const esquerda = Math.floor(x * escalaX);
  const topo = Math.floor(y * escalaY);
  const larguraDela = Math.ceil((x + largura) * escalaX) - esquerda;
  const alturaDela = Math.ceil((y + altura) * escalaY) - topo;
  const nela = novoPincel(larguraDela, alturaDela);
  if (nela) {
    nela.setTransform(escalaX, 0, 0, escalaY, -esquerda, -topo);
    // A shadow does not follow the transform: it is given in the surface's own pixels.
    pintar(nela, (cor = 'transparent', borrao = 0, abaixo = 0) => {
      nela.shadowColor = cor;
      nela.shadowBlur = borrao * escalaX;
      nela.shadowOffsetY = abaixo * escalaY;
    });
  }
  return {
    folha: nela?.canvas,
    x: esquerda / escalaX,
    y: topo / escalaY,
    largura: larguraDela / escalaX,
    altura: alturaDela / escalaY,
    eixo: eixo ?? [x + largura / 2, y + altura / 2],
  };
};

/** How many layers may still be painted now. */
let vagas = Number.POSITIVE_INFINITY;

/**
 * Paints a later picture without showing it, and makes at most one of the layers that it needs. So no single picture is
 * late because it has to make all of them.
 */
export const ensaiar = (ctx: Pincel, pintar: () => void): void => {
  ctx.save();
  ctx.globalAlpha = 0;
  vagas = 1;
  try {
    pintar();
  } finally {
    vagas = Number.POSITIVE_INFINITY;
    ctx.restore();
  }
};

/** `chave` names everything that the layer shows. */
export const camada = (ctx: Pincel, chave: readonly unknown[], desenhar: () => Desenho): Camada => {
  const inteira = JSON.stringify([ctx.canvas.width, ctx.canvas.height, ...chave]);
  let pronta = prontas.get(inteira);
  if (!pronta) {
    if (vagas <= 0) return VAZIA;
    vagas--;
    pronta = pintarCamada(ctx, desenhar());
  }
  // The layer that was used last stands last.
  prontas.delete(inteira);
  prontas.set(inteira, pronta);
  const [maisVelha] = prontas;
  if (maisVelha && prontas.size > MAXIMO) soltar(...maisVelha);
  return pronta;
};

export const colocar = (
  ctx: Pincel,
  { folha, x, y, largura, altura, eixo: [eixoX, eixoY] }: Camada,
  { alfa = 1, dx = 0, dy = 0, escala = 1, giro = 0, suave = true } = {},
): void => {
  if (alfa * ctx.globalAlpha <= 0 || !folha) return;
  ctx.save();
  ctx.globalAlpha *= alfa;
  ctx.translate(eixoX + dx, eixoY + dy);
  ctx.rotate(giro);
  ctx.scale(escala, escala);
  ctx.imageSmoothingEnabled = suave;
  ctx.drawImage(folha, x - eixoX, y - eixoY, largura, altura);
  ctx.restore();
};
