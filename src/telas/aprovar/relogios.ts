import { haQuanto } from './ajuda';
import { faltam, urgente } from './pedido';

/** Every second: rewrites the texts of the clocks and leaves all else on screen alone. */
export const andarRelogios = (raiz: HTMLElement, agora: Date) => {
  for (const e of raiz.querySelectorAll<HTMLElement>('[data-vence]')) {
    const venceEm = e.dataset.vence ?? '';
    e.textContent = faltam(venceEm, agora);
    e.classList.toggle('urgente', urgente(venceEm, agora));
  }
  for (const e of raiz.querySelectorAll<HTMLElement>('[data-desde]')) {
    e.textContent = haQuanto(e.dataset.desde ?? '', agora);
  }
};
