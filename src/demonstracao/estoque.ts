import { centavos, deCentavos } from '../kit/dinheiro';
import type { EtiquetaPendente } from '../porta/etiquetas';
import type { FotoDoProduto } from '../porta/produto';
import type { ProdutoLido } from '../porta/produto-lido';
import type { Setor } from '../telas/estoque/contrato';
import { criarCatalogoDaDemo } from './catalogo';
import { DONA_DEMO, OPERADORES_DEMO } from './pessoas';

const CAFE = '2000001001011';
const FEIJAO = '2000001002025';
const LEITE = '2000001003039';
const CERVEJA = '2000001004043';
const SEM_PRODUTO = '2000001009994';
const CAIXA = { nome: 'Caixa c/ 12', unidade: 'cx', fator: '12' };

/** What the demo's camera reads in turn on the shop floor; one code belongs to no product. */
export const LEITURAS_DEMO: readonly string[] = [CAFE, CAFE, FEIJAO, SEM_PRODUTO, LEITE];

export interface ProdutoDaDemo extends ProdutoLido {
  /** The product's own number, the same for all of its codes. */
  sku: string;
  /** The product is sold and stocked in parts of a unit, too: half a kilo. */
  fracionado?: boolean;
  /** Decimal text; null where nobody knows it. */
  custo: string | null;
}

const produto = (productId: string, sku: string, codigo: string, descricao: string, preco: string): ProdutoDaDemo => ({
  productId,
  sku,
  codigo,
  descricao,
  unidade: 'UN',
  preco,
  custo: deCentavos(Math.round(centavos(preco) * 0.7)),
  podeAlterarPreco: true,
});
const lata = {
  ...produto('demo-p-cerveja', '000104', CERVEJA, 'CERVEJA PILSEN FICTÍCIA LATA 350ML', '4.49'),
  embalagens: [CAIXA],
};

const PRODUTOS_DEMO: readonly ProdutoDaDemo[] = [
  produto('demo-p-cafe', '000101', CAFE, 'CAFÉ TORRADO E MOÍDO FICTÍCIO 500G', '21.90'),
  produto('demo-p-feijao', '000102', FEIJAO, 'FEIJÃO CARIOCA FICTÍCIO 1KG', '8.49'),
  produto('demo-p-leite', '000103', LEITE, 'LEITE EM PÓ INTEGRAL FICTÍCIO 380G', '19.90'),
  lata,
  // The pack's code: a 1 before the unit's.
  { ...lata, codigo: `1${CERVEJA}`, quantidadePorLeitura: '12', apresentacao: CAIXA.nome },
];

/** The one place where the demo's stock stands. */
export const ESTOQUE_DA_LOJA = { stockLocationId: 'demo-loc-loja', nome: 'Estoque da loja' };

/** The number of the first product that somebody registers here. */
const PRIMEIRO_SKU = 128;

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

const HORA = 3_600_000;
type Etiqueta = Omit<EtiquetaPendente, 'description' | 'presentationId' | 'waitingHours'> & { desde: number };

/** The shop floor: products with their codes, prices, labels and balances, and the sectors of the count. */
export const criarEstoqueDaDemo = (agora: () => Date, lojaInteira = false) => {
  const produtos = PRODUTOS_DEMO.map(p => ({ ...p }));
  const doCatalogo = criarCatalogoDaDemo();
  const catalogo = doCatalogo.map(c => c.produto);
  const doProduto = (productId: string): ProdutoDaDemo[] =>
    [...catalogo, ...produtos].filter(p => p.productId === productId);
  const cadastrados: ProdutoDaDemo[] = [];
  const proximoSku = () => String(PRIMEIRO_SKU + cadastrados.length).padStart(6, '0');

  /** Sets the price that the register charges now, and the one that it will charge once the label is changed. */
  const cobrar = (productId: string, preco: string | null, catalogPrice: string) => {
    for (const p of doProduto(productId)) {
      p.preco = preco;
      p.catalogPrice = catalogPrice;
    }
  };

  /** Labels that wait to be changed, at most one for each product: a newer price takes the older one's place. */
  const etiquetas = new Map<string, Etiqueta>();
  const segurar = (e: Etiqueta) => {
    etiquetas.set(e.productId, e);
    cobrar(e.productId, e.previousPrice, e.price);
  };
  /** Products whose price went down: the register charges it already, only the label is still to be printed. */
  const reducoes = new Set(['demo-p-leite']);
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

  return {
    /** The products in the table of a wide window, each once. */
    catalogo,
    /** What the camera can read: one record for each code, so a product may stand here more than once. */
    produtos,
    doProduto,
    doCodigo: (codigo: string) => produtos.find(p => p.codigo === codigo) ?? produtos.find(p => p.sku === codigo),
    /**
     * The products for which `cabe` is true, each once, however many of its codes are. Those of the table only where the
     * camera reads none of them.
     */
    procurar: (cabe: (p: ProdutoDaDemo) => boolean): ProdutoDaDemo[] => {
      const achados = produtos.filter(cabe);
      const ids = new Set((achados.length ? achados : catalogo.filter(cabe)).map(p => p.productId));
      return [...ids].flatMap(id => doProduto(id).slice(0, 1));
    },

    /** What somebody has registered here. Screens with products of their own show these too. */
    cadastrados,
    proximoSku,
    cadastrar: (novo: Omit<ProdutoDaDemo, 'sku'>) => {
      const cadastrado = { ...novo, sku: proximoSku(), grupo: null };
      cadastrados.push(cadastrado);
      produtos.push(cadastrado);
      catalogo.push(cadastrado);
      return cadastrado;
    },
    /** The stock balance of each product, as decimal text. A product that is absent has none in stock. */
    saldos: new Map([
      ['demo-p-cafe', '24'],
      ['demo-p-feijao', '-2'],
      ['demo-p-leite', '24'],
      ...doCatalogo.map(({ produto, saldo }) => [produto.productId, saldo] as const),
    ]),
    /** The photo that somebody took in the demo, by product. */
    fotos: new Map<string, FotoDoProduto>(),
    setores: new Map((lojaInteira ? LOJA_INTEIRA : SETORES).map(s => [s.id, s])),
    etiquetas,
    reducoes,

    /** A price above the register's waits for its label, any other is charged at once. Answers whether it waits. */
    mudarPreco: (productId: string, preco: string, imprimir = false): boolean => {
      const previousPrice = doProduto(productId)[0]?.preco ?? null;
      const aumento = Number(preco) > Number(previousPrice);
      if (aumento) {
        reducoes.delete(productId);
        const printJob = imprimir ? 'PENDENTE' : null;
        segurar({ productId, previousPrice, price: preco, desde: haHoras(0), by: DONA_DEMO, printJob });
      } else {
        etiquetas.delete(productId);
        if (Number(preco) < Number(previousPrice)) reducoes.add(productId);
        cobrar(productId, preco, preco);
      }
      return aumento;
    },

    /** The new label is on the shelf: the register charges its price. Answers whether one was waiting. */
    trocarEtiqueta: (productId: string): boolean => {
      const e = etiquetas.get(productId);
      if (e) cobrar(productId, e.price, e.price);
      return etiquetas.delete(productId);
    },
  };
};

export type EstoqueDaDemo = ReturnType<typeof criarEstoqueDaDemo>;
