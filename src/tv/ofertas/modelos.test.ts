/*
 * Checks the way from a screen record to its markup: which offers are in force, how they are split
 * into pages, and what the drawn page says about dates and prices. Most cases build a record with
 * `tela` and `oferta`, change a few fields and read the page through `lido`, so they depend on the
 * words and not on the tags around them. The countdown, the store's colour and the store's images
 * are compared on the markup itself.
 */
import { expect, test } from 'vitest';
import { AGORA, fimDoDia, oferta, tela, varias } from './exemplo';
import { desenharTv, ofertasDoModelo, paginasDaTv, telaNeutra } from './modelos';
import { relogio } from './relogio';
import type { OfertaNaTela, TelaDeOfertas } from './tela';

const HORA = 3_600_000;
/**
 * Closing tags and the small inline ones vanish without a trace, so that a price split over
 * several tags reads as one piece, such as R$24,90. Any other tag leaves a bar, which keeps
 * neighbouring texts apart.
 */
const lido = (t: TelaDeOfertas, pagina = 0) =>
  desenharTv(t, pagina)
    .html.replace(/<(small|b|s|span class="(rs|ct|un)")>|<\/[^>]*>/g, '')
    .replace(/<[^>]*>/g, '|')
    .replace(/\s+/g, ' ');

test('only what holds at this instant is shown, and a flash offer ends within a day', () => {
  const nomes = (t: TelaDeOfertas) => ofertasDoModelo(t).lista.map(o => o.nome);
  // The start counts as inside the period and the end as outside. For V4 exactly 24 hours still
  // qualifies and one millisecond more does not; the two offers with the same end are then put in
  // order by name.
  const ofertas = [
    oferta({ nome: 'acabou agora', fim: AGORA }),
    oferta({ nome: 'começa agora', inicio: AGORA }),
    oferta({ nome: 'ainda não', inicio: AGORA + 1 }),
    oferta({ nome: 'Óleo', fim: AGORA + 24 * HORA }),
    oferta({ nome: 'nata', fim: AGORA + 24 * HORA }),
    oferta({ nome: 'um instante a mais', fim: AGORA + 24 * HORA + 1 }),
    oferta({ nome: 'logo', fim: AGORA + HORA }),
  ];
  expect(nomes(tela({ ofertas }))).toEqual(['começa agora', 'Óleo', 'nata', 'um instante a mais', 'logo']);
  expect(nomes(tela({ ofertas, modelo: 'V4' }))).toEqual(['logo', 'nata', 'Óleo']);
});

// Seventeen offers are cut by the size of a page, and the last page takes the rest. A list holds
// 8, or 10 on V6. A setting of '0' is refused, since it would divide by zero, and V3 falls back to
// its 12.
test.each([
  [{ modelo: 'V1', porTela: { V1: 'LISTA' } }, 'V1', [8, 8, 1]],
  [{ modelo: 'V6', porTela: { V6: 'LISTA' } }, 'V6', [10, 7]],
  // Without a flash offer V4 shows the grid of V1, whatever V1 itself is set to.
  [{ modelo: 'V4', porTela: { V1: '1', V4: '1' } }, 'V1', [4, 4, 4, 4, 1]],
  [{ modelo: 'V3', porTela: { V3: '0' } }, 'V3', [12, 5]],
] satisfies [Partial<TelaDeOfertas>, string, number[]][])('%j', (t, modelo, tamanhos) => {
  const { pgs, ...r } = paginasDaTv(tela({ ofertas: varias(17), ...t }));
  expect([r.modelo, pgs.map(p => p.length)]).toEqual([modelo, tamanhos]);
});

test('the page number goes round in both directions', () => {
  const t = tela({ ofertas: varias(9).map((o, i) => ({ ...o, nome: `oferta ${i}` })) });
  // Where nine offers make three pages, 5 and -1 both come to index 2, the last. The remainder of
  // a negative number is negative in JavaScript, so `desenharTv` adds the page count before it
  // takes the remainder again.
  for (const pagina of [5, -1]) expect(lido(t, pagina)).toContain('oferta 8');
});

