/*
 * Builds PDFs and reads them back with independent tools: pdf.js for texts, fonts and positions,
 * and a barcode reader for the rendered picture. Most tests pass the bytes through `abrir`, which
 * returns the texts at once and renders the page only when `olhar` is called. They share one
 * sample quote, whose two code drawings are filled in before the first test runs; the tests vary
 * it by spreading copies. The last test reads the raw bytes instead, to check the index of
 * objects.
 */
import { createCanvas } from '@napi-rs/canvas';
import { getDocument } from 'pdfjs-dist/legacy/build/pdf.mjs';
import { beforeAll, expect, test } from 'vitest';
import { prepareZXingModule as prepararLeitor, readBarcodes } from 'zxing-wasm/reader';
import leitor from 'zxing-wasm/reader/zxing_reader.wasm?url&inline';
import { prepareZXingModule as prepararEscritor, writeBarcode } from 'zxing-wasm/writer';
import escritor from 'zxing-wasm/writer/zxing_writer.wasm?url&inline';
import type { Orcamento } from '../porta/orcamento';
import { type MarcaDoPdf, pdfOrcamento } from './orcamento-pdf';
import { Folha, pdfDaFolha } from './pdf';

/** The page as another program sees it: its texts from the top and where they end, and what a scanner reads on it. */
const abrir = async (bytes: Uint8Array) => {
  // pdf.js may take over the buffer that it is given, so it gets a copy and the caller's bytes
  // stay usable.
  const pdf = await getDocument({ data: bytes.slice(), standardFontDataUrl: 'node_modules/pdfjs-dist/standard_fonts/' })
    .promise;
  const pagina = await pdf.getPage(1);
  // This loads the page's fonts into commonObjs; without it the lookup of the font names below
  // would fail.
  await pagina.getOperatorList();
  const { info } = await pdf.getMetadata();
  const { items } = await pagina.getTextContent();
  const textos = items.flatMap(i => ('str' in i && i.str.trim() ? [i] : []));
  // Texts on exactly the same baseline make one line. A Map keeps the order of insertion, so the
  // lines come in the order in which the page's texts were read.
  const linhas = new Map<number, string[]>();
  for (const { str, transform } of textos) linhas.set(transform[5], [...(linhas.get(transform[5]) ?? []), str]);

  const olhar = async () => {
    // Four pixels to a point keep the narrow bars legible to the scanner. `cor` takes points from
    // the top left and multiplies by the same 4, so the two must change together.
    const medida = pagina.getViewport({ scale: 4 });
    const tela = createCanvas(medida.width, medida.height);
    const pincel = tela.getContext('2d');
    // Node's canvas has all that drawing needs, though not all that the types ask of a browser's.
    await pagina.render({ canvas: null, canvasContext: Object(pincel), viewport: medida }).promise;
    const lidos = await readBarcodes(tela.toBuffer('image/png'), { formats: ['QRCode', 'Code128'] });
    return {
      codigos: lidos.map(l => `${l.format} ${l.text}`).sort(),
      cor: (x: number, y: number) => [...pincel.getImageData(x * 4, y * 4, 1, 1).data.slice(0, 3)],
    };
  };
  return {
    titulo: 'Title' in info && info.Title,
    largura: pagina.view[2],
    linhas: [...linhas.values()].map(l => l.join(' ')),
    fontes: [...new Set(textos.map(t => pagina.commonObjs.get(t.fontName).name))],
    fins: textos.map(t => Number((t.transform[4] + t.width).toFixed(1))),
    olhar,
  };
};

/**
 * `colunas` and `linhas` are the units in which `tracos` is written, one unit to a module of the
 * code.
 */
const desenho = (colunas: number, linhas: number, tracos: string) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${colunas} ${linhas}" width="30mm" height="30mm" shape-rendering="crispEdges"><rect width="100%" height="100%" fill="#fff"/><path d="${tracos}" fill="#000"/></svg>`;

