/*
 * Holds the rules of the short TV name to examples: which names are refused and why, how measures
 * are read, which hints appear and which words are cut. Most cases are tables of a catalogue name,
 * a TV name and the expected answer. Reasons are flattened to short strings and compared as whole
 * lists, so an extra reason or another order fails too.
 */
import { expect, test } from 'vitest';
import {
  TV_NAME_SPELLING_HINT,
  TV_NAME_UNITS,
  tvNameCheck,
  tvNameClean,
  tvNameCutLimit,
  tvNameCutMiddle,
  tvNameMeasures,
  tvNameMessage,
  tvNameSpellingHint,
  tvNameVeryDifferent,
} from './nome-na-tv.ts';

/** Why a short name may not be saved: each reason in a word, with what it names. */
const bloqueios = (catalogo: string | null, naTv: string, tabela = TV_NAME_UNITS) =>
  tvNameCheck(catalogo, naTv, tabela).map(b =>
    [b.kind, ...Object.entries(b).flatMap(([campo, valor]) => (campo === 'kind' ? [] : [valor]))].join(' '),
  );

// Measures are compared after conversion, so 0,5 KG is 500G, and count and content may stand
// apart, as in `840G 4X`. A point is a decimal sign: 1.000MG is 1 mg. The loose 1 after `1 KG`
// passes because the catalogue's own 1KG already holds that number. The catalogue's promotion may
// be dropped, and a name with nothing visible in it is not checked.
test.each([
  ['LEITE INTEGRAL 1L', 'LEITE 1000ML'],
  ['CAFE 500G', 'CAFE 0,5 KG'],
  ['AGUA 6X1,5L', 'AGUA 6 X 1500 ML'],
  ['COPO 6 UN', 'COPO 6X'],
  ['ACUCAR 1KG', 'ACUCAR 1 KG 1'],
  ['CERVEJA LT 350ML', 'CERVEJA LATA 350ML'],
  ['BISCOITO 4X840G', 'BISCOITO 4 X 840G'],
  ['BISCOITO 4X840G', 'BISCOITO C/4 840G'],
  ['BISCOITO 4X840G', 'BISCOITO 4 UN 840G'],
  ['BISCOITO 4X840G', 'BISCOITO 840G 4X'],
  ['SAL 1.000MG', 'Sal 1 mg'],
  ['DETERGENTE 500ML 20% GRÁTIS', 'DETERGENTE 500ML 20 % gratis'],
  ['DETERGENTE 500ML 20% GRÁTIS', 'DETERGENTE 500ML'],
  ['PÃO 50% INTEGRAL', 'PAO 50 % INTEGRAL'],
  ['ARROZ 5KG', ' \u0007\u00a0'],
  [null, 'ARROZ'],
])('%j may be called %j', (catalogo, naTv) => {
  expect(bloqueios(catalogo, naTv)).toEqual([]);
});

// One mistake may give several reasons, but a measure already reported for its multiplier is not
// also reported as missing. 1.000G is one gram, hence not 1KG. New cents count as a price and not
// again as a number. `ARROZ ` and 54 letters make exactly 60, which is still allowed. The blank at
// the end of `NOVO 500G ` is a null catalogue measure.
test.each([
  ['ARROZ 1,25KG', 'ARROZ 1,3KG', ['NOVO 1,3KG 1,25KG', 'FALTA 1,25KG']],
  ['AGUA 1L', 'AGUA 1KG', ['NOVO 1KG 1L', 'FALTA 1L']],
  ['FARINHA 1KG', 'FARINHA 1.000G', ['NOVO 1.000G 1KG', 'FALTA 1KG']],
  ['BISCOITO 4X840G', 'BISCOITO 840G', ['MULTIPLICADOR 4X840G 4']],
  ['BISCOITO 4X840G', 'BISCOITO 3360G', ['MULTIPLICADOR 4X840G 4', 'NOVO 3360G 4X840G']],
  ['BISCOITO 4X840G', 'BISCOITO 4X', ['FALTA 4X840G']],
  ['KIT 2X90G 2X50ML', 'KIT 50ML', ['MULTIPLICADOR 2X90G 2']],
  ['COPO 6 PC', 'COPO 6X', ['NOVO 6X 6PC', 'FALTA 6PC']],
  ['DETERGENTE 500ML', 'DETERGENTE 500ML 20% GRATIS', ['PROMO_EMBALAGEM 20% GRATIS']],
  ['SABAO 750G', 'SABAO 750G Leve  3 pague 2', ['PROMO_EMBALAGEM LEVE 3 PAGUE 2']],
  ['DETERGENTE 500ML 20% GRÁTIS', 'DETERGENTE 500ML 20%', ['PRECO', 'NUMERO 20']],
  ['SABAO EM PO 1KG', 'SABAO EM PO 1KG 20% OFF', ['PRECO', 'NUMERO 20']],
  ['PAO 50%', 'PAO 50%OFF', ['PRECO']],
  ['OLEO 900ML', 'OLEO 900ML R$ 6,99', ['PRECO']],
  ['ACUCAR 1KG', 'ACUCAR 1KG 2 2', ['NUMERO 2']],
  ['BOLO DE CENOURA', 'BOLO 500G 500 G', ['NOVO 500G ']],
  ['ARROZ', `ARROZ ${'A'.repeat(54)}`, []],
  ['ARROZ', `ARROZ ${'A'.repeat(55)}`, ['LONGO']],
])('%j may not be called %j', (catalogo, naTv, esperados) => {
  expect(bloqueios(catalogo, naTv)).toEqual(esperados);
});

