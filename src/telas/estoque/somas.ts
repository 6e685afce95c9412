import { desfecho } from '../../porta/resultado';
import { camposDoTotal, estaoVazios } from './campos';
import type { PortaDoEstoque, ProdutoLido } from './contrato';
import type { EstadoDaContagem, Soma } from './estado';
import { guardarPendencias } from './pendencias';

/**
 * Adds to what the store has counted. A sum whose answer got lost may be counted or not: it goes again,
 * unchanged, before any other of its count, and the store counts it once. So every sum starts from what
 * the store really holds.
 */
export const criarSomas = (porta: Pick<PortaDoEstoque, 'contar'>) => {
  /** Answers the store's new total of the product. */
  const somar = async (c: EstadoDaContagem, soma: Soma): Promise<number> => {
    const { setor, pendencias } = c;
    const { lido, delta, daLeitura } = soma;
    /** False when the answer is so late that the sum was settled by its repeat. */
    const resolver = () => {
      const minha = pendencias.soma === soma;
      if (minha) pendencias.soma = null;
      return minha;
    };
    pendencias.soma = soma;
    guardarPendencias(pendencias);
    try {
      const total = await porta.contar(setor.countId ?? setor.id, lido.produto.productId, delta);
      resolver();
      anotar(c, lido.produto, total);
      return total;
    } catch (falha) {
      if (desfecho(falha) === 'recusada' && resolver() && daLeitura) {
        lido.linha = null;
        pendencias.faltam.push({ codigo: lido.codigo, daCamera: lido.daCamera });
      }
      throw falha;
    } finally {
      guardarPendencias(pendencias);
    }
  };

  return {
    somar,
    /** To be awaited before anything that builds on the store's total. */
    acertar: async (c: EstadoDaContagem) => {
      const { soma } = c.pendencias;
      if (!soma) return;
      const contado = await somar(c, soma);
      const { produto, linha } = soma.lido;
      // What stands in the fields is the person's own count.
      const campos = linha && !estaoVazios(linha.campos) ? linha.campos : camposDoTotal(contado, produto);
      soma.lido.linha = { avisoBipe: null, ...linha, contado, campos };
    },
  };
};
export type Somas = ReturnType<typeof criarSomas>;

const anotar = (c: EstadoDaContagem, { productId, descricao, unidade }: ProdutoLido, qtd: number) => {
  c.leituras++;
  const entrada = { productId, descricao, unidade, qtd };
  const jaEsta = c.lista.some(l => l.productId === productId);
  c.lista = jaEsta ? c.lista.map(l => (l.productId === productId ? entrada : l)) : [entrada, ...c.lista];
};
