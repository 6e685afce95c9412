import { criarControleAjudas } from '../aprovar/ajudas';
import { criarControleAprovar } from '../aprovar/aprovar';
import { criarControleAvisos } from '../avisos/avisos';
import { criarControleContagem } from '../estoque/contagem';
import { criarControleInicio } from '../inicio/inicio';
import type { Porta } from '../porta/contrato';
import { criarControleEtiquetas } from '../precos/etiquetas';
import type { ContextoDoControle } from './contrato';

/** Each feature gets its slice of the port. One that the port does not feed is not built, and its entries don't show. */
export const criarControles = (ctx: ContextoDoControle, porta: Porta) => {
  const inicio = criarControleInicio({ ...ctx, porta });
  const aprovar = criarControleAprovar({ ...ctx, porta });
  const ajudas = criarControleAjudas({ ...ctx, porta });
  const avisos = criarControleAvisos({
    ...ctx,
    atualizarPainel: inicio.atualizarPainel,
    abrirCaixa: inicio.abrirCaixa,
    abrirPedido: aprovar.abrir,
    abrirAjuda: ajudas.abrir,
  });
  const etiquetas = porta.etiquetas && criarControleEtiquetas({ ...ctx, porta: porta.etiquetas });
  const contagem = criarControleContagem({ ...ctx, porta, etiquetas });
  return { inicio, aprovar, ajudas, avisos, contagem, etiquetas };
};
export type Controles = ReturnType<typeof criarControles>;
