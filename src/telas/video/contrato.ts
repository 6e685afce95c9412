import * as v from 'valibot';
import { dia, lista, numeroLido, numeroOuNada, seVier, sim, texto, textoOuNada } from '../../porta/esquemas';
import type { ResultadoDaPorta } from '../../porta/resultado';
import type { PlanoDoVideo } from '../../video/plano';

const quantos = v.fallback(v.number(), 0);
const unidades = v.fallback(v.nullable(numeroLido), null);

// ---- what the store says about its offers and videos ----

const ofertaDoVideo = v.object({
  productId: v.string(),
  name: v.string(),
  /** The price before the offer, in whole cents. */
  fromCents: numeroOuNada,
  toCents: v.number(),
  endsOn: dia,
  lotQty: unidades,
  onHand: unidades,
  lowStock: sim,
  photoSha256: textoOuNada,
  klass: texto,
  /** Why the store keeps the offer out of videos. */
  block: textoOuNada,
});
export type OfertaDoVideo = v.InferOutput<typeof ofertaDoVideo>;

export const videoFeito = v.object({
  videoId: v.string(),
  createdAt: texto,
  createdBy: texto,
  offers: quantos,
  voice: texto,
  lastEndsOn: dia,
  /** "PREPARADO" until the finished file is registered, then "PRONTO". */
  status: v.string(),
  sha256: textoOuNada,
  bytes: numeroOuNada,
  durationMs: numeroOuNada,
  expired: sim,
  stockMode: textoOuNada,
});
export type VideoFeito = v.InferOutput<typeof videoFeito>;

const faixaDaGaleria = v.object({ id: v.string(), kind: v.string(), name: texto });

export const situacaoDoVideo = v.object({
  /** The store's day, by which a video expires. */
  today: dia,
  canGenerate: sim,
  /** Videos with a voice: how many in a month, and how many are left of them. */
  voice: v.fallback(v.object({ status: v.string(), limit: quantos, remaining: quantos }), {
    status: 'DESLIGADA',
    limit: 0,
    remaining: 0,
  }),
  autoTheme: textoOuNada,
  offers: lista(ofertaDoVideo),
  /** The videos that were made, the newest first. */
  videos: v.fallback(lista(videoFeito), []),
  stockMode: textoOuNada,
  /** Tracks of the TVs' gallery, where the store lets videos use them. */
  music: v.fallback(v.object({ videoKey: sim, tracks: lista(faixaDaGaleria) }), { videoKey: false, tracks: [] }),
});
export type SituacaoDoVideo = v.InferOutput<typeof situacaoDoVideo>;

// ---- the plan of a video ----

const titulo = v.tuple([v.string(), v.string()]);
const aviso = v.object({ kind: v.picklist(['LEITE', 'ALCOOL']), text: v.string() });

/**
 * No field here has a fallback: a plan holds the words that the law or the store requires, so one that lacks any is
 * refused.
 */
export const planoDoVideo: v.GenericSchema<unknown, PlanoDoVideo> = v.object({
  videoId: v.string(),
  store: v.object({ name: v.string(), initials: v.string(), color: v.string(), place: v.nullable(v.string()) }),
  theme: v.object({ galleryId: v.nullable(v.string()), title: titulo }),
  voice: v.string(),
  music: v.string(),
  until: v.nullable(dia),
  lastEndsOn: dia,
  footer: v.string(),
  scenes: v.array(
    v.variant('kind', [
      v.object({ kind: v.literal('ABERTURA'), title: titulo, validityBadge: v.string() }),
      v.object({
        kind: v.literal('OFERTA'),
        index: v.number(),
        total: v.number(),
        offer: v.object({
          productId: v.string(),
          name: v.string(),
          sub: v.string(),
          fromText: v.nullable(v.string()),
          fromCents: v.nullable(v.number()),
          toInt: v.string(),
          toDec: v.string(),
          toCents: v.number(),
          perKg: v.boolean(),
          validity: v.string(),
          banner: v.nullable(aviso),
          photoSha256: v.nullable(v.string()),
          illustrative: v.boolean(),
        }),
      }),
      v.object({
        kind: v.literal('FECHO'),
        validityLine1: v.string(),
        validityLine2: v.string(),
        validityLine3: v.string(),
        address: v.nullable(v.string()),
        place: v.nullable(v.string()),
        aiNotice: v.nullable(v.string()),
      }),
    ]),
  ),
  galleryMusic: v.exactOptional(
    v.object({
      kind: v.string(),
      id: v.string(),
      sha256: v.string(),
      parts: numeroOuNada,
      between: v.number(),
      underVoice: v.number(),
    }),
  ),
});

// ---- what is asked of the store ----

export interface EntradaDoVideo {
  /** The products of the offers, in the order in which the video shows them. */
  productIds: readonly string[];
  theme: string;
  voice: string;
  music: string;
  showFrom: boolean;
  showAddress: boolean;
  /** The track of the TVs' gallery, only with the music "GALERIA". */
  galleryTrack?: string;
}

export interface EntradaDoPreparo extends EntradaDoVideo {
  accepted: true;
  /** The offers as the person saw them: the store refuses when one has changed. */
  expected: readonly Pick<OfertaDoVideo, 'productId' | 'toCents' | 'fromCents' | 'endsOn'>[];
}

export const respostaDaVoz = v.object({
  parts: v.array(v.object({ mark: v.string(), audioBase64: v.string() })),
  remaining: seVier(v.number()),
  limit: seVier(v.number()),
});
export type RespostaDaVoz = v.InferOutput<typeof respostaDaVoz>;

export const parteDaMusica = v.object({ sha256: v.string(), part: v.number(), audioBase64: v.string() });
export type ParteDaMusica = v.InferOutput<typeof parteDaMusica>;

export const fotoDaOferta = v.object({ contentType: v.string(), imageBase64: v.string() });
export type FotoDaOferta = v.InferOutput<typeof fotoDaOferta>;

export interface ConclusaoDoVideo {
  videoId: string;
  /** The checksum of the finished file. */
  sha256: string;
  bytes: number;
  width: number;
  height: number;
  durationMs: number;
}

export interface PortaDoVideo {
  estado(): Promise<ResultadoDaPorta<SituacaoDoVideo>>;
  previa(entrada: EntradaDoVideo): Promise<ResultadoDaPorta<PlanoDoVideo>>;
  preparar(entrada: EntradaDoPreparo): Promise<ResultadoDaPorta<PlanoDoVideo>>;
  /** The speech of one scene, counted from 0. */
  voz(cena: { videoId: string; scene: number }): Promise<ResultadoDaPorta<RespostaDaVoz>>;
  /** The store's own track, in parts counted from 0. */
  musica(parte: { videoId: string; part: number }): Promise<ResultadoDaPorta<ParteDaMusica>>;
  concluir(conclusao: ConclusaoDoVideo): Promise<ResultadoDaPorta<VideoFeito>>;
  foto(productId: string): Promise<ResultadoDaPorta<FotoDaOferta>>;
}
