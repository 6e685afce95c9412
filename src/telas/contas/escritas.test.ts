/*
 * Checks that what `criarEscritas` sends is done once by the store, even when requests, answers or
 * whole pages get lost. The demo store takes the writes, and `insistir` puts a road full of
 * mishaps between it and the page; other people's writes go straight to the store. The property
 * tests compare the store's bills with the number of writes done, and the later tests play out
 * single cases step by step. `relogio.passaram` is the clock they share, and `localStorage` is
 * what a new page inherits from the one before.
 */
import fc from 'fast-check';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { contextoDeTeste } from '../../casca/contexto-de-teste';
import { criarDadosDaDemo } from '../../demonstracao/dados';
import { armazemDeTeste } from '../../kit/armazem-de-teste';
import { centavos } from '../../kit/dinheiro';
import { relogio } from '../../kit/espera-de-teste';
import { FalhaDaLoja, type ResultadoDaPorta } from '../../porta/resultado';
import type { BaixaDeConta, NovaContaAPagar, PortaDasContas, TituloAPagar } from './contrato';
import { criarContasPagarDemo } from './demonstracao';
import { criarEscritas, OUTRA_LANCADA, TALVEZ_PAGA } from './escritas';
import type { CamposDaNova } from './estado';
import { type BaixaNaHora, entradaNovaConta, folhaNovaContaInicial } from './regras';

// Vitest hoists this above the imports, so the demo store waits with the test's `espera` too.
vi.mock('../../kit/espera', () => import('../../kit/espera-de-teste'));

beforeEach(() => {
  vi.stubGlobal('localStorage', armazemDeTeste());
});
afterEach(() => vi.unstubAllGlobals());

const HOJE = '2026-10-28';
const agora = () => new Date(Date.parse(`${HOJE}T16:00:00Z`) + relogio.passaram);
/** After a `line cut` the store goes on with the write, and is done this much later. */
const TARDE_MS = 8000;
const SORTES = ['request lost', 'answer lost', 'line cut', 'page gone', 'fine', 'somebody else'] as const;
type Escritas = ReturnType<typeof criarEscritas>;
type Dito = ResultadoDaPorta<{ confirmada: boolean } | null>;

/**
 * A person repeats a write until the app says that it is done. `sortes` says what happens to each request on the way;
 * `outraPessoa` writes to the same store. `vistas` are the open bills as the page shows them: read at first, and after
 * each refusal. After `page gone` a new page goes on. Answers what the person was told in the end (`confirmada`), and
 * how often the store has done a write from here (`daqui`).
 */
