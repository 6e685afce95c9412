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
  /** The portfolio, where it had to be read to find out who the collector is. */
  readonly lida?: Copia<CarteiraDeCobranca>;
}

export const dele = ({ eu }: Ronda, recibo: ReciboDeCobranca) => recibo.collector.userId === eu.userId;

export const rotaDaCarteira = (hoje: string) => `${EU}/portfolio?today=${hoje}`;
export const rotaDaFicha = (customerId: string, hoje: string) =>
  `${EU}/customers/${encodeURIComponent(customerId)}?today=${hoje}`;

/** Asks the store, and keeps a copy of its answer for when it does not answer. */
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

/** Asks the store. Without an answer the copy of the last one is used. */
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
  /** The collectors by login. The storage has only the latest login, which may be that of another window. */
  const conhecidos = new Map<string, Cobrador>();

  const quemEsta = async () => {
    const p = await presenca();
    const g = criarGuardados(p.namespace, gaveta, agora);
    const eu = conhecidos.get(p.login) ?? g.quem(p.login);
    if (eu) conhecidos.set(p.login, eu);
    return { p, g, eu };
  };

  /** Reads the portfolio, for only the store knows which collector a login is. */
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
    /** Each operation begins with this, for the login may have changed since. Fails while nobody is logged in. */
    async comecar(): Promise<Ronda> {
      const ronda = await identificar();
      ronda.g.assumir(() => cnpjsDaCarteira(ronda));
      return ronda;
    },
    /** Answers from the phone's copies alone; null if it has none for this collector. */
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
