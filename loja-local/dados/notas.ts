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
  /** Base units in one of the supplier's. */
  readonly fator: number;
  /** Of one base unit, in hundredths of a cent; null where the invoice does not tell it. */
  readonly custo: number | null;
  /** Null while nobody has said which product of the store it is. */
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
  /** It has to be fetched from the tax authority, which takes its time. */
  naSefaz: boolean;
  /** Its goods are in the stock already. */
  readonly recebida: boolean;
  readonly cancelada: boolean;
  revisadaPor: string | null;
}

/** The last digit checks the others, weighed 2 to 9 from the right. */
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

/** The same at each store, for tests and people to read them. */
export const CHAVES = {
  /** 60 items: one product on two lines, some items without product, one without cost. */
  sessenta: chaveDe(LUMIA, 20860),
  trezentos: chaveDe(ATACADO, 90300),
  /** The tax authority takes ten seconds to give it. */
  lenta: chaveDe(BOTO, 7710),
  /** A right key that leads to nothing. */
  nenhuma: chaveDe(BOTO, 404),
};

/** Whom else the store buys from. */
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
/** As many as a month of a large store brings, and some more than one answer holds. */
const DO_MES = 540;

/** The supplier writes short names, without accents. */
const comoEscreve = ({ descricao }: Produto) => semAcento(descricao).slice(0, 44).trim();

/** What the store buys on invoices: its own products at costs that have moved since. */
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
  /** So many of them, from all over the list. */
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
