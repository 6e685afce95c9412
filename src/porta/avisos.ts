/*
 * Registers this device's push token with the cloud and fetches the key for Web Push. Both calls
 * first look for the link to the store and send nothing where there is none. A refusal reaches the
 * caller only as false or null; its reason goes into the one `diagnostico` that both share, which
 * a later success clears.
 */
import { type Registro, temEscopo } from '../aparelho/vinculos';
import { lerObjeto } from '../kit/objeto';
import type { Porta, RegistroDeAvisos } from './contrato';
import { aceita, motivoDe } from './nuvem';
import { PRAZO_DE_LEITURA_MS } from './prazo';
import { type Transporte, urlBase } from './transporte';

const SEM_VINCULO = 'sem vínculo com a loja';

/**
 * Answers null for a usable key, otherwise the end of the sentence that `pedirChave` begins. The
 * status is judged first, so a 500 without a key counts as refused, not as empty. A key has 80 to
 * 100 letters, digits, `_` or `-`; one padded with `=` does not pass.
 */
const porQueNaoServe = (status: number, chave: unknown): string | null => {
  if (!aceita({ status })) return `recusada pela nuvem: HTTP ${status}`;
  if (chave === null || chave === undefined) return 'veio vazia da nuvem (publicKey null)';
  return typeof chave === 'string' && /^[\w-]{80,100}$/.test(chave) ? null : 'veio num formato inesperado';
};

/** Tells the cloud where to send this device's push notices. */
export const avisosNuvem = ({ registro, postarAssinado, buscarTexto }: Transporte) => {
  /** Where the last attempt stopped, for the person to read to the support. */
  let diagnostico: string | null = null;
  // A link that cannot be read counts as no link, so neither method rejects because of it.
  const vinculoOuNada = () => registro().catch(() => null);

  const pedirChave = async (vinculo: Registro): Promise<string | null> => {
    const rota = temEscopo(vinculo) ? ' (rota v2 da unidade)' : ' (rota v1)';
    try {
      // No headers: with one, the browser would first ask the cloud whether it may send this.
      const { r, texto } = await buscarTexto(`${urlBase(vinculo)}/push/web-key`, { prazoMs: PRAZO_DE_LEITURA_MS });
      const chave = lerObjeto(texto)?.publicKey;
      const defeito = porQueNaoServe(r.status, chave);
      diagnostico = defeito && `chave do Web Push ${defeito}${rota}`;
      return defeito ? null : String(chave);
    } catch (erro) {
      const nome = erro instanceof Error ? erro.name : 'rede';
      diagnostico = `sem resposta da nuvem ao pedir a chave do Web Push (${nome})${rota}`;
      return null;
    }
  };

  return {
    diagnosticoAvisos: () => diagnostico,

    async registrarAvisos({ provider, token }: RegistroDeAvisos): Promise<boolean> {
      const vinculo = await vinculoOuNada();
      if (!vinculo) {
        diagnostico = SEM_VINCULO;
        return false;
      }
      const versao = temEscopo(vinculo) ? 'v2' : 'v1';
      const corpo = { provider, token };
      const resposta = await postarAssinado(vinculo, '/push-token', 'POST', `/${versao}/mobile/push-token`, corpo);
      const { status } = resposta;
      const motivo = motivoDe(resposta);
      // Only 200 counts as registered: a 204 would be told as refused too.
      diagnostico =
        status === 200
          ? null
          : `registro do celular recusado pela nuvem: HTTP ${status}${motivo ? ` ${motivo}` : ''} (${versao})`;
      return status === 200;
    },

    async chaveWebPush(): Promise<string | null> {
      const vinculo = await vinculoOuNada();
      if (vinculo) return pedirChave(vinculo);
      diagnostico = SEM_VINCULO;
      return null;
    },
  } satisfies Partial<Porta>;
};