test.each([
  ['several until one day', {}, varias(2), 'Ofertas válidas até 06/12/2026.'],
  ['while stocks last', { frase: 'ESTOQUE' }, [oferta()], 'até 06/12/2026 ou enquanto durar o estoque desta loja.'],
  [
    'two last days',
    {},
    [oferta(), oferta({ fim: fimDoDia(7) })],
    'até 07/12/2026|Cada oferta vale até a data indicada nela.',
  ],
  ['one that is limited', {}, [oferta({ limite: 3 })], 'até 06/12/2026, limitada a 3 unidades nesta loja.'],
  ['limited among others', {}, [oferta({ limite: 3 }), oferta()], 'limitada a 3 unidades nesta loja|'],
  ['by weight', {}, [oferta({ unidade: 'KG', inicio: AGORA })], 'Válida de 04/12 a 06/12'],
  ['nothing says until when', { frase: 'ESTOQUE' }, [oferta({ fim: null })], 'Oferta válida enquanto durar o estoque'],
  ['a flash offer', { modelo: 'V4' }, [oferta({ fim: fimDoDia(4) })], 'Oferta válida hoje até 23h59.'],
  [
    'a highlight at its promotion price beside one at the normal price',
    { mostrar: 'DESTAQUES' },
    [oferta(), oferta({ fim: null })],
    'até 06/12/2026|ARROZ 5 KG|R$24,90|Cada oferta vale',
  ],
] satisfies [string, Partial<TelaDeOfertas>, OfertaNaTela[], string][])('until when: %s', (_, t, ofertas, texto) => {
  // Runs of bars and spaces shrink to one bar, so the expected texts don't depend on how deep the
  // elements are nested.
  expect(lido(tela({ ofertas, ...t })).replace(/[ |]*\|[ |]*/g, '|')).toContain(texto);
});

test('highlights at their normal price promise no date', () => {
  const t = tela({ mostrar: 'DESTAQUES', ofertas: [oferta({ fim: null })] });
  for (const modelo of ['V1', 'V3', 'V5'] as const) expect(lido({ ...t, modelo })).not.toMatch(/válid|até|de R\$/i);
});

test('prices are exact, and an earlier one is shown only when it was higher', () => {
  expect(lido(tela({ ofertas: [oferta({ por: 2500.5, de: '2500.50' })] }))).toMatch(/R\$2500,50/);
  // The two prices are equal in value though one is a string and the other a number; comparing
  // them as text would show a false reduction.
  expect(lido(tela({ ofertas: [oferta({ por: '1.10', de: 1.1 })] }))).not.toContain('de R$');
  const caro = lido(tela({ porTela: { V1: '1' }, ofertas: [oferta({ por: '0.07', de: '1000' })] }));
  expect(caro).toContain('de R$ 1000,00');
  expect(caro).toContain('Você economiza R$ 999,93');
});

// The player replaces the screen when its text is another one.
test('the screen of a countdown is the same one a second later', () => {
  // Only the fixed start and end go into the markup, never the time that is left.
  const t = tela({ modelo: 'V4', ofertas: [oferta({ inicio: AGORA - HORA, fim: AGORA + HORA })] });
  expect(desenharTv({ ...t, agora: AGORA + 1000 }, 0).html).toBe(desenharTv(t, 0).html);
});

// Part of a second is dropped, so 3.9 reads 03. From a full day on, days push out the seconds.
// Time that has run out stays at zero instead of going negative. The percentage is the part
// already gone: 6 of 8 hours give 75, and without a start there is none.
test.each([
  [((1 * 60 + 2) * 60 + 3.9) * 1000, null, '01HORAS:02MIN:03SEG', null],
  [24 * HORA, null, '01DIAS:00HORAS:00MIN', null],
  [-5, AGORA - HORA, '00HORAS:00MIN:00SEG', 100],
  [2 * HORA, AGORA - 6 * HORA, '02HORAS:00MIN:00SEG', 75],
])('%i ms are left', (resta, inicio, texto, pct) => {
  const { caixas, ...r } = relogio(AGORA + resta, inicio, AGORA);
  expect([caixas.replace(/<[^>]*>/g, ''), r.pct]).toEqual([texto, pct]);
});

test.each([
  ['#0e4fa8', 't-azul"'],
  ['#FF8800', 't-vermelho" data-cor="#FF8800"'],
  ['#f0e68c', 't-amarelo" data-cor="#F0E68C"'],
  ['red" onload="x', 't-vermelho"'],
])('a store colour %s', (cor, classe) => {
  expect(telaNeutra({ nome: '', sigla: '' }, 'VERMELHO', false, '', cor).html).toContain(`neutra ${classe}`);
});

// The width is 10% of 1920, so 192 px, and a ratio of 0 counts as 1, so the height is 192 px too,
// 17.778% of 1080. The left edge asked for, 1824, is pulled back to 1920 - 192 = 1728, which is
// 90%; the top goes back to 888, or 82.222%.
test('a store image never leaves the screen, and a fifth is not drawn', () => {
  const fora = { url: 'f.png', logo: false, x: 950, y: 990, w: 100, ar: 0 };
  const { html } = desenharTv(tela({ imagens: Array.from({ length: 5 }, () => fora) }), 0);
  expect(html.match(/data-x="90.000" data-y="82.222"\s+data-w="10.000" data-h="17.778"/g)).toHaveLength(4);
});
