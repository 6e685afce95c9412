/*
 * Runs the selling feature as a person would, by typing, scanning, tapping and submitting, mostly
 * against a small in-memory store. One function makes the store and another opens a page on it;
 * opening a second page on the same store acts as a reload, because both share the stubbed
 * sessionStorage. Failures are arranged beforehand: a queue decides the fate of the next writes, a
 * switch silences the reading of quotes, and a gate holds a call back until the test releases it.
 * The tests then compare what the store holds with what the screens and notices say.
 */
import fc from 'fast-check';
import { beforeEach, expect, test, vi } from 'vitest';
import { criarLojaLocal } from '../../../loja-local/index';
import type { CameraDeLeitura } from '../../aparelho/contrato';
import { assentar, comFuncoes, contextoDeTeste } from '../../casca/contexto-de-teste';
import { armazemDeTeste } from '../../kit/armazem-de-teste';
import { deuCerto } from '../../kit/aviso';
import { espera } from '../../kit/espera-de-teste';
import { anotarPedidos, entrarNaLoja } from '../../porta/loja-de-teste';
import type { Orcamento } from '../../porta/orcamento';
import { FalhaDaLoja, falhaApp, type ResultadoDaPorta } from '../../porta/resultado';
import type { ItemParaVender, NovoOrcamento, PortaDoVender } from './contrato';
import { criarControleVender } from './vender';

// The test version is spread last, so its exports replace the real ones and the rest of the module
// stays. The imported espera is therefore the one that the code under test calls, and its calls
// can be checked.
vi.mock('../../kit/espera', async original => ({
  ...(await original<object>()),
  ...(await import('../../kit/espera-de-teste')),
}));

// The runtime of the tests may lack these.
vi.stubGlobal('navigator', {});
// Escaping becomes the identity here: String returns the selector text unchanged.
vi.stubGlobal('CSS', { escape: String });
vi.stubGlobal('sessionStorage', armazemDeTeste());
// Carts and sent marks kept by one test would otherwise be found by the first page of the next.
beforeEach(() => sessionStorage.clear());

const EAN = '7891000315507';
const CAFE: ItemParaVender = {
  productId: 'cafe',
  presentationId: 'cafe-un',
  description: 'Café',
  unit: 'UN',
  price: '16.90',
  fractional: false,
  onHand: '84',
  code: '000147',
  ean: EAN,
  codes: undefined,
};
/**
 * The same product in another presentation. Its code is the unit's code with a 1 in front, so
 * typing 1 and then scanning the unit leads to the box.
 */
const CAIXA = { ...CAFE, presentationId: 'cafe-cx', unit: 'CX', price: '159.00', ean: `1${EAN}` };

type Sorte = 'perder' | 'calar';
/**
 * The same failure is returned by some store methods and thrown by another, so both paths lead to
 * the same text.
 */
const SEM_RESPOSTA = new FalhaDaLoja('A loja não respondeu.', 0, 'STORE_OFFLINE');

/**
 * A store whose clock is `atrasoMs` behind the phone's. `sortes` are for its next writes: `perder` does the write and
 * loses the answer, `calar` does not even do it. `semIds`: its quotes do not name the presentations.
 */
