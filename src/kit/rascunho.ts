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
/** For what not everybody may read, as costs: it also ends when the person leaves the app. */
export const ateSair: Gaveta = { ...daSessao, prefixo: `${PREFIXO}ate-sair:` };
/** For what the store may have done already: who closes the app in the middle of it has to find it again. */
export const doAparelho: Gaveta = { onde: () => localStorage, prefixo: PREFIXO };

/**
 * Half-done work outlives a page that the phone throws away in the background, and ends with the app's
 * session. It belongs to one person at one store; the next one begins anew, and so does the demo. Never
 * put into it what tells of a customer, an approval or a password.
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
    /** To be called after each change; null once the work is done or given up. */
    guardar(rascunho: T | null) {
      // The page is ending. What comes of it now nobody is told: the next page has to find the work as it was.
      if (casca.fase !== 'app') return;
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

/** A promotion, a registration or an invoice's prices are half done: another store would take them away. */
export const haTrabalhoPelaMetade = () => chavesDe(ateSair).length > 0;

/**
 * Another store: it may bear the same name, and the person was told that half-done work is dropped. What the first one
 * may have done already is not: whoever comes back to it would do it twice.
 */
export const esquecerRascunhos = () => esquecer(daSessao);
export const esquecerAoSair = () => esquecer(ateSair);
