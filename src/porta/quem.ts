import type { Cofre, Sessao } from '../aparelho/cofre';
import { identidadeDoVinculo, type Registro } from '../aparelho/vinculos';
import { FRASES_NUVEM } from './frases';
import type { PessoaLida, Resposta } from './nuvem';
import { FalhaDaLoja } from './resultado';

/** Who is in: the login at the store and the last person read. A person never outlives the login. */
export const criarQuem = (cofre: Cofre, agora: () => Date) => {
  /** The login of this window; undefined until the vault was asked. */
  let sessao: Sessao | null | undefined;
  /** The vault does not have this window's login, being full or told to forget it: it lasts as long as the page. */
  let soAqui = false;
  /**
   * Since this app was opened, somebody was in with a login of their own. Without its token the store
   * takes a call as coming from the person the device was paired for, who may have more rights: what one
   * person began never goes on as another.
   */
  let comLogin = false;
  let pessoaLida: PessoaLida | null = null;
  /** When the device was paired. Where the store has no logins that says who is in, and a new pairing puts them out. */
  let pareadoEm: string | null = null;
  /** The refusals of blocked people that a full vault did not take. */
  const soAquiBloqueados = new Map<string, Resposta>();
  const ouvintes: (() => void)[] = [];
  /** Done once the vault has deleted the login that is over. */
  let esquecida: Promise<unknown> | undefined;

  /** `ehSua`: whether the vault's login is the one to delete. Somebody else may have come in by another window. */
  const esquecer = (ehSua: (guardada: Sessao) => boolean) => {
    sessao = null;
    pessoaLida = null;
    // A login that a failing vault does not delete ends by its own expiry.
    esquecida = cofre.mudarSessao?.(g => (!g || ehSua(g) ? null : undefined)).catch(() => {});
    return esquecida;
  };

  /** Ends a login that the person did not end. Listeners are told before the vault answers: no tap gets in between. */
  const acabar = async () => {
    const token = sessao?.token;
    void esquecer(g => g.token === token);
    for (const ouvinte of ouvintes) ouvinte();
    await esquecida;
  };

  /** All windows share the vault. If another one logged out, or logged somebody else in, this login ends too. */
  const atual = async (): Promise<Sessao | null> => {
    const antes = sessao;
    const guardada = (await cofre.lerSessao?.()) ?? null;
    // If these differ, this window has logged in or out while the vault was read, and what was read is out of date.
    if (sessao === antes) {
      if (antes === undefined || guardada?.token === antes?.token) sessao = guardada;
      else if (antes && !soAqui && guardada?.pessoa !== antes.pessoa) await acabar();
    }
    return sessao ?? null;
  };

  /** Adds to a login what the store has said of its person since. */
  const renovar = async ({ token }: Sessao, mudanca: Partial<Sessao>) => {
    if (sessao?.token === token) sessao = { ...sessao, ...mudanca };
    await cofre.mudarSessao?.(g => (g?.token === token ? { ...g, ...mudanca } : undefined)).catch(() => {});
  };

  return {
    acabar,
    aoSessaoAcabar(ouvinte: () => void) {
      ouvintes.push(ouvinte);
    },
    /**
     * The person logs out. The vault forgets the login at once, and with it their other windows are out. In this window
     * it counts until the page ends, for what is still being sent.
     */
    async sair() {
      const dela = await atual().catch(() => null);
      soAqui = true;
      await cofre.mudarSessao?.(g => (!g || g.pessoa === dela?.pessoa ? null : undefined)).catch(() => {});
      return dela;
    },
    /**
     * The page is ending: nobody is in any more, and nobody comes in here. Resolves once the next page finds no login
     * that is over.
     */
    async encerrar() {
      sessao = null;
      pessoaLida = null;
      comLogin = true;
      await esquecida;
    },
    /** The store has no logins, or none any more: from now on the pairing alone says who this is. */
    async semLogin() {
      const token = (await atual().catch(() => null))?.token;
      comLogin = false;
      pessoaLida = null;
      if (token) await esquecer(g => g.token === token);
    },
    /** The device was paired, perhaps for somebody else. Fails where the vault does not delete the earlier login. */
    async novasMaos() {
      await cofre.mudarSessao?.(() => null);
      sessao = null;
      pessoaLida = null;
    },
    async guardarSessao(nova: Sessao) {
      sessao = nova;
      soAqui = true;
      comLogin = true;
      try {
        // Somebody else's login is deleted first: a vault too full for the new one must not keep it.
        await cofre.mudarSessao?.(g => (g?.pessoa === nova.pessoa ? undefined : null));
        await cofre.guardarSessao?.(nova);
        soAqui = false;
      } catch {
        // Without a vault that keeps it, the login lasts while the app is open.
      }
    },
    renovar,
    /** The store turned this person away: `pessoaDeHoje` must not let them in when the phone is off the network. */
    async recusar() {
      const dela = await atual().catch(() => null);
      if (dela) await renovar(dela, { pessoaDeHoje: null });
    },
    /** The refusal that told this person, in whichever window, that they are blocked. */
    bloqueio: async (de: string) =>
      // A full phone's vault may not be read any more. Then the store itself says whether they are blocked.
      soAquiBloqueados.get(de) ?? (await cofre.lerBloqueio?.(de).catch(() => null)) ?? null,
    async bloquear(de: string, recusa: Resposta) {
      await cofre.guardarBloqueio?.(de, recusa).catch(() => soAquiBloqueados.set(de, recusa));
    },
    async desbloquear(de: string) {
      soAquiBloqueados.delete(de);
      await cofre.guardarBloqueio?.(de, null).catch(() => {});
    },
    pessoaLida: () => pessoaLida,
    guardarPessoa(nova: PessoaLida | null) {
      pessoaLida = nova;
    },
    /** The login that counts at this store, null where none is needed. One at another store is left as it is. */
    async sessao(vinculo: Registro): Promise<Sessao | null> {
      const dela = await atual();
      const daqui = dela?.vinculo === identidadeDoVinculo(vinculo) ? dela : null;
      comLogin ||= daqui !== null;
      const acabou = daqui
        ? Date.parse(daqui.expiraEm) <= agora().getTime()
        : comLogin || (pessoaLida !== null && (vinculo.alheio || vinculo.pareadoEm !== pareadoEm));
      pareadoEm = vinculo.pareadoEm;
      if (!acabou) return daqui;
      if (daqui || !comLogin) await acabar();
      throw new FalhaDaLoja(FRASES_NUVEM.SESSION_EXPIRED, 401, 'SESSION_EXPIRED');
    },
  };
};
