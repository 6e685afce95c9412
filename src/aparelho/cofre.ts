import type { PessoaLida, Resposta } from '../porta/nuvem';
import { criarBanco } from './banco';
import { identidadeDoVinculo, type Registro } from './vinculos';

/** A login at the store. It holds a token, never the password. */
export interface Sessao {
  token: string;
  expiraEm: string;
  pessoa: string;
  perfil: string;
  loja: string;
  /** The identity of the link that the login was made for; under any other link the login does not count. */
  vinculo: string;
  entrouEm: string;
  /** This device asked for the password at each opening. A fingerprint set up since may be anybody's. */
  soSenha?: true;
  /** What the store last said of a person who must get in without a network too, and when. */
  pessoaDeHoje?: (PessoaLida & { em: string }) | null;
}

/** Who this device is: its key, its stores and which of them is active, its login. Never any data of a store. */
export interface Cofre {
  lerChave(): Promise<CryptoKeyPair | null>;
  guardarChave(par: CryptoKeyPair): Promise<void>;
  lerRegistro(): Promise<Registro | null>;
  /**
   * Saves a store and makes it the active one; null removes the active one. `mudarOutros` changes the records of the
   * other stores in the same step.
   */
  guardarRegistro(registro: Registro | null, mudarOutros?: (outro: Registro) => Registro): Promise<void>;
  // All below is optional, for the port to another store than the open one has a vault without it.
  /**
   * Saves a store and leaves the active one as it is; where none is active, this one becomes it. Saves nothing where
   * the store is known already and the device has another id there.
   */
  guardarAoLado?(registro: Registro): Promise<void>;
  lerCredencial?(): Promise<string | null>;
  guardarCredencial?(id: string | null): Promise<void>;
  lerSessao?(): Promise<Sessao | null>;
  guardarSessao?(sessao: Sessao | null): Promise<void>;
  /**
   * Replaces the stored login by what `mudar` makes of it, in one step: no other window writes in between. Null deletes
   * the login and its passkey, undefined leaves both as they are.
   */
  mudarSessao?(mudar: (guardada: Sessao | null) => Sessao | null | undefined): Promise<void>;
  /** The answer by which a store told this person that they are blocked; null once it has taken a call of theirs. */
  lerBloqueio?(de: string): Promise<Resposta | null>;
  guardarBloqueio?(de: string, recusa: Resposta | null): Promise<void>;
  lerRegistros?(): Promise<Registro[]>;
  /** Makes a known store the active one; false when it is not known. */
  selecionarRegistro?(identidade: string): Promise<boolean>;
}
type CofreCompleto = Required<Cofre>;
type CofreSimples = Omit<CofreCompleto, 'lerRegistros' | 'selecionarRegistro' | 'guardarAoLado'>;

export interface EstadoDosVinculos {
  versao: 2;
  ativo: string | null;
  registros: Registro[];
}

/** The records of the vault by their keys. */
interface Guardados {
  chave: CryptoKeyPair;
  /** The record of an older vault, which knew a single store. It is copied into `vinculos` once, and left here. */
  registro: Registro;
  vinculos: EstadoDosVinculos;
  sessao: Sessao;
  credencial: string;
  [bloqueio: `bloqueio ${string}`]: Resposta;
}
const DO_LOGIN = ['sessao', 'credencial'] as const;

interface Arquivo {
  ler<C extends keyof Guardados>(chave: C): Promise<Guardados[C] | null>;
  /** Stores the record; null deletes it. */
  gravar<C extends keyof Guardados>(chave: C, valor: Guardados[C] | null): Promise<void>;
  mudarSessao: CofreCompleto['mudarSessao'];
}

/**
 * Makes a vault for many stores out of one that knows a single store. Each operation reads, changes and writes the
 * whole state before the next one starts, so that none undoes another.
 */