const insistir = async (
  sortes: (typeof SORTES)[number][],
  escrever: (e: Escritas, vistas: readonly TituloAPagar[]) => Promise<Dito>,
  outraPessoa: (loja: PortaDasContas) => Promise<unknown> = async () => {},
) => {
  // fast-check repeats the body hundreds of times within one test, but `beforeEach` runs only once
  // for it, so each run clears up after the last.
  localStorage.clear();
  relogio.passaram = 0;
  const loja: PortaDasContas = criarContasPagarDemo(criarDadosDaDemo(agora));
  const daqui = { lancar: 0, pagar: 0 };
  const contar =
    <A extends unknown[], T>(qual: keyof typeof daqui, faz: (...args: A) => Promise<ResultadoDaPorta<T>>) =>
    async (...args: A) => {
      const r = await faz(...args);
      // Counted where the store does the write, so one whose answer gets lost or that arrives late
      // counts too.
      if (r.ok) daqui[qual]++;
      return r;
    };
  let tarde: { em: number; faz: () => Promise<unknown> }[] = [];
  const chegarTarde = async () => {
    const prontas = tarde.filter(t => t.em <= relogio.passaram);
    // Taken off the list before they run, so that a request coming in meanwhile does not start
    // them again.
    tarde = tarde.filter(t => !prontas.includes(t));
    for (const { faz } of prontas) await faz();
  };
  const abrirPagina = () =>
    new Promise<Dito | null>(fim => {
      let sumiu = false;
      const naEstrada =
        <A extends unknown[], T>(faz: (...args: A) => Promise<T>) =>
        async (...args: A): Promise<T> => {
          await chegarTarde();
          // What others write uses up no request of the page: it is done just before the next one.
          for (; !sumiu && sortes[0] === 'somebody else'; sortes.shift()) await outraPessoa(loja);
          // A page that is gone sends nothing more. Once the list is used up, `shift` gives
          // undefined, which works like 'fine', so the person gets through in the end.
          const sorte = sumiu ? 'request lost' : sortes.shift();
          if (sorte === 'line cut') tarde.push({ em: relogio.passaram + TARDE_MS, faz: () => faz(...args) });
          // With 'answer lost' and 'page gone' the store does the write all the same; only the
          // page never hears of it.
          const resposta = sorte === 'request lost' || sorte === 'line cut' ? null : await faz(...args);
          sumiu ||= sorte === 'page gone';
          if (sumiu) {
            fim(null);
            // Never settles, so the old page's code does not go on beside the new page.
            return new Promise(() => {});
          }
          if (!resposta || sorte === 'answer lost') throw new FalhaDaLoja('', 0, 'STORE_OFFLINE');
          return resposta;
        };
      const porta: PortaDasContas = {
        ...loja,
        lista: naEstrada(loja.lista),
        lancar: naEstrada(contar('lancar', loja.lancar)),
        pagar: naEstrada(contar('pagar', loja.pagar)),
      };
      const escritas = criarEscritas({ ...contextoDeTeste(), agora, porta });
      const tentar = async (vistas: readonly TituloAPagar[]): Promise<void> => {
        const r = await escrever(escritas, vistas);
        // While the outcome is unknown, the repeat starts from the same bills as before. These
        // reads go straight to the store and use up no fate.
        return r.ok ? fim(r) : tentar(r.talvezFeita ? vistas : await abertas(loja));
      };
      void abertas(loja).then(tentar);
    });
  let dito = await abrirPagina();
  // null means that the page went. The next one has the same store and `localStorage`, but a fresh
  // `criarEscritas` that remembers nothing in memory.
  while (!dito) dito = await abrirPagina();
  // Lets writes still on their way arrive before anything is counted, or a late double would go
  // unnoticed.
  relogio.passaram += TARDE_MS;
  await chegarTarde();
  return { loja, daqui, confirmada: dito.ok && dito.data?.confirmada };
};

const abertas = async (loja: PortaDasContas) => (await loja.lista({ today: HOJE, status: 'OPEN_ALL' })).items;
const pagas = async (loja: PortaDasContas) =>
  (await loja.lista({ today: HOJE, status: 'SETTLED', paidFrom: HOJE, paidTo: HOJE })).items;
const lida = (campos: Partial<CamposDaNova>, paga: boolean) => {
  const r = entradaNovaConta({ ...folhaNovaContaInicial(HOJE).r, ...campos }, paga, HOJE);
  if (!r.ok) throw new Error(r.falta);
  return r;
};
/** Posts a bill from the one form of a page. To read that the store has the one sent before is an answer too. */
const lancarNa = async (e: Escritas, ...conta: [NovaContaAPagar, BaixaNaHora | null]): Promise<Dito> => {
  // `e` also serves as the form: there is one per page, so a new page counts as another form.
  const r = await e.lancar(...conta, e);
  return !r.ok && r.codigo === OUTRA_LANCADA ? { ok: true, data: { confirmada: false } } : r;
};
const sortes = () => fc.array(fc.constantFrom(...SORTES), { maxLength: 14 });

test.each([
  ['in instalments', '3', false],
  ['that is paid already', '1', true],
])('whatever gets lost and whoever posts the same, a bill %s is posted once', (_, parcelas, paga) =>
  fc.assert(
    fc.asyncProperty(sortes(), async s => {
      const { input, baixa } = lida({ nome: 'Gás', descricao: 'Outubro', valor: '100', parcelas }, paga);
      let deOutros = 0;
      const { loja, daqui, confirmada } = await insistir(
        s,
        e => lancarNa(e, input, baixa),
        outra => {
          deOutros++;
          return outra.lancar(input);
        },
      );
      const doGas = [...(await abertas(loja)), ...(await pagas(loja))].filter(t => t.counterparty.name === 'Gás');
      // `daqui` counts postings, not bills: one from here and one from somebody else, in 3
      // instalments each, make 6.
      expect(doGas).toHaveLength((deOutros + daqui.lancar) * Number(parcelas));
      // If nobody else posted the same bill, this one was posted in any case.
      expect(deOutros && !confirmada ? [0, 1] : [1]).toContain(daqui.lancar);
    }),
    { numRuns: 300 },
  ),
);

