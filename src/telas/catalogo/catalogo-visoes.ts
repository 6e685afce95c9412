/*
 * Turns the catalogue's state into markup: the wide table with search, filters and pages, and the
 * panel of the chosen product. Nothing here asks the store or changes the state; the `pd-` names
 * in buttons and fields lead back to the controller, which then draws again. Two questions are
 * kept apart: `pede` is the newest one, and `pagina.de` is the one that the rows answer. The
 * controls for search, group and filter follow the first, while the sorted heading, the note and
 * the empty list follow the second.
 */
import { CODIGO_DIGITADO } from '../../kit/codigos';
import { ficha, opcao } from '../../kit/ficha';
import { emPainel } from '../../kit/folha';
import { barra } from '../../kit/graficos';
import { linhaDoErro, listaBuscando, listaFalhou, listaVazia } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { buscaLarga, planilha, titulosQueOrdenam } from '../../kit/planilha';
import { comVirgula, plural, qtd, quantidade } from '../../kit/quantidade';
import { reais, reaisOuTraco, svg } from '../../kit/visoes';
import type { ConsultaDoCatalogo, FiltroDoCatalogo, ProdutoDaTabela } from './contrato';
import type { EstadoDoCatalogo, PaginaDoCatalogo } from './estado';

/**
 * Only numbers the rows in the footer. It has to match the page size of the store, or the range
 * shown is wrong.
 */
const POR_PAGINA = 50;
/**
 * Names the low-margin button until the first page brings the store's own minimum.
 */
const MARGEM_MINIMA = '15';
/** The margin, in percent, that fills the bar. The same on all pages; few products earn more. */
const ESCALA_DA_MARGEM = 60;

/** The filters with their names, for the buttons and for the note about rows of an earlier question. */
const filtros = (minima: string): readonly (readonly [FiltroDoCatalogo, Marcacao])[] => [
  ['ALL', html`Todos`],
  ['NEGATIVE', html`Saldo negativo`],
  ['NO_COST', html`Sem custo`],
  ['LOW_MARGIN', html`Margem &lt; ${esc(comVirgula(minima))}%`],
];

export const telaProdutosLarga = (p: EstadoDoCatalogo, podeCadastrar: boolean): Marcacao => {
  const { pede, pagina, erro } = p;
  // Only a page that says `canStock` is false removes the filter for negative balances. Before the
  // first page the value is undefined, and the button stays.
  const oferecidos = filtros(pagina?.minimumMarginPercent ?? MARGEM_MINIMA).filter(
    ([f]) => f !== 'NEGATIVE' || pagina?.canStock !== false,
  );
  return html`
  <div class="lista">
    <div class="escolhas">
      ${buscaLarga(html`pd-busca`, pede.q, html`Nome, código ou EAN`)}
      ${(!pagina || pagina.groups.length > 0) && grupos(pagina?.groups ?? [], pede.group)}
      <div class="fichas" role="group" aria-label="Produtos">${oferecidos.map(([f, rotulo]) => ficha(`pd-filtro:${f}`, rotulo, f === pede.filter))}</div>
    </div>
    ${pagina ? html`${linhaDoErro(erro, html`pd-atualizar`)}${tabela(p, pagina, podeCadastrar)}` : semPagina(erro)}
  </div>`;
};

/** In place of the table. An older store has none: it offers the list that phones show. */
const semPagina = (erro: string | null) =>
  erro === null
    ? listaBuscando(html`Consultando a loja…`)
    : html`${listaFalhou(erro, html`pd-atualizar`)}<button type="button" class="b texto" data-acao="modulo:PRODUTOS">Ver a lista de produtos</button>`;

const grupos = (nomes: readonly string[], atual: string) => html`
  <div class="campo"><select data-campo="pd-grupo" aria-label="Grupo">${opcao('', html`Todos os grupos`, atual)}${nomes.map(n => opcao(n, esc(n), atual))}</select></div>`;

/**
 * Comparing JSON text works only if the keys stand in the same order. Spreading one question into
 * the next, as the controller does, keeps that order.
 */
const mesma = (a: ConsultaDoCatalogo, b: ConsultaDoCatalogo) => JSON.stringify(a) === JSON.stringify(b);

