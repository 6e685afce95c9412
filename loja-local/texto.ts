export const semAcento = (texto: string): string => texto.normalize('NFD').replace(/\p{M}/gu, '');

/** Words and names as the store compares them. The apostrophe of an iPhone is another one than that of a computer. */
export const paraBusca = (texto: string): string =>
  semAcento(texto)
    .replace(/[‘’´`]/g, "'")
    .replace(/[“”]/g, '"')
    .toLowerCase()
    .trim();
