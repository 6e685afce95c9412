/*
 * Hands out short-lived pairing codes, turns a code and a public key into a registered device, and
 * checks signed envelopes against the registered keys. novoCodigo stores a code with its
 * destination and owner, parear spends it and puts the device into the list given by the caller,
 * and conferir later finds the device there by id. Codes and used nonces live in the memory of one
 * criarPortaria call, so a code works only with the instance that made it.
 */
import {
  assinaturaConfere,
  type ChavePublica,
  type Destino,
  type Envelope,
  ehEnvelope,
  ehObjeto,
  importarChave,
} from './assinatura.ts';
import { type Corpo, Recusa, texto } from './rotas.ts';

export const VALIDADE_DO_CODIGO_MS = 10 * 60_000;
/**
 * Counts in both directions: an envelope dated up to five minutes behind or ahead of agora()
 * passes.
 */
const RELOGIO_TOLERADO_MS = 5 * 60_000;

export interface Aparelho {
  readonly id: string;
  readonly nome: string;
  readonly plataforma: string;
  readonly chave: ChavePublica;
  /** The login of the person the device was paired for. */
  readonly dono: string;
  bloqueado: boolean;
}

interface Codigo {
  readonly destino: Destino;
  readonly dono: string;
  readonly venceEm: number;
  usado: boolean;
}

interface Opcoes {
  agora(): Date;
  aparelhos: Aparelho[];
  aoParear(codigo: string): void;
}

const mesmoDestino = (a: Destino, b: Destino) =>
  a.organizacao === b.organizacao &&
  a.escopo?.physicalSiteId === b.escopo?.physicalSiteId &&
  a.escopo?.storeNodeId === b.escopo?.storeNodeId;

/**
 * The import only tests that the coordinates form a usable key. What is kept is the plain x and y,
 * and a failed import becomes a 400.
 */
const lerChave = async (valor: unknown): Promise<ChavePublica> => {
  const chave = ehObjeto(valor) ? { x: String(valor.x), y: String(valor.y) } : { x: '', y: '' };
  await importarChave(chave).catch(() => {
    throw new Recusa(400, 'FIELD_INVALID', { field: 'publicKey' });
  });
  return chave;
};

/** Pairs the devices of the organisation, and checks that a request was really signed by one of them. */
export const criarPortaria = ({ agora, aparelhos, aoParear }: Opcoes) => {
  const codigos = new Map<string, Codigo>();
  /** The nonces that were used, each with the time until which its envelope would still pass the clock check. */
  const vistos = new Map<string, number>();

  const novoCodigo = (destino: Destino, dono: string) => {
    const codigo = String((crypto.getRandomValues(new Uint32Array(1))[0] ?? 0) % 1e8).padStart(8, '0');
    const venceEm = agora().getTime() + VALIDADE_DO_CODIGO_MS;
    codigos.set(codigo, { destino, dono, venceEm, usado: false });
    return { codigo, venceEm };
  };

  const gastarCodigo = (codigo: string, destino: Destino) => {
    const guardado = codigos.get(codigo);
    // A code made for another destination gets the same answer as an unknown one. Use is tested
    // before expiry, so a spent code still answers 409 after its ten minutes.
    if (!guardado || !mesmoDestino(guardado.destino, destino)) throw new Recusa(404, 'PAIRING_CODE_INVALID');
    if (guardado.usado) throw new Recusa(409, 'PAIRING_CODE_USED');
    if (guardado.venceEm <= agora().getTime()) throw new Recusa(410, 'PAIRING_CODE_EXPIRED');
    guardado.usado = true;
    return guardado;
  };

  const parear = async (corpo: Corpo, destino: Destino): Promise<Aparelho> => {
    const chave = await lerChave(corpo.publicKey);
    // A device that is already known keeps its id in every store. Another device, with another key, may not take that
    // id.
    const pedido = destino.escopo && typeof corpo.deviceId === 'string' ? corpo.deviceId : null;
    const antigo = aparelhos.findIndex(a => a.id === pedido);
    if (antigo >= 0 && aparelhos[antigo]?.chave.x !== chave.x) throw new Recusa(403, 'SIGNATURE_INVALID');
    const codigo = texto(corpo, 'code');
    // gastarCodigo runs after the other fields are read, so a missing name or platform throws
    // before the code is spent.
    const aparelho: Aparelho = {
      id: pedido ?? crypto.randomUUID(),
      nome: texto(corpo, 'deviceName'),
      plataforma: texto(corpo, 'platform'),
      chave,
      dono: gastarCodigo(codigo, destino).dono,
      bloqueado: false,
    };
    aparelhos.splice(antigo < 0 ? aparelhos.length : antigo, 1, aparelho);
    aoParear(codigo);
    return aparelho;
  };

  const conferir = async (corpo: unknown, destino: Destino): Promise<{ envelope: Envelope; aparelho: Aparelho }> => {
    if (!ehEnvelope(corpo)) throw new Recusa(400, 'FIELD_INVALID');
    const aparelho = aparelhos.find(a => a.id === corpo.deviceId);
    if (!aparelho) throw new Recusa(401, 'DEVICE_UNKNOWN');
    if (!(await assinaturaConfere(aparelho.chave, destino, corpo))) throw new Recusa(401, 'SIGNATURE_INVALID');
    if (aparelho.bloqueado) throw new Recusa(403, 'DEVICE_REVOKED');
    const ms = agora().getTime();
    const assinadoEm = Date.parse(corpo.timestamp);
    // The negated comparison also refuses an unreadable timestamp, which parses to NaN.
    if (!(Math.abs(assinadoEm - ms) <= RELOGIO_TOLERADO_MS)) throw new Recusa(401, 'CLOCK_SKEW');
    // Nothing awaits from here to vistos.set, so two copies of one envelope cannot both pass. A
    // nonce signed at 12:00 is kept through 12:05, the last moment that the clock check accepts.
    for (const [nonce, ate] of vistos) if (ate < ms) vistos.delete(nonce);
    if (vistos.has(corpo.nonce)) throw new Recusa(409, 'NONCE_REUSED');
    vistos.set(corpo.nonce, assinadoEm + RELOGIO_TOLERADO_MS);
    return { envelope: corpo, aparelho };
  };

  return { novoCodigo, parear, conferir };
};
