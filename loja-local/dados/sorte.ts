/** Always the same draws for the same seed. */
export const criarSorte = (semente: number) => {
  const sorte = () => {
    semente = (semente + 0x6d2b79f5) | 0;
    let t = Math.imul(semente ^ (semente >>> 15), 1 | semente);
    t = (t + Math.imul(t ^ (t >>> 7), 61 | t)) ^ t;
    return ((t ^ (t >>> 14)) >>> 0) / 2 ** 32;
  };
  /** A whole number, both ends included. */
  const entre = (de: number, ate: number) => de + Math.floor(sorte() * (ate - de + 1));
  const digitos = (quantos: number) => Array.from({ length: quantos }, () => entre(0, 9)).join('');
  const um = (lista: readonly string[]) => lista[entre(0, lista.length - 1)] ?? '';
  return { sorte, entre, digitos, um };
};
