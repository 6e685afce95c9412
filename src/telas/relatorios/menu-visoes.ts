import './menu.css';
import { emFolha } from '../../kit/folha';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { type Icone, svg } from '../../kit/visoes';

export interface RelatorioDoMenu {
  id: string;
  icone: Icone;
  /** The tint of the report's tile, as a class; without one it has the brand's green. */
  cor?: Marcacao;
  nome: Marcacao;
  descricao: Marcacao;
  /** The action that opens the report; null while the app has no such report. */
  acao: string | null;
}

/** The rows of the menu: what opens depends on the person's modules and on what this connection to the store offers. */
export const relatoriosDoApp = (
  modulos: readonly string[],
  fluxo: boolean,
  kardex = false,
  resumo = false,
): RelatorioDoMenu[] => [
  {
    id: 'resumo',
    icone: 'resumo',
    nome: html`Resumo do período`,
    descricao: html`Vendeu, saídas, lucro e resultado`,
    acao: resumo ? 'rl-resumo' : null,
  },
  {
    id: 'caixa',
    icone: 'PDV',
    nome: html`Caixa`,
    descricao: html`Caixas ao vivo, resumo de cada caixa e as sangrias`,
    acao: 'rl-caixa',
  },
  {
    id: 'vendas',
    icone: 'vendas',
    nome: html`Vendas`,
    descricao: html`Total, itens e formas de pagamento do período`,
    acao: modulos.includes('PDV') ? 'modulo:PDV' : null,
  },
  {
    id: 'top',
    icone: 'top',
    cor: html`ambar`,
    nome: html`Mais vendidos`,
    descricao: html`Os produtos que mais saíram, por quantidade e valor`,
    acao: null,
  },
  {
    id: 'estoque',
    icone: 'ESTOQUE',
    nome: html`Estoque`,
    descricao: html`Posição por produto: saldo, zerados e negativos`,
    acao: modulos.includes('ESTOQUE') ? 'modulo:ESTOQUE' : null,
  },
  {
    id: 'fluxo',
    icone: 'fluxo',
    cor: html`laranja`,
    nome: html`Fluxo de caixa`,
    descricao: html`Entradas e saídas por período, um, vários ou todos os caixas`,
    acao: fluxo ? 'rl-fluxo' : null,
  },
  {
    id: 'kardex',
    icone: 'kardex',
    cor: html`azul`,
    nome: html`Kardex`,
    descricao: html`Entradas e saídas de um produto, movimento a movimento`,
    acao: kardex ? 'rl-kardex' : null,
  },
];

export const folhaRelatorios = (lista: readonly RelatorioDoMenu[]): Marcacao =>
  emFolha(
    { rotulo: html`Qual relatório?`, fechar: html`fechar-folha` },
    html`
    <h2>Qual relatório?</h2>
    <p class="nota">Toque para abrir · o período fica na tela do relatório</p>
    <ul class="registros menu-de-relatorios">${lista.map(linha)}</ul>
    <button type="button" class="b claro largo" data-acao="fechar-folha">Fechar</button>`,
  );

const linha = ({ id, icone, cor, nome, descricao, acao }: RelatorioDoMenu) => html`
  <li><button type="button" class="linha abre${cor && html` ${cor}`}" data-acao="${esc(acao ?? `rl-breve:${id}`)}"${acao === null && html` aria-disabled="true"`}>
    <span class="tinta">${svg(icone)}</span>
    <span class="meio"><b>${nome}${acao === null && html` <span class="selo cinza">em breve</span>`}</b><small>${descricao}</small></span>
  </button></li>`;

const EM_BREVE: Readonly<Record<string, string>> = {
  top: 'Mais vendidos',
  kardex: 'Kardex',
  fluxo: 'Fluxo de caixa',
};
/** What a tap on a report that is not there yet answers. */
export const fraseEmBreve = (id: string | undefined): string =>
  `${EM_BREVE[id ?? ''] ?? 'Este relatório'}: em breve no App. Na Dervona, em Relatórios.`;
