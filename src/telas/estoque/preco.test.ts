/*
 * Drives the price controller from `criarPrecoDoLido` against a mocked store and a test shell.
 * `montar` builds both anew for each test, so no sheet, notice or mock call leaks from one to the
 * next. A change takes two submits: `digitar` opens the sheet and sends the typed price, then
 * `salvar` sends the chosen button and lets pending promises settle. Results are read from the
 * sheet and notice in `casca`, from the product in the reading, and from the arguments the store
 * was called with.
 */
import { expect, test, vi } from 'vitest';
import { assentar, contextoDeTeste } from '../../casca/contexto-de-teste';
import { naoDeu, recado } from '../../kit/aviso';
import type { EtiquetaConfirmada, PortaDasEtiquetas } from '../../porta/etiquetas';
import type { ProdutoLido } from '../../porta/produto-lido';
import type { ResultadoDaPorta } from '../../porta/resultado';
import type { PrecoAlterado } from './contrato';
import type { Lido } from './estado';
import { criarPrecoDoLido } from './preco';

const CAFE: ProdutoLido = {
  productId: 'cafe',
  codigo: '1',
  descricao: 'CAFÉ',
  unidade: 'UN',
  preco: '19.90',
  podeAlterarPreco: true,
};
/** The register charges the old price until the new label is on the shelf. */
const SEGURO: ProdutoLido = { ...CAFE, catalogPrice: '21.90' };
/**
 * Saved but held: `priceNow` still equals `antes`, so the register charges 19.90 although the new
 * price is 21.90.
 */
const AUMENTO: PrecoAlterado = { antes: '19.90', depois: '21.90', priceNow: '19.90' };

const montar = ({ needsApproval = false, produto = CAFE, printer = false } = {}) => {
  const ctx = contextoDeTeste();
  const pessoa = { ...ctx.casca.pessoa, precificar: { canPrice: true, needsApproval } };
  Object.assign(ctx.casca, { pessoa });
  const lido: Lido = { codigo: '1', em: 1, daCamera: false, produto, linha: null, etiqueta: null };
  // The reading sits in a holder, and the controller asks for it through a function. A test can
  // thus swap the current reading while an operation is under way.
  const tela = { lido };
  const porta = {
    produto: vi.fn(async (): Promise<ProdutoLido | null> => produto),
    alterarPreco: vi.fn(async (): Promise<ResultadoDaPorta<PrecoAlterado>> => ({ ok: true, data: AUMENTO })),
    etiquetas: {
      pendentes: vi.fn(),
      imprimir: vi.fn(),
      confirmar: vi.fn<PortaDasEtiquetas['confirmar']>(async () => ({ ok: true, data: { confirmed: 1, pending: 4 } })),
    },
    confirmarEtiqueta: vi.fn(async (): Promise<ResultadoDaPorta<EtiquetaConfirmada>> => {
      // By default the confirmation of a scanned label loses its answer: it may or may not have
      // been done. Tests that need an answer queue one.
      return { ok: false, motivo: 'Sem resposta.', talvezFeita: true };
    }),
    precificar: {
      pedirAprovacao: vi.fn(async (): Promise<ResultadoDaPorta<{ approvalId: string | null }>> => {
        // The mock has already noted the present call when this runs, so the first approval is
        // 'ap-1', the second 'ap-2'. Tests tell by the number whether an approval was reused or
        // asked for again.
        return { ok: true, data: { approvalId: `ap-${porta.precificar.pedirAprovacao.mock.calls.length}` } };
      }),
    },
  };
  const preco = criarPrecoDoLido({
    ...ctx,
    porta,
    temImpressora: () => printer,
    etiquetasMudaram() {},
    lido: () => tela.lido,
  });
  return {
    casca: ctx.casca,
    porta,
    preco,
    lido,
    tela,
    desenho: () => (ctx.casca.folha?.t === 'preco' ? (preco.folha(ctx.casca.folha) ?? '') : ''),
    digitar: (texto: string) => {
      preco.abrir();
      preco.enviar(texto, undefined);
    },
    // The second step has no price field, so the text is empty here: the controller must use the
    // price kept in the sheet. Without `saida` the submit comes from no particular button.
    salvar: async (saida?: string) => {
      preco.enviar('', saida);
      await assentar();
    },
  };
};

test('only a price above the one on the label asks for a new label', () => {
  // Today's price is 21.90 and the register charges 19.90, so 20.90 lies between the two: a plain
  // save, with a warning that the register waits.
  const naoSegura = montar({ produto: SEGURO });
  naoSegura.digitar('20,90');
  expect(naoSegura.desenho()).toContain('Salvar preço');
  // The new price is below the one on the label, but above what the register charges until that label is changed.
  expect(naoSegura.desenho()).toMatch(/No caixa continua .*R\$ 19,90/);

  const primeiro = montar({ produto: { ...CAFE, preco: null, semPreco: true } });
  primeiro.digitar('20,90');
  expect(primeiro.desenho()).toContain('Salvar preço');

  const sobe = montar();
  sobe.digitar('21,90');
  expect(sobe.desenho()).toMatch(/trocada à mão[\s\S]*trocar depois/);
  expect(sobe.desenho()).not.toContain('imprimir');
});

