/*
 * Drives the bell's controller as a person would, by taps and forms, and reads the result from the
 * markup it draws. The store is a fake whose requests hang until a test releases them by name, so
 * each test decides in which order answers and failures arrive. `montar` joins that store to a
 * test shell. Much of what is checked depends on that order: late answers, refusals after a change
 * was already shown, and sheets closed while a reading is under way.
 */
import { expect, test, vi } from 'vitest';
import { assentar, contextoDeTeste } from '../../casca/contexto-de-teste';
import { comoResultado, FalhaDaLoja } from '../../porta/resultado';
import { comMudanca } from './ajustes';
import type { AjustesDoSino, AlertaDoSino, PortaDoSino } from './contrato';
import { novoAlerta } from './demonstracao';
import { type ContextoDoSino, criarControleSino } from './sino';

/**
 * `mais` is spread last, so a test can replace any default. Without `seenAt` the alert counts as
 * unseen.
 */
const alerta = (alertId: string, mais: Partial<AlertaDoSino> = {}): AlertaDoSino =>
  novoAlerta('2026-03-07T13:00:00Z', {
    alertId,
    kind: 'A20',
    priority: 'ATTENTION',
    title: `Alerta ${alertId}`,
    body: '',
    ...mais,
  });

const item = (kind: string, mode: 'PUSH' | 'BELL' | 'OFF', threshold: string | null = null) => {
  return { kind, mode, teamMode: mode, editable: true, threshold };
};
/**
 * Both kinds start as PUSH, which is what a refused change must fall back to. A01 has a threshold,
 * for the test of limits.
 */
const AJUSTES: AjustesDoSino = {
  role: 'OWNER',
  canEditLimits: true,
  quiet: { start: '22:00', end: '07:00' },
  summaryAt: '08:00',
  items: [item('A01', 'PUSH', '20'), item('A02', 'PUSH')],
};

const SEM_REDE = new FalhaDaLoja('A loja não respondeu.', 0, 'STORE_OFFLINE');
const RECUSA = new FalhaDaLoja('Confira o que foi digitado.', 400, 'FIELD_INVALID');
/**
 * The reason matters here, not the sentence: ROUTE_NOT_ALLOWED makes the controller give up the
 * bell, while other failures leave it in place.
 */
const SEM_ROTA = new FalhaDaLoja('Isso ainda não está liberado para o celular.', 403, 'ROUTE_NOT_ALLOWED');

/** A store whose answers wait until the test lets them go; each says what held when it was asked. */
const criarLoja = () => {
  // `p` is in the past list alone, so a notice that names it is found only after both lists were
  // read.
  const dados = { novos: [alerta('a'), alerta('b')], passados: [alerta('p', { seenAt: '2026-03-07T12:00:00Z' })] };
  let ajustes = AJUSTES;
  const presos: { nome: string; soltar(): void; falhar(falha: unknown): void }[] = [];
  const vez = (nome: string) =>
    new Promise<void>((soltar, falhar) => {
      presos.push({ nome, soltar, falhar });
    });

  const porta: PortaDoSino = {
    lista: async aba => {
      // Copied before the wait, so the answer tells what held when it was asked. Without the copy,
      // `vistos`, which changes the alerts in place, would also change an answer still on its way.
      const items = structuredClone(aba === 'NEW' ? dados.novos : dados.passados);
      const { novos } = structuredClone(dados);
      await vez(aba);
      return { items, newCount: novos.length, unseenCount: novos.filter(a => !a.seenAt).length };
    },
    vistos: async quais => {
      // The marks are made after the wait: a refused request throws here and leaves the alerts
      // unseen.
      await vez('vistos');
      for (const a of dados.novos)
        if ('all' in quais || quais.alertIds.includes(a.alertId)) a.seenAt = '2026-03-07T14:00:00Z';
    },
    ajustes: async () => {
      await vez('ajustes');
      return ajustes;
    },
    salvar: mudanca =>
      comoResultado(
        vez(`salvar ${JSON.stringify(mudanca)}`).then(() => {
          ajustes = comMudanca(ajustes, mudanca);
          return ajustes;
        }),
      ),
    alertas: async () => {
      await vez('alertas');
      return { caixasComDiferenca: 0, negativos: 0, contasVencidas: '0', notasPendentes: 0, notasComProblema: 0 };
    },
  };
  return {
    porta,
    dados,
    presos: () => presos.map(p => p.nome),
    soltar: async (nome: string, falha?: FalhaDaLoja) => {
      // Lets waiting promises run first, as the request may be about to be made. The second call,
      // at the end, lets the controller take in the answer before the test looks.
      await assentar();
      const i = presos.findIndex(p => p.nome.startsWith(nome));
      // The check for a negative index is needed: `splice(-1, 1)` would release the last request
      // instead of reporting that none matched.
      const [preso] = i < 0 ? [] : presos.splice(i, 1);
      if (!preso) throw new Error(`ninguém pediu ${nome}`);
      if (falha) preso.falhar(falha);
      else preso.soltar();
      await assentar();
    },
  };
};

