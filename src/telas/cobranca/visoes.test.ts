/*
 * Checks the collection views and the calculations behind them: order and search of the portfolio,
 * distances, the status chip, the estimated commission and the receipt. Most tests are tables
 * whose rows also fill the test's title. The customers come from small builders with neutral
 * defaults, so a row states only what matters to it.
 */
import { expect, test } from 'vitest';
import { distancia, distTexto, ordenarCarteira } from './carteira';
import { chipSituacao } from './carteira-visoes';
import type { ItemDaCarteira, ReciboDeCobranca } from './contrato';
import { comissaoEstimada } from './dia-visoes';
import { arquivoRecibo, mensagemRecibo, pdfRecibo } from './recibo-pdf';

/**
 * The name doubles as the customer's id. The overrides are spread one level deep, so a given
 * address replaces the default one whole.
 */
const item = (name: string, mudanca: Partial<ItemDaCarteira> = {}): ItemDaCarteira => ({
  customerId: name,
  fiscalEstablishmentId: 'fe',
  name,
  district: null,
  address: { street: null, number: null, geo: null },
  situation: 'A_VISITAR',
  returnOn: null,
  open: '100.00',
  overdue: '0.00',
  overdueDaysMax: 0,
  nextDueDate: null,
  blocked: false,
  ...mudanca,
});
/**
 * Street and longitude are fixed, so the distance between houses depends on latitude alone.
 */
const casa = (latitude: number) => ({
  address: { street: 'Rua São João', number: null, geo: { latitude, longitude: -60, accuracyMeters: null } },
});

/**
 * Zé and Ana are equally late, Eva is the latest and Bia is not late at all. Only Ana and Bia have
 * a position, and Ana has no district.
 */
const CARTEIRA = [
  item('Zé', { overdueDaysMax: 9, overdue: '10.00', district: 'Glória' }),
  item('Ana', { overdueDaysMax: 9, overdue: '90.00', ...casa(-3.2) }),
  item('Bia', { district: 'Glória', ...casa(-3.1) }),
  item('Eva', { situation: 'VOLTAR', district: "Caixa d'Água", overdueDaysMax: 30 }),
];
const aqui = { latitude: -3.1, longitude: -60, accuracyMeters: null };

// Customers without a position come after those with one, by lateness, and PERTO without a
// position of one's own falls back to lateness. Search ignores case, accents, outer spaces and the
// kind of apostrophe.
test.each([
  [{}, 'Eva,Ana,Zé,Bia'],
  [{ ordem: 'PERTO', aqui }, 'Bia,Ana,Eva,Zé'],
  [{ ordem: 'PERTO' }, 'Eva,Ana,Zé,Bia'],
  [{ ordem: 'BAIRRO' }, 'Ana,Eva,Zé,Bia'],
  [{ filtro: 'VOLTAR' }, 'Eva'],
  [{ busca: ' SAO joao' }, 'Ana,Bia'],
  [{ busca: 'gloria', filtro: 'A_VISITAR' }, 'Zé,Bia'],
  [{ busca: 'd’agua' }, 'Eva'],
] as const)('the portfolio by %j: %s', (como, nomes) => {
  // The row is spread last, so the empty row tests these defaults.
  const vista = { filtro: 'TODOS', ordem: 'ATRASO', busca: '', aqui: null, ...como } as const;
  expect(ordenarCarteira(CARTEIRA, vista).map(i => i.name)).toEqual(nomes.split(','));
});

// A distance under 1000 stays in metres even when rounding brings it to 1000.
test.each([
  [995, '1000 m'],
  [1000, '1,0 km'],
  [1549, '1,5 km'],
])('%d m reads "%s"', (metros, texto) => {
  expect(distTexto(metros)).toBe(texto);
  // Goes the other way round: the metres become degrees of latitude due north, and distancia must
  // give them back to within half a metre.
  expect(distancia(aqui, { ...aqui, latitude: aqui.latitude + metros / 111_194.93 })).toBeCloseTo(metros, 0);
});

// The rows show which state wins: blocked over received, and a day to come back over an overdue
// debt.
test.each<[Partial<ItemDaCarteira>, string | undefined]>([
  [{ blocked: true, situation: 'RECEBIDO' }, 'Bloqueado'],
  [{ situation: 'VOLTAR', returnOn: '2026-03-12', overdue: '1.00' }, 'Voltar 12/03'],
  [{ overdue: '1.00', overdueDaysMax: 1 }, 'Vencida · 1 dia'],
  [{ nextDueDate: '2026-03-10' }, 'Vence hoje'],
  [{ nextDueDate: '2026-03-11' }, 'A vencer 11/03'],
  [{}, undefined],
])('a customer with %j is "%s"', (mudanca, texto) => {
  // The tags are stripped to compare the visible text; a customer without a chip stays undefined.
  expect(chipSituacao(item('Ana', mudanca), '2026-03-10')?.replace(/<[^>]*>/g, '')).toBe(texto);
});

// Fractions of a cent are cut: 3% of 911.21 is 27.3363 and gives 27.33. The row with 1.15 catches
// binary floating point, where 1.15 * 100 falls just below 115 and cutting would lose a cent.
test.each([
  ['9.99', '2.5', '0.24'],
  ['1.15', '100', '1.15'],
  ['911.21', '3.00', '27.33'],
])('of R$ %s the commission at %s percent is R$ %s, never a cent more', (total, taxa, comissao) => {
  expect(comissaoEstimada(total, taxa)).toBe(comissao);
});

test('the paper tells what was paid, the message no amount', () => {
  const linha = {
    titleId: 't',
    reference: 'VD 1',
    number: 2,
    count: 5,
    dueDate: '2026-03-04',
    total: '459.90',
  } as const;
  // One line has fine and interest apart, one only their sum, and one no charges. Three times
  // 459.90 makes the total of 1379.70.
  const recibo: ReciboDeCobranca = {
    receiptId: 'r',
    number: 'PROV-0001',
    dayId: 'd',
    at: '2026-03-10T14:00:00Z',
    customer: { customerId: 'c', name: 'Raimunda' },
    fiscalEstablishmentId: 'fe',
    collector: { userId: 'o', displayName: 'Otavio' },
    lines: [
      { ...linha, principal: '450.00', fees: '9.90', fine: '9.00', interest: '0.90' },
      { ...linha, principal: '450.00', fees: '9.90' },
      { ...linha, principal: '459.90', fees: '0.00', fine: '0.00', interest: '0.00' },
    ],
    tenders: [{ method: 'CASH', amount: '1379.70', reference: null }],
    total: '1379.70',
    openAfter: '891.90',
    change: '20.30',
    pending: true,
    storeName: 'Mercado',
  };
  // Decoding byte by byte lets the text be searched inside the PDF, which requires it to be stored
  // uncompressed.
  const papel = new TextDecoder('latin1').decode(pdfRecibo(recibo));
  for (const texto of [
    'RECIBO DE PAGAMENTO PROV-0001',
    '1.379,70',
    '891,90',
    '20,30',
    'parcela 450,00 \xb7 multa 9,00 \xb7 juros 0,90',
    'parcela 450,00 + encargos',
    'SINCRONIZA',
  ])
    expect(papel).toContain(texto);
  // Two breakdowns for three lines, as the one without charges gets none.
  expect(papel.match(/parcela 4/g)).toHaveLength(2);
  expect(arquivoRecibo(recibo)).toBe('Recibo-PROV-0001.pdf');
  expect(mensagemRecibo(recibo)).toBe('Olá! Segue o seu recibo nº PROV-0001 da Mercado. Obrigado!');
});
