import type { Marcacao } from '../../kit/marcacao';

type Partes = ReadonlyMap<string, Marcacao>;

/** Texts at the even places, tags at the odd ones. */
const pecas = (parte: Marcacao) => parte.split(/(<[^>]*>)/);
const ATRIBUTO = /([\w-]+)="([^"]*)"/g;
const semValores = (tag: string) => tag.replace(ATRIBUTO, '$1');

/**
 * Touches only the words and values that differ: new elements for a hundred products would keep a cheap phone
 * busy for longer than the next tap waits. False where `e` wants other elements than it has.
 */
const retocar = (e: HTMLElement, antes: Marcacao, depois: Marcacao): boolean => {
  const [velhas, novas] = [pecas(antes), pecas(depois)];
  // Entities are for the browser to read.
  if (velhas.length !== novas.length || depois.includes('&')) return false;
  const nos = document.createTreeWalker(e, NodeFilter.SHOW_ELEMENT | NodeFilter.SHOW_TEXT);
  return novas.every((nova, i) => {
    const velha = velhas[i] ?? '';
    const no = nova && !nova.startsWith('</') ? nos.nextNode() : null;
    if (nova === velha) return true;
    if (no instanceof Text && velha) no.data = nova;
    else if (no instanceof Element && semValores(nova) === semValores(velha))
      for (const [, nome = '', valor = ''] of nova.matchAll(ATRIBUTO)) no.setAttribute(nome, valor);
    else return false;
    return true;
  });
};

/**
 * Writes the parts of a form that a key or a step has changed, each into the element with its `data-r`: a redraw
 * would wait until the finger has left.
 */
export const criarNaPagina = () => {
  let naPagina: Partes = new Map();
  return {
    /** A redraw has put all of them there. */
    desenhadas: (partes: Partes) => {
      naPagina = partes;
    },
    /** `jaCerta` is the one that the person changed on the page itself. */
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