test('the table decides what is equal', () => {
  const tabela = { ...TV_NAME_UNITS, multiplierRequired: false, percentAlsoNewNumber: false, extraContentWords: [] };
  expect(bloqueios('COPO 6X', 'COPO 20%', tabela)).toEqual(['PRECO']);
  // An empty word list falls back to GRATIS alone, so `20% A MAIS` is read as a plain discount and
  // not as a promotion of the packaging.
  expect(bloqueios('COPO', 'COPO 20% A MAIS', tabela)).toEqual(['PRECO']);
  expect(bloqueios('COPO 6X', 'COPO 20%')).toEqual(['PRECO', 'MULTIPLICADOR 6X 6', 'NUMERO 20']);
});

// The list follows the passes of the reader, not the text: first multiples, then quantities, then
// `C/12`, then `4X`. Each pass blanks what it took, so that `6 X 1,50 L` is not read again as 1,50
// L.
test('each measure has the key by which it is compared', () => {
  expect(tvNameMeasures('Água c / 12 e 4x e 6 X 1,50 L e 2 un')).toEqual([
    { key: '6X1500ML', raw: '6X1,50L', unit: 'ML', inner: '1500ML', count: '6' },
    { key: '2X', raw: '2UN', unit: 'UN', count: '2' },
    { key: '12X', raw: 'C/12', unit: 'UN', count: '12' },
    { key: '4X', raw: '4X', unit: 'UN', count: '4' },
  ]);
  // The decimal point moves over the digits and needless zeros go: 0,050KG becomes 50G.
  expect(tvNameMeasures('500MG 0,050KG 007CM').map(m => m.key)).toEqual(['0,5G', '50G', '7CM']);
});

test('each reason says what to do', () => {
  const dizer = (catalogo: string, naTv: string) => tvNameCheck(catalogo, naTv).map(tvNameMessage);
  expect(dizer('BISCOITO 4X840G', 'BISCOITO 840G')).toEqual([
    'O cadastro é de 4 pacotes (4X840G). A TV precisa mostrar o 4X.',
  ]);
  // The catalogue has no volume to set against 5L, so the message names its first measure. The 20G
  // is known as the content of the package.
  expect(dizer('BOLO 1X20G', 'BOLO 5L 20G')).toEqual([
    'O cadastro é de 1 pacote (1X20G). A TV precisa mostrar o 1X.',
    'O cadastro diz "1X20G". O nome da TV não pode dizer "5L".',
  ]);
  expect(dizer('BOLO', 'BOLO 500G')).toEqual([
    'O cadastro não tem "500G". Para a medida ir para a TV, corrija o nome no cadastro.',
  ]);
});

test('old forms of a unit get a hint, the same letters alone do not', () => {
  expect(['CAFE 500GR', 'REFRI 2 lt'].map(n => tvNameSpellingHint(n))).toEqual(Array(2).fill(TV_NAME_SPELLING_HINT));
  // LT counts as a unit only after a number; before 350ML it is just a word.
  expect(['CAFE 500 G', 'CERVEJA LT 350ML', ' '].map(n => tvNameSpellingHint(n))).toEqual([null, null, null]);
});

// A word matches when a catalogue word begins with it, not the other way round: REFRI fits
// REFRIGERANTE, but CHOCOLATE does not fit CHOC. Words under three letters don't count, so `PA 2L`
// leaves nothing to compare and gives false.
test.each([
  ['REFRIGERANTE COLA 2L', 'REFRI COLA 2L', false],
  ['REFRIGERANTE COLA 2L', 'BEBIDA GASOSA 2L', true],
  ['FRANGO', 'FRG', true],
  ['CHOC', 'CHOCOLATE', true],
  ['PA 2L', 'BEBIDA', false],
  ['FRANGO', ' ', false],
])('%j called %j is very different: %j', (catalogo, naTv, esperado) => {
  expect(tvNameVeryDifferent(catalogo, naTv)).toBe(esperado);
});

// The word nearest the middle goes first, and of two equally near the later one: AMERICANO before
// FRANGO. Neighbouring gaps share one `…`, while LATA, behind the fixed `400 G`, gets its own. LT
// stays because a number follows it. Asking for more words than may go removes just those that
// may.
test.each([
  ['CX DE FRANGO AMERICANO CONGELADO 20KG', 4, 1, 'CX DE FRANGO … CONGELADO 20KG'],
  ['CX DE FRANGO AMERICANO CONGELADO 20KG', 4, 2, 'CX DE … CONGELADO 20KG'],
  ['CX DE FRANGO AMERICANO CONGELADO 20KG', 4, 4, 'CX … 20KG'],
  ['LEITE EM PO INTEGRAL 400 G LATA', 4, 4, 'LEITE … 400 G …'],
  ['A B C D', 3, 1, 'A B … D'],
  ['A B C D', 3, 5, 'A …'],
  ['CERVEJA LT 350ML', 0, 3, 'CERVEJA LT 350ML'],
  ['ARROZ 5 KG.', 0, 1, 'ARROZ 5 KG.'],
  ['  ARROZ   TIPO 1 ', 1, 0, 'ARROZ TIPO 1'],
  ['', 0, 1, ''],
])('of %j %i words may go; without %i it reads %j', (nome, limite, quantas, cortado) => {
  expect([tvNameCutLimit(nome), tvNameCutMiddle(nome, quantas)]).toEqual([limite, cortado]);
});

// Control characters become blanks before blanks are joined, so they part words and don't glue
// them together.
test('a name is cleaned of what no screen can show', () => {
  expect(['\tPÃO\u0000 \u00a0DE  SAL\n', '\u007f', undefined].map(tvNameClean)).toEqual(['PÃO DE SAL', null, null]);
});
