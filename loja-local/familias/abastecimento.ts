/*
 * Keeps one store's supply link in memory, with a history of its changes, and lets the owner read
 * and replace it. A sent link is first rebuilt from its known fields, then compared with the
 * current one, and both routes answer with the same reading.
 */
import { ehObjeto } from '../assinatura.ts';
import type { Loja } from '../loja.ts';
import { type Corpo, Recusa, type Rotas, soDono, texto } from '../rotas.ts';

/** One of the stores of a supply link. */
interface Referencia {
  physicalSiteId: string;
  storeNodeId: string;
  name: string;
}
type Vinculo = { role: 'PRINCIPAL'; supplied: Referencia[] } | { role: 'ABASTECIDA'; principal: Referencia } | null;

const lerReferencia = (valor: unknown): Referencia => {
  const corpo: Corpo = ehObjeto(valor) ? valor : {};
  return {
    physicalSiteId: texto(corpo, 'physicalSiteId'),
    storeNodeId: texto(corpo, 'storeNodeId'),
    name: texto(corpo, 'name'),
  };
};

/**
 * Only an explicit null removes the link; a body without one is refused, so it cannot be cleared
 * by omission.
 */
const lerVinculo = (valor: unknown): Vinculo => {
  if (valor === null) return null;
  if (ehObjeto(valor) && valor.role === 'PRINCIPAL' && Array.isArray(valor.supplied))
    return { role: 'PRINCIPAL', supplied: valor.supplied.map(lerReferencia) };
  if (ehObjeto(valor) && valor.role === 'ABASTECIDA')
    return { role: 'ABASTECIDA', principal: lerReferencia(valor.principal) };
  throw new Recusa(400, 'FIELD_INVALID', { field: 'link' });
};

/** This store's side of the link to those that it supplies, or to the one that supplies it. */
export const criarAbastecimento = ({ agora }: Loja) => {
  let ligado = true;
  let link: Vinculo = null;
  const history: { at: string; by: string; before: Vinculo; after: Vinculo }[] = [];

  const leitura = () => ({ moduleEnabled: ligado, link, history });

  const rotas: Rotas = {
    'GET /v1/app/multistore/supply': soDono(leitura),
    'POST /v1/app/multistore/supply': soDono(({ corpo, pessoa }) => {
      if (!ligado) throw new Recusa(403, 'MULTISTORE_DISABLED');
      const after = lerVinculo(corpo.link);
      // Comparing as text works because the reader builds the fields in a fixed order. Sending the
      // same link again adds no history, but supplied stores in another order count as a change.
      if (JSON.stringify(after) !== JSON.stringify(link))
        history.unshift({ at: agora().toISOString(), by: pessoa.nome, before: link, after });
      link = after;
      return leitura();
    }),
  };
  return {
    rotas,
    // Switching off blocks changes only: link and history stay readable and are kept for when it
    // is switched on again.
    ligar: (sim: boolean) => {
      ligado = sim;
    },
  };
};
