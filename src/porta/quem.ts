import type { Cofre, Sessao } from '../aparelho/cofre';
import { identidadeDoVinculo, type Registro } from '../aparelho/vinculos';
import { FRASES_NUVEM } from './frases';
import type { PessoaLida, Resposta } from './nuvem';
import { FalhaDaLoja } from './resultado';

/** Who is in: the login at the store and the last person read. A person never outlives the login. */
export const criarQuem = (cofre: Cofre, agora: () => Date) => {
  /** Undefined until the vault was asked. */
  let sessao: Sessao | null | undefined;
  /** The vault does not have it: it lasts while this window is open. */
  let soAqui = false;
  /**
   * Since this app was opened, somebody was in with a login of their own. Without its token the store
   * takes a call as coming from the person the device was paired for, who may have more rights: what one
   * person began never goes on as another.
   */
  let comLogin = false;
  let pessoaLida: PessoaLida | null = null;
  /** The pairing that said who this is, where no login does. */
  let pareadoEm: string | null = null;
  /** Who is blocked, where a full vault did not take it. */
  const soAquiBloqueados = new Map<string, Resposta>();
  const ouvintes: (() => void)[] = [];

  /** `ehSua` tells this person's login from that of whoever came in by another window since. */
  const esquecer = async (ehSua: (guardada: Sessao) => boolean) => {
    sessao = null;
    pessoaLida = null;
    // What a failing vault keeps ends by its own expiry.
    await cofre.mudarSessao?.(g => (!g || ehSua(g) ? null : undefined)).catch(() => {});
  };

  /** Not by the person's own will. Told before the vault has answered, so that no tap slips in between. */
  const acabar = async () => {
    const token = sessao?.token;
    const esquecida = esquecer(g => g.token === token);
    for (const ouvinte of ouvintes) ouvinte();
    await esquecida;
  };

  /** The vault is all windows': whoever left, or somebody else who came in, by another one is out of this one too. */
  const atual = async (): Promise<Sessao | null> => {
    const antes = sessao;
    const guardada = (await cofre.lerSessao?.()) ?? null;
    // Else somebody has gone in or out here while the vault was read.
    if (sessao === antes) {
      if (antes === undefined || guardada?.token === antes?.token) sessao = guardada;
      else if (antes && !soAqui && guardada?.pessoa !== antes.pessoa) await acabar();
    }
    return sessao ?? null;
  };

  /** What the store has said of that person since. */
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
     * By their own will: the device forgets the login at once, also for what they opened in other windows. In this one
     * it counts until the page ends.
     */
    async sair() {
      const dela = await atual().catch(() => null);
      soAqui = true;
      await cofre.mudarSessao?.(g => (!g || g.pessoa === dela?.pessoa ? null : undefined)).catch(() => {});
      return dela;
    },
    /** The page is ending: nobody is in any more, and nobody comes in here. */
    encerrar() {
      sessao = null;
      pessoaLida = null;
      comLogin = true;
    },
    /** The store has no logins, or none any more: from now on the pairing alone says who this is. */
    async semLogin() {
      const token = (await atual().catch(() => null))?.token;
      comLogin = false;
      pessoaLida = null;
      if (token) await esquecer(g => g.token === token);
    },
    /** The device was paired, perhaps for somebody else. Fails where the vault keeps whoever was in. */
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
        // First: a vault too full for this login must not keep the one before.
        await cofre.mudarSessao?.(g => (g?.pessoa === nova.pessoa ? undefined : null));
        await cofre.guardarSessao?.(nova);
        soAqui = false;
      } catch {
        // Without a vault that keeps it, the login lasts while the app is open.
      }
    },
    renovar,
    /** Whoever was turned away does not get in by taking the phone off the network. */
    async recusar() {
      const dela = await atual().catch(() => null);
      if (dela) await renovar(dela, { pessoaDeHoje: null });
    },
    /** How somebody was told that they are blocked, by whichever window. */
    bloqueio: async (de: string) => soAquiBloqueados.get(de) ?? (await cofre.lerBloqueio?.(de)) ?? null,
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
    /** The login that counts at this store, null where none is needed. One for another store waits for its turn. */
    async sessao(vinculo: Registro): Promise<Sessao | null> {
      const dela = await atual();
      const daqui = dela?.vinculo === identidadeDoVinculo(vinculo) ? dela : null;
      comLogin ||= daqui !== null;
      const acabou = daqui
        ? Date.parse(daqui.expiraEm) <= agora().getTime()
        : comLogin || (pessoaLida !== null && vinculo.pareadoEm !== pareadoEm);
      pareadoEm = vinculo.pareadoEm;
      if (!acabou) return daqui;
      if (daqui || !comLogin) await acabar();
      throw new FalhaDaLoja(FRASES_NUVEM.SESSION_EXPIRED, 401, 'SESSION_EXPIRED');
    },
  };
};
