import { segmento } from '../../kit/ficha';
import { emBlocos, linhaDoErro, paginas, semLista } from '../../kit/lista';
import { esc, html, type Marcacao, type Parte } from '../../kit/marcacao';
import { cartaoNumero, destaque } from '../../kit/numeros';
import { qtd, quantidade } from '../../kit/quantidade';
import { linhaSku } from '../../kit/sku';
import { hhmm, nomeInteiro, reais, svg } from '../../kit/visoes';
import type {
  Filtro,
  MedidaDoModulo,
  ModuloDeLeitura,
  Periodo,
  RegistroDoModulo,
  SecaoDoModulo,
  VistaDoModulo,
} from './contrato';
import type { ConsultaDoModulo } from './estado';

export const TITULOS_LEITURA: Readonly<Record<ModuloDeLeitura, string>> = {
  sales: 'Vendas',
  finance: 'Financeiro',
  customers: 'Clientes',
  products: 'Produtos',
  stock: 'Estoque',
};

/** In these modules a barcode opens its product. */
export const leCodigos = ({ module }: ConsultaDoModulo): boolean => module === 'products' || module === 'stock';

/** The screen shows one list of the finance summary in full, not the summary. */
export const financeiroFocado = ({ module, query: { filter } }: ConsultaDoModulo): boolean =>
  module === 'finance' && (filter === 'RECEIVABLE' || filter === 'PAYABLE');

/** What other features add to a module's screen. */
export interface AtalhosDoModulo {
  /** Stands above a list. */
  naLista?: Parte;
  /** Stands below the sentence that the store does not have a code. */
  naoAchado?: Parte;
  /** Stands on a record, below its figures. */
  naFicha?: Parte;
}

export const telaModulo = (m: ConsultaDoModulo, temCamera: boolean, atalhos: AtalhosDoModulo = {}): Marcacao => {
  const consultando = m.ocupada === 'consultando';
  return html`
  <div class="lista modulo"${consultando && html` aria-busy="true"`}>
    ${m.query.id === undefined ? cabecaDaLista(m, temCamera, atalhos) : leCodigos(m) && OUVIDO_DO_LEITOR}
    ${
      m.module === 'stock' &&
      m.filtro === 'LOW' &&
      html`<p class="atencao">O estoque mínimo ainda não está disponível na base desta loja. Nenhum limite foi presumido.</p>`
    }
    <div class="linha atualizado">
      <small class="meio" role="status">${quando(m)}</small>
      <button type="button" class="b texto" data-acao="mod-atualizar"${consultando && html` disabled`}>Atualizar</button>
    </div>
    ${resposta(m, consultando, atalhos)}
  </div>`;
};

const quando = ({ ocupada, view }: ConsultaDoModulo) => {
  if (ocupada === 'consultando') return html`Consultando a loja…`;
  return view?.updatedAt ? html`Atualizado às ${hhmm(view.updatedAt)}` : html`Somente consulta`;
};

const resposta = (m: ConsultaDoModulo, consultando: boolean, atalhos: AtalhosDoModulo) => {
  const { view, error } = m;
  if (view)
    return html`${linhaDoErro(error && `${error} · Os dados abaixo são da última consulta.`)}${daLoja(m, view, consultando, atalhos)}`;
  return semLista(error, html`mod-atualizar`, html`Preparando sua consulta…`);
};

// ---- above a list ----

const cabecaDaLista = (m: ConsultaDoModulo, temCamera: boolean, atalhos: AtalhosDoModulo) => html`
  ${periodos(m)}
  ${leCodigos(m) && botaoBipar(m, temCamera)}
  ${formularioDeBusca(m)}
  ${m.naoAchado !== null && naoAchado(m.naoAchado, atalhos)}
  ${atalhos.naLista}
  ${m.module === 'stock' && filtros(m.filtro)}`;

