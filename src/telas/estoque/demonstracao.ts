import { DONA_DEMO, OPERADORES_DEMO } from '../../demonstracao/pessoas';
import { milesimos } from '../../kit/quantidade';
import { semAcento } from '../../kit/sem-acento';
import type { EtiquetaPendente, ItemDaEtiqueta } from '../../porta/etiquetas';
import type { PortaDoEstoque, ProdutoLido, Setor } from './contrato';

export interface OpcoesDoEstoqueDemo {
  /** The store counts its whole stock as one sector. */
  estoqueGeral?: boolean;
  /** A label printer takes labels from the app. */
  etiquetadora?: boolean;
}

const CAFE = '2000001001011';
const FEIJAO = '2000001002025';
const LEITE = '2000001003039';
const CERVEJA = '2000001004043';
const SEM_PRODUTO = '2000001009994';
const CAIXA = { nome: 'Caixa c/ 12', unidade: 'cx', fator: '12' };

const produto = (productId: string, codigo: string, descricao: string, preco: string): ProdutoLido => ({
  productId,
  codigo,
  descricao,
  unidade: 'UN',
  preco,
  podeAlterarPreco: true,
});
const lata = {
  ...produto('demo-p-cerveja', CERVEJA, 'CERVEJA PILSEN FICTÍCIA LATA 350ML', '4.49'),
  embalagens: [CAIXA],
};

export const PRODUTOS_DEMO: readonly ProdutoLido[] = [
  produto('demo-p-cafe', CAFE, 'CAFÉ TORRADO E MOÍDO FICTÍCIO 500G', '21.90'),
  produto('demo-p-feijao', FEIJAO, 'FEIJÃO CARIOCA FICTÍCIO 1KG', '8.49'),
  produto('demo-p-leite', LEITE, 'LEITE EM PÓ INTEGRAL FICTÍCIO 380G', '19.90'),
  lata,
  // The pack's code: a 1 before the unit's.
  { ...lata, codigo: `1${CERVEJA}`, quantidadePorLeitura: '12', apresentacao: CAIXA.nome },
];

/** What the demo's camera reads in turn; one code belongs to no product. */
export const LEITURAS_DEMO: readonly string[] = [CAFE, CAFE, FEIJAO, SEM_PRODUTO, LEITE];

const [primeira, segundo, terceiro] = OPERADORES_DEMO;
const LOJA_INTEIRA: readonly Setor[] = [
  { id: 'loja', nome: 'Estoque da loja', situacao: 'LIVRE', detalhe: 'Pronto para iniciar' },
];
const SETORES: readonly Setor[] = [
  { id: 'c1', nome: 'Corredor 1', situacao: 'ENCERRADO', detalhe: `${primeira} · 61 produtos` },
  { id: 'c2', nome: 'Corredor 2', situacao: 'ENCERRADO', detalhe: `${segundo} · 54 produtos` },
  { id: 'c3', nome: 'Corredor 3', situacao: 'LIVRE', detalhe: 'Ninguém contando' },
  { id: 'c4', nome: 'Corredor 4', situacao: 'CONTANDO', detalhe: `${segundo} · 23 leituras` },
  { id: 'c5', nome: 'Pontas de gôndola', situacao: 'LIVRE', detalhe: 'Ninguém contando' },
  { id: 'c6', nome: 'Hortifrúti (pesáveis)', situacao: 'RECONTAGEM', detalhe: '3 produtos para recontar' },
];

const paraBusca = (texto: string) => semAcento(texto).toUpperCase().trim();

const HORA = 3_600_000;
type Etiqueta = Omit<EtiquetaPendente, 'description' | 'presentationId' | 'waitingHours'> & { desde: number };

