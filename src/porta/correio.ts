import { lerObjeto } from '../kit/objeto';
import { MOTIVO_FUNCAO_DESLIGADA } from './funcoes';
import { aceita, detalhesDe, motivoDe, type Resposta } from './nuvem';
import { type Buscar, comPrazo, type PedidoComPrazo, PRAZO_DE_ESCRITA_MS } from './prazo';

export const SEM_RESPOSTA: Resposta = { status: 0, corpo: { details: { reason: 'STORE_OFFLINE' } } };

/** How long the cloud asks to be left alone: seconds, or a date by its own clock; a minute when it does not say. */
const pausaPedida = (cabecalhos: Headers): number => {
  const texto = cabecalhos.get('retry-after')?.trim() ?? '';
  const agora = Date.parse(cabecalhos.get('date') ?? '') || Date.now();
  const ms = /^\d+$/.test(texto) ? Number(texto) * 1000 : Date.parse(texto) - agora;
  return Number.isNaN(ms) ? 60_000 : Math.min(600_000, Math.max(1000, ms));
};

export interface OpcoesDoEnvio {
  prazoMs?: number;
  sinal?: AbortSignal | undefined;
  aoSair?: PedidoComPrazo['aoSair'];
  /** The answer to this request neither makes the other calls pause nor ends their pause. */
  semPausa?: true;
}

/** Posts to the cloud, and leaves it alone while it asks for that. */
export const criarCorreio = (buscar: Buscar) => {
  const buscarTexto = comPrazo(buscar);
  const ouvintes: ((funcao: string | null) => void)[] = [];
  /**
   * The cloud has asked for a pause. The polls go on meanwhile, and get the same answer again without being sent. `ate`
   * is by `performance.now()`: the person may set the phone's clock.
   */
  let pausa: { ate: number; resposta: Resposta } | null = null;

  const avisarFuncaoDesligada = (funcao: unknown) => {
    for (const ouvinte of ouvintes) {
      try {
        ouvinte(typeof funcao === 'string' ? funcao : null);
      } catch {
        // A listener that fails must not keep the refusal from the caller.
      }
    }
  };

  const enviar = async (
    url: string,
    corpo: object,
    { prazoMs = PRAZO_DE_ESCRITA_MS, sinal, aoSair }: OpcoesDoEnvio,
  ) => {
    const { r, texto } = await buscarTexto(url, {
      method: 'POST',
      headers: { 'content-type': 'application/json', 'x-api-version': '1' },
      body: JSON.stringify(corpo),
      prazoMs,
      signal: sinal ?? null,
      aoSair,
    });
    const resposta: Resposta = { status: r.status, corpo: lerObjeto(texto) ?? {} };
    if (r.status === 429 && !motivoDe(resposta)) resposta.corpo = { details: { reason: 'RATE_LIMITED' } };
    return { resposta, cabecalhos: r.headers };
  };

  return {
    buscarTexto,
    /** Never fails: a request without a whole answer has the status 0. */
    async postar(url: string, corpo: object, opcoes: OpcoesDoEnvio = {}): Promise<Resposta> {
      if (pausa && performance.now() < pausa.ate) return pausa.resposta;
      const chegou = await enviar(url, corpo, opcoes).catch(() => null);
      if (!chegou) return SEM_RESPOSTA;
      const { resposta, cabecalhos } = chegou;
      const motivo = motivoDe(resposta);
      if (resposta.status === 403 && motivo === MOTIVO_FUNCAO_DESLIGADA)
        avisarFuncaoDesligada(detalhesDe(resposta).function);
      if (opcoes.semPausa) return resposta;
      // Not by the status: a store may refuse one thing with a 429 too, for a reason of its own.
      if (motivo === 'RATE_LIMITED') pausa = { ate: performance.now() + pausaPedida(cabecalhos), resposta };
      else if (aceita(resposta)) pausa = null;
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
