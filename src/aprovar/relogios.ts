/**
 * Takes a root element and a time, and changes nothing.
 */
export const andarRelogios = (_raiz: HTMLElement, _agora: Date) => {};
