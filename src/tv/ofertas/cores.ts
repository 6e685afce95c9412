import type { Tema } from './tela';

export const CORES_DOS_TEMAS: Record<Tema, string> = { VERMELHO: '#B3141C', AMARELO: '#FFC815', AZUL: '#0E4FA8' };

const canais = (cor: string): [number, number, number] => {
  const n = Number.parseInt(cor.slice(1), 16);
  return [n >> 16, (n >> 8) & 255, n & 255];
};

/** Whether dark text reads better on it. */
export const corClara = (cor: string): boolean => {
  const [r, g, b] = canais(cor);
  return (0.299 * r + 0.587 * g + 0.114 * b) / 255 > 0.62;
};

export const escurecer = (cor: string, quanto: number): string =>
  `#${canais(cor)
    .map(c =>
      Math.round(c * (1 - quanto))
        .toString(16)
        .padStart(2, '0'),
    )
    .join('')
    .toUpperCase()}`;

/** A store's own colour takes the design of the theme that is as light or as dark. */
export const temaDaCor = (t: { tema: Tema; cor: string | null }): { tema: Tema; cor: string | null } => {
  if (!t.cor || !/^#[0-9a-f]{6}$/i.test(t.cor)) return { tema: t.tema, cor: null };
  const cor = t.cor.toUpperCase();
  const igual = (Object.keys(CORES_DOS_TEMAS) as Tema[]).find(tema => CORES_DOS_TEMAS[tema] === cor);
  return igual ? { tema: igual, cor: null } : { tema: corClara(cor) ? 'AMARELO' : 'VERMELHO', cor };
};
