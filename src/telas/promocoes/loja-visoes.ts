/*
 * Turns the store's promotions into markup for three steps: the list, one promotion, and the
 * screen after a change is done. The first two follow the phase of their reading: waiting, failed,
 * or ready, where a `falha` is shown above the data that is still there. Nothing is sent from
 * here: the buttons only carry action names in `data-acao`, and `enviando` disables those that
 * would send again. The last step asks about the announcements only when `anuncios` is there, and
 * its Confirmar stays disabled until at least one medium is marked.
 */
import { type Dia, diasEntre, somarDias } from '../../kit/dia';
import { segmento } from '../../kit/ficha';
import { emBlocos, linhaDoErro, listaBuscando, listaVazia, telaFalhou } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { plural } from '../../kit/quantidade';
import { ajuda, ddmmDoDia, reaisOuTraco, svg } from '../../kit/visoes';
import type { Leitura } from '../../porta/consulta';
import type { ItemDaLoja, MeioDeAnuncio, PromocaoDaLoja } from './contrato';
import { etiquetasPresas, podeNaPromocao } from './edicao';
import type { PassoDoDetalhe, PassoFeito } from './estado';
import { ONDE, SITUACAO } from './textos';

/**
 * The type demands an entry for each medium, so a new one does not compile until it has its words
 * here. They also go into an `aria-label`, so they must stay plain text without tags.
 */
const MEIOS_APP: Readonly<Record<MeioDeAnuncio, Marcacao>> = {
  WHATSAPP: html`WhatsApp`,
  PANFLETO: html`Panfleto / cartaz`,
  REDE_SOCIAL: html`Rede social`,
};

const dias = ({ startsOn, endsOn }: PromocaoDaLoja) => html`${ddmmDoDia(startsOn)} a ${ddmmDoDia(endsOn)}`;

// ---- the list ----

/**
 * How many days from today the scale of the lines reaches. A longer line is cut there, or it would leave all others too
 * short to see.
 */
const LONGE = 60;

/**
 * The days of each promotion as a thin line, all on one scale, with today marked. Five hundred of
 * the kit's own bars take a cheap phone as long as all the words beside them; these take a third of that.
 */
const linhaDosDias = (promocoes: readonly PromocaoDaLoja[], hoje: Dia) => {
  // Day 0 is today and past days are negative. A start 90 days ago is drawn at -60.
  const perto = (dia: Dia) => Math.max(-LONGE, Math.min(LONGE, diasEntre(hoje, dia)));
  // The last day counts in full, so the line runs to the start of the day after. A promotion for
  // today alone goes from 0 to 1; without the added day it would have no length.
  const depois = ({ endsOn }: PromocaoDaLoja) => perto(somarDias(endsOn, 1));
  // The 0 here and the 1 below keep today inside the scale even when all promotions are past or
  // future, and keep the width of the `viewBox` above zero.
  const inicio = Math.min(0, ...promocoes.map(p => perto(p.startsOn)));
  const fim = Math.max(1, ...promocoes.map(depois));
  // With the earliest start 10 days ago and the latest end in 5 days, this gives "-10 0 16 4": 16
  // days wide and 4 units high, with the lines drawn at height 2.
  const escala = html`${esc(inicio)} 0 ${esc(fim - inicio)} 4`;
  // The scale is worked out once and shared by the rows, so today's mark, at the middle of day 0,
  // stands at the same place in each. The drawing is hidden from screen readers because the row
  // tells the dates in words.
  return (p: PromocaoDaLoja) =>
    html`<svg class="barra" viewBox="${escala}" preserveAspectRatio="none" aria-hidden="true"><path class="${SITUACAO[p.status].cor}" d="M${esc(perto(p.startsOn))} 2H${esc(depois(p))}"/><path class="hoje" d="M.5-3V7"/></svg>`;
};

export const telaListaLoja = (lista: Leitura<readonly PromocaoDaLoja[]>, hoje: Dia): Marcacao => {
  if (lista.fase === 'buscando') return listaBuscando(html`Buscando as promoções…`);
  if (lista.fase === 'falhou') return telaFalhou(lista.motivo, html`pl-recarregar`, html`pl-fechar`);
  const { dados, falha } = lista;
  // Goes above the empty list too, so that a failed try is not taken for a store without
  // promotions.
  const erro = linhaDoErro(falha, html`pl-recarregar`);
  if (!dados.length) return html`${erro}${listaVazia('promo', html`Nenhuma promoção.`)}`;
  // Needs the whole list, not one row: a scale for each promotion alone would make their lines
  // impossible to compare.
  const linhaDe = linhaDosDias(dados, hoje);
  return html`${erro}<div class="cartao registros promocoes">${emBlocos(dados, p => promocao(p, linhaDe(p)))}</div>`;
};

const promocao = (p: PromocaoDaLoja, dosDias: Marcacao) => {
  const presas = etiquetasPresas(p);
  // `cor` may be empty; the badge then keeps its plain `selo` class.
  const { rotulo, cor } = SITUACAO[p.status];
  return html`
  <li><button type="button" class="linha abre" data-acao="pl-ver:${esc(p.promotionId)}">
    <span class="meio"><b>${esc(p.code)} · ${esc(p.name)}</b><small>${dias(p)} · ${plural(p.items, html`produto`)}${presas > 0 && html` · ${plural(presas, html`etiqueta`)} a retirar`}</small></span>
    <span class="fim"><span class="selo${cor && html` ${cor}`}">${esc(rotulo)}</span></span>
    ${dosDias}
  </button></li>`;
};