/** Says what the rows show when they are still those of an earlier question, because the newest got no answer. */
const deQue = ({ de, minimumMarginPercent }: PaginaDoCatalogo) => {
  const filtro = filtros(minimumMarginPercent).find(([f]) => f === de.filter)?.[1];
  return html`<p class="nota">Ainda na lista: ${filtro}${de.group && html` · ${esc(de.group)}`}${de.q && html` · “${esc(de.q)}”`} · página ${esc(de.page)}</p>`;
};

const tabela = ({ pede, sel, loading, erro }: EstadoDoCatalogo, pagina: PaginaDoCatalogo, podeCadastrar: boolean) => {
  const { items, de, minimumMarginPercent: minima } = pagina;
  // Takes the order from `de`, so the headings mark how the rows are really sorted, even if a
  // newer order got no answer.
  const ordena = titulosQueOrdenam('pd-ordem', de.ordem);
  // The note needs an error and a differing question: if rereading the same page fails, the rows
  // still answer `pede`. In an empty table `loading` is checked first, so the offer to register a
  // code waits for the answer.
  return html`
  ${erro !== null && !mesma(pede, de) && deQue(pagina)}
  <section class="cartao">
    ${
      items.length
        ? planilha({
            nome: html`Produtos`,
            classe: html`produtos-da-loja`,
            colunas: {
              sku: [ordena('SKU', html`Cod`), i => esc(i.sku)],
              nome: [ordena('DESCRIPTION', html`Descrição`), i => esc(i.description)],
              unidade: [html`Un`, i => esc(i.unit)],
              custo: [ordena('COST', html`Custo`), custo],
              preco: [ordena('PRICE', html`Venda`), i => reaisOuTraco(i.price)],
              margem: [ordena('MARGIN', html`Margem`), i => margemNaBarra(i, minima)],
              saldo: [html`Saldo`, i => html`<span${Number(i.balance) < 0 && html` class="ruim"`}>${saldo(i)}</span>`],
            },
            itens: items,
            linha: i => ({ acao: `pd-linha:${i.productId}`, escolhida: i.productId === sel }),
            carregando: loading,
          })
        : loading
          ? listaVazia('PRODUTOS', html`Consultando a loja…`)
          : nenhum(pagina, podeCadastrar)
    }
    ${rodape(pagina)}
  </section>`;
};

/**
 * Reads the question that was answered, not the text now in the field, so the offer names the code
 * that was looked up. It is trimmed here because `carregar` sends it trimmed too.
 */
const nenhum = ({ de: { q, filter, group } }: PaginaDoCatalogo, podeCadastrar: boolean) => {
  const codigo = q.trim();
  // With a filter or group chosen, the product may exist and only be hidden: don't offer to register it.
  if (!podeCadastrar || filter !== 'ALL' || group || !CODIGO_DIGITADO.test(codigo))
    return listaVazia('PRODUTOS', html`Nenhum produto.`);
  return html`
  <div class="vazio">${svg('PRODUTOS')}
    <p>Código ${esc(codigo)} não encontrado na loja.</p>
    <button type="button" class="b" data-acao="pd-cadastrar:${esc(codigo)}">Cadastrar este produto</button>
  </div>`;
};

/**
 * Both values are text and must become numbers first: as text, '9.5' would not be less than '15'.
 * An unknown margin does not count as low, nor does one equal to the minimum.
 */
const abaixo = ({ marginPercent }: ProdutoDaTabela, minima: string) =>
  marginPercent !== null && Number(marginPercent) < Number(minima);
/**
 * Rounds for display only: 14.96 is shown with one decimal as 15.0, but `abaixo` still finds it
 * below 15.
 */
const margem = ({ marginPercent }: ProdutoDaTabela) =>
  marginPercent === null ? html`—` : html`${esc(comVirgula(Number(marginPercent).toFixed(1)))}%`;
const saldo = ({ balance }: ProdutoDaTabela) => (balance === null ? html`—` : qtd(balance));

/**
 * Null means that no cost is known, which is not a cost of 0: only null gets the label.
 */
