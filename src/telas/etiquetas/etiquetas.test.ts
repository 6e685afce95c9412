/*
 * Drives the label controller as a person would: open the screen, tap actions by name, then look
 * at the markup, the notice and the calls that reached the store. A helper builds a new controller
 * for each test around a mocked port, whose answers a test may replace before the next tap.
 * Confirming reads the list once more before it writes, and again afterwards, so the number of
 * readings is part of what is checked.
 */
import { expect, test, vi } from 'vitest';
import { assentar, contextoDeTeste, tocarEm } from '../../casca/contexto-de-teste';
import { deuCerto, naoDeu } from '../../kit/aviso';
import type { EtiquetaPendente, EtiquetasPendentes, PortaDasEtiquetas } from '../../porta/etiquetas';
import { criarControleEtiquetas } from './etiquetas';

/**
 * A base unit, because presentationId is null. It has no print fields, so the table of texts below
 * can add them one at a time.
 */
const ARROZ: EtiquetaPendente = {
  productId: 'arroz',
  presentationId: null,
  description: 'ARROZ',
  previousPrice: '24.90',
  price: '27.90',
  waitingHours: 3,
};
/**
 * Shares the productId of ARROZ, so only the second half of the key tells them apart: "arroz|-"
 * and "arroz|fardo".
 */
const FARDO: EtiquetaPendente = {
  ...ARROZ,
  presentationId: 'fardo',
  presentationName: 'Fardo',
  description: 'ARROZ 6X',
};

/**
 * The fields in resto are spread last and so replace the defaults, in which every label given also
 * holds a price.
 */
const abrir = async (items: EtiquetaPendente[], resto: Partial<EtiquetasPendentes> = {}) => {
  const ctx = contextoDeTeste({ sub: { t: 'etiquetas' } });
  const porta = {
    pendentes: vi.fn(async () => ({ holding: items.length, pending: items.length, printer: true, items, ...resto })),
    confirmar: vi.fn<PortaDasEtiquetas['confirmar']>(async () => ({ ok: true, data: { confirmed: 2, pending: 1 } })),
    imprimir: vi.fn<PortaDasEtiquetas['imprimir']>(async () => ({
      ok: true,
      data: { queued: 1, already: 2, skipped: 0 },
    })),
  };
  const controle = criarControleEtiquetas({ ...ctx, porta });
  // Opening starts the reading without returning its promise, so the helper has to let it settle
  // before a test can look at the list.
  controle.abrir();
  await assentar();
  const tocar = tocarEm(controle);
  return { controle, porta, tocar, casca: ctx.casca };
};

test.each<[Partial<EtiquetaPendente>, string]>([
  [{ waitingHours: 0.5 }, 'agora há pouco'],
  [{ waitingHours: 47.6 }, 'há 48 h'],
  [{ waitingHours: 60 }, 'há 3 dias'],
  [{ printed: true, printJob: 'INCERTA' }, 'impressa<'],
  [{ printed: true, printJob: 'PENDENTE' }, 'na fila da impressora'],
  [{ presentationId: 'fardo' }, 'embalagem: imprime na Dervona'],
])('a label with %j reads "%s"', async (mudanca, texto) => {
  const { controle } = await abrir([{ ...ARROZ, ...mudanca }]);
  expect(controle.tela().corpo).toContain(texto);
});

test('a package and its unit are confirmed apart, or all at once', async () => {
  const { controle, porta, tocar, casca } = await abrir([ARROZ, FARDO]);
  await tocar('et-trocada', 'arroz|fardo');
  expect(controle.folha()).toContain('ARROZ 6X');
  // Closing throws the sheet away. The bulk tap that follows builds a new one from the whole list,
  // not from the package chosen before.
  await tocar('et-fechar');
  await tocar('et-confirmar-todas');
  await tocar('et-confirmar');
  // Compares all calls at once, which also proves that there was only one. The items carry nothing
  // but the two ids: no price is sent.
  expect(porta.confirmar.mock.calls).toEqual([
    [
      [
        { productId: 'arroz', presentationId: null },
        { productId: 'arroz', presentationId: 'fardo' },
      ],
    ],
  ]);
  // The 2 and the 1 come from the mocked answer, not from the length of the list.
  expect(casca.aviso).toEqual(deuCerto('2 etiquetas confirmadas por Helena: o caixa já cobra o preço novo. Faltam 1.'));
  // One reading on opening, one to compare prices before the write, and one after the success.
  expect(porta.pendentes).toHaveBeenCalledTimes(3);
});

