import { visaoInicio } from '../porta/funcoes';
import type { DestinoDoAlerta, RumoDoAlerta } from '../telas/sino/contrato';
import type { Casca } from './casca';
import type { Controles } from './controles';
import { mudar } from './estado';
import { podeCriarPromocao, podeEtiquetas, podeFluxo, temModulo } from './permissoes';
import { tocar } from './toques';

/** How the screen opens for this alert, if this person may go there. */
type Caminho = (k: Controles, c: Casca, alerta: RumoDoAlerta) => (() => unknown) | false | undefined;

/** Where an alert is handled. An alert whose screen has no row here only informs. */
const CAMINHOS: { readonly [D in DestinoDoAlerta]?: Caminho } = {
  CASH_FLOW: ({ fluxo }, c) => podeFluxo(c) && (() => fluxo?.com(k => k.abrir())),

  CASH_SESSION: (_, c, { targetId }) =>
    visaoInicio(c.estado.pessoa).resumoCaixa &&
    c.estado.painel?.caixas.some(caixa => caixa.cashSessionId === targetId) &&
    (() => {
      mudar(c, { aba: 'inicio', sub: null });
      tocar(c, `caixa:${targetId}`);
    }),

  APPROVALS: ({ ajudas }, c, { kind, targetId }) =>
    temModulo(c, 'APROVAR') && (() => (kind === 'A04' ? ajudas.abrir(targetId ?? '') : tocar(c, 'aba:aprovar'))),

  PAYABLES: ({ contas }, c, { targetId }) =>
    temModulo(c, 'CONTAS_PAGAR') &&
    contas &&
    (() => contas.com(k => k.abrir(targetId === 'VENCIDAS' ? 'VENCIDAS' : 'AVENCER'))),

  PURCHASE_REQUESTS: ({ pedidos }, c) =>
    temModulo(c, 'PEDIDO_COMPRAS') && pedidos && (() => pedidos.com(k => k.abrir())),

  PROMOTIONS: (_, c) => podeCriarPromocao(c) && (() => tocar(c, 'pr-abrir')),

  LABELS: (_, c) => podeEtiquetas(c) && (() => tocar(c, 'et-abrir')),

  STOCK_NEGATIVE: ({ modulos }, c) =>
    temModulo(c, 'ESTOQUE') && modulos && (() => modulos.com(k => k.abrir('stock', { filter: 'NEGATIVE' }))),

  COLLECTIONS: ({ cobranca }, c) => temModulo(c, 'COBRANCA') && cobranca && (() => cobranca.com(k => k.abrir())),
};

/** Asked at each redraw and again at the tap, for the person may have lost the right to go there in between. */
export const caminhoDoAlerta = (c: Casca, alerta: RumoDoAlerta): (() => unknown) | null => {
  const caminho = alerta.target && CAMINHOS[alerta.target];
  return (caminho && c.dentro && caminho(c.dentro.controles, c, alerta)) || null;
};
