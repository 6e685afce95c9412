export const RAIZ: string;
export const parar: (frase: string) => never;
export const prepararPacotes: () => void;
export const acharChromium: () => string | undefined;
export const prepararChromium: () => void;
