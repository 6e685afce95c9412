/** What the tests and the build use of it. */
export const acharChromium: () => string | undefined;
export const parar: (frase: string) => never;
