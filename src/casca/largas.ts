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
  titulo?: string;
  subtitulo?: string;
  /** Stands beside the body. */
  painel?: Marcacao | undefined;
  /** The open sheet is that panel, framed by `emPainel`: it does not rise over the screen as well. */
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

/** The quote's search takes every code. */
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
  // It takes every code for itself.
  contagem: (_, { c }) => ({
    atalhos: [
      [['Esc'], html`voltar`],
      [['Leitor'], c.modo === 'CONTAGEM' ? html`conta o produto` : html`confere o preço`],
    ],
  }),
  precificar: k => {
    const tela = k.precificar?.pronto?.estado.tela;
    if (tela !== 'nota' && tela !== 'item') return undefined;
    return {
      atalhos: [
        [['↑', '↓'], html`item`],
        [['Enter'], tela === 'item' ? html`salvar e próximo` : html`revisar item a item`],
        [['Esc'], tela === 'item' ? html`voltar à nota` : html`outra nota`],
        [['Leitor'], html`chave do DANFE abre a nota`],
      ],
    };
  },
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