const custo = ({ cost }: ProdutoDaTabela) =>
  cost === null ? html`<span class="selo ambar">sem custo</span>` : reais(cost);

/**
 * With a minimum of 15, a margin of 12 gives a red part of 12 on the scale of 60 and an amber mark
 * at 15. A margin of -8 gives a part of 0, while the figure beside it keeps its sign.
 */
const margemNaBarra = (p: ProdutoDaTabela, minima: string) => {
  if (p.marginPercent === null) return html`—`;
  const baixa = abaixo(p, minima);
  return html`<span class="margem">${barra({
    escala: ESCALA_DA_MARGEM,
    partes: [{ valor: Math.max(0, Number(p.marginPercent)), ...(baixa && { cor: html`vermelho` }) }],
    marcas: [{ valor: Number(minima), cor: html`ambar` }],
  })}<span${baixa && html` class="ruim"`}>${margem(p)}</span></span>`;
};

const rodape = ({ total, page, pages, items }: PaginaDoCatalogo) => {
  // Page 3 begins at (3 - 1) * 50 + 1 = 101 and, with 20 rows, ends at 101 + 20 - 1 = 120. Without
  // products the range would read 1–0, so it is left out.
  const de = (page - 1) * POR_PAGINA + 1;
  // Both buttons draw the same icon; class and label tell them apart. On page 1 the disabled
  // button carries page 0, which `irAPagina` would refuse as well.
  const ir = (para: number, nome: Marcacao, classe: Marcacao, pode: boolean) =>
    html`<button type="button" class="b claro pequeno ${classe}" data-acao="pd-pagina:${esc(para)}" aria-label="${nome}"${!pode && html` disabled`}>${svg('voltar')}</button>`;
  return html`
  <footer class="linha passar-pagina">
    <small class="meio" role="status">${plural(total, html`produto`)}${total > 0 && html` · ${esc(quantidade(de))}–${esc(quantidade(de + items.length - 1))}`}</small>
    ${ir(page - 1, html`Página anterior`, html`anterior`, page > 1)}${ir(page + 1, html`Próxima página`, html`proxima`, page < pages)}
  </footer>`;
};

// ---- the chosen product ----

export const painelDoProduto = ({ pagina, sel }: EstadoDoCatalogo): Marcacao => {
  // `sel` is only an id. The product comes from the page shown, so a new price appears here once
  // the page is read again, and an id that is not on the page gives an empty panel.
  const p = pagina?.items.find(i => i.productId === sel);
  if (!pagina || !p) return emPainel({ rotulo: html`Ficha` }, listaVazia('PRODUTOS'));
  const { minimumMarginPercent: minima } = pagina;
  const baixa = abaixo(p, minima);
  // Only the margin passes `resto` and `ruim`: its minimum stands below it, and a lower margin is
  // marked.
  const figura = (rotulo: Marcacao, valor: Marcacao, resto?: Marcacao, ruim = false) =>
    html`<p class="numero"><small>${rotulo}</small><b${ruim && html` class="ruim"`}>${valor}</b>${resto && html`<small>${resto}</small>`}</p>`;
  // An unknown balance leaves its line out here, whereas the table shows a dash.
  return emPainel(
    { rotulo: html`Ficha` },
    html`
    <header>
      <small>Ficha · CÓD ${esc(p.sku)}</small>
      <h2>${esc(p.description)}</h2>
      <p class="nota">${esc(p.unit)}${p.group && html` · ${esc(p.group)}`}</p>
    </header>
    <div class="numeros">
      ${figura(html`Custo`, reaisOuTraco(p.cost))}
      ${figura(html`Venda`, reaisOuTraco(p.price))}
      ${figura(html`Margem`, margem(p), html`mín. ${esc(comVirgula(minima))}%`, baixa)}
    </div>
    ${p.balance !== null && html`<p>Saldo <b${Number(p.balance) < 0 && html` class="ruim"`}>${saldo(p)} ${esc(p.unit)}</b></p>`}
    <button type="button" class="b largo" data-acao="pd-ficha:${esc(p.productId)}" data-enter="abre">Abrir ficha <kbd>Enter</kbd></button>`,
  );
};
