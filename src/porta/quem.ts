import type { Cofre, Sessao } from '../aparelho/cofre';
import { identidadeDoVinculo, type Registro } from '../aparelho/vinculos';
import type { PessoaLida } from './nuvem';

/** Who is in: the login at the store and the last person read. A person never outlives the login. */
export const criarQuem = (cofre: Cofre, agora: () => Date) => {
  /** Undefined until the vault was asked. */
  let sessao: Sessao | null | undefined;
  let lida: PessoaLida | null = null;
  const ouvintes: (() => void)[] = [];

  const esquecer = async () => {
    sessao = null;
    lida = null;
    // The passkey only unlocked this login. What a failing vault keeps ends by its own expiry.
    await Promise.allSettled([cofre.guardarSessao?.(null), cofre.guardarCredencial?.(null)]);
  };

  /** Not by the person's own will. */
  const acabar = async () => {
    await esquecer();
    for (const ouvinte of ouvintes) ouvinte();
  };

  const guardarSessao = async (nova: Sessao) => {
    sessao = nova;
    // Without a vault that keeps it, the login lasts while the app is open.
    await cofre.guardarSessao?.(nova).catch(() => {});
  };

  return {
    esquecer,
    acabar,
    aoSessaoAcabar(ouvinte: () => void) {
      ouvintes.push(ouvinte);
    },
    guardarSessao,
    pessoaLida: () => lida,
    guardarPessoa(nova: PessoaLida | null) {
      lida = nova;
    },
    /** The login that counts at this store. One made for another store waits until that is active. */
    async sessao(vinculo: Registro): Promise<Sessao | null> {
      if (sessao === undefined) {
        const guardada = (await cofre.lerSessao?.()) ?? null;
        // Somebody may have gone in or out while the vault was read.
        if (sessao === undefined) sessao = guardada;
      }
      if (sessao && Date.parse(sessao.expiraEm) <= agora().getTime()) await acabar();
      return sessao?.vinculo === identidadeDoVinculo(vinculo) ? sessao : null;
    },
  };
};
export type Quem = ReturnType<typeof criarQuem>;
