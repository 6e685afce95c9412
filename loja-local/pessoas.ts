import type { Loja } from './loja.ts';
import type { Rotas } from './rotas.ts';

/** Someone of the fictitious store, with what the store lets them do in the app. */
export interface Pessoa {
  readonly login: string;
  readonly nome: string;
  readonly perfil: string;
  /** The store's own module names. */
  readonly modulos: readonly string[];
  readonly dono?: true;
  readonly scanner: { readonly count: boolean; readonly manage: boolean };
  /** The person changes prices, products, stock, customers and promotions, alone or only with an approval. */
  readonly altera: boolean;
  readonly comAprovacao: boolean;
  /** The person may sell below cost, as the owner may. */
  readonly abaixoDoCusto?: true;
  /** The person belongs to none of the store's legal entities. */
  readonly semCnpj?: true;
  /** The functions of the person's app profile. One that is absent is on. */
  funcoes: Record<string, boolean | string>;
}

/** How the app is told whether a person may change things. */
export const permissaoDe = ({ altera, comAprovacao }: Pessoa) =>
  altera ? (comAprovacao ? 'APROVACAO' : 'DIRETO') : 'SEM_PERMISSAO';

const TUDO = [
  'PAINEL',
  'APROVAR',
  'VENDER',
  'VENDAS',
  'FINANCEIRO',
  'CLIENTES',
  'PRODUTOS',
  'ESTOQUE',
  'INVENTARIO',
  'PEDIDOS_COMPRAS',
  'RELATORIOS',
  'CONTAS_PAGAR',
];

/** Makes a person who may change nothing, except for what `direitos` allows. */
const pessoa = (
  login: string,
  nome: string,
  perfil: string,
  modulos: readonly string[],
  direitos: Partial<Pessoa> = {},
): Pessoa => ({
  login,
  nome,
  perfil,
  modulos,
  scanner: { count: false, manage: false },
  altera: false,
  comAprovacao: false,
  funcoes: {},
  ...direitos,
});
const NO_ESTOQUE = { scanner: { count: true, manage: true }, altera: true };

/**
 * Everybody who can log in, one line each, all with the same password. Each store gets its own records, so that rights
 * which a test changes in one store stay as they are in the others.
 */
export const criarPessoas = (usuario: string): Pessoa[] => [
  pessoa(usuario, 'Maria Aparecida Figueiredo de Albuquerque', 'Proprietária', TUDO, { ...NO_ESTOQUE, dono: true }),
  pessoa(
    'gerente',
    'Rogério Nakamura',
    'Gerente',
    TUDO.filter(m => m !== 'CONTAS_PAGAR'),
    NO_ESTOQUE,
  ),
  pessoa(
    'estoquista',
    'Tainá Barbosa',
    'Estoque e preços',
    ['VENDER', 'PRODUTOS', 'ESTOQUE', 'INVENTARIO', 'CLIENTES'],
    { ...NO_ESTOQUE, comAprovacao: true, abaixoDoCusto: true, funcoes: { sangria: 'NAO' } },
  ),
  pessoa('vendedor', 'João Vítor dos Santos', 'Vendas no salão', ['VENDER', 'CLIENTES'], {
    funcoes: { sangria: 'NAO', 'mais.estoque': false },
  }),
  pessoa('cobrador', 'Otávio Augusto Menezes', 'Cobrador', ['COBRANCA']),
  pessoa('cobradora', 'Nazaré Figueira', 'Cobradora', ['COBRANCA', 'CLIENTES']),
  pessoa('entregador', 'Caio Henrique Pantoja', 'Entregador', ['ENTREGAS']),
  pessoa('ajudante', 'Tarcísio Lobato', 'Depósito e entrega', ['PRODUTOS', 'ESTOQUE', 'ENTREGAS']),
  pessoa('entregador-cobrador', 'Iracema Tavares', 'Entrega e cobrança', ['ENTREGAS', 'COBRANCA']),
  pessoa('promotora', 'Luana Teles', 'Promotora de tintas', ['VENDER'], { semCnpj: true }),
];

export const cnpjsDe = ({ semCnpj }: Pessoa, { estabelecimentos }: Loja) => (semCnpj ? [] : estabelecimentos);

export const criarPessoa = (loja: Loja) => {
  const rotas: Rotas = {
    'GET /v1/app/me': ({ pessoa: p }) => ({
      userDisplayName: p.nome,
      profileDisplayName: p.perfil,
      storeName: loja.nome,
      modules: p.modulos,
      scanner: p.scanner,
      brand: { name: 'Albuquerque Materiais', logo: null },
      fiscalEstablishments: cnpjsDe(p, loja).map(e => ({
        fiscalEstablishmentId: e.fiscalEstablishmentId,
        legalName: e.razaoSocial,
      })),
      ...(p.modulos.includes('ENTREGAS') && { entregas: { canClaimByQr: true } }),
      ...(p.dono && { assistant: true }),
      promotions: {
        canCreate: p.altera,
        needsApproval: p.comAprovacao,
        belowCost: p.dono === true || p.abaixoDoCusto === true,
      },
      pricing: { canPrice: p.altera, needsApproval: p.comAprovacao },
      functions: p.funcoes,
    }),
  };
  return { rotas };
};