const naoAchado = (codigo: string, atalhos: AtalhosDoModulo) => html`
  <div class="atencao lista" role="status"><p>Código ${esc(codigo)} não encontrado na loja.${!atalhos.naoAchado && html` Busque pela descrição.`}</p>${atalhos.naoAchado}</div>`;

const periodos = ({ module, query: { days = 1 } }: ConsultaDoModulo) => {
  const periodo = (n: Periodo, rotulo: Marcacao, escolhido = n === days) =>
    segmento(`mod-periodo:${n}`, rotulo, escolhido);
  if (module === 'sales')
    return html`<div class="segmentos" role="group" aria-label="Período">${periodo(1, html`Hoje`)}${periodo(7, html`7 dias`)}${periodo(30, html`30 dias`)}</div>`;
  return (
    module === 'finance' &&
    html`<div class="segmentos" role="group" aria-label="Vencidos e a vencer nos próximos">${periodo(7, html`Próximos 7 dias`)}${periodo(30, html`Próximos 30 dias`, days !== 7)}</div>`
  );
};

const botaoBipar = ({ ocupada }: ConsultaDoModulo, temCamera: boolean) => html`
  <button type="button" class="bipar" data-acao="mod-scanner" aria-label="Bipar o produto com a câmera"${(ocupada || !temCamera) && html` disabled`}>
    ${svg('scanner')}<span><b>${ocupada === 'lendo' ? html`Lendo…` : html`Bipar`}</b><small>${
      temCamera ? html`O código de barras da embalagem` : html`Este aparelho não lê código: busque abaixo`
    }</small></span>
  </button>`;

const formularioDeBusca = (m: ConsultaDoModulo) => {
  if (m.module !== 'customers' && !leCodigos(m)) return null;
  return html`
  <form class="campo com-botao" data-form="mod-busca" role="search">
    <label for="busca">${leCodigos(m) ? html`Nome, código ou EAN` : html`Código, nome, telefone ou cidade`}</label>
    <input id="busca" name="busca" value="${esc(m.busca)}" maxlength="80" placeholder="Buscar na loja" enterkeyhint="search" autocomplete="off" autocapitalize="none" autocorrect="off" spellcheck="false"${leCodigos(m) && html` data-leitor="produto"`}>
    <button type="submit" class="b claro" aria-label="Buscar">${svg('busca')}</button>
  </form>`;
};

/** A product's sheet has no search field. This hidden one takes a barcode reader's next code and opens its product. */
const OUVIDO_DO_LEITOR = html`<form data-form="mod-busca" hidden><input name="busca" data-leitor="produto"></form>`;

const FILTROS_DO_ESTOQUE: readonly (readonly [Filtro, Marcacao])[] = [
  ['ALL', html`Todos`],
  ['NEGATIVE', html`Negativos`],
  ['LOW', html`Abaixo do mínimo`],
];

const filtros = (escolhido: Filtro) => html`
  <div class="segmentos filtros">${FILTROS_DO_ESTOQUE.map(([f, rotulo]) => segmento(`mod-filtro:${f}`, rotulo, f === escolhido))}</div>`;

// ---- what the store has told ----

const daLoja = (m: ConsultaDoModulo, view: VistaDoModulo, consultando: boolean, atalhos: AtalhosDoModulo) => {
  const { id } = m.query;
  const sku = id !== undefined && leCodigos(m) && linhaSku(skuDaFicha(view, id));
  return html`
  ${m.module === 'customers' && nomeInteiro(view.title)}
  ${medidas(view.metrics)}
  ${id !== undefined && atalhos.naFicha}
  ${sku && html`<div class="cartao sku">${sku}</div>`}
  ${view.sections.map(s => secao(s, id, consultando))}
  ${view.notes.map(n => html`<p class="nota">${esc(n)}</p>`)}`;
};

/** Overdue or below zero, by the words in a badge or in a figure's name: these show in red. */
const ALARME = /\b(vencid[oa]s?|negativ[oa]s?)\b/i;

