import { sha256Hex } from '../aparelho/chave';
import { namespaceDoVinculo, type Registro } from '../aparelho/vinculos';
import { ehObjeto, type Objeto } from '../kit/objeto';
import type { Nuvem, OpcoesDeEscrita } from './nuvem';
import { FalhaDaLoja } from './resultado';

/** How long an unanswered write holds back a different one on its route. */
export const RECIBO_ESPERA_MS = 2 * 60_000;
/** After this a repeat is a new action, not the old one asked again. */
const RECIBO_VIDA_MS = 24 * 60 * 60_000;

const FRASE_DA_ESPERA =
  'A confirmação anterior não chegou. Repita a mesma ação para conferir o resultado antes de enviar outra.';

/** A write whose fate the device does not know yet. */
interface ReciboDoComando {
  /** The body as JSON text, or its fingerprint where no data may stay on the device. */
  input: string;
  operationId: string;
  em: number;
}

/** A fingerprint that works where the platform's digest does not. */
const fnv1a = (texto: string): string => {
  let soma = 2166136261;
  for (let i = 0; i < texto.length; i++) soma = Math.imul(soma ^ texto.charCodeAt(i), 16777619);
  return `f${(soma >>> 0).toString(16)}-${texto.length}`;
};

export const digital = (texto: string): Promise<string> => sha256Hex(texto).catch(() => fnv1a(texto));

/** The browser's storage, which other pages share. What it does not take lasts as long as this page. */
const criarArmazem = () => {
  const recusados = new Map<string, string>();
  return {
    ler(chave: string): string | null {
      try {
        return recusados.get(chave) ?? localStorage.getItem(chave);
      } catch {
        return null;
      }
    },
    gravar(chave: string, texto: string) {
      try {
        localStorage.setItem(chave, texto);
        recusados.delete(chave);
      } catch {
        recusados.set(chave, texto);
      }
    },
    apagar(chave: string) {
      recusados.delete(chave);
      try {
        localStorage.removeItem(chave);
      } catch {
        // Then it never held the receipt.
      }
    },
    esquecer: () => recusados.clear(),
  };
};

const lerObjeto = (texto: string | null): Objeto | null => {
  try {
    const valor: unknown = JSON.parse(texto ?? 'null');
    return ehObjeto(valor) ? valor : null;
  } catch {
    return null;
  }
};

const lerRecibo = (texto: string | null): ReciboDoComando | null => {
  const { input, operationId, em } = lerObjeto(texto) ?? {};
  return typeof input === 'string' && typeof operationId === 'string' && typeof em === 'number'
    ? { input, operationId, em }
    : null;
};

/** What is done, whoever approved it: the same change under a new approval is still the same change. */
const acao = (dados: Objeto): string => JSON.stringify({ ...dados, approvalId: undefined });

/** Refused at the door: the store never looked at the write. */
const NAO_VISTA = ['SESSION_EXPIRED', 'DEVICE_UNKNOWN', 'DEVICE_REVOKED', 'SIGNATURE_INVALID', 'CLOCK_SKEW'];
/** The write may have been done, whatever the status says. */
const INCERTA = ['NONCE_REUSED', 'STORE_OFFLINE', 'STORE_TIMEOUT', 'RATE_LIMITED'];
/** The approval that a body carried did not do, so that body was never done. */
const SEM_APROVACAO = ['APPROVAL_INVALID', 'APPROVAL_REQUIRED'];

const recusada = ({ status, reason }: FalhaDaLoja) =>
  status >= 400 && status < 500 && status !== 429 && !INCERTA.includes(reason ?? '');

interface Ligacao extends Pick<Nuvem, 'chamar' | 'agora'> {
  registro(): Promise<Registro>;
}

/**
 * Writes that are done once however often they are repeated. The store keeps each result under the
 * `operationId` that came with the write; the device keeps that id in a receipt until it has an answer.
 */
export const criarRecibos = ({ chamar, agora, registro }: Ligacao) => {
  const armazem = criarArmazem();

  const escrever = async <T>(rota: string, dados: Objeto, opcoes: OpcoesDeEscrita = {}): Promise<T> => {
    const daRota = `aruve-command:${namespaceDoVinculo(await registro())}:${rota}`;
    const chave = opcoes.assunto ? `${daRota}:${opcoes.assunto}` : daRota;
    const input = opcoes.semDados ? await digital(acao(dados)) : JSON.stringify(dados);

    // From here to the call nothing is awaited: the same action tapped twice finds the first tap's receipt.
    const em = agora().getTime();
    // A clock that was set back must not keep a receipt alive for ever.
    const idade = (recibo: ReciboDoComando) => Math.abs(em - recibo.em);
    if (chave !== daRota) armazem.apagar(daRota);
    const achado = lerRecibo(armazem.ler(chave));
    const anterior = achado && idade(achado) < RECIBO_VIDA_MS ? achado : null;
    const corpoAnterior = anterior && lerObjeto(anterior.input);
    const repete = corpoAnterior ? acao(corpoAnterior) === acao(dados) : anterior?.input === input;
    if (anterior && !repete && idade(anterior) < RECIBO_ESPERA_MS) throw new FalhaDaLoja(FRASE_DA_ESPERA, 0);

    const recibo = anterior && repete ? anterior : { input, operationId: crypto.randomUUID(), em };
    armazem.gravar(chave, JSON.stringify(recibo));
    /** Ends this write's receipt. A late answer leaves the one that a newer write made. */
    const acertar = (fica: ReciboDoComando | null) => {
      if (lerRecibo(armazem.ler(chave))?.operationId !== recibo.operationId) return;
      if (fica) armazem.gravar(chave, JSON.stringify(fica));
      else armazem.apagar(chave);
    };

    try {
      const corpo = lerObjeto(recibo.input) ?? dados;
      const resposta = await chamar<T>('POST', rota, { ...corpo, operationId: recibo.operationId });
      acertar(null);
      return resposta;
    } catch (erro) {
      if (!(erro instanceof FalhaDaLoja)) throw erro;
      if (NAO_VISTA.includes(erro.reason ?? '')) acertar(anterior);
      else if (recusada(erro)) {
        acertar(null);
        if (recibo.input !== input && SEM_APROVACAO.includes(erro.reason ?? '')) return escrever(rota, dados, opcoes);
      }
      throw erro;
    }
  };

  return { escrever, esquecer: armazem.esquecer };
};
