/*
 * Turns the query part of the page's address into a ready demo: the port that the app talks to and
 * the options it starts with. The parameters are first read into one options object, from which
 * both the login hint and the port are made, so the two agree on who is playing. The port is then
 * wrapped for two stores if the address asks for that.
 */
import type { ImpressoraBluetooth } from '../aparelho/contrato';
import type { OpcoesDoApp, Partida } from '../casca/contrato';
import { cameraDeFotoNoNavegador } from '../kit/camera-de-foto';
import { espera } from '../kit/espera';
import type { Aparelho } from '../partida/aparelho';
import { lerFuncoes } from '../porta/funcoes';
import { avisosDemonstracao } from '../telas/avisos/demonstracao';
import { criarCameraDemonstracao } from './camera';
import { criarDemonstracao, type OpcoesDaDemonstracao, PESSOAS_DEMO, pessoaDemo, SENHA_DEMO } from './demonstracao';
import { comLojasDemonstracao } from './lojas';

/**
 * Offers one made-up printer and reports each print as done without sending anything.
 */
const IMPRESSORA_DEMO: ImpressoraBluetooth = {
  listar: async () => [{ id: 'demo-bt-1', nome: 'PT-210' }],
  imprimir: async () => true,
};

/** The demo as the page's address asks for it. */
export const prepararDemonstracao = (busca: URLSearchParams, { biometria, computador }: Aparelho): Partida => {
  const cameraDeFoto = cameraDeFotoNoNavegador();
  const o = opcoesDoEndereco(busca);
  // The conditional spreads leave a key out altogether when its device or parameter is absent,
  // instead of setting it to undefined.
  const opcoes: OpcoesDoApp = {
    demonstracao: true,
    demonstracaoEntregador: o.pessoa === 'entregador' || o.pessoa === 'entregador-cobrador',
    digital: { confirmar: () => espera(700).then(() => true) },
    biometria,
    camera: criarCameraDemonstracao(),
    avisos: avisosDemonstracao(),
    ...(cameraDeFoto && { cameraDeFoto }),
    ...(busca.get('bt') === '1' && { impressoraBluetooth: IMPRESSORA_DEMO }),
    // Phones need this hint too: a person who logs out of the demo gets back in with the password.
    dicaSenha: dicaSenhaDemonstracao(pessoaDemo(o).nome, SENHA_DEMO),
    ...(computador && { computador, senhaSempre: true }),
  };
  // Gives a new Date each time, which the second store needs because it changes the one it gets.
  const agora = () => new Date();
  const umaLoja = criarDemonstracao(agora, o);
  // These two have an effect only together with `lojas=2`.
  const varias = { offline: busca.get('offline') === '1', semRecurso: busca.get('recurso') === '0' };
  const porta = busca.get('lojas') === '2' ? comLojasDemonstracao(umaLoja, agora, varias) : umaLoja;
  // `completar` hands back the same port: building another would start again with fresh data and
  // login state.
  return { porta, opcoes, completar: async () => ({ porta }) };
};

const dicaSenhaDemonstracao = (nome: string, senha: string) =>
  `Demonstração: o primeiro nome de quem entra e a senha ${senha}. Ex.: ${nome.toLowerCase()} e ${senha}`;

/** Parameters with a value the demo does not know count as absent. */
const opcoesDoEndereco = (busca: URLSearchParams): OpcoesDaDemonstracao => {
  // An absent parameter becomes `Number(null)`, which is 0, and so undefined. Text gives NaN and
  // fails the comparison, `Infinity` fails the second test, and `1500` comes back as 1500.
  const maiorQueZero = (nome: string) => {
    const n = Number(busca.get(nome));
    return n > 0 && Number.isFinite(n) ? n : undefined;
  };
  const novoPedidoEmMs = maiorQueZero('novo');
  // Used only when `ajuda=1` is there too.
  const ajudaNovaEmMs = maiorQueZero('ajudanova');
  const pessoa = PESSOAS_DEMO.find(p => p === busca.get('pessoa'));
  const entrada = busca.get('entrada');
  const funcoes = funcoesDoEndereco(busca);
  const video = (['voz', 'semperm', 'musica'] as const).find(v => v === busca.get('video'));
  // Each condition tests the parameter and not the resulting option, so `assistenteRestantes: 0`
  // gets through although 0 is falsy.
  return {
    pareado: busca.get('config') !== '1',
    ...(novoPedidoEmMs && { novoPedidoEmMs }),
    ...(busca.get('ajuda') === '1' && { ajuda: true, ...(ajudaNovaEmMs && { ajudaNovaEmMs }) }),
    ...(pessoa && { pessoa }),
    ...((entrada === 'senha' || entrada === 'vencida') && { entrada }),
    ...(busca.get('estoque') === 'geral' && { estoqueGeral: true }),
    ...(busca.get('etiquetadora') === '1' && { etiquetadora: true }),
    ...(funcoes && { funcoes }),
    ...(video && { video }),
    ...(busca.get('ia') === 'esgotada' && { assistenteRestantes: 0 }),
    ...(busca.get('crediario') === 'banco' && { crediario: 'banco' }),
    ...(busca.get('bloqueio') === 'operador' && { semGerencia: true }),
    ...(busca.get('bloqueado') === '1' && { bloqueado: true }),
    ...(busca.get('semlimite') === '1' && { semCrediario: true }),
    concessoes: busca.get('conceder')?.split(',') ?? [],
  };
};

const funcoesDoEndereco = (busca: URLSearchParams) => {
  // Splitting an empty string gives one empty name, which the filter drops; otherwise an absent
  // parameter would count as one function switched off. `A, ,B` gives A and B.
  const desligadas = (busca.get('desligar') ?? '')
    .split(',')
    .map(c => c.trim())
    .filter(Boolean);
  const sangria = busca.get('sangria');
  if (!desligadas.length && !sangria) return undefined;
  // `sangria` comes last and so wins over the same name in `desligar`. With `desligar=X` alone,
  // the object is X false and `sangria` `VALORES`.
  return lerFuncoes({ ...Object.fromEntries(desligadas.map(c => [c, false])), sangria: sangria || 'VALORES' });
};
