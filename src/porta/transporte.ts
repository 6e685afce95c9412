import { assinar, chaveDoAparelho } from '../aparelho/chave';
import type { Cofre, Sessao } from '../aparelho/cofre';
import { identidadeDoVinculo, type Registro, temEscopo, type Vinculo } from '../aparelho/vinculos';
import { ehObjeto, lerObjeto, type Objeto } from '../kit/objeto';
import { FRASES_NUVEM, frase } from './frases';
import { MOTIVO_FUNCAO_DESLIGADA } from './funcoes';
import { aceita, detalhesDe, motivoDe, type Resposta } from './nuvem';
import { criarQuem } from './quem';
import { FalhaDaLoja } from './resultado';

export interface OpcoesDoTransporte {
  cofre: Cofre;
  agora?: () => Date;
  fetch?: (url: string, pedido?: RequestInit) => Promise<Response>;
  /** How often a call is repeated while the cloud does not know this device yet, as right after pairing. */
  tentativas?: number;
  esperaEntreTentativasMs?: number;
}

const REVOGADO_MS = 5 * 60_000;
export const SEM_RESPOSTA: Resposta = { status: 0, corpo: { details: { reason: 'STORE_OFFLINE' } } };

export const urlBase = (vinculo: Vinculo): string => {
  const id = encodeURIComponent;
  const organizacao = `organizations/${id(vinculo.organizacao)}`;
  return temEscopo(vinculo)
    ? `${vinculo.nuvem}/v2/mobile/${organizacao}/sites/${id(vinculo.physicalSiteId)}/nodes/${id(vinculo.storeNodeId)}`
    : `${vinculo.nuvem}/v1/mobile/${organizacao}`;
};

/** How long the cloud asks to be left alone: seconds or a date; a minute when it does not say. */
const pausaPedida = (retryAfter: string | null, agora: number): number => {
  const texto = retryAfter?.trim() ?? '';
  const ms = /^\d+$/.test(texto) ? Number(texto) * 1000 : Date.parse(texto) - agora;
  return Number.isNaN(ms) ? 60_000 : Math.min(600_000, Math.max(1000, ms));
};

const falha = (resposta: Resposta) => {
  const { details } = resposta.corpo;
  return new FalhaDaLoja(frase(resposta), resposta.status, motivoDe(resposta), ehObjeto(details) ? details : null);
};

