import { criarSorte } from './sorte.ts';
import { SORTIMENTO } from './sortimento.ts';

export const LOCAIS = {
  ferragens: 'Corredor 1 · Ferragens e ferramentas',
  tintas: 'Corredor 2 · Tintas',
  eletrica: 'Corredor 3 · Elétrica e iluminação',
  hidraulica: 'Corredor 4 · Hidráulica, banheiro e cozinha',
  casa: 'Corredor 5 · Casa, limpeza e jardim',
  patio: 'Pátio coberto: cimento, areia e demais materiais a granel',
} as const;
/** A stock location, which is also a sector of the count. */
export type Local = keyof typeof LOCAIS;

export const ehLocal = (texto: unknown): texto is Local => typeof texto === 'string' && Object.hasOwn(LOCAIS, texto);
/** The yard is the general stock, from which the shelves are filled. */
export const escopoDe = (local: Local): 'LOJA' | 'SETOR' => (local === 'patio' ? 'LOJA' : 'SETOR');

export interface Embalagem {
  readonly presentationId: string;
  nome: string;
  unidade: string;
  /** How many base units the package holds. */
  fator: number;
  codigo: string | null;
  /** The package's price in cents; null: the product's price times `fator`. */
  preco: number | null;
}

export interface Produto {
  readonly productId: string;
  readonly sku: string;
  codigo: string;
  descricao: string;
  grupo: string;
  ncm: string;
  unidade: string;
  fracionado: boolean;
  embalagens: Embalagem[];
  /**
   * The price in cents; null while nobody has set one. `noCaixa` is what the register charges: it stays behind a raised
   * price until somebody confirms the new shelf label.
   */
  preco: number | null;
  noCaixa: number | null;
  /** The cost in cents; null while nobody knows it. */
  custo: number | null;
  /** The stock of each location, in thousandths of a unit. */
  readonly saldos: Partial<Record<Local, number>>;
}

/** The stock of all locations together, in thousandths of a unit. */
export const saldo = ({ saldos }: Produto): number => Object.values(saldos).reduce((soma, s) => soma + s, 0);

type Pacote = Omit<Embalagem, 'presentationId' | 'preco'>;
type Ficha = Pick<Produto, 'codigo' | 'descricao' | 'grupo' | 'ncm' | 'unidade' | 'preco' | 'custo' | 'saldos'> & {
  pacotes: Pacote[];
};

const caixa = (fator: number, codigo: string | null = null): Pacote => {
  return { nome: `Caixa com ${fator}`, unidade: 'cx', fator, codigo };
};

/**
 * The first products of each store, numbered from 000101. They are the same everywhere, so that tests and people can
 * name them.
 */
const CONHECIDOS: readonly Ficha[] = [
  {
    codigo: '2000002001003',
    descricao: 'CIMENTO CP II-E-32 SACO 50KG',
    grupo: 'Cimento e argamassa',
    ncm: '25232910',
    unidade: 'UN',
    preco: 38_90,
    custo: 31_20,
    pacotes: [],
    saldos: { patio: 240_000 },
  },
  {
    codigo: '2000002002000',
    descricao: 'TINTA ACRÍLICA PREMIUM FOSCA ANTIMOFO INTERIOR E EXTERIOR BRANCO NEVE GELO LATA 18 LITROS',
    grupo: 'Tintas',
    ncm: '32091010',
    unidade: 'UN',
    preco: 489_90,
    custo: 342_00,
    pacotes: [caixa(2)],
    saldos: { tintas: 6_000 },
  },
  {
    codigo: '2000002003007',
    descricao: 'FITA ISOLANTE ANTICHAMA 19MM X 20M PRETA',
    grupo: 'Elétrica',
    ncm: '39191020',
    unidade: 'UN',
    preco: 12_90,
    custo: 7_15,
    pacotes: [
      caixa(12, '12000002003007'),
      { ...caixa(12), nome: 'Display balcão' },
      { ...caixa(6), nome: 'Pacote com 6', unidade: 'pct' },
    ],
    saldos: { eletrica: 84_000, patio: 144_000 },
  },
  {
    codigo: '2000002004004',
    descricao: 'AREIA MÉDIA LAVADA A GRANEL',
    grupo: 'Areia e pedra',
    ncm: '25059000',
    unidade: 'KG',
    preco: 35,
    custo: 18,
    pacotes: [],
    saldos: { patio: -350_500 },
  },
  {
    codigo: '2000002005001',
    descricao: 'PREGO 17X27 COM CABEÇA',
    grupo: 'Ferragens',
    ncm: '73170090',
    unidade: 'KG',
    preco: 18_90,
    custo: 12_40,
    pacotes: [],
    saldos: { ferragens: 32_750 },
  },
  {
    codigo: '2000002006008',
    descricao: 'DOBRADIÇA 3" ZINCADA COM ANEL',
    grupo: 'Ferragens',
    ncm: '83021000',
    unidade: 'UN',
    preco: null,
    custo: null,
    pacotes: [],
    saldos: {},
  },
  {
    codigo: '2000002007005',
    descricao: 'LÂMPADA LED BULBO 9W E27 BRANCA FRIA 6500K',
    grupo: 'Iluminação',
    ncm: '85395200',
    unidade: 'UN',
    preco: 8_99,
    custo: 9_40,
    pacotes: [caixa(100)],
    saldos: { eletrica: 1_200_000 },
  },
];

