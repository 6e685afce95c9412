/*
 * Builds sample screens at a fixed time: `tela` wraps offers from `oferta`, and fields the caller
 * passes replace the defaults.
 */
import type { OfertaNaTela, TelaDeOfertas } from './tela';

// What tests draw: one offer until Sunday, on a Friday evening.

export const AGORA = Date.parse('2026-12-04T18:20:00-04:00');
/**
 * The midnight that ends the day: 6 gives 7 December, 00:00. Only 0 to 8 keep the date at two
 * digits.
 */
export const fimDoDia = (dia: number): number => Date.parse(`2026-12-0${dia + 1}T00:00:00-04:00`);

export const oferta = (o: Partial<OfertaNaTela> = {}): OfertaNaTela => ({
  id: '1',
  nome: 'ARROZ 5 KG',
  unidade: 'UN',
  de: '29.90',
  por: '24.90',
  inicio: null,
  fim: fimDoDia(6),
  foto: null,
  limite: null,
  ...o,
});

/**
 * All copies share one id, '1' unless `o` sets another.
 */
export const varias = (n: number, o: Partial<OfertaNaTela> = {}): OfertaNaTela[] =>
  Array.from({ length: n }, () => oferta(o));

/**
 * The merge is shallow: a passed `loja` replaces both its fields.
 */
export const tela = (t: Partial<TelaDeOfertas> = {}): TelaDeOfertas => ({
  modelo: 'V1',
  porTela: {},
  mostrar: 'PROMOCOES',
  deRiscado: true,
  frase: 'ATE',
  tema: 'VERMELHO',
  cor: null,
  v5Titulo: 'SEMANA',
  v6Faixa: true,
  loja: { nome: 'Mercado Sol', sigla: 'MS' },
  setor: null,
  semOferta: false,
  ofertas: [oferta()],
  fundo: null,
  agora: AGORA,
  imagens: [],
  validade: null,
  ...t,
});
