import type { Casca } from './casca';
import type { EstadoDoApp, OpcoesDoApp } from './contrato';

const CHAVE_OLHO = 'aruve-app-olho';

/** Money is hidden until the person taps the eye, also where the browser can store nothing. */
const olhoGuardado = () => {
  try {
    return localStorage.getItem(CHAVE_OLHO) !== 'mostrar';
  } catch {
    return true;
  }
};

export const guardarOlho = (ocultar: boolean) => {
  try {
    localStorage.setItem(CHAVE_OLHO, ocultar ? 'ocultar' : 'mostrar');
  } catch {
    // Without storage the choice lasts for this opening.
  }
};

export const configVazia = (o: OpcoesDoApp): EstadoDoApp['config'] => ({
  codigo: '',
  nome: '',
  erro: null,
  enviando: false,
  lendoQr: false,
  feito: null,
  iphoneSafari: o.iphoneSafari === true,
  iphoneIcone: o.iphoneIcone === true,
});

export const estadoInicial = (o: OpcoesDoApp): EstadoDoApp => ({
  fase: 'carregando',
  esperando: null,
  config: configVazia(o),
  aba: 'inicio',
  pessoa: null,
  painel: null,
  pedidos: [],
  sangriasAvisadas: new Set(),
  lendo: false,
  erro: null,
  aviso: null,
  sub: null,
  folha: null,
  toast: null,
  avisados: new Set(),
  avisos: null,
  destino: null,
  entrada: pedeSenha(o) ? 'senha' : 'biometria',
  sessao: null,
  entrando: null,
  usuario: '',
  dicaDoBloqueio: false,
  loja: null,
  vinculo: null,
  lojaFora: 'nao',
  lojaSemSenha: false,
  renovada: false,
  ocultar: olhoGuardado(),
});

/** A computer, or a device that cannot tell its owner, never opens a stored login without the password. */
export const pedeSenha = (o: OpcoesDoApp) => o.senhaSempre === true || o.toqueSimples === true;

export const mudar = (c: Casca, parte: Partial<EstadoDoApp>) => {
  Object.assign(c.estado, parte);
};

/** Whether the open sheet is writing: it must then stay open until the store has answered. */
export const folhaEscreve = (c: Casca) => c.dentro?.todos().some(k => k.podeFecharFolha?.() === false) ?? false;
