import { resumirContas } from '../../demonstracao/contas';
import type { DadosDaDemo } from '../../demonstracao/dados';
import { DONA_DEMO, LOJA_DEMO, OPERADORES_DEMO } from '../../demonstracao/pessoas';
import { tituloDaAjuda } from '../../kit/ajuda-do-caixa';
import { diaLocal } from '../../kit/dia';
import { espera } from '../../kit/espera';
import type { PedidoDeAjuda } from '../../porta/contrato';
import { comMudanca } from './ajustes';
import { APP_ALERT_CATALOG } from './catalogo';
import type { AjustesDoSino, AlertaDoSino, HorasDoSino, PortaDoSino } from './contrato';

const MINUTO = 60_000;
const ESPERA_MS = 120;
const ORDEM = ['URGENT', 'ATTENTION', 'INFO'];
/**
 * Picks the first and fourth operators by position, so reordering that list changes whose names
 * the sample alerts show.
 */
const [BRUNA, , , ELISA] = OPERADORES_DEMO;

/**
 * `state`: the alert is about a condition, as an overdue bill. It stays new until that has ended, also when it was
 * seen.
 */
type AlertaDaDemo = AlertaDoSino & { state: boolean };
/**
 * What an alert must state for itself; `novoAlerta` has a default for everything else.
 */
type Parte = Pick<AlertaDaDemo, 'alertId' | 'kind' | 'priority' | 'title' | 'body'> & Partial<AlertaDaDemo>;

const fatos = (...pares: readonly (readonly [label: string, value: string])[]) =>
  pares.map(([label, value]) => ({ label, value }));

/**
 * `ha` turns minutes ago into an ISO instant. The first eight alerts start as new; the last four
 * start as done, `d-a02` because it is resolved and the others because they were seen. The order
 * here matters for the DONE tab, which keeps it, while the NEW tab is sorted again.
 */
