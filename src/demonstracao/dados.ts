import { diaLocal } from '../kit/dia';
import type { PedidoDeAjuda } from '../porta/contrato';
import type { ResultadoDaPorta } from '../porta/resultado';
import type { TituloAPagar } from '../telas/contas/contrato';
import { type CaixaDaDemo, criarCaixasDaDemo } from './caixas';
import { type ClienteDaDemo, criarClientesDaDemo } from './clientes';
import { criarContasDaDemo } from './contas';
import { criarCrediarioDaDemo } from './crediario';
import { criarEstoqueDaDemo, type EstoqueDaDemo } from './estoque';

/** What the features' demos share: what one of them changes, the others show. Made once, when the demo starts. */
export interface DadosDaDemo {
  agora(): Date;
  readonly estoque: EstoqueDaDemo;
  readonly caixas: CaixaDaDemo[];
  readonly clientes: ClienteDaDemo[];
  /** The bills that the store has to pay, or has paid. */
  readonly contas: TituloAPagar[];
  readonly crediario: ReturnType<typeof criarCrediarioDaDemo>;
  /** The registers' calls for help that nobody has answered. */
  ajudas: PedidoDeAjuda[];
  /** The demo's manager approves every request at once. */
  pedirAprovacao(): Promise<ResultadoDaPorta<{ approvalId: string | null }>>;
}

export interface OpcoesDosDados {
  /** The store counts its whole stock as one sector. */
  estoqueGeral?: boolean;
}

export const criarDadosDaDemo = (agora = () => new Date(), { estoqueGeral }: OpcoesDosDados = {}): DadosDaDemo => ({
  agora,
  estoque: criarEstoqueDaDemo(agora, estoqueGeral),
  caixas: criarCaixasDaDemo(),
  clientes: criarClientesDaDemo(),
  contas: criarContasDaDemo(diaLocal(agora())),
  crediario: criarCrediarioDaDemo(diaLocal(agora())),
  ajudas: [],
  pedirAprovacao: async () => ({ ok: true, data: { approvalId: 'demo-aprovacao' } }),
});