// ---- one promotion ----

/**
 * The labels still to be taken off the shelf. Also told before a promotion is archived: after that no list tells it.
 */
export const aRetirar = (p: PromocaoDaLoja) => {
  const presas = etiquetasPresas(p);
  // Gives false instead of a paragraph when no label is left, so whoever uses it must accept both.
  return presas > 0 && html`<p class="atencao">${plural(presas, html`etiqueta`)} para retirar da gôndola.</p>`;
};

/** What went wrong stands beside the buttons, however long the list above them is. */
const rodape = (erro: string | null, ...botoes: Marcacao[]) => html`
  <div class="ao-alcance">${linhaDoErro(erro)}<div class="botoes">${botoes}</div></div>`;
/**
 * Kept apart because it can stand in either place of the footer, depending on what the person may
 * do.
 */
const VOLTAR = html`<button type="button" class="b claro" data-acao="pl-voltar-lista">Voltar</button>`;

const item = ({ description, lotEndedAt, from, to }: ItemDaLoja) => html`
  <li class="linha"><span class="meio"><b>${esc(description)}</b>${lotEndedAt && html`<small>lote acabou</small>`}</span>
    <span class="fim"><span>${reaisOuTraco(from)} → <b>${reaisOuTraco(to)}</b></span></span></li>`;

export const telaDetalheLoja = (
  { promotionId, detalhe }: PassoDoDetalhe,
  erro: string | null,
  enviando: boolean,
): Marcacao => {
  if (detalhe.fase === 'buscando') return listaBuscando(html`Abrindo…`);
  // Trying again uses the same action as a tap on the row in the list, so it needs the id from the
  // step: no promotion has been read yet.
  if (detalhe.fase === 'falhou')
    return telaFalhou(detalhe.motivo, html`pl-ver:${esc(promotionId)}`, html`pl-voltar-lista`);
  const { promotion: p, items, caller } = detalhe.dados;
  // The rights depend on both the promotion and the `caller` that came with it, so they are worked
  // out again at each drawing.
  const { editar, excluir } = podeNaPromocao(p, caller);
  // Goes on Excluir and Editar alone; Voltar can still be tapped while a request is under way.
  const parado = enviando && html` disabled`;
  // The footer has Excluir and Editar when both are allowed, and no Voltar then. With only one of
  // them, Voltar takes the other's place: first beside Editar, second beside Excluir. With
  // neither, Voltar stands alone.
  return html`
  ${linhaDoErro(detalhe.falha, html`pl-ver:${esc(promotionId)}`)}
  <section class="cartao da-promocao"><h2>${esc(p.name)}</h2><small>${dias(p)} · ${ONDE[p.where]}</small></section>
  <div class="cartao registros precos-promo">${emBlocos(items, item)}</div>
  ${aRetirar(p)}
  ${rodape(
    erro,
    excluir
      ? html`<button type="button" class="b claro perigo" data-acao="pl-excluir"${parado}>Excluir</button>`
      : VOLTAR,
    editar
      ? html`<button type="button" class="b" data-acao="pl-editar"${parado}>Editar</button>`
      : excluir
        ? VOLTAR
        : html``,
  )}`;
};

// ---- done ----

export const telaFeitaLoja = (
  { frase, anuncios }: PassoFeito,
  erro: string | null,
  enviando: boolean,
): Marcacao => html`
  <div class="feita-promo">${svg('aprovar')}<p role="status"><b>${esc(frase)}</b></p></div>
  ${
    anuncios &&
    html`
    <section class="cartao anuncios">
      <div class="com-ajuda titulo-promo"><h2>Conferir os anúncios</h2>${ajuda(html`Ex.: se a promoção foi para o grupo do WhatsApp, corrija lá e marque Corrigido; se não foi anunciada ali, marque Não anunciei`)}</div>
      ${anuncios.meios.map(meio => {
        const marca = (estado: 'CORRIGIDO' | 'NAO_USADO', rotulo: Marcacao) =>
          segmento(`pl-meio:${meio}.${estado}`, rotulo, anuncios.estado.get(meio) === estado);
        return html`<div role="group" aria-label="${MEIOS_APP[meio]}"><b>${MEIOS_APP[meio]}</b><div class="segmentos">${marca('CORRIGIDO', html`Corrigido`)}${marca('NAO_USADO', html`Não anunciei`)}</div></div>`;
      })}
    </section>`
  }
  ${
    anuncios
      ? rodape(
          erro,
          html`<button type="button" class="b claro" data-acao="pl-voltar-lista">Depois</button>`,
          html`<button type="button" class="b" data-acao="pl-meios-sim"${(enviando || !anuncios.estado.size) && html` disabled`}${enviando && html` aria-busy="true"`}>Confirmar</button>`,
        )
      : rodape(
          erro,
          html`<button type="button" class="b claro" data-acao="pl-voltar-lista">Promoções</button>`,
          html`<button type="button" class="b" data-acao="fechar-sub">Fechar</button>`,
        )
  }`;
