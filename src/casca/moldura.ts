import type { Aviso } from '../kit/aviso';
import '../kit/icones';
import { esc, html, type Marcacao } from '../kit/marcacao';
import { COR_MODULO, comValores, type Icone, NOME_MODULO, svg } from '../kit/visoes';
import type { Pessoa } from '../porta/contrato';
import { BARRA_COMPLETA, type BarraVisivel } from '../porta/funcoes';
import type { Aba } from './contrato';

type SecaoDaCobranca = 'carteira' | 'dia' | 'mes';

export interface OpcoesDaMoldura {
  aba: Aba;
  lugar?: string | undefined;
  titulo: string;
  subtitulo: string;
  tituloPeloFim?: true | undefined;
  subtituloPeloFim?: true | undefined;
  /** Makes the title a button: the action that opens its list. */
  tituloAcao?: string | undefined;
  /** On a wide window: the open store, and the way to the others. */
  seletor?: Marcacao | null | undefined;
  /** The back button's action; no button without it. */
  voltar?: string | undefined;
  marca?: Pessoa['marca'] | undefined;
  /** A few words at the right of the top bar, as "2 de 5". Assistant and bell then don't show. */
  selo?: string | undefined;
  ia?: Marcacao | undefined;
  semSino?: boolean | undefined;
  /** Unseen alerts of the store's bell; absent while nobody has counted them. */
  sinoNumero?: number | undefined;
  alertaNovo?: boolean | undefined;
  aviso?: Aviso | null | undefined;
  reconectar?: 'pode' | 'tentando' | undefined;
  corpo: Marcacao;
  aprovacoes?: number | undefined;
  barra?: BarraVisivel | undefined;
  scannerAtivo?: boolean | undefined;
  entregador?: { secao: 'carga' | SecaoDaCobranca; carteira: boolean } | undefined;
  cobranca?: SecaoDaCobranca | undefined;
  /** Leaves the bottom bar out, for a person who has only one screen. */
  semBarra?: boolean | undefined;
  /** The toast and the open sheet. */
  extra?: Marcacao | undefined;
}

export const moldura = (o: OpcoesDaMoldura): Marcacao => html`
  ${topo(o)}
  <main class="conteudo" tabindex="-1" aria-label="${esc(o.titulo)}"${o.lugar && html` data-de="${esc(o.lugar)}"`}>${linhaDeAviso(o)}${o.corpo}</main>
  ${!o.semBarra && barraDeBaixo(o)}
  ${o.extra}`;

// ---- top bar ----

const LOGO_DA_DEMONSTRACAO = 'icones/loja-demonstracao.svg';

/** The logo is the store's text: only an inline picture or the demo's own file may become an address. */
const logoAceito = (logo: string) =>
  logo === LOGO_DA_DEMONSTRACAO || /^data:image\/(png|jpeg);base64,[A-Za-z0-9+/=]+$/.test(logo);

export const marcaDaLoja = ({ marca }: Pick<OpcoesDaMoldura, 'marca'>, lado: '36' | '44') =>
  marca?.logo &&
  logoAceito(marca.logo) &&
  html`<img class="marca" src="${esc(marca.logo)}" width="${esc(lado)}" height="${esc(lado)}" alt="${esc(marca.nome)}">`;

const topo = (o: OpcoesDaMoldura) => html`
  <header class="topo">
    ${o.voltar && html`<button type="button" class="volta" data-acao="${esc(o.voltar)}" aria-label="Voltar">${svg('voltar')}</button>`}
    ${marcaDaLoja(o, '44')}
    ${
      o.tituloAcao
        ? html`<h1 class="lugar"><button type="button" data-acao="${esc(o.tituloAcao)}" aria-haspopup="dialog"><b class="abre"><span class="pelo-fim"><bdi>${esc(o.titulo)}</bdi></span><span class="inteiro" aria-hidden="true">▾</span></b><small>${esc(o.subtitulo)}</small></button></h1>`
        : html`<div class="lugar">${o.tituloPeloFim ? html`<h1 class="pelo-fim"><bdi>${esc(o.titulo)}</bdi></h1>` : html`<h1>${esc(o.titulo)}</h1>`}${o.subtitulo !== o.titulo && linhaDoSubtitulo(o)}</div>`
    }
    ${ladoDireito(o)}
  </header>`;

/** A long name is cut short, never the amount behind it. */
const linhaDoSubtitulo = ({ subtitulo: texto, subtituloPeloFim }: OpcoesDaMoldura) => {
  if (subtituloPeloFim) return html`<small class="pelo-fim"><bdi>${esc(texto)}</bdi></small>`;
  const [, nome, valor] = /^(.+)( · -?R\$ [\d.]+,\d\d)$/.exec(texto) ?? [];
  return nome && valor
    ? html`<small class="abre"><span>${esc(nome)}</span><span class="inteiro">${esc(valor)}</span></small>`
    : html`<small>${esc(texto)}</small>`;
};

export const ladoDireito = (o: OpcoesDaMoldura) => html`
  ${seloOuSino(o)}
  <button type="button" class="volta sair" data-acao="sair" aria-label="Sair do aplicativo" title="Sair do aplicativo">${svg('sair')}</button>`;

const seloOuSino = (o: OpcoesDaMoldura) => {
  if (o.selo) return html`<span class="selo">${esc(o.selo)}</span>`;
  if (o.entregador || o.cobranca) return null;
  return html`${o.ia}${!o.semSino && sino(o)}`;
};

