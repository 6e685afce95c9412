import type { Marcacao } from '../../kit/marcacao';

type Partes = ReadonlyMap<string, Marcacao>;

/** Splits markup: texts are at the even places, tags at the odd ones. */
const pecas = (parte: Marcacao) => parte.split(/(<[^>]*>)/);
const ATRIBUTO = /([\w-]+)="([^"]*)"/g;
const semValores = (tag: string) => tag.replace(ATRIBUTO, '$1');

/**
 * Changes only the words and attribute values that differ: to build new elements for a hundred products would keep a
 * cheap phone busy until after the next tap. Answers false where the new markup needs other elements than `e` has.
 */
const retocar = (e: HTMLElement, antes: Marcacao, depois: Marcacao): boolean => {
  const [velhas, novas] = [pecas(antes), pecas(depois)];
  // Only the browser can read entities as `&amp;`: it gets such a part as markup.
  if (velhas.length !== novas.length || depois.includes('&')) return false;
  const nos = document.createTreeWalker(e, NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT);
  return novas.every((nova, i) => {
    const velha = velhas[i] ?? '';
    const no = nova && !nova.startsWith('</') ? nos.nextNode() : null;
    // Whoever translates the page has put other words there, and elements around them.
    if (nova && !nova.startsWith('<') && !(no instanceof Text && no.data === velha)) return false;
    if (nova === velha) return true;
    if (no instanceof Text) {
      // A new node, as in a redraw (kit/remendo.ts): a late translation of the old words does not reach it.
      nos.currentNode = new Text(nova);
      no.replaceWith(nos.currentNode);
    } else if (no instanceof Element && semValores(nova) === semValores(velha))
      for (const [, nome = '', valor = ''] of nova.matchAll(ATRIBUTO)) no.setAttribute(nome, valor);
    else return false;
    return true;
  });
};

/**
 * While somebody types or holds − or +, writes the changed parts of a form at once, each into the element with its
 * `data-r`. A redraw would wait until the finger is lifted.
 */
export const criarNaPagina = () => {
  let naPagina: Partes = new Map();
  return {
    /** A redraw has put all parts on the page: the next change is compared with them. */
    desenhadas: (partes: Partes) => {
      naPagina = partes;
    },
    /** `jaCerta` is the part whose box the person has just ticked: the page shows it right already. */
    mudar: (form: HTMLFormElement, partes: Partes, jaCerta?: string) => {
      for (const e of form.querySelectorAll<HTMLElement>('[data-r]')) {
        const chave = e.dataset.r ?? '';
        const [antes, depois] = [naPagina.get(chave), partes.get(chave)];
        if (depois === undefined || depois === antes || chave === jaCerta) continue;
        if (antes === undefined || !retocar(e, antes, depois)) e.innerHTML = depois;
      }
      naPagina = partes;
    },
  };
};
