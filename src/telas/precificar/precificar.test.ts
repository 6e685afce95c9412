/*
 * The tests act as a person using the pricing controller: they open an invoice by its key, decide
 * prices, and save them, then check the state, the notice and the calls made to the store. `abrir`
 * builds one such page over a faked store, and a second `abrir` in the same test stands for a new
 * page that finds the first one's decisions through `sessionStorage`. Where the order of answers
 * matters, `pendente` holds an answer back until the test releases it. `assentar` lets the
 * controller finish its pending work before anything is checked. The table test with a local store
 * instead waits on the state itself.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { CHAVES } from '../../../loja-local/dados/notas';
import { criarLojaLocal } from '../../../loja-local/index';
import { assentar, contextoDeTeste, pendente, tocarEm } from '../../casca/contexto-de-teste';
import { armazemDeTeste } from '../../kit/armazem-de-teste';
import { deuCerto, naoDeu, recado } from '../../kit/aviso';
import { reais } from '../../kit/visoes';
import { entrarNaLoja } from '../../porta/loja-de-teste';
import type { ResultadoDaPorta } from '../../porta/resultado';
import type { NotaParaPrecificar, PortaDoPrecificar, PrecosSalvos } from './contrato';
import { itemDeTeste, notaDeTeste } from './nota-de-teste';
import { criarControlePrecificar } from './precificar';

const CHAVE_A = '13260898765432000198550010000458120000458127';
const CHAVE_B = '13270198765432000198550010000208601000208602';
/**
 * Three lines of which the second has no product, so that linking can be tested between two linked
 * neighbours. The key is set because `abrirChave` compares it with the key that was read.
 */
const NOTA_A = {
  ...notaDeTeste([itemDeTeste(1, 'cafe'), itemDeTeste(2, null), itemDeTeste(3, 'cabo')], 'a'),
  documentKey: CHAVE_A,
};
const NOTA_B = { ...notaDeTeste([itemDeTeste(1, 'tinta'), itemDeTeste(2, 'massa')], 'b'), documentKey: CHAVE_B };

/**
 * Tests resolve with this value rather than reject, so the controller takes it as a refusal and
 * shows its `motivo`, while the decisions must survive for another try.
 */
const SEM_RESPOSTA = { ok: false, motivo: 'A loja não respondeu.', talvezFeita: true } as const;

beforeEach(() => {
  // A fresh storage for each test: decisions left by an earlier one would otherwise be read when
  // the next controller is created.
  vi.stubGlobal('sessionStorage', armazemDeTeste());
});
afterEach(() => vi.unstubAllGlobals());

const abrir = ({ needsApproval = false, real }: { needsApproval?: boolean; real?: PortaDoPrecificar } = {}) => {
  const ctx = contextoDeTeste({ sub: { t: 'precificar' } });
  // `Object.assign` changes the shell in place. The controller holds that same object, so what a
  // test later sets on `casca`, such as a sheet, reaches it.
  Object.assign(ctx.casca, { pessoa: { ...ctx.casca.pessoa, precificar: { canPrice: true, needsApproval } } });
  const salvos = (note: NotaParaPrecificar): PrecosSalvos => ({
    note,
    changed: 1,
    kept: 0,
    raised: 1,
    lowered: 0,
    effectiveFrom: null,
    labelsQueued: 1,
    review: { by: 'Helena' },
  });
  // `vincular` has no default answer, so a test that links a product must supply one first. The
  // others answer at once unless a test overrides a call.
  const porta = {
    porChave: vi.fn<PortaDoPrecificar['porChave']>(async chave => {
      // A key other than `CHAVE_A` opens `NOTA_B`, whatever it is.
      return { outcome: 'FOUND', message: '', note: chave === CHAVE_A ? NOTA_A : NOTA_B };
    }),
    nota: vi.fn<PortaDoPrecificar['nota']>(async id => (id === 'a' ? NOTA_A : NOTA_B)),
    vincular: vi.fn<PortaDoPrecificar['vincular']>(),
    salvarPrecos: vi.fn<PortaDoPrecificar['salvarPrecos']>(async () => ({ ok: true, data: salvos(NOTA_A) })),
    pedirAprovacao: vi.fn(async (): Promise<ResultadoDaPorta<{ approvalId: string | null }>> => {
      // The id counts the requests, the present one included: the first approval is `ap-1`, the
      // second `ap-2`. Tests can thus tell a reused approval from a new one.
      return { ok: true, data: { approvalId: `ap-${porta.pedirAprovacao.mock.calls.length}` } };
    }),
  };
  const controle = criarControlePrecificar({
    ...ctx,
    porta: real ?? porta,
    buscarProdutos: async () => [],
    etiquetasMudaram() {},
  });
  const enviar = async (form: string, campos: Record<string, string> = {}) => {
    // Fields are typed before the form is sent, as a person would do, because the item's form
    // keeps its text in the draft while it is typed.
    for (const [name, value] of Object.entries(campos)) controle.digitar({ name, value } as HTMLInputElement, form);
    // A field that was not given reads as an empty text. The form element has no input to find,
    // which the search form tolerates by its optional `blur`.
    controle.enviar(form, nome => campos[nome] ?? '', { querySelector: () => null } as unknown as HTMLFormElement);
    await assentar();
  };
  const tocar = tocarEm(controle);
  return { controle, estado: controle.estado, casca: ctx.casca, porta, enviar, tocar };
};

