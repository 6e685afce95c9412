import { criarJunto } from '../kit/junto';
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
  /** The same for the one that a page has sent which was thrown away, as its draft remembers. */
  deAntes?: (() => Promise<T | null>) | null;
}

/**
 * For writes that the store would do again when they come twice: they carry no `operationId`. After one without
 * an answer the store is asked at once, and again before the next try; only what it does not show is sent again.
 * A success may thus be an earlier try's: tell the person what `data` says, not what the form does. Where it has been
 * corrected since, the next tap sends that too.
 *
 * The doubt lasts as long as what this made: keep it beside the controller's port, not in a sheet.
 */
export const criarSemRepetir = <T>() => {
  /** How to ask for what may have been done, by subject. */
  const duvidas = new Map<string, () => Promise<T | null>>();
  const umaPorAssunto = criarJunto<ResultadoDaPorta<T>>();

  /** Null: the store shows nothing of it. */
  const achar = async (assunto: string, conferir: () => Promise<T | null>): Promise<ResultadoDaPorta<T> | null> => {
    try {
      const data = await conferir();
      if (data === null) return null;
      duvidas.delete(assunto);
      return { ok: true, data };
    } catch (falha) {
      return { ...falhaApp(falha), talvezFeita: true };
    }
  };

  const escrever = async ({ assunto, enviar, conferir, deAntes }: EscritaSemRecibo<T>) => {
    const duvida = duvidas.get(assunto) ?? deAntes;
    const antes = duvida && (await achar(assunto, duvida));
    if (antes) return antes;
    const r = await enviar().catch(falhaApp);
    // What refuses a repeat may be the first try itself, done since the store was asked.
    if (r.ok || !(r.talvezFeita || duvida)) {
      duvidas.delete(assunto);
      return r;
    }
    duvidas.set(assunto, conferir);
    const depois = await achar(assunto, conferir);
    if (!depois) return r;
    return depois.ok ? depois : { ...r, talvezFeita: true as const };
  };

  return (escrita: EscritaSemRecibo<T>): Promise<ResultadoDaPorta<T>> =>
    umaPorAssunto(escrita.assunto, () => escrever(escrita));
};
