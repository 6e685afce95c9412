/*
 * Turns what the stock screens ask into calls on the store's routes, and the store's answers into
 * the shapes of `PortaDoEstoque`. Reads pass through a schema by `ler` or `lerSempre`; changes go
 * by `chamar`, or by `escrever` where a repeat needs its receipt. Price changes and label
 * operations give a refusal back as a result, whereas reads and count operations throw it, so
 * their callers must catch. Nothing is kept here between calls.
 */
import * as v from 'valibot';
import { lista, textoOuNada } from '../../porta/esquemas';
import { type EtiquetaConfirmada, etiquetasPendentes } from '../../porta/etiquetas';
import type { Nuvem } from '../../porta/nuvem';
import { produtoLidoPor } from '../../porta/produto-lido';
import { comoResultado, falhaApp, falhaSemCodigo, type ResultadoDaPorta } from '../../porta/resultado';
import {
  contagemDe,
  type PortaDoEstoque,
  type PrecoAlterado,
  type ProdutoDaBusca,
  type Setor,
  setor,
} from './contrato';

const achado = v.object({
  productId: v.string(),
  sku: v.string(),
  description: v.string(),
  baseUnit: v.string(),
  price: textoOuNada,
  mainCode: textoOuNada,
  active: v.boolean(),
});

const CONTAGENS = '/v1/app/collect/counts';
const ETIQUETAS = '/v1/catalog/price-labels';
/**
 * Ids and codes go into routes through this: a "/" in one would otherwise add a path segment, and
 * a "#" would cut the route short.
 */
const id = encodeURIComponent;

/** When the store refuses a label operation, the screen gets the phrase alone, without the store's code. */
const resultadoSemCodigo = <T>(pedido: Promise<T>, padrao: string): Promise<ResultadoDaPorta<T>> =>
  comoResultado(pedido, erro => falhaSemCodigo(erro, padrao));

/** Stock count, price check and shelf labels. */
export const estoqueNuvem = (nuvem: Nuvem) => {
  // These are called without `nuvem` in front, so their implementation must not depend on `this`.
  const { ler, lerSempre, chamar, escrever } = nuvem;

  return {
    coleta: true,

    setores: async () => (await ler('/v1/app/collect/sectors', v.object({ items: lista(setor) }))).items,
    iniciarSetor: s => chamar<Setor>('POST', CONTAGENS, { stockLocationId: s.id, note: null }),
    encerrarSetor: async s => {
      const rota = `${CONTAGENS}/${id(contagemDe(s))}/close`;
      await chamar('POST', rota, { applyAdjustments: false, reason: null });
    },

    // Null is a valid answer and reaches the caller as null. The schema is built with `nuvem` for
    // each reading, because the person's rights also decide `podeAlterarPreco`.
    produto: codigo => ler(`/v1/app/collect/product?code=${id(codigo.trim())}`, v.nullable(produtoLidoPor(nuvem))),

    // Not by `escrever`, which keeps a receipt for the repeat: the count itself keeps each unanswered line with its id.
    contar: async (countId, productId, delta, operationId) => {
      // `delta` is a change, not a total: -2 takes two away. A repeat must bring the same
      // `operationId`, or it is a new line to the store.
      const linha = { productId, delta, operationId };
      const rota = `${CONTAGENS}/${id(countId)}/lines`;
      const { counted } = await chamar<{ counted: string | number }>('POST', rota, linha);
      return Number(counted);
    },

    buscarProdutos: async termo => {
      // Trimmed first, so that blanks do not use up the 120 characters, and cut before encoding,
      // so that the cut cannot split an escape such as "%2F".
      const q = id(termo.trim().slice(0, 120));
      const { items } = await ler(`/v1/catalog/registry/search?q=${q}`, v.object({ items: lista(achado) }));
      return items
        .filter(p => p.active)
        .map(
          (p): ProdutoDaBusca => ({
            productId: p.productId,
            sku: p.sku,
            descricao: p.description,
            unidade: p.baseUnit.toUpperCase(),
            preco: p.price,
            codigo: p.mainCode,
          }),
        );
    },

    alterarPreco: (productId, preco, como, visto) => {
      const dados = { price: preco, releaseNow: true, ...como };
      const pedido = escrever<PrecoAlterado>(`/v1/app/collect/products/${id(productId)}/price`, dados, { visto });
      return comoResultado(pedido, erro => falhaApp(erro, 'Não foi possível salvar o preço. Tente novamente.'));
    },

    etiquetas: {
      pendentes: () => lerSempre(`${ETIQUETAS}/app-pending`, etiquetasPendentes),
      confirmar: items =>
        resultadoSemCodigo(
          chamar('POST', `${ETIQUETAS}/confirmed`, { items }),
          'Não foi possível confirmar a troca. Tente novamente.',
        ),
      imprimir: itens => {
        const items = itens.map(({ productId, presentationId }) => ({ productId, presentationId }));
        // `items` holds only ids, so two requests for the same label look alike even if its price
        // went from 1.00 to 2.00 in between. `visto` carries what was on screen, and differs then.
        const visto = JSON.stringify(itens.map(({ price, printJob, printed }) => [price, printJob, printed]));
        return resultadoSemCodigo(
          escrever(`${ETIQUETAS}/print-jobs/request`, { items }, { visto }),
          'Não foi possível pedir a impressão. Tente novamente.',
        );
      },
    },
    confirmarEtiqueta: codigo =>
      resultadoSemCodigo(
        chamar<EtiquetaConfirmada>('POST', `${ETIQUETAS}/confirm-scan`, {
          code: codigo.trim().slice(0, 64),
          how: 'APP_BIPE',
        }),
        'Não foi possível confirmar a etiqueta. Tente novamente.',
      ),
  } satisfies PortaDoEstoque;
};
