import type { GenericSchema } from 'valibot';
import type { Registro } from '../aparelho/vinculos';
import { ehObjeto, type Objeto } from '../kit/objeto';
import type { Pessoa } from './contrato';

/**
 * What an operation family gets: the signed road to the active store, and what all families share.
 * A family is a function that receives it and answers its members of `Porta`; `criarPortaNuvem` adds
 * it in one line. Refusals are `FalhaDaLoja`; `falhaApp` (resultado.ts) turns them into results.
 */
export interface Nuvem {
  /**
   * Reads a store route: what `esquema` (esquemas.ts) makes of its answer. Ids in a route are percent-encoded
   * by the caller. `sinal` gives the reading up.
   */
  ler<T>(rota: string, esquema: GenericSchema<unknown, T>, sinal?: AbortSignal): Promise<T>;
  /** The same for what is read again and again: it leaves the connections free while the store is silent. */
  lerSempre: Nuvem['ler'];
  /**
   * A write that the store cannot tell from its repeat; `criarSemRepetir` (sem-repetir.ts) is for those that
   * must not happen twice. The shape `T` is the store's promise for that route.
   */
  chamar<T>(metodo: 'POST', rota: string, corpo?: Objeto): Promise<T>;
  /**
   * A write that is done once however often it is repeated: it carries an `operationId` that is
   * remembered until the store settles it.
   */
  escrever<T>(rota: string, dados: Objeto, opcoes: OpcoesDeEscrita): Promise<T>;
  /** The active store. Its namespace keeps its offline records apart from other stores'. */
  registro(): Promise<Registro>;
  agora(): Date;
  /** The last person read; null since the store or the login changed. */
  pessoaLida(): PessoaLida | null;
  /**
   * Whose is what the device keeps for the store from now on: the name of who is in. What waits there is sent and
   * shown only under the login of its own person, and while nobody is in (null) not at all.
   */
  dono(): string | null;
  /** The legal entity in which this person quotes and collects. Fails for one who has none at this store. */
  cnpj(): Promise<string>;
}

/** As much of it as reaches any paired store, also one that is not open. */
export type NuvemDaLoja = Pick<Nuvem, 'ler' | 'lerSempre' | 'chamar' | 'registro' | 'agora' | 'pessoaLida'>;

export interface PessoaLida {
  pessoa: Pessoa;
  /** The first of the person's legal entities. */
  cnpj: string | null;
}

export interface OpcoesDeEscrita {
  /** Keeps independent actions on one route apart, so that one's lost answer never holds back the next. */
  assunto?: string;
  /**
   * What the person had before them, as far as the change rests on it: who has seen another since then does a new
   * thing, though it be the same change. Null where the body says it all, and a repeat after hours is the same act.
   */
  visto: string | null;
  /** For personal data: only a fingerprint of what was sent stays on the device. */
  semDados?: boolean;
}

/** An answer of the cloud; status 0 when none came. A body that is not a record reads as an empty one. */
export interface Resposta {
  status: number;
  corpo: Objeto;
}

export const aceita = ({ status }: Pick<Resposta, 'status'>) => status >= 200 && status <= 299;

/** Why a request was refused: `reason`, and what goes with it. */
export const detalhesDe = ({ corpo }: Resposta): Objeto => (ehObjeto(corpo.details) ? corpo.details : {});

/** The refusal's code, when it has one. */
export const motivoDe = (resposta: Resposta): string | null => {
  const { reason } = detalhesDe(resposta);
  return typeof reason === 'string' ? reason : null;
};
