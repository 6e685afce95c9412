export const semAcento = (texto: string): string => texto.normalize('NFD').replace(/\p{M}/gu, '');
