import type { GenericSchema } from 'valibot';
import type { Registro } from '../aparelho/vinculos';
import { ehObjeto, type Objeto } from '../kit/objeto';
import type { Pessoa } from './contrato';

/**
 * What a feature's port is made from: the signed road to the active store, and what all features share. Each feature
 * has a function that receives it and answers its slice of the port, and a line for that in `familias.ts`. Refusals
 * are `FalhaDaLoja`; `falhaApp` (resultado.ts) turns them into results.
 */
export interface Nuvem {
  /**
   * Reads a store route: what `esquema` (esquemas.ts) makes of its answer. Ids in a route are percent-encoded
   * by the caller. `sinal` gives the reading up.
   */
  ler<T>(rota: string, esquema: GenericSchema<unknown, T>, sinal?: AbortSignal): Promise<T>;
  /** Like `ler`, for what is read again and again: it leaves the connections free while the store is silent. */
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
   * The name of the person who is in; null while nobody is. What the device keeps for the store bears it, and is sent
   * and shown only while that person is in.
   */
  dono(): string | null;
  /** The legal entity in which this person quotes and collects. Fails for one who has none at this store. */
  cnpj(): Promise<string>;
}

/** The part of `Nuvem` that works for every paired store, also one that is not open. */
export type NuvemDaLoja = Pick<Nuvem, 'ler' | 'lerSempre' | 'chamar' | 'registro' | 'agora' | 'pessoaLida'>;

export interface PessoaLida {
  pessoa: Pessoa;
  /** The first of the person's legal entities. */
  cnpj: string | null;
}

export interface OpcoesDeEscrita {
  /**
   * What the write is about. It keeps independent actions on one route apart, so that one's lost answer never holds
   * back the next.
   */
  assunto?: string;
  /**
   * What the person saw, as far as the change rests on it, as the old price. Once they have seen something else, the
   * same change is a new write. Null where the body says it all, and a repeat hours later is still the same write.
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
