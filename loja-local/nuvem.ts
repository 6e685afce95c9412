import { type Destino, ehObjeto } from './assinatura.ts';
import type { criarFalhas } from './falhas.ts';
import type { criarLoja } from './loja.ts';
import type { criarPortaria } from './portaria.ts';
import { type Corpo, procurarRota, Recusa } from './rotas.ts';
import type { criarTvs } from './tvs.ts';

export const ORGANIZACAO = 'albuquerque';
/** Browsers need a valid public key to subscribe to push notices. Any will do: this cloud never sends one. */
const CHAVE_WEB_PUSH = 'BHcnELK4kcuTePcSKH7fiB_7ec3kkGKG9sC9thVbe3EgJ8d_rqdpLcZ09s4x-pEN7YSphr9RC52VdZ2bmEvDEZQ';

/** The assistant has endpoints of its own in the cloud, each for one store route. */
const ROTA_DO_ASSISTENTE = '/v1/app/assistant/session';
const DO_ASSISTENTE: Readonly<Record<string, string>> = {
  '/assistant/state': `${ROTA_DO_ASSISTENTE}?purpose=STATE`,
  '/assistant/ask': ROTA_DO_ASSISTENTE,
};

export const escopoDe = (loja: string) => ({ physicalSiteId: `site-${loja}`, storeNodeId: `node-${loja}` });

export const ficaEm = ({ id }: Filial, { physicalSiteId, storeNodeId }: Corpo): boolean => {
  const seu = escopoDe(id);
  return seu.physicalSiteId === physicalSiteId && seu.storeNodeId === storeNodeId;
};

export interface Convite {
  inviteLink: string;
  code: string;
  expiresAt: string;
}

/** A store as the cloud sees it. */
export interface Filial {
  readonly id: string;
  readonly nome: string;
  /** When false, the store is listed as offline and its calls are refused. */
  ligada: boolean;
  readonly falhas: ReturnType<typeof criarFalhas>;
  abrir(): ReturnType<typeof criarLoja>;
}

interface Opcoes {
  portaria: ReturnType<typeof criarPortaria>;
  /** The first store also answers devices whose link names no site and node. */
  filiais: readonly Filial[];
  tvs: ReturnType<typeof criarTvs>;
}

/**
 * The cloud's endpoints for the app, below the address of a device's link. `origem` is the cloud's own address as the
 * caller sees it, for new invites.
 */
export const criarNuvem = ({ portaria, filiais, tvs }: Opcoes) => {
  const registros = new Map<string, unknown>();

  const acharFilial = ({ organizacao, escopo }: Destino) => {
    const filial = filiais.find(f => !escopo || ficaEm(f, { ...escopo }));
    if (!filial || organizacao !== ORGANIZACAO) throw new Recusa(404, 'DEVICE_UNKNOWN');
    return filial;
  };

  const convidar = (destino: Destino, login: string, origem: string): Convite => {
    const { codigo, venceEm } = portaria.novoCodigo(destino, login);
    const dados = new URLSearchParams({ nuvem: origem, org: destino.organizacao, codigo });
    if (destino.escopo) {
      dados.set('site', destino.escopo.physicalSiteId);
      dados.set('node', destino.escopo.storeNodeId);
    }
    return { inviteLink: `${origem}/app/#parear?${dados}`, code: codigo, expiresAt: new Date(venceEm).toISOString() };
  };

  const parear = async (corpo: unknown, destino: Destino) => {
    if (!ehObjeto(corpo)) throw new Recusa(400, 'FIELD_INVALID');
    const filial = acharFilial(destino);
    const aparelho = await portaria.parear(corpo, destino);
    return {
      deviceId: aparelho.id,
      storeName: filial.nome,
      userDisplayName: filial.abrir().pessoaDe(aparelho.dono).nome,
      ...(destino.escopo && { scope: { organizationId: destino.organizacao, ...destino.escopo } }),
    };
  };

  const chamar = async (servico: string, corpo: unknown, destino: Destino, origem: string) => {
    const { envelope, aparelho } = await portaria.conferir(corpo, destino);
    const filial = acharFilial(destino);
    if (!filial.ligada) throw new Recusa(503, 'STORE_OFFLINE', { stage: 'NOT_LISTENING' });
    const { method: metodo, path: rota, body } = envelope;
    if (rota.startsWith(ROTA_DO_ASSISTENTE) ? rota !== DO_ASSISTENTE[servico] : servico !== '/call')
      throw new Recusa(403, 'ROUTE_NOT_ALLOWED');
    // Only the cloud can give pairing codes, so it answers this store route itself.
    if (metodo === 'POST' && rota === '/v1/app/transfer-code')
      return { data: convidar(destino, aparelho.dono, origem) };
    const data = await filial
      .abrir()
      .atender({ aparelho: aparelho.id, dono: aparelho.dono, metodo, rota, corpo: body });
    return { data: data ?? null };
  };

  /** For the cloud's own endpoints: the envelope must be signed for this endpoint, not for a store route. */
  const conferirPara = async (corpo: unknown, destino: Destino, metodo: string, servico: string) => {
    const conferido = await portaria.conferir(corpo, destino);
    const { method, path } = conferido.envelope;
    if (method !== metodo || path !== `/v${destino.escopo ? 2 : 1}/mobile${servico}`)
      throw new Recusa(403, 'ROUTE_NOT_ALLOWED');
    return conferido;
  };

  const listarLojas = async (corpo: unknown, destino: Destino) => {
    await conferirPara(corpo, destino, 'GET', '/sites');
    return {
      current: { organizationId: destino.organizacao, ...destino.escopo },
      items: filiais.map(({ id, nome, ligada }) => ({
        organizationId: ORGANIZACAO,
        ...escopoDe(id),
        name: nome,
        online: ligada,
      })),
    };
  };

  const registrarAvisos = async (corpo: unknown, destino: Destino) => {
    const { envelope, aparelho } = await conferirPara(corpo, destino, 'POST', '/push-token');
    registros.set(aparelho.id, envelope.body);
    return {};
  };

  const cuidarDasTvs = async (servico: string, corpo: unknown, destino: Destino) => {
    const fazer = procurarRota(tvs.doApp, 'POST', servico);
    if (!fazer) throw new Recusa(404, 'ROUTE_NOT_ALLOWED');
    const { envelope, aparelho } = await conferirPara(corpo, destino, 'POST', servico);
    if (!acharFilial(destino).abrir().pessoaDe(aparelho.dono).dono) throw new Recusa(403, 'TV_OWNER_ONLY');
    return fazer(envelope.body ?? {});
  };

  const atender = async (metodo: string, servico: string, destino: Destino, corpo: unknown, origem: string) => {
    switch (`${metodo} ${servico}`) {
      case 'POST /pair':
        return parear(corpo, destino);
      case 'POST /call':
      case 'POST /assistant/state':
      case 'POST /assistant/ask':
        return chamar(servico, corpo, destino, origem);
      case 'POST /sites':
        return listarLojas(corpo, destino);
      case 'POST /push-token':
        return registrarAvisos(corpo, destino);
      case 'GET /push/web-key':
        return { publicKey: CHAVE_WEB_PUSH };
      default:
        return cuidarDasTvs(servico, corpo, destino);
    }
  };

  return { acharFilial, atender, convidar, registros };
};
