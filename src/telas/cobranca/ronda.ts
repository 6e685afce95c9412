import type { GenericSchema } from 'valibot';
import { diaLocal } from '../../kit/dia';
import { criarJunto } from '../../kit/junto';
import type { Gaveta } from '../../porta/gaveta';
import type { Presenca } from '../../porta/presenca';
import { semResposta } from '../../porta/resultado';
import { type CarteiraDeCobranca, type Cobrador, carteiraDeCobranca, type ReciboDeCobranca } from './contrato';
import { type Copia, criarGuardados, type Guardados } from './guardados';

export const EU = '/v1/collections/me';

/** Who collects, under which login, and what the phone keeps for them. */
export interface Ronda {
  readonly p: Presenca;
  readonly g: Guardados;
  readonly eu: Cobrador;
  /** The portfolio, where it had to be read to know who this is. */
  readonly lida?: Copia<CarteiraDeCobranca>;
}

export const dele = ({ eu }: Ronda, recibo: ReciboDeCobranca) => recibo.collector.userId === eu.userId;

export const rotaDaCarteira = (hoje: string) => `${EU}/portfolio?today=${hoje}`;
export const rotaDaFicha = (customerId: string, hoje: string) =>
  `${EU}/customers/${encodeURIComponent(customerId)}?today=${hoje}`;

/** Asks the store, and keeps what it says for where it does not answer. */
export const perguntar = async <T>(
  { p, g, eu }: Ronda,
  nome: string,
  rota: string,
  esquema: GenericSchema<unknown, T>,
  sinal?: AbortSignal,
): Promise<Copia<T>> => {
  const leitura = g.novaLeitura();
  const dados = await p.ler(rota, esquema, sinal);
  return g.guardarCopia(nome, esquema, { ...leitura, de: eu.userId, dados });
};

/** What the store said last, if it said it to this collector. */
export const copiaDele = <T>({ g, eu }: Ronda, nome: string, esquema: GenericSchema<unknown, T>): Copia<T> | null => {
  const copia = g.copia(nome, esquema);
  return copia?.de === eu.userId ? copia : null;
};

const cnpjsDaCarteira = (ronda: Ronda): string[] =>
  copiaDele(ronda, 'carteira', carteiraDeCobranca)?.dados.items.map(i => i.fiscalEstablishmentId) ?? [];

/** Without an answer the last one serves. */
export const consultar = async <T>(
  ronda: Ronda,
  nome: string,
  rota: string,
  esquema: GenericSchema<unknown, T>,
  sinal?: AbortSignal,
) => {
  try {
    return await perguntar(ronda, nome, rota, esquema, sinal);
  } catch (falha) {
    const copia = semResposta(falha) && copiaDele(ronda, nome, esquema);
    if (copia) return copia;
    throw falha;
  }
};

export const criarRondas = (presenca: () => Promise<Presenca>, gaveta: Gaveta<unknown>, agora: () => Date) => {
  const umaVezPorLogin = criarJunto<Copia<CarteiraDeCobranca>>();
  /** By their logins. The phone remembers the latest one alone, which may be another window's. */
  const conhecidos = new Map<string, Cobrador>();

  const quemEsta = async () => {
    const p = await presenca();
    const g = criarGuardados(p.namespace, gaveta, agora);
    const eu = conhecidos.get(p.login) ?? g.quem(p.login);
    if (eu) conhecidos.set(p.login, eu);
    return { p, g, eu };
  };

  /** Only the store knows which collector a login is. */
  const apresentar = async (p: Presenca, g: Guardados) => {
    const leitura = g.novaLeitura();
    const dados = await p.ler(rotaDaCarteira(diaLocal(agora())), carteiraDeCobranca);
    conhecidos.set(p.login, dados.collector);
    g.lembrarQuem(p.login, dados.collector);
    return g.guardarCopia('carteira', carteiraDeCobranca, { ...leitura, de: dados.collector.userId, dados });
  };

  const identificar = async (): Promise<Ronda> => {
    const { p, g, eu } = await quemEsta();
    if (eu) return { p, g, eu };
    const lida = await umaVezPorLogin(p.login, () => apresentar(p, g));
    return { p, g, eu: lida.dados.collector, lida };
  };

  return {
    /** Each operation begins so, for the login may have ended. Fails while nobody is in. */
    async comecar(): Promise<Ronda> {
      const ronda = await identificar();
      ronda.g.assumir(() => cnpjsDaCarteira(ronda));
      return ronda;
    },
    /** Asks no store. Null where only a store could tell. */
    async lembrar<T, R>(
      nome: string,
      esquema: GenericSchema<unknown, T>,
      completar: (ronda: Ronda, copia: Copia<T>) => R,
    ) {
      const { eu, ...resto } = await quemEsta();
      const ronda = eu && { ...resto, eu };
      const copia = ronda && copiaDele(ronda, nome, esquema);
      return copia && completar(ronda, copia);
    },
  };
};