test('only the latest key opens an invoice, however late the others answer', async () => {
  const { estado, porta, enviar } = abrir();
  const lenta = pendente<Awaited<ReturnType<PortaDoPrecificar['porChave']>>>();
  // Only the first search is held back. The second falls through to the default and opens
  // `NOTA_B`, so the answer for A arrives last.
  porta.porChave.mockReturnValueOnce(lenta.resposta);
  await enviar('pn-chave', { chave: CHAVE_A });
  await enviar('pn-chave', { chave: CHAVE_B });
  lenta.responder({ outcome: 'FOUND', message: '', note: NOTA_A });
  await assentar();
  expect([estado.nota, estado.chave.fase]).toEqual([NOTA_B, 'livre']);
});

test('a late answer to linking a product changes only that item, and nothing of another invoice', async () => {
  const { estado, casca, porta, enviar, tocar } = abrir();
  const links = [pendente<ResultadoDaPorta<NotaParaPrecificar>>(), pendente<ResultadoDaPorta<NotaParaPrecificar>>()];
  for (const { resposta } of links) porta.vincular.mockReturnValueOnce(resposta);
  const caro = notaDeTeste([itemDeTeste(1, 'outro'), itemDeTeste(2, 'sabao'), itemDeTeste(3, 'outro')], 'a');

  await enviar('pn-chave', { chave: CHAVE_A });
  await tocar('pn-item', '2');
  await tocar('pn-ligar', 'sabao');
  await tocar('pn-pular');
  // 'nove' is no price, so the form stays on the third line with that text, and the late answer
  // must leave both alone.
  await enviar('pn-item', { venda: 'nove' });
  links[0]?.responder({ ok: true, data: caro });
  await assentar();
  expect(estado.nota?.items.map(i => i.product?.productId)).toEqual(['cafe', 'sabao', 'cabo']);
  expect([estado.idx, estado.rascunho.venda]).toEqual([2, 'nove']);
  expect(casca.aviso).toEqual(deuCerto('Produto ligado: o vínculo vale para as próximas notas deste fornecedor.'));

  await tocar('pn-nova');
  await enviar('pn-chave', { chave: CHAVE_A });
  await tocar('pn-item', '2');
  await tocar('pn-ligar', 'sabao');
  await tocar('pn-nova');
  await enviar('pn-chave', { chave: CHAVE_B });
  links[1]?.responder({ ok: true, data: caro });
  await assentar();
  expect(estado.nota).toEqual(NOTA_B);
});

test('an item that somebody else has linked keeps that product; one linked by a try without an answer is linked again', async () => {
  const { estado, porta, enviar, tocar } = abrir();
  await enviar('pn-chave', { chave: CHAVE_A });
  await tocar('pn-item', '2');
  const ligada = { ...NOTA_A, items: NOTA_A.items.with(1, itemDeTeste(2, 'sabao')) };
  porta.nota.mockResolvedValue(ligada);
  porta.vincular.mockResolvedValue({ ok: true, data: ligada });
  await tocar('pn-ligar', 'cera');
  expect(porta.vincular).not.toHaveBeenCalled();
  expect([estado.nota?.items[1]?.product?.productId, estado.erro]).toEqual([
    'sabao',
    'Este item já foi ligado ao produto sabao.',
  ]);

  await tocar('pn-nova');
  porta.nota.mockResolvedValueOnce(NOTA_A);
  await enviar('pn-chave', { chave: CHAVE_A });
  await tocar('pn-item', '2');
  await tocar('pn-ligar', 'sabao');
  // The count covers the whole test: the tap on 'cera' sent nothing, so this one call is the tap
  // on 'sabao'.
  expect([porta.vincular.mock.calls.length, estado.erro]).toEqual([1, null]);
});

