import { falhaApp, type Recusa, type ResultadoDaPorta } from './resultado';

export interface EscritaComoVista<L, T> {
  /**
   * Names the write. One that got no answer goes out again as it was, for what changed since may be its own doing.
   * Null where a repeat would take whatever stands there by then: it is compared every time.
   */
  assunto: string | null;
  /** The reading that the person goes by. */
  vista: L;
  /** As much of it as the write rests on. */
  base(leitura: L): unknown;
  reler(): Promise<ResultadoDaPorta<L>>;
  /** Somebody has changed it: puts the new reading in the old one's place, and says what changed. */
  mudou(agora: L): string;
  enviar(): Promise<ResultadoDaPorta<T>>;
}

/** Nothing was sent: the store cannot have done it. */
export const naoEnviada = ({ talvezFeita: _, ...recusa }: Recusa): Recusa => recusa;

/**
 * What the person saw is what is done. For writes whose ground the store does not compare itself: it is read again
 * right before, and where it is another one by now nothing is written, so that the next tap is about what they see.
 */
export const criarComoVisto = () => {
  /** Without an answer. */
  const duvidas = new Set<string>();

  return async <L, T>(e: EscritaComoVista<L, T>): Promise<ResultadoDaPorta<T>> => {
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
};
