import { namespaceDoVinculo } from '../aparelho/vinculos';
import { lerObjeto, type Objeto } from '../kit/objeto';
import { sha256Hex } from '../kit/resumo';
import { criarGaveta } from './gaveta';
import type { Nuvem, OpcoesDeEscrita } from './nuvem';
import { desfecho, FalhaDaLoja, faltaAprovacao } from './resultado';

/** How long an unanswered write holds back a different one on its route. */
export const RECIBO_ESPERA_MS = 2 * 60_000;
/** After this time a repeat is a new action, not the old one asked again. */
export const RECIBO_VIDA_MS = 24 * 60 * 60_000;

const FRASE_DA_ESPERA =
  'A confirmação anterior não chegou. Repita a mesma ação para conferir o resultado antes de enviar outra.';

/** A write whose fate the device does not know yet. */
interface ReciboDoComando {
  /** The body as JSON text, or its fingerprint where no data may stay on the device. */
  input: string;
  operationId: string;
  em: number;
  visto?: string;
}

/** A fingerprint that works where the platform's digest does not. */
const fnv1a = (texto: string): string => {
  let soma = 2166136261;
  for (let i = 0; i < texto.length; i++) soma = Math.imul(soma ^ texto.charCodeAt(i), 16777619);
  return `f${(soma >>> 0).toString(16)}-${texto.length}`;
};

export const digital = (texto: string): Promise<string> => sha256Hex(texto).catch(() => fnv1a(texto));

const lerRecibo = (texto: string): ReciboDoComando | null => {
  const { input, operationId, em, visto } = lerObjeto(texto) ?? {};
  return typeof input === 'string' && typeof operationId === 'string' && typeof em === 'number'
    ? { input, operationId, em, ...(typeof visto === 'string' && { visto }) }
    : null;
};

/** The change without its approval and the phone's position: with others of these it is still the same change. */
const acaoDe = (input: string): string => {
  const corpo = lerObjeto(input);
  return corpo ? JSON.stringify({ ...corpo, approvalId: undefined, geo: undefined }) : input;
};

/**
 * Writes that are done once however often they are repeated. The store keeps each result under the
 * `operationId` that came with the write; the device keeps that id in a receipt until it has an answer.
 */
export const criarRecibos = ({ chamar, agora, registro }: Pick<Nuvem, 'chamar' | 'agora' | 'registro'>) => {
  const gaveta = criarGaveta(lerRecibo);

  /** The receipt that an earlier try of this write left, or a new one; `anterior` is the one that was there before. */
  const abrir = (chave: string, input: string, visto: string | null) => {
    const em = agora().getTime();
    // The distance, because a clock that was set back must not keep a receipt for ever.
    const idade = (recibo: ReciboDoComando) => Math.abs(em - recibo.em);
    const guardado = gaveta.ler(chave);
    const anterior =
      guardado && (guardado.visto ?? null) === visto && idade(guardado) < RECIBO_VIDA_MS ? guardado : null;
    if (anterior && acaoDe(anterior.input) === acaoDe(input)) return { recibo: anterior, anterior };
    if (anterior && idade(anterior) < RECIBO_ESPERA_MS) throw new FalhaDaLoja(FRASE_DA_ESPERA, 0);
    const recibo: ReciboDoComando = { input, operationId: crypto.randomUUID(), em, ...(visto && { visto }) };
    gaveta.guardar(chave, recibo);
    return { recibo, anterior };
  };

  const escrever = async <T>(rota: string, dados: Objeto, opcoes: OpcoesDeEscrita): Promise<T> => {
    const { assunto, semDados, visto } = opcoes;
    const daRota = `aruve-command:${namespaceDoVinculo(await registro())}:${rota}`;
    const chave = assunto ? `${daRota}:${assunto}` : daRota;
    const texto = JSON.stringify(dados);
    const input = semDados ? await digital(acaoDe(texto)) : texto;
    // Here each subject has a receipt of its own: one for the whole route would never be read again.
    if (assunto) gaveta.apagar(daRota);
    const { recibo, anterior } = abrir(chave, input, visto);

    /** A late answer settles its own receipt, never the one that a newer write made. */
    const acertar = (fica: ReciboDoComando | null) => {
      if (gaveta.ler(chave)?.operationId !== recibo.operationId) return;
      if (fica) gaveta.guardar(chave, fica);
      else gaveta.apagar(chave);
    };

    try {
      const corpo = lerObjeto(recibo.input) ?? dados;
      const resposta = await chamar<T>('POST', rota, { ...corpo, operationId: recibo.operationId });
      acertar(null);
      return resposta;
    } catch (erro) {
      const fim = desfecho(erro);
      if (fim === 'na-porta') {
        acertar(anterior);
        if (erro instanceof FalhaDaLoja) erro.tentadaAntes = recibo === anterior;
      }
      if (fim === 'recusada') {
        acertar(null);
        const semAprovacao = erro instanceof FalhaDaLoja && faltaAprovacao(erro.reason);
        if (semAprovacao && recibo.input !== input) return escrever(rota, dados, opcoes);
      }
      throw erro;
    }
  };

  return { escrever, esquecer: gaveta.esquecerMemoria };
};
