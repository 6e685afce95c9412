/*
 * Keeps a list of alerts and works out which of them each person hears of. Before a listing, emDia
 * compares the list with help calls, tills and labels, opens alerts for the causes it finds and
 * resolves those whose cause has gone. listar then drops the kinds a person has silenced and
 * splits the rest into new and past, using the times in vistos. The modes it goes by are the ones
 * that salvar writes, so a change shows in the next listing.
 */
import { ehObjeto } from '../assinatura.ts';
import { type Modo, TIPOS, type TipoDeAlerta } from '../dados/alertas.ts';
import type { Loja } from '../loja.ts';
import type { Pessoa } from '../pessoas.ts';
import { type Chamada, type Corpo, comFuncao, Recusa, type Rotas, texto } from '../rotas.ts';
import { HORA } from '../tempo.ts';

const GUARDADOS_MS = 7 * 24 * HORA;

export interface Alerta {
  alertId: string;
  kind: string;
  title: string;
  body: string;
  priority: string;
  createdAt: string;
  resolvedAt: string | null;
  pushed: boolean;
  summarized: boolean;
  target: string | null;
  targetId: string | null;
  facts: { label: string; value: string }[];
  limitText: string | null;
  /** The alert stays new after it was seen, until it is resolved. */
  dura: boolean;
  /** What made the store raise this alert by itself; the alert ends with it. Null for all others. */
  sobre: string | null;
}

/**
 * The cause is required here because emDia matches a finding to its alert by it.
 */
type Notado = Partial<Alerta> & { sobre: string };

interface Horas {
  quiet: { start: string; end: string };
  summaryAt: string;
}

/** The settings of one person, or of the staff. */
const criarAjustes = () => ({
  modos: new Map<string, Modo>(),
  horas: { quiet: { start: '22:00', end: '07:00' }, summaryAt: '08:00' } satisfies Horas as Horas,
});

const ehModo = (valor: unknown): valor is Modo => valor === 'PUSH' || valor === 'BELL' || valor === 'OFF';
/**
 * The hour needs two digits: 07:00 and 23:59 pass, 7:00 and 24:00 do not.
 */
const ehHora = (valor: unknown): valor is string =>
  typeof valor === 'string' && /^([01]\d|2[0-3]):[0-5]\d$/.test(valor);
const invalido = (field: string) => new Recusa(400, 'FIELD_INVALID', { field });