/** The black rectangles of a real code, to be drawn the store's way. */
const retangulos = async (texto: string, format: 'QRCode' | 'Code128') =>
  [...(await writeBarcode(texto, { format, scale: 1 })).svg.matchAll(/M(\d+) (\d+)h(\d+)v(\d+)h/g)].map(
    ([, x, y, l, a]) => ({ x: Number(x), y: Number(y), l: Number(l), a: Number(a) }),
  );

const BRANCO = [255, 255, 255];
const PRETO = [0, 0, 0];
/**
 * Local time, with months counted from zero: 2 is March. The printed hour is thus expected to be
 * 14:05 whatever the machine's time zone.
 */
const criadoEm = new Date(2026, 2, 7, 14, 5);
const depois = (segundos: number) => new Date(criadoEm.getTime() + segundos * 1000);
/**
 * A new canvas paints in black. Fitted into the box of 42.52 points, 200 by 100 becomes 42.52 by
 * 21.26, which leaves 10.63 points blank above and below.
 */
const logo = createCanvas(200, 100);
logo.getContext('2d').fillRect(0, 0, 200, 100);
const marca: MarcaDoPdf = {
  nome: ' Mercado Lua ',
  razaoSocial: 'Lua Alimentos Ltda',
  logo: { jpeg: new Uint8Array(logo.toBuffer('image/jpeg')), largura: 200, altura: 100 },
};
/**
 * The values reach the limits of the layout: a code longer than 14 characters, a unit longer than
 * 4, an item with only an EAN, lines that do not start at 1, and an arrow that the fonts lack.
 */
const orcamento: Orcamento = {
  quoteId: 'q1',
  number: 'OR-2026-000188',
  state: 'VALID',
  createdAt: criadoEm.toISOString(),
  priceValidUntil: '2026-03-10',
  priceValidityDays: 3,
  validUntil: '2026-03-17',
  fiscalEstablishment: { fiscalEstablishmentId: 'f1', displayName: 'Mercado Lua', cnpj: '12345678000190' },
  customer: { name: 'Conceição Araújo', phone: '(85) 99999-0000' },
  seller: { displayName: 'Helena Prado' },
  items: [
    {
      line: 7,
      code: 'CODIGO-BEM-COMPRIDO',
      ean: null,
      quantity: '0.500',
      unit: 'PACOTE',
      unitPrice: '1249.90',
      lineTotal: '624.95',
      description: 'Queijo curado (24 meses) da serra da Canastra, peça inteira embalada',
    },
    {
      line: 8,
      code: null,
      ean: '96385074',
      quantity: '240',
      unit: 'UN',
      unitPrice: '0.10',
      lineTotal: '24.00',
      description: 'Bala',
    },
  ],
  totals: { itemCount: 2, quantityTotal: '240.500', total: '648.95' },
  observation: 'Entregar na “portaria” → bloco B',
  sale: null,
  cancellation: null,
};

beforeAll(async () => {
  // The WebAssembly is inlined by the import, so neither module has to fetch its file.
  prepararLeitor({ overrides: { locateFile: () => leitor } });
  prepararEscritor({ overrides: { locateFile: () => escritor } });
  // Splits each rectangle into squares of one module, row by row: in one 3 wide and 2 high, square
  // 4 lies at x + 1, y + 1.
  const quadrados = (await retangulos(orcamento.number, 'QRCode')).flatMap(({ x, y, l, a }) =>
    Array.from({ length: l * a }, (_, i) => `M${x + (i % l)} ${y + Math.floor(i / l)}h1v1h-1z`),
  );
  // Only the place and width of a bar matter; the height is set to the full 32 units.
  const barras = (await retangulos('OR2026000188', 'Code128')).map(({ x, l }) => `M${x} 0h${l}v32h-${l}z`);
  // The 29 and 143 columns suit codes of these very texts. A longer number may need more, and
  // these sizes would have to follow.
  orcamento.qrSvg = desenho(29, 29, quadrados.join(''));
  orcamento.barcodeSvg = desenho(143, 32, barras.join(''));
});

