/*
 * Drives the collection controller as the shell would, through clicks, submitted forms, typed text
 * and redraws, against a port made of mocks. Most checks read the drawn screen, the sheet or the
 * status notice, and some count the calls that reach the port. Answers can be held back and
 * released later, which lets the tests set the order in which slow readings and payments come in.
 * The clock is a variable as well, so closing hours and the change of day need no real waiting.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { assentar, contextoDeTeste, pendente, preencher } from '../../casca/contexto-de-teste';
import { deuCerto, naoDeu } from '../../kit/aviso';
import { mudou } from '../../kit/em-dia';
import type { ResultadoDaPorta } from '../../porta/resultado';
import { criarControleCobranca } from './cobranca';
import type {
  DiaDeCobranca,
  FichaDeCobranca,
  ItemDaCarteira,
  MesDeCobranca,
  PortaDaCobranca,
  ReciboDeCobranca,
} from './contrato';
import { reciboDaqui } from './recibo';

// Creating a controller registers listeners on the global object and on the document at once, so
// both must exist before any test builds one.
beforeEach(() => {
  vi.stubGlobal('addEventListener', () => {});
  vi.stubGlobal('document', { hidden: false, addEventListener: () => {} });
  vi.stubGlobal('navigator', { onLine: true });
});
afterEach(() => {
  vi.unstubAllGlobals();
});

/**
 * The name doubles as customer id, so "cb-cliente:Ana|fe" finds this item. Its situation matches
 * the filter the controller starts with, so the card is visible without another tap.
 */
const item = (name: string): ItemDaCarteira => ({
  customerId: name,
  fiscalEstablishmentId: 'fe',
  name,
  district: null,
  address: { street: null, number: null, geo: null },
  situation: 'A_VISITAR',
  returnOn: null,
  open: '200.00',
  overdue: '100.00',
  overdueDaysMax: 5,
  nextDueDate: null,
  blocked: false,
});
/**
 * With the fees of a late instalment the amount to pay is 100.00 + 2.00 + 0.50 = 102.50, the
 * figure that many tests below expect.
 */
const parcela = (titleId: string, daysLate: number) =>
  ({
    titleId,
    number: 1,
    count: 2,
    dueDate: '2026-03-05',
    open: '100.00',
    fine: '2.00',
    interest: '0.50',
    daysLate,
  }) as const;
/**
 * One instalment is 5 days late and the other is not late at all, so only the first is chosen when
 * the record opens.
 */
const ficha = (name: string): FichaDeCobranca => ({
  name,
  address: { street: null, number: null, district: null, reference: null, geo: null },
  limit: null,
  receivables: {
    open: '200.00',
    overdue: '100.00',
    purchases: [{ reference: 'VD 1', installments: [parcela(`${name}-1`, 5), parcela(`${name}-2`, 0)] }],
  },
});
/**
 * Has an open day for the legal entity "fe" on the date of the test clock. Without it the sheet
 * would refuse to receive anything.
 */
const DIA: DiaDeCobranca = {
  open: [
    {
      dayId: 'd',
      fiscalEstablishmentId: 'fe',
      date: '2026-03-10',
      totals: { total: '0.00', cash: '0.00', pix: '0.00', receipts: 0 },
    },
  ],
  pendingClose: null,
  cashInHands: '0.00',
  cashLimit: null,
  cashAllowed: true,
  visits: [],
  commissionPercent: null,
  receipts: [],
  pendingSync: 0,
  refused: 0,
  semResposta: [],
  deOutros: [],
};

/** A Tuesday morning in Manaus. */
const MANHA = '2026-03-10T10:00-04:00';

/**
 * Makes new mocks on each call, so counts and replaced answers do not leak between tests. The
 * writing calls have no answer here: a test that triggers one must supply it first.
 */
