/*
 * Tests the demonstration's store through the same port that the screens use: its sample quotes,
 * search, expiry, refusals and drawings. A fixed clock makes ages and dates predictable, and a
 * helper moves that clock past the store's pretended delays. Each test opens a new store, so a
 * number used up in one does not show in another. The last test goes back to real time and reads
 * the drawn codes with a real barcode reader.
 */
import { BARRAS_ORCAMENTO_DEMO, QR_ORCAMENTO_DEMO } from 'virtual:desenhos-da-demonstracao';
import { createCanvas } from '@napi-rs/canvas';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader';
import leitor from 'zxing-wasm/reader/zxing_reader.wasm?url&inline';
import { criarDadosDaDemo } from '../../demonstracao/dados';
import { type Faixas, lerBarras, lerQuadrados, qrSeguro } from '../../kit/desenho-da-loja';
import type { ResultadoDaPorta } from '../../porta/resultado';
import type { NovoOrcamento } from './contrato';
import { criarVenderDemonstracao } from './demonstracao';

beforeEach(() => {
  // Months count from zero: this is 16 October 2026, 14:00 local time.
  vi.useFakeTimers({ now: new Date(2026, 9, 16, 14) });
});
afterEach(() => {
  vi.useRealTimers();
});

const abrir = () => {
  const porta = criarVenderDemonstracao(criarDadosDaDemo(), { id: 'demo-dona', nome: 'Helena' });
  // Takes a request that has already started, so its delay is pending when the clock moves. 500 ms
  // is as long as the slowest answer, that of saving.
  const pedir = async <T>(pedido: Promise<T>): Promise<T> => {
    await vi.advanceTimersByTimeAsync(500);
    return pedido;
  };
  const item = (produto: string, quantidade: string, presentationId = `${produto}-base`) => {
    return { productId: produto, presentationId, quantidade };
  };
  const novo = (...itens: NovoOrcamento['itens']): NovoOrcamento => ({ itens, cliente: null, observacao: null });
  const motivo = (r: ResultadoDaPorta<unknown>) => (r.ok ? 'ok' : r.motivo);
  return { porta, pedir, item, novo, motivo };
};

// Newest first. Quote 233 shows the cut on each line: 2.5 × 12.99 gives 32.47 and 1.2 × 8.99 gives
// 10.78, together 43.25.
test('the sample quotes have their states, and totals as the store computes them', async () => {
  const { porta, pedir } = abrir();
  const meus = await pedir(porta.meusOrcamentos());
  expect(meus.map(q => [q.number, q.state, q.totals.total, q.totals.quantityTotal])).toEqual([
    ['OR-2026-000296', 'VALID', '408.28', '55.25'],
    ['OR-2026-000251', 'CONVERTED', '86.74', '10'],
    ['OR-2026-000233', 'CANCELLED', '43.25', '3.7'],
    ['OR-2026-000287', 'PRICE_EXPIRED', '97.68', '25'],
    ['OR-2026-000188', 'EXPIRED', '403.84', '26'],
  ]);
});

// '147' is filled up to the code '000147', and the EAN of a pack brings the whole product. 'a' and
// '*' are too short to search by name, yet the validity still comes with the empty list.
test.each([
  ['147', ['p-cafe-base', 'p-cafe-fd10']],
  ['2000001000496', ['p-cafe-base', 'p-cafe-fd10']],
  ['FARDO', ['p-cafe-fd10', 'p-guarana-fd6', 'p-agua-fd6']],
  ['oleo de', ['p-oleo-base']],
  ['a', []],
  ['*', []],
])('%s finds %j', async (termo, achados) => {
  const { porta, pedir } = abrir();
  const { itens, validade } = await pedir(porta.buscarParaVender(termo));
  expect(itens.map(i => i.presentationId)).toEqual(achados);
  expect(validade).toMatchObject({ priceValidUntil: '2026-10-19', validUntil: '2026-10-26' });
});