// The screen says "Não definido" for both values, but `expectedPrice` has to be the field as the
// store gave it: '0.00' must not turn into null, nor null into a zero.
test.each([null, '0.00'])('a first price is sent with what the store has in its place (%s)', async naLoja => {
  const { porta, digitar, salvar } = montar({ produto: { ...CAFE, preco: naLoja, semPreco: true } });
  digitar('20,90');
  await salvar();
  expect(porta.alterarPreco).toHaveBeenCalledWith(
    'cafe',
    '20.90',
    expect.objectContaining({ expectedPrice: naLoja }),
    '1',
  );
});

// None of these gets past the first step. The text stays in `valor` as typed, so that the person
// can correct it.
test.each(['0,00', '1.500', '000301', 'x'])('"%s" is no price', texto => {
  const { digitar, casca } = montar();
  digitar(texto);
  expect(casca.folha).toMatchObject({ fase: 'digitar', valor: texto, erro: 'Digite o novo preço (ex.: 19,90).' });
});

test('the price on screen follows the confirmed label, also when the store’s answer got lost', async () => {
  const { porta, preco, lido, casca, digitar, salvar } = montar({ produto: SEGURO });
  // The product is read before the label is confirmed, and again after the answer is lost. The
  // second reading finds 21.90 at the register, so the screen follows it although the confirmation
  // itself is reported as failed.
  porta.produto.mockResolvedValueOnce(SEGURO).mockResolvedValue({ ...SEGURO, preco: '21.90' });
  await preco.etiquetaTrocada();
  expect(casca.aviso).toEqual(naoDeu('Sem resposta.'));
  expect(lido.produto.preco).toBe('21.90');
  // Nothing was left to confirm on the second tap. That is an answer, not a failure: it is kept in
  // the reading, and the earlier notice goes away.
  const data = { confirmed: false, priceNow: '21.90', inForceAt: null, pending: 0 };
  porta.confirmarEtiqueta.mockResolvedValueOnce({ ok: true, data });
  await preco.etiquetaTrocada();
  expect(lido).toMatchObject({ etiqueta: data, produto: { preco: '21.90' } });
  expect(casca.aviso).toBeNull();

  // The new price has a label of its own to wait for.
  digitar('22,90');
  await salvar('depois');
  expect(lido.etiqueta).toBeNull();
});

test('a label is not confirmed if the price has changed since the person saw it', async () => {
  const { porta, preco, lido, casca } = montar({ produto: SEGURO });
  // The person saw 21.90 and the store now has 29.90, so a confirmation would vouch for a label
  // that nobody has checked. The new price is taken over and `etiqueta` goes back to null, which
  // leaves the button ready for another tap.
  porta.produto.mockResolvedValueOnce({ ...SEGURO, catalogPrice: '29.90' });
  await preco.etiquetaTrocada();
  expect(porta.confirmarEtiqueta).not.toHaveBeenCalled();
  expect(casca.aviso).toEqual(naoDeu('O preço mudou para R$ 29,90. Confira a etiqueta antes de confirmar.'));
  expect(lido).toMatchObject({ etiqueta: null, produto: { preco: '19.90', catalogPrice: '29.90' } });
});

test('a price that somebody else has changed is shown, and the next tap goes by it', async () => {
  const { porta, digitar, salvar, desenho } = montar();
  // The conflict makes the controller read the product again and keep the sheet open with the
  // typed 21.90. The first tap expected 19.90; the second expects 20.90, the price that the person
  // has now been shown.
  porta.alterarPreco.mockResolvedValueOnce({ ok: false, motivo: 'x', codigo: 'COMMAND_CONFLICT' });
  porta.produto.mockResolvedValueOnce({ ...CAFE, preco: '20.90' });
  digitar('21,90');
  await salvar();
  expect(desenho()).toMatch(/Preço de hoje.*R\$ 20,90[\s\S]*O preço mudou para .*R\$ 20,90/);
  await salvar();
  expect(porta.alterarPreco.mock.lastCall).toMatchObject(['cafe', '21.90', { expectedPrice: '20.90' }, '1']);
});

