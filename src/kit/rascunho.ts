import { lerObjeto, type Objeto } from './objeto';

/** What a feature's context tells of who is working. */
interface Quem {
  readonly casca: { readonly fase: string; readonly pessoa: { readonly loja: string; readonly nome: string } | null };
  readonly opcoes: { readonly demonstracao?: boolean };
}

const PREFIXO = 'aruve-app-rascunho:';

interface Gaveta {
  onde(): Storage;
  prefixo: string;
}
const daSessao: Gaveta = { onde: () => sessionStorage, prefixo: PREFIXO };
/** Storage for half-done work that not everybody may read, as costs: it is also deleted when the person logs out. */
export const ateSair: Gaveta = { ...daSessao, prefixo: `${PREFIXO}ate-sair:` };
/**
 * Storage for what the store may have done already: a person who closes the app in the middle of it has to find it
 * again.
 */
export const doAparelho: Gaveta = { onde: () => localStorage, prefixo: PREFIXO };

/**
 * Half-done work outlives a page that the phone throws away in the background, and ends with the app's
 * session. It belongs to one person at one store; the next one begins anew, and so does the demo. Never
 * put into it what tells of a customer or a password, nor an approval, unless it is needed without a network.
 *
 * `ler` makes the record out of what was stored, perhaps by an older version of the app: null, or a failure,
 * where it is no such record any more.
 */
export const criarRascunho = <T extends object>(
  { casca, opcoes }: Quem,
  nome: string,
  ler: (guardado: Objeto) => T | null,
  gaveta: Gaveta = daSessao,
) => {
  const chave = () => {
    const { pessoa } = casca;
    return pessoa && !opcoes.demonstracao ? gaveta.prefixo + JSON.stringify([nome, pessoa.loja, pessoa.nome]) : null;
  };
  return {
    ler(): T | null {
      try {
        const onde = chave();
        const guardado = onde && lerObjeto(gaveta.onde().getItem(onde) ?? '');
        return guardado ? ler(guardado) : null;
      } catch {
        return null;
      }
    },
    /** Keeps the work as it is now: to be called after each change, and with null once the work is done or given up. */
    guardar(rascunho: T | null) {
      // A page that is ending changes nothing here: the person does not see what still comes of the work, so the next
      // page shows it as they left it. Only what the page still sends to the store (`doAparelho`) is kept even then, or
      // the next page would send it again.
      if (casca.fase !== 'app' && !(rascunho && gaveta === doAparelho)) return;
      try {
        const onde = chave();
        if (!onde) return;
        if (rascunho) gaveta.onde().setItem(onde, JSON.stringify(rascunho));
        else gaveta.onde().removeItem(onde);
      } catch {
        // Without storage the work lasts as long as the page.
      }
    },
  };
};

const chavesDe = ({ onde, prefixo }: Gaveta) => {
  try {
    return Object.keys(onde()).filter(chave => chave.startsWith(prefixo));
  } catch {
    // Without storage there is nothing to find or to take away.
    return [];
  }
};
const esquecer = (gaveta: Gaveta) => {
  for (const chave of chavesDe(gaveta)) gaveta.onde().removeItem(chave);
};

/**
 * Whether a promotion, a product's registration or edit, or an invoice's prices are half done: they would be lost with
 * a change of store.
 */
export const haTrabalhoPelaMetade = () => chavesDe(ateSair).length > 0;

/**
 * To be called before another store opens: it may bear the same name, and the person was told that half-done work is
 * dropped. What the first store may have done already (`doAparelho`) is kept: a person who comes back to it would do it
 * twice.
 */
export const esquecerRascunhos = () => esquecer(daSessao);
export const esquecerAoSair = () => esquecer(ateSair);
