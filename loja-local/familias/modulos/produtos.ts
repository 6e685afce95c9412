import { LOCAIS, type Produto, saldo } from '../../dados/produtos.ts';
import type { Loja } from '../../loja.ts';
import { emReais, medida, pagina, type Registro } from './vista.ts';

/** Long on purpose: the app must cope with whatever a store sends at once. */
const POR_PAGINA = 300;

const NOMES_DOS_LOCAIS = new Map<string, string>(Object.entries(LOCAIS));

const unidades = (milesimos: number) => String(milesimos / 1000);
const negativo = (milesimos: number) => (milesimos < 0 ? 'Negativo' : '');

/** The products twice: with their prices, or as stock with their balances. */
export const criarMercadorias = ({ nome, catalogo }: Loja, comoEstoque: boolean) => {
  const title = comoEstoque ? 'Estoque' : 'Produtos';
  const linha = (p: Produto): Registro => ({
    id: p.productId,
    title: p.descricao,
    subtitle: `${p.sku} · ${p.unidade} · saldo ${unidades(saldo(p)).replace('.', ',')}`,
    badge: negativo(saldo(p)),
    ...(comoEstoque ? { value: unidades(saldo(p)) } : emReais(p.noCaixa)),
  });

  return {
    lista: (busca: URLSearchParams) => {
      const achados = catalogo.procurar(busca.get('q') ?? '');
      const negativos = achados.filter(p => saldo(p) < 0);
      const filtro = busca.get('filter');
      const ficam = filtro === 'NEGATIVE' ? negativos : filtro === 'LOW' ? [] : achados;
      const contas = [
        medida('Produtos na busca', String(achados.length)),
        medida('Com saldo negativo', String(negativos.length)),
      ];
      return {
        title,
        subtitle: nome,
        ...(comoEstoque && { metrics: contas }),
        sections: [pagina('Produtos encontrados', ficam.map(linha), POR_PAGINA, busca)],
      };
    },

    ficha: (id: string) => {
      const p = catalogo.doId(id);
      const locais = Object.entries(p.saldos).map(([local, daqui]) => {
        return { title: NOMES_DOS_LOCAIS.get(local) ?? local, value: unidades(daqui), badge: negativo(daqui) };
      });
      const embalagens = p.embalagens.map(e => ({
        title: e.nome,
        subtitle: e.codigo ?? 'sem código',
        ...emReais(e.preco ?? (p.noCaixa === null ? null : p.noCaixa * e.fator)),
      }));
      return {
        title,
        subtitle: p.grupo,
        sections: [
          { title: 'Produto', items: [linha(p)] },
          { title: 'Saldo por local', items: locais },
          {
            title: 'Códigos e embalagens',
            items: [{ title: p.codigo, subtitle: p.unidade, ...emReais(p.noCaixa) }, ...embalagens],
          },
        ],
        notes: catalogo.etiquetas.has(p) ? ['O preço novo espera a troca da etiqueta.'] : [],
      };
    },
  };
};
