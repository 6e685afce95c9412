import fc from 'fast-check';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { centavos } from '../../kit/dinheiro';
import type { Objeto } from '../../kit/objeto';
import { FalhaDaLoja } from '../../porta/resultado';
import type { DiaDeCobranca, FichaDeCobranca, ReciboDeCobranca } from './contrato';
import type { RecebimentoGuardado } from './guardados';
import {
  criarArmazem,
  criarLojaDeTeste,
  type Espaco,
  type LojaDeTeste,
  portaDeTeste,
  receberDe,
  recusa,
} from './loja-de-teste';

beforeEach(() => {
  vi.stubGlobal('navigator', { onLine: true });
});
afterEach(() => {
  vi.unstubAllGlobals();
});

const DESTINOS = ['chega', 'pedido-perdido', 'resposta-perdida', 'cai', 'limite', 'fora-do-horario', 'saiu'] as const;
type Destino = (typeof DESTINOS)[number];

const FALHA: Readonly<Record<Exclude<Destino, 'chega' | 'resposta-perdida'>, FalhaDaLoja>> = {
  'pedido-perdido': new FalhaDaLoja('sem rede', 0, 'STORE_OFFLINE'),
  cai: new FalhaDaLoja('caiu', 503),
  limite: recusa('RATE_LIMITED', 429),
  'fora-do-horario': new FalhaDaLoja('hora', 403, 'FORBIDDEN', { access: 'OUT_OF_HOURS' }),
  saiu: recusa('SESSION_EXPIRED', 401),
};

const passo = fc.record({
  faz: fc.constantFrom(
    'receber',
    'receber',
    'receber',
    'receber-nas-duas',
    'dia',
    'ficha',
    'contas',
    'abrir-dia',
    'recarregar',
    'trocar',
    'parear',
    'tres-minutos',
    'meia-noite',
    'encher',
    'balcao',
  ),
  forma: fc.constantFrom('CASH', 'PIX'),
  espaco: fc.constantFrom<Espaco>('livre', 'copias', 'nenhum'),
  janela: fc.constantFrom(0, 1),
  cliente: fc.constantFrom('ana', 'bia', 'caio'),
  quantas: fc.constantFrom(1, 2),
  /** Requests, answers and time limits that arrive before the next step, in whatever order. */
  chegam: fc.nat(8),
});
type Passo = typeof passo extends fc.Arbitrary<infer P> ? P : never;

/** Lets all promises go on that do not wait for the scheduler. */
const assentar = async () => {
  for (let i = 0; i < 40; i++) await null;
};

