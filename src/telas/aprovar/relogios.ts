import { haQuanto } from './ajuda';
import { faltam, urgente } from './pedido';

/** What each clock was last given: on a translated page other words stand there, and would blink each second. */
const escritos = new WeakMap<Element, string>();
const escrever = (e: Element, texto: string) => {
  if (escritos.get(e) !== texto) e.textContent = texto;
  escritos.set(e, texto);
};

/** Every second: rewrites the texts of the clocks and leaves all else on screen alone. */
export const andarRelogios = (raiz: HTMLElement, agora: Date) => {
  for (const e of raiz.querySelectorAll<HTMLElement>('[data-vence]')) {
    const venceEm = e.dataset.vence ?? '';
    escrever(e, faltam(venceEm, agora));
    e.classList.toggle('urgente', urgente(venceEm, agora));
  }
  for (const e of raiz.querySelectorAll<HTMLElement>('[data-desde]'))
    escrever(e, haQuanto(e.dataset.desde ?? '', agora));
};