const valor = ({ value, money }: Pick<MedidaDoModulo, 'value' | 'money'>): Marcacao => {
  if (value === null) return html`<span class="sem-valor">Não informado</span>`;
  // Counts and balances. The store writes a balance of 1,234 kg as 1.234, which people would read as over a thousand.
  return money ? reais(value) : qtd(value);
};

/** The first amount stands in large type. Two other figures stand side by side; more become a list. */
const medidas = (todas: readonly MedidaDoModulo[]) => {
  const [primeira] = todas;
  const grande = primeira?.money ? primeira : null;
  const outras = grande ? todas.slice(1) : todas;
  const numero = (medida: MedidaDoModulo) => {
    const alarme = ALARME.test(medida.label) && Number(medida.value) !== 0;
    return alarme ? html`<span class="alarme">${valor(medida)}</span>` : valor(medida);
  };
  return html`
  ${grande && destaque(esc(grande.label), valor(grande))}
  ${
    outras.length > 2
      ? html`<dl class="cartao medidas">${outras.map(m => html`<div><dt>${esc(m.label)}</dt><dd>${numero(m)}</dd></div>`)}</dl>`
      : outras.length > 0 && html`<div class="numeros">${outras.map(m => cartaoNumero(esc(m.label), numero(m)))}</div>`
  }`;
};

/** The product's SKU: the store puts it first in the line below the name. */
const skuDaFicha = ({ sections: [ficha] }: VistaDoModulo, id: string) => {
  const registro = ficha?.items[0];
  return registro?.id === id ? (registro.subtitle.split(' · ')[0] ?? '').trim() : '';
};

/** `data-de` is the first record's id, so a redraw replaces another list as a whole: faster than row by row. */
const secao = (s: SecaoDoModulo, id: string | undefined, consultando: boolean) => html`
  <section class="lista">
    <h2 class="titulo">${esc(s.title)}${s.total !== null && html` · ${esc(quantidade(s.total))}`}</h2>
    ${
      s.items.length
        ? html`<div class="cartao registros" data-de="${esc(s.items[0]?.id ?? '')}">${emBlocos(s.items, r => registro(r, id))}</div>`
        : html`<p class="cartao nota">Nenhum registro para esta consulta.</p>`
    }
    ${resto(s, consultando)}
  </section>`;

/**
 * `ficha` is the record whose sheet this is: there no row opens another, and its name is said, which the screen's title
 * lacks.
 */
const registro = (r: RegistroDoModulo, ficha: string | undefined) => {
  const dela = r.id !== undefined && r.id === ficha;
  const dentro = html`<span class="meio"><b${dela && html` role="status"`}>${esc(r.title)}</b>${r.subtitle && html`<small>${esc(r.subtitle)}</small>`}</span>${
    (r.value !== undefined || r.badge) &&
    html`<span class="fim">${r.value !== undefined && html`<b>${valor({ value: r.value, money: r.money })}</b>`}${r.badge && selo(r.badge)}</span>`
  }`;
  return ficha === undefined && r.id !== undefined
    ? html`<li><button type="button" class="linha abre" data-acao="mod-item:${esc(r.id)}">${dentro}</button></li>`
    : html`<li class="linha${dela && html` dela`}">${dentro}</li>`;
};

const selo = (texto: string) =>
  html`<small class="selo ${ALARME.test(texto) ? html`vermelho` : html`cinza`}">${esc(texto)}</small>`;

const resto = ({ total, expand, more, paging }: SecaoDoModulo, consultando: boolean) => html`
  ${
    expand &&
    more &&
    html`<button type="button" class="b claro largo" data-acao="mod-filtro:${esc(expand)}">Ver todos (${esc(quantidade(total ?? 0))})</button>`
  }
  ${paging && paginas(html`mod-pagina`, paging, consultando)}
  ${more && !expand && !paging && html`<p class="nota">Exibindo os registros mais recentes. Refine a busca ou consulte a Dervona.</p>`}`;