test('whatever gets lost, a bill that was corrected goes out only once the person knows what became of the one before', () => {
  const formas = [
    { parcelas: '12' },
    { parcelas: '10' },
    { valor: '24000,01' },
    { descricao: 'Galpão' },
    { centro: 'adm' },
  ];
  return fc.assert(
    fc.asyncProperty(
      sortes().map(s => s.filter(sorte => sorte !== 'somebody else')),
      fc.array(fc.constantFrom(...formas), { maxLength: 5 }),
      async (s, correcoes) => {
        let ditas = 0;
        const { loja, daqui } = await insistir(s, async e => {
          // Each try takes the next correction, even while the form sent before is still
          // unanswered. When none is left, the plain form goes out.
          const forma = { nome: 'Aluguel', descricao: 'Loja', valor: '24000', parcelas: '12', ...correcoes.shift() };
          const r = await e.lancar(lida(forma, false).input, null, e);
          if (r.ok || r.codigo === OUTRA_LANCADA) ditas++;
          expect(Object.values(localStorage).join()).not.toContain('Aluguel');
          // The person goes on until the last correction is posted.
          return r.ok && correcoes.length ? { ok: false, motivo: '' } : r;
        });
        // Each posting that the store did is reported exactly once, either as done or as
        // `OUTRA_LANCADA`.
        expect(ditas).toBe(daqui.lancar);
        const doAluguel = (await abertas(loja)).filter(t => t.counterparty.name === 'Aluguel' && t.group.number === 1);
        expect(doAluguel).toHaveLength(ditas);
      },
    ),
    { numRuns: 300 },
  );
});

/**
 * Less than the whole balance, so the store would accept it a second time; a full payment sent
 * twice would be refused as closed.
 */
const PARTE: BaixaDeConta = {
  date: HOJE,
  principal: '100.00',
  interest: '0',
  discount: '0',
  methodId: null,
  note: null,
};

test('whatever gets lost and whoever pays the same, a part is paid once', () =>
  fc.assert(
    fc.asyncProperty(sortes(), async s => {
      let deOutros = 0;
      const { loja, daqui, confirmada } = await insistir(
        s,
        async (e, [agua]) => {
          // Others may have left less than this part needs: after three parts of 312.40 only 12.40
          // is owed. The person then stops, with nothing confirmed.
          if (!agua || centavos(agua.balance) < 100_00) return { ok: true, data: null };
          const r = await e.pagar(agua, PARTE);
          return !r.ok && r.codigo === TALVEZ_PAGA ? { ok: true, data: null } : r;
        },
        async outra => {
          const r = await outra.pagar('demo-tit-1', PARTE, '');
          if (r.ok) deOutros++;
        },
      );
      // Parts of 100.00 never use up 312.40, so the bill stays open and first in the list. One
      // part from here and one from others leave 112.40.
      expect(centavos((await abertas(loja))[0]?.balance ?? '')).toBe(312_40 - (deOutros + daqui.pagar) * 100_00);
      expect(deOutros && !confirmada ? [0, 1] : [1]).toContain(daqui.pagar);
    }),
    { numRuns: 300 },
  ));

type Por = (faz: () => Promise<unknown>) => Promise<unknown>;