test('another program and a scanner read the whole quote', async () => {
  // 61 seconds is just over the minute after which the footer tells when the file was generated.
  const lido = await abrir(pdfOrcamento(orcamento, depois(61), marca));
  expect(lido.titulo).toBe('Orçamento OR-2026-000188');
  // 80 mm in points: 80 / 25.4 × 72.
  expect(lido.largura).toBe(226.77);
  expect(lido.linhas).toEqual([
    'MERCADO LUA',
    'Lua Alimentos Ltda',
    'CNPJ: 12.345.678/0001-90',
    'ORÇAMENTO OR-2026-000188',
    'Emitido em 07/03/2026 14:05',
    'Preços válidos até 10/03/2026',
    'Cliente: Conceição Araújo · (85) 99999-0000',
    'Vendedor: Helena Prado',
    'ITENS DO ORÇAMENTO',
    'Item Código Qtd. Un. V. unit. V. total',
    '07 CODIGO-BEM-COM 0,5 PACO 1.249,90 624,95',
    'QUEIJO CURADO (24 MESES) DA SERRA DA CANASTRA,',
    'PEÇA INTEIRA EMBALADA',
    '08 96385074 240 UN 0,10 24,00',
    'BALA',
    'Itens - 2 Qtd. total - 240,5',
    'TOTAL DO ORÇAMENTO R$ 648,95',
    'CONDIÇÕES DE PAGAMENTO',
    'À vista (dinheiro, Pix ou cartão) R$ 648,95',
    'Parcelamento e crediário: combine no caixa.',
    'OBSERVAÇÃO',
    'Entregar na “portaria” ? bloco B',
    'OR-2026-000188',
    'Bipe o QR ou o código de barras, ou diga o número no caixa.',
    'DOCUMENTO NÃO FISCAL',
    'Este orçamento não é comprovante de venda, não reserva estoque e',
    'não gera título a receber.',
    'Preços válidos até 10/03/2026 (3 dias). Após essa data, sujeitos',
    'a alteração.',
    'Powered by ARUVÉ Commerce',
    'OR-2026-000188 | Dia op. 07/03/2026 | Gerado 07/03/2026 14:06',
  ]);
  const { codigos, cor } = await lido.olhar();
  // Sorted, because the order in which the scanner finds the codes is not what is tested.
  expect(codigos).toEqual(['Code128 OR2026000188', 'QRCode OR-2026-000188']);
  // The logo, twice as wide as high, stands in the middle of its square.
  expect([12, 28.5, 44].map(y => cor(30, y))).toEqual([BRANCO, PRETO, BRANCO]);
});

// A blank brand name discards the whole brand, legal name and logo included. The legal name gets a
// line of its own only if it still differs once accents, case and spaces are evened out.
test.each<[string, Partial<Orcamento>, MarcaDoPdf | null, string[]]>([
  ['no brand', {}, null, ['MERCADO LUA', 'CNPJ: 12.345.678/0001-90']],
  ['a blank brand', {}, { ...marca, nome: ' ' }, ['MERCADO LUA', 'CNPJ: 12.345.678/0001-90']],
  [
    'a legal name that is the brand, spelt otherwise',
    {},
    { ...marca, nome: 'Café Lua', razaoSocial: 'CAFE  LUA ' },
    ['CAFÉ LUA', 'CNPJ: 12.345.678/0001-90'],
  ],
  [
    'an establishment that is no company',
    { fiscalEstablishment: { fiscalEstablishmentId: 'f1', displayName: 'Banca', cnpj: 'em registro' } },
    null,
    ['BANCA', 'CNPJ: em registro'],
  ],
])('heading with %s', async (_, partes, comMarca, linhas) => {
  // The quote is spread here and not in the table, because the table is built before beforeAll has
  // added the drawings.
  const lido = await abrir(pdfOrcamento({ ...orcamento, ...partes }, criadoEm, comMarca));
  // One line more than the heading is compared, so that a surplus line would show.
  expect(lido.linhas.slice(0, linhas.length + 1)).toEqual([...linhas, 'ORÇAMENTO OR-2026-000188']);
});

