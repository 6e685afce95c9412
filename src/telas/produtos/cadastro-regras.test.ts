/*
 * Checks the rules of each step and the conversion of a filled-in form into what is sent. Each
 * case starts from a complete form and changes a few fields. The price is completed before the
 * check, as the form does on step 1, so the price cases cover the markup too.
 */
import { expect, test } from 'vitest';
import { cadastroInicial, completarPreco, faltaNoPasso, lerCadastro } from './cadastro-regras';
import type { Cadastro, CamposDoCadastro } from './estado';

/**
 * The markup is absent because cadastroInicial supplies '40': that is why a cost of 10 with an
 * empty price passes step 1.
 */
const COMPLETO = {
  codigo: '7891000100103',
  descricao: 'CAFÉ',
  preco: '14',
  fardoFator: '12',
  fardoPreco: '150',
  ncm: '0901.21.00',
  origem: '0',
};
const noPasso = (passo: Cadastro['passo'], campos: Partial<CamposDoCadastro>): Cadastro => {
  const c = cadastroInicial(null);
  Object.assign(c.campos, COMPLETO, campos);
  const cnpj = (id: string) => ({ fiscalEstablishmentId: id, nome: id });
  // The first area is the default, the second has another CNPJ to show that the choice is
  // followed, and the third has none, to reach that refusal.
  c.areas = [
    { stockLocationId: 'loja', nome: 'Loja', establishments: [cnpj('matriz')] },
    { stockLocationId: 'patio', nome: 'Pátio', establishments: [cnpj('atacado')] },
    { stockLocationId: 'rua', nome: 'Rua', establishments: [] },
  ];
  return Object.assign(c, { passo, temFardo: true });
};

const SEM_PRECO = 'Informe o preço de venda (ou o custo e o markup).';
const PONTO_CONFUNDE = 'O ponto de 1.000 confunde. Escreva 1000 ou 1,000.';
const DO_FARDO = 'No fardo, diga quantas unidades e o preço.';
test.each<[Cadastro['passo'], Partial<CamposDoCadastro>, string | null]>([
  [1, {}, null],
  [1, { codigo: 'a b' }, 'Informe o código de barras ou o código interno do produto.'],
  [1, { descricao: 'CÁ' }, 'Dê uma descrição ao produto.'],
  [1, { custo: '1,999' }, 'Custo inválido.'],
  [1, { preco: '1.500' }, 'Preço de venda inválido.'],
  [1, { preco: '0' }, SEM_PRECO],
  [1, { preco: '', custo: '10' }, null],
  [1, { preco: '', custo: '10', markup: '' }, SEM_PRECO],
  [1, { preco: '', custo: '10', markup: 'x' }, SEM_PRECO],
  [2, {}, null],
  [2, { fardoFator: '12345' }, DO_FARDO],
  [2, { fardoFator: '0,5' }, DO_FARDO],
  [2, { fardoFator: '1.000' }, PONTO_CONFUNDE],
  [2, { fardoPreco: '1.500' }, DO_FARDO],
  [3, {}, null],
  [3, { ncm: '0901210' }, 'O NCM tem 8 números. Sem o fiscal completo, o produto não vende (P5).'],
  [3, { origem: '' }, 'Informe a origem da mercadoria.'],
  [4, {}, null],
  [4, { estoque: '1,5' }, 'Produto em UN não aceita estoque fracionado.'],
  [4, { estoque: '1,5', fracionar: '1' }, null],
  [4, { estoque: '-1' }, 'Estoque inicial inválido.'],
  [4, { estoque: '1.000', unidade: 'KG' }, PONTO_CONFUNDE],
  [4, { estoque: '1', estoqueArea: 'rua' }, 'Seu usuário não tem CNPJ nesta loja para lançar o estoque inicial.'],
])('step %d with %j: %s', (passo, campos, frase) => {
  const c = noPasso(passo, campos);
  completarPreco(c);
  const falta = faltaNoPasso(c);
  // A fault without a sentence would be compared whole, and null stays null, which means that the
  // step lets the person go on.
  expect(falta && 'frase' in falta ? falta.frase : falta).toBe(frase);
});

test('what is typed becomes what the store takes', () => {
  // With both marks '1.200,50' is not ambiguous and becomes '1200.5'; cost 10 with markup 40 gives
  // '14.00'.
  const c = noPasso(4, { custo: '10', preco: '', estoque: '1.200,50', unidade: 'KG', estoqueArea: 'patio' });
  completarPreco(c);
  expect(lerCadastro(c)).toMatchObject({
    custo: '10.00',
    preco: '14.00',
    unidadeFracionada: true,
    fardo: { nome: 'Fardo', fator: '12', preco: '150.00' },
    ncm: '09012100',
    estoque: { stockLocationId: 'patio', fiscalEstablishmentId: 'atacado', quantidade: '1200.5' },
  });
  c.temFardo = false;
  // The text is not blank but its value is zero, so no stock is sent; the package fields stay
  // filled and are ignored.
  c.campos.estoque = '0,0';
  expect(lerCadastro(c)).toMatchObject({ fardo: null, estoque: null });
});