const alertasIniciais = (ha: (minutos: number) => string): AlertaDaDemo[] => {
  const alerta = (minutos: number, parte: Parte): AlertaDaDemo => novoAlerta(ha(minutos), parte);
  return [
    alerta(8, {
      alertId: 'd-a14',
      kind: 'A14',
      priority: 'URGENT',
      title: 'NFC-e rejeitada · Caixa 002',
      body: 'cupom 1.693 · IE suspensa (301)',
      facts: fatos(['Documento', 'NFC-e 1.693'], ['Caixa', 'Caixa 002'], ['Motivo', 'IE suspensa (301)']),
      pushed: true,
      state: true,
    }),
    alerta(25, {
      alertId: 'd-a08',
      kind: 'A08',
      priority: 'ATTENTION',
      title: 'Venda cancelada R$ 186,40 · Caixa 001',
      body: `${BRUNA} · aprovou ${DONA_DEMO}`,
      facts: fatos(
        ['Valor', 'R$ 186,40'],
        ['Caixa', `Caixa 001 · ${BRUNA} Sampaio`],
        ['Hora', '19:15'],
        ['Itens', '7'],
        ['Motivo', 'cliente desistiu'],
        ['Aprovou', `${DONA_DEMO} Furtado`],
        ['Cancelamentos hoje', `${BRUNA}: 3 · loja: 5`],
      ),
      limitText: 'acima de R$ 100,00',
      pushed: true,
    }),
    alerta(40, {
      alertId: 'd-a05',
      kind: 'A05',
      priority: 'ATTENTION',
      title: 'Caixa 004 aberto há mais de 12 h',
      body: `aberto ontem 06:02 · ${ELISA} Nogueira`,
      facts: fatos(['Abriu', 'ontem 06:02'], ['Operador', `${ELISA} Nogueira`]),
      limitText: 'mais de 12 h',
      target: 'CASH_SESSION',
      targetId: 'cx-4',
      pushed: true,
      state: true,
    }),
    alerta(55, {
      alertId: 'd-a12',
      kind: 'A12',
      priority: 'ATTENTION',
      title: 'Item abaixo do custo · Caixa 001',
      body: 'SAL REFINADO 1KG por R$ 1,79 · custo R$ 1,90',
      facts: fatos(['Caixa', `Caixa 001 · ${BRUNA} Sampaio`], ['SAL REFINADO 1KG', 'R$ 1,79 · custo R$ 1,90']),
    }),
    alerta(70, {
      alertId: 'd-a20',
      kind: 'A20',
      priority: 'ATTENTION',
      title: 'Backup não rodou',
      body: 'último ok hoje 12:00',
      facts: fatos(['Último ok', 'hoje 12:00']),
      pushed: true,
      state: true,
    }),
    alerta(600, {
      alertId: 'd-a16',
      kind: 'A16',
      priority: 'ATTENTION',
      title: 'Certificado A1 vence em 12 dias',
      body: `${LOJA_DEMO} Comércio de Alimentos Ltda · 13/11/2026`,
      facts: fatos(['Vence', '13/11/2026']),
      state: true,
    }),
    alerta(700, {
      alertId: 'd-a27',
      kind: 'A27',
      priority: 'INFO',
      title: '1 conta vence amanhã · R$ 1.250,00',
      body: 'Luz do Vale Energia',
      facts: fatos(['Luz do Vale Energia', 'R$ 1.250,00']),
      target: 'PAYABLES',
      targetId: 'A_VENCER',
    }),
    alerta(710, {
      alertId: 'd-a33',
      kind: 'A33',
      priority: 'INFO',
      title: 'P-0001 termina amanhã',
      body: 'Semana do leite',
      target: 'PROMOTIONS',
    }),
    alerta(180, {
      alertId: 'd-a02',
      kind: 'A02',
      priority: 'ATTENTION',
      title: 'Sangria acima do limite · Caixa 001',
      body: 'R$ 4.120,75 · limite R$ 4.000,00',
      resolvedAt: ha(120),
    }),
    alerta(240, {
      alertId: 'd-a01',
      kind: 'A01',
      priority: 'ATTENTION',
      title: 'Caixa 002 fechou com diferença −R$ 12,40',
      body: 'abaixo do limite de R$ 20,00',
      facts: fatos(['Diferença', '−R$ 12,40']),
      limitText: 'acima de R$ 20,00',
      target: 'CASH_FLOW',
      seenAt: ha(200),
    }),
    alerta(720, {
      alertId: 'd-a31',
      kind: 'A31',
      priority: 'INFO',
      title: '3 produtos vencem em até 7 dias',
      body: 'LEITE INTEGRAL 1L · em 5 dias',
      target: 'PROMOTIONS',
      seenAt: ha(690),
      summarized: true,
    }),
    alerta(721, {
      alertId: 'd-a35',
      kind: 'A35',
      priority: 'INFO',
      title: '4 pedidos de compra do caixa',
      body: 'pedidos de ontem',
      target: 'PURCHASE_REQUESTS',
      seenAt: ha(690),
      summarized: true,
    }),
  ];
};

/**
 * The spread comes last so that what `parte` gives wins over the defaults. Without `seenAt`,
 * `resolvedAt` and `state`, an alert is new until it is seen.
 */
export const novoAlerta = (createdAt: string, parte: Parte): AlertaDaDemo => ({
  createdAt,
  seenAt: null,
  resolvedAt: null,
  pushed: false,
  summarized: false,
  target: null,
  targetId: null,
  facts: [],
  limitText: null,
  state: false,
  ...parte,
});

const alertaDaAjuda = (p: PedidoDeAjuda): AlertaDaDemo =>
  novoAlerta(p.pedidoEm, {
    alertId: `d-a04-${p.requestId}`,
    kind: 'A04',
    priority: 'URGENT',
    title: tituloDaAjuda(p),
    body: `${p.operador}: ${p.motivo}`,
    facts: fatos(['Caixa', p.caixa], ['Operador', p.operador], ['Motivo', p.motivo]),
    target: 'APPROVALS',
    targetId: p.requestId,
    pushed: true,
    state: true,
  });

/**
 * Resolved always means done, even if unseen, as `d-a02`. Otherwise an unseen alert is new, and a
 * seen one is new only with `state`: once seen, `d-a05` stays and `d-a08` moves to DONE.
 */
