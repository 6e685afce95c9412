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
  /** The same for an earlier one, as a draft remembers it: also when the page that sent it was thrown away. */
  deAntes?: (() => Promise<T | null>) | null;
}

/** The store may still be working on what was sent at that instant, although the line broke or the page is gone. */
export const talvezACaminho = (enviadaEm: number, agora: Date) =>
  Math.abs(agora.getTime() - enviadaEm) < PRAZO_DE_ESCRITA_MS;

const ENTRE_PERGUNTAS_MS = 3000;

/**
 * The `deAntes` of a write that moves money. That the store doesn't show the earlier one proves nothing while it may
 * still be working on it: until then it is asked again, and nothing more is sent.
 */
export const procurarAteOFim =
  <T>(enviadaEm: number, agora: () => Date, procurar: () => Promise<T | null>) =>
  async (): Promise<T | null> => {
    for (;;) {
      // Judged before the question: what the store finishes while it answers only the next answer shows.
      const podeVir = talvezACaminho(enviadaEm, agora());
      const achada = await procurar();
      if (achada !== null || !podeVir) return achada;
      await espera(ENTRE_PERGUNTAS_MS);
    }
  };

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
    const duvida = deAntes ?? duvidas.get(assunto);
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
