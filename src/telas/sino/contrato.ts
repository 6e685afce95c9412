import * as v from 'valibot';
import { dinheiro, lista, numeroOuNada, seVier, sim, texto, textoOuNada } from '../../porta/esquemas';
import type { ResultadoDaPorta } from '../../porta/resultado';

/** NEW: unseen or still to be handled. DONE: seen or resolved in the last days. The store decides what goes where. */
export type AbaDoSino = 'NEW' | 'DONE';

const destino = v.picklist([
  'CASH_FLOW',
  'CASH_SESSION',
  'APPROVALS',
  'PAYABLES',
  'PROMOTIONS',
  'PURCHASE_REQUESTS',
  'LABELS',
  'STOCK_NEGATIVE',
  'COLLECTIONS',
]);
export type DestinoDoAlerta = v.InferOutput<typeof destino>;

const alertaDoSino = v.object({
  alertId: v.string(),
  kind: v.string(),
  title: v.string(),
  body: texto,
  priority: v.picklist(['URGENT', 'ATTENTION', 'INFO']),
  createdAt: v.string(),
  /** When this person saw the alert. */
  seenAt: textoOuNada,
  resolvedAt: textoOuNada,
  pushed: sim,
  /** The alert came in the morning's summary, and not as a notice of its own. */
  summarized: sim,
  /** The screen where the alert is handled. Null too if the store names a screen that this version does not have. */
  target: v.fallback(v.nullable(destino), null),
  targetId: textoOuNada,
  facts: v.fallback(lista(v.object({ label: v.string(), value: v.string() })), []),
  limitText: textoOuNada,
});
export type AlertaDoSino = v.InferOutput<typeof alertaDoSino>;
/** The fields of an alert that say where it leads. */
export type RumoDoAlerta = Pick<AlertaDoSino, 'kind' | 'target' | 'targetId'>;

export const listaDoSino = v.object({
  items: lista(alertaDoSino),
  newCount: v.number(),
  /** How many of the new alerts this person has not seen. */
  unseenCount: v.number(),
});
export type ListaDoSino = v.InferOutput<typeof listaDoSino>;

// ---- who is told, and when ----

const modo = v.picklist(['PUSH', 'BELL', 'OFF']);
/** Hours as "22:00". The quiet hours may run past midnight. */
const horas = v.object({ quiet: v.object({ start: v.string(), end: v.string() }), summaryAt: v.string() });
export type HorasDoSino = v.InferOutput<typeof horas>;

const ajuste = v.object({
  kind: v.string(),
  mode: modo,
  teamMode: seVier(modo),
  /** The person may change their own mode. */
  editable: sim,
  threshold: textoOuNada,
});
export type AjusteDoAlerta = v.InferOutput<typeof ajuste>;

export const ajustesDoSino = v.object({
  /** The person's role. Only the OWNER may set the alerts of the staff and the hours. */
  role: v.string(),
  canEditLimits: sim,
  ...horas.entries,
  team: seVier(horas),
  items: lista(ajuste),
});
export type AjustesDoSino = v.InferOutput<typeof ajustesDoSino>;

export type EscopoDosAjustes = 'ME' | 'TEAM';
/** The settings are saved one change at a time. */
export type MudancaDosAjustes =
  | { scope: EscopoDosAjustes; modes: [Pick<AjusteDoAlerta, 'kind' | 'mode'>] }
  | { scope: 'ME'; limits: [{ kind: string; value: string }] }
  | ({ scope: EscopoDosAjustes } & HorasDoSino);

// ---- stores without the bell ----

export interface NumerosDosAlertas {
  caixasComDiferenca: number;
  negativos: number;
  contasVencidas: string;
  notasPendentes: number;
  notasComProblema: number;
}

const fiscal = v.object({ fiscalPending: numeroOuNada, fiscalProblems: numeroOuNada });
export const diaDaLoja = v.object({ dia: v.string() });
export const numerosDoDia = v.object({
  cash: seVier(v.object({ divergentToday: numeroOuNada })),
  stock: seVier(v.object({ negative: numeroOuNada })),
  finance: seVier(v.object({ payableOverdue: seVier(dinheiro) })),
  byEstablishment: v.fallback(lista(fiscal), []),
});

export interface PortaDoSino {
  lista(aba: AbaDoSino): Promise<ListaDoSino>;
  vistos(quais: { alertIds: string[] } | { all: true }): Promise<unknown>;
  ajustes(): Promise<AjustesDoSino>;
  /** Answers all settings as they are after the change. */
  salvar(mudanca: MudancaDosAjustes): Promise<ResultadoDaPorta<AjustesDoSino>>;
  /** The few figures that a store without the bell can be asked for. */
  alertas(): Promise<NumerosDosAlertas>;
}
