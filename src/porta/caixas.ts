/*
 * Checks the store's answers about its registers and infers the app's types from the same schemas,
 * so the two cannot drift apart. `aoVivo` lists the registers as they stand, `hoje` has the day's
 * figures, and `resumo` has one register in detail. Fields declared as plain `v.string()` or
 * `v.number()` must be there, while a fallback keeps an odd value from failing the object around
 * it.
 */
import * as v from 'valibot';
import { lista, numeroEscrito, numeroOuNada, seVier, sim, textoOuNada } from './esquemas';

// The registers and the day's figures, as the store sends them.

/** A register in a state that the app does not know may be selling: it is shown as open. */
const estado = v.fallback(v.picklist(['ABERTO', 'PENDENCIA', 'FECHADO']), 'ABERTO');
/**
 * What the store tells of a register that has reached its withdrawal limit; without the amounts in the percentage mode.
 */
const sangria = v.object({ limite: textoOuNada, dinheiro: textoOuNada, pct: seVier(v.number()) });

const caixaComSangria = v.object({
  cashSessionId: v.string(),
  numero: numeroEscrito,
  sangria: seVier(sangria),
  sangriaPct: seVier(v.number()),
});
const caixaAoVivo = v.object({
  ...caixaComSangria.entries,
  estado,
  operador: textoOuNada,
  total: textoOuNada,
  vendas: numeroOuNada,
  abertoEm: textoOuNada,
  ultimaVenda: textoOuNada,
  pendencia: textoOuNada,
});

/** `dia` is the store's calendar day. */
export const aoVivo = v.object({
  dia: v.string(),
  caixas: lista(caixaAoVivo),
  sangrias: v.fallback(lista(caixaComSangria), []),
});
/**
 * A `sales` that does not fit is replaced as a whole by three nulls, which say "not known" where a
 * zero would claim a day without sales.
 */
export const hoje = v.object({
  sales: v.fallback(v.object({ net: textoOuNada, count: numeroOuNada, averageTicket: textoOuNada }), {
    net: null,
    count: null,
    averageTicket: null,
  }),
  cash: seVier(v.object({ divergentToday: numeroOuNada })),
  stock: seVier(v.object({ negative: numeroOuNada })),
});

/**
 * A method that the app does not know keeps its amount under OUTRA. Two unknown ones give two such
 * rows in `formas`, so `forma` does not identify a row.
 */
const forma = v.fallback(v.picklist(['DINHEIRO', 'PIX', 'DEBITO', 'CREDITO', 'CREDIARIO', 'OUTRA']), 'OUTRA');
const retirada = v.object({
  numero: numeroEscrito,
  em: v.string(),
  valor: v.string(),
  operador: textoOuNada,
  aprovadoPor: textoOuNada,
  estornada: sim,
});
/**
 * Stricter than the live list: `total` and `vendas` may be null there, but here a null fails the
 * summary. `retiradas` may be absent or null, so readers must handle both.
 */
export const resumo = v.object({
  cashSessionId: v.string(),
  numero: numeroEscrito,
  operador: textoOuNada,
  estado,
  abertoEm: textoOuNada,
  pendencia: textoOuNada,
  atualizadoEm: v.string(),
  total: v.string(),
  vendas: v.number(),
  ticketMedio: v.string(),
  itens: v.number(),
  cancelamentos: v.number(),
  descontos: v.string(),
  dinheiroNaGaveta: textoOuNada,
  sangrias: v.string(),
  suprimentos: v.string(),
  formas: lista(v.object({ forma, total: v.string(), vendas: v.number() })),
  porHora: lista(v.object({ hora: v.string(), total: v.string(), rotulo: seVier(v.string()) })),
  ultimas: lista(
    v.object({
      em: v.string(),
      numero: numeroEscrito,
      total: v.string(),
      itens: v.number(),
      forma,
      cliente: textoOuNada,
    }),
  ),
  recebimentos: lista(
    v.object({ em: v.string(), cliente: v.string(), parcelas: v.number(), total: v.string(), forma }),
  ),
  crediario: lista(v.object({ em: v.string(), cliente: v.string(), total: v.string(), parcelas: v.number() })),
  retiradas: seVier(v.nullable(lista(retirada))),
});

export type EstadoDoCaixa = v.InferOutput<typeof estado>;
export type Sangria = v.InferOutput<typeof sangria>;
export type CaixaAoVivo = v.InferOutput<typeof caixaAoVivo>;
/**
 * Also asks for `estado`, which the entries of `aoVivo.sangrias` lack: it has to be added to them
 * before they fit this type. An entry of `caixas` fits as it is.
 */
export type CaixaComSangria = Pick<CaixaAoVivo, 'estado' | keyof v.InferOutput<typeof caixaComSangria>>;
export type FormaDePagamento = v.InferOutput<typeof forma>;
export type ResumoDoCaixa = v.InferOutput<typeof resumo>;