const criarPorta = () => ({
  consentimento: false,
  carteira: vi.fn<PortaDaCobranca['carteira']>(async () => ({
    collector: { userId: 'o', displayName: 'Otávio' },
    today: '2026-03-10',
    items: [item('Ana'), item('Bia')],
    totals: { customers: 2, overdue: '200.00' },
  })),
  ficha: vi.fn<PortaDaCobranca['ficha']>(async id => ({ ok: true, data: ficha(id) })),
  dia: vi.fn<PortaDaCobranca['dia']>(async () => DIA),
  abrirDia: vi.fn<PortaDaCobranca['abrirDia']>(),
  receber: vi.fn<PortaDaCobranca['receber']>(),
  visita: vi.fn<PortaDaCobranca['visita']>(),
  mes: vi.fn<NonNullable<PortaDaCobranca['mes']>>(),
  contas: vi.fn<PortaDaCobranca['contas']>(),
  prestarContas: vi.fn<PortaDaCobranca['prestarContas']>(),
});

const RECIBO: ReciboDeCobranca = {
  receiptId: 'prov-op',
  number: 'PROV-0001',
  dayId: 'd',
  at: MANHA,
  customer: { customerId: 'Ana', name: 'Ana' },
  fiscalEstablishmentId: 'fe',
  collector: { userId: 'o', displayName: '' },
  lines: [],
  tenders: [],
  total: '102.50',
  openAfter: '0.00',
  change: '0.00',
  pending: false,
  storeName: '',
};

/** A port that has receipts to tell of, each until its collector knows. */
const comNovidades = (...novas: ReciboDeCobranca[]) => ({
  ...criarPorta(),
  // Reads the rest parameter at the time of the call, so a receipt removed by `ciente` is missing
  // from the next answer.
  novidades: async () => novas,
  ciente: async (id: string) => {
    novas = novas.filter(r => r.receiptId !== id);
  },
});

/**
 * The controller gets a function that reads `agora` anew each time. `ir` can therefore move the
 * clock while a screen or sheet stays open.
 */
const abrir = async (porta = criarPorta()) => {
  let agora = MANHA;
  const ctx = { ...contextoDeTeste(), agora: () => new Date(agora) };
  const controle = criarControleCobranca({ ...ctx, porta });
  controle.abrir();
  await assentar();
  const tocar = async (...acoes: string[]) => {
    for (const acao of acoes) {
      // Splits at the first colon: "cb-cliente:Ana|fe" becomes the action "cb-cliente" with
      // "Ana|fe" as argument. Without a colon nothing matches, and the defaults keep the whole
      // text as the action, with no argument.
      const [, nome = acao, arg] = /^([^:]*):(.*)$/.exec(acao) ?? [];
      controle.clique(nome, arg);
      await assentar();
    }
  };
  const enviar = async (form: string, campos: Record<string, string> = {}) => {
    controle.enviar(form, nome => campos[nome] ?? '');
    await assentar();
  };
  // Gives an empty text unless the receiving sheet is open, so a check for some text in it also
  // fails when the sheet has closed.
  const folha = () => (ctx.casca.folha?.t === 'cb-receber' ? controle.folha(ctx.casca.folha) : '');
  const ir = (quando: string) => (agora = quando);
  return { controle, porta, tocar, enviar, folha, casca: ctx.casca, ir, ctx };
};

test('a slow answer is not shown for another customer, and the overdue instalments are chosen', async () => {
  const lenta = pendente<ResultadoDaPorta<FichaDeCobranca>>();
  const { controle, porta, tocar } = await abrir();
  // Only the next reading hangs. Bia's reading gets the normal answer, so Ana's arrives last, when
  // its turn has passed and another record is open.
  porta.ficha.mockReturnValueOnce(lenta.resposta);
  await tocar('cb-cliente:Ana|fe', 'cb-voltar', 'cb-cliente:Bia|fe');
  lenta.responder({ ok: true, data: ficha('Ana') });
  await assentar();
  expect(controle.tela()).toMatchObject({ titulo: 'Bia', corpo: expect.stringContaining('cb-sel:Bia-1') });
  // Of Bia's two instalments only the late one is selected, so the total is 102,50 and not the sum
  // of both.
  expect(controle.tela().corpo).toMatch(/1 selecionada[\s\S]*R\$ 102,50/);
});

