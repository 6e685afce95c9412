/**
 * The cache for the files that take the background off photos. They are large, fetched when they are first used, and
 * often the same in the next version: so they have a cache of their own.
 */
export const FUNDO = 'aruve-fundo-1';
