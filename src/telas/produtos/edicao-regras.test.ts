/*
 * Checks how an edit is built from a sheet, turned into the input for a save, listed as review
 * lines, and brought up to date with a newer sheet. The tests build an edit from one fixed sheet,
 * overwrite some of its fields and read the result through two helpers: one unwraps the input, the
 * other flattens the changes into strings. The edit is changed in place, so the order of steps
 * inside a test matters.
 */
import { expect, test } from 'vitest';
import type { FichaDoProduto } from './contrato';
import {
  acompanharFicha,
  edicaoDaFicha,
  entradaDaEdicao,
  type Mudanca,
  mudancasDaEdicao,
  novaApresentacao,
} from './edicao-regras';
import type { CamposDaEdicao, Edicao } from './estado';

const pacote = (presentationId: string, resto = {}) => ({
  presentationId,
  kind: 'ADDITIONAL',
  active: true,
  name: 'CX 12',
  unit: 'cx',
  factor: '12',
  price: '49.9',
  codes: [],
  ...resto,
});

/**
 * Of the three packages just "cx" reaches the form, numbered 0: the base one and the inactive one
 * are filtered out. The cost has four decimals and the NCM has dots, so a value rewritten by the
 * form would show.
 */
const FICHA: FichaDoProduto = {
  productId: 'p1',
  sku: '000123',
  description: 'CAFÉ 500G',
  shortDescription: 'CAFÉ',
  baseUnit: 'un',
  fractionalSale: false,
  fractionalOwn: false,
  capabilitiesSource: 'PRODUCT',
  group: { groupId: 'g1' },
  brand: null,
  price: '19.9',
  cost: '12.3456',
  fiscal: { ncm: '0901.21.00', cest: null, origin: '0', cfopOut: '5102', complete: true, classTrib: '000001' },
  traceability: { controlLot: true },
  photo: false,
  presentations: [
    pacote('base', { kind: 'BASE', codes: [{ type: 'EAN13', value: '7891000100103' }] }),
    pacote('cx'),
    pacote('velha', { active: false }),
  ],
};

const editar = (campos: Partial<CamposDaEdicao> = {}, ficha: Partial<FichaDoProduto> = {}) => {
  const e = edicaoDaFicha({ ...FICHA, ...ficha });
  // Goes straight into the fields, as typing would leave them, but without recalculating the
  // markup.
  Object.assign(e.campos, campos);
  return e;
};
const entrada = (e: Edicao) => {
  const lida = entradaDaEdicao(e);
  // Fails the test with the refusal's own sentence; a refusal may also come without one.
  if ('falta' in lida) throw new Error('frase' in lida.falta ? lida.falta.frase : '');
  return lida.entrada;
};
const escrita = ({ oQue, trocas = [], texto = '' }: Mudanca) =>
  `${oQue}: ${trocas.map(t => `${t.campo ? `${t.campo} ` : ''}${t.antes} → ${t.agora}`).join(' · ')}${texto}`;
const linhas = (e: Edicao) => mudancasDaEdicao(e).map(escrita);

test('what nobody touched goes back as it came, and is no change', () => {
  // Trimmed, this equals the form's text for 19.9, so the sheet's own "19.9" goes back and not
  // "19.90".
  const e = editar({ preco: ' 19,90 ' });
  expect(linhas(e)).toEqual([]);
  expect(entrada(e)).toEqual({
    description: 'CAFÉ 500G',
    shortDescription: 'CAFÉ',
    baseUnit: 'un',
    fractionalSale: false,
    fractionalOwn: false,
    group: { groupId: 'g1' },
    brand: null,
    mainCode: { type: 'EAN13', value: '7891000100103' },
    price: '19.9',
    cost: '12.3456',
    fiscal: {
      ncm: '0901.21.00',
      cest: null,
      origin: '0',
      cfopOut: '5102',
      cfopIn: null,
      cstCsosn: null,
      pis: null,
      cofins: null,
      taxableUnit: null,
      classTrib: '000001',
    },
    traceability: { controlLot: true },
    presentations: [{ presentationId: 'cx', name: 'CX 12', unit: 'cx', factor: '12', code: null, price: '49.9' }],
    initialStock: null,
  });
});

