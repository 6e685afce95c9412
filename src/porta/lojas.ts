import { identidadeDoVinculo, type Registro, temEscopo } from '../aparelho/vinculos';
import { ehObjeto } from '../kit/objeto';
import type { LojaPareada, Porta } from './contrato';
import { frase } from './frases';
import { FalhaDaLoja } from './resultado';
import type { Transporte } from './transporte';

const ehId = (valor: unknown): valor is string => typeof valor === 'string' && /^[\w-]{1,128}$/.test(valor);

/** A store as the directory lists it, reached as this same device; null for what is not one. */
const lerLoja = (item: unknown, ativo: Registro) => {
  if (!ehObjeto(item)) return null;
  const { organizationId: organizacao, physicalSiteId, storeNodeId, name, online } = item;
  if (!ehId(organizacao) || !ehId(physicalSiteId) || !ehId(storeNodeId) || typeof name !== 'string') return null;
  const loja = { ...ativo, organizacao, physicalSiteId, storeNodeId, loja: name.slice(0, 120) };
  return { loja, online: online === true };
};

/** The stores that this device may speak to, and the change from one to another. */
export const lojasNuvem = (nuvem: Transporte, esquecerRecibos: () => void) => {
  const { registro, postarAssinado, cofre } = nuvem;
  /** The stores of the last list. Replaced whole, so that a tap during the next read still finds its store. */
  let escolhas = new Map<string, Registro>();

  const lerDiretorio = async (ativo: Registro): Promise<unknown[]> => {
    const resposta = await postarAssinado(ativo, '/sites', 'GET', '/v2/mobile/sites');
    // Fails when another store was chosen meanwhile.
    await registro();
    if (resposta.status !== 200) throw new FalhaDaLoja(frase(resposta), resposta.status);
    const { current, items } = resposta.corpo;
    const atual = ehObjeto(current) ? current : {};
    if (
      atual.organizationId !== ativo.organizacao ||
      atual.physicalSiteId !== ativo.physicalSiteId ||
      atual.storeNodeId !== ativo.storeNodeId ||
      !Array.isArray(items)
    )
      throw new FalhaDaLoja('A lista de lojas não foi confirmada.', 0);
    return items;
  };

  const descartar = () => {
    nuvem.descartar();
    esquecerRecibos();
    escolhas = new Map();
  };

  return {
    lojas: {
      descartar,

      async listar(): Promise<LojaPareada[]> {
        const ativo = await registro();
        const id = identidadeDoVinculo(ativo);
        // A link without a site cannot vouch for other stores: each of them needs its own QR.
        if (!temEscopo(ativo)) {
          escolhas = new Map([[id, ativo]]);
          return [{ id, nome: ativo.loja, online: null, atual: true, legado: true }];
        }
        const itens = await lerDiretorio(ativo);
        const novas = new Map<string, Registro>();
        const lista = itens.flatMap(item => {
          const lida = lerLoja(item, ativo);
          if (!lida) return [];
          const { loja, online } = lida;
          const daLoja = identidadeDoVinculo(loja);
          novas.set(daLoja, loja);
          return {
            id: daLoja,
            nome: loja.loja,
            online,
            atual: daLoja === id,
            legado: false,
            physicalSiteId: loja.physicalSiteId,
            storeNodeId: loja.storeNodeId,
          };
        });
        escolhas = novas;
        return lista;
      },

      async selecionar(id: string): Promise<boolean> {
        const loja = escolhas.get(id);
        if (!loja) return false;
        await cofre.guardarRegistro(loja);
        descartar();
        return true;
      },
    },
  } satisfies Partial<Porta>;
};
