import { type Produto, saldo } from '../dados/produtos.ts';
import { situacaoDe, vivos } from '../dados/promocoes.ts';
import { decimal } from '../dinheiro.ts';
import type { Loja } from '../loja.ts';
import { comFuncao, Recusa, type Rotas } from '../rotas.ts';
import { diaLocal } from '../tempo.ts';

/** The promoted products that the shop's TVs show: all but those that somebody has marked as sold out. */
export const criarOfertasDaTv = (loja: Loja) => {
  const { promocoes, catalogo } = loja;
  /** The products that somebody has marked as sold out, the newest first. */
  let esgotadas: { productId: string; description: string; at: string; by: string }[] = [];
  /** True while the store does not check its stock: the TVs then rely on what people mark as sold out. */
  let semConferencia = true;

  /** What the TVs offer now. */
  const vigentes = () =>
    promocoes
      .filter(p => situacaoDe(p, diaLocal(loja.agora())) === 'ATIVA' && !p.arquivadaEm && p.onde !== 'TOTENS')
      .flatMap(p => vivos(p).map(item => ({ ...item, promocao: p })))
      .filter(i => (semConferencia && i.promocao.temProdutos) || saldo(i.produto) > 0)
      .filter(i => !esgotadas.some(e => e.productId === i.produto.productId));

  const previa = () =>
    vigentes().map(({ produto, de, por }) => ({
      productId: produto.productId,
      name: produto.descricao,
      from: decimal(de),
      to: decimal(por),
    }));

  const rotas: Rotas = {
    'GET /v1/tv-offers': ({ pessoa }) => ({
      soldOut: esgotadas,
      caller: { soldOut: pessoa.altera },
      stockMode: { on: semConferencia },
    }),
    'POST /v1/tv-offers/preview': () => ({ offers: previa() }),
    'POST /v1/tv-offers/sold-out': comFuncao('promocoes', ({ pessoa, corpo: { productId, soldOut } }) => {
      if (!pessoa.altera) throw new Recusa(403, 'OWNER_ONLY');
      const produto = catalogo.doId(productId);
      const marcada = esgotadas.find(e => e.productId === productId);
      if (soldOut !== true) esgotadas = esgotadas.filter(e => e !== marcada);
      else if (!marcada) {
        const nova = { description: produto.descricao, at: loja.agora().toISOString(), by: pessoa.nome };
        esgotadas = [{ productId: produto.productId, ...nova }, ...esgotadas];
      }
      return { done: true };
    }),
    'GET /v1/tv-offers/stock-mode': () => ({ on: semConferencia }),
    'POST /v1/tv-offers/promotions/:id/have-products': ({ pessoa, corpo }, id) => {
      const promocao = promocoes.find(p => p.id === id);
      if (!pessoa.altera) throw new Recusa(403, 'OWNER_ONLY');
      if (!promocao) throw new Recusa(404, 'PROMOTION_NOT_FOUND');
      promocao.temProdutos = corpo.haveProducts === true;
      return { on: semConferencia };
    },
  };

  return {
    rotas,
    vigentes,
    esgotou: ({ productId }: Produto) => esgotadas.some(e => e.productId === productId),
    confere: () => !semConferencia,
    /** The back office switches the store's stock check on or off. */
    conferirEstoque: (confere: boolean) => {
      semConferencia = !confere;
    },
  };
};