test('an amount that would run into its neighbour goes on below it', async () => {
  // At size 7.4 the total is 43.2 points wide, but only 40.5 are free beside the unit price: 42
  // between the column ends, less the gap of 1.5.
  const items = orcamento.items.slice(1).map(i => ({ ...i, unitPrice: '12345.67', lineTotal: '2962960.80' }));
  const lido = await abrir(pdfOrcamento({ ...orcamento, items }, criadoEm, null));
  expect(lido.linhas).toEqual(expect.arrayContaining(['08 96385074 240 UN 12.345,67', '2.962.960,80', 'BALA']));
});

test('what a quote lacks takes no line on the paper', async () => {
  const { barcodeSvg, ...resto } = orcamento;
  // The second piece is two modules wide, unlike the single squares of the sample. No code and no
  // hint to scan it are expected on the paper.
  const qrSvg = desenho(29, 29, 'M4 4h1v1h-1zM5 4h2v1h-2z');
  // Exactly 60 seconds does not count as later, so the footer has no time of generation.
  const lido = await abrir(pdfOrcamento({ ...resto, qrSvg, customer: null, observation: '' }, depois(60), null));
  const texto = lido.linhas.join('\n');
  expect(texto).toContain('Cliente: não identificado\n');
  expect(texto).not.toMatch(/OBSERVAÇÃO|Bipe|Gerado/);
  expect((await lido.olhar()).codigos).toEqual([]);
});

test('a page of another width, measured as other programs measure it', async () => {
  const f = new Folha();
  f.L = 595.28;
  f.M = 36;
  // The 95 characters from 32 to 126, so that the whole width table of each font is put to the
  // test.
  const todas = Array.from({ length: 95 }, (_, i) => String.fromCharCode(32 + i)).join('');
  for (const negrito of [false, true]) {
    f.espaco(12);
    // The text is placed by our own widths, while pdf.js measures its end by its own; a wrong
    // width would move the end away from 559.28.
    f.direita(`|${todas}ãÇé·–—`, f.L - f.M, 8, negrito);
  }
  f.par('Açúcar cristal '.repeat(20), 'R$ 1.234,56', 11);
  // An M at size 10 is 8.33 points wide and the column 523.28, so 62 fit and 8 go on to the next
  // line.
  f.linha('M'.repeat(70), 10);
  const lido = await abrir(pdfDaFolha(f, 'Revisão (A4)'));
  expect(lido.titulo).toBe('Revisão (A4)');
  expect(lido.largura).toBe(595.28);
  expect(lido.fontes).toEqual(['Helvetica', 'Helvetica-Bold']);
  expect(lido.linhas).toEqual([
    `|${todas}ãÇé·–—`,
    `|${todas}ãÇé·–—`,
    `${'Açúcar cristal '.repeat(6)}Açúcar R$ 1.234,56`,
    'M'.repeat(62),
    'M'.repeat(8),
  ]);
  // The third end belongs to the shortened name, which may stop anywhere; the fourth is the amount
  // at the right margin.
  expect(lido.fins.slice(0, 4)).toEqual([559.3, 559.3, expect.any(Number), 559.3]);
});

test('each entry in the index of the file points to its object', () => {
  // One character for each byte, so that positions in the string equal the byte offsets in the
  // index.
  const arquivo = Array.from(pdfDaFolha(new Folha(), 'Ação'), b => String.fromCharCode(b)).join('');
  const indice = Number(/startxref\n(\d+)\n%%EOF\n$/.exec(arquivo)?.[1]);
  const entradas = [...arquivo.slice(indice).matchAll(/^(\d{10}) 00000 n $/gm)];
  // Eight entries: the free one numbered 0, which the pattern above passes over, and seven
  // objects.
  expect(arquivo.slice(indice, indice + 9)).toBe('xref\n0 8\n');
  expect(entradas.map(([, onde]) => arquivo.slice(Number(onde)).split('\n', 1)[0])).toEqual(
    Array.from({ length: 7 }, (_, i) => `${i + 1} 0 obj`),
  );
  expect(arquivo).toContain('/MediaBox [0 0 226.77 16]');
  // A page without drawings still needs a stream, here of length 0.
  expect(arquivo).toContain('<< /Length 0 >>\nstream\n\nendstream');
});
