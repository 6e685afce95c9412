import { listaBuscando } from '../kit/lista';
import { html, type Marcacao } from '../kit/marcacao';
import { CODIGO_DO_MODULO } from '../telas/modulos/estado';
import { podeCadastrar } from '../telas/produtos/atalhos';
import { atalhoVideoOfertas } from '../telas/video/atalho';
import { abas } from './abas';
import type { Casca } from './casca';
import type { PartesDaTela, TelaDeDentro } from './contrato';
import type { Controles } from './controles';
import type { AcaoDoMenu } from './menu';
import {
  comFuncao,
  ligada,
  perfilDaRua,
  podeAbastecimento,
  podeAssistente,
  podeCompras,
  podeContar,
  podeCred,
  podeCriarPromocao,
  podeEtiquetas,
  podeFluxo,
  podeKardex,
  podeModoTv,
  podePrecificar,
  podeProdutosTabela,
  podeResumo,
  podeVender,
  podeVideoOfertas,
  tem,
  temModulo,
} from './permissoes';

type Sub<T extends TelaDeDentro['t']> = Extract<TelaDeDentro, { t: T }>;
interface Tela<S extends TelaDeDentro> {
  /** How the screen is drawn: by the feature that it belongs to. */
  tela(k: Controles, sub: S, c: Casca): PartesDaTela | undefined;
  /** The entry of the side menu that is lit meanwhile; null for none. */
  menu: AcaoDoMenu | null | ((sub: S) => AcaoDoMenu | null);
  /** Who may have the screen open. When a person may not any more, it closes. */
  quem(c: Casca, sub: S): boolean;
  /** Couriers and collectors, who have an app of their own, may have this screen open too. */
  naRua?: true;
}

/**
 * Above the lists of "Financeiro" and "Clientes" stand the photo that the back office asks for, the customers who owe,
 * and the way to receive from them.
 */
const modulo = (k: Controles, sub: Sub<'modulo'>): PartesDaTela | undefined => {
  const partes = k.modulos?.pronto?.tela(sub);
  const { module, query } = sub.m;
  const lista = query.id === undefined && (module === 'finance' || module === 'customers');
  const credito = lista && k.crediario?.pronto;
  if (!partes || !credito) return partes;
  return { ...partes, corpo: html`${k.clientes?.pronto?.cartaoDaFoto()}${credito.atalhos()}${partes.corpo}` };
};

/** Above the first step of a new promotion stands the way to the video of those that run. */
const promocoes = (k: Controles): PartesDaTela | undefined => {
  const criar = k.promocoes?.pronto;
  const partes = criar?.tela();
  if (!partes || !k.video || criar?.estado.tela !== 'produtos') return partes;
  return { ...partes, corpo: html`${atalhoVideoOfertas()}${partes.corpo}` };
};

const alteraProduto = (c: Casca, { volta }: Sub<'editar' | 'foto' | 'mutirao'>) =>
  ligada(c, 'produto.alterar') && (!volta || podeTela(c, volta));

