import { ateOFim } from '../kit/em-curso';
import { falhaApp, type Recusa, type ResultadoDaPorta } from './resultado';

export interface EscritaComoVista<L, T> {
  /**
   * Names the write. After a try without an answer the repeat is sent without comparing: what has changed since may be
   * the doing of that try. Null where a repeat would act on whatever the store has by then: that is compared each time.
   */
  assunto: string | null;
  /** The reading that the person sees. */
  vista: L;
  /** The part of a reading on which the write rests. */
  base(leitura: L): unknown;
  reler(): Promise<ResultadoDaPorta<L>>;
  /** Somebody has changed that part: shows the person the new reading, and answers what to tell them. */
  mudou(agora: L): string;
  enviar(): Promise<ResultadoDaPorta<T>>;
}

/** For a refusal of a write that was not sent: the store cannot have done it. */
export const naoEnviada = ({ talvezFeita: _, ...recusa }: Recusa): Recusa => recusa;

/**
 * For writes that rest on what somebody else may have changed, and that the store does not compare itself. That is read
 * again right before the write. Where it has changed nothing is written: the person is shown the change, and their next
 * tap is about what they see now.
 */
export const criarComoVisto = () => {
  /** The names of the writes that got no answer. */
  const duvidas = new Set<string>();

  const escrever = async <L, T>(e: EscritaComoVista<L, T>): Promise<ResultadoDaPorta<T>> => {
    const { assunto } = e;
    if (assunto === null || !duvidas.has(assunto)) {
      const lida = await e.reler().catch(falhaApp);
      if (!lida.ok) return naoEnviada(lida);
      if (JSON.stringify(e.base(lida.data)) !== JSON.stringify(e.base(e.vista)))
        return { ok: false, motivo: e.mudou(lida.data) };
    }
    const r = await e.enviar().catch(falhaApp);
    if (assunto !== null && !r.ok && r.talvezFeita) duvidas.add(assunto);
    else if (assunto !== null) duvidas.delete(assunto);
    return r;
  };

  return <L, T>(e: EscritaComoVista<L, T>): Promise<ResultadoDaPorta<T>> => ateOFim(escrever(e));
};
