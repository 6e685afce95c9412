import * as v from 'valibot';
import { lista } from '../../porta/esquemas';

const soma = v.object({
  productId: v.string(),
  descricao: v.string(),
  unidade: v.string(),
  /** Base units to add to what the store has counted. Null for a typed total while the store's own total is unknown. */
  delta: v.nullable(v.number()),
});
export type Soma = v.InferOutput<typeof soma>;

const linha = v.object({
  /** Sent with every try: the store counts the line once, however often and from wherever it is sent. */
  id: v.string(),
  codigo: v.string(),
  /** What a person has typed as the total of the product; null for a piece that was read. */
  total: v.nullable(v.number()),
  /** A running number for the order of all that was read and typed. Not a time: a phone's clock may be set back. */
  em: v.number(),
  daCamera: v.boolean(),
  /**
   * What the store was asked to add, and when (`em`): it may have counted the line, but its answer is missing. Without
   * a time it is a typed total that still has to be sent. Null: the store has surely not counted this line.
   */
  enviada: v.nullable(v.object({ ...soma.entries, em: v.nullable(v.number()) })),
  /** Products whose total was typed after this piece was read: if the piece is one of them, it is counted already. */
  noTotalDe: v.array(v.string()),
  /**
   * - `a-caminho`: the app is still trying to get it counted. The same code read again is one more piece.
   * - `na-lista`: that failed, and the screen lists it. The same code read again is this piece.
   * - `desconhecida`: listed too, for no product has this code. As long as none has it, the same code read again is one
   *   more piece.
   */
  onde: v.picklist(['a-caminho', 'na-lista', 'desconhecida']),
});
/** A line: a piece that was read or a total that was typed, until it is certain that the store has counted it. */
export type Linha = v.InferOutput<typeof linha>;

export const novaLinha = (codigo: string, em: number, total: number | null = null): Linha => ({
  id: crypto.randomUUID(),
  codigo,
  total,
  em,
  daCamera: false,
  enviada: null,
  noTotalDe: [],
  onde: 'a-caminho',
});

/** Whether the store may have counted this line already. It can then only be sent again unchanged. */
export const talvezContada = ({ enviada }: Linha): boolean => enviada !== null && enviada.em !== null;

/** Whether a line is of the product that has this code and this id, as far as the phone knows. */
export const doProduto = (linha: Linha, codigo: string, productId: string): boolean =>
  linha.codigo === codigo || linha.enviada?.productId === productId;

/** The lines that one count still owes the store. */
export interface Devidas {
  /** The next running number (`Linha.em`), for what is read or typed now. */
  proxima(): number;
  /** All lines that are owed, the oldest first. A line is the same object for as long as it is owed. */
  todas(): readonly Linha[];
  tem(linha: Linha): boolean;
  /** A new line, or a changed one. To be called before anything is awaited: the page may be gone after that. */
  guardar(linha: Linha): void;
  tirar(linha: Linha): void;
}

/**
 * Keeps the lines on the device, for a phone closes the page to save memory, and nothing else remembers which pieces
 * were read without an answer. All windows share them: each line has a record of its own, so that no window writes over
 * another's. `chave` is null where nothing may be stored, as in the demo.
 */
export const criarDevidas = (chave: string | null): Devidas => {
  const linhas = new Map<string, Linha>();
  /** The ids of lines that could not be stored as they are now. Only this page knows them, as long as it is open. */
  const soltas = new Set<string>();
  let ultima = 0;

  const lerGuardadas = () => {
    const guardadas = chave === null ? [] : lerRegistros(`${chave}:`);
    const ids = new Set(guardadas.map(l => l.id));
    for (const id of linhas.keys()) if (!ids.has(id) && !soltas.has(id)) linhas.delete(id);
    for (const lida of guardadas)
      if (!soltas.has(lida.id)) linhas.set(lida.id, Object.assign(linhas.get(lida.id) ?? lida, lida));
  };

  const todas = () => {
    try {
      lerGuardadas();
    } catch {
      // Without storage the lines are those of this page.
    }
    return [...linhas.values()].sort((a, b) => a.em - b.em);
  };

  return {
    proxima: () => {
      ultima = Math.max(ultima, ...todas().map(l => l.em)) + 1;
      return ultima;
    },
    todas,
    tem: linha => todas().includes(linha),
    guardar: linha => {
      linhas.set(linha.id, linha);
      soltas.add(linha.id);
      if (chave === null) return;
      try {
        localStorage.setItem(`${chave}:${linha.id}`, JSON.stringify(linha));
        soltas.delete(linha.id);
      } catch {
        // The storage is full or blocked: the line stays in `soltas`.
      }
    },
    tirar: ({ id }) => {
      linhas.delete(id);
      soltas.delete(id);
      if (chave === null) return;
      try {
        localStorage.removeItem(`${chave}:${id}`);
      } catch {
        // Storage that refuses this never took the line.
      }
    },
  };
};

const registros = lista(v.pipe(v.string(), v.parseJson(), linha));
const lerRegistros = (inicio: string): Linha[] =>
  v.parse(
    registros,
    Object.keys(localStorage)
      .filter(c => c.startsWith(inicio))
      .map(c => localStorage.getItem(c)),
  );
