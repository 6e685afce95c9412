/*
 * Draws the purchase-request screen from its state: the list, one open group, or the sheet for
 * discarding. `telaPedidosApp` picks list or group by `ficha`, while the sheet is drawn apart from
 * them. The functions only read what they are given; a tap goes back to the controller as a
 * `data-acao` text, a name with an optional argument after a colon. The time comes in as `agora`,
 * so "hoje" and "ontem" follow the controller's clock.
 */
import { diaLocal, somarDias } from '../../../kit/dia';
import { ficha } from '../../../kit/ficha';
import { emFolha } from '../../../kit/folha';
import { barra } from '../../../kit/graficos';
import { emBlocos, linhaDoErro, listaVazia, semLista } from '../../../kit/lista';
import { esc, html, type Marcacao, verdade } from '../../../kit/marcacao';
import { cartaoNumero } from '../../../kit/numeros';
import { plural, qtd } from '../../../kit/quantidade';
import { ajuda, ddmm, hhmm, nomeInteiro } from '../../../kit/visoes';
import { botaoAtualizar, ocupada, situacao } from '../comum-visoes';
import type { GrupoDePedidosDeCompra, ListaDePedidosDeCompra, RegistroDoPedido } from './contrato';
import type { EscolhaDosPedidos, EstadoDosPedidos, FolhaDescartar, JanelaDosPedidos } from './estado';

/**
 * The wording is also the value: it travels in the button's action, is compared with the marked
 * reason and is sent as the reason. The first entry is the one marked when the sheet opens, so the
 * order matters.
 */
export const MOTIVOS_DESCARTE_APP = [
  'Não vamos trabalhar com este produto',
  'Fornecedor não tem',
  'Já temos similar',
  'Registro errado',
] as const;

const AJUDA_DA_LISTA = html`O que os clientes pediram no caixa e a loja não tinha (Alt+T). O período só muda a contagem: o pedido sai da lista quando é atendido ou descartado. Toque para ver cada registro.`;
const AJUDA_DO_DESCARTE = html`Fecha todos os pedidos abertos deste produto; o motivo fica no histórico com o seu nome. Ex.: fornecedor não tem.`;

/**
 * Compares calendar days on the device, not elapsed hours: a request of 23:50 that is read at
 * 00:10 is "ontem 23:50". Older ones show their date.
 */
export const quandoApp = (instante: string, agora: Date): Marcacao => {
  const dia = diaLocal(new Date(instante));
  const hoje = diaLocal(agora);
  const qual = dia === hoje ? html`hoje` : dia === somarDias(hoje, -1) ? html`ontem` : ddmm(instante);
  return html`${qual} ${hhmm(instante)}`;
};

export const telaPedidosApp = (e: EstadoDosPedidos, agora: Date): Marcacao =>
  e.ficha === null ? telaDaLista(e, agora) : telaPedidoDetalheApp(e, agora);

// ---- the list ----

const janela = (dias: JanelaDosPedidos) => (dias === 1 ? html`Hoje` : html`${esc(dias)} dias`);

/**
 * A list that has arrived stays on the screen while the next one loads and also after a failure,
 * with the error above it. The waiting or error view replaces it only when there is no list at
 * all.
 */
const telaDaLista = (e: EstadoDosPedidos, agora: Date) => {
  const { dias, soSem, lista, loading, erro } = e;
  // The mark follows the choice in the state, which changes at the tap, so a chip can be marked
  // before its list has come.
  const periodo = (n: JanelaDosPedidos) => ficha(`pc-periodo:${n}`, janela(n), n === dias);
  return html`
  <div class="lista relatorio"${ocupada(loading)}>
    <div class="fichas">${periodo(1)}${periodo(7)}${periodo(30)}${ficha('pc-so-sem', html`Só sem cadastro`, soSem)}</div>
    ${situacao(loading, lista ? atualizado(lista, e) : html`Pedidos de compras`, botaoAtualizar(html`pc-atualizar`, loading))}
    ${lista ? html`${linhaDoErro(erro)}${maisPedidos(lista, agora)}` : semLista(e.erro, html`pc-atualizar`, html`Buscando os pedidos…`)}
  </div>`;
};