test('what is received belongs to the customer and the amount of the tap, wherever the collector is by then', async () => {
  const lento = pendente<ResultadoDaPorta<ReciboDeCobranca>>();
  const { controle, porta, tocar, enviar, casca } = await abrir();
  porta.receber.mockReturnValue(lento.resposta);
  await tocar('cb-cliente:Ana|fe', 'cb-receber');
  await enviar('cb-receber');
  expect(controle.podeFecharFolha()).toBe(false);
  // The second submission comes while the first is still unanswered. It must not reach the port,
  // or the same payment would be sent twice.
  await enviar('cb-receber');
  expect(porta.receber).toHaveBeenCalledTimes(1);
  // The fees of 2.50 are fine plus interest and are already part of the line's amount of 102.50,
  // not added on top of it.
  expect(porta.receber.mock.calls[0]?.[0]).toMatchObject({
    customerId: 'Ana',
    dayId: 'd',
    amount: '102.50',
    lines: [{ titleId: 'Ana-1', amount: '102.50', fees: '2.50' }],
    tendered: null,
  });
  // The collector has followed a notice to another screen.
  Object.assign(casca, { sub: null, folha: null });
  const feito = { operationId: 'op', at: MANHA, collector: { userId: 'o', displayName: '' }, storeName: '' };
  const [entrada] = porta.receber.mock.calls[0] ?? [];
  if (entrada) lento.responder({ ok: true, data: reciboDaqui(entrada, feito) });
  await assentar();
  expect(casca.aviso).toEqual(deuCerto('Recebido de Ana: R$ 102,50.'));
});

test('nobody waits for a slow Pix or visit: its result is told with the name, once no sheet is open', async () => {
  // Only `setTimeout` is faked, and it also moves along with real time. The three seconds of
  // waiting are then skipped by advancing it.
  vi.useFakeTimers({ toFake: ['setTimeout'], shouldAdvanceTime: true });
  const [pix, visita] = [pendente<ResultadoDaPorta<ReciboDeCobranca>>(), pendente<ResultadoDaPorta>()];
  const { controle, porta, tocar, enviar, casca } = await abrir();
  porta.receber.mockReturnValue(pix.resposta);
  porta.visita.mockReturnValue(visita.resposta);
  // Right after sending, the sheet is held. Once the store has been silent for a while it may be
  // closed, although the answer is still outstanding.
  const sairDaFolha = async () => {
    expect(controle.podeFecharFolha()).toBe(false);
    await vi.advanceTimersByTimeAsync(3000);
    expect(controle.podeFecharFolha()).toBe(true);
    casca.folha = null;
  };
  await tocar('cb-cliente:Ana|fe', 'cb-receber', 'cb-forma:PIX');
  await enviar('cb-receber');
  await sairDaFolha();
  await tocar('cb-visita');
  await enviar('cb-visita');
  await sairDaFolha();
  // Bia's sheet is open when the Pix of Ana fails. The result has to queue, as a notice now could
  // be taken for Bia's payment.
  await tocar('cb-carteira', 'cb-cliente:Bia|fe', 'cb-receber');
  pix.responder({ ok: false, motivo: 'Sem resposta.', talvezFeita: true });
  await assentar();
  expect(casca.aviso).toBeNull();
  casca.folha = null;
  // A redraw is when the queue is looked at again: with the sheet gone, `montar` tells what has
  // waited.
  controle.montar();
  expect(casca.aviso).toEqual(naoDeu('Pix de Ana não confirmado: Sem resposta.'));
  visita.responder({ ok: true, data: null });
  // Going to the portfolio clears the Pix error before the visit's answer is handled. If the error
  // still stood there, both texts would be joined into one error notice.
  await tocar('cb-carteira');
  controle.montar();
  expect(casca.aviso).toEqual(deuCerto('Visita a Ana registrada: voltar em 11/03.'));
  vi.useRealTimers();
});