test('a quote lives by the calendar, from its day to the midnight after its last', async () => {
  const { porta, pedir, item, novo } = abrir();
  const r = await pedir(porta.salvarOrcamento(novo(item('p-banana', '0.75'))));
  if (!r.ok) throw new Error(r.motivo);
  expect(r.data).toMatchObject({ number: 'OR-2026-000319', qrSvg: expect.any(String), barcodeSvg: expect.any(String) });
  // Moves the date and asks directly, without `pedir`, because reading one quote has no delay in
  // this store.
  const em = async (dia: number, hora: number) => {
    vi.setSystemTime(new Date(2026, 9, dia, hora));
    const q = await porta.orcamento(r.data.quoteId);
    return q.ok && q.data.state;
  };
  // Saved on the 16th, the price holds for three days, through the 19th, and the quote for ten,
  // through the 26th. Both change at 0:00 of the following day.
  expect([await em(19, 23), await em(20, 0), await em(26, 23), await em(27, 0)]).toEqual([
    'VALID',
    'PRICE_EXPIRED',
    'PRICE_EXPIRED',
    'EXPIRED',
  ]);
});

test('what the store refuses uses up no number', async () => {
  const { porta, pedir, item, novo, motivo } = abrir();
  const cafe = item('p-cafe', '1');
  const comTelefone = { ...novo(cafe), cliente: { nome: 'Ana', telefone: '1234567' } };
  // In order: no items, an unknown presentation, half a pack of coffee, and a phone of seven
  // characters where eight are the least.
  const recusas = [novo(), novo(item('p-cafe', '1', 'x')), novo(item('p-cafe', '1.5')), comTelefone];
  const motivos = [];
  for (const r of recusas) motivos.push(motivo(await pedir(porta.salvarOrcamento(r))));
  expect(motivos).toEqual([
    'O orçamento precisa de pelo menos um item.',
    'Um dos produtos não está mais à venda.',
    'Café torrado e moído 500 g: só vende em unidades inteiras.',
    'Confira o telefone do cliente.',
  ]);
  // Still 319, the first free number, after four refusals.
  expect(await pedir(porta.salvarOrcamento(novo(cafe)))).toMatchObject({ data: { number: 'OR-2026-000319' } });

  const cancelar = async (n: number, porque: string) => pedir(porta.cancelarOrcamento(`orc-app-${n}`, porque));
  expect(motivo(await cancelar(251, 'desistiu'))).toBe('Este orçamento já virou venda.');
  expect(motivo(await cancelar(296, ' a '))).toBe('Diga o motivo do cancelamento.');
  // This one was cancelled before: an empty reason is accepted and the first reason stays.
  expect(await cancelar(233, '')).toMatchObject({ data: { cancellation: { reason: 'Cliente desistiu da compra.' } } });
});

test('a reader finds the number in each drawing, as the PDF draws it', async () => {
  vi.useRealTimers();
  // Hands the reader the module bundled with the test, so that it does not have to fetch one.
  prepareZXingModule({ overrides: { locateFile: () => leitor } });
  // Paints dark strips on a white ground at four pixels to the module, then reads the picture. A
  // strip is one module high for the QR's rows and 32 for the bars.
  const ler = async (desenho: Faixas | null, alturaDaFaixa: number) => {
    if (!desenho) return null;
    const tela = createCanvas(desenho.modulos * 4, Math.max(desenho.modulos, alturaDaFaixa) * 4);
    const pincel = tela.getContext('2d');
    pincel.fillStyle = '#fff';
    pincel.fillRect(0, 0, tela.width, tela.height);
    pincel.fillStyle = '#000';
    for (const { x, y, largura } of desenho.faixas) pincel.fillRect(x * 4, y * 4, largura * 4, alturaDaFaixa * 4);
    const { data, width, height } = pincel.getImageData(0, 0, tela.width, tela.height);
    const [lido] = await readBarcodes(
      { data: new Uint8ClampedArray(data), width, height, colorSpace: 'srgb' },
      { formats: ['QRCode', 'Code128'] },
    );
    return lido?.text;
  };
  const numeros = Object.keys(QR_ORCAMENTO_DEMO);
  // Without this count an empty set of drawings would pass, as the loop would check nothing.
  expect(numeros).toHaveLength(27);
  for (const numero of numeros) {
    const qr = qrSeguro(QR_ORCAMENTO_DEMO[numero]);
    const barras = qrSeguro(BARRAS_ORCAMENTO_DEMO[numero]);
    // The QR holds the number as written; the bars hold it without hyphens, as in OR2026000319.
    expect([await ler(qr && lerQuadrados(qr), 1), await ler(barras && lerBarras(barras), 32)]).toEqual([
      numero,
      numero.replaceAll('-', ''),
    ]);
  }
});