const FRACIONA = 'Venda: inteiro → fraciona (o caixa aceita 0,5)';
const KG = 'Unidade: UN → KG — a unidade muda daqui pra frente; vendas e estoque antigos ficam como estão';
// Sold in fractions because of its group, or at a store that has no mark for the single product yet.
const [DO_GRUPO, SEM_MARCA] = ['GROUP', 'PRODUCT'].map(capabilitiesSource => ({
  fractionalSale: true,
  fractionalOwn: undefined,
  capabilitiesSource,
}));
// In the first two rows unit and mark stay the same, so the sheet's fractional values go back as
// they are. KG sells in fractions by itself: an own mark is sent as false if the sheet had one,
// and left out if it had none. The last row also loses the note about old sales, because the
// product has no movement.
test.each<[string, Partial<FichaDoProduto> | undefined, Partial<CamposDaEdicao>, object, string[]]>([
  ['a typo', DO_GRUPO, { descricao: 'CAFÉ' }, { fractionalSale: true }, ['Descrição: CAFÉ 500G → CAFÉ']],
  ['a typo', SEM_MARCA, { descricao: 'CAFÉ' }, { fractionalSale: true }, ['Descrição: CAFÉ 500G → CAFÉ']],
  ['the mark', {}, { fracionar: '1' }, { fractionalSale: true, fractionalOwn: true }, [FRACIONA]],
  ['the unit', { fractionalOwn: undefined }, { unidade: 'KG' }, { baseUnit: 'kg', fractionalSale: true }, [KG]],
  [
    'the unit',
    { fractionalSale: true, fractionalOwn: true, hasMovement: false },
    { unidade: 'KG' },
    { baseUnit: 'kg', fractionalSale: true, fractionalOwn: false },
    ['Unidade: UN → KG'],
  ],
])('fractions, when %s of %j changes to %j', (_, ficha, campos, esperada, mudancas) => {
  const e = editar(campos, ficha);
  const { fractionalOwn, ...resto } = entrada(e);
  expect({ ...resto, ...(fractionalOwn !== undefined && { fractionalOwn }) }).toMatchObject(esperada);
  // toMatchObject ignores extra keys, so a mark that should be absent needs this check of its own.
  expect(fractionalOwn).toBe('fractionalOwn' in esperada ? esperada.fractionalOwn : undefined);
  expect(linhas(e)).toEqual(mudancas);
});

test('the review lists each change, those of packages too', () => {
  const e = editar({ preco: '1.234,5', custo: '', ncm: '' });
  const [cx] = e.aps;
  // Twelve digits 789100010010 give the check digit 3, as on the base code. This one ends in 4,
  // hence the type INTERNAL expected below.
  Object.assign(cx ?? {}, { nome: 'CX', codigo: '7891000100104' });
  e.aps.push({ ...novaApresentacao(7), nome: 'FARDO', fator: '6', preco: '' });
  expect(linhas(e)).toEqual([
    'Custo: R$ 12,35 → —',
    'Preço: R$ 19,90 → R$ 1.234,50',
    'NCM: 09012100 → —',
    'CX 12: nome CX 12 → CX · código — → 7891000100104',
    'Nova: FARDO · fator 6 · sem código · —',
  ]);
  expect(entrada(e)).toMatchObject({
    price: '1234.50',
    cost: null,
    fiscal: { ncm: null },
    presentations: [{ code: { type: 'INTERNAL' } }, { presentationId: null, unit: 'cx', price: null }],
  });
  e.aps = [];
  // The line carries the name from the sheet, not the "CX" typed above.
  expect(linhas(e)).toContain('Sai: CX 12');
});

// Each row breaks one thing, since reading stops at the first refusal: description, price, cost,
// then the packages in order.
test.each([
  [{ descricao: ' ' }, {}, 'Escreva a descrição do produto.'],
  [{ preco: '1,999' }, {}, 'Preço de venda inválido.'],
  [{ custo: 'x' }, {}, 'Custo inválido.'],
  [{}, { nome: '' }, 'Dê um nome a cada apresentação (ex.: CX 12).'],
  [{}, { fator: '0' }, 'Fator da apresentação "CX 12" inválido.'],
  [{}, { fator: '1.000' }, 'O ponto de 1.000 confunde. Escreva 1000 ou 1,000.'],
  [{}, { preco: '1,2,3' }, 'Preço da apresentação "CX 12" inválido.'],
])('%j with a package of %j is refused', (campos, ap, frase) => {
  const e = editar(campos);
  Object.assign(e.aps[0] ?? {}, ap);
  expect(entradaDaEdicao(e)).toMatchObject({ falta: { frase } });
});

test('what was not touched follows the store, also where somebody else took a package off or added one', () => {
  const e = editar({ descricao: 'CAFÉ TORRADO' });
  acompanharFicha(e, {
    ...FICHA,
    description: 'CAFÉ MOÍDO',
    price: '21.90',
    presentations: [pacote('nova', { name: 'FD 6', factor: '6' })],
  });
  // The markup comes from the cost as the form shows it: 21.90 / 12.35 gives 77,3, while 12.3456
  // would give 77,4.
  expect(e.campos).toMatchObject({ descricao: 'CAFÉ TORRADO', preco: '21,90', markup: '77,3' });
  // The untouched "cx" had number 0 and is gone; the new package takes 1, as numbers are not used
  // again.
  expect(e.aps.map(ap => [ap.n, ap.nome])).toEqual([[1, 'FD 6']]);
  expect(linhas(e)).toEqual(['Descrição: CAFÉ MOÍDO → CAFÉ TORRADO']);
  expect(entrada(e).price).toBe('21.90');
});