test('a receipt that the store refuses later is no longer shown as valid', async () => {
  const { controle, porta, tocar, enviar } = await abrir();
  // Receiving succeeds with a provisional receipt, and from then on each reading of the day holds
  // the same receipt as refused. The screen has to take over that later state.
  porta.receber.mockImplementation(async n => {
    const feito = { operationId: 'op', at: MANHA, collector: { userId: 'o', displayName: '' }, storeName: '' };
    const recibo = { ...reciboDaqui(n, feito), number: 'PROV-0001', pending: true };
    porta.dia.mockResolvedValue({ ...DIA, receipts: [{ ...recibo, pending: false, refusal: 'Já foi paga.' }] });
    return { ok: true, data: recibo };
  });
  await tocar('cb-cliente:Ana|fe', 'cb-receber');
  await enviar('cb-receber');
  const { corpo, subtitulo } = controle.tela();
  expect(subtitulo).toBe('PROV-0001 · recusado pela loja');
  expect(corpo).toMatch(/fale com o gerente antes de prestar contas\. Já foi paga\.[\s\S]*cb-recibo" disabled/);
  // Only the principal is taken off the R$ 200,00: fine and interest were never part of them.
  expect(corpo).toMatch(/Em aberto depois:.*R\$ 100,00/);
});

test('a later refusal is told once, when the window is visible, and the portfolio is read again', async () => {
  // Takes the listener that the controller registers for visibility changes, so the test can call
  // it as the browser would. The document must be replaced before the controller is created, or
  // the listener would go to the earlier stub.
  let voltar = () => {};
  const documento = {
    hidden: true,
    addEventListener: (_: string, aoVoltar: () => void) => {
      voltar = aoVoltar;
    },
  };
  vi.stubGlobal('document', documento);
  const porta = comNovidades({ ...RECIBO, refusal: 'Já foi paga.' });
  const { controle, tocar, casca } = await abrir(porta);
  // The count of refusals rises from 0 to 1 between two readings of the day. That rise is what
  // makes the controller read the portfolio a second time.
  porta.dia.mockResolvedValue({ ...DIA, refused: 1 });
  await tocar('cb-dia');
  expect(casca.aviso).toBeNull();
  documento.hidden = false;
  voltar();
  await assentar();
  expect(casca.aviso).toEqual(
    naoDeu('A loja recusou o recebimento de R$ 102,50 de Ana. Já foi paga. Fale com o gerente.'),
  );
  expect(porta.carteira).toHaveBeenCalledTimes(2);
  await tocar('cb-carteira');
  // The notice is gone and does not return, because the receipt was acknowledged when it was told.
  // The count in the portfolio stays, as it comes from the day.
  expect([casca.aviso, controle.tela().corpo]).toEqual([null, expect.stringContaining('1 recusado')]);
});

test('a receipt that was never shown is on the screen when its collector is back, shared only if allowed', async () => {
  const porta = comNovidades(RECIBO);
  const carteira = await porta.carteira();
  // The consent is set on the portfolio item and not on the receipt, so the receipt screen has to
  // look it up there before it offers sharing.
  porta.carteira.mockResolvedValue({ ...carteira, items: [{ ...item('Ana'), noticeConsent: 'NAO_ACEITA' }] });
  const { controle, tocar } = await abrir(porta);
  expect(controle.tela()).toMatchObject({
    titulo: 'Recebido',
    corpo: expect.stringMatching(/NÃO aceita[\s\S]*disabled/),
  });
  await tocar('cb-proximo');
  expect(controle.tela().titulo).toBe('Cobrança');
});

test('a refusal that comes together with a receipt that nobody was shown is told too', async () => {
  const porta = comNovidades({ ...RECIBO, receiptId: 'outro', refusal: 'Já foi paga.' }, RECIBO);
  const { novidades } = porta;
  // Nothing is to be told until the day has been read, as when the store confirms a payment only
  // during that reading. The first look for receipts finds none, so the one after the readings
  // must find both.
  porta.novidades = async () => [];
  porta.dia.mockImplementation(async () => {
    porta.novidades = novidades;
    return { ...DIA, refused: 1 };
  });
  const { controle, casca } = await abrir(porta);
  expect(controle.tela().titulo).toBe('Recebido');
  // Changing the screen clears the status line unless a notice is passed along. The refusal must
  // survive the move to the receipt.
  expect(casca.aviso?.texto).toMatch(/^A loja recusou/);
});

// The total is 102.50. "1.000" is turned down as an unclear amount, "100" is understood but too
// small, and an empty field gets past the amount check, so the last two rows fail on the time
// alone.
test.each<[string, string, string]>([
  ['1.000', MANHA, 'Confira o valor entregue (ex.: 100,00).'],
  ['100', MANHA, 'O valor entregue é menor que o total.'],
  ['', '2026-03-10T18:00-04:00', 'fora do horário permitido'],
  // The sheet was left open overnight: the day is yesterday's.
  ['', '2026-03-11T08:00-04:00', 'Abra o dia de cobrança antes de receber.'],
])('"%s" handed over at %s: %s', async (entregue, quando, erro) => {
  const { controle, porta, tocar, enviar, folha, ir } = await abrir();
  await tocar('cb-cliente:Ana|fe', 'cb-receber');
  controle.digitar({ name: 'entregue', value: entregue }, 'cb-receber');
  // The clock moves after the sheet was opened and filled in, which proves that hours and day are
  // checked again on sending.
  ir(quando);
  await enviar('cb-receber');
  expect(folha()).toContain(erro);
  expect(porta.receber).not.toHaveBeenCalled();
});

test('at the limit the sheet turns to Pix; yesterday’s accounts come before any receipt', async () => {
  const { porta, tocar, enviar, folha, casca, ir } = await abrir();
  porta.receber.mockResolvedValue({ ok: false, motivo: 'No limite.', codigo: 'CASH_LIMIT_REACHED' });
  await tocar('cb-cliente:Ana|fe', 'cb-receber');
  // This mark is missing while the sheet is set to cash and appears once it has turned to Pix by
  // itself.
  const semVer = 'data-na-hora="pausa"';
  expect(folha()).not.toContain(semVer);
  await enviar('cb-receber');
  expect(folha()).toMatch(/Identificador do Pix[\s\S]*No limite\./);
  // Whoever taps on confirms no Pix unread.
  expect(folha()).toContain(semVer);
  casca.folha = null;
  // On the next morning the day that was open counts as the previous one, whose accounts are due.
  // Receiving is then stopped before a sheet opens.
  ir('2026-03-11T09:00-04:00');
  await tocar('cb-receber');
  expect(casca.aviso).toEqual(naoDeu('Preste contas do dia anterior antes de receber (Meu dia).'));
});

test('after a refusal because an instalment was paid elsewhere, the customer is read again', async () => {
  const { controle, porta, tocar, enviar } = await abrir();
  porta.receber.mockResolvedValue({ ok: false, motivo: 'Já não está em aberto.', codigo: 'TITLE_NOT_OPEN' });
  await tocar('cb-cliente:Ana|fe', 'cb-receber');
  // Replaced only after the sheet was opened, so the empty record can come only from the reading
  // that follows the refusal.
  porta.ficha.mockResolvedValue({ ok: true, data: { ...ficha('Ana'), receivables: { open: '0.00', purchases: [] } } });
  await enviar('cb-receber');
  expect(controle.tela().corpo).toContain('não tem parcelas em aberto');
});

test('a refused reading takes away neither the data on the screen nor the notice in the status line', async () => {
  const { controle, porta, tocar, casca } = await abrir();
  await tocar('cb-cliente:Ana|fe');
  // The record is already on the screen, so a refused reading goes to the status line instead of
  // replacing the body with an error.
  porta.ficha.mockResolvedValue({ ok: false, motivo: 'Aguarde um minuto.' });
  await tocar('cb-ficha');
  expect(controle.tela().corpo).toContain('cb-sel:Ana-1');
  expect(casca.aviso).toEqual(naoDeu('Aguarde um minuto.'));
  // Puts a more important notice in the line. The next failed reading must leave it there, because
  // that refusal is told only once.
  casca.aviso = naoDeu('A loja recusou o recebimento de R$ 102,50 de Bia.');
  await tocar('cb-ficha');
  expect(casca.aviso.texto).toContain('de Bia');
});

test('when only one legal entity’s day could be opened, it is shown, and why the other’s could not', async () => {
  const porta = criarPorta();
  // Starts without an open day. The day that is visible later comes from the new reading after the
  // refused opening, since the refusal itself carries no data.
  porta.dia.mockResolvedValue({ ...DIA, open: [] });
  const { controle, tocar, casca } = await abrir(porta);
  await tocar('cb-dia');
  porta.dia.mockResolvedValue(DIA);
  porta.abrirDia.mockResolvedValue({ ok: false, motivo: 'Você não cobra neste CNPJ.' });
  await tocar('cb-abrir');
  expect(controle.tela().corpo).toContain('Recebido hoje');
  expect(casca.aviso).toEqual(naoDeu('Você não cobra neste CNPJ.'));
});

test('portfolio and day are read apart; the one that fails says why and offers another try', async () => {
  const porta = criarPorta();
  // No portfolio was loaded before, so the reason stands in the body with a button to try again,
  // while the day's figures are drawn all the same.
  porta.carteira.mockRejectedValueOnce(new Error('Sem sinal.'));
  const { controle, tocar, casca } = await abrir(porta);
  expect(controle.tela().corpo).toMatch(/Sem sinal\.[\s\S]*Tentar de novo[\s\S]*R\$ 0,00<\/span> recebidos/);
  await tocar('cb-carteira');
  expect(controle.tela().corpo).toContain('Ana');
  // Now an earlier portfolio exists. It stays on the screen, and the same failure is told in the
  // status line.
  porta.carteira.mockRejectedValueOnce(new Error('Sem sinal.'));
  await tocar('cb-carteira');
  expect(controle.tela().corpo).toContain('Ana');
  expect(casca.aviso).toEqual(naoDeu('Sem sinal.'));
});

test('when the store refuses to show the day, the reason stands above the earlier figures', async () => {
  const { controle, porta, tocar } = await abrir();
  // Fails once only: the earlier figures stay below the reason, and the next successful reading
  // takes the reason away.
  porta.dia.mockRejectedValueOnce(new Error('Seu perfil não cobra mais.'));
  await tocar('cb-dia');
  expect(controle.tela().corpo).toMatch(/Seu perfil não cobra mais\.[\s\S]*Recebido hoje/);
  await tocar('cb-dia');
  expect(controle.tela().corpo).not.toContain('não cobra mais');
});

test('for a Pix without an answer the day says what can be done now; the sheet that closes it names it', async () => {
  const porta = criarPorta();
  const pix = { ...RECIBO, tenders: [{ method: 'PIX' as const, amount: '102.50', reference: null }] };
  const dia = { ...DIA, semResposta: [pix] };
  porta.dia.mockResolvedValue(dia);
  porta.contas.mockResolvedValue({ ok: true, data: { dia, declarado: null } });
  const { controle, tocar, casca, ir } = await abrir(porta);
  await tocar('cb-dia');
  expect(controle.tela().corpo).toMatch(/não confirmou o Pix de Ana[\s\S]*confirme de novo na ficha dele/);
  // Confirming the Pix again is possible only on the same day and within the permitted hours. In
  // the evening and on the next morning the advice changes to telling the manager.
  for (const quando of ['2026-03-10T18:30-04:00', '2026-03-11T09:00-04:00']) {
    ir(quando);
    expect(controle.tela().corpo).toMatch(/não confirmou o Pix de Ana[\s\S]*avise o gerente/);
  }
  await tocar('cb-prestar:d');
  // If the sheet did not open, the left side is false and the match fails, so this line checks the
  // opening as well.
  expect(casca.folha?.t === 'cb-prestar' && controle.folha(casca.folha)).toMatch(/não confirmou o Pix[\s\S]*obs/);
});

test('a store that says nothing holds up nobody, and its late answer changes no amount being received', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout'] });
  const lenta = pendente<ResultadoDaPorta<FichaDeCobranca>>();
  const carteira = await criarPorta().carteira();
  // `daqui` is what the phone remembers. With portfolio and day that never answer, all that is
  // shown at first has to come from it.
  const porta = {
    ...criarPorta(),
    daqui: { carteira: async () => carteira, dia: async () => DIA, ficha: async (id: string) => ficha(id) },
  };
  for (const leitura of [porta.carteira, porta.dia]) leitura.mockReturnValue(new Promise<never>(() => {}));
  porta.ficha.mockReturnValue(lenta.resposta);
  const ctx = contextoDeTeste();
  const controle = criarControleCobranca({ ...ctx, porta, agora: () => new Date(MANHA) });
  // Not awaited, because the remembered record is shown only after a pause that runs on the faked
  // timer. Awaiting first would not move that timer.
  void controle.abrirCliente('Ana');
  await vi.advanceTimersByTimeAsync(3000);
  controle.clique('cb-receber');
  // The late answer says that nothing is owed any more. The open sheet keeps its 102,50, while the
  // screen behind it takes the new data.
  lenta.responder({ ok: true, data: { ...ficha('Ana'), receivables: { open: '0.00', purchases: [] } } });
  await vi.advanceTimersByTimeAsync(0);
  const { folha } = ctx.casca;
  expect(folha?.t === 'cb-receber' && controle.folha(folha)).toContain('R$ 102,50');
  // Behind the sheet stands what the store has said.
  expect(controle.tela().corpo).toContain('não tem parcelas em aberto');
  vi.useRealTimers();
});