test('a new page finds the decisions again, until the person asks for another key', async () => {
  const antes = abrir();
  await antes.enviar('pn-chave', { chave: CHAVE_A });
  await antes.tocar('pn-revisar');
  await antes.enviar('pn-item', { venda: '8,50' });
  await antes.tocar('pn-terminar');
  await antes.tocar('pn-valer', 'AGENDADO');
  // The lost answer keeps the decisions in storage. After a successful save nothing of the invoice
  // would be left to find.
  antes.porta.salvarPrecos.mockResolvedValueOnce(SEM_RESPOSTA);
  await antes.enviar('pn-fim', { agendado: '2090-01-01T07:00' });

  const depois = abrir();
  // The first reading fails, and the stored draft must outlive that, since the second `abrir`
  // below still needs it.
  depois.porta.nota.mockRejectedValueOnce(new Error('Sem rede.'));
  depois.controle.abrir();
  await assentar();
  expect(depois.estado.chave.erro).toBe('Sem rede.');
  depois.controle.abrir();
  await assentar();
  expect([...depois.estado.decisoes]).toMatchObject([[1, { price: '8.50', presentations: {} }]]);
  expect(depois.estado).toMatchObject({ valer: 'AGENDADO', agendado: '2090-01-01T07:00' });

  await depois.tocar('pn-nova');
  const nova = abrir();
  nova.controle.abrir();
  // Checked without `assentar`: a reading that `abrir` had begun would still be on its way and
  // would show here.
  expect(nova.estado.chave.fase).toBe('livre');
});

test('the manager is asked once for the same prices, also after a lost answer, and anew for others', async () => {
  const { estado, porta, enviar, tocar } = abrir({ needsApproval: true });
  await enviar('pn-chave', { chave: CHAVE_A });
  await tocar('pn-revisar');
  await enviar('pn-item', { venda: '8,50' });
  await tocar('pn-terminar');
  // Two saves lose their answer, and the third gets the default success. The first two repeat the
  // same prices, and before the third the price changes to 8,60.
  porta.salvarPrecos.mockResolvedValueOnce(SEM_RESPOSTA).mockResolvedValueOnce(SEM_RESPOSTA);
  await enviar('pn-fim');
  expect([estado.erro, estado.enviando]).toEqual([SEM_RESPOSTA.motivo, false]);
  await enviar('pn-fim');
  expect(porta.pedirAprovacao).toHaveBeenCalledTimes(1);

  await tocar('pn-item', '1');
  await enviar('pn-item', { venda: '8,60' });
  await tocar('pn-terminar');
  await enviar('pn-fim');
  expect(porta.salvarPrecos.mock.calls.map(([, lote]) => lote.approvalId)).toEqual(['ap-1', 'ap-1', 'ap-2']);
  // Once the prices are saved, the draft is empty and its entry leaves the storage.
  expect([estado.tela, Object.keys(sessionStorage)]).toEqual(['resultado', []]);
});

// With 16.10 the store is back at the price that the decision remembers as today's, so comparing
// prices finds no change. `conferir` tells it because the line has a newer review that set a
// price. With 20.00 the price alone gives it away.
test.each([
  ['the same page', 'another price', '20.00'],
  ['the same page', 'the old price', '16.10'],
  ['a new page', 'the old price', '16.10'],
])(
  'on %s, %s that somebody has set after a lost answer is told before anything is saved again',
  async (onde, _, outro) => {
    const local = criarLojaLocal();
    const entrar = async () => (await (await entrarNaLoja(local, 'dona')).familias.precificar?.()) ?? expect.fail();
    const real = await entrar();
    const id = 'centro-nf-000020860';
    const preco = async () => (await real.nota(id)).items[1]?.product?.currentPrice;
    let pagina = abrir({ real });
    // Works from the item or from the last step, and gives the error text, or null when the save
    // went through.
    const salvar = async () => {
      if (pagina.estado.tela !== 'fim') await pagina.tocar('pn-terminar');
      await pagina.enviar('pn-fim');
      await vi.waitUntil(() => pagina.estado.resultado ?? pagina.estado.erro);
      return pagina.estado.erro;
    };
    await pagina.enviar('pn-chave', { chave: CHAVES.sessenta });
    await vi.waitUntil(() => pagina.estado.nota);
    await pagina.tocar('pn-item', '2');
    await pagina.enviar('pn-item', { venda: '9' });
    // 9 is so far below 16.10 that the form asks for confirmation before it decides.
    await pagina.tocar('pn-confirmar-queda');
    // The store carries out the save but its answer gets lost, as the price read back below
    // proves.
    local.controle.falhar({ tipo: 'perder', caminho: `/v1/app/pricing/notes/${id}/prices` });
    expect(await salvar()).toContain('A loja não respondeu');
    expect(await preco()).toBe('9.00');

    const items = [{ itemNumber: 2, productId: 'centro-p-000575', price: outro }];
    // A second login plays the other person, who sets a price on the same item after the lost
    // save.
    await (await entrar()).salvarPrecos(id, { items, effectiveFrom: null, approvalId: null }, '');
    if (onde === 'a new page') {
      pagina = abrir({ real });
      pagina.controle.abrir();
      await vi.waitUntil(() => pagina.estado.nota);
      expect(pagina.casca.aviso?.texto).toContain(`hoje ${reais(outro)}`);
    } else expect(await salvar()).toContain(`hoje ${reais(outro)}`);
    // The second tap of a double one saves nothing: the person has not read yet what changed.
    await pagina.enviar('pn-fim');
    expect(pagina.estado.enviando).toBe(false);
    // After a real pause the same tap counts as a deliberate one, and the decided 9.00 replaces
    // the other person's price.
    await new Promise(r => setTimeout(r, 500));
    expect([await salvar(), await preco()]).toEqual([null, '9.00']);
  },
);

