import { ateOFim, esquecerRecusa } from '../kit/em-curso';
import { espera } from '../kit/espera';
import { criarJunto } from '../kit/junto';
import { PRAZO_DE_ESCRITA_MS } from './prazo';
import { falhaApp, type ResultadoDaPorta } from './resultado';

export interface EscritaSemRecibo<T> {
  /**
   * What the write changes, as a bill, but never the values: a corrected write has to find the try before it. While it
   * is not known what became of one write, no other with the same subject is sent.
   */
  assunto: string;
  enviar(): Promise<ResultadoDaPorta<T>>;
  /** What the store shows of this write; null where it shows nothing. Fails as every reading does. */
  conferir(): Promise<T | null>;
  /** The try of an earlier page, as the draft remembers it, and for how long the store may still be working on it. */
  deAntes?: { conferir(): Promise<T | null>; aCaminhoMs: number } | null;
}

/** For how many milliseconds the store may still be working on what an earlier page sent at that instant. */
export const aindaACaminho = (enviadaEm: number, agora: Date): number =>
  Math.max(0, PRAZO_DE_ESCRITA_MS - Math.abs(agora.getTime() - enviadaEm));

/** A failure may only mean that the line broke: for so long a slow store may still be working on the write. */
const DEPOIS_DA_FALHA_MS = 10_000;
const ENTRE_PERGUNTAS_MS = 2000;

/**
 * For writes that the store would do again when they come twice: they carry no `operationId`. After one without
 * an answer the store is asked at once, and again before the next try: as long as it may still be working on the first
 * one. Only what it does not show by then is sent again.
 * A success may thus be an earlier try's: tell the person what `data` says, not what the form does. Where they have
 * corrected the form since, the next tap sends that too.
 *
 * What this returns remembers the tries without an answer: create it with the controller, not with a sheet.
 * `aCaminhoMs` is 0 for a write that does no harm when it comes twice: the repeat then waits for no earlier try.
 */
export const criarSemRepetir = <T>(aCaminhoMs = DEPOIS_DA_FALHA_MS) => {
  /** How to ask for what may have been done, by subject, and until when it may still come (`performance.now()`). */
  const duvidas = new Map<string, { conferir(): Promise<T | null>; ate: number }>();
  const umaPorAssunto = criarJunto<ResultadoDaPorta<T>>();

  /**
   * Asks the store until `ate` (`performance.now()`), and once more after that. Null: it shows nothing of the write.
   */
  const achar = async (
    assunto: string,
    conferir: () => Promise<T | null>,
    ate = 0,
  ): Promise<ResultadoDaPorta<T> | null> => {
    const ultima = performance.now() >= ate;
    try {
      const data = await conferir();
      if (data !== null) {
        duvidas.delete(assunto);
        return { ok: true, data };
      }
    } catch (falha) {
      return { ...falhaApp(falha), talvezFeita: true };
    }
    if (ultima) return null;
    await espera(ENTRE_PERGUNTAS_MS);
    return achar(assunto, conferir, ate);
  };

  const escrever = async ({ assunto, enviar, conferir, deAntes }: EscritaSemRecibo<T>) => {
    const daqui = duvidas.get(assunto);
    const duvida = daqui ?? deAntes;
    const ate = daqui?.ate ?? performance.now() + (deAntes?.aCaminhoMs ?? 0);
    const antes = duvida && (await achar(assunto, duvida.conferir, ate));
    if (antes) return antes;
    const r = await enviar().catch(falhaApp);
    // A repeat may be refused because the first try has been done since the store was asked: look for that below.
    if (r.ok || !(r.talvezFeita || duvida)) {
      duvidas.delete(assunto);
      return r;
    }
    duvidas.set(assunto, { conferir, ate: performance.now() + aCaminhoMs });
    const depois = await achar(assunto, conferir);
    if (depois?.ok) esquecerRecusa(r);
    if (depois) return depois.ok ? depois : { ...r, talvezFeita: true as const };
    // The earlier try has had its time and this one is refused: neither will be done any more.
    if (!r.talvezFeita) duvidas.delete(assunto);
    return r;
  };

  return (escrita: EscritaSemRecibo<T>): Promise<ResultadoDaPorta<T>> =>
    ateOFim(umaPorAssunto(escrita.assunto, () => escrever(escrita)));
};