// Each row gives the button, what the store adds to `AUMENTO`, the register's price afterwards and
// a part of the notice. The second row has no `holding`: there the controller must conclude it
// from `priceNow` 19.90 being below `depois` 21.90.
test.each<[string, string | undefined, Partial<PrecoAlterado>, string, string]>([
  ['held', 'depois', { holding: true }, '19.90', 'No caixa continua R$ 19,90 até a etiqueta nova estar na gôndola'],
  ['held, by its prices alone', 'depois', {}, '19.90', 'No caixa continua R$ 19,90'],
  ['printed', 'imprimir', { printJob: {} }, '19.90', 'Etiqueta enviada à impressora da loja'],
  ['confirmed by hand', 'trocada', {}, '21.90', 'trocada à mão por Helena: o caixa cobra R$ 21,90'],
  ['not held', undefined, { priceNow: '21.90', holding: false }, '21.90', 'vale no caixa no próximo lançamento'],
])('a change that is %s says what the register charges', async (_, saida, resposta, noCaixa, aviso) => {
  const { porta, digitar, salvar, casca, lido } = montar({ printer: true });
  porta.alterarPreco.mockResolvedValue({ ok: true, data: { ...AUMENTO, ...resposta } });
  // This reading still has 19.90 at the register, so in the row for `trocada` the 21.90 must come
  // from the confirmed label.
  porta.produto.mockResolvedValue(SEGURO);
  digitar('21,90');
  await salvar(saida);
  expect(casca.folha).toBeNull();
  expect(casca.aviso?.texto).toContain('Preço R$ 19,90 → R$ 21,90');
  expect(casca.aviso?.texto).toContain(aviso);
  expect(lido.produto).toMatchObject({ preco: noCaixa, catalogPrice: '21.90' });
  const como = { expectedPrice: '19.90', printLabel: saida === 'imprimir' };
  expect(porta.alterarPreco.mock.lastCall).toMatchObject(['cafe', '21.90', como, '1']);
  // The store counts the labels that still wait, not the app.
  if (saida === 'trocada') expect(lido.etiqueta).toMatchObject({ confirmed: true, pending: 4 });
});

test.each([
  ['the till charges it', async () => ({ ...SEGURO, preco: '21.90' }), '21.90', 'vale no caixa no próximo lançamento'],
  ['the till holds it', async () => SEGURO, '19.90', 'No caixa continua R$ 19,90'],
  ['nothing', async () => Promise.reject(new Error('offline')), '19.90', 'A loja não respondeu se a etiqueta'],
])(
  'when a label’s confirmation gets no answer, the store is asked for the price, and says %s',
  async (_, produto, noCaixa, aviso) => {
    const { porta, digitar, salvar, casca, lido } = montar();
    porta.etiquetas.confirmar.mockResolvedValueOnce({ ok: false, motivo: 'Sem resposta.' });
    // The first reading comes before the confirmation and must show 21.90 as today's price, or
    // nothing would be confirmed. The second, from the table, follows the missing answer. If it
    // fails too, the register's price stays at 19.90, while the saved 21.90 stands in every case.
    porta.produto.mockResolvedValueOnce(SEGURO).mockImplementationOnce(produto);
    digitar('21,90');
    await salvar('trocada');
    expect(lido.produto).toMatchObject({ preco: noCaixa, catalogPrice: '21.90' });
    expect(casca.aviso?.texto).toContain(aviso);
  },
);

test('a repeat after a lost answer tells the price that the store has by then', async () => {
  const { porta, digitar, salvar, casca, lido } = montar();
  // `talvezFeita` leaves open whether the price was saved. The repeat then gets the success in
  // `AUMENTO`, which speaks of 21.90, but the reading after it shows 20.90; the notice must tell
  // both.
  porta.alterarPreco.mockResolvedValueOnce({ ok: false, motivo: 'Sem resposta.', talvezFeita: true });
  digitar('21,90');
  await salvar();
  // The first try was done, and then somebody else took the price back.
  porta.produto.mockResolvedValue({ ...CAFE, catalogPrice: '20.90' });
  await salvar('trocada');
  // The label that the person put on the shelf shows 21.90, not the present price.
  expect(porta.etiquetas.confirmar).not.toHaveBeenCalled();
  expect(casca.aviso).toEqual(recado('O preço de R$ 21,90 foi salvo, mas já mudou de novo: agora é R$ 20,90.'));
  expect(lido.produto).toMatchObject({ preco: '19.90', catalogPrice: '20.90' });
});

test('a price on its way keeps its button busy', async () => {
  const { porta, digitar, salvar, desenho } = montar();
  // A promise that never settles holds the sheet in the middle of saving, where its drawing can be
  // examined.
  porta.alterarPreco.mockReturnValueOnce(new Promise(() => {}));
  digitar('21,90');
  await salvar('trocada');
  // The app drops the second tap on a busy button. That tap could save over a price that was shown only just before.
  expect(desenho()).toMatch(/data-saida="trocada"[^>]* aria-busy/);
});