/** The open inner screen. */
const TELAS: { readonly [T in TelaDeDentro['t']]: Tela<Sub<T>> } = {
  pedido: { tela: (k, s) => k.aprovar.tela(s), menu: 'aba:aprovar', quem: tem('APROVAR') },
  // The tab Aprovar itself, with a way back to the screen over which the call for help was opened.
  ajudas: { tela: (k, _, c) => ({ ...abas(k, c), voltar: 'fechar-sub' }), menu: 'aba:aprovar', quem: tem('APROVAR') },
  setores: { tela: (k, s) => k.contagem?.pronto?.tela(s), menu: 'modulo:INVENTARIO', quem: podeContar },
  contagem: {
    tela: (k, s) => k.contagem?.pronto?.tela(s),
    menu: 'modulo:INVENTARIO',
    quem: (c, s) => (s.c.modo === 'CONTAGEM' ? podeContar(c) : ligada(c, 'precificar')),
  },
  cred: { tela: (k, s) => k.crediario?.pronto?.tela(s), menu: 'modulo:FINANCEIRO', quem: podeCred },
  etiquetas: { tela: k => k.etiquetas?.pronto?.tela(), menu: null, quem: podeEtiquetas },
  contas: { tela: (k, s) => k.contas?.pronto?.tela(s), menu: 'modulo:CONTAS_PAGAR', quem: tem('CONTAS_PAGAR') },
  compras: { tela: k => k.compras?.pronto?.tela(), menu: 'pc-compras', quem: podeCompras },
  produtos: { tela: k => k.catalogo?.pronto?.tela(), menu: 'pc-produtos', quem: podeProdutosTabela },
  'meus-alertas': { tela: (k, s) => k.sino?.pronto?.tela(s), menu: 'aba:mais', quem: comFuncao('alertas.ver') },
  modulo: {
    tela: (k, s) => modulo(k, s),
    menu: s => (s.m.module === 'products' ? 'pc-produtos' : `modulo:${CODIGO_DO_MODULO[s.m.module]}`),
    quem: (c, s) => temModulo(c, CODIGO_DO_MODULO[s.m.module]),
  },
  cadastro: {
    tela: (k, s) => k.produtos?.pronto?.tela(s),
    menu: s => menuDe(s.volta.t, s.volta),
    quem: (c, s) => podeCadastrar({ casca: c.estado, ligada: f => ligada(c, f) }) && podeTela(c, s.volta),
  },
  editar: { tela: (k, s) => k.produtos?.pronto?.tela(s), menu: s => menuDe(s.volta.t, s.volta), quem: alteraProduto },
  foto: { tela: (k, s) => k.fotos?.pronto?.tela(s), menu: 'pc-produtos', quem: alteraProduto },
  mutirao: { tela: (k, s) => k.fotos?.pronto?.tela(s), menu: 'pc-produtos', quem: alteraProduto },
  cliente: {
    tela: (k, s) => k.clientes?.pronto?.tela(s),
    menu: 'modulo:CLIENTES',
    // A new customer's form needs the right to register customers until it closes, also once part of it is stored.
    quem: (c, { volta }) =>
      ligada(c, volta.m.query.id === undefined ? 'cliente.cadastrar' : 'cliente.alterar') && podeTela(c, volta),
  },
  // The photo is asked of anybody who is near the customer, whatever else they may do in the app.
  'foto-cliente': { tela: (k, s) => k.clientes?.pronto?.tela(s), menu: null, quem: () => true, naRua: true },
  precificar: { tela: k => k.precificar?.pronto?.tela(), menu: 'pn-abrir', quem: podePrecificar },
  promocoes: { tela: k => promocoes(k), menu: 'pr-abrir', quem: podeCriarPromocao },
  video: { tela: k => k.video?.pronto?.tela(), menu: 'pr-abrir', quem: podeVideoOfertas },
  'promocoes-loja': { tela: (k, s) => k.promocoes?.pronto?.telaDaLoja(s), menu: 'pr-abrir', quem: podeCriarPromocao },
  esgotou: { tela: (k, s) => k.promocoes?.pronto?.telaEsgotou(s), menu: 'pr-abrir', quem: podeCriarPromocao },
  'orc-conferir': { tela: (k, s) => k.vender?.pronto?.tela(s), menu: 'aba:vender', quem: podeVender },
  'orc-salvo': { tela: (k, s) => k.vender?.pronto?.tela(s), menu: 'aba:vender', quem: podeVender },
  'orc-meus': { tela: (k, s) => k.vender?.pronto?.tela(s), menu: 'aba:vender', quem: podeVender },
  assistente: { tela: k => k.assistente?.pronto?.tela(), menu: null, quem: podeAssistente },
  pedidos: { tela: (k, s) => k.pedidos?.pronto?.tela(s), menu: 'modulo:PEDIDO_COMPRAS', quem: tem('PEDIDO_COMPRAS') },
  fluxo: { tela: (k, s) => k.fluxo?.pronto?.tela(s), menu: 'modulo:RELATORIOS', quem: podeFluxo },
  kardex: { tela: (k, s) => k.kardex?.pronto?.tela(s), menu: 'modulo:RELATORIOS', quem: podeKardex },
  resumo: { tela: (k, s) => k.resumo?.pronto?.tela(s), menu: 'rl-resumo', quem: podeResumo },
  abastecimento: { tela: (k, s) => k.abastecimento?.pronto?.tela(s), menu: 'aba:mais', quem: podeAbastecimento },
  'modo-tv': { tela: (k, s) => k.modoTv?.pronto?.tela(s), menu: 'aba:mais', quem: podeModoTv },
  cobranca: {
    tela: k => k.cobranca && (k.cobranca.pronto?.tela() ?? CARTEIRA_A_CAMINHO),
    menu: null,
    quem: tem('COBRANCA'),
    naRua: true,
  },
  entregador: {
    tela: k => k.entregas && (k.entregas.pronto?.tela() ?? ROTA_A_CAMINHO),
    menu: null,
    quem: tem('ENTREGAS'),
    naRua: true,
  },
};

