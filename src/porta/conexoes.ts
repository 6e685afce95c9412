import { criarEmCurso } from '../kit/em-curso';
import { espera } from '../kit/espera';
import type { OpcoesDoEnvio } from './correio';
import type { Resposta } from './nuvem';
import { CALADA_MS } from './prazo';

/** A browser has six connections to the cloud; the sixth is for what does not go to a store. */
const LUGARES = 5;
const ATE_HAVER_LUGAR_MS = 100;

interface Chamada {
  /** From this instant on (`performance.now()`) the call may be broken off to make room for a reading. */
  cedeEm: number;
  /** Breaks the call off, which frees its connection. Null for a write, and as soon as the answer has begun. */
  ceder: (() => void) | null;
}

/**
 * A silent store holds the connection of each call until the call ends, while the person goes on typing and tapping.
 * When no connection is left, the oldest readings are broken off: at once for a write, after a while for another
 * reading. They are asked again when there is room, so that whoever still waits for them gets an answer.
 */
export const criarConexoes = () => {
  /** The calls that wait for an answer, the oldest first. */
  const aCaminho = new Set<Chamada>();
  const escritas = criarEmCurso();

  const darLugar = (agora = performance.now()) => {
    for (const chamada of aCaminho) {
      if (aCaminho.size <= LUGARES) return;
      if (!chamada.ceder || agora < chamada.cedeEm) continue;
      aCaminho.delete(chamada);
      chamada.ceder();
    }
  };

  const comLugar = async (chamada: Chamada, enviar: () => Promise<Resposta>) => {
    aCaminho.add(chamada);
    darLugar();
    const maisTarde = setTimeout(darLugar, CALADA_MS);
    try {
      return await enviar();
    } finally {
      clearTimeout(maisTarde);
      aCaminho.delete(chamada);
    }
  };

  return {
    /** Gives up after `prazoMs` of silence, however often the reading was broken off and asked again. */
    async ler(enviar: (opcoes: OpcoesDoEnvio) => Promise<Resposta>, prazoMs: number, sinal?: AbortSignal) {
      const fim = performance.now() + prazoMs;
      const resta = () => (sinal?.aborted ? 0 : fim - performance.now());
      // A reading that was broken off once makes room only for a write: otherwise a slow store would never get to
      // answer it.
      for (let cedeEm = performance.now() + CALADA_MS; ; cedeEm = Number.POSITIVE_INFINITY) {
        let cedeu = false;
        const chamada: Chamada = { cedeEm, ceder: null };
        const aoSair = (desistir: () => void) => {
          chamada.ceder = () => {
            cedeu = true;
            desistir();
          };
          return () => {
            chamada.ceder = null;
          };
        };
        const resposta = await comLugar(chamada, () => enviar({ prazoMs: resta(), aoSair }));
        while (cedeu && aCaminho.size >= LUGARES && resta() > 0) await espera(ATE_HAVER_LUGAR_MS);
        if (!cedeu || resta() <= 0) return resposta;
      }
    },
    /** `consulta`: a POST that changes nothing. A page that ends does not wait for its answer. */
    escrever(enviar: () => Promise<Resposta>, consulta = false) {
      const resposta = comLugar({ cedeEm: Number.POSITIVE_INFINITY, ceder: null }, enviar);
      darLugar(Number.POSITIVE_INFINITY);
      return consulta ? resposta : escritas.acompanhar(resposta);
    },
    /** Resolves once every write that was sent has its answer, or has run out of time. */
    semEscritas: escritas.acabar,
  };
};
