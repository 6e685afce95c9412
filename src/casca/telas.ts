import { listaBuscando } from '../kit/lista';
import { html, type Marcacao } from '../kit/marcacao';
import { CODIGO_DO_MODULO } from '../telas/modulos/estado';
import { atalhoVideoOfertas } from '../telas/video/atalho';
import { abas } from './abas';
import type { Casca } from './casca';
import type { PartesDaTela, TelaDeDentro } from './contrato';
import type { Controles } from './controles';
import type { AcaoDoMenu } from './menu';
import { perfilDaRua } from './permissoes';

type Sub<T extends TelaDeDentro['t']> = Extract<TelaDeDentro, { t: T }>;
interface Tela<S extends TelaDeDentro> {
  /** Drawn by the feature that it belongs to. */
  tela(k: Controles, sub: S): PartesDaTela | undefined;
  /** The entry of the side menu that is lit meanwhile; null for none. */
  menu: AcaoDoMenu | null | ((sub: S) => AcaoDoMenu | null);
}

/** Above the lists of money and of customers stand a photo that is asked for, who owes, and the way to receive from them. */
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

/** The open inner screen. */
const TELAS: { readonly [T in TelaDeDentro['t']]: Tela<Sub<T>> } = {
  pedido: { tela: (k, s) => k.aprovar.tela(s), menu: 'aba:aprovar' },
  setores: { tela: (k, s) => k.contagem?.pronto?.tela(s), menu: 'modulo:INVENTARIO' },
  contagem: { tela: (k, s) => k.contagem?.pronto?.tela(s), menu: 'modulo:INVENTARIO' },
  cred: { tela: (k, s) => k.crediario?.pronto?.tela(s), menu: 'modulo:FINANCEIRO' },
  etiquetas: { tela: k => k.etiquetas?.pronto?.tela(), menu: null },
  contas: { tela: (k, s) => k.contas?.pronto?.tela(s), menu: 'modulo:CONTAS_PAGAR' },
  compras: { tela: k => k.compras?.pronto?.tela(), menu: 'pc-compras' },
  produtos: { tela: k => k.catalogo?.pronto?.tela(), menu: 'pc-produtos' },
  'meus-alertas': { tela: (k, s) => k.sino?.pronto?.tela(s), menu: 'aba:mais' },
  modulo: {
    tela: (k, s) => modulo(k, s),
    menu: s => (s.m.module === 'products' ? 'pc-produtos' : `modulo:${CODIGO_DO_MODULO[s.m.module]}`),
  },
  cadastro: { tela: (k, s) => k.produtos?.pronto?.tela(s), menu: s => menuDe(s.volta.t, s.volta) },
  editar: { tela: (k, s) => k.produtos?.pronto?.tela(s), menu: s => menuDe(s.volta.t, s.volta) },
  foto: { tela: (k, s) => k.fotos?.pronto?.tela(s), menu: 'pc-produtos' },
  mutirao: { tela: (k, s) => k.fotos?.pronto?.tela(s), menu: 'pc-produtos' },
  cliente: { tela: (k, s) => k.clientes?.pronto?.tela(s), menu: 'modulo:CLIENTES' },
  'foto-cliente': { tela: (k, s) => k.clientes?.pronto?.tela(s), menu: null },
  precificar: { tela: k => k.precificar?.pronto?.tela(), menu: 'pn-abrir' },
  promocoes: { tela: k => promocoes(k), menu: 'pr-abrir' },
  video: { tela: k => k.video?.pronto?.tela(), menu: 'pr-abrir' },
  'promocoes-loja': { tela: (k, s) => k.promocoes?.pronto?.telaDaLoja(s), menu: 'pr-abrir' },
  esgotou: { tela: (k, s) => k.promocoes?.pronto?.telaEsgotou(s), menu: 'pr-abrir' },
  'orc-conferir': { tela: (k, s) => k.vender?.pronto?.tela(s), menu: 'aba:vender' },
  'orc-salvo': { tela: (k, s) => k.vender?.pronto?.tela(s), menu: 'aba:vender' },
  'orc-meus': { tela: (k, s) => k.vender?.pronto?.tela(s), menu: 'aba:vender' },
  assistente: { tela: k => k.assistente?.pronto?.tela(), menu: null },
  pedidos: { tela: (k, s) => k.pedidos?.pronto?.tela(s), menu: 'modulo:PEDIDO_COMPRAS' },
  fluxo: { tela: (k, s) => k.fluxo?.pronto?.tela(s), menu: 'modulo:RELATORIOS' },
  kardex: { tela: (k, s) => k.kardex?.pronto?.tela(s), menu: 'modulo:RELATORIOS' },
  resumo: { tela: (k, s) => k.resumo?.pronto?.tela(s), menu: 'rl-resumo' },
  abastecimento: { tela: (k, s) => k.abastecimento?.pronto?.tela(s), menu: 'aba:mais' },
  'modo-tv': { tela: (k, s) => k.modoTv?.pronto?.tela(s), menu: 'aba:mais' },
  cobranca: {
    tela: k => k.cobranca && (k.cobranca.pronto?.tela() ?? CARTEIRA_A_CAMINHO),
    menu: null,
  },
  entregador: { tela: k => k.entregas && (k.entregas.pronto?.tela() ?? ROTA_A_CAMINHO), menu: null },
};

const CARTEIRA_A_CAMINHO: PartesDaTela = {
  corpo: listaBuscando(html`Buscando a sua carteira…`),
  titulo: 'Cobrança',
  subtitulo: '',
};

const ROTA_A_CAMINHO: PartesDaTela = {
  corpo: listaBuscando(html`Buscando suas rotas…`),
  titulo: 'Minhas entregas',
  subtitulo: '',
};

/** Links the record to the row of its own type; the table proves the rest. */
const desenhar = <T extends TelaDeDentro['t']>(t: T, k: Controles, sub: Sub<T>) => TELAS[t].tela(k, sub);

/** Street profiles have no tabs to fall back on. */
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
  const partes = sub && desenhar(sub.t, k, sub);
  if (partes) return partes;
  if (!rua) return abas(k, c);
  const { titulo, texto } = DA_RUA[rua];
  return { corpo: html`<p class="nota">${texto}</p>`, titulo, subtitulo: pessoa?.nome ?? '' };
};