test('a label is not confirmed for a price that came after the list was read, until the person has been told', async () => {
  const { controle, porta, tocar } = await abrir([ARROZ, FARDO]);
  await tocar('et-confirmar-todas');
  // Stays in force for all later readings, so each of the taps below meets the same two new
  // prices.
  porta.pendentes.mockResolvedValue({
    holding: 2,
    pending: 2,
    printer: true,
    items: [
      { ...ARROZ, price: '29.90' },
      { ...FARDO, price: '160.00' },
    ],
  });
  // The sheet takes over one changed price per tap, in its own order. The first tap tells of
  // ARROZ, the second of ARROZ 6X, and only the third finds nothing new and sends.
  for (const dito of [/O preço de ARROZ mudou para .*R\$ 29,90/, /O preço de ARROZ 6X mudou para .*R\$ 160,00/]) {
    await tocar('et-confirmar');
    expect(controle.folha()).toMatch(dito);
    expect(porta.confirmar).not.toHaveBeenCalled();
  }
  await tocar('et-confirmar');
  expect(porta.confirmar).toHaveBeenCalledOnce();
});

test('only unit labels go to the printer, and its answer is told in full', async () => {
  const { porta, tocar, casca } = await abrir([ARROZ, FARDO]);
  await tocar('et-imprimir-todas');
  expect(porta.imprimir).toHaveBeenCalledWith([ARROZ]);
  // The mocked answer has skipped: 0, and a part that begins with "0 " is dropped from the
  // sentence.
  expect(casca.aviso).toEqual(
    deuCerto('1 etiqueta enviada à impressora da loja · 2 já na fila. Depois de colar na gôndola, confirme a troca.'),
  );
  // The former success must not stand above the next request's failure.
  porta.imprimir.mockResolvedValue({ ok: false, motivo: 'A loja não respondeu.' });
  // The person is still on the label screen, so this refusal is written there and the notice stays
  // empty.
  await tocar('et-imprimir-todas');
  expect(casca.aviso).toBeNull();
});

test('a list that cannot be read again stays on screen under the reason', async () => {
  const { controle, porta, tocar } = await abrir([ARROZ]);
  // Fails a single reading, after the one on opening has already filled the list.
  porta.pendentes.mockRejectedValueOnce(new Error('A loja não respondeu.'));
  await tocar('et-atualizar');
  // The pattern crosses line breaks and demands the order: first the reason, then the row that was
  // kept.
  expect(controle.tela().corpo).toMatch(/A loja não respondeu\.[\s\S]*ARROZ/);
});

test('a refusal reaches the person, also one who has gone on to another screen', async () => {
  const { controle, porta, tocar, casca } = await abrir([ARROZ]);
  porta.confirmar.mockResolvedValue({ ok: false, motivo: 'A loja não respondeu.' });
  await tocar('et-confirmar-todas');
  await tocar('et-confirmar');
  expect(controle.folha()).toContain('A loja não respondeu.');
  expect(casca.aviso).toBeNull();
  // The confirmation may be done all the same, so the list is read again.
  expect(porta.pendentes).toHaveBeenCalledTimes(3);
  // Stands for leaving the screen while the sheet is still in the state. The same refusal then
  // goes to the notice, as the sheet is out of sight.
  casca.sub = null;
  await tocar('et-confirmar');
  expect(casca.aviso).toEqual(naoDeu('A loja não respondeu.'));
});