const simular = async (s: fc.Scheduler, loja: LojaDeTeste, passos: readonly Passo[], destinos: Destino[]) => {
  const queixas: string[] = [];
  let agora = Date.parse('2026-03-09T14:00:00Z');
  let quem = 'otavio';
  let login = 1;
  /** The link by which the phone reaches the store. */
  let vinculo = 'a';
  let espaco: Espaco = 'livre';
  /** Whether the storage was ever full: what the store took then is known to one window alone. */
  let lotou = false;
  let pareou = false;
  const armazem = criarArmazem(() => espaco);
  vi.stubGlobal('localStorage', armazem);

  const guardados = (link = ''): RecebimentoGuardado[] =>
    Object.keys(armazem)
      .filter(c => c.includes('-fila-') && c.endsWith(link))
      .map(c => JSON.parse(armazem[c] ?? ''));
  const esperam = () => {
    const todos = guardados().filter(g => g.lugar.em === 'fila' || g.lugar.em === 'porta');
    // A receipt made while another window was paired anew may lie under both links for a while.
    return [...new Map(todos.map(g => [g.operationId, g])).values()];
  };
  /** What the collector was told of each payment, and which operation it became: by the instant of the tap. */
  const ditos = new Map<string, 'recebido' | 'recusado' | 'nada'>();
  const toques = new Map<unknown, string>();
  const provisorios = new Map<string, string>();
  /** The locks around what two windows must not do at once. */
  const trancas = new Map<string, Promise<unknown>>();
  const trancar = (nome: string, ate: Promise<unknown>) => {
    trancas.set(nome, ate);
    void ate.finally(() => trancas.get(nome) === ate && trancas.delete(nome));
  };

  const abrirJanela = () => {
    let fechar = () => {};
    const fechada = new Promise<void>(r => {
      fechar = r;
    });
    const daqui = vinculo;
    const janela = { viva: true, dia: null as DiaDeCobranca | null, fichas: new Map<string, FichaDeCobranca>() };
    /** Waits until the scheduler lets this go on. On a page that is gone it never does. */
    const chegar = (oque: string) =>
      new Promise<void>(pronto => void s.schedule(Promise.resolve(), oque).then(() => janela.viva && pronto()));

    const pedir = async (de: string, rota: string, corpo: Objeto = {}) => {
      const destino = destinos.shift() ?? 'chega';
      // What has left the phone arrives, also when its page is gone by then.
      await s.schedule(Promise.resolve(), `→ ${rota}`);
      if (destino !== 'chega' && destino !== 'resposta-perdida') {
        await chegar(`← ${destino}`);
        throw FALHA[destino];
      }
      const g = guardados().find(e => e.operationId === corpo.operationId);
      if (g) {
        toques.set(g.operationId, g.recibo.at);
        if (g.recibo.collector.userId !== de) queixas.push('sent as somebody else');
        if (corpo.capturedAt && corpo.capturedAt !== g.recibo.at) queixas.push('not the moment of the tap');
      }
      const fecha = /days\/(.+)\/close/.exec(rota)?.[1];
      let resposta: unknown;
      let falha: unknown = null;
      try {
        resposta = loja.atender(de, rota, corpo);
        if (fecha && esperam().some(e => e.recibo.dayId === fecha))
          queixas.push('accounts closed over a waiting receipt');
      } catch (recusada) {
        falha = recusada;
      }
      await chegar(`← ${rota}`);
      if (destino === 'resposta-perdida') throw FALHA['pedido-perdido'];
      if (falha) throw falha;
      return resposta;
    };

    const porta = portaDeTeste({
      agora: () => new Date(agora),
      entrar: () => {
        // A page does not go on under another link.
        if (vinculo !== daqui) throw FALHA.saiu;
        const [de, meu] = [quem, login];
        const pelaSua = (rota: string, corpo?: Objeto) => {
          if (login !== meu) throw FALHA.saiu;
          return pedir(de, rota, corpo);
        };
        return { login: `${meu}`, pedir: pelaSua, namespace: daqui };
      },
      espera: () => chegar('15 s'),
      sozinho: (nome, fazer) => {
        const minha = Promise.resolve(trancas.get(nome)).then(() =>
          janela.viva ? fazer() : new Promise<never>(() => {}),
        );
        trancar(nome, Promise.race([minha, fechada]));
        return minha;
      },
      seNinguem: async (nome, fazer) => {
        if (!trancas.has(nome)) fazer();
      },
    });
    /** The collector shows this receipt to the customer. */
    const mostrar = ({ at, receiptId, number, pending }: ReciboDeCobranca) => {
      ditos.set(at, 'recebido');
      toques.set(receiptId.replace('prov-', ''), at);
      if (pending) anotarNumero(number, receiptId);
      void porta.ciente(receiptId).catch(() => {});
    };
    const verNovidades = async () => {
      const meu = login;
      const novas = await porta.novidades().catch(() => []);
      if (login === meu) for (const r of novas) if (r.refusal === undefined) mostrar(r);
    };
    const acabar = () => {
      janela.viva = false;
      fechar();
    };

    const verDia = async () => {
      const [de, meu] = [quem, login];
      const dia = await porta.dia().catch(() => null);
      if (!dia || login !== meu) return;
      janela.dia = dia;
      for (const r of dia.receipts) if (r.pending) anotarNumero(r.number, r.receiptId);
      const deve = loja.dinheiroDe(de) + naoLancados(de) - semResposta(de);
      if (!lotou && centavos(dia.cashInHands) < deve * 100) queixas.push(`holds ${deve}, shows ${dia.cashInHands}`);
    };
    const verFicha = async (cliente: string) => {
      const meu = login;
      const r = await porta.ficha(cliente);
      if (r.ok && login === meu) janela.fichas.set(cliente, r.data);
    };
    const receber = async (cliente: string, quantas: number, method: 'CASH' | 'PIX') => {
      const ficha = janela.fichas.get(cliente);
      if (!janela.dia || !ficha?.receivables.purchases[0]) return;
      const meu = login;
      const at = new Date(++agora).toISOString();
      const reference = method === 'PIX' ? at : null;
      const n = { ...receberDe(janela.dia, cliente, ficha, quantas), method, reference };
      ditos.set(at, 'nada');
      const r = await porta.receber(n);
      if (!r.ok && !r.talvezFeita) ditos.set(at, 'recusado');
      if (!r.ok || login !== meu) return;
      // By the receipt's own moment: a Pix that was tried before has that of its first try.
      mostrar(r.data);
    };
    const contas = async () => {
      const dayId = janela.dia?.open[0]?.dayId;
      const r = dayId ? await porta.prestarContas(dayId, '0', null) : null;
      if (r?.ok) janela.dia = r.data.dia;
    };
    return { janela, porta, acabar, verDia, verFicha, verNovidades, receber, contas };
  };

  const anotarNumero = (numero: string, recibo: string) => {
    const qual = `${vinculo} ${numero}`;
    if ((provisorios.get(qual) ?? recibo) !== recibo) queixas.push(`${numero} twice`);
    provisorios.set(qual, recibo);
  };
  const naoLancados = (de: string) =>
    // What a page is still receiving under the other link is taken over at the next reading.
    guardados(`:${vinculo}`)
      .filter(g => g.lugar.em === 'fila' && g.recibo.collector.userId === de)
      .filter(g => !loja.recibos.some(r => r.operationId === g.operationId))
      .reduce((soma, g) => soma + centavos(g.recibo.total) / 100, 0);

  /** Cash that only the store could confirm: its collector has not been told to take it. */
  const semResposta = (de: string) =>
    loja.recibos
      .filter(r => r.de === de && r.forma === 'CASH')
      .filter(r => guardados().some(g => g.operationId === r.operationId && g.lugar.em === 'duvida'))
      .reduce((soma, r) => soma + r.total, 0);

  const preparar = (j: ReturnType<typeof abrirJanela>) => {
    void j.verNovidades();
    void j.verDia();
    for (const c of ['ana', 'bia', 'caio']) void j.verFicha(c);
  };
  const daVez = destinos.splice(0);
  const janelas = [abrirJanela(), abrirJanela()];
  for (const j of janelas) {
    void j.porta.abrirDia(['fe']);
    await s.waitIdle();
    preparar(j);
    await s.waitIdle();
  }
  destinos.push(...daVez);

  for (const { faz, janela: n, cliente, quantas, forma, espaco: cabe, chegam } of passos) {
    const j = janelas[n];
    if (!j) continue;
    agora += 1000;
    if (faz === 'receber') void j.receber(cliente, quantas, forma);
    if (faz === 'receber-nas-duas') for (const cada of janelas) void cada.receber(cliente, quantas, forma);
    if (faz === 'dia') void j.verDia();
    if (faz === 'ficha') void j.verFicha(cliente);
    if (faz === 'contas') void j.contas();
    if (faz === 'abrir-dia') void j.porta.abrirDia(['fe']).then(j.verDia);
    if (faz === 'tres-minutos' || faz === 'meia-noite') {
      // No request is on its way for so long: let them all end first.
      await s.waitIdle();
      agora += faz === 'meia-noite' ? 86_400_000 : 180_000;
    }
    if (faz === 'encher') espaco = cabe;
    lotou ||= espaco === 'nenhum';
    if (faz === 'balcao') loja.pagarNoBalcao(cliente);
    if (faz === 'trocar' || faz === 'parear') {
      pareou ||= faz === 'parear';
      if (faz === 'parear') vinculo = vinculo === 'a' ? 'b' : 'a';
      else quem = quem === 'otavio' ? 'iracema' : 'otavio';
      login++;
      // No screen outlives its login.
      for (const { janela } of janelas) {
        janela.dia = null;
        janela.fichas.clear();
      }
      if (faz === 'trocar') preparar(j);
    }
    if (faz === 'recarregar' || faz === 'parear') {
      j.acabar();
      const nova = abrirJanela();
      janelas[n] = nova;
      preparar(nova);
    }
    for (let i = 0; i < chegam; i++) {
      await assentar();
      if (s.count()) await s.waitNext(1);
    }
    await assentar();
    const titulos = [
      ...loja.recibos,
      ...esperam().filter(e => !loja.recibos.some(r => r.operationId === e.operationId)),
    ].flatMap(r => ('titulos' in r ? r.titulos : r.recibo.lines.map(l => l.titleId)));
    if (!lotou && new Set(titulos).size < titulos.length) queixas.push('an instalment on two receipts');
    const pix = guardados()
      .filter(({ lugar, recibo }) => lugar.em === 'duvida' && recibo.tenders[0]?.method === 'PIX')
      .map(({ recibo }) => JSON.stringify([recibo.collector.userId, recibo.lines.map(l => l.titleId)]));
    if (!lotou && !pareou && new Set(pix).size < pix.length) queixas.push('the same Pix twice');
  }

  // Everything answers again, there is room, and each collector comes in once more, by each link.
  destinos.length = 0;
  espaco = 'livre';
  await s.waitIdle();
  for (const j of janelas) j.acabar();
  for (const de of ['otavio', 'iracema']) {
    quem = de;
    const novas: string[] = [];
    for (const link of ['a', 'b']) {
      vinculo = link;
      login++;
      const j = abrirJanela();
      void j.verDia();
      await s.waitIdle();
      if (esperam().some(e => e.recibo.collector.userId === de)) queixas.push('something still waits');
      void j.verDia();
      await s.waitIdle();
      if (centavos(j.janela.dia?.cashInHands ?? '') !== loja.dinheiroDe(de) * 100) queixas.push('cash is not exact');
      void j.porta.novidades().then(todas => novas.push(...todas.map(r => r.at)));
      await s.waitIdle();
    }
    for (const r of loja.recibos) {
      const at = toques.get(r.operationId);
      const dito = ditos.get(at ?? '') === 'recebido';
      if (!at || r.de !== de || novas.includes(at) !== dito) continue;
      // What was being received while another window was paired anew may be shown once more.
      if (dito && !pareou) queixas.push('told twice');
      // A phone without room for the receipt, on which the app was closed before the answer came, cannot know of it.
      if (!dito && !(lotou && pareou)) queixas.push('booked, and nobody told');
    }
  }
  const lugares = (at: string) =>
    loja.recibos.filter(r => toques.get(r.operationId) === at).length +
    guardados().filter(g => g.recibo.at === at && g.lugar.em === 'recusa').length;
  for (const [at, dito] of ditos) {
    const n = lugares(at);
    if (dito === 'recebido' ? n !== 1 : dito === 'recusado' ? n !== 0 : n > 1) queixas.push(`${dito}: in ${n} places`);
  }
  return queixas;
};

test('whatever becomes of phone and network, each receipt is in one place and no cash is forgotten', async () => {
  await fc.assert(
    fc.asyncProperty(
      fc.scheduler(),
      fc.boolean(),
      fc.array(passo, { maxLength: 12 }),
      fc.array(fc.constantFrom<Destino>(...DESTINOS, 'chega', 'chega', 'chega'), { maxLength: 30 }),
      async (s, sabeDaHora, passos, destinos) => {
        expect(await simular(s, criarLojaDeTeste(sabeDaHora), passos, [...destinos])).toEqual([]);
      },
    ),
    { numRuns: 400 },
  );
}, 60_000);