const criarLoja = (atrasoMs = 0, semIds = false) => {
  // These are the live records. Answers are clones of them, so a test can change a record here
  // without changing what a page already holds.
  const orcamentos: Orcamento[] = [];
  const sortes: Sorte[] = [];
  let catalogo = [CAFE, CAIXA];
  let surda = false;

  // Each call takes one fate from the queue; an empty queue means success. The order matters:
  // 'calar' returns before the write is done, 'perder' only after it.
  const responder = <T>(fazer: () => T): ResultadoDaPorta<T> => {
    const sorte = sortes.shift();
    if (sorte === 'calar') return falhaApp(SEM_RESPOSTA);
    const data = fazer();
    return sorte ? falhaApp(SEM_RESPOSTA) : { ok: true, data: structuredClone(data) };
  };
  // Prices come from the catalogue at the moment of saving, not from the request, which is how a
  // saved total can differ from the one on screen.
  const guardar = ({ itens, cliente }: NovoOrcamento): Orcamento => {
    const items = itens.map((item, i) => {
      const { price = '0' } = catalogo.find(c => c.presentationId === item.presentationId) ?? {};
      const total = (Number(price) * Number(item.quantidade)).toFixed(2);
      const daLinha = { code: null, ean: null, unit: 'UN', unitPrice: price, lineTotal: total, description: '' };
      return {
        line: i + 1,
        ...daLinha,
        presentationId: semIds ? undefined : item.presentationId,
        quantity: `${item.quantidade}.000`,
      };
    });
    // The sum is rounded to two decimals again, so that adding numbers such as 16.9 and 159 leaves
    // no floating-point tail in the text.
    const total = items.reduce((soma, i) => soma + Number(i.lineTotal), 0).toFixed(2);
    const q: Orcamento = {
      quoteId: `q${orcamentos.length + 1}`,
      number: `OR-${orcamentos.length + 1}`,
      state: 'VALID',
      createdAt: new Date(Date.now() - atrasoMs).toISOString(),
      priceValidUntil: '2026-03-10',
      priceValidityDays: 3,
      validUntil: '2026-03-17',
      fiscalEstablishment: { fiscalEstablishmentId: 'f', displayName: 'Mercado', cnpj: '1' },
      customer: cliente && { name: cliente.nome.toUpperCase(), phone: cliente.telefone },
      seller: { displayName: 'Helena' },
      items,
      totals: { itemCount: items.length, quantityTotal: '1', total },
      observation: null,
      sale: null,
      cancellation: null,
      qrSvg: undefined,
      barcodeSvg: undefined,
    };
    orcamentos.push(q);
    return q;
  };
  // Gives the stored record itself, not a copy: cancelling changes it in place, and reading has to
  // clone it.
  const doId = (id: string) => orcamentos.find(q => q.quoteId === id);

  const porta: PortaDoVender = {
    buscarParaVender: vi.fn(async termo => ({
      itens: catalogo.filter(i => termo === i.ean || termo === 'café'),
      validade: null,
    })),
    salvarOrcamento: vi.fn(async novo => responder(() => guardar(novo))),
    // Being silent makes this method throw, while reading a single quote returns a failed result
    // instead. Callers have to cope with both.
    meusOrcamentos: async () => {
      if (surda) throw SEM_RESPOSTA;
      return structuredClone(orcamentos);
    },
    orcamento: async id => {
      const data = doId(id);
      return data && !surda ? { ok: true, data: structuredClone(data) } : falhaApp(SEM_RESPOSTA);
    },
    // The refusal comes before the queue is consulted, so a refused cancel uses up no fate. An
    // unknown id is a mistake in the test and throws.
    cancelarOrcamento: async (id, reason) => {
      const q = doId(id);
      if (!q) throw new Error();
      if (q.state !== 'VALID') return { ok: false, motivo: `Recusado: ${q.state}.` };
      return responder(() => Object.assign(q, { state: 'CANCELLED', cancellation: { reason } }));
    },
  };
  return {
    porta,
    orcamentos,
    sortes,
    // Quotes already saved keep their old prices; only later searches and saves see the new one.
    mudarPreco: (price: string) => {
      catalogo = [{ ...CAFE, price }, CAIXA];
    },
    // Silences only the reading of quotes. Searches still answer, and writes follow their own
    // queue, so a save can reach a store that cannot be asked about it afterwards.
    calar: (cala: boolean) => {
      surda = cala;
    },
  };
};

type Loja = ReturnType<typeof criarLoja>;

/** Holds `faz` back until `soltar` is called. */
const segurar = <A, R>(faz: (a: A) => Promise<R>) => {
  // The promise runs its callback at once, so the real release function is in place before
  // anything can call it.
  let soltar = () => {};
  const solta = new Promise<void>(r => {
    soltar = r;
  });
  return {
    // The wait comes before the call, so the store does the work late and does not merely answer
    // late. Calls made after the release pass straight through.
    faz: async (a: A) => {
      await solta;
      return faz(a);
    },
    // Letting pending work settle here means that a test can check the outcome right after the
    // release.
    soltar: async () => {
      soltar();
      await assentar();
    },
  };
};

