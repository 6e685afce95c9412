import { talvezFeita } from '../porta/resultado';
import { camposDe, textosDe } from './campos';
import type { PortaDoEstoque, ProdutoLido } from './contrato';
import type { EstadoDaContagem } from './estado';

/** Base units to add to a product's line. `leitura` is the code whose reading they are; null for a correction. */
export interface Linha {
  produto: ProdutoLido;
  delta: number;
  leitura: string | null;
}

/**
 * The count lines on their way to the store. One whose answer got lost may be counted or not: it goes
 * again, unchanged, before any other of its count, and the store counts it once. So every sum starts
 * from what the store really holds.
 */
export const criarLinhas = (porta: Pick<PortaDoEstoque, 'contar'>) => {
  const semResposta = new Map<string, Linha>();
  const idDe = ({ setor }: EstadoDaContagem) => setor.countId ?? setor.id;

  const mandar = async (c: EstadoDaContagem, linha: Linha): Promise<number> => {
    const { produto, delta } = linha;
    semResposta.set(idDe(c), linha);
    try {
      const total = await porta.contar(idDe(c), produto.productId, delta);
      semResposta.delete(idDe(c));
      anotar(c, produto, total);
      return total;
    } catch (falha) {
      if (!talvezFeita(falha)) {
        semResposta.delete(idDe(c));
        if (linha.leitura !== null) recusarLeitura(c, produto);
      }
      throw falha;
    }
  };

  return {
    mandar,
    pendente: (c: EstadoDaContagem) => semResposta.get(idDe(c)),
    /** To be awaited before anything that builds on the store's total. */
    acertar: async (c: EstadoDaContagem) => {
      const linha = semResposta.get(idDe(c));
      if (linha) await mandar(c, linha);
    },
  };
};

const anotar = (
  c: EstadoDaContagem,
  { productId, descricao, unidade, embalagens = [] }: ProdutoLido,
  total: number,
) => {
  c.leituras++;
  const entrada = { productId, descricao, unidade, qtd: total };
  const jaEsta = c.lista.some(l => l.productId === productId);
  c.lista = jaEsta ? c.lista.map(l => (l.productId === productId ? entrada : l)) : [entrada, ...c.lista];

  const lido = c.lido;
  if (lido?.produto?.productId !== productId || lido.linha?.fase !== 'contada') return;
  const preenchido = Object.values(lido.linha.campos).some(t => t.trim() !== '');
  const campos = preenchido ? lido.linha.campos : textosDe(camposDe(total, embalagens));
  lido.linha = { ...lido.linha, contado: total, campos };
};

const recusarLeitura = ({ lido }: EstadoDaContagem, { productId }: ProdutoLido) => {
  if (lido?.produto?.productId === productId && lido.linha) lido.linha = { fase: 'recusada' };
};
