/*
 * Draws the stock-movement report, which is either a product search with its results or the
 * statement of one product. All of it is computed from `EstadoDoKardex`; touches and forms leave
 * only as action and form names in the markup. Both screens keep showing the last result while a
 * new one loads or after it fails, and fall back to a waiting or failure text only when there is
 * no result yet. Balances arrive as decimal text and are printed as they come, without being
 * recalculated.
 */
import { dataHora } from '../../../kit/dia';
import { ficha } from '../../../kit/ficha';
import { emBlocos, linhaDoErro, listaBuscando, listaFalhou, listaVazia, semLista } from '../../../kit/lista';
import { esc, html, type Marcacao } from '../../../kit/marcacao';
import { cartaoNumero } from '../../../kit/numeros';
import { qtd, quantidade } from '../../../kit/quantidade';
import { ajuda, ddmmDoDia, nomeInteiro, svg } from '../../../kit/visoes';
import { botaoAtualizar, formDatas, ocupada, PERIODOS, periodoCurto, situacao } from '../comum-visoes';
import type { ExtratoKardex, MovimentoDoKardex, ProdutoDoKardex } from './contrato';
import type { EstadoDoKardex } from './estado';
import { linhaDoSaldo } from './saldo';

/**
 * CANCEL and REVERSAL share one label on purpose of display only; the kinds stay distinct in the
 * data. A kind that is not listed is shown by its own code.
 */
export const SIGLA_KARDEX: Readonly<Record<string, string>> = {
  INITIAL: 'INICIAL',
  PURCHASE: 'NF',
  BONUS: 'BONIF',
  SALE: 'VENDA',
  CANCEL: 'ESTORNO',
  RETURN: 'DEVOL',
  TRANSFER: 'TRANSF',
  ADJUSTMENT: 'AJUSTE',
  COUNT: 'INVENT',
  LOSS: 'PERDA',
  REVERSAL: 'ESTORNO',
  OTHER: 'OUTRO',
};

const AJUDA_DA_BUSCA = html`Descrição ou código, com 2 letras ou mais. Toque no produto para ver cada entrada e saída do período com o saldo depois de cada uma. Ex.: arroz, ou 000101.`;
const AJUDA_DA_LISTA = html`O número à direita é o saldo no fim do período escolhido. Ex.: 7 dias = de 7 dias atrás até hoje.`;
const AJUDA_DO_EXTRATO = html`Cada entrada e saída do período, da mais antiga para a mais nova; o número de baixo é o saldo depois dela. Ex.: VENDA Venda 001518 −5 e, embaixo, 45.`;

/**
 * Decided by `produto` and not by `extrato`, so the product's screen appears at once, while its
 * statement is still null.
 */
export const telaKardexApp = (e: EstadoDoKardex): Marcacao => (e.produto ? telaKardexExtratoApp(e) : telaDaBusca(e));

/**
 * Used by both screens. The date fields appear only for the period DATAS, and a complaint about
 * the dates is shown with them.
 */
export const filtros = (e: EstadoDoKardex): Marcacao => html`
  <div class="fichas">${PERIODOS.map(p => ficha(`kx-periodo:${p.periodo}`, p.rotulo, p.periodo === e.periodo))}</div>
  ${e.periodo === 'DATAS' && formDatas(html`kx-datas`, e, faltaEm(e, 'datas'))}`;

/**
 * The state holds one complaint at a time. Each place asks for its own kind and gets null when the
 * complaint belongs elsewhere.
 */
const faltaEm = ({ falta }: EstadoDoKardex, em: 'datas' | 'busca') => (falta?.em === em ? falta.frase : null);

/**
 * Upper case here, so units typed in different ways in the store look the same.
 */
const unidade = (baseUnit: string) => esc(baseUnit.toUpperCase());
/** A stock balance, which may lie below zero. */
const saldo = (texto: string) => esc(qtd(texto).replace('-', '−'));
/**
 * The plus says that the store found more than it sent: 50 items of a truncated list read "50+".
 */
