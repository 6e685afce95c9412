import type { Nuvem } from '../../porta/nuvem';
import { daTelaNova } from '../../porta/tela-nova';
import { type PortaDoCatalogo, tabelaDeProdutos } from './contrato';

/** The catalogue, a page at a time. What is the store's own default is not sent. */
export const catalogoNuvem = ({ ler }: Pick<Nuvem, 'ler'>): PortaDoCatalogo => ({
  produtosTabela: ({ q, filter, group, ordem, page }, sinal) => {
    const busca = new URLSearchParams();
    if (q) busca.set('q', q);
    if (filter !== 'ALL') busca.set('filter', filter);
    if (group) busca.set('group', group);
    if (ordem.campo !== 'DESCRIPTION') busca.set('sort', ordem.campo);
    if (ordem.dir === 'DESC') busca.set('dir', ordem.dir);
    if (page > 1) busca.set('page', String(page));
    return daTelaNova(ler(`/v1/app/products/table?${busca}`, tabelaDeProdutos, sinal));
  },
});