const ehNovo = (a: AlertaDaDemo) => a.resolvedAt === null && (a.seenAt === null || a.state);

const ajustesIniciais = (): AjustesDoSino => {
  // A function, so that the owner and the team each get their own `quiet` object instead of
  // sharing one.
  const horas = (): HorasDoSino => ({ quiet: { start: '22:00', end: '07:00' }, summaryAt: '08:00' });
  return {
    role: 'OWNER',
    canEditLimits: true,
    ...horas(),
    team: horas(),
    items: APP_ALERT_CATALOG.map(({ kind, defaultMode, availability, threshold }) => ({
      kind,
      mode: defaultMode,
      teamMode: defaultMode,
      editable: availability === 'ACTIVE',
      threshold: threshold?.default ?? null,
    })),
  };
};

/** The demo's alerts; no notice is ever sent. */
export const criarSinoDemonstracao = (dados: Pick<DadosDaDemo, 'agora' | 'ajudas' | 'contas'>): PortaDoSino => {
  const { agora } = dados;
  // The instants are computed once, here: an alert of 8 minutes is dated 480,000 ms before the
  // bell was made, and grows older as the clock moves on.
  const fixos = alertasIniciais(minutos => new Date(agora().getTime() - minutos * MINUTO).toISOString());
  let deAjudas: AlertaDaDemo[] = [];
  let ajustes = ajustesIniciais();

  /** A help request keeps its alert, with whether it was seen, until somebody has attended to it. */
  const todos = () => {
    // Reuses the alert already made for a request, because a new one would have lost its `seenAt`.
    // Alerts whose request is gone drop out. `dados.ajudas` is read anew each time, so the array
    // may be replaced from outside.
    deAjudas = dados.ajudas.map(p => deAjudas.find(a => a.targetId === p.requestId) ?? alertaDaAjuda(p));
    return [...deAjudas, ...fixos];
  };
  // Testing `seenAt` alone would count `d-a02` too, which was resolved without being seen.
  const naoVistos = () => todos().filter(a => ehNovo(a) && a.seenAt === null).length;

  return {
    lista: async aba => {
      await espera(ESPERA_MS);
      // Read after the wait, so the list includes what changed meanwhile. `filter` gives a new
      // array, so the sort below leaves the order of `fixos` alone. It sorts by priority, then
      // newest first; ISO instants in UTC with the same precision sort as text.
      const novos = todos().filter(ehNovo);
      const items =
        aba === 'NEW'
          ? novos.sort(
              (a, b) => ORDEM.indexOf(a.priority) - ORDEM.indexOf(b.priority) || b.createdAt.localeCompare(a.createdAt),
            )
          : todos().filter(a => !ehNovo(a));
      // Both counts are about new alerts, whichever tab was asked for. The copy keeps a list
      // already handed out from changing when `vistos` later writes `seenAt`.
      return structuredClone({ items, newCount: novos.length, unseenCount: naoVistos() });
    },
    vistos: async quais => {
      await espera(ESPERA_MS);
      // Alerts already seen keep their first `seenAt`, and resolved ones are left as they are. Ids
      // that match nothing are ignored.
      for (const a of todos())
        if (!a.seenAt && !a.resolvedAt && ('all' in quais || quais.alertIds.includes(a.alertId)))
          a.seenAt = agora().toISOString();
    },
    ajustes: async () => {
      await espera(ESPERA_MS);
      return ajustes;
    },
    salvar: async mudanca => {
      await espera(ESPERA_MS);
      ajustes = comMudanca(ajustes, mudanca);
      return { ok: true, data: ajustes };
    },
    alertas: async () => {
      await espera(150);
      // Only the overdue balance is worked out, from the demo's bills on the clock's local day;
      // the other numbers are fixed.
      return {
        caixasComDiferenca: 1,
        negativos: 3,
        contasVencidas: resumirContas(dados.contas, diaLocal(agora())).overdueBalance,
        notasPendentes: 2,
        notasComProblema: 0,
      };
    },
  };
};
