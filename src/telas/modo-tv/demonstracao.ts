/*
 * Plays the TV port from memory: a code of the right length gives a `tvId` built from it, linking
 * stores a TV under that id, and listing and switching off work on the same map.
 */
import { FRASES_NUVEM } from '../../porta/frases';
import { CODIGO_TV_TAMANHO, type PortaDoModoTv, type TvLigada } from './contrato';

const PLATAFORMA = 'Chrome · Android TV';
const VALIDADE_MS = 292_000;

/** Finds a TV behind any code, and keeps those that were linked while the page is open. */
export const criarModoTvDemo = (agora: () => Date): PortaDoModoTv => {
  const tvs = new Map<string, TvLigada>();
  return {
    async encontrar(codigo) {
      if (codigo.length !== CODIGO_TV_TAMANHO)
        return { ok: false, motivo: FRASES_NUVEM.TV_CODE_INVALID, codigo: 'TV_CODE_INVALID' };
      // 292,000 ms: a code found at 12:00:00 reads as expiring at 12:04:52.
      const expiraEm = new Date(agora().getTime() + VALIDADE_MS).toISOString();
      return { ok: true, data: { tvId: `tv-demo-${codigo}`, codigo, plataforma: PLATAFORMA, expiraEm } };
    },
    async ligar({ tvId, nome, lojas, modo, segundos, oculto, pessoa }) {
      const tv: TvLigada = {
        tvId,
        nome,
        plataforma: PLATAFORMA,
        lojas: lojas.map(({ physicalSiteId, storeNodeId }) => ({ physicalSiteId, storeNodeId })),
        modo,
        segundos,
        oculto,
        desde: agora().toISOString(),
        ligadaPor: pessoa,
      };
      // An edit comes with the same `tvId`, so it replaces the TV instead of adding one.
      tvs.set(tvId, tv);
      return { ok: true, data: tv };
    },
    // A deep copy: changing the list leaves the map as it is.
    listar: async () => ({ ok: true, data: structuredClone([...tvs.values()]) }),
    async desligar({ tvId }) {
      tvs.delete(tvId);
      return { ok: true, data: null };
    },
  };
};
