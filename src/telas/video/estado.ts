import type { TelaDeDentro } from '../../casca/contrato';
import type { PlanoDoVideo } from '../../video/plano';
import type { EntradaDoVideo, OfertaDoVideo, SituacaoDoVideo, VideoFeito } from './contrato';

/** The video's screen is open. The video itself outlives this record, so a person who comes back finds it. */
export interface TelaDoVideo {
  t: 'video';
  volta: TelaDeDentro;
}

export interface OpcoesDoVideo extends Omit<EntradaDoVideo, 'productIds' | 'galleryTrack'> {
  /** The track of the TVs' gallery; set only with the music "GALERIA". */
  galleryTrack: string | null;
}

export type FolhaDeEscolha = 'tema' | 'formato' | 'locucao' | 'musica' | 'trocar' | 'feitos';
export type FolhaDoVideo =
  | { t: FolhaDeEscolha }
  /** The sheet that tells what the store answers for when the video is published. `marcado`: the person accepts it. */
  | { t: 'antes'; marcado: boolean }
  | { t: 'gerando'; passo: string; fracao: number }
  /** `ainda`: the video may still be made without a voice, or it is made and has only to be registered. */
  | { t: 'erro'; texto: string; ainda: 'sem-voz' | 'registrar' | null };

/** A video on this device, registered at the store. */
export interface VideoPronto {
  registro: VideoFeito;
  plan: PlanoDoVideo;
  filme: Blob;
  /** Addresses in memory of the film and of its still picture, until the video is let go. */
  url: string;
  capa: string | null;
  nome: string;
  nota: { certo: boolean; texto: string } | null;
  legenda: string;
  copiado: boolean;
  tocando: boolean;
  /** The video is being shared or saved. */
  ocupado: boolean;
}

export interface EstadoDoVideoApp {
  /**
   * What the store last said of offers and videos, and why there is nothing newer. It stays while the store is asked
   * again.
   */
  dados: SituacaoDoVideo | null;
  erro: string | null;
  /** Product ids in the order in which they were marked, which is the video's. */
  escolhidos: readonly string[];
  opcoes: OpcoesDoVideo;
  /** The plan of the current choice, and how long its video will be. */
  previa: { plan: PlanoDoVideo; duracao: number } | null;
  tocando: boolean;
  folha: FolhaDoVideo | null;
  aviso: string | null;
  /** Who made the built-in track; null until somebody looks at the music. */
  credito: string | null;
  pronto: VideoPronto | null;
}

export const ofertasEscolhidas = ({
  dados,
  escolhidos,
}: Pick<EstadoDoVideoApp, 'dados' | 'escolhidos'>): OfertaDoVideo[] =>
  escolhidos.flatMap(id => dados?.offers.find(o => o.productId === id) ?? []);

export const estadoVideoAppInicial = (): EstadoDoVideoApp => ({
  dados: null,
  erro: null,
  escolhidos: [],
  opcoes: {
    theme: 'AUTO',
    voice: 'FRANCISCA',
    music: 'ANIMADA_1',
    showFrom: true,
    showAddress: true,
    galleryTrack: null,
  },
  previa: null,
  tocando: false,
  folha: null,
  aviso: null,
  credito: null,
  pronto: null,
});