/** The feature on a page that has just been loaded. */
const abrir = (loja: Pick<Loja, 'porta'>, ler: CameraDeLeitura['ler'] = async () => EAN) => {
  const base = contextoDeTeste({ aba: 'vender', pessoa: { ...comFuncoes({}), modulos: ['VENDEDOR'] } });
  const { casca } = base;
  const opcoes = { ...base.opcoes, camera: { ler } };
  // The callback reads c only when it runs. The control must not draw while it is being created,
  // since c has no value until then.
  const c = criarControleVender({ ...base, opcoes, porta: loja.porta, desenhar: () => c.montar() });
  // A form in which no element is ever found, enough for submitting without a DOM.
  const elemento = { querySelector: () => null } as unknown as HTMLFormElement;
  // A field that the test does not name reads as an empty string, as an untouched input would.
  const enviar = async (form: string, campos: Record<string, string> = {}) => {
    c.enviar(form, nome => campos[nome] ?? '', elemento);
    await assentar();
  };
  return {
    c,
    casca,
    digitar: (q: string) => c.digitar({ name: 'q', value: q } as HTMLInputElement, 'vender-busca'),
    buscar: (q: string) => enviar('vender-busca', { q }),
    // Scanning starts from the saved quote's screen only after moving on to a new quote, so tests
    // can save and scan in a loop.
    ler: async () => {
      if (casca.sub?.t === 'orc-salvo') c.clique('orc-novo');
      c.lerCodigo();
      await assentar();
    },
    // Submits from the review screen and opens it only if it is not already there, so a second
    // call acts as a retry on the same screen.
    salvar: async (nome = '') => {
      if (casca.sub?.t !== 'orc-conferir') c.clique('vender-ver');
      await enviar('vender-salvar', { nome });
    },
    tocar: async (acao: string, arg?: string) => {
      c.clique(acao, arg);
      await assentar();
    },
    // The reason has more than the three characters that the cancel form demands; a shorter one
    // would never reach the store.
    cancelar: () => enviar('orc-cancelar', { motivo: 'desistiu' }),
    // Renders the review screen directly, whatever screen is open, so the cart can be checked
    // without navigating.
    conferir: () => c.tela({ t: 'orc-conferir' }).corpo,
    salvo: () => {
      if (casca.sub?.t !== 'orc-salvo') throw new Error('nenhum orçamento aberto');
      return casca.sub.q;
    },
  };
};

// ---- finding and reading ----

test('a package number typed before a scan is no search; without that package nothing is sold', async () => {
  // Only the timeout functions are faked; dates and the other clocks stay real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  const loja = criarLoja();
  const { c, digitar, casca } = abrir(loja);
  const ler = async () => {
    c.lerCodigo();
    await vi.advanceTimersByTimeAsync(400);
  };
  digitar('1');
  await ler();
  expect(casca.aviso).toEqual(deuCerto('Café: 1 no orçamento.'));
  digitar('12');
  await ler();
  vi.useRealTimers();
  expect(casca.aviso?.texto).toContain(`Não achei a apresentação 12 deste produto (código 12${EAN})`);
  // Neither 1 nor 12 was ever searched alone: each was joined to the scanned code, giving one
  // search per scan.
  expect(vi.mocked(loja.porta.buscarParaVender).mock.calls.map(([q]) => q)).toEqual([`1${EAN}`, `12${EAN}`]);
  expect(c.corpo()).toContain('value="12"');
  // The box from the first scan is in the quote, which shows that the typed 1 chose the box and
  // not the unit.
  expect(c.tela({ t: 'orc-conferir' }).corpo).toContain('R$ 159,00/cx');
});

