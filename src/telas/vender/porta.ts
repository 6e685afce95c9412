/*
 * Turns the app's quote operations into requests to the store and checks the answers against
 * schemas. Searching and listing reject when they fail; saving, opening and cancelling go through
 * `comoResultado`, which turns a failure into a result with a reason. Searching, listing and
 * saving first wait for `cnpj()`, the legal entity they are made for.
 */
import * as v from 'valibot';
import { lista } from '../../porta/esquemas';
import type { Nuvem } from '../../porta/nuvem';
import { orcamento } from '../../porta/orcamento';
import { comoResultado, falhaSemCodigo } from '../../porta/resultado';
import { itemParaVender, type NovoOrcamento, type PortaDoVender, validadeDoOrcamento } from './contrato';

/**
 * A validity that cannot be read becomes null, so that it does not cost the person the products
 * found.
 */
const achados = v.object({
  items: lista(itemParaVender),
  validity: v.fallback(v.nullable(validadeDoOrcamento), null),
});

const ORCAMENTOS = '/v1/sales/quotes';
/**
 * Ids go into paths and queries, where a raw slash would change the route: "q/1" is sent as
 * "q%2F1".
 */
const id = encodeURIComponent;

/** Sales quotes. Each is made in one of the store's legal entities: the person's own. */
export const venderNuvem = ({ ler, chamar, cnpj }: Pick<Nuvem, 'ler' | 'chamar' | 'cnpj'>): PortaDoVender => {
  const escrever = async (rota: string, corpo: Record<string, unknown>) =>
    v.parse(orcamento, await chamar('POST', rota, corpo));

  // As this is async, a rejection of `cnpj()` lands in the promise given to `comoResultado`, like
  // a failure of the request itself.
  const salvar = async ({ itens, cliente, observacao }: NovoOrcamento) =>
    escrever(ORCAMENTOS, {
      fiscalEstablishmentId: await cnpj(),
      items: itens.map(({ quantidade, ...item }) => ({ ...item, quantity: quantidade })),
      customer: cliente && { customerId: null, name: cliente.nome, phone: cliente.telefone },
      observation: observacao,
      sellerUserId: null,
    });

  return {
    buscarParaVender: async (termo, sinal) => {
      // Trimmed before the cut, so that outer spaces do not use up the 80 characters. A blank
      // search asks for `*`.
      const q = termo.trim().slice(0, 80) || '*';
      const rota = `${ORCAMENTOS}/catalog?fiscalEstablishmentId=${id(await cnpj())}&q=${id(q)}`;
      const { items, validity } = await ler(rota, achados, sinal);
      return { itens: items, validade: validity };
    },
    salvarOrcamento: novo => comoResultado(salvar(novo), falhaSemCodigo),
    meusOrcamentos: async () => {
      // The search for a save that got no answer also reads this list, so it can find the quote
      // only among the 30 asked for here.
      const rota = `${ORCAMENTOS}?fiscalEstablishmentId=${id(await cnpj())}&state=ALL&mine=true&limit=30`;
      return (await ler(rota, v.object({ items: lista(orcamento) }))).items;
    },
    orcamento: quoteId => comoResultado(ler(`${ORCAMENTOS}/${id(quoteId)}`, orcamento), falhaSemCodigo),
    cancelarOrcamento: (quoteId, motivo) =>
      comoResultado(escrever(`${ORCAMENTOS}/${id(quoteId)}/cancel`, { reason: motivo.trim() }), falhaSemCodigo),
  };
};
