import type { Casca } from './casca';
import { tocar } from './toques';

/** A barcode reader types its next character sooner than this. A digit that stays alone for so long is a person's. */
const SOZINHA_MS = 180;

/** On a wide window's Home, and where the stores are listed, 1 opens the first of them and 0 shows all. */
export const criarTeclaDaLoja = (c: Casca) => {
  const vale = () => {
    const { aba, sub, folha } = c.estado;
    const aqui = folha ? folha.t === 'lojas-seletor' : aba === 'inicio' && !sub;
    return aqui && c.dentro?.controles.lojas.varias() === true;
  };
  return (e: KeyboardEvent) => {
    const numero = /^\d$/.test(e.key) ? Number(e.key) : null;
    if (numero === null || e.ctrlKey || e.altKey || e.metaKey || e.repeat || !vale()) return;
    const outraTecla = new AbortController();
    const espera = setTimeout(() => {
      outraTecla.abort();
      if (vale()) tocar(c, numero ? `lojas-abrir:${numero - 1}` : 'lojas-vista:TODAS');
    }, SOZINHA_MS);
    // The digit may be the first of a code that a barcode reader types: any key that follows cancels it.
    const { signal } = outraTecla;
    document.addEventListener('keydown', () => clearTimeout(espera), { capture: true, once: true, signal });
  };
};
