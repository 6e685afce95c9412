/** The cache of what takes the background off photos: large, fetched when it is first used, and often the same in the next version. */
export const FUNDO = 'aruve-fundo-1';
