import type { Familia } from './loja.ts';

/** Someone of the fictitious store, with what the store lets them do in the app. */
export interface Pessoa {
  readonly login: string;
  readonly nome: string;
  readonly perfil: string;
  /** The store's own module names. */
  readonly modulos: readonly string[];
  readonly dono?: true;
  readonly scanner: { readonly count: boolean; readonly manage: boolean };
  /** Changes prices, products, stock, customers and promotions, alone or only with an approval. */
  readonly altera: boolean;
  readonly comAprovacao: boolean;
  /** The app profile: a key that is absent is on. */
  funcoes: Record<string, boolean | string>;
}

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

/** Made anew for each store: what a test switches in one never shows in another. */
export const criarPessoas = (usuario: string): Pessoa[] => [
  {
    login: usuario,
    nome: 'Maria Aparecida Figueiredo de Albuquerque',
    perfil: 'Proprietária',
    modulos: TUDO,
    dono: true,
    scanner: { count: true, manage: true },
    altera: true,
    comAprovacao: false,
    funcoes: {},
  },
  {
    login: 'gerente',
    nome: 'Rogério Nakamura',
    perfil: 'Gerente',
    modulos: TUDO.filter(m => m !== 'CONTAS_PAGAR'),
    scanner: { count: true, manage: true },
    altera: true,
    comAprovacao: false,
    funcoes: {},
  },
  {
    login: 'estoquista',
    nome: 'Tainá Barbosa',
    perfil: 'Estoque e preços',
    modulos: ['VENDER', 'PRODUTOS', 'ESTOQUE', 'INVENTARIO', 'CLIENTES'],
    scanner: { count: true, manage: true },
    altera: true,
    comAprovacao: true,
    funcoes: { sangria: 'NAO' },
  },
  {
    login: 'vendedor',
    nome: 'João Vítor dos Santos',
    perfil: 'Vendas no salão',
    modulos: ['VENDER', 'CLIENTES'],
    scanner: { count: false, manage: false },
    altera: false,
    comAprovacao: false,
    funcoes: { sangria: 'NAO', 'mais.estoque': false },
  },
];

export const rotasDaPessoa: Familia = loja => ({
  'GET /v1/app/me': ({ pessoa: p }) => ({
    userDisplayName: p.nome,
    profileDisplayName: p.perfil,
    storeName: loja.nome,
    modules: p.modulos,
    scanner: p.scanner,
    brand: { name: 'Albuquerque Materiais', logo: null },
    fiscalEstablishments: [
      {
        fiscalEstablishmentId: `${loja.id}-matriz`,
        legalName: 'Albuquerque Comércio de Materiais para Construção Ltda.',
      },
      { fiscalEstablishmentId: `${loja.id}-atacado`, legalName: 'Albuquerque Atacado Ltda.' },
    ],
    ...(p.dono && { assistant: true }),
    promotions: { canCreate: p.altera, needsApproval: p.comAprovacao, belowCost: p.dono === true },
    pricing: { canPrice: p.altera, needsApproval: p.comAprovacao },
    functions: p.funcoes,
  }),
});
