import { html, type Marcacao } from '../kit/marcacao';
import type { Casca } from './casca';
import type { Aba, TelaDeDentro } from './contrato';
import type { Controles } from './controles';
import { oQueOLeitorAbre } from './leituras';

type Tecla = 'Esc' | 'Enter' | 'Tab' | 'Leitor' | '←' | '→' | '↑' | '↓' | '0' | '1' | '2';
/** What the bar below the screen says that the keys do. */
export type Atalhos = readonly (readonly [teclas: readonly Tecla[], faz: Marcacao])[];

/** A screen as it stands on a wide window. What it leaves out is as on the phone. */
export interface Larga {
  atalhos: Atalhos;
  corpo?: Marcacao | undefined;
  /** The body is made for a wide window, and takes its whole width. */
  larga?: boolean;
  titulo?: string;
  subtitulo?: string;
  /** The action of the back button, where it leads elsewhere than on a phone. */
  voltar?: string | undefined;
  /** The side panel, which stands beside the body. */
  painel?: Marcacao | undefined;
  /** The open sheet is shown as the side panel, framed by `emPainel`: it does not rise over the screen as well. */
  folhaNoPainel?: boolean;
}

type Desenho<T extends TelaDeDentro['t']> = (
  k: Controles,
  sub: Extract<TelaDeDentro, { t: T }>,
  c: Casca,
) => Larga | undefined;

export const atalhosPadrao = (c: Casca): Atalhos => {
  const abre = oQueOLeitorAbre(c);
  return [[['Esc'], html`voltar`], ...(abre ? [[['Leitor'], abre] as const] : [])];
};

/** On the Vender tab every code that is read goes to the quote's search. */
export const ATALHOS_DAS_ABAS: { readonly [A in Aba]?: Atalhos } = {
  vender: [[['Leitor'], html`acha o produto`]],
};

export const ATALHOS_TODAS: Atalhos = [
  [['Esc'], html`voltar`],
  [['1', '2'], html`abre a loja`],
  [['0'], html`todas as lojas`],
];

/** Screens with an arrangement of their own; any other stands in the middle as the phone has it. */
export const LARGAS: { readonly [T in TelaDeDentro['t']]?: Desenho<T> } = {
  // A count takes every code that is read.
  contagem: (_, { c }) => ({
    atalhos: [
      [['Esc'], html`voltar`],
      [['Leitor'], c.modo === 'CONTAGEM' ? html`conta o produto` : html`confere o preço`],
    ],
  }),
  precificar: (k, { volta }, c) => {
    const precificar = k.precificar?.pronto;
    const deCompras = volta && { voltar: 'pc-compras' };
    const larga = precificar?.larga();
    if (!larga) return precificar?.estado.tela === 'fim' ? undefined : { atalhos: atalhosPadrao(c), ...deCompras };
    const noItem = precificar?.estado.tela === 'item';
    return {
      ...larga,
      ...(!noItem && deCompras),
      atalhos: [
        [['↑', '↓'], html`item`],
        [['Enter'], noItem ? html`salvar e próximo` : html`revisar item a item`],
        [['Esc'], noItem ? html`voltar à nota` : volta ? html`voltar` : html`outra nota`],
        [['Leitor'], html`chave do DANFE abre a nota`],
      ],
    };
  },
  compras: k => ({
    painel: k.compras?.pronto?.painel(),
    larga: true,
    atalhos: [
      [['↑', '↓'], html`nota`],
      [['Enter'], html`precificar`],
      [['Esc'], html`limpar busca · voltar`],
      [['Leitor'], html`chave do DANFE acha a nota`],
    ],
  }),
  produtos: k => ({
    painel: k.catalogo?.pronto?.painel(),
    larga: true,
    atalhos: [
      [['↑', '↓'], html`produto`],
      [['Enter'], html`abrir a ficha`],
      [['Esc'], html`limpar busca · voltar`],
      [['Leitor'], html`EAN abre a ficha`],
    ],
  }),
  contas: (k, sub) => ({
    ...k.contas?.pronto?.larga(sub),
    subtitulo: '',
    atalhos: [
      [['↑', '↓'], html`conta`],
      [['Enter'], html`pagar · confirmar`],
      [['Esc'], html`fechar`],
      [['Tab'], html`próximo campo`],
    ],
  }),
  resumo: (k, sub) => ({
    ...k.resumo?.pronto?.larga(sub),
    titulo: 'Resumo do período',
    subtitulo: '',
    atalhos: [
      [['Esc'], html`voltar`],
      [['←', '→'], html`mês`],
      [['Enter'], html`ver período`],
      [['Tab'], html`próximo campo`],
    ],
  }),
  kardex: (_, { k }) =>
    k.produto
      ? undefined
      : {
          atalhos: [
            [['Esc'], html`voltar`],
            [['Leitor'], html`acha o produto`],
          ],
        },
  /** Back to the table that the product's sheet was opened from, also when the next code read there finds none. */
  modulo: (_, { volta }, c) => (volta ? { atalhos: atalhosPadrao(c), voltar: 'pc-produtos' } : undefined),
  promocoes: k =>
    k.promocoes?.pronto?.estado.tela === 'produtos'
      ? {
          atalhos: [
            [['Esc'], html`voltar`],
            [['Leitor'], html`põe o produto na promoção`],
          ],
        }
      : undefined,
  cliente: () => ({
    atalhos: [
      [['Esc'], html`voltar`],
      [['Enter'], html`próximo campo`],
    ],
  }),
  foto: (_, { passo: { t } }) => ({
    atalhos: [
      [['Esc'], html`voltar`],
      ...(t === 'tratando' ? [] : [[['Enter'], t === 'resultado' ? html`usar esta` : html`tirar a foto`] as const]),
    ],
  }),
  mutirao: () => ({
    atalhos: [
      [['Esc'], html`voltar`],
      [['Leitor'], html`fotografa o produto`],
    ],
  }),
  abastecimento: (_, __, c) => ({
    atalhos: atalhosPadrao(c),
    titulo: 'Minhas lojas',
    subtitulo: 'Abastecimento entre lojas',
  }),
  cadastro: (_, { c }) =>
    c.passo === 1 && !c.codigoFixo
      ? {
          atalhos: [
            [['Esc'], html`voltar`],
            [['Leitor'], html`lê o código do produto novo`],
          ],
        }
      : undefined,
  assistente: (_, __, c) => ({
    atalhos: [...atalhosPadrao(c), ...(c.opcoes.computador ? [[['Enter'], html`envia a pergunta`] as const] : [])],
  }),
};
