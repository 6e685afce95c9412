import { lerObjeto } from '../kit/objeto';
import { MOTIVO_FUNCAO_DESLIGADA } from './funcoes';
import { aceita, detalhesDe, motivoDe, type Resposta } from './nuvem';

export type Buscar = (url: string, pedido?: RequestInit) => Promise<Response>;

export const SEM_RESPOSTA: Resposta = { status: 0, corpo: { details: { reason: 'STORE_OFFLINE' } } };

/** How long the cloud asks to be left alone: seconds or a date; a minute when it does not say. */
const pausaPedida = (retryAfter: string | null, agora: number): number => {
  const texto = retryAfter?.trim() ?? '';
  const ms = /^\d+$/.test(texto) ? Number(texto) * 1000 : Date.parse(texto) - agora;
  return Number.isNaN(ms) ? 60_000 : Math.min(600_000, Math.max(1000, ms));
};

/** Posts to the cloud, and leaves it alone while it asks for that. */
export const criarCorreio = (buscar: Buscar, agora: () => Date) => {
  const ouvintes: ((funcao: string | null) => void)[] = [];
  /** The polls go on meanwhile: they get this same answer, off the network. */
  let pausa: { ate: number; resposta: Resposta } | null = null;

  const avisarFuncaoDesligada = (funcao: unknown) => {
    for (const ouvinte of ouvintes) {
      try {
        ouvinte(typeof funcao === 'string' ? funcao : null);
      } catch {
        // The refusal itself still has to reach whoever called.
      }
    }
  };

  const enviar = async (url: string, corpo: object) => {
    const r = await buscar(url, {
      method: 'POST',
      headers: { 'content-type': 'application/json', 'x-api-version': '1' },
      body: JSON.stringify(corpo),
    });
    const resposta: Resposta = { status: r.status, corpo: lerObjeto(await r.text()) ?? {} };
    if (r.status === 429 && !motivoDe(resposta)) resposta.corpo = { details: { reason: 'RATE_LIMITED' } };
    return { resposta, retryAfter: r.headers.get('retry-after') };
  };

  return {
    /** Never fails: a request without a whole answer has the status 0. */
    async postar(url: string, corpo: object): Promise<Resposta> {
      if (pausa && agora().getTime() < pausa.ate) return pausa.resposta;
      const chegou = await enviar(url, corpo).catch(() => null);
      if (!chegou) return SEM_RESPOSTA;
      const { resposta, retryAfter } = chegou;
      const motivo = motivoDe(resposta);
      if (resposta.status === 429 || motivo === 'RATE_LIMITED') {
        const desde = agora().getTime();
        pausa = { ate: desde + pausaPedida(retryAfter, desde), resposta };
      } else if (aceita(resposta)) pausa = null;
      if (resposta.status === 403 && motivo === MOTIVO_FUNCAO_DESLIGADA)
        avisarFuncaoDesligada(detalhesDe(resposta).function);
      return resposta;
    },
    aoFuncaoDesligada(ouvinte: (funcao: string | null) => void) {
      ouvintes.push(ouvinte);
    },
    acabarPausa() {
      pausa = null;
    },
  };
};