/** When the list was read; also for which choice, if the person has changed that since. */
const atualizado = ({ em, de }: NonNullable<EstadoDosPedidos['lista']>, { dias, soSem }: EscolhaDosPedidos) => {
  // Both parts of the choice must match. With 30 days chosen and a list still of 7, the line reads
  // "Atualizado às 15:00 · 7 dias".
  const mesma = de.dias === dias && de.soSem === soSem;
  return html`Atualizado às ${hhmm(em.toISOString())}${!mesma && html` · ${janela(de.dias)}${de.soSem && html`, só sem cadastro`}`}`;
};

/**
 * The text for an empty list follows `de`, the choice that this list answers, and not the chips,
 * which may have moved on.
 */
const maisPedidos = ({ items, totals, de }: NonNullable<EstadoDosPedidos['lista']>, agora: Date) => {
  // The 1 keeps the scale usable for an empty list, where `Math.max` without numbers would give
  // -Infinity.
  const maior = Math.max(1, ...items.map(g => g.requests));
  return html`
  <div class="numeros">
    ${cartaoNumero(html`Pedidos · ${plural(totals.groups, html`produto`)}`, esc(totals.requests))}
    ${cartaoNumero(html`Sem cadastro`, esc(totals.unlinked))}
  </div>
  <div class="com-ajuda"><h2 class="titulo">Mais pedidos</h2>${ajuda(AJUDA_DA_LISTA)}</div>
  ${
    items.length
      ? emBlocos(items, g => linhaDoGrupo(g, maior, agora), html`lista pedidos`)
      : listaVazia(
          'PEDIDO_COMPRAS',
          de.soSem ? html`Nenhum pedido sem cadastro.` : html`Nenhum pedido de compra aberto.`,
        )
  }`;
};

/** The bar shows how often the product was asked for; `maior`, the highest number in the list, fills it. */
const linhaDoGrupo = (g: ListaDePedidosDeCompra['items'][number], maior: number, agora: Date) => html`
  <li><button type="button" class="cartao toca abre" data-acao="pc-abrir:${esc(g.groupId)}">
    <span class="linha">
      <span class="meio">
        <b>${esc(g.name)}</b>
        <small>${plural(g.requests, html`pedido`)} · ${qtd(g.quantity)}${g.productId !== null && html` · saldo ${qtd(g.onHand ?? '0')}`} · ${quandoApp(g.lastAt, agora)}</small>
        ${g.productId === null && html`<span class="selo ambar">SEM CADASTRO</span>`}
      </span>
      <span class="fim"><b class="valor">${esc(g.requests)}</b></span>
    </span>
    ${barra({ escala: maior, partes: [{ valor: g.requests }] })}
  </button></li>`;

// ---- one group ----

export const telaPedidoDetalheApp = (e: EstadoDosPedidos, agora: Date): Marcacao => {
  // In this function `ficha` is the id of the open group and hides the chip helper of the same
  // name.
  const { ficha, grupo, loading, erro, fechando } = e;
  // The id is set before the group arrives, so this is the view while it loads or if the first
  // reading fails. Once there is a group, a later failure is shown inside the page instead.
  if (!grupo) return semLista(e.erro, html`pc-ficha-atualizar`, html`Abrindo o pedido…`);
  // The lock belongs to one group: while one is being closed, the buttons of another stay usable.
  const fechandoEste = ficha !== null && fechando.has(ficha);
  return html`
  <div class="lista relatorio"${ocupada(loading || fechandoEste)}>
    ${nomeInteiro(grupo.name)}
    ${situacao(loading, html`${oQueE(grupo)} · última vez ${quandoApp(grupo.lastAt, agora)}`, botaoAtualizar(html`pc-ficha-atualizar`, loading))}
    ${linhaDoErro(erro)}
    <div class="numeros">
      ${cartaoNumero(html`Pedidos abertos`, esc(grupo.openTotal))}
      ${cartaoNumero(html`Quantidade`, qtd(grupo.quantity))}
    </div>
    ${grupo.openTotal > 0 ? botoesDoGrupo(fechandoEste) : html`<p class="cartao nota">Este pedido já foi atendido ou descartado. Pedido novo volta à lista.</p>`}
    <h2 class="titulo">Registros · ${esc(grupo.entries.length)}</h2>
    <div class="cartao registros">${emBlocos(grupo.entries, r => registro(r, agora))}</div>
  </div>`;
};