test('an older answer replaces neither a newer one nor an emptied search', async () => {
  const loja = criarLoja();
  const { c, buscar, digitar, casca } = abrir(loja);
  // Holds one resolver per search, in the order of the searches, so the test can answer them in
  // any order. It hides the imported espera inside this test.
  const espera: ((itens: ItemParaVender[]) => void)[] = [];
  loja.porta.buscarParaVender = () => new Promise(r => espera.push(itens => r({ itens, validade: null })));
  for (const termo of ['ca', 'caf']) await buscar(termo);
  expect(c.corpo()).toContain('Procurando…');
  // The second search is answered first; the answer to the first then arrives late and has to be
  // dropped.
  espera[1]?.([CAIXA]);
  espera[0]?.([CAFE]);
  await assentar();
  expect(c.corpo()).toContain('R$ 159,00/cx');
  expect(c.corpo()).not.toContain('R$ 16,90');
  await buscar('café');
  digitar('');
  espera[2]?.([CAFE]);
  await assentar();
  expect(c.corpo()).toContain('Busque pelo nome');

  await buscar('café');
  // Leaving the tab empties the search, and the answer that arrives afterwards must not bring it
  // back.
  casca.aba = 'mais';
  c.montar();
  espera[3]?.([CAFE]);
  await assentar();
  expect(c.corpo()).toContain('value=""');
});

test('while the store is silent, typing on leaves one connection waiting, not one for each search', async () => {
  const loja = anotarPedidos(criarLojaLocal());
  const { controle, pedidos } = loja;
  const porta = await (await entrarNaLoja(loja, 'vendedor')).familias.vender?.();
  if (!porta) throw new Error('the port has no quotes');
  await porta.buscarParaVender('*');
  controle.falhar({ tipo: 'prender', vezes: 'sempre' });
  const { buscar } = abrir({ porta });
  // Forgets the requests made by signing in and by the first search, so that the counts below
  // start from zero.
  pedidos.length = 0;
  for (const [i, termo] of ['ti', 'tin', 'tinta'].entries()) {
    await buscar(termo);
    await vi.waitFor(() => expect(pedidos).toHaveLength(i + 1));
  }
  // Each new search aborts the one before it, so after three only the last signal is still live.
  expect(pedidos.map(p => p.signal.aborted)).toEqual([true, true, false]);
});

// ---- saving ----

test.each<[string, Sorte, boolean]>([
  ['the store had it, by a clock nine minutes behind', 'perder', false],
  ['the store had it, and does not name its presentations', 'perder', true],
  ['it never arrived', 'calar', false],
])('a save without an answer, sent again, is one quote: %s', async (_, sorte, semIds) => {
  // Nine minutes are 540,000 ms: the stored quote looks older than the attempt that made it.
  // Recovery that trusted the phone's clock exactly would miss it and save a second one.
  const loja = criarLoja(9 * 60_000, semIds);
  const { ler, salvar, salvo, conferir } = abrir(loja);
  await ler();
  loja.sortes.push(sorte);
  loja.calar(true);
  await salvar('Ana');
  expect(conferir()).toContain('A loja não respondeu.');
  // The store cannot even say whether it has the first one: nothing is sent.
  await salvar('Ana');
  // The retry first has to learn whether the earlier save arrived. With reads silenced it cannot,
  // so the count stays at one.
  expect(loja.porta.salvarOrcamento).toHaveBeenCalledTimes(1);
  loja.calar(false);
  // Now the store can answer. After 'perder' the existing quote is found and opened; after 'calar'
  // there is none and it is sent again. Both end with a single OR-1.
  await salvar('Ana');
  expect(loja.orcamentos).toHaveLength(1);
  expect(salvo().number).toBe('OR-1');
});

test.each([
  ['the store refused', true, { ok: false, motivo: 'Não está à venda agora.' } as const],
  ['never left the phone', false, falhaApp(SEM_RESPOSTA)],
])('a quote that %s is sent again without a wait', async (_, onLine, recusa) => {
  const loja = criarLoja();
  const { ler, salvar, salvo } = abrir(loja);
  await ler();
  // Replaces one answer only: the store saves nothing this time, and the next call goes to the
  // real implementation again.
  vi.mocked(loja.porta.salvarOrcamento).mockResolvedValueOnce(recusa);
  // Drops calls made while scanning, so the last check counts only waits caused by the two saves.
  espera.mockClear();
  Object.assign(navigator, { onLine });
  await salvar();
  Object.assign(navigator, { onLine: true });
  await salvar();
  expect(salvo().number).toBe('OR-1');
  expect(espera).not.toHaveBeenCalled();
});