const contagem = (itens: readonly unknown[], cortada: boolean) =>
  html`${esc(quantidade(itens.length))}${cortada && html`+`}`;

// ---- the search ----

const telaDaBusca = (e: EstadoDoKardex) => {
  const { lista, loading, erro } = e;
  // The line above the results describes the list that is on screen, with its own days and words,
  // and not what the fields now hold; the two differ while someone is typing or a new search runs.
  // Loading is reported there only if a list exists, since `listaPorVir` has its own waiting text.
  // In the same way an error stands above an old list, or takes the place of a missing one.
  return html`
  <div class="lista relatorio"${ocupada(loading)}>
    ${filtros(e)}
    <form class="campo com-botao" data-form="kx-busca" role="search" novalidate>
      <div class="com-ajuda"><label for="kx-busca">Produto</label>${ajuda(AJUDA_DA_BUSCA)}</div>
      <input id="kx-busca" type="search" name="busca" value="${esc(e.busca)}" maxlength="120" placeholder="Descrição ou código" enterkeyhint="search" autocomplete="off" autocapitalize="none" autocorrect="off" spellcheck="false" data-leitor="produto">
      <button type="submit" class="b claro" aria-label="Buscar">${svg('busca')}</button>
    </form>
    ${linhaDoErro(faltaEm(e, 'busca'))}
    ${situacao(loading && lista !== null, lista ? deQueLista(lista, e) : periodoCurto(e))}
    ${lista ? html`${linhaDoErro(erro)}${produtos(lista)}` : listaPorVir(e)}
  </div>`;
};

/** The days of the list, and the words it was searched with if the field has others by now. */
const deQueLista = (lista: NonNullable<EstadoDoKardex['lista']>, { busca }: EstadoDoKardex) =>
  html`${periodoCurto(lista)}${lista.q !== busca.trim() && html` · “${esc(lista.q)}”`}`;

/**
 * The order matters: loading comes first, so an error of the last attempt does not show during the
 * next. No error and no list means that nothing was searched for yet.
 */
const listaPorVir = ({ loading, erro }: EstadoDoKardex) =>
  loading
    ? listaBuscando(html`Consultando a loja…`)
    : erro === null
      ? listaVazia('kardex', html`Busque um produto para ver cada entrada e saída.`)
      : listaFalhou(erro, html`kx-atualizar`);

/**
 * An empty result has its own sentence, different from the invitation shown before any search.
 */
const produtos = ({ items, truncated }: NonNullable<EstadoDoKardex['lista']>) => html`
  <div class="com-ajuda"><h2 class="titulo">Produtos · ${contagem(items, truncated)}</h2>${ajuda(AJUDA_DA_LISTA)}</div>
  ${items.length ? html`<div class="cartao registros">${emBlocos(items, produto)}</div>` : listaVazia('kardex', html`Nenhum produto com essa busca.`)}`;

/**
 * The whole row is one button, and the product id travels in its action. The balance at the right
 * is the one at the end of the list's period, not the current stock.
 */
const produto = (p: ProdutoDoKardex) => html`
  <li><button type="button" class="linha abre" data-acao="kx-abrir:${esc(p.productId)}">
    <span class="meio"><b>${esc(p.description)}</b><small>CÓD ${esc(p.sku)}${p.group && html` · ${esc(p.group)}`} · <span class="inteiro">${esc(quantidade(p.movements))} mov.</span></small></span>
    <span class="fim"><b>${saldo(p.final)} ${unidade(p.baseUnit)}</b></span>
  </button></li>`;

// ---- one product ----

export const telaKardexExtratoApp = (e: EstadoDoKardex): Marcacao => {
  // The name comes from `produto`, because the statement carries the code, unit and group but no
  // description. This also lets the name show before the statement arrives.
  const { produto, extrato, loading, erro } = e;
  // With a statement on screen, an error is a line above the old figures. Without one, `semLista`
  // takes the error, the retry action and the waiting text.
  return html`
  <div class="lista relatorio"${ocupada(loading)}>
    ${produto && nomeInteiro(produto.descricao)}
    ${filtros(e)}
    ${
      extrato
        ? html`
    ${situacao(loading, deQue(extrato), botaoAtualizar(html`kx-atualizar`, loading))}
    ${linhaDoErro(erro)}
    ${movimentos(extrato)}`
        : semLista(erro, html`kx-atualizar`, html`Abrindo o extrato…`)
    }
  </div>`;
};

