import type { LinkDePareamento, UsoDoAparelho } from '../porta/contrato';

/** The cloud that pairing links may name; one on the device itself is accepted too, for testing. */
export const NUVEM_ARUVE = __NUVEM_ARUVE__;
export const PREFIXO_CONVITE = '#parear?';
export const CHAVE_PAREADO_UMA_VEZ = 'aruve.pareadoUmaVez';

/** Where a store is reached. With site and node it is scoped; without them it is a link of the older kind. */
export interface Vinculo {
  nuvem: string;
  organizacao: string;
  physicalSiteId?: string;
  storeNodeId?: string;
}
export interface Escopo {
  physicalSiteId: string;
  storeNodeId: string;
}

/** What a successful pairing leaves on the device, one per store. */
export interface Registro extends Vinculo {
  deviceId: string;
  loja: string;
  pessoa: string;
  pareadoEm: string;
  uso?: UsoDoAparelho;
  /** Of a device that was paired anew by this link: its first namespace, under which its records still lie. */
  namespace?: string;
  /** The device has come to somebody else since. Where the store has no passwords, nobody gets in by this link. */
  alheio?: true;
}

export const temEscopo = <V extends Partial<Escopo>>(vinculo: V): vinculo is V & Escopo =>
  Boolean(vinculo.physicalSiteId && vinculo.storeNodeId);

/** Names a link wherever one is kept or compared. It reads back as JSON: cloud, organisation, site, node. */
export const identidadeDoVinculo = (v: Vinculo): string =>
  JSON.stringify([v.nuvem, v.organizacao, v.physicalSiteId || null, v.storeNodeId || null]);

/**
 * The part of a storage key that keeps one pairing's offline records from another's. A device that is paired anew
 * with the same store finds what it kept there.
 */
export const namespaceDoVinculo = (r: Registro): string =>
  r.namespace ?? `${temEscopo(r) ? identidadeDoVinculo(r) : r.organizacao}:${r.deviceId}`;

/**
 * The record of a device that was paired anew by the same link. It keeps the namespace of the one before, so that what
 * the device has kept for the store is found again, even if the store gave the device another id.
 */
export const continuar = (novo: Registro, conhecidos: readonly Registro[]): Registro => {
  const antes = conhecidos.find(r => identidadeDoVinculo(r) === identidadeDoVinculo(novo));
  return antes ? { ...novo, namespace: namespaceDoVinculo(antes) } : novo;
};

/** The record as it is while the device is in this person's hands. */
export const nasMaosDe = (pessoa: string, { alheio: _, ...vinculo }: Registro): Registro =>
  vinculo.pessoa === pessoa ? vinculo : { ...vinculo, alheio: true };

// ---- pairing links ----

const ID = /^[A-Za-z0-9_-]{1,128}$/;
const USOS = new Map<string, UsoDoAparelho>([
  ['loja', 'LOJA'],
  ['qualquer', 'QUALQUER'],
]);

const lerUrl = (texto: string): URL | null => {
  try {
    return new URL(texto);
  } catch {
    return null;
  }
};

const noProprioAparelho = (url: URL) =>
  /^https?:$/.test(url.protocol) && (url.hostname === 'localhost' || url.hostname === '127.0.0.1');

/** The QR text inside an invite, which is only valid on the cloud that it names. */
export const conviteParaQr = (convite: URL): string | null => {
  if (convite.protocol !== 'https:' && !noProprioAparelho(convite)) return null;
  if (convite.username || convite.password) return null;
  if (convite.pathname !== '/app/' && convite.pathname !== '/app/index.html') return null;
  if (!convite.hash.startsWith(PREFIXO_CONVITE)) return null;
  const parametros = convite.hash.slice(PREFIXO_CONVITE.length);
  const nuvem = lerUrl(new URLSearchParams(parametros).get('nuvem') ?? '');
  return nuvem?.origin === convite.origin ? `aruve://parear?${parametros}` : null;
};

/** Reads what a pairing QR or an invite says; null for any other text. */
export const lerLinkDePareamento = (
  texto: string,
  nuvensAceitas: readonly string[] = [NUVEM_ARUVE],
): LinkDePareamento | null => {
  const url = lerUrl(texto.trim());
  if (!url) return null;
  if (/^https?:$/.test(url.protocol)) {
    const qr = conviteParaQr(url);
    return qr === null ? null : lerLinkDePareamento(qr, nuvensAceitas);
  }
  // Some web views parse an unknown scheme with an empty host and "//parear" in the path; `href` is the same in all.
  if (!/^aruve:\/\/parear(?![^/?#])/.test(url.href)) return null;

  const p = url.searchParams;
  const nuvem = lerUrl(p.get('nuvem') ?? '');
  const organizacao = p.get('org') ?? '';
  const codigo = p.get('codigo') ?? '';
  if (!nuvem || !(nuvensAceitas.includes(nuvem.origin) || noProprioAparelho(nuvem))) return null;
  if (nuvem.pathname !== '/' || !ID.test(organizacao) || !/^\d{8}$/.test(codigo)) return null;

  const escopo = { physicalSiteId: p.get('site') ?? '', storeNodeId: p.get('node') ?? '' };
  const comEscopo = p.has('site') || p.has('node');
  if (comEscopo && !(ID.test(escopo.physicalSiteId) && ID.test(escopo.storeNodeId))) return null;

  const uso = USOS.get(p.get('uso') ?? '');
  if (p.has('uso') && !uso) return null;
  return { nuvem: nuvem.origin, organizacao, codigo, ...(comEscopo && escopo), ...(uso && { uso }) };
};

/** Writes a read link back as an invite, which carries a pairing from one browser to another. */
export const conviteDoLink = (link: LinkDePareamento): string => {
  const parametros = new URLSearchParams({ nuvem: link.nuvem, org: link.organizacao, codigo: link.codigo });
  if (link.uso) parametros.set('uso', link.uso.toLowerCase());
  if (temEscopo(link)) {
    parametros.set('site', link.physicalSiteId);
    parametros.set('node', link.storeNodeId);
  }
  return `${link.nuvem}/app/${PREFIXO_CONVITE}${parametros}`;
};

// ---- how the browser was used before ----

/** Tells that this browser was paired at least once. Without storage it reads unset and keeps nothing. */
export const marcaDePareamentoNoNavegador = (armazem?: Pick<Storage, 'getItem' | 'setItem'>) => ({
  ler(): boolean {
    try {
      return (armazem ?? localStorage).getItem(CHAVE_PAREADO_UMA_VEZ) === '1';
    } catch {
      return false;
    }
  },
  gravar(): void {
    try {
      (armazem ?? localStorage).setItem(CHAVE_PAREADO_UMA_VEZ, '1');
    } catch {
      // The mark only spares a question at the next start.
    }
  },
});

/** An address that asks for the demo and for nothing else. */
export const soDemonstracaoNoEndereco = (busca: string): boolean => {
  const parametros = [...new URLSearchParams(busca)];
  return parametros.length === 1 && parametros[0]?.join('=') === 'demo=1';
};
