import { espera } from '../kit/espera';
import { criarJunto } from '../kit/junto';
import { PRAZO_DE_ESCRITA_MS } from './prazo';
import { falhaApp, type ResultadoDaPorta } from './resultado';

export interface EscritaSemRecibo<T> {
  /**
   * What it changes, never how: a write that was corrected has to find the one before. Of two with the same one, the
   * second waits until the fate of the first is known.
   */
  assunto: string;
  enviar(): Promise<ResultadoDaPorta<T>>;
  /** What the store shows of this write; null where it shows nothing. Fails as every reading does. */
  conferir(): Promise<T | null>;
  /** The one that another page has sent, as its draft remembers it, and how long the store may still take for it. */
  deAntes?: { conferir(): Promise<T | null>; aCaminhoMs: number } | null;
}

/** In milliseconds: how long the store may still be working on what was sent at that instant, by a page that is gone. */
export const aindaACaminho = (enviadaEm: number, agora: Date): number =>
  Math.max(0, PRAZO_DE_ESCRITA_MS - Math.abs(agora.getTime() - enviadaEm));

/** A failure may only mean that the line broke: for so long a slow store may still be working on the write. */
const DEPOIS_DA_FALHA_MS = 10_000;
const ENTRE_PERGUNTAS_MS = 2000;

/**
 * For writes that the store would do again when they come twice: they carry no `operationId`. After one without
 * an answer the store is asked at once, and again before the next try: as long as it may still be working on the first
 * one. Only what it does not show by then is sent again.
 * A success may thus be an earlier try's: tell the person what `data` says, not what the form does. Where it has been
 * corrected since, the next tap sends that too.
 *
 * The doubt lasts as long as what this made: keep it beside the controller's port, not in a sheet.
 */
export const criarSemRepetir = <T>() => {
  /** How to ask for what may have been done, by subject, and until when it may still come (`performance.now()`). */
  const duvidas = new Map<string, { conferir(): Promise<T | null>; ate: number }>();
  const umaPorAssunto = criarJunto<ResultadoDaPorta<T>>();

  /** Asks the store until `resta` milliseconds are over. Null: it shows nothing of the write. */
  const achar = async (
    assunto: string,
    conferir: () => Promise<T | null>,
    resta = 0,
  ): Promise<ResultadoDaPorta<T> | null> => {
    try {
      const data = await conferir();
      if (data !== null) {
        duvidas.delete(assunto);
        return { ok: true, data };
      }
    } catch (falha) {
      return { ...falhaApp(falha), talvezFeita: true };
    }
    if (resta <= 0) return null;
    await espera(ENTRE_PERGUNTAS_MS);
    return achar(assunto, conferir, resta - ENTRE_PERGUNTAS_MS);
  };

  const escrever = async ({ assunto, enviar, conferir, deAntes }: EscritaSemRecibo<T>) => {
    const daqui = duvidas.get(assunto);
    const duvida = daqui ?? deAntes;
    const resta = daqui ? daqui.ate - performance.now() : deAntes?.aCaminhoMs;
    const antes = duvida && (await achar(assunto, duvida.conferir, resta));
    if (antes) return antes;
    const r = await enviar().catch(falhaApp);
    // What refuses a repeat may be the first try itself, done since the store was asked.
    if (r.ok || !(r.talvezFeita || duvida)) {
      duvidas.delete(assunto);
      return r;
    }
    duvidas.set(assunto, { conferir, ate: performance.now() + DEPOIS_DA_FALHA_MS });
    const depois = await achar(assunto, conferir);
    if (depois) return depois.ok ? depois : { ...r, talvezFeita: true as const };
    // The earlier try was waited for, and this one is refused: neither can come any more.
    if (!r.talvezFeita) duvidas.delete(assunto);
    return r;
  };

  return (escrita: EscritaSemRecibo<T>): Promise<ResultadoDaPorta<T>> =>
    umaPorAssunto(escrita.assunto, () => escrever(escrita));
};
