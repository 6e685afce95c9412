import type { Dia } from '../kit/dia.ts';

/**
 * The offers video as the store wrote it down. The phone makes a file of it, the shop's TVs draw it live.
 * Only what is read here is named; a plan carries more.
 */
export interface PlanoDoVideo {
  videoId: string;
  store: {
    name: string;
    initials: string;
    /** The store's colour: `#` and six hex digits. */
    color: string;
    place: string | null;
  };
  theme: {
    /** The theme whose picture lies behind everything; null: the store's colour. */
    galleryId: string | null;
    title: readonly [string, string];
  };
  voice: string;
  music: string;
  /** The last day of all offers; null when they end on different days. */
  until: Dia | null;
  lastEndsOn: Dia;
  footer: string;
  /** The scenes: the opening, each offer, the closing. */
  scenes: readonly CenaDoVideo[];
  /** The store's own track, only with the music "GALERIA". */
  galleryMusic?: MusicaDaGaleria;
}

export type CenaDoVideo = CenaAbertura | CenaOferta | CenaFecho;

export interface CenaAbertura {
  kind: 'ABERTURA';
  title: readonly [string, string];
  validityBadge: string;
}

export interface CenaOferta {
  kind: 'OFERTA';
  /** Which offer of the video it is, from 1. */
  index: number;
  total: number;
  offer: OfertaDaCena;
}

export interface CenaFecho {
  kind: 'FECHO';
  validityLine1: string;
  validityLine2: string;
  validityLine3: string;
  address: string | null;
  place: string | null;
  aiNotice: string | null;
}

export interface OfertaDaCena {
  productId: string;
  name: string;
  sub: string;
  /** The former price, such as `159,90`. */
  fromText: string | null;
  fromCents: number | null;
  toInt: string;
  toDec: string;
  toCents: number;
  perKg: boolean;
  validity: string;
  /** A notice that the law asks for. */
  banner: { kind: 'LEITE' | 'ALCOOL'; text: string } | null;
  photoSha256: string | null;
  illustrative: boolean;
}

export interface MusicaDaGaleria {
  /** "ARUVE": a track that comes with the app. Any other is the store's own, fetched in parts. */
  kind: string;
  id: string;
  sha256: string;
  parts: number | null;
  /** Gains of the music between the voice's sentences, and under them. */
  between: number;
  underVoice: number;
}

export const MOTOR_VIDEO = {
  fps: 30,
  largura: 1080,
  altura: 1920,
  /** Seconds that an offer stays at least, that its price does, and that an offer with a legal notice does. */
  minOferta: 6,
  minPor: 4,
  minLegal: 9,
  ganhoMusica: 0.16,
  taxaAudio: 48_000,
} as const;

/** One piece of speech, and the name of the moment that it starts. */
export interface ParteDaVoz {
  mark: string;
  audio: AudioBuffer;
}

/** When everything happens, in seconds. */
export interface LinhaDoTempo {
  /** The times of the scenes, in the order of the plan. */
  cenas: readonly TempoDaCena[];
  total: number;
  /** Sound does not cross to a worker: what is sent there has none. */
  falas: readonly { em: number; audio: AudioBuffer }[];
}

export interface TempoDaCena {
  inicio: number;
  duracao: number;
  /** The moments of the scene by their names, in seconds from its start. */
  marcas: Readonly<Record<string, number>>;
}

/** A picture that is ready to be drawn. */
export type Imagem = HTMLImageElement | HTMLCanvasElement | ImageBitmap | OffscreenCanvas;

export interface RecursosDoQuadro {
  /** The theme's portrait picture. */
  fundo: Imagem | null;
  /** The products' photos by their `photoSha256`. */
  fotos: ReadonlyMap<string, Imagem>;
}