test('when a save gets lost, an earlier quote of the same products is not taken for it', async () => {
  const loja = criarLoja();
  const { ler, salvar, salvo } = abrir(loja);
  await ler();
  await salvar();
  await ler();
  // OR-1 already holds the same single coffee. The lost save leaves no record, so the retry must
  // create OR-2 instead of opening OR-1.
  loja.sortes.push('calar');
  await salvar();
  await salvar();
  expect(salvo().number).toBe('OR-2');
});

test('whatever gets lost, a changed quote is saved only after the person was told the number of the first', () =>
  fc.assert(
    fc.asyncProperty(
      fc.array(
        fc.record({
          sorte: fc.constantFrom<Sorte | null>('perder', 'calar', null),
          surda: fc.boolean(),
          nome: fc.constantFrom('Ana', 'Bruno', ''),
          maisUm: fc.boolean(),
          recarregar: fc.boolean(),
        }),
        { maxLength: 6 },
      ),
      async toques => {
        // The hook that clears storage runs once per test, not once per generated case, so each
        // case has to start clean by itself.
        sessionStorage.clear();
        const loja = criarLoja();
        let pagina = abrir(loja);
        await pagina.ler();
        const ditos: string[] = [];
        // Two calm rounds close each case: the first may only reveal the number of an earlier
        // quote, and the second can then save the changed one.
        const calmo = { sorte: null, surda: false, nome: 'Ana', maisUm: false, recarregar: false };
        for (const { sorte, surda, nome, maisUm, recarregar } of [...toques, calmo, calmo]) {
          if (maisUm) await pagina.tocar('vender-mais', 'cafe-un');
          // Replaces any fate left over from a round that sent nothing, so fates never pile up and
          // hit a later write.
          loja.sortes.splice(0, 1, ...(sorte ? [sorte] : []));
          loja.calar(surda);
          await pagina.salvar(nome);
          const salvo = pagina.casca.sub?.t === 'orc-salvo';
          // Collects the number the person sees in this round, from the saved quote or from the
          // message on the review screen; a round that shows none adds nothing.
          ditos.push(...(salvo ? [pagina.salvo().number] : (pagina.conferir().match(/OR-\d+/) ?? [])));
          // Every stored quote except the newest must have been told, in order. With OR-1 and OR-2
          // in the store, the numbers told must begin with OR-1.
          expect(loja.orcamentos.slice(0, -1).map(q => q.number)).toEqual(ditos.slice(0, loja.orcamentos.length - 1));
          if (salvo) break;
          // A new page on the same store and storage: what the old page held only in memory is
          // gone.
          if (recarregar) pagina = abrir(loja);
        }
        // The quote that ends open must be the newest in the store, so no further quote was made
        // behind the person's back.
        expect(pagina.salvo().number).toBe(`OR-${loja.orcamentos.length}`);
      },
    ),
    { numRuns: 300 },
  ));

test('after a reload the quote has its cart, not its customer, and is known to have been sent', async () => {
  const loja = criarLoja();
  const antes = abrir(loja);
  await antes.ler();
  await antes.ler();
  loja.sortes.push('perder');
  loja.calar(true);
  await antes.salvar('Ana');
  loja.calar(false);

  const depois = abrir(loja);
  // The customer's name must not be written to storage, although the cart is.
  expect(Object.values(sessionStorage).join()).not.toContain('Ana');
  // Two scans of the 16.90 coffee survive the reload: 2 × 16.90 = 33.80.
  expect(depois.conferir()).toContain('R$ 33,80');
  // This save carries no name, yet it must still recognise the quote stored for Ana, or a second
  // one would appear.
  await depois.salvar();
  expect(loja.orcamentos).toHaveLength(1);
  expect(depois.salvo().number).toBe('OR-1');
  // A third page finds an empty cart, so a successful save also clears what was kept for reloads.
  expect(abrir(loja).conferir()).toContain('O orçamento está vazio.');
});

