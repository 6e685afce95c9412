import type { Cofre, Sessao } from '../aparelho/cofre';
import { identidadeDoVinculo, type Registro } from '../aparelho/vinculos';
import { FRASES_NUVEM } from './frases';
import type { PessoaLida } from './nuvem';
import { FalhaDaLoja } from './resultado';

/** Who is in: the login at the store and the last person read. A person never outlives the login. */
export const criarQuem = (cofre: Cofre, agora: () => Date) => {
  /** Undefined until the vault was asked. */
  let sessao: Sessao | null | undefined;
  /**
   * Since this app was opened, somebody was in with a login of their own. Without its token the store
   * takes a call as coming from the person the device was paired for, who may have more rights: what one
   * person began never goes on as another.
   */
  let comLogin = false;
  let lida: PessoaLida | null = null;
  const ouvintes: (() => void)[] = [];

  const esquecer = async () => {
    sessao = null;
    lida = null;
    // The passkey only unlocked this login. What a failing vault keeps ends by its own expiry.
    await Promise.allSettled([cofre.guardarSessao?.(null), cofre.guardarCredencial?.(null)]);
  };

  /** Not by the person's own will. Told before the vault has answered, so that no tap slips in between. */
  const acabar = async () => {
    const esquecida = esquecer();
    for (const ouvinte of ouvintes) ouvinte();
    await esquecida;
  };

  const guardarSessao = async (nova: Sessao) => {
    sessao = nova;
    // Without a vault that keeps it, the login lasts while the app is open.
    await cofre.guardarSessao?.(nova).catch(() => {});
  };

  return {
    esquecer,
    /** The store has no logins, or none any more: from now on the pairing alone says who this is. */
    async semLogin() {
      comLogin = false;
      sessao = null;
      lida = null;
      await cofre.guardarSessao?.(null).catch(() => {});
    },
    acabar,
    aoSessaoAcabar(ouvinte: () => void) {
      ouvintes.push(ouvinte);
    },
    guardarSessao,
    pessoaLida: () => lida,
    guardarPessoa(nova: PessoaLida | null) {
      lida = nova;
    },
    /** The login that counts at this store, null where none is needed. One for another store waits for its turn. */
    async sessao(vinculo: Registro): Promise<Sessao | null> {
      if (sessao === undefined) {
        const guardada = (await cofre.lerSessao?.()) ?? null;
        // Somebody may have gone in or out while the vault was read.
        if (sessao === undefined) sessao = guardada;
      }
      const daqui = sessao?.vinculo === identidadeDoVinculo(vinculo) ? sessao : null;
      comLogin ||= daqui !== null;
      if (!comLogin) return null;
      const venceu = daqui && Date.parse(daqui.expiraEm) <= agora().getTime();
      if (daqui && !venceu) return daqui;
      if (venceu) await acabar();
      throw new FalhaDaLoja(FRASES_NUVEM.SESSION_EXPIRED, 401, 'SESSION_EXPIRED');
    },
  };
};
