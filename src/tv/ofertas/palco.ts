import type { Marcacao } from '../../kit/marcacao';
import { protegerImagens } from './encaixe';
import { aplicarEstilos, correr } from './estilos';
import { relogio } from './relogio';

/** Writes the countdowns of V4, every second and by trusted time. True when one has reached its end. */
export const atualizarRelogios = (raiz: Element, agora: number): boolean => {
  let acabou = false;
  for (const bloco of Array.from(raiz.querySelectorAll<HTMLElement>('.v4-cont'))) {
    const { fim: fimEscrito = '', ini = '' } = bloco.dataset;
    const fim = Number.parseFloat(fimEscrito);
    if (!Number.isFinite(fim)) continue;
    if (agora >= fim) acabou = true;
    const { caixas, pct } = relogio(fim, ini === '' ? null : Number(ini), agora);
    const rel = bloco.querySelector('.v4-rel');
    if (rel) rel.innerHTML = caixas;
    const barra = bloco.querySelector<HTMLElement>('.v4-barra i');
    if (barra && pct !== null) barra.style.width = `${pct.toFixed(1)}%`;
  }
  return acabou;
};

/**
 * Puts a screen on the stage and has everything on it fit. With `outraPagina` its offers fade in: the page that is on
 * show already must not flicker when a photo arrives for it.
 */
export const porNoPalco = (palco: Element, html: Marcacao, agora: number, outraPagina = false): void => {
  palco.classList.toggle('entra', outraPagina);
  palco.innerHTML = html;
  aplicarEstilos(palco);
  protegerImagens(palco);
  correr(palco);
  atualizarRelogios(palco, agora);
};
