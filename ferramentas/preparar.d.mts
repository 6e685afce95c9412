/** What the tests and the build use of preparar.mjs. */
export const acharChromium: () => string | undefined;
export const parar: (frase: string) => never;
