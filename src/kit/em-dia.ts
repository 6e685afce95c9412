/** What the store keeps, and more than one screen or opening shows. */
export type Assunto = 'carteira' | 'clientes' | 'contas' | 'pedidos' | 'produtos' | 'promocoes' | 'tvs';

/** How many writes there were. So a reading tells which of them it may not know of yet. */
let escritas = 0;
const ultima = new Map<Assunto, number>();

/** This has changed at the store: what was read before is out of date. */
export const mudou = (assunto: Assunto) => {
  escritas++;
  ultima.set(assunto, escritas);
};

/**
 * Says of a write what it changes at the store. A refused one counts too: it may be refused because somebody else has
 * changed the same.
 */
export const mudando = async <R>(assunto: Assunto, escrita: Promise<R>): Promise<R> => {
  try {
    return await escrita;
  } finally {
    mudou(assunto);
  }
};

/**
 * Reads a screen again whose last reading is older than the last write of what it shows: at once if it is open, else
 * when the person comes back to it. `aberta` answers its record, and `lendo` is called as each reading of it begins.
 */
export const criarEmDia = <T extends object & { loading?: boolean }>(
  aberta: () => T | null | undefined,
  assuntosDe: (tela: T) => readonly Assunto[],
  reler: (tela: T) => unknown,
) => {
  const lidas = new WeakMap<T, number>();
  const lendo = (tela: T) => void lidas.set(tela, escritas);
  return {
    lendo,
    /** To be called after each redraw (`montar`). */
    conferir: () => {
      const tela = aberta();
      // What the person has just asked for comes first: its answer is drawn, and then this is asked again.
      if (!tela || tela.loading) return;
      const lida = lidas.get(tela) ?? escritas;
      if (!assuntosDe(tela).some(a => (ultima.get(a) ?? 0) > lida)) return;
      lendo(tela);
      reler(tela);
    },
  };
};
