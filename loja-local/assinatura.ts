import { bytesDoTexto, deBase64url, resumoHex } from './bytes.ts';
import type { Corpo } from './rotas.ts';

/**
 * Where an envelope was posted to. `escopo` is null for a link of the older kind, which names no site and node: its
 * devices sign an older text.
 */
export interface Destino {
  readonly organizacao: string;
  readonly escopo: { readonly physicalSiteId: string; readonly storeNodeId: string } | null;
}

export interface Envelope {
  deviceId: string;
  method: string;
  path: string;
  body: Corpo | null;
  timestamp: string;
  nonce: string;
  signature: string;
}

export interface ChavePublica {
  x: string;
  y: string;
}

const ehIndice = (nome: string) => /^(0|[1-9]\d*)$/.test(nome) && Number(nome) < 2 ** 32 - 1;

const porNome = (a: string, b: string) => {
  const [ia, ib] = [ehIndice(a), ehIndice(b)];
  if (ia && ib) return Number(a) - Number(b);
  if (ia !== ib) return ia ? -1 : 1;
  return a < b ? -1 : 1;
};

/**
 * Writes JSON with its members in a fixed order: app and cloud hash this text, and it must be the same on both sides.
 */
export const escreverCanonico = (valor: unknown): string => {
  if (Array.isArray(valor)) return `[${valor.map(escreverCanonico).join(',')}]`;
  if (typeof valor !== 'object' || valor === null) return JSON.stringify(valor);
  const membros = new Map<string, unknown>(Object.entries(valor));
  const escritos = [...membros.keys()]
    .sort(porNome)
    .map(nome => `${JSON.stringify(nome)}:${escreverCanonico(membros.get(nome))}`);
  return `{${escritos.join(',')}}`;
};

export const ehObjeto = (valor: unknown): valor is Corpo =>
  typeof valor === 'object' && valor !== null && !Array.isArray(valor);

export const ehEnvelope = (valor: unknown): valor is Envelope =>
  ehObjeto(valor) &&
  ['deviceId', 'method', 'path', 'timestamp', 'nonce', 'signature'].every(m => typeof valor[m] === 'string') &&
  /^[\w-]{32}$/.test(String(valor.nonce)) &&
  /^[\w-]{86}$/.test(String(valor.signature)) &&
  (valor.body === null || ehObjeto(valor.body));

export const importarChave = ({ x, y }: ChavePublica) =>
  crypto.subtle.importKey('jwk', { kty: 'EC', crv: 'P-256', x, y }, { name: 'ECDSA', namedCurve: 'P-256' }, false, [
    'verify',
  ]);

export const assinaturaConfere = async (chave: ChavePublica, destino: Destino, e: Envelope): Promise<boolean> => {
  const { organizacao, escopo } = destino;
  const inicio = escopo
    ? ['aruve-mobile/2.0.0', organizacao, escopo.physicalSiteId, escopo.storeNodeId]
    : ['aruve-mobile/1.0.0', organizacao];
  const resumo = await resumoHex(escreverCanonico(e.body));
  const texto = [...inicio, e.deviceId, e.method, e.path, e.timestamp, e.nonce, resumo].join('\n');
  return crypto.subtle.verify(
    { name: 'ECDSA', hash: 'SHA-256' },
    await importarChave(chave),
    deBase64url(e.signature),
    bytesDoTexto(texto),
  );
};