test.each<[string, (e: Escritas, agua: TituloAPagar) => Promise<Dito>, (l: PortaDasContas, por: Por) => object]>([
  [
    'posted',
    e => lancarNa(e, lida({ nome: 'Gás', descricao: 'Outubro', valor: '100' }, false).input, null),
    (loja, por) => ({ lancar: (conta: NovaContaAPagar) => por(() => loja.lancar(conta)) }),
  ],
  [
    'paid',
    (e, agua) => e.pagar(agua, PARTE),
    (loja, por) => ({ pagar: (id: string, baixa: BaixaDeConta) => por(() => loja.pagar(id, baixa, '')) }),
  ],
])('nothing more is %s while the store may be working on what a closed app sent', async (_, escrever, comPorta) => {
  const loja: PortaDasContas = criarContasPagarDemo(criarDadosDaDemo(agora));
  const [agua = expect.fail()] = await abertas(loja);
  const abrirApp = (por: Por, lista = loja.lista) =>
    criarEscritas({
      ...contextoDeTeste(),
      agora,
      porta: { ...loja, lista, ...comPorta(loja, por) },
    });
  let chegar: (() => Promise<unknown>) | null = null;
  const semResposta: Por = async faz => {
    chegar = faz;
    throw new FalhaDaLoja('', 0, 'STORE_OFFLINE');
  };
  expect(await escrever(abrirApp(semResposta), agua)).toMatchObject({ ok: false, talvezFeita: true });

  let leituras = 0;
  const enviar = vi.fn<Por>(faz => faz());
  const reaberto = abrirApp(enviar, async consulta => {
    // The held-back write arrives just before the fifth read, so the reopened app has to go on
    // searching. A payment reads once per search, and a posting twice, for open and for paid
    // bills, so this is its third search.
    if (++leituras === 5) await chegar?.();
    return loja.lista(consulta);
  });
  expect(await escrever(reaberto, agua)).toMatchObject({ ok: true, data: { confirmada: false } });
  expect(enviar).not.toHaveBeenCalled();
});

test('a second bill just like the first is posted too, although its request gets lost', async () => {
  const { input, baixa } = lida({ nome: 'Gás', descricao: 'Botijão', valor: '90' }, true);
  let lancadas = 0;
  // The requests that get through cover the first bill and the search before the second, so the
  // loss hits the second posting. Finding the first bill must not pass for an answer to it.
  const { loja } = await insistir([...Array<'fine'>(7).fill('fine'), 'request lost'], async e => {
    // A new object each time stands for a newly opened form.
    const r = await e.lancar(input, baixa, {});
    if (r.ok) lancadas++;
    return lancadas < 2 ? { ok: false, motivo: '' } : r;
  });
  expect((await pagas(loja)).filter(t => t.counterparty.name === 'Gás')).toHaveLength(2);
});

test('a second bill just like one that was answered only after “Sair” is posted too, once the person knows of the first', async () => {
  const loja: PortaDasContas = criarContasPagarDemo(criarDadosDaDemo(agora));
  const { input } = lida({ nome: 'Frete', descricao: 'Entrega', valor: '45,50' }, false);
  const abrirPagina = (estado = {}) => criarEscritas({ ...contextoDeTeste(estado), agora, porta: loja });
  // In this state the page no longer shows the answer, so the posting stays remembered on the
  // device although the store has done it.
  await abrirPagina({ fase: 'carregando' }).lancar(input, null, {});
  const [pagina, folha] = [abrirPagina(), {}];
  // The refusal also forgets the remembered posting, so the same form goes through at the next
  // try.
  expect(await pagina.lancar(input, null, folha)).toMatchObject({ codigo: OUTRA_LANCADA });
  expect(await pagina.lancar(input, null, folha)).toMatchObject({ ok: true });
  expect((await abertas(loja)).filter(t => t.counterparty.name === 'Frete')).toHaveLength(2);
});

test('a bill just like one that somebody posted before is posted too, although its request gets lost', async () => {
  // The two that get through are the reads of open and paid bills before posting; the posting
  // itself is lost. The ids noted from those reads keep the older bill from being taken for this
  // one.
  const { loja } = await insistir(['fine', 'fine', 'request lost'], (e, vistas) => {
    const [agua = expect.fail()] = vistas;
    const { counterparty, description: descricao, dueDate: vencimento, amount: valor } = agua;
    const { input } = lida({ nome: counterparty.name, descricao, vencimento, valor }, false);
    return e.lancar(input, null, e);
  });
  expect((await abertas(loja)).map(t => t.amount).filter(valor => valor === '312.40')).toHaveLength(2);
});