/**
 * Without a product there is no code or balance to show. For a registered product a null `sku`
 * becomes a dash and a null balance is shown as 0.
 */
const oQueE = ({ productId, sku, onHand }: GrupoDePedidosDeCompra) =>
  productId === null
    ? html`Sem cadastro — o dono pesquisa na Dervona`
    : html`CÓD ${esc(sku ?? '—')} · saldo ${qtd(onHand ?? '0')}`;

/**
 * Both buttons are disabled during either kind of closing, because both act on the same open
 * requests.
 */
const botoesDoGrupo = (fechando: boolean) => html`
  <button type="button" class="b largo" data-acao="pc-atender"${fechando && html` disabled aria-busy="true"`}>Comprado / atendido</button>
  <button type="button" class="b claro largo" data-acao="pc-descartar"${fechando && html` disabled`}>Descartar…</button>`;

const registro = (r: RegistroDoPedido, agora: Date) => {
  const fechado = r.status !== 'OPEN';
  // An empty note also gets its replacement text, hence `||`; for the station only null or
  // undefined does, hence `??`.
  return html`
  <li class="linha${fechado && html` apagada`}">
    <div class="meio">
      <b>${quandoApp(r.requestedAt, agora)}&nbsp;· ${esc(r.station ?? 'sem caixa')}&nbsp;· ${esc(r.operator)}</b>
      <small>${esc(r.note || 'sem observação')}${fechado && html` · ${comoFoiFechado(r)}`}</small>
    </div>
    <b class="fim">${qtd(r.quantity)}</b>
  </li>`;
};

/**
 * Meant for closed records only: every status but FULFILLED reads as "descartado", so an open one
 * would too. An empty or null reason leaves out the parentheses.
 */
const comoFoiFechado = ({ status, closeReason }: RegistroDoPedido) =>
  html`${status === 'FULFILLED' ? html`atendido` : html`descartado`}${closeReason && html` (${esc(closeReason)})`}`;

// ---- discarding ----

export const folhaDescartarApp = (f: FolhaDescartar): Marcacao =>
  emFolha(
    { rotulo: html`Descartar o pedido?`, fechar: html`fechar-folha` },
    html`
    <form class="lista descartar-pedido" data-form="pc-descartar" data-de="${esc(f.groupId)}" novalidate>
      <div class="com-ajuda"><h2>Descartar o pedido?</h2>${ajuda(AJUDA_DO_DESCARTE)}</div>
      <p class="nota">${esc(f.nome)}</p>
      <div class="motivos" role="radiogroup" aria-label="Motivo">${MOTIVOS_DESCARTE_APP.map(
        m =>
          html`<button type="button" class="b claro opcao" role="radio" data-acao="pc-motivo:${esc(m)}" aria-checked="${verdade(m === f.motivo)}"${f.enviando && html` disabled`}>${esc(m)}</button>`,
      )}</div>
      <div class="campo"><label for="pc-outro">Outro motivo</label><input id="pc-outro" name="outro" maxlength="200" placeholder="se nenhum acima servir" autocomplete="off"${f.enviando && html` readonly`}></div>
      ${linhaDoErro(f.erro)}
      <div class="botoes">
        <button type="button" class="b claro" data-acao="fechar-folha"${f.enviando && html` disabled`}>Voltar</button>
        <button type="submit" class="b"${f.enviando && html` disabled aria-busy="true"`}>${f.enviando ? html`Descartando…` : html`Descartar`}</button>
      </div>
    </form>`,
  );