export const cofreComVinculos = (
  simples: CofreSimples,
  lerEstado: () => Promise<EstadoDosVinculos | null>,
  gravarEstado: (estado: EstadoDosVinculos) => Promise<void>,
): CofreCompleto => {
  let anterior: Promise<unknown> = Promise.resolve();

  const migrar = async (): Promise<EstadoDosVinculos> => {
    const unico = await simples.lerRegistro();
    const estado: EstadoDosVinculos = {
      versao: 2,
      ativo: unico && identidadeDoVinculo(unico),
      registros: unico ? [unico] : [],
    };
    await gravarEstado(estado);
    return estado;
  };

  const naVez = <T>(operacao: (estado: EstadoDosVinculos) => T | Promise<T>): Promise<T> => {
    const esta = anterior.then(async () => operacao((await lerEstado()) ?? (await migrar())));
    anterior = esta.catch(() => {});
    return esta;
  };

  /** The list with this record in the place of the store's earlier one, or at the end. */
  const incluir = (registros: readonly Registro[], registro: Registro) => {
    const ehEste = (r: Registro) => identidadeDoVinculo(r) === identidadeDoVinculo(registro);
    return registros.some(ehEste) ? registros.map(r => (ehEste(r) ? registro : r)) : [...registros, registro];
  };

  return {
    ...simples,
    lerRegistro: () => naVez(e => e.registros.find(r => identidadeDoVinculo(r) === e.ativo) ?? null),
    lerRegistros: () => naVez(e => [...e.registros]),
    guardarRegistro: (registro, mudarOutros = outro => outro) =>
      naVez(({ versao, ativo, registros }) => {
        if (!registro) {
          const outros = registros.filter(r => identidadeDoVinculo(r) !== ativo);
          return gravarEstado({ versao, ativo: null, registros: outros });
        }
        const todos = incluir(registros.map(mudarOutros), registro);
        return gravarEstado({ versao, ativo: identidadeDoVinculo(registro), registros: todos });
      }),
    guardarAoLado: registro =>
      naVez(async ({ versao, ativo, registros }) => {
        const identidade = identidadeDoVinculo(registro);
        const antes = registros.find(r => identidadeDoVinculo(r) === identidade);
        if (antes && antes.deviceId !== registro.deviceId) return;
        await gravarEstado({ versao, ativo: ativo ?? identidade, registros: incluir(registros, registro) });
      }),
    selecionarRegistro: identidade =>
      naVez(async estado => {
        if (!estado.registros.some(r => identidadeDoVinculo(r) === identidade)) return false;
        await gravarEstado({ ...estado, ativo: identidade });
        return true;
      }),
  };
};

const cofreSobre = ({ ler, gravar, mudarSessao }: Arquivo): CofreCompleto =>
  cofreComVinculos(
    {
      lerChave: () => ler('chave'),
      guardarChave: par => gravar('chave', par),
      lerRegistro: () => ler('registro'),
      guardarRegistro: registro => gravar('registro', registro),
      lerCredencial: () => ler('credencial'),
      guardarCredencial: id => gravar('credencial', id),
      lerSessao: () => ler('sessao'),
      guardarSessao: sessao => gravar('sessao', sessao),
      mudarSessao,
      lerBloqueio: de => ler(`bloqueio ${de}`),
      guardarBloqueio: (de, recusa) => gravar(`bloqueio ${de}`, recusa),
    },
    () => ler('vinculos'),
    estado => gravar('vinculos', estado),
  );

/** A vault in memory alone, for tests. */
export const cofreEmMemoria = (): CofreCompleto => {
  const guardados: Partial<Guardados> = {};
  return cofreSobre({
    ler: async chave => guardados[chave] ?? null,
    gravar: async (chave, valor) => {
      if (valor === null) delete guardados[chave];
      else guardados[chave] = valor;
    },
    mudarSessao: async mudar => {
      const nova = mudar(guardados.sessao ?? null);
      if (nova) guardados.sessao = nova;
      if (nova === null) for (const chave of DO_LOGIN) delete guardados[chave];
    },
  });
};

const COLECAO = 'aparelho';

/**
 * The vault of this browser. On a full disk the browser may close the database and not open it again: then the vault
 * answers what this page last read or wrote, so that whoever is in can go on working.
 */
export const cofreIndexedDb = (nome = 'aruve-app'): CofreCompleto => {
  const usar = criarBanco(nome, banco => banco.createObjectStore(COLECAO));
  const sabidos: { [C in keyof Guardados]?: Guardados[C] | null } = {};
  return cofreSobre({
    ler: async chave => {
      try {
        const lido = (await usar('readonly', t => t.objectStore(COLECAO).get(chave))) ?? null;
        sabidos[chave] = lido;
        return lido;
      } catch (falha) {
        const sabido = sabidos[chave];
        if (sabido === undefined) throw falha;
        return sabido;
      }
    },
    gravar: async (chave, valor) => {
      await usar<unknown>('readwrite', t => {
        const colecao = t.objectStore(COLECAO);
        return valor === null ? colecao.delete(chave) : colecao.put(valor, chave);
      });
      sabidos[chave] = valor;
    },
    mudarSessao: async mudar => {
      const mudados = await usar('readwrite', t => {
        const colecao = t.objectStore(COLECAO);
        const guardada: IDBRequest<Sessao | undefined> = colecao.get('sessao');
        const fim: { result: typeof sabidos } = { result: {} };
        guardada.onsuccess = () => {
          const nova = mudar(guardada.result ?? null);
          if (nova) colecao.put(nova, 'sessao');
          if (nova === null) for (const chave of DO_LOGIN) colecao.delete(chave);
          fim.result = nova === null ? { sessao: null, credencial: null } : { sessao: nova ?? guardada.result ?? null };
        };
        return fim;
      });
      Object.assign(sabidos, mudados);
    },
  });
};
