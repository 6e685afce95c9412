import type { ResultadoDaPorta } from '../../porta/resultado';

/** An answer that fills a screen. */
export type Leitura<T> = { fase: 'buscando' } | { fase: 'pronta'; dados: T } | { fase: 'falhou'; motivo: string };

/** What a screen shows after another try: of an earlier answer the rows stay. */
export const lida = <T>(antes: Leitura<T>, r: ResultadoDaPorta<T>): Leitura<T> => {
  if (r.ok) return { fase: 'pronta', dados: r.data };
  return antes.fase === 'pronta' ? antes : { fase: 'falhou', motivo: r.motivo };
};