/** The bell's badge is its last element: the count is patched in place. */
const sino = ({ sinoNumero, alertaNovo }: OpcoesDaMoldura) => {
  const novidade = sinoNumero === undefined ? alertaNovo : sinoNumero > 0;
  const numero = sinoNumero ? esc(sinoNumero > 99 ? '99+' : sinoNumero) : null;
  return html`
    <button type="button" class="sino${novidade && html` novo`}" data-acao="sino" aria-label="Alertas${numero && html` não vistos: ${numero}`}">${svg('sino')}${novidade && html`<i>${numero}</i>`}</button>`;
};

// ---- status line ----

/** The colour and the icon of the status line tell how something went before a word is read. */
const COMO_FOI: Readonly<Record<Aviso['tipo'], { classe: Marcacao; icone: Icone }>> = {
  certo: { classe: html`aviso`, icone: 'aprovar' },
  erro: { classe: html`aviso erro`, icone: 'atencao' },
  recado: { classe: html`aviso recado`, icone: 'recado' },
};

export const linhaDeAviso = ({ aviso, reconectar }: OpcoesDaMoldura) => {
  if (!aviso) return null;
  const { tipo, texto, recarregar } = aviso;
  const { classe, icone } = COMO_FOI[tipo];
  // While the store is out of reach the line has its own look and a button to reconnect. A success does not get them,
  // nor does an error that only a new page mends.
  const fora = tipo !== 'certo' && !recarregar && reconectar;
  return html`
  <div class="${fora ? html`aviso fora` : classe}" role="status">${svg(icone)}<span>${comValores(texto)}</span>${fora && botaoReconectar(fora)}${recarregar && RECARREGAR}</div>`;
};

const RECARREGAR = html`<button type="button" class="b pequeno" data-acao="recarregar">Recarregar</button>`;

const botaoReconectar = (reconectar: 'pode' | 'tentando') =>
  reconectar === 'pode'
    ? html`<button type="button" class="b pequeno" data-acao="reconectar-loja">Reconectar agora</button>`
    : html`<button type="button" class="b pequeno" data-acao="reconectar-loja" disabled aria-busy="true">Reconectando…</button>`;

// ---- bottom bar ----

const barraDeBaixo = (o: OpcoesDaMoldura) => {
  if (o.entregador) return barraDaEntrega(o.entregador);
  return o.cobranca ? barraDaCobranca(o.cobranca) : barraDeAbas(o);
};

const botaoDaBarra = (acao: string, icone: Icone, rotulo: string, atual: boolean, conta = 0) => html`
  <button type="button" data-acao="${esc(acao)}"${atual && html` aria-current="page"`}>${svg(icone)}${conta > 0 && html`<i>${esc(conta)}</i>`}<span>${esc(rotulo)}</span></button>`;

const barraDaEntrega = ({ secao, carteira }: NonNullable<OpcoesDaMoldura['entregador']>) => html`
  <nav class="nav" aria-label="Entrega">
    ${botaoDaBarra('en-carga', 'PRODUTOS', 'Carga', secao === 'carga')}
    ${botaoDaBarra('en-dia', 'PDV', 'Meu dia', secao === 'dia')}
    ${carteira && botaoDaBarra('enCarteira', 'COBRANCA', 'Carteira', secao === 'carteira')}
    ${botaoDaBarra('en-mes', 'calendario', 'Meu mês', secao === 'mes')}
  </nav>`;

const barraDaCobranca = (secao: SecaoDaCobranca) => html`
  <nav class="nav" aria-label="Cobrança">
    ${botaoDaBarra('cb-carteira', 'COBRANCA', 'Minha carteira', secao === 'carteira')}
    ${botaoDaBarra('cb-dia', 'FINANCEIRO', 'Meu dia', secao === 'dia')}
    ${botaoDaBarra('cb-mes', 'calendario', 'Meu mês', secao === 'mes')}
  </nav>`;

const barraDeAbas = ({ aba, barra = BARRA_COMPLETA, scannerAtivo, aprovacoes }: OpcoesDaMoldura) => html`
  <nav class="nav" aria-label="Principal">
    ${botaoDaBarra('aba:inicio', 'inicio', 'Início', aba === 'inicio')}
    ${barra.vender && botaoDaBarra('aba:vender', 'vender', 'Vender', aba === 'vender')}
    ${barra.scanner && html`<button type="button" class="scanner${scannerAtivo && html` ativo`}" data-acao="scanner" aria-label="SCANNER"><span class="disco">${svg('scanner')}</span><span>SCANNER</span></button>`}
    ${barra.aprovar && botaoDaBarra('aba:aprovar', 'aprovar', 'Aprovar', aba === 'aprovar', aprovacoes)}
    ${botaoDaBarra('aba:mais', 'mais', 'Mais', aba === 'mais')}
  </nav>`;

// ---- the Mais tab ----

const ladrilho = (acao: string, icone: Icone, rotulo: Marcacao, cor: Marcacao | undefined) => html`
  <button type="button" class="ladrilho${cor && html` ${cor}`}" data-acao="${esc(acao)}"><span class="tinta">${svg(icone)}</span><span>${rotulo}</span></button>`;

export const telaMais = (pessoa: Pessoa, modoTv = false): Marcacao => html`
  <div class="mais">
    ${pessoa.modulos.map(m => ladrilho(`modulo:${m}`, m, NOME_MODULO[m], COR_MODULO[m]))}
    ${modoTv && ladrilho('tv-abrir', 'tv', html`Modo TV`, undefined)}
  </div>`;