test('while a quote is being saved it cannot change; a person who has left its screen is told the result', async () => {
  const loja = criarLoja();
  const { c, ler, buscar, salvar, tocar, casca } = abrir(loja);
  await buscar('café');
  await ler();
  const salvo = segurar(loja.porta.salvarOrcamento);
  // From here the save hangs until released, which leaves time to try changes in between.
  loja.porta.salvarOrcamento = salvo.faz;
  await salvar();
  casca.sub = null;
  await tocar('vender-mais', 'cafe-un');
  await tocar('vender-tirar', 'cafe-un');
  await ler();
  expect(casca.aviso?.texto).toContain('está sendo salvo');
  await salvo.soltar();
  // The tap, the removal and the scan all left the quote alone: one coffee, as when it was sent.
  expect(loja.orcamentos).toMatchObject([{ items: [{ quantity: '1.000' }] }]);
  // The result is told in a notice, and the saved quote does not take over the screen that the
  // person moved to.
  expect(casca.sub).toBeNull();
  expect(casca.aviso).toEqual(deuCerto('Orçamento OR-1 salvo: R$ 16,90.'));
  expect(c.tela({ t: 'orc-conferir' }).corpo).toContain('O orçamento está vazio.');
});

test('during a slow save nobody can type what would be lost, and a sheet that was opened stays open', async () => {
  const loja = criarLoja();
  const { ler, salvar, conferir, salvo, casca } = abrir(loja);
  await ler();
  const envio = segurar(loja.porta.salvarOrcamento);
  loja.porta.salvarOrcamento = envio.faz;
  await salvar();
  expect(conferir()).toMatch(/name="telefone"[^>]* readonly/);
  // Stands for any sheet opened while waiting; the saved quote must appear beneath it without
  // closing it.
  casca.folha = { t: 'sair' };
  await envio.soltar();
  expect([salvo().number, casca.folha]).toEqual(['OR-1', { t: 'sair' }]);
});

test('a search made while a quote is being saved stays, and the person is told what came too late for it', async () => {
  const loja = criarLoja();
  const { c, ler, buscar, salvar, casca } = abrir(loja);
  await ler();
  // Both gates wrap the original methods, so replacing the search below does not affect the scan
  // already held.
  const [lida, salvo] = [segurar(loja.porta.buscarParaVender), segurar(loja.porta.salvarOrcamento)];
  loja.porta.buscarParaVender = lida.faz;
  await ler();
  // Later searches answer at once with the box, whatever the term, so they can overtake the held
  // scan.
  loja.porta.buscarParaVender = async () => ({ itens: [CAIXA], validade: null });
  loja.porta.salvarOrcamento = salvo.faz;
  await salvar();
  casca.sub = null;
  await buscar('caixa');
  await salvo.soltar();
  expect(casca.aviso).toEqual(deuCerto('Orçamento OR-1 salvo: R$ 16,90.'));
  await buscar('caixa de café');
  expect(casca.aviso?.texto).toContain('OR-1 salvo');
  expect(c.corpo()).toContain('value="caixa de café"');
  // The scanned coffee arrives after the quote has been saved. It joins no quote, the person is
  // told so, and the newer search result stays on screen.
  await lida.soltar();
  expect(casca.aviso?.texto).toBe('Café não entrou: o orçamento já estava sendo salvo.');
  expect(c.corpo()).toContain('R$ 159,00/cx');
});

test('a line has the price that the store said last; if the saved total differs, the person is told both', async () => {
  const loja = criarLoja();
  const { ler, buscar, salvar, conferir, casca } = abrir(loja);
  await ler();
  // The price changes while a save is on its way, which then fails.
  const envio = segurar(loja.porta.salvarOrcamento);
  loja.porta.salvarOrcamento = envio.faz;
  // The fate is taken only when the held call is released, so it strikes this save and not an
  // earlier call.
  loja.sortes.push('calar');
  await salvar();
  loja.mudarPreco('17.90');
  // A search alone refreshes the price of a line already in the cart, even while its save is on
  // the way.
  await buscar('café');
  await envio.soltar();
  expect(conferir()).toContain('R$ 17,90');
  expect(abrir(loja).conferir()).toContain('R$ 17,90');
  // No search follows this change, so the cart still says 17.90 while the store saves at 18.90.
  loja.mudarPreco('18.90');
  await salvar();
  expect(casca.aviso?.texto).toBe('O total mudou: o orçamento foi salvo com R$ 18,90, e não R$ 17,90.');
});