test('a search stays until its words are taken out; words typed and not yet sent count for the next filter', async () => {
  const { controle, enviar, tocar, ctx } = await abrir();
  await enviar('cb-busca', { q: 'bia' });
  // Typing alone does not search: the list still follows "bia", and only an emptied field acts at
  // once.
  controle.digitar({ name: 'q', value: 'b' }, 'cb-busca');
  expect(controle.tela().corpo).not.toContain('Ana');
  controle.digitar({ name: 'q', value: '' }, 'cb-busca');
  expect(controle.tela().corpo).toContain('Ana');
  // Fills in the field without sending it. The tap on the filter reads the field, so "ana"
  // replaces the empty search and Bia drops out.
  preencher(ctx, 'cb-busca', { q: 'ana' });
  await tocar('cb-filtro:TODOS');
  expect(controle.tela().corpo).not.toContain('Bia');
});

test('of two months asked for only the last one is shown, and an invalid one is not asked for', async () => {
  const lento = pendente<MesDeCobranca>();
  const mes = (pending: string): MesDeCobranca => ({ days: [], entries: [], commission: { pending, paid: '0' } });
  const { controle, porta, tocar, enviar } = await abrir();
  // The first month hangs and the second is answered with 5. The 9 that arrives for the first must
  // not replace it.
  porta.mes.mockReturnValueOnce(lento.resposta).mockResolvedValue(mes('5'));
  await tocar('cb-mes');
  await enviar('cb-mes', { mes: '2026-01' });
  lento.responder(mes('9'));
  await assentar();
  expect(porta.mes.mock.calls).toEqual([['2026-03'], ['2026-01']]);
  expect(controle.tela().corpo).toContain('R$ 5,00');
  // A slow Pix is booked. The report on the screen stays if it cannot be read again.
  for (const depois of [mes('6'), null]) {
    if (depois) porta.mes.mockResolvedValue(depois);
    else porta.mes.mockRejectedValue(new Error('Sem rede.'));
    mudou('carteira');
    controle.montar();
    await assentar();
    expect(controle.tela().corpo).toContain('R$ 6,00');
  }
  // Two more payments: the report that was asked for last counts, whichever comes last.
  const atrasado = pendente<MesDeCobranca>();
  porta.mes.mockReturnValueOnce(atrasado.resposta).mockResolvedValue(mes('8'));
  // Nothing is awaited between the two rounds, so both readings are under way together. The first
  // one answers last, with 7, and is dropped in favour of 8.
  for (let i = 0; i < 2; i++) {
    mudou('carteira');
    controle.montar();
  }
  await assentar();
  atrasado.responder(mes('7'));
  await assentar();
  expect(controle.tela().corpo).toContain('R$ 8,00');
  await enviar('cb-mes', { mes: '2026-13' });
  expect(controle.tela().corpo).toContain('Escolha um mês válido.');
});

// Needs no waiting, because the day is asked for before the controller's first `await`. The call
// is therefore counted as soon as `enviarGuardados` returns.
test('receipts that wait are sent when the app opens; without any the store is not asked', () => {
  const guardaRecebimentos = vi.fn(() => false);
  const porta = { ...criarPorta(), guardaRecebimentos };
  const controle = criarControleCobranca({ ...contextoDeTeste(), porta, agora: () => new Date(MANHA) });
  controle.enviarGuardados();
  expect(porta.dia).not.toHaveBeenCalled();
  guardaRecebimentos.mockReturnValue(true);
  controle.enviarGuardados();
  expect(porta.dia).toHaveBeenCalledTimes(1);
});