const montar = (estado: Parameters<typeof contextoDeTeste>[0] = {}) => {
  const loja = criarLoja();
  const ctx = contextoDeTeste(estado);
  // No alert leads anywhere until a test gives this mock a path.
  const caminho = vi.fn<ContextoDoSino['caminhoDoAlerta']>(() => null);
  const sangrias = [{ cashSessionId: 'c1', titulo: 'Caixa 1 — efetuar sangria', limite: '400', abre: true }];
  const sino = criarControleSino({
    ...ctx,
    porta: loja.porta,
    caminhoDoAlerta: caminho,
    sangrias: () => sangrias,
    aprovacao: () => null,
    loja: () => null,
    avisamOutras: () => false,
  });
  // Draws the present state anew at each call, with an open sheet of the bell before the settings
  // screen. It therefore does not show whether the controller asked for a redraw.
  const tela = () => {
    const { folha, sub } = ctx.casca;
    switch (folha?.t) {
      case 'sino':
      case 'sino-det':
      case 'alertas':
      case 'ma-limite':
      case 'ma-horario':
        return String(sino.folha(folha));
      default:
        return sub?.t === 'meus-alertas' ? String(sino.tela(sub).corpo) : '';
    }
  };
  // Splitting at the label gives one piece more than there are labels: two unseen rows make three
  // pieces, so 2.
  const naoVistos = () => tela().split('não visto').length - 1;
  return { ...loja, sino, caminho, sangrias, casca: ctx.casca, tela, naoVistos };
};

// ---- the lists ----

test('what was seen stays seen, whatever older answer arrives, and is unseen again when the store refuses it', async () => {
  const { sino, soltar, tela, naoVistos } = montar();
  sino.abrir();
  await soltar('NEW');
  expect([sino.numero(), naoVistos()]).toEqual([2, 2]);
  void sino.contarSino();
  sino.clique('sn-abrir', 'a');
  expect(tela()).toContain('>Visto<');
  sino.clique('sn-voltar');
  await soltar('vistos');
  // This count was asked for before the store took the mark.
  await soltar('NEW');
  // That answer still calls both alerts unseen, but `a` was marked after it was asked for, so one
  // is left and not two.
  expect([sino.numero(), naoVistos()]).toEqual([1, 1]);

  sino.clique('sn-vistos');
  expect([sino.numero(), naoVistos()]).toEqual([0, 0]);
  await soltar('vistos', SEM_REDE);
  // The refusal stays on the screen, though the sheet's own list and the next count arrive after it.
  void sino.contarSino();
  await soltar('NEW');
  await soltar('NEW');
  // The refusal gives back `b` alone. The mark on `a` was taken by the store earlier and must
  // survive it.
  expect([sino.numero(), naoVistos()]).toEqual([1, 1]);
  expect(tela()).toContain(SEM_REDE.motivo);
  sino.clique('sn-vistos');
  await soltar('vistos');
  await soltar('NEW');
  expect([sino.numero(), naoVistos()]).toEqual([0, 0]);
});

test('an alert that a notice names opens only for whoever still waits for it', async () => {
  const { sino, soltar, casca, presos } = montar();
  sino.abrirAviso('p');
  await soltar('NEW');
  await soltar('DONE');
  expect(casca.folha).toMatchObject({ t: 'sino-det', a: { alertId: 'p' } });

  sino.abrirAviso('a');
  casca.folha = { t: 'sair' };
  await soltar('NEW');
  expect(casca.folha).toEqual({ t: 'sair' });
  // With another sheet open the search ends after the first list, so DONE is not asked for.
  expect(presos()).toEqual([]);
});

test('an alert is gone once both lists came without it, and looked for on after a failed reading', async () => {
  const { sino, soltar, tela, casca } = montar();
  const sumiu = 'Este alerta já saiu da lista.';
  sino.abrirAviso('x');
  await soltar('NEW', SEM_REDE);
  expect(tela()).toContain(SEM_REDE.motivo);
  sino.clique('sn-atualizar');
  await soltar('NEW');
  // Missing from NEW proves nothing yet, since the alert may have moved to DONE.
  expect(tela()).not.toContain(sumiu);
  await soltar('DONE');
  expect(tela()).toContain(sumiu);

  // "resumo" names no alert, so NEW is read alone and nothing can be reported as gone.
  sino.abrirAviso('resumo');
  await soltar('NEW');
  expect(casca.folha?.t).toBe('sino');
  expect(tela()).not.toContain(sumiu);
});

test('the button leads where the shell says, as long as it says so', async () => {
  const { sino, soltar, tela, caminho, casca, dados } = montar();
  dados.novos = [alerta('a', { target: 'LABELS' })];
  sino.abrir();
  await soltar('NEW');
  sino.clique('sn-abrir', 'a');
  expect(tela()).not.toContain('Ver as etiquetas');
  const ir = vi.fn();
  caminho.mockReturnValue(ir);
  expect(tela()).toContain('Ver as etiquetas');
  caminho.mockReturnValue(null);
  // The button was drawn while there was a path, but the path is asked for again at the tap.
  // Without one the detail stays open.
  sino.clique('sn-ir', 'a');
  expect(casca.folha?.t).toBe('sino-det');
  caminho.mockReturnValue(ir);
  sino.clique('sn-ir', 'a');
  expect(ir).toHaveBeenCalledOnce();
  expect(casca.folha).toBeNull();
});

