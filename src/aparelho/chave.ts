import { base64url } from '../kit/base64';
import { ehObjeto, type Objeto } from '../kit/objeto';
import { sha256Hex } from '../kit/resumo';
import type { Cofre } from './cofre';
import { type Escopo, type Registro, temEscopo } from './vinculos';

export const VERSAO_ASSINATURA = 'aruve-mobile/1.0.0';
const VERSAO_ASSINATURA_V2 = 'aruve-mobile/2.0.0';

// ---- the device's key ----

const ALGORITMO = { name: 'ECDSA', namedCurve: 'P-256' };

const lerOuCriar = async (cofre: Cofre): Promise<CryptoKeyPair> => {
  const guardada = await cofre.lerChave();
  if (guardada) return guardada;
  const nova = await crypto.subtle.generateKey(ALGORITMO, false, ['sign', 'verify']);
  await cofre.guardarChave(nova);
  return nova;
};

const chaves = new WeakMap<Cofre, Promise<CryptoKeyPair>>();

/** The key pair that every paired store knows this device by; made on first need, never replaced. */
export const chaveDoAparelho = (cofre: Cofre): Promise<CryptoKeyPair> => {
  const conhecida = chaves.get(cofre);
  if (conhecida) return conhecida;
  // The promise is kept before the key is there, so that two requests at the start don't make two keys.
  const nova = lerOuCriar(cofre).catch(erro => {
    chaves.delete(cofre);
    throw erro;
  });
  chaves.set(cofre, nova);
  return nova;
};

export interface ChavePublica {
  kty: 'EC';
  crv: 'P-256';
  x: string;
  y: string;
}

export const chavePublica = async (par: CryptoKeyPair): Promise<ChavePublica> => {
  const { x = '', y = '' } = await crypto.subtle.exportKey('jwk', par.publicKey);
  return { kty: 'EC', crv: 'P-256', x, y };
};

// ---- the signed envelope ----

export interface PedidoAssinado {
  deviceId: string;
  method: string;
  path: string;
  body: Objeto | null;
  timestamp: string;
  nonce: string;
  signature: string;
}

const ordenado = (_: string, valor: unknown) =>
  ehObjeto(valor) ? Object.fromEntries(Object.entries(valor).sort(([a], [b]) => (a < b ? -1 : 1))) : valor;

/**
 * The same JSON whatever order the members were built in, for the hash of a body. Members are ordered
 * while the text is written, so it holds exactly what the posted text holds. JavaScript itself puts names
 * that are whole numbers first.
 */
export const jsonCanonico = (valor?: unknown): string => JSON.stringify(valor ?? null, ordenado);

type SemAssinatura = Omit<PedidoAssinado, 'signature'>;

const linhas = (p: SemAssinatura, resumoDoCorpo: string) =>
  [p.deviceId, p.method, p.path, p.timestamp, p.nonce, resumoDoCorpo].join('\n');

export const textoAssinado = (organizacao: string, pedido: SemAssinatura, resumoDoCorpo: string): string =>
  [VERSAO_ASSINATURA, organizacao, linhas(pedido, resumoDoCorpo)].join('\n');

export const textoAssinadoV2 = (
  organizacao: string,
  escopo: Escopo,
  pedido: SemAssinatura,
  resumoDoCorpo: string,
): string =>
  [VERSAO_ASSINATURA_V2, organizacao, escopo.physicalSiteId, escopo.storeNodeId, linhas(pedido, resumoDoCorpo)].join(
    '\n',
  );

/** One request, signed for the given link. A repeat has to be signed anew: the cloud accepts each nonce once. */
export const assinar = async (
  par: CryptoKeyPair,
  vinculo: Pick<Registro, 'organizacao' | 'deviceId' | 'physicalSiteId' | 'storeNodeId'>,
  { method, path, body = null }: { method: 'GET' | 'POST'; path: string; body?: Objeto | null | undefined },
  agora: Date,
): Promise<PedidoAssinado> => {
  const pedido = {
    deviceId: vinculo.deviceId,
    method,
    path,
    body,
    timestamp: agora.toISOString(),
    nonce: base64url(crypto.getRandomValues(new Uint8Array(24))),
  };
  const resumo = await sha256Hex(jsonCanonico(body));
  const texto = temEscopo(vinculo)
    ? textoAssinadoV2(vinculo.organizacao, vinculo, pedido, resumo)
    : textoAssinado(vinculo.organizacao, pedido, resumo);
  const assinatura = await crypto.subtle.sign(
    { name: 'ECDSA', hash: 'SHA-256' },
    par.privateKey,
    new TextEncoder().encode(texto),
  );
  return { ...pedido, signature: base64url(assinatura) };
};