// ---- afterwards ----

test('while the QR is still being read, the screen does not say that it is missing', async () => {
  const loja = criarLoja();
  const { c, ler, salvar, casca } = abrir(loja);
  const cartao = () => (casca.sub?.t === 'orc-salvo' ? c.tela(casca.sub).corpo : '');
  const lido = segurar(loja.porta.orcamento);
  loja.porta.orcamento = lido.faz;
  await ler();
  await salvar();
  expect(cartao()).toContain('Mostre este QR no caixa');
  // The store's quotes carry no QR, so once the reading ends the screen may say that it is
  // missing.
  await lido.soltar();
  await vi.waitFor(() => expect(cartao()).toContain('O QR não veio'));
});

test('if the phone never reports the end of a share, the next quote can be shared all the same', async () => {
  // A promise that never settles: the share stays open for ever, as far as the page can tell.
  const share = vi.fn(() => new Promise(() => {}));
  vi.stubGlobal('navigator', { canShare: () => true, share });
  const { ler, salvar, tocar } = abrir(criarLoja());
  for (const vezes of [1, 2]) {
    await ler();
    await salvar();
    // The tap is repeated until the share starts, because the document to be shared is prepared in
    // the background after the save.
    await vi.waitFor(async () => {
      await tocar('orc-compartilhar');
      expect(share).toHaveBeenCalledTimes(vezes);
    });
  }
  // Puts back the plain stub, so later tests do not see a phone that can share.
  vi.stubGlobal('navigator', {});
});

test('after a cancel without an answer the quote is read again, and the screen shows what it is now', async () => {
  const loja = criarLoja();
  const { ler, salvar, salvo, tocar, cancelar, casca } = abrir(loja);
  for (const sorte of ['perder', 'calar'] as const) {
    await ler();
    await salvar();
    await tocar('orc-cancelar');
    loja.sortes.push(sorte);
    await cancelar();
    // After 'perder' the new reading shows CANCELLED and the sheet closes. After 'calar' the quote
    // is still VALID, so the sheet stays open for another try.
    expect([salvo().state, casca.folha?.t]).toEqual(
      sorte === 'perder' ? ['CANCELLED', undefined] : ['VALID', 'orc-cancelar'],
    );
  }
  const [, segundo] = loja.orcamentos;
  // Changes the record behind the page's back. The cancel is then refused, the new reading shows a
  // state that cannot be cancelled, and the sheet closes with the refusal as the notice.
  if (segundo) segundo.state = 'CONVERTED';
  await cancelar();
  expect([salvo().state, casca.folha, casca.aviso?.texto]).toEqual(['CONVERTED', null, 'Recusado: CONVERTED.']);
});

test('when the person’s quotes cannot be read, they are told so, and not that there are none', async () => {
  const loja = criarLoja();
  const { c, tocar, casca, ler, salvar } = abrir(loja);
  const tela = () => (casca.sub?.t === 'orc-meus' ? c.tela(casca.sub).corpo : '');
  loja.calar(true);
  await tocar('vender-meus');
  expect(tela()).toContain('Tentar de novo');
  expect(tela()).not.toContain('Nenhum');
  loja.calar(false);
  await tocar('vender-meus');
  // A successful reading with no quotes is the only case here that may say there are none.
  expect(tela()).toContain('Nenhum orçamento válido agora.');

  // Back from a quote: its line may say "Válido" while a register has sold it.
  casca.sub = null;
  await ler();
  await salvar();
  await tocar('vender-meus');
  // Opening the quote from the list keeps that list with it, so going back starts from the lines
  // already read.
  await tocar('orc-abrir', 'q1');
  loja.calar(true);
  await tocar('vender-meus');
  // The failure must be announced ahead of the old line: OR-1 is still listed, but the person is
  // warned that it may be out of date.
  expect(tela()).toMatch(/role="alert"[\s\S]+OR-1/);
});
