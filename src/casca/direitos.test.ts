/*
 * Checks what closes when the store takes functions away from a person who has something open.
 * `desligar` builds a small state and runs the function from `criarFecharSemDireito` once on it.
 * The table gives the state before and the fields that must differ afterwards; the last test runs
 * the same function twice, because it remembers the status line between runs.
 */
import { expect, test } from 'vitest';
import { deuCerto } from '../kit/aviso';
import type { Modulo } from '../porta/contrato';
import { FRASE_FUNCAO_DESLIGADA, type FuncoesDoApp, pessoaComFuncoes } from '../porta/funcoes';
import type { Casca } from './casca';
import type { EstadoDoApp } from './contrato';
import { criarFecharSemDireito } from './direitos';

type Aberto = Pick<EstadoDoApp, 'aba' | 'sub' | 'folha'>;

/**
 * The person starts with all of these, so that a screen closes because of the functions in the row
 * and not for want of a module.
 */
const MODULOS: Modulo[] = ['VENDEDOR', 'APROVAR', 'CLIENTES', 'PRODUTOS', 'CONTAS_PAGAR', 'COBRANCA', 'INVENTARIO'];

/** The person has `aberto` on the screen when the store switches `funcoes` off. */
const desligar = (funcoes: FuncoesDoApp, aberto: Partial<Aberto>, controles: object[] = []) => {
  // `pessoa` is built with the functions already off and comes last in the state, so the first
  // call of `fechar` sees the change as if it had just arrived.
  const pessoa = pessoaComFuncoes({ nome: '', perfil: '', loja: '', unidade: '', modulos: MODULOS, funcoes });
  const estado = { aba: 'inicio', sub: null, folha: null, aviso: null, ...aberto, pessoa };
  const dentro = { controles: { vender: {} }, todos: () => controles };
  const fechar = criarFecharSemDireito({ estado, dentro, opcoes: {} } as unknown as Casca);
  fechar();
  return { estado, fechar };
};

/**
 * Without an `id` this is the list of a module, with one it is a single record in it.
 */
const lista = (module: string, id?: string) => ({ t: 'modulo', m: { module, query: { id } } });
const clientes = lista('customers');
const novoCliente = { t: 'cliente', volta: clientes };
const produto = lista('products', 'p1');
/**
 * Three screens deep, to make the closing go on past one step: without 'produto.alterar' the photo
 * goes, then the form below it, and the product 'p1' is left.
 */
const foto = { t: 'foto', volta: { t: 'editar', volta: produto } };
const contagem = { t: 'contagem', c: { modo: 'CONTAGEM' } };
const cadastro = { t: 'cadastro', volta: contagem };
const contas = { t: 'contas' };
/**
 * Switching these off leaves collections alone, although 'mais.clientes' is not among them. The
 * last row of the table relies on that: the customers' list closes all the same.
 */
const rua = {
  vender: false,
  aprovar: false,
  'mais.produtos': false,
  'mais.contasPagar': false,
  'mais.inventario': false,
};

// The columns are the title, the functions switched off, what is open, and the fields that must
// have changed. An empty last column means that nothing may close.
test.each<[string, FuncoesDoApp, object, object]>([
  [
    'a form stays when the store switches off other functions',
    { aprovar: false, vender: false },
    { sub: novoCliente },
    {},
  ],
  ['a form closes, the list below it stays', { 'cliente.cadastrar': false }, { sub: novoCliente }, { sub: clientes }],
  ['a form closes with the list below it', { 'mais.clientes': false }, { sub: novoCliente }, { sub: null }],
  [
    'two screens close, one over the other, and the third stays',
    { 'produto.alterar': false },
    { sub: foto },
    { sub: produto },
  ],
  ['a count stays while one of the two ways to it is left', { 'scanner.contar': false }, { sub: contagem }, {}],
  [
    'a new product closes, the count below it stays',
    { 'produto.cadastrar': false },
    { sub: cadastro },
    { sub: contagem },
  ],
  ['a screen stays when the tab below it is switched off', { vender: false }, { aba: 'vender', sub: contas }, {}],
  [
    'a tab in sight closes with its sheet',
    { vender: false },
    { aba: 'vender', folha: { t: 'vender-qtd' } },
    { aba: 'inicio', folha: null },
  ],
  [
    'a sheet that belongs to a screen closes with it',
    { 'mais.contasPagar': false },
    { sub: contas, folha: { t: 'cp-nova' } },
    { sub: null, folha: null },
  ],
  [
    'the bell stays when the screen below it closes',
    { 'mais.contasPagar': false },
    { sub: contas, folha: { t: 'sino' } },
    { sub: null },
  ],
  [
    'a request closes, and what lay below it is open again',
    { aprovar: false },
    { aba: 'aprovar', sub: { t: 'pedido', sobre: { aba: 'mais', sub: contas, folha: { t: 'cp-nova' } } } },
    { aba: 'mais', sub: contas, folha: { t: 'cp-nova' } },
  ],
  [
    'the bell closes, the screen below it stays',
    { 'alertas.ver': false },
    { sub: contas, folha: { t: 'sino' } },
    { folha: null },
  ],
  [
    'a person left with collections alone keeps their screen and its sheet',
    rua,
    { sub: { t: 'cobranca' }, folha: { t: 'cb-receber' } },
    {},
  ],
  ['a person left with collections alone loses a screen of the shop', rua, { sub: clientes }, { sub: null }],
])('%s', (_, funcoes, aberto, depois) => {
  // A row that changes something must also leave the notice that a function was switched off; a
  // row with `{}` must leave the status line null.
  const { estado } = desligar(funcoes, aberto);
  const fechou = Object.keys(depois).length > 0;
  const aviso = fechou ? { texto: FRASE_FUNCAO_DESLIGADA } : null;
  // Later keys win, so `depois` replaces what was open and the rest must be as before. Only the
  // listed fields are compared: a row that names no `aba` does not check the tab.
  expect(estado).toMatchObject({ ...aberto, ...depois, aviso });
});

test('a sheet that is writing stays until the store has answered, and what came of it stays told', () => {
  // The sheet's feature says that it cannot be closed yet, which is how the test makes it count as
  // writing.
  const controle = { podeFecharFolha: () => false };
  const aberto = { sub: contas, folha: { t: 'cp-nova' } } as unknown as Aberto;
  const { estado, fechar } = desligar({ 'mais.contasPagar': false }, aberto, [controle]);
  expect(estado).toMatchObject(aberto);
  controle.podeFecharFolha = () => true;
  const aviso = deuCerto('Conta lançada.');
  // Written into the existing state, because `fechar` holds on to that object and would not see a
  // new one.
  Object.assign(estado, { folha: null, aviso });
  // The first run remembered null as the status line. The notice is newer than that, so it stays
  // although the screen closes now; had it been there before, the one about the function would
  // have replaced it.
  fechar();
  expect(estado).toMatchObject({ sub: null, aviso });
});
