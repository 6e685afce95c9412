/** Only what stands over and under Latin letters: the marks inside an emoji are characters of their own. */
export const semAcento = (texto: string): string => texto.normalize('NFD').replace(/[\u0300-\u036f]/g, '');