const expandir = (molde: string): { nome: string; vezes: number }[] => {
  const [, antes = '', palavras, depois = ''] = /^([^{]*)\{([^}]*)\}(.*)$/.exec(molde) ?? [];
  if (palavras === undefined) return [{ nome: molde, vezes: 1 }];
  const restos = expandir(depois);
  return palavras.split('|').flatMap(escolha => {
    const [palavra = '', vezes = 1] = escolha.split('*');
    return restos.map(r => ({ nome: antes + palavra + r.nome, vezes: Number(vezes) * r.vezes }));
  });
};

/** The digits with the GS1 check digit behind them. */
const gtin = (digitos: string): string => {
  const soma = Array.from(digitos, Number)
    .reverse()
    .reduce((s, d, i) => s + d * (i % 2 ? 1 : 3), 0);
  return digitos + ((10 - (soma % 10)) % 10);
};

/** Above ten reais a shelf price ends in a zero. */
const deGondola = (centavos: number) =>
  centavos > 10_00 ? Math.round(centavos / 10) * 10 : Math.max(5, Math.round(centavos));

const sortear = (semente: number): Ficha[] => {
  const { sorte, entre } = criarSorte(semente);
  let serie = 4100000;
  const produto = (local: Local, grupo: string, linha: string): Ficha[] => {
    const [ncm = '', unidade = '', tabela = '', caixas = '', ...molde] = linha.split(' ');
    const milesimos = unidade === 'UN' ? 1000 : 250;
    return expandir(molde.join(' ')).map(({ nome, vezes }) => {
      serie += 7;
      const digitos = `789${String(serie).padStart(9, '0')}`;
      const preco = deGondola(Number(tabela.replace(',', '')) * vezes * (0.94 + sorte() * 0.12));
      const saldo = sorte() < 0.06 ? Math.min(0, entre(-2, 4)) : entre(1, Math.ceil(4000 / Math.sqrt(preco)));
      return {
        codigo: gtin(digitos),
        descricao: nome.trim(),
        grupo,
        ncm,
        unidade,
        preco,
        // A few products have no known cost, and a few are sold below theirs.
        custo: sorte() < 0.03 ? null : Math.ceil(preco * (sorte() < 0.02 ? 1.06 : 0.52 + sorte() * 0.28)),
        pacotes: caixas === '-' ? [] : caixas.split(',').map((n, i) => caixa(Number(n), gtin(`${i + 1}${digitos}`))),
        saldos: { [local]: saldo * milesimos, ...(sorte() < 0.1 && { patio: entre(1, 40) * 1000 }) },
      };
    });
  };
  return SORTIMENTO.flatMap(({ local, grupo, linhas }) =>
    linhas
      .trim()
      .split('\n')
      .flatMap(linha => produto(local, grupo, linha)),
  );
};

export const skuDoLugar = (lugar: number): string => String(101 + lugar).padStart(6, '0');

/** The products of a store. All stores have the same names; prices, costs and stock differ. */
export const criarProdutos = (loja: string, semente: number): Produto[] =>
  [...CONHECIDOS, ...sortear(semente)].map(({ pacotes, saldos, ...ficha }, i) => {
    const sku = skuDoLugar(i);
    const productId = `${loja}-p-${sku}`;
    return {
      ...ficha,
      productId,
      sku,
      fracionado: ficha.unidade !== 'UN',
      embalagens: pacotes.map((p, n) => ({ ...p, presentationId: `${productId}-${n + 1}`, preco: null })),
      noCaixa: ficha.preco,
      saldos: { ...saldos },
    };
  });
