import { claro, rgb } from '../../video/pincel';
import type { Tema } from './tela';

export const CORES_DOS_TEMAS: Record<Tema, string> = { VERMELHO: '#B3141C', AMARELO: '#FFC815', AZUL: '#0E4FA8' };

export const escurecer = (cor: string, quanto: number): string =>
  `#${rgb(cor)
    .map(c =>
      Math.round(c * (1 - quanto))
        .toString(16)
        .padStart(2, '0'),
    )
    .join('')
    .toUpperCase()}`;

/** A store's own colour has the design of the yellow theme if it is light, and that of the red one if it is dark. */
export const temaDaCor = (t: { tema: Tema; cor: string | null }): { tema: Tema; cor: string | null } => {
  if (!t.cor || !/^#[0-9a-f]{6}$/i.test(t.cor)) return { tema: t.tema, cor: null };
  const cor = t.cor.toUpperCase();
  const igual = (Object.keys(CORES_DOS_TEMAS) as Tema[]).find(tema => CORES_DOS_TEMAS[tema] === cor);
  return igual ? { tema: igual, cor: null } : { tema: claro(cor) ? 'AMARELO' : 'VERMELHO', cor };
};