// ---- a store without the bell ----

test('a store that refuses the list has no bell', async () => {
  const { sino, soltar, tela, casca, presos, sangrias } = montar();
  sino.abrir();
  await soltar('NEW', SEM_ROTA);
  expect(casca.folha?.t).toBe('alertas');
  await soltar('alertas', SEM_REDE);
  // The withdrawals that light the bell's dot are listed below the error, and no line says that all is well.
  expect(tela()).toMatch(/A loja não respondeu\..*efetuar sangria/s);
  // Emptied in place, because the controller reads this very array.
  sangrias.length = 0;
  expect(tela()).toContain(SEM_REDE.motivo);
  expect(tela()).not.toContain('Nenhum alerta agora');
  sino.clique('al-atualizar');
  await soltar('alertas');
  expect(tela()).toContain('Nenhum alerta agora');

  await sino.contarSino();
  sino.abrirAjustes();
  // The count asked nothing, and opening the settings led to the plain alerts, whose request is
  // the single one waiting.
  expect([casca.folha?.t, presos(), sino.numero()]).toEqual(['alertas', ['alertas'], undefined]);
});

// ---- settings ----

const modo = (tela: string, kind: string) =>
  new RegExp(`ma-modo:${kind}:(\\w+)" aria-checked="true"`).exec(tela)?.[1] ?? null;

test('quick changes show at once, go out one after the other, and a reopened screen waits behind them', async () => {
  const { sino, soltar, tela, presos, casca } = montar();
  sino.abrirAjustes();
  await soltar('ajustes');
  sino.clique('ma-modo', 'A01:BELL');
  sino.clique('ma-modo', 'A02:OFF');
  sino.clique('ma-modo', 'A01:OFF');
  await assentar();
  expect(presos()).toHaveLength(1);
  await soltar('salvar {"scope":"ME","modes":[{"kind":"A01","mode":"BELL"}]}');
  // The store's answer has A01 as BELL and A02 still as PUSH. The two changes not yet answered are
  // laid over it, so both show OFF.
  expect([modo(tela(), 'A01'), modo(tela(), 'A02')]).toEqual(['OFF', 'OFF']);
  sino.abrirAjustes();
  expect(modo(tela(), 'A01')).toBe('OFF');
  expect(presos()).toHaveLength(1);

  await soltar('salvar', RECUSA);
  expect(modo(tela(), 'A02')).toBe('PUSH');
  expect(tela()).toContain(RECUSA.motivo);
  casca.sub = null;
  await soltar('salvar', RECUSA);
  // With the settings closed there is no screen to hold the error, so it becomes a notice that
  // names the alert.
  expect(casca.aviso?.texto).toBe(`Diferença no fechamento: ${RECUSA.motivo}`);
  await soltar('ajustes');
  expect(presos()).toEqual([]);
});

test('a change whose answer got lost is looked for before it counts as refused', async () => {
  const { sino, soltar, tela, porta } = montar();
  // Taken out before `porta.salvar` is replaced, or the replacement would call itself without end.
  // The store does make the change; just the answer claims that it may have failed.
  const { salvar } = porta;
  sino.abrirAjustes();
  await soltar('ajustes');
  porta.salvar = async m => {
    await salvar(m);
    return { ok: false, motivo: 'sem resposta', talvezFeita: true };
  };
  sino.clique('ma-modo', 'A01:OFF');
  await soltar('salvar');
  await soltar('ajustes');
  expect(modo(tela(), 'A01')).toBe('OFF');
  expect(tela()).not.toContain('sem resposta');
});

test('hours and limits are checked before they are sent', async () => {
  const { sino, soltar, tela, presos } = montar();
  const enviar = (form: string, campos: Record<string, string>) => sino.enviar(form, nome => campos[nome] ?? '');
  sino.abrirAjustes();
  await soltar('ajustes');
  sino.clique('ma-limite', 'A01');
  enviar('ma-limite', { valor: '0' });
  expect(tela()).toContain('Use um valor de 1 a 100000.');
  // Dot for thousands and comma for decimals: it must go out as "1000.5".
  enviar('ma-limite', { valor: '1.000,50' });
  await soltar('salvar {"scope":"ME","limits":[{"kind":"A01","value":"1000.5"}]}');

  sino.clique('ma-escopo', 'TEAM');
  sino.clique('ma-horario');
  // The first lacks its leading zero and the second lies past 23:59. The last check finds a single
  // request, so neither was sent.
  for (const de of ['7:00', '24:00']) enviar('ma-horario', { de, ate: '07:00', resumo: '08:00' });
  expect(tela()).toContain('Use horas no formato 22:00.');
  enviar('ma-horario', { de: '23:59', ate: '07:00', resumo: '08:00' });
  await assentar();
  expect(presos()).toEqual(['salvar {"scope":"TEAM","quiet":{"start":"23:59","end":"07:00"},"summaryAt":"08:00"}']);
});
