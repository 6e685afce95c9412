import { decimal } from '../dinheiro.ts';
import { diaLocal, somarDias } from '../tempo.ts';
import { semAcento } from '../texto.ts';
import type { Produto } from './produtos.ts';
import { criarSorte } from './sorte.ts';

/** What a person decided on an item's price. Amounts in cents. */
interface Revisao {
  readonly preco: number | null;
  readonly antes: number | null;
  readonly mantido: boolean;
  readonly por: string;
  readonly em: string;
}

export interface Item {
  readonly numero: number;
  readonly codigo: string;
  readonly descricao: string;
  readonly quantidade: number;
  readonly unidade: string;
  /** How many of the store's base units are in one unit of the supplier. */
  readonly fator: number;
  /** What one base unit costs, in hundredths of a cent; null where the invoice does not tell it. */
  readonly custo: number | null;
  /** The store's product on this line; null while nobody has said which it is. */
  produto: Produto | null;
  revisao: Revisao | null;
}

export interface Nota {
  readonly id: string;
  readonly chave: string;
  readonly numero: string;
  readonly emitidaEm: string;
  readonly fornecedor: { readonly name: string; readonly cnpj: string };
  readonly itens: readonly Item[];
  /** The store does not have the invoice yet: it asks the tax authority, which takes ten seconds. */
  naSefaz: boolean;
  /** The invoice's goods are in the stock already. */
  readonly recebida: boolean;
  readonly cancelada: boolean;
  revisadaPor: string | null;
}

/** Adds the check digit of an invoice's key. The digits are weighed 2 to 9 from the right. */
const comDigito = (digitos: string): string => {
  const soma = Array.from(digitos, Number)
    .reverse()
    .reduce((s, d, i) => s + d * (2 + (i % 8)), 0);
  const resto = soma % 11;
  return digitos + (resto < 2 ? 0 : 11 - resto);
};

const LUMIA = { name: 'Lumiá Materiais Elétricos e Iluminação do Norte Ltda.', cnpj: '98765432000198' };
const ATACADO = { name: 'Atacado Tucuxi S.A.', cnpj: '87654321000187' };
const BOTO = { name: 'Distribuidora Boto Vermelho', cnpj: '76543210000176' };

const chaveDe = ({ cnpj }: typeof LUMIA, numero: number) =>
  comDigito(`132701${cnpj}55001${String(numero).padStart(9, '0')}1${String(numero).padStart(8, '0')}`);

/** Keys of invoices that each store has, for tests to use and people to type. */
export const CHAVES = {
  /** 60 items: one product on two lines, some items without product, one without cost. */
  sessenta: chaveDe(LUMIA, 20860),
  trezentos: chaveDe(ATACADO, 90300),
  /** The tax authority takes ten seconds to send this invoice. */
  lenta: chaveDe(BOTO, 7710),
  /** A valid key, but no invoice has it. */
  nenhuma: chaveDe(BOTO, 404),
};

/** Other suppliers of the store. */
const OUTROS: readonly (typeof LUMIA)[] = [
  'Cimentos do Norte S.A.',
  'Ferragens Aruanã Atacadista',
  'Tintas Igarapé Indústria e Comércio de Revestimentos para a Construção Civil Ltda.',
  'Madeireira Angelim',
  'Hidráulica Nascente',
  'Zinco & Aço Distribuidora',
  'Ótica e Segurança Harpia',
  'Cerâmica Várzea',
].map((name, i) => ({ name, cnpj: `${String(10 + i)}456789000${String(110 + i)}` }));
/** How many invoices a large store gets in a month: more than one answer of the store lists. */
const DO_MES = 540;

/** The supplier writes short names, without accents. */
const comoEscreve = ({ descricao }: Produto) => semAcento(descricao).slice(0, 44).trim();

/** The suppliers' invoices: products of this store, half of them at another cost than the store has noted. */
export const criarNotas = (loja: string, semente: number, produtos: readonly Produto[], agora: Date): Nota[] => {
  const { sorte, entre, um } = criarSorte(semente * 31);

  const item = (produto: Produto, i: number): Item => {
    const fator = produto.embalagens[0]?.fator ?? 1;
    const mudou = sorte() < 0.5 ? 0.9 + sorte() * 0.25 : 1;
    const semVinculo = i % 17 === 12;
    return {
      numero: i + 1,
      codigo: `${um(['LM', 'VT', 'EL'])}-${entre(1000, 9999)}`,
      descricao: comoEscreve(produto),
      quantidade: entre(1, 20),
      unidade: fator > 1 ? 'CX' : 'UN',
      fator,
      custo: i === 7 ? null : Math.round((produto.custo ?? (produto.preco ?? 100) * 0.7) * 100 * mudou),
      produto: semVinculo ? null : produto,
      revisao: null,
    };
  };

  const nota = (
    fornecedor: typeof LUMIA,
    chave: string,
    escolhidos: readonly Produto[],
    resto: Partial<Nota> = {},
  ): Nota => ({
    id: `${loja}-nf-${chave.slice(25, 34)}`,
    chave,
    numero: String(Number(chave.slice(25, 34))),
    emitidaEm: somarDias(diaLocal(agora), -2),
    fornecedor,
    itens: escolhidos.map(item),
    naSefaz: chave === CHAVES.lenta,
    recebida: false,
    cancelada: false,
    revisadaPor: null,
    ...resto,
  });

  const porPeca = produtos.filter(p => p.unidade === 'UN' && p.preco !== null && p.preco > 5_00 && p.preco < 45_00);
  const eletricos = porPeca.filter(p => ['Elétrica', 'Iluminação'].includes(p.grupo));
  /** Picks `quantos` products from all over the list. */
  const espalhados = (lista: readonly Produto[], quantos: number) =>
    Array.from({ length: quantos }, (_, i) => lista[Math.floor((i * lista.length) / quantos)]).flatMap(p => p ?? []);
  const miudos = porPeca.filter(p => (p.embalagens[0]?.fator ?? 1) <= 12);
  const sessenta = espalhados(eletricos, 59);
  return [
    nota(LUMIA, CHAVES.sessenta, [...sessenta, ...sessenta.slice(0, 1)]),
    nota(ATACADO, CHAVES.trezentos, espalhados(porPeca, 300), { recebida: true }),
    nota(BOTO, CHAVES.lenta, espalhados(porPeca, 12)),
    ...Array.from({ length: DO_MES }, (_, i) => {
      const fornecedor = OUTROS[i % OUTROS.length] ?? BOTO;
      const comeco = entre(0, miudos.length - 12);
      const velha = i > 40 && sorte() < 0.85;
      return nota(fornecedor, chaveDe(fornecedor, 31_000 + i), miudos.slice(comeco, comeco + entre(1, 12)), {
        emitidaEm: somarDias(diaLocal(agora), -Math.floor((i * 30) / DO_MES)),
        recebida: velha,
        cancelada: i % 90 === 33,
        revisadaPor: velha ? 'Rogério Nakamura' : null,
      });
    }),
  ];
};

/** Hundredths of a cent as decimal text with four decimals. */
export const custoUnitario = (custo: number | null): string | null =>
  custo === null ? null : `${decimal(Math.floor(custo / 100))}${String(custo % 100).padStart(2, '0')}`;