const CARTEIRA_A_CAMINHO: PartesDaTela = {
  corpo: listaBuscando(html`Buscando a sua carteira…`),
  titulo: 'Cobrança',
  subtitulo: '',
};

const ROTA_A_CAMINHO: PartesDaTela = {
  corpo: listaBuscando(html`Buscando suas rotas…`),
  // The same place as on the route's own screen: otherwise a screen reader would say the title again when the route
  // arrives.
  lugar: 'inicio:',
  titulo: 'Minhas entregas',
  subtitulo: '',
};

/** Tells the compiler that the record fits the row of its own `t`. */
const desenhar = <T extends TelaDeDentro['t']>(t: T, k: Controles, sub: Sub<T>, c: Casca) => TELAS[t].tela(k, sub, c);

const pode = <T extends TelaDeDentro['t']>(t: T, c: Casca, sub: Sub<T>) =>
  (!perfilDaRua(c) || TELAS[t].naRua === true) && TELAS[t].quem(c, sub);

/** Whether this person may have this inner screen open. */
export const podeTela = (c: Casca, sub: TelaDeDentro): boolean => pode(sub.t, c, sub);

/** What a street profile shows while no other screen is open: it has no tabs. */
const TELA_DA_RUA = { entrega: { t: 'entregador' }, cobranca: { t: 'cobranca' } } as const;
const DA_RUA: Readonly<Record<'entrega' | 'cobranca', { titulo: string; texto: Marcacao }>> = {
  entrega: {
    titulo: 'Entregas',
    texto: html`As entregas ainda não estão disponíveis nesta ligação. Peça à loja para atualizar o servidor.`,
  },
  cobranca: {
    titulo: 'Cobrança',
    texto: html`A cobrança ainda não está disponível nesta ligação. Peça à loja para atualizar o servidor.`,
  },
};

const menuDe = <T extends TelaDeDentro['t']>(t: T, sub: Sub<T>) => {
  const { menu } = TELAS[t];
  return typeof menu === 'function' ? menu(sub) : menu;
};

export const entradaAcesa = ({ estado: { aba, sub } }: Casca): AcaoDoMenu | null =>
  sub ? menuDe(sub.t, sub) : `aba:${aba}`;

export const telaAberta = (k: Controles, c: Casca): PartesDaTela => {
  const { pessoa } = c.estado;
  const rua = perfilDaRua(c);
  const sub = c.estado.sub ?? (rua && TELA_DA_RUA[rua]);
  const partes = sub && desenhar(sub.t, k, sub, c);
  if (partes) return partes;
  if (!rua) return abas(k, c);
  const { titulo, texto } = DA_RUA[rua];
  return { corpo: html`<p class="nota">${texto}</p>`, titulo, subtitulo: pessoa?.nome ?? '' };
};
