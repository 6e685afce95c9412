/*
 * Checks the rules of the customer form without a screen or a store: which input is refused, what
 * a save would send, and what counts as unchanged afterwards. Most tests open a stored customer
 * through `editar`, type over some fields and look at the refusal or the changes. The last two
 * start from a new customer, one with random input and one for the credit fields.
 */
import fc from 'fast-check';
import { expect, test } from 'vitest';
import type { CadastroDoCliente } from '../../porta/cliente';
import { CAMPOS_VAZIOS, type Campos, type NomeDoCampo } from './estado';
import {
  aplicarCep,
  cadastroDoNovo,
  documentoValido,
  edicaoDoCliente,
  entradaDoCredito,
  entradaDoNovo,
  guardarDados,
  mudancasDoCliente,
  novoCliente,
  recusaDoCliente,
  recusaDoCredito,
} from './regras';

/** An old record: some fields are missing, and others hold what the form would refuse today. */
const GUARDADO: CadastroDoCliente = {
  version: 7,
  type: 'INDIVIDUAL',
  name: 'Dona Zilda',
  hasDocument: true,
  phone: '3633',
  email: 'zilda',
  address: {
    zipCode: '69050-010',
    street: 'Rua 14',
    number: '27',
    complement: 'APTO 301',
    district: null,
    city: 'Manaus',
    state: 'am',
    reference: null,
  },
  employment: null,
  limit: { amount: '50', version: 2 },
  permissao: 'DIRETO',
  limite: 'DIRETO',
};

/**
 * `mudou` alters the stored record before the form opens, `campos` what is typed afterwards. The
 * clone keeps the cases from sharing the nested objects of `GUARDADO`.
 */
const editar = (campos: Partial<Campos>, mudou: Partial<CadastroDoCliente> = {}) => {
  const e = edicaoDoCliente('c1', structuredClone({ ...GUARDADO, ...mudou }));
  Object.assign(e.campos, campos);
  return e;
};
const mudancas = (campos: Partial<Campos>, mudou?: Partial<CadastroDoCliente>) => {
  const e = editar(campos, mudou);
  return e.edita && mudancasDoCliente(e, e.edita);
};

// For 111444777 the weighted sum is 162, which leaves 8 when divided by 11, so the first check
// digit is 11 - 8 = 3. With that 3 added the sum is 204, the remainder 6 and the second digit 5.
// Eleven ones also pass this arithmetic, so they need the separate test for repeated digits.
test.each([
  ['111.444.777-35', 'INDIVIDUAL', true],
  ['11144477734', 'INDIVIDUAL', false],
  ['11111111111', 'INDIVIDUAL', false],
  ['11144477735', 'COMPANY', false],
  ['11.222.333/0001-81', 'COMPANY', true],
  ['11222333000180', 'COMPANY', false],
  // Its first check digit is 10 by the sum, which is written as 0.
  ['10000000108', 'INDIVIDUAL', true],
] as const)('document %s of %s: %s', (documento, tipo, vale) => {
  expect(documentoValido(documento, tipo)).toBe(vale);
});

// The stored phone and e-mail would both be refused if typed today, yet a new street passes
// because neither is sent. Emptying the phone passes too, as that clears it.
test('of a stored customer only what a save would send is checked', () => {
  const recusa = (campos: Partial<Campos>) => recusaDoCliente(editar(campos))?.campo ?? null;
  const casos: [Partial<Campos>, NomeDoCampo | null][] = [
    [{ rua: 'Rua 15' }, null],
    [{ telefone: '36334' }, 'telefone'],
    [{ telefone: '' }, null],
    [{ email: 'zilda@correio' }, 'email'],
    [{ cidade: ' ' }, 'cidade'],
    [{ uf: 'A1' }, 'uf'],
    [{ limite: '1,500' }, 'limite'],
    [{ nome: 'Z' }, 'nome'],
  ];
  expect(casos.map(([campos]) => recusa(campos))).toEqual(casos.map(([, campo]) => campo));

  // A CEP alone already makes an address, and an address needs a city.
  const novo = novoCliente();
  Object.assign(novo.campos, { nome: 'Zilda', cep: '69050010' });
  expect(recusaDoCliente(novo)).toEqual({ campo: 'cidade', frase: 'Escreva a cidade do endereço.' });
});

