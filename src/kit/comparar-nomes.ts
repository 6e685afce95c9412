/**
 * The order of names, case and accents apart. Made once: `localeCompare` with options needs seconds for
 * 3,000 names on a slow phone.
 */
export const compararNomes = new Intl.Collator('pt-BR', { sensitivity: 'base' }).compare;