/** The one road to the cloud and, through it, to the store: each request signed, for one store only. */
export const criarTransporte = ({
  cofre,
  agora = () => new Date(),
  fetch: buscar = (url, pedido) => fetch(url, pedido),
  tentativas = 5,
  esperaEntreTentativasMs = 1500,
}: OpcoesDoTransporte) => {
  const quem = criarQuem(cofre, agora);
  const ouvintes: ((funcao: string | null) => void)[] = [];
  /** The store this port speaks for, once it has spoken. */
  let destino: string | null = null;
  let descartado = false;
  // Polls go on while a device is refused or the cloud is busy: they are answered here, off the network.
  let pausa: { ate: number; resposta: Resposta } | null = null;
  let revogadoAte = 0;

  const registro = async (): Promise<Registro> => {
    const ativo = await cofre.lerRegistro();
    if (!ativo) throw new FalhaDaLoja('Este celular ainda não foi configurado.', 0);
    const identidade = identidadeDoVinculo(ativo);
    if (descartado || (destino && destino !== identidade))
      throw new FalhaDaLoja('A loja foi alterada. Abra novamente a operação na loja selecionada.', 0, 'STORE_CHANGED');
    destino = identidade;
    return ativo;
  };

  const avisarFuncaoDesligada = (funcao: unknown) => {
    for (const ouvinte of ouvintes) {
      try {
        ouvinte(typeof funcao === 'string' ? funcao : null);
      } catch {
        // The refusal itself still has to reach whoever called.
      }
    }
  };

  const postar = async (url: string, corpo: object): Promise<Resposta> => {
    if (pausa && agora().getTime() < pausa.ate) return pausa.resposta;
    let resposta: Resposta;
    let retryAfter: string | null;
    try {
      const r = await buscar(url, {
        method: 'POST',
        headers: { 'content-type': 'application/json', 'x-api-version': '1' },
        body: JSON.stringify(corpo),
      });
      retryAfter = r.headers.get('retry-after');
      resposta = { status: r.status, corpo: lerObjeto(await r.text()) ?? {} };
    } catch {
      return SEM_RESPOSTA;
    }
    if (resposta.status === 429 && !motivoDe(resposta))
      resposta = { status: 429, corpo: { details: { reason: 'RATE_LIMITED' } } };

    const motivo = motivoDe(resposta);
    if (resposta.status === 429 || motivo === 'RATE_LIMITED') {
      const desde = agora().getTime();
      pausa = { ate: desde + pausaPedida(retryAfter, desde), resposta };
    } else if (aceita(resposta)) pausa = null;
    if (resposta.status === 403 && motivo === MOTIVO_FUNCAO_DESLIGADA)
      avisarFuncaoDesligada(detalhesDe(resposta).function);
    return resposta;
  };

  /** To one of the cloud's endpoints for a store. `rota` is what the signature allows, not the address. */
  const postarAssinado = async (
    vinculo: Registro,
    ponto: string,
    method: 'GET' | 'POST',
    rota: string,
    body?: Objeto | null,
  ): Promise<Resposta> => {
    const par = await chaveDoAparelho(cofre);
    return postar(urlBase(vinculo) + ponto, await assinar(par, vinculo, { method, path: rota, body }, agora()));
  };

  const sessaoAtual = async () => quem.sessao(await registro());

  /** `sessao` is the login to speak for: the current one unless given, none when null. */
  const chamar = async <T>(
    metodo: 'GET' | 'POST',
    rota: string,
    corpo?: Objeto,
    sessao?: Sessao | null,
  ): Promise<T> => {
    if (agora().getTime() < revogadoAte) throw new FalhaDaLoja(FRASES_NUVEM.DEVICE_REVOKED, 403, 'DEVICE_REVOKED');
    const vinculo = await registro();
    const conferirLoja = async () => {
      if (identidadeDoVinculo(await registro()) !== identidadeDoVinculo(vinculo))
        throw new FalhaDaLoja('A loja foi alterada. Abra novamente a operação.', 0, 'STORE_CHANGED');
    };
    const deQuem = sessao === undefined ? await quem.sessao(vinculo) : sessao;
    const enviado = deQuem ? { ...corpo, appSession: deQuem.token } : corpo;

    for (let repetidas = 0; ; repetidas++) {
      const resposta = await postarAssinado(vinculo, '/call', metodo, rota, enviado);
      await conferirLoja();
      if (aceita(resposta)) {
        if ('data' in resposta.corpo) return resposta.corpo.data as T;
        // Something on the way answered in the cloud's place, such as a hotel's login page.
        throw falha(SEM_RESPOSTA);
      }
      const motivo = motivoDe(resposta);
      if (motivo === 'DEVICE_UNKNOWN' && repetidas < tentativas) {
        await new Promise(pronto => setTimeout(pronto, esperaEntreTentativasMs));
        await conferirLoja();
        continue;
      }
      // A late answer speaks of the login it was sent with, never of the next one.
      if (motivo === 'SESSION_EXPIRED' && deQuem && (await quem.sessao(vinculo))?.token === deQuem.token)
        await quem.esquecer();
      if (motivo === 'DEVICE_REVOKED') revogadoAte = agora().getTime() + REVOGADO_MS;
      throw falha(resposta);
    }
  };

  return {
    cofre,
    agora,
    buscar,
    quem,
    registro,
    postar,
    postarAssinado,
    sessaoAtual,
    chamar,
    aoFuncaoDesligada(ouvinte: (funcao: string | null) => void) {
      ouvintes.push(ouvinte);
    },
    /** The person asks by hand: the next request goes out whatever was refused before. */
    tentarJa() {
      pausa = null;
      revogadoAte = 0;
    },
    /** Another store was paired: the next call binds to the store that is active then. */
    soltar() {
      destino = null;
      quem.guardarPessoa(null);
    },
    /** Another store was chosen: this port answers no more, and the page starts again. */
    descartar() {
      descartado = true;
      quem.guardarPessoa(null);
    },
    descartado: () => descartado,
  };
};
export type Transporte = ReturnType<typeof criarTransporte>;
