import { criarEmCurso } from '../kit/em-curso';
import { espera } from '../kit/espera';
import type { OpcoesDoEnvio } from './correio';
import type { Resposta } from './nuvem';
import { CALADA_MS } from './prazo';

/** A browser has six connections to the cloud; the sixth is for what does not go to a store. */
const LUGARES = 5;
const ATE_HAVER_LUGAR_MS = 100;

interface Chamada {
  /** From this instant on it makes room for other readings. */
  cedeEm: number;
  /** Takes its connection away. Null for a write, and as soon as an answer has begun. */
  ceder: (() => void) | null;
}

/**
 * A silent store holds the connection of each call until that ends, while the person goes on typing and tapping. So
 * where none is left the oldest readings make room, for a write at once, and are asked again when there is a place:
 * no answer is lost, whoever still wants it.
 */
export const criarConexoes = () => {
  /** The oldest first. */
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
    /** It ends after `prazoMs` of silence, however often it makes room. */
    async ler(enviar: (opcoes: OpcoesDoEnvio) => Promise<Resposta>, prazoMs: number, sinal?: AbortSignal) {
      const fim = performance.now() + prazoMs;
      const resta = () => (sinal?.aborted ? 0 : fim - performance.now());
      // One that is asked again keeps its place among readings: a slow store would else never get to answer it.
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
    /** `consulta`: only asks, though it is sent as a write. No page waits for it before it ends. */
    escrever(enviar: () => Promise<Resposta>, consulta = false) {
      const resposta = comLugar({ cedeEm: Number.POSITIVE_INFINITY, ceder: null }, enviar);
      darLugar(Number.POSITIVE_INFINITY);
      return consulta ? resposta : escritas.acompanhar(resposta);
    },
    /** Done once each write that is out has its answer, or none within its own time. */
    semEscritas: escritas.acabar,
  };
};
