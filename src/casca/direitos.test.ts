import { expect, test } from 'vitest';
import { deuCerto } from '../kit/aviso';
import type { Modulo } from '../porta/contrato';
import { FRASE_FUNCAO_DESLIGADA, type FuncoesDoApp, pessoaComFuncoes } from '../porta/funcoes';
import type { Casca } from './casca';
import type { EstadoDoApp } from './contrato';
import { criarFecharSemDireito } from './direitos';

type Aberto = Pick<EstadoDoApp, 'aba' | 'sub' | 'folha'>;

const MODULOS: Modulo[] = ['VENDEDOR', 'APROVAR', 'CLIENTES', 'PRODUTOS', 'CONTAS_PAGAR', 'COBRANCA', 'INVENTARIO'];

/** With this open, the store switches these functions off. */
const desligar = (funcoes: FuncoesDoApp, aberto: Partial<Aberto>, controles: object[] = []) => {
  const pessoa = pessoaComFuncoes({ nome: '', perfil: '', loja: '', unidade: '', modulos: MODULOS, funcoes });
  const estado = { aba: 'inicio', sub: null, folha: null, aviso: null, ...aberto, pessoa };
  const dentro = { controles: { vender: {} }, todos: () => controles };
  const fechar = criarFecharSemDireito({ estado, dentro, opcoes: {} } as unknown as Casca);
  fechar();
  return { estado, fechar };
};

const lista = (module: string, id?: string) => ({ t: 'modulo', m: { module, query: { id } } });
const clientes = lista('customers');
const novoCliente = { t: 'cliente', volta: clientes };
const produto = lista('products', 'p1');
const foto = { t: 'foto', volta: { t: 'editar', volta: produto } };
const contagem = { t: 'contagem', c: { modo: 'CONTAGEM' } };
const cadastro = { t: 'cadastro', volta: contagem };
const contas = { t: 'contas' };
const rua = {
  vender: false,
  aprovar: false,
  'mais.produtos': false,
  'mais.contasPagar': false,
  'mais.inventario': false,
};

test.each<[string, FuncoesDoApp, object, object]>([
  ['a form stays while only others go', { aprovar: false, vender: false }, { sub: novoCliente }, {}],
  ['a form goes, the list below it stays', { 'cliente.cadastrar': false }, { sub: novoCliente }, { sub: clientes }],
  ['a form goes with its list', { 'mais.clientes': false }, { sub: novoCliente }, { sub: null }],
  ['as many as may not stay', { 'produto.alterar': false }, { sub: foto }, { sub: produto }],
  ['a count stays while one of the ways to it does', { 'scanner.contar': false }, { sub: contagem }, {}],
  ['back to the count', { 'produto.cadastrar': false }, { sub: cadastro }, { sub: contagem }],
  ['a tab that is out of sight is no reason', { vender: false }, { aba: 'vender', sub: contas }, {}],
  [
    'a tab in sight, with its sheet',
    { vender: false },
    { aba: 'vender', folha: { t: 'vender-qtd' } },
    { aba: 'inicio', folha: null },
  ],
  [
    'a sheet goes with its screen',
    { 'mais.contasPagar': false },
    { sub: contas, folha: { t: 'cp-nova' } },
    { sub: null, folha: null },
  ],
  ['one that is for itself stays', { 'mais.contasPagar': false }, { sub: contas, folha: { t: 'sino' } }, { sub: null }],
  [
    'a request goes, and what it lay over is open again',
    { aprovar: false },
    { aba: 'aprovar', sub: { t: 'pedido', sobre: { aba: 'mais', sub: contas, folha: { t: 'cp-nova' } } } },
    { aba: 'mais', sub: contas, folha: { t: 'cp-nova' } },
  ],
  ['and goes for itself', { 'alertas.ver': false }, { sub: contas, folha: { t: 'sino' } }, { folha: null }],
  ['who only collects keeps the round', rua, { sub: { t: 'cobranca' }, folha: { t: 'cb-receber' } }, {}],
  ['and nothing of the shop', rua, { sub: clientes }, { sub: null }],
])('%s', (_, funcoes, aberto, depois) => {
  const { estado } = desligar(funcoes, aberto);
  const fechou = Object.keys(depois).length > 0;
  const aviso = fechou ? { texto: FRASE_FUNCAO_DESLIGADA } : null;
  expect(estado).toMatchObject({ ...aberto, ...depois, aviso });
});

test('a sheet that is writing stays until the store has answered, and what came of it stays told', () => {
  const controle = { podeFecharFolha: () => false };
  const aberto = { sub: contas, folha: { t: 'cp-nova' } } as unknown as Aberto;
  const { estado, fechar } = desligar({ 'mais.contasPagar': false }, aberto, [controle]);
  expect(estado).toMatchObject(aberto);
  controle.podeFecharFolha = () => true;
  const aviso = deuCerto('Conta lançada.');
  Object.assign(estado, { folha: null, aviso });
  fechar();
  expect(estado).toMatchObject({ sub: null, aviso });
});
