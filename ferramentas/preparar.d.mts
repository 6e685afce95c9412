/** What the tests use of it. */
export const acharChromium: () => string | undefined;