test('the new price also stands on the same product read again meanwhile', async () => {
  const { porta, preco, digitar, salvar, tela, lido } = montar();
  digitar('21,90');
  // A copy stands for the same product scanned again: another object, so a result written just to
  // the reading the sheet was opened for would not show on screen.
  tela.lido = { ...lido };
  await salvar('depois');
  expect(tela.lido.produto.catalogPrice).toBe('21.90');

  porta.produto.mockResolvedValue(SEGURO);
  const data = { confirmed: true, priceNow: '21.90', inForceAt: 'AGORA', pending: 0 };
  porta.confirmarEtiqueta.mockResolvedValueOnce({ ok: true, data });
  const confirmada = preco.etiquetaTrocada();
  // The swap comes after the confirmation has started and before it is answered, so the result has
  // to go to the reading that is current at the end.
  tela.lido = { ...tela.lido, etiqueta: null };
  await confirmada;
  expect(tela.lido.produto.preco).toBe('21.90');
});

test('a repeat after a lost answer carries its approval; an edited or refused one asks again', async () => {
  const { porta, digitar, salvar, desenho } = montar({ needsApproval: true });
  const recusar = (codigo: string) => porta.alterarPreco.mockResolvedValueOnce({ ok: false, motivo: codigo, codigo });
  // Four saves follow. The first loses the store and keeps 'ap-1'; the second sends it again and
  // is told that it is invalid; the third therefore asks for 'ap-2'. That one is not reused for
  // the fourth, since the price was edited to 22,90, and 'ap-3' is asked for.
  recusar('STORE_OFFLINE');
  digitar('21,90');
  await salvar();
  expect(desenho()).toContain('STORE_OFFLINE');
  recusar('APPROVAL_INVALID');
  await salvar();
  recusar('STORE_OFFLINE');
  await salvar();
  digitar('22,90');
  await salvar();
  const aprovacoes = porta.alterarPreco.mock.calls.map((c: unknown[]) => (c[2] as { approvalId?: string }).approvalId);
  expect(aprovacoes).toEqual(['ap-1', 'ap-1', 'ap-2', 'ap-3']);
});

test('a manager is asked at once when the store wants an approval and the person’s profile does not', async () => {
  const { porta, digitar, salvar, casca } = montar();
  // One tap leads to two price calls: the refused one, then, once the approval is given, another
  // that carries 'ap-1'. The person does not have to tap again.
  porta.alterarPreco.mockResolvedValueOnce({ ok: false, motivo: 'x', codigo: 'APPROVAL_REQUIRED' });
  digitar('21,90');
  await salvar();
  expect(porta.alterarPreco.mock.lastCall).toMatchObject(['cafe', '21.90', { approvalId: 'ap-1' }, '1']);
  expect(casca.folha).toBeNull();
});

test('while a manager decides the sheet may be closed, and the answer is dropped', async () => {
  const { porta, digitar, salvar, casca, preco } = montar({ needsApproval: true });
  let aprovar = (_: ResultadoDaPorta<{ approvalId: string | null }>) => {};
  porta.precificar.pedirAprovacao.mockImplementation(() => new Promise(r => (aprovar = r)));
  digitar('21,90');
  await salvar();
  expect(casca.folha).toMatchObject({ fase: 'aguardando' });
  // Closing and opening again puts a new sheet in place before the approval arrives. It is not
  // enough for the controller to see that some price sheet is open: the late approval belongs to
  // the old one and must save nothing.
  casca.folha = null;
  preco.abrir();
  aprovar({ ok: true, data: { approvalId: 'tarde' } });
  await assentar();
  expect(porta.alterarPreco).not.toHaveBeenCalled();
  expect(casca.folha).toMatchObject({ fase: 'digitar', erro: null });
});

test('an approval that cannot be had leaves the sheet usable', async () => {
  const { porta, digitar, salvar, casca } = montar({ needsApproval: true });
  // The request succeeds but brings no approval id, which counts as not approved: no price is
  // sent, and the sheet returns to `conferir` with its buttons usable.
  porta.precificar.pedirAprovacao.mockResolvedValueOnce({ ok: true, data: { approvalId: null } });
  digitar('21,90');
  await salvar();
  expect(casca.folha).toMatchObject({
    fase: 'conferir',
    erro: 'A alteração não foi aprovada. Nenhum preço foi alterado.',
  });
  // Now the port offers no way to ask for approval at all. The same `porta` object is changed
  // after the controller was built, so the controller has to look for `pedirAprovacao` at the time
  // of the tap.
  Object.assign(porta, { precificar: {} });
  await salvar();
  expect(casca.folha).toMatchObject({ fase: 'conferir', erro: 'Peça a aprovação do gerente na Dervona.' });
});
