import type { TelaDeDentro } from '../../casca/contrato';
import type { criarVez } from '../../kit/vez';
import type { ProdutoDaFoto } from '../../porta/produto';
import type { PaginaSemFoto } from './contrato';
import type { FotoTratada } from './fundo.worker';

/** One that the store takes. */
export type FotoBoa = FotoTratada & { base64: string };

/** A step lives as long as it is shown: an answer that finds another one in its place comes too late. */
export type PassoDaFoto =
  | {
      t: 'camera';
      erro: string | null;
      /** It was refused, and is asked for again only by the person. */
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
  /** An answer got lost, and no later one has told what the catalogue shows. */
  incerta: boolean;
  /** The photo is in the catalogue: for whoever asked for it. Null when it may be there, and the person has left it at that. */
  aoSalvar(foto: FotoBoa | null): void;
}

export interface ProdutoFeito extends ProdutoDaFoto {
  /** Small: with the photos themselves every redraw would build megabytes anew. */
  miniatura: string;
}

/** The products without a photo, one after the other. */
export interface Mutirao {
  readonly novaPagina: ReturnType<typeof criarVez>;
  /** The last page that came. */
  vista: PaginaSemFoto | null;
  /** Since the drive was opened, the newest first. */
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
