import type { Porta } from '../porta/contrato';
import type { FuncoesDoApp } from '../porta/funcoes';

export interface OpcoesDoDia {
  /** The seller gets no approval and no help requests. */
  vendedor?: boolean;
  novoPedidoEmMs?: number;
  ajuda?: boolean;
  ajudaNovaEmMs?: number;
  funcoes?: FuncoesDoApp;
}

export declare const criarDiaDemonstracao: (
  agora: () => Date,
  opcoes: OpcoesDoDia,
) => Pick<Porta, 'painel' | 'resumoCaixa' | 'pedidos' | 'decidir' | 'ajudas'>;
