import * as v from 'valibot';
import { identidadeDoVinculo } from '../../aparelho/vinculos';
import type { Objeto } from '../../kit/objeto';
import { frase } from '../../porta/frases';
import { aceita, detalhesDe, motivoDe, type Resposta } from '../../porta/nuvem';
import { comoResultado, FalhaDaLoja, falhaApp } from '../../porta/resultado';
import type { Transporte } from '../../porta/transporte';
import { COTA_ESGOTADA, fraseDaCota, PERGUNTA_MAXIMA, type PortaDoAssistente } from './contrato';

const ASSISTENTE_CAMINHO_SESSAO = '/v1/app/assistant/session';
const ASSISTENTE_CAMINHO_ESTADO = `${ASSISTENTE_CAMINHO_SESSAO}?purpose=STATE`;

/** A question may take so long, because the assistant looks many things up before it answers. */
const PRAZO_DA_PERGUNTA_MS = 90_000;
const TURNOS_ENVIADOS = 8;
const TURNO_MAXIMO = 1500;
const LIMITE_DE_SEMPRE = 60;

const cota = { limit: v.number(), remaining: v.number() };
const estado = v.variant('enabled', [
  v.pipe(
    v.object({ enabled: v.literal(false) }),
    v.transform(() => ({ ligado: false as const })),
  ),
  v.pipe(
    v.object({ enabled: v.literal(true), ...cota }),
    v.transform(({ limit, remaining }) => ({ ligado: true as const, limite: limit, restantes: remaining })),
  ),
]);
const resposta = v.pipe(
  v.object({ answer: v.string(), ...cota }),
  v.transform(({ answer, limit, remaining }) => ({ resposta: answer, limite: limit, restantes: remaining })),
);

/**
 * Cuts a text, but never through a character: servers read half a character differently, and then the signature fails.
 */
const cortar = (texto: string, maximo: number) => texto.slice(0, maximo).replace(/[\ud800-\udbff]$/, '');

const fraseDaRecusa = (recusa: Resposta): string => {
  const { reason, limit } = detalhesDe(recusa);
  const { message } = recusa.corpo;
  if (reason === COTA_ESGOTADA) return fraseDaCota(typeof limit === 'number' ? limit : LIMITE_DE_SEMPRE);
  if (reason === 'ASSISTANT_PROVIDER_FAILED' && typeof message === 'string' && message && message.length < 200)
    return message;
  return frase(recusa);
};

/** The cloud has its own addresses for these calls, and passes the envelope on to the store, whose route is signed. */
export const assistenteNuvem = ({
  registro,
  quem,
  postarAssinado,
}: Pick<Transporte, 'registro' | 'quem' | 'postarAssinado'>): PortaDoAssistente => {
  const assistenteNaNuvem = async <T>(
    ponto: 'state' | 'ask',
    rota: string,
    esquema: v.GenericSchema<unknown, T>,
    corpo?: Objeto,
  ): Promise<T> => {
    const vinculo = await registro();
    // The call carries no login: the store answers as to the person for whom the device was paired. So ask first
    // whether somebody is still logged in.
    await quem.sessao(vinculo);
    const r = await postarAssinado(vinculo, `/assistant/${ponto}`, 'GET', rota, corpo, {
      ...(ponto === 'ask' && { prazoMs: PRAZO_DA_PERGUNTA_MS }),
      semPausa: true,
    });
    if (identidadeDoVinculo(await registro()) !== identidadeDoVinculo(vinculo))
      throw new FalhaDaLoja('A loja foi alterada. Faça a pergunta novamente na loja selecionada.', 0, 'STORE_CHANGED');
    if (!aceita(r)) throw new FalhaDaLoja(fraseDaRecusa(r), r.status, motivoDe(r) ?? String(r.status));
    return v.parse(esquema, r.corpo.data);
  };

  const comoResposta = <T>(pedido: Promise<T>) =>
    comoResultado(pedido, erro => falhaApp(erro, 'Não deu para falar com a loja agora. Tente de novo.'));

  return {
    estado: () => comoResposta(assistenteNaNuvem('state', ASSISTENTE_CAMINHO_ESTADO, estado)),
    perguntar: (pergunta, conversa) =>
      comoResposta(
        assistenteNaNuvem('ask', ASSISTENTE_CAMINHO_SESSAO, resposta, {
          question: cortar(pergunta.trim(), PERGUNTA_MAXIMA),
          history: conversa
            .slice(-TURNOS_ENVIADOS)
            .map(({ role, content }) => ({ role, content: cortar(content, TURNO_MAXIMO) })),
        }),
      ),
  };
};
