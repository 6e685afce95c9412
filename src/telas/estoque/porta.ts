import type { EtiquetaConfirmada, EtiquetasPendentes } from '../../porta/etiquetas';
import type { Nuvem } from '../../porta/nuvem';
import { pedirAprovacao } from '../../porta/pedir-aprovacao';
import { comoResultado, falhaApp, type ResultadoDaPorta } from '../../porta/resultado';
import type { PortaDoEstoque, PrecoAlterado, ProdutoDaBusca, ProdutoLido, Setor } from './contrato';

interface Achado {
  productId: string;
  sku: string;
  description: string;
  baseUnit: string;
  price: string | null;
  mainCode: string | null;
  active: boolean;
}

const CONTAGENS = '/v1/app/collect/counts';
const ETIQUETAS = '/v1/catalog/price-labels';
const id = encodeURIComponent;

/** The label operations tell what happened in words only. */
const resultadoSemCodigo = <T>(pedido: Promise<T>, padrao: string): Promise<ResultadoDaPorta<T>> =>
  comoResultado(pedido, erro => ({ ok: false, motivo: falhaApp(erro, padrao).motivo }));

/** Stock count, price check and shelf labels. */
export const estoqueNuvem = (nuvem: Nuvem) => {
  const { chamar, escrever, pessoaLida } = nuvem;

  const podePrecificar = () => {
    const { precificar, scanner } = pessoaLida()?.pessoa ?? {};
    return precificar ? precificar.canPrice : scanner?.manage === true;
  };

  return {
    coleta: true,

    setores: async () => (await chamar<{ items: Setor[] }>('GET', '/v1/app/collect/sectors')).items,
    iniciarSetor: setor => chamar<Setor>('POST', CONTAGENS, { stockLocationId: setor.id, note: null }),
    encerrarSetor: async setor => {
      const rota = `${CONTAGENS}/${id(setor.countId ?? setor.id)}/close`;
      await chamar('POST', rota, { applyAdjustments: false, reason: null });
    },

    produto: async codigo => {
      const produto = await chamar<ProdutoLido | null>('GET', `/v1/app/collect/product?code=${id(codigo.trim())}`);
      if (!produto) return null;
      return { ...produto, podeAlterarPreco: produto.podeAlterarPreco === true && podePrecificar() };
    },

    contar: async (countId, productId, delta) => {
      const { counted } = await escrever<{ counted: string | number }>(`${CONTAGENS}/${id(countId)}/lines`, {
        productId,
        delta,
      });
      return Number(counted);
    },

    buscarProdutos: async termo => {
      const q = id(termo.trim().slice(0, 120));
      const { items } = await chamar<{ items: Achado[] }>('GET', `/v1/catalog/registry/search?q=${q}`);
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

    alterarPreco: (productId, preco, como) => {
      const dados = { price: preco, releaseNow: true, ...como };
      const pedido = escrever<PrecoAlterado>(`/v1/app/collect/products/${id(productId)}/price`, dados);
      return comoResultado(pedido, erro => falhaApp(erro, 'Não foi possível salvar o preço. Tente novamente.'));
    },

    etiquetas: {
      pendentes: () => chamar<EtiquetasPendentes>('GET', `${ETIQUETAS}/app-pending`),
      confirmar: items =>
        resultadoSemCodigo(
          chamar('POST', `${ETIQUETAS}/confirmed`, { items }),
          'Não foi possível confirmar a troca. Tente novamente.',
        ),
      imprimir: itens => {
        const items = itens.map(({ productId, presentationId = null }) => ({ productId, presentationId }));
        return resultadoSemCodigo(
          escrever(`${ETIQUETAS}/print-jobs/request`, { items }),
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

    precificar: {
      pedirAprovacao: motivo =>
        pedirAprovacao(nuvem, { action: 'PERMISSION_USE', permissionItemId: 'produtos' }, motivo),
    },
  } satisfies PortaDoEstoque;
};
