import type { TelaDeDentro } from '../../casca/contrato';
import type { criarVez } from '../../kit/vez';
import type { ProdutoDaFoto } from '../../porta/produto';
import type { PaginaSemFoto } from './contrato';
import type { FotoTratada } from './fundo.worker';

/** A photo that the store takes: it is good enough, and small enough to send. */
export type FotoBoa = FotoTratada & { base64: string };

/** Each step that is shown is a new record: an answer that finds another record in its place comes too late. */
export type PassoDaFoto =
  | {
      t: 'camera';
      erro: string | null;
      /** The camera did not open, or was not allowed. It is tried again only when the person taps the shutter. */
      fechada: boolean;
    }
  | { t: 'tratando' }
  | { t: 'resultado'; foto: FotoBoa; enviando: boolean; erro: string | null }
  | { t: 'ruim'; foto: FotoTratada };

/** One product before the camera. */
export interface TelaDaFoto {
  t: 'foto';
  readonly produto: ProdutoDaFoto;
  passo: PassoDaFoto;
  readonly volta: TelaDeDentro | null;
  /** The answer to a save got lost, and no later one has told whether the photo is in the catalogue. */
  incerta: boolean;
  /**
   * Tells the screen that opened the camera that the photo is in the catalogue. Null when it may be there: the answer
   * got lost, and the person has left.
   */
  aoSalvar(foto: FotoBoa | null): void;
}

export interface ProdutoFeito extends ProdutoDaFoto {
  /** A small picture: with the photos themselves each redraw would build megabytes of markup. */
  miniatura: string;
}

/** The products without a photo, one after the other. */
export interface Mutirao {
  readonly novaPagina: ReturnType<typeof criarVez>;
  /** The last page of products that came. */
  vista: PaginaSemFoto | null;
  /** The products photographed since the drive was opened, the newest first. */
  feitas: readonly ProdutoFeito[];
  /** The page that was last asked for. */
  pedida: number;
  carregando: boolean;
  /** A code is being read, or its product looked for. */
  lendo: boolean;
  erro: string | null;
}

export interface TelaDoMutirao {
  t: 'mutirao';
  m: Mutirao;
  readonly volta: TelaDeDentro | null;
}

export type TelaDasFotos = TelaDaFoto | TelaDoMutirao;