// The optional fourth entry changes the stored record. `toMatchObject` compares just the keys
// listed, so a case may leave out `mudou` or `limite`.
test.each<[string, Partial<Campos>, object, Partial<CadastroDoCliente>?]>([
  ['the same in other letters', { cep: '69050010', uf: 'AM', limite: '50,00' }, { dados: null, limite: null }],
  ['no address any more', { cep: '', rua: '', numero: '', cidade: '', uf: '' }, { dados: null }],
  [
    'cleared and written anew',
    { telefone: '', trabalho: ' autônomo  ' },
    { dados: { phone: '', employerName: 'autônomo', expectedVersion: 7 } },
  ],
  ['not kept by the store', { trabalho: 'autônomo' }, { dados: null }, { employment: undefined }],
  ['a limit in reais', { limite: 'R$ 2.500,50' }, { limite: { amount: '2500.50' }, mudou: ['limite R$ 2.500,50'] }],
  ['no limit', { limite: '' }, { limite: { amount: null }, mudou: ['tirar o limite'] }],
  ['a limit that this person may not change', { limite: '1' }, { limite: null }, { limite: 'SEM_PERMISSAO' }],
  ['another house', { numero: '28' }, { dados: { address: { number: '28', complement: 'APTO 301' } } }],
])('an edit sends what has changed: %s', (_, campos, esperado, guardado) => {
  expect(mudancas(campos, guardado)).toMatchObject(esperado);
});

// The flat belongs to CEP 69050010. Under 69400000 it is withheld from the address but not erased
// from the form, which is why it can return.
test('a flat is left out when the customer moves to another CEP, and comes back with its own', () => {
  const e = editar({ cep: '69400-000' });
  const endereco = () => e.edita && mudancasDoCliente(e, e.edita).dados?.address;
  aplicarCep(e, { street: null, district: null, city: 'Manacapuru', state: 'AM', complement: null });
  expect(endereco()).toEqual({ city: 'Manacapuru', zipCode: '69400000', street: 'Rua 14', number: '27', state: 'AM' });
  // The new house number matters: with 27 the address would equal the stored one, and none would
  // be sent.
  Object.assign(e.campos, { cep: '69050010', cidade: 'Manaus', numero: '30' });
  expect(endereco()).toMatchObject({ complement: 'APTO 301' });
});

/**
 * Up to 12 characters, including none at all, outer blanks and double spaces, so that trimming and
 * empty fields are tried as well.
 */
const texto = fc.stringMatching(/^[ a-zA-Z0-9.,-]{0,12}$/);
const digitados = fc.record(
  Object.fromEntries(Object.keys(CAMPOS_VAZIOS).map(campo => [campo, texto])) as Record<NomeDoCampo, typeof texto>,
);

// Guards the agreement between what is sent and what is kept as the record. If one side trimmed or
// normalised a field differently, the form would report a change that had just been saved.
test('right after a registration or a save there is nothing left to save', () => {
  fc.assert(
    fc.property(digitados, digitados, (primeiro, depois) => {
      const e = novoCliente();
      Object.assign(e.campos, primeiro);
      const edita = { customerId: 'c', info: cadastroDoNovo(entradaDoNovo(e), 1) };
      // The form and the calls below must share this one object: some rules read `e.edita`, others
      // the argument, and `guardarDados` updates its `info` in place.
      e.edita = edita;
      expect(mudancasDoCliente(e, edita).mudou).toEqual([]);

      Object.assign(e.campos, depois);
      const { dados } = mudancasDoCliente(e, edita);
      if (dados) guardarDados(edita.info, dados, 2);
      expect(mudancasDoCliente(e, edita).mudou).toEqual([]);
    }),
  );
});

test('bank and day are saved when they change, a reference whenever it is whole', () => {
  const e = novoCliente();
  e.perfil = { porBanco: true, bancos: [], bankId: null, payDay: null, hasReference: false, photo: null };
  // The fields pile up from call to call, since each one types into the same form. A refusal gives
  // its field's name, otherwise the result is what would be sent.
  const comCampos = (campos: Partial<Campos>) => {
    Object.assign(e.campos, campos);
    return recusaDoCredito(e)?.campo ?? entradaDoCredito(e);
  };
  expect(comCampos({})).toBeNull();
  expect(comCampos({ 'cred-dia': '5' })).toEqual({ bankId: null, payDay: 5 });
  expect(comCampos({ 'cred-ref-tel': '(92) 3633-4410' })).toBe('cred-ref-nome');
  // The emptied day is null again, as stored, so here the complete reference alone causes the
  // save.
  expect(comCampos({ 'cred-ref-nome': 'Ana', 'cred-ref-rel': 'irmã', 'cred-dia': '' })).toEqual({
    bankId: null,
    payDay: null,
    reference: { name: 'Ana', relation: 'irmã', phone: '(92) 3633-4410' },
  });
});