test('nothing is saved once the person has stopped waiting for the manager, and a refusal is shown', async () => {
  const { estado, porta, enviar, tocar } = abrir({ needsApproval: true });
  await enviar('pn-chave', { chave: CHAVE_A });
  await tocar('pn-revisar');
  await tocar('pn-manter');
  await tocar('pn-terminar');
  const gerente = pendente<ResultadoDaPorta<{ approvalId: string | null }>>();
  porta.pedirAprovacao.mockReturnValueOnce(gerente.resposta);
  await enviar('pn-fim');
  expect(estado.folha).toMatchObject({ t: 'aprovacao', estado: 'PEDINDO' });
  // Closing the sheet ends the wait, but the request to the manager is still open and will be
  // answered later.
  await tocar('pn-fechar-folha');
  porta.pedirAprovacao.mockResolvedValueOnce({ ok: true, data: { approvalId: null } });
  await enviar('pn-fim');
  // The approval of the abandoned request comes after the refusal of the second. It must neither
  // replace the refusal on the sheet nor start a save.
  gerente.responder({ ok: true, data: { approvalId: 'tarde' } });
  await assentar();
  expect(estado.folha).toEqual({ t: 'aprovacao', estado: 'RECUSADO', erro: null });
  expect(porta.salvarPrecos).not.toHaveBeenCalled();
});

test('nothing is decided behind a sheet or while the prices are on their way', async () => {
  const { estado, casca, porta, enviar, tocar } = abrir();
  await enviar('pn-chave', { chave: CHAVE_A });
  await tocar('pn-revisar');
  // This sheet belongs to the shell, not to the feature's own `estado.folha`, and must hold back
  // the form just the same.
  casca.folha = { t: 'sair' };
  await enviar('pn-item', { venda: '8,50' });
  expect(estado.decisoes.size).toBe(0);
  casca.folha = null;
  await enviar('pn-item', { venda: '3,99' });
  // The 3,99 has opened the sheet that confirms a fall. A price sent behind it is ignored, and the
  // tap below decides the one that the sheet holds: 3.99.
  await enviar('pn-item', { venda: '8,50' });
  expect(estado.decisoes.size).toBe(0);
  await tocar('pn-confirmar-queda');
  expect(estado.decisoes.get(1)?.price).toBe('3.99');

  await tocar('pn-terminar');
  const loja = pendente<ResultadoDaPorta<PrecosSalvos>>();
  porta.salvarPrecos.mockReturnValueOnce(loja.resposta);
  await enviar('pn-fim');
  // `enviando` is true until the store answers, so `parado` swallows these taps. After the lost
  // answer the same way back works again.
  for (const acao of ['pn-voltar-nota', 'pn-nova', 'pn-manter']) await tocar(acao);
  expect([estado.tela, estado.decisoes.get(1)?.price]).toEqual(['fim', '3.99']);
  loja.responder(SEM_RESPOSTA);
  await assentar();
  await tocar('pn-voltar-nota');
  expect(estado.tela).toBe('nota');
});

