import { type Aviso, naoDeu } from './aviso';
import { espera } from './espera';
import { ehObjeto } from './objeto';

/** What has begun and must not be cut off: whoever is about to end the page waits for it. */
export const criarEmCurso = () => {
  const comecados = new Set<Promise<unknown>>();
  return {
    /** Counts a promise as under way until it has ended, and answers the same promise. */
    acompanhar<T>(este: Promise<T>): Promise<T> {
      comecados.add(este);
      const acabou = () => comecados.delete(este);
      este.then(acabou, acabou);
      return este;
    },
    /**
     * Done once nothing is under way, whatever became of it. Also waits for what begins just as something else ends.
     */
    async acabar() {
      while (comecados.size) {
        await Promise.allSettled(comecados);
        await espera(0);
      }
    },
  };
};

const daPagina = criarEmCurso();
/** The writes that failed since the person last saw the screen that tells it, each with the words for them. */
const recusas = new Map<unknown, string>();
/**
 * What a person reads elsewhere of a write without an answer. The screen itself says to try again, for there the app
 * looks first whether it was done; elsewhere only the person can look.
 */
const TALVEZ_FEITA = 'A loja não respondeu: confira se foi feito antes de repetir.';

/**
 * Keeps the page from ending before this is done: for writes that belong together, and for a reading right before a
 * write. Never for a wait that only a person ends, as a manager's answer, nor for one that itself waits for the page's
 * end. Where `este` answers a failure (`porta/resultado.ts`) and the page ends before the person has seen it, the next
 * page tells it as that of a write: so a reading alone does not belong here.
 */
export const ateOFim = <T>(este: Promise<T>): Promise<T> => {
  const anotar = (fim: unknown) => {
    if (ehObjeto(fim) && fim.ok === false && typeof fim.motivo === 'string')
      recusas.set(fim, fim.talvezFeita ? TALVEZ_FEITA : fim.motivo);
  };
  este.then(anotar, () => {});
  return daPagina.acompanhar(este);
};

let feito: Aviso | null = null;
/**
 * The screen itself tells what has just been done for good, as a receipt does. These words are for a person who leaves
 * without having seen it: something may cover the screen.
 */
export const seNaoVir = (aviso: Aviso) => {
  feito = aviso;
};

/** To be called after a redraw: the person sees the screen, and on it how everything went so far. */
export const tudoVisto = async () => {
  // A write may end right after the redraw that tells how it went.
  await espera(0);
  recusas.clear();
  feito = null;
};

/** Nobody has to be told of this refusal any more: the write was done after all, or the person has read it. */
export const esquecerRecusa = (recusa: object) => void recusas.delete(recusa);

/** Why a write failed, if the person has not seen it; null when there is nothing to tell. */
const recusaNaoVista = (): string | null =>
  // Where one write stands inside another, the outer one ends last, in the words that the person knows.
  [...recusas.values()].at(-1) ?? null;

/** Tells on another screen than its own why a write failed. */
export const envioNaoConfirmado = (recusa: string, deQuem = 'seu'): string =>
  `Um envio ${deQuem} não foi confirmado. ${recusa}`;

/** What to tell a person who leaves their screen without having seen how it went; null when they have. */
export const naoVisto = (): Aviso | null => {
  const recusa = recusaNaoVista();
  if (recusa === null) return feito;
  const textos = [feito?.texto, envioNaoConfirmado(recusa)];
  return naoDeu(textos.filter(t => t).join(' '));
};

/**
 * Done once nothing is left that the page must not end before. Answers why a write failed, if the person has not seen
 * it: the screen that would tell it ends with the page. Null when all went well.
 */
export const nadaEmCurso = async (): Promise<string | null> => {
  await daPagina.acabar();
  return recusaNaoVista();
};

/** What `nadaEmCurso` has answered is about to be told on this page: the next one need not tell it again. */
export const tudoDito = () => recusas.clear();

/**
 * Whether the login ends, or the page waits to open another store or a newer version: the person will not see what it
 * has to tell.
 */
export const saindoDoApp = ({ fase, esperando }: { readonly fase: string; readonly esperando: string | null }) =>
  fase !== 'app' || esperando !== null;