/** A shop floor in memory, with the store's own rule of prices and labels. */
export const criarEstoqueDemonstracao = (
  agora: () => Date,
  { estoqueGeral, etiquetadora = false }: OpcoesDoEstoqueDemo,
) => {
  const catalogo = PRODUTOS_DEMO.map(p => ({ ...p }));
  const doProduto = (productId: string) => catalogo.filter(p => p.productId === productId);
  const doCodigo = (codigo: string) => catalogo.find(p => p.codigo === codigo);

  /** What the till charges now, and what it will once the label is changed. */
  const cobrar = (productId: string, preco: string | null, catalogPrice: string) => {
    for (const p of doProduto(productId)) {
      p.preco = preco;
      p.catalogPrice = catalogPrice;
    }
  };

  const setores = new Map((estoqueGeral ? LOJA_INTEIRA : SETORES).map(s => [s.id, s]));
  const contados = new Map<string, number>();

  /** At most one a product: a newer price takes the older one's place. */
  const etiquetas = new Map<string, Etiqueta>();
  const segurar = (e: Etiqueta) => {
    etiquetas.set(e.productId, e);
    cobrar(e.productId, e.previousPrice, e.price);
  };
  const haHoras = (horas: number) => agora().getTime() - horas * HORA;
  segurar({ productId: 'demo-p-cafe', previousPrice: '19.90', price: '21.90', desde: haHoras(26), by: DONA_DEMO });
  segurar({
    productId: 'demo-p-feijao',
    previousPrice: '7.99',
    price: '8.49',
    desde: haHoras(3),
    by: terceiro,
    printed: true,
    printJob: 'ENVIADA',
  });

  /** The new label is on the shelf: the till charges its price. Answers whether one was waiting. */
  const confirmar = ({ productId }: ItemDaEtiqueta) => {
    const e = etiquetas.get(productId);
    if (e) cobrar(productId, e.price, e.price);
    return etiquetas.delete(productId);
  };

  return {
    setores: async () => [...setores.values()],
    iniciarSetor: async setor => {
      const { id, countId = `demo-count-${id}` } = setor;
      const detalhe = `${DONA_DEMO} · nesta demonstração`;
      const iniciado: Setor = { ...setor, countId, situacao: 'CONTANDO', detalhe };
      setores.set(id, iniciado);
      return iniciado;
    },
    encerrarSetor: async setor => {
      const detalhe = 'Conferência salva · sem ajuste de saldo';
      setores.set(setor.id, { ...setor, situacao: 'ENCERRADO', detalhe });
    },
    contar: async (countId, productId, delta) => {
      const chave = JSON.stringify([countId, productId]);
      const total = Math.max(0, milesimos((contados.get(chave) ?? 0) + delta));
      contados.set(chave, total);
      return total;
    },

    produto: async codigo => {
      const achado = doCodigo(codigo);
      return achado ? { ...achado } : null;
    },
    buscarProdutos: async texto => {
      const termo = paraBusca(texto);
      return catalogo
        .filter(p => p.codigo === termo || paraBusca(p.descricao).includes(termo))
        .map(({ productId, codigo, descricao, unidade, preco }) => {
          return { productId, sku: codigo, descricao, unidade, preco, codigo };
        });
    },

    alterarPreco: async (productId, preco, como) => {
      const [unidade] = doProduto(productId);
      if (!unidade) return { ok: false, motivo: 'Produto não encontrado.' };
      if (!/^\d{1,7}(\.\d{1,2})?$/.test(preco) || Number(preco) === 0) return { ok: false, motivo: 'Preço inválido.' };
      const noCaixa = unidade.preco;
      const antes = unidade.catalogPrice ?? noCaixa;
      const depois = Number(preco).toFixed(2);
      const aumento = Number(depois) > Number(noCaixa);
      const imprimir = aumento && como.printLabel;
      if (aumento) {
        const printJob = imprimir ? 'PENDENTE' : null;
        segurar({ productId, previousPrice: noCaixa, price: depois, desde: haHoras(0), by: DONA_DEMO, printJob });
      } else {
        etiquetas.delete(productId);
        cobrar(productId, depois, depois);
      }
      const printJob = imprimir ? { jobId: `demo-etq-${productId}`, state: 'PENDENTE' } : null;
      const priceNow = aumento ? noCaixa : depois;
      return { ok: true, data: { antes, depois, approved: true, priceNow, holding: aumento, printJob } };
    },

    etiquetas: {
      pendentes: async () => {
        const items = [...etiquetas.values()].map(({ desde, ...e }) => ({
          ...e,
          presentationId: null,
          description: doProduto(e.productId)[0]?.descricao ?? '',
          waitingHours: (agora().getTime() - desde) / HORA,
        }));
        // A price cut applies at once; of the one besides these only the print is outstanding.
        return { holding: items.length, pending: items.length + 1, printer: etiquetadora, items };
      },
      confirmar: async itens => {
        const confirmed = itens.filter(confirmar).length;
        return { ok: true, data: { confirmed, pending: etiquetas.size } };
      },
      imprimir: async itens => {
        const data = { queued: 0, already: 0, skipped: 0 };
        for (const { productId, presentationId } of itens) {
          const e = etiquetas.get(productId);
          if (!e || presentationId) data.skipped++;
          else if (e.printJob === 'PENDENTE') data.already++;
          else {
            e.printJob = 'PENDENTE';
            data.queued++;
          }
        }
        return { ok: true, data };
      },
    },
    confirmarEtiqueta: async codigo => {
      const p = doCodigo(codigo);
      const confirmed = p !== undefined && confirmar(p);
      const inForceAt = confirmed ? 'AGORA' : null;
      const data = {
        found: p !== undefined,
        confirmed,
        priceNow: p?.preco ?? null,
        inForceAt,
        pending: etiquetas.size,
      };
      return { ok: true, data };
    },
  } satisfies PortaDoEstoque;
};