test('no decision is lost by reading a key: that of the open invoice, of another one, or of none', async () => {
  const { controle, estado, casca, porta, tocar } = abrir();
  const ler = async (chave: string) => {
    controle.abrirChave(chave);
    await assentar();
    return [estado.nota?.documentKey, estado.tela, estado.decisoes.size];
  };
  await ler(CHAVE_A);
  await tocar('pn-revisar');
  await tocar('pn-manter');
  expect(await ler(CHAVE_A)).toEqual([CHAVE_A, 'item', 1]);
  // A key that finds nothing leaves the open invoice, its step and its decision as they were.
  porta.porChave.mockResolvedValueOnce({ outcome: 'NOT_FOUND', message: 'Não tem.', note: null });
  expect(await ler(CHAVE_B)).toEqual([CHAVE_A, 'item', 1]);
  expect(casca.aviso).toEqual(naoDeu('Não tem.'));
  expect(await ler(CHAVE_B)).toEqual([CHAVE_B, 'nota', 0]);
  // This discards the open invoice B, not the decision on A, which stays in the draft for the new
  // page.
  await tocar('pn-nova');

  // The same holds on a new page.
  const depois = abrir();
  depois.controle.abrirChave(CHAVE_A);
  await assentar();
  expect(depois.estado.decisoes.size).toBe(1);
});

test('if somebody else changes a price while a new one is being typed, the text stays and the person is told', async () => {
  const { controle, estado, casca, porta, enviar, tocar } = abrir();
  await enviar('pn-chave', { chave: CHAVE_A });
  await tocar('pn-item', '1');
  // Typed but not sent: there is a text in the draft and no decision yet.
  controle.digitar({ name: 'venda', value: '8,5' } as HTMLInputElement, 'pn-item');
  const product = { productId: 'cafe', description: 'cafe', currentPrice: '12.00' };
  porta.nota.mockResolvedValue({ ...NOTA_A, items: NOTA_A.items.with(0, itemDeTeste(1, null, { product })) });
  controle.abrir();
  await assentar();
  expect([estado.rascunho.venda, casca.aviso]).toEqual(['8,5', recado('Mudou na loja: cafe: hoje R$ 12,00.')]);
});

test('a look at the list of purchases loses no decision, and no other invoice opens while prices are being saved', async () => {
  const { controle, estado, casca, porta, enviar, tocar } = abrir();
  const volta = { t: 'compras' } as const;
  controle.abrirNota(NOTA_A, volta);
  await tocar('pn-revisar');
  await tocar('pn-manter');
  casca.sub = volta;
  // A copy, because the list of purchases may hand over another object: the open invoice is
  // recognised by its `documentId`, not by identity.
  controle.abrirNota(structuredClone(NOTA_A), volta);
  expect([estado.tela, estado.decisoes.size, casca.sub]).toEqual(['item', 1, { t: 'precificar', volta }]);

  await tocar('pn-terminar');
  // This promise never settles, so the save stays on its way until the test ends.
  porta.salvarPrecos.mockReturnValueOnce(new Promise(() => {}));
  await enviar('pn-fim');
  casca.sub = volta;
  controle.abrirNota(NOTA_B, volta);
  expect([estado.nota, casca.sub, casca.aviso?.tipo]).toEqual([NOTA_A, volta, 'recado']);
});

test('an hour that has passed or was taken out is refused, and the proposed hour is always tomorrow', async () => {
  // Only `Date` is faked, so timers and promises run on as usual. Months count from 0: 9 is
  // October.
  vi.useFakeTimers({ now: new Date(2026, 9, 26, 12), toFake: ['Date'] });
  const { estado, porta, enviar, tocar } = abrir();
  // The controller was created on the 26th. Two days later the proposal must be the 29th at 7h,
  // not the hour worked out at the start.
  vi.setSystemTime(new Date(2026, 9, 28, 12));
  await enviar('pn-chave', { chave: CHAVE_A });
  await tocar('pn-revisar');
  await tocar('pn-manter');
  await tocar('pn-terminar');
  await tocar('pn-valer', 'AGENDADO');
  expect(estado.agendado).toBe('2026-10-29T07:00');
  // An hour equal to the present minute counts as passed: 12:00 is refused at 12:00, while 12:01
  // below is accepted.
  for (const agendado of ['2026-10-28T12:00', '']) {
    await enviar('pn-fim', { agendado });
    expect(estado.erro).toBe('Marque um dia e hora à frente (ex.: amanhã 7h).');
    // Cleared so that the second round cannot pass on the error left by the first.
    estado.erro = null;
  }
  await enviar('pn-fim', { agendado: '2026-10-28T12:01' });
  // The field holds local time without a zone, and the store gets the same moment in UTC.
  expect(porta.salvarPrecos.mock.calls[0]?.[1].effectiveFrom).toBe(new Date(2026, 9, 28, 12, 1).toISOString());
  vi.useRealTimers();
});