/** The bell: what went wrong or waits, and how each person wants to hear of it. */
export const criarAlertas = (loja: Loja) => {
  const { agora, ajudas, catalogo } = loja;
  const alertas: Alerta[] = [];
  /** When each person saw each alert. The key is login and alert id. */
  const vistos = new Map<string, string>();
  const limites = new Map<string, string>();
  const daEquipe = criarAjustes();
  const dePessoa = new Map<string, ReturnType<typeof criarAjustes>>();

  const instante = (ms = agora().getTime()) => new Date(ms).toISOString();

  // Fields in dados win over the defaults, which make up a complete sample alert, so a caller
  // passes only what matters to it.
  const abrir = (dados: Partial<Alerta> = {}): Alerta => {
    const alerta: Alerta = {
      alertId: crypto.randomUUID(),
      kind: 'A20',
      title: 'Backup não rodou',
      body: '',
      priority: 'ATTENTION',
      createdAt: instante(),
      resolvedAt: null,
      pushed: false,
      summarized: false,
      target: null,
      targetId: null,
      facts: [],
      limitText: null,
      dura: true,
      sobre: null,
      ...dados,
    };
    alertas.push(alerta);
    return alerta;
  };

  // An alert whose cause still holds comes back as a new one at the next emDia, since only
  // unresolved alerts are matched there.
  const resolver = (alertId: string) => {
    const alerta = alertas.find(a => a.alertId === alertId);
    if (!alerta) throw new Error(`alerta desconhecido: ${alertId}`);
    alerta.resolvedAt = instante();
  };

  // ---- what the store itself notices ----

  const pedidosDeAjuda = (): Notado[] =>
    ajudas
      .filter(a => a.state === 'OPEN')
      .map(({ requestId, station, requester, reason, requestedAt }) => ({
        sobre: `ajuda ${requestId}`,
        kind: 'A04',
        title: `${/^sos/i.test(reason) ? 'SOS' : 'Ajuda'} · ${station.displayName}`,
        body: `${requester.displayName}: ${reason}`,
        priority: 'URGENT',
        createdAt: requestedAt,
        pushed: true,
        target: 'APPROVALS',
        targetId: requestId,
        facts: [
          { label: 'Caixa', value: station.displayName },
          { label: 'Operador', value: requester.displayName },
          { label: 'Motivo', value: reason },
        ],
      }));

  // Money is in centavos: a limit of 50000 is written as 500,00. No createdAt is given, so the
  // alert keeps the time at which it was first noticed.
  const caixasNoLimite = (): Notado[] =>
    loja
      .turnos()
      .filter(c => c.estado === 'ABERTO' && c.gaveta >= c.limite)
      .map(({ cashSessionId, numero, operador, limite }) => ({
        sobre: `sangria ${cashSessionId}`,
        kind: 'A02',
        title: `Sangria acima do limite · Caixa ${numero}`,
        body: operador,
        pushed: true,
        target: 'CASH_SESSION',
        targetId: cashSessionId,
        limitText: `acima de R$ ${(limite / 100).toLocaleString('pt-BR', { minimumFractionDigits: 2 })}`,
      }));

  const etiquetasQueFaltam = (): Notado[] => {
    const { size: n } = catalogo.etiquetas;
    const desde = Math.min(...[...catalogo.etiquetas.values()].map(e => e.desde));
    const title = `${n} ${n === 1 ? 'preço aguardando' : 'preços aguardando'} a etiqueta`;
    // With no labels missing, Math.min gives Infinity, and toISOString would throw on it. The time
    // is therefore worked out only in the branch where n is not zero.
    return n ? [{ sobre: 'etiquetas', kind: 'A32', title, createdAt: instante(desde), target: 'LABELS' }] : [];
  };

  /** Raises an alert for each new cause, and resolves those whose cause is gone. */
  const emDia = () => {
    const notados = [...pedidosDeAjuda(), ...caixasNoLimite(), ...etiquetasQueFaltam()];
    // The ??= keeps the first time of resolution, as this loop meets old alerts again at each
    // call. Alerts with a null cause are left alone.
    for (const a of alertas)
      if (a.sobre !== null && !notados.some(n => n.sobre === a.sobre)) a.resolvedAt ??= instante();
    for (const notado of notados) {
      // Resolved alerts are passed over, so a till that reaches its limit, is emptied and fills
      // again can get a second alert. An open one is updated in place and keeps its alertId, on
      // which the seen marks depend.
      const antes = alertas.find(a => a.sobre === notado.sobre && !a.resolvedAt);
      if (antes) Object.assign(antes, notado);
      else abrir(notado);
    }
    return alertas;
  };

  // ---- who hears of what ----

  const tiposDe = ({ dono, modulos }: Pessoa) => TIPOS.filter(t => dono || (t.gerente && modulos.includes('APROVAR')));
  const ajustesDe = ({ login }: Pessoa) => {
    const seus = dePessoa.get(login) ?? criarAjustes();
    dePessoa.set(login, seus);
    return seus;
  };
  const modoDaEquipe = (t: TipoDeAlerta) => daEquipe.modos.get(t.kind) ?? t.modo;
  // A person's own choice comes first. Without one, a manager follows the staff's mode, while an
  // owner goes straight to the default of the type.
  const modoDe = (pessoa: Pessoa, t: TipoDeAlerta) =>
    ajustesDe(pessoa).modos.get(t.kind) ?? (pessoa.dono ? t.modo : modoDaEquipe(t));

  const listar = (pessoa: Pessoa) => {
    const calados = TIPOS.filter(t => !tiposDe(pessoa).includes(t) || modoDe(pessoa, t) === 'OFF').map(t => t.kind);
    const seus = emDia()
      .filter(a => !calados.includes(a.kind) && (pessoa.dono || pessoa.modulos.includes('APROVAR')))
      .map(({ dura, sobre: _, ...a }) => {
        const seenAt = vistos.get(`${pessoa.login} ${a.alertId}`) ?? null;
        return { alerta: { ...a, seenAt }, novo: !a.resolvedAt && (!seenAt || dura) };
      })
      .sort((a, b) => b.alerta.createdAt.localeCompare(a.alerta.createdAt));
    const desde = instante(agora().getTime() - GUARDADOS_MS);
    const novos = seus.filter(a => a.novo).map(a => a.alerta);
    // The seven days limit only the past ones; an unresolved alert with dura stays among the new
    // ones whatever its age. Comparing as text needs both times in the form that toISOString
    // gives.
    const passados = seus.filter(a => !a.novo && a.alerta.createdAt > desde).map(a => a.alerta);
    // Seen alerts with dura count as new but not as unseen: three new ones, one of them seen, give
    // 2.
    return { novos, passados, naoVistos: novos.filter(a => !a.seenAt).length };
  };

  const verAjustes = (pessoa: Pessoa) => ({
    role: pessoa.dono ? 'OWNER' : 'MANAGER',
    canEditLimits: pessoa.dono === true,
    ...ajustesDe(pessoa).horas,
    ...(pessoa.dono && { team: daEquipe.horas }),
    items: tiposDe(pessoa).map(t => ({
      kind: t.kind,
      mode: modoDe(pessoa, t),
      teamMode: modoDaEquipe(t),
      editable: t.escolhe,
      threshold: limites.get(t.kind) ?? t.limite,
    })),
  });

  const mudarModo = (pessoa: Pessoa, equipe: boolean, { kind, mode }: Corpo) => {
    const t = tiposDe(pessoa).find(t => t.kind === kind && t.escolhe);
    if (!t || !ehModo(mode)) throw invalido('modes');
    // A manager may silence a kind, take the staff's mode or keep their own, and nothing else.
    // With BELL for the staff and no choice of their own, PUSH gets 403.
    const dele = ['OFF', modoDaEquipe(t), modoDe(pessoa, t)];
    if (!pessoa.dono && !dele.includes(mode)) throw new Recusa(403, 'FORBIDDEN');
    (equipe ? daEquipe : ajustesDe(pessoa)).modos.set(t.kind, mode);
  };

  const salvar = ({ pessoa, corpo }: Chamada) => {
    const equipe = texto(corpo, 'scope') === 'TEAM';
    const { modes, limits, quiet, summaryAt } = corpo;
    // Checked before anything is written: limits hold for the whole store, and quiet hours are for
    // an owner to set.
    if ((equipe || limits || quiet) && !pessoa.dono) throw new Recusa(403, 'OWNER_ONLY');
    if (Array.isArray(modes)) for (const m of modes) mudarModo(pessoa, equipe, m);
    if (Array.isArray(limits))
      for (const { kind, value } of limits) {
        // Written as a negated comparison so that text that is no number is refused too, as NaN >
        // 0 is false.
        if (!TIPOS.some(t => t.kind === kind && t.limite !== null) || !(Number(value) > 0)) throw invalido('limits');
        limites.set(kind, value);
      }
    if (ehObjeto(quiet)) {
      const { start, end } = quiet;
      if (!ehHora(start) || !ehHora(end) || !ehHora(summaryAt)) throw invalido('quiet');
      (equipe ? daEquipe : ajustesDe(pessoa)).horas = { quiet: { start, end }, summaryAt };
    }
    return verAjustes(pessoa);
  };

  const rotas: Rotas = {
    'GET /v1/app/alerts': comFuncao('alertas.ver', ({ pessoa, busca }) => {
      const { novos, passados, naoVistos } = listar(pessoa);
      const tab = busca.get('tab');
      return { tab, items: tab === 'NEW' ? novos : passados, newCount: novos.length, unseenCount: naoVistos };
    }),
    'POST /v1/app/alerts/seen': comFuncao('alertas.ver', ({ pessoa, corpo }) => {
      const quais = corpo.all === true ? listar(pessoa).novos.map(a => a.alertId) : corpo.alertIds;
      if (!Array.isArray(quais)) throw invalido('alertIds');
      for (const id of quais) {
        const chave = `${pessoa.login} ${id}`;
        if (!vistos.has(chave)) vistos.set(chave, instante());
      }
      return { unseenCount: listar(pessoa).naoVistos };
    }),
    'GET /v1/app/alerts/settings': comFuncao('alertas.ver', ({ pessoa }) => verAjustes(pessoa)),
    'POST /v1/app/alerts/settings': comFuncao('alertas.ver', salvar),
  };
  // An older store gets no alert routes, yet abrir and resolver still work on its list.
  return { rotas: loja.nova ? rotas : {}, abrir, resolver };
};
