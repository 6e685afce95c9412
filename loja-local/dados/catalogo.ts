import { Recusa } from '../rotas.ts';
import { HORA } from '../tempo.ts';
import { paraBusca } from '../texto.ts';
import { type FotoDoProduto, LATA_NO_BRANCO } from './fotos.ts';
import { criarProdutos, type Local, type Produto, skuDoLugar } from './produtos.ts';

/** A raised price that the register does not charge yet: its shelf label has still to be changed. */
export interface Etiqueta {
  readonly desde: number;
  readonly por: string;
  naFila: boolean;
  /** From when on the new price was to hold; absent: at once. */
  readonly valeEm?: string | null;
}

/** One change of a product's stock. */
export interface Movimento {
  /** When it happened, in milliseconds. */
  em: number;
  /** What the change was, as the kardex names it: ADJUSTMENT, SALE or another word. */
  kind: string;
  document: string;
  by: string;
  detail: string;
  /** Thousandths of a unit; negative for what went out. */
  quanto: number;
}

/** The products of one store. All families share these records: what one changes, the others see. */
export const criarCatalogo = (loja: string, semente: number, agora: () => Date) => {
  const produtos = criarProdutos(loja, semente);
  const etiquetas = new Map<Produto, Etiqueta>();
  /** One product in three has a photo; the others wait to be photographed. */
  const fotos = new Map<Produto, FotoDoProduto>(
    produtos.filter((_, i) => i % 3 === 1).map(p => [p, LATA_NO_BRANCO] as const),
  );

  /**
   * Sets a product's price. A raised one waits for its label, any other is charged at once. Answers whether it waits.
   */
  const mudarPreco = (
    produto: Produto,
    preco: number,
    por: string,
    { naFila = false, valeEm = null }: { naFila?: boolean; valeEm?: string | null } = {},
  ): boolean => {
    const espera = produto.noCaixa !== null && preco > produto.noCaixa;
    produto.preco = preco;
    // Deleted first, so that the product moves to the end: the list of labels has the newest price last.
    etiquetas.delete(produto);
    if (espera) etiquetas.set(produto, { desde: agora().getTime(), por, naFila, valeEm });
    else produto.noCaixa = preco;
    return espera;
  };

  /**
   * Called when the new label is on the shelf: the register now charges the new price. Answers whether a label was due.
   */
  const trocarEtiqueta = (produto: Produto): boolean => {
    if (!etiquetas.delete(produto)) return false;
    produto.noCaixa = produto.preco;
    return true;
  };

  /** What has changed each product's stock since the store opened, the oldest first. */
  const movimentos = new Map<Produto, Movimento[]>();

  /** Changes a product's stock at one location. Nothing else does: so the kardex lacks no movement. */
  const mover = (produto: Produto, local: Local, movimento: Omit<Movimento, 'em'>) => {
    produto.saldos[local] = (produto.saldos[local] ?? 0) + movimento.quanto;
    movimentos.set(produto, [...(movimentos.get(produto) ?? []), { em: agora().getTime(), ...movimento }]);
  };

  // Labels that yesterday's price raises still wait for, the oldest first.
  for (let i = 60, horas = 27; i < produtos.length; i += 160, horas -= 2) {
    const produto = produtos[i];
    if (!produto?.preco) continue;
    produto.preco = Math.round(produto.preco * 1.08);
    etiquetas.set(produto, {
      desde: agora().getTime() - horas * HORA,
      por: 'Rogério Nakamura',
      naFila: i % 320 === 60,
    });
  }

  return {
    produtos,
    etiquetas,
    fotos,
    movimentos,
    mover,
    mudarPreco,
    trocarEtiqueta,

    /** The number that the next new product will get. */
    proximoSku: () => skuDoLugar(produtos.length),
    cadastrar: (novo: Omit<Produto, 'productId' | 'sku' | 'noCaixa' | 'saldos'>): Produto => {
      const sku = skuDoLugar(produtos.length);
      const produto = { ...novo, sku, productId: `${loja}-p-${sku}`, noCaixa: novo.preco, saldos: {} };
      produtos.push(produto);
      return produto;
    },

    doId: (id: unknown): Produto => {
      const produto = produtos.find(p => p.productId === id);
      if (!produto) throw new Recusa(404, 'PRODUCT_NOT_FOUND');
      return produto;
    },

    /**
     * Finds a product by its own code, its number or a package's code; in the last case `embalagem` is that package.
     */
    doCodigo: (codigo: string) => {
      for (const produto of produtos) {
        const embalagem = produto.embalagens.find(e => e.codigo === codigo);
        if (embalagem || produto.codigo === codigo || produto.sku === codigo) return { produto, embalagem };
      }
      return null;
    },

    /** Searches as the register does: by a code or a number, or by words of the name in any order. */
    procurar: (texto: string): Produto[] => {
      const palavras = paraBusca(texto).split(/\s+/);
      return produtos.filter(p => {
        if ([p.codigo, p.sku, ...p.embalagens.map(e => e.codigo)].includes(texto.trim())) return true;
        const nome = paraBusca(p.descricao);
        return palavras.every(palavra => nome.includes(palavra));
      });
    },
  };
};

export type Catalogo = ReturnType<typeof criarCatalogo>;
