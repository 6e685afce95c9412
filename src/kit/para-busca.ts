import { semAcento } from './sem-acento';

/** iPhones type ’ and ” where other keyboards type ' and ", and many a name was once written with ´. */
export const aspasRetas = (texto: string): string => texto.replace(/[‘’´`]/g, "'").replace(/[“”]/g, '"');

/** Typed words and the names they are looked for in, without what people write differently. */
export const paraBusca = (texto: string): string => aspasRetas(semAcento(texto)).toLowerCase().trim();