/**
 * The statement names its days `from` and `to`, while `periodoCurto` reads `de` and `ate`. They
 * are taken from the answer, so the heading fits the rows even if the filter has changed since.
 */
const deQue = ({ product: { sku, baseUnit, group }, from, to }: ExtratoKardex) =>
  html`CÓD ${esc(sku)} · ${unidade(baseUnit)}${group && html` · ${esc(group)}`} · <span class="inteiro">${periodoCurto({ de: from, ate: to })}</span>`;

/**
 * Inflow and outflow are amounts without a sign, so the sign is written here; a balance brings its
 * own. The opening balance is repeated as the first row because the entries run from oldest to
 * newest: starting at 97, the rows −5, +2 and −4 can be followed down through 92 and 94 to 90.
 */
const movimentos = (x: ExtratoKardex) => html`
  ${!x.consistent && html`<p class="atencao">Saldo do sistema ${saldo(x.systemOnHand)} ${unidade(x.product.baseUnit)} difere do recalculado: confira na Dervona.</p>`}
  <div class="numeros">
    ${cartaoNumero(html`Saldo final`, saldo(x.final))}
    ${cartaoNumero(html`Saldo inicial`, saldo(x.initial))}
    ${cartaoNumero(html`Entradas`, html`<span class="entrou">+${saldo(x.inflow)}</span>`)}
    ${cartaoNumero(html`Saídas`, html`<span class="saiu">−${saldo(x.outflow)}</span>`)}
  </div>
  ${linhaDoSaldo(x)}
  <div class="com-ajuda"><h2 class="titulo">Extrato · ${contagem(x.entries, x.truncated)}</h2>${ajuda(AJUDA_DO_EXTRATO)}</div>
  <div class="cartao registros extrato">
    <p class="linha"><span class="meio"><b>Saldo inicial</b><small>antes de ${ddmmDoDia(x.from)}</small></span><b class="fim">${saldo(x.initial)}</b></p>
    ${x.entries.length ? emBlocos(x.entries, movimento) : html`<p class="nota">Nenhum movimento no período.</p>`}
  </div>`;

/** The row of a movement. There are no blanks between its elements, for there may be thousands of rows. */
const movimento = (m: MovimentoDoKardex) => {
  const oQue = html`<b><span class="selo cinza">${esc(SIGLA_KARDEX[m.kind] ?? m.kind)}</span> ${esc(m.document)}</b>`;
  const quem = html`<small>${quando(m.at)} · ${esc(m.by)}${m.detail && html` · ${esc(m.detail)}`}</small>`;
  // Compared as a number, since "0.000" is a non-empty text and would count as true. Only the side
  // that moved is drawn: inflow 0.000 and outflow 5.000 give just −5, with the balance below.
  const entrou = Number(m.inflow) !== 0 && html`<b class="entrou">+${saldo(m.inflow)}</b>`;
  const saiu = Number(m.outflow) !== 0 && html`<b class="saiu">−${saldo(m.outflow)}</b>`;
  return html`<li class="linha"><div class="meio">${oQue}${quem}</div><div class="fim">${entrou}${saiu}<small>${saldo(m.balance)}</small></div></li>`;
};

/** An instant as day and time: dd/mm hh:mm. */
const quando = (instante: string) => {
  // Cuts by position: the first five characters are day and month, and everything from the
  // eleventh on is the blank and the time. It depends on `dataHora` writing dd/mm/yyyy at the
  // start; another date format there would break the cut without an error.
  const escrito = dataHora(instante);
  return esc(escrito.slice(0, 5) + escrito.slice(10));
};
