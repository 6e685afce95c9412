/*
 * Draws the summary of the cash flow: what came in, what went out, what was sold on credit, what
 * was left, and below them the sales check, the drawers and the card fee. The figures come ready
 * from the store; this code only formats them, scales the bars and picks what to say when
 * something is unknown. The buttons carry action names that open a sheet (`fd-folha:`) or another
 * view (`fd-visao:`).
 */
import { barra } from '../../../kit/graficos';
import { esc, html, type Marcacao } from '../../../kit/marcacao';
import { ajuda, svg } from '../../../kit/visoes';
import type { FluxoModelo2 } from './contrato';
import { BATEU, CONFERE, difere } from './gaveta';
import { dinheiro, emCentavos, inteiro, naoApurado, siglaApp, simples, type Valor } from './valores';

const AJUDA = {
  entrou: html`Só o dinheiro recebido de verdade, por forma. Cartão entra no dia da venda. Ex.: compra de 80,00 paga com 100,00 → entra 80,00.`,
  saiu: html`Devoluções + contas pagas (inclusive fornecedor). Sangria não sai. Ex.: boleto de 6.000,00 pago hoje → entra aqui.`,
  aPrazo: html`Vendido e ainda não recebido: crediário e faturado. Ex.: faturado de 500,00 → aqui, não no Entrou.`,
  sobrou: html`Entrou − Saiu. Não é lucro. Ex.: 31.700,00 − 8.730,00 = 22.970,00.`,
};

export const resumo = (view: FluxoModelo2, ocultar: boolean) => {
  const { direct } = view;
  const { entries, outflows, result, credit, link } = direct;
  // Binds `ocultar` once, so the small amounts below cannot forget it. The card headings use
  // `dinheiro` instead, which adds the currency sign.
  const valor = (v: Valor) => simples(v, ocultar);
  /** The scale of the three bars: what came in, went out and was left. */
  const escala = Math.max(emCentavos(entries.total), emCentavos(outflows.total));
  // Null and zero are treated alike here: either way there is no FIN part in the bar or in the
  // list.
  const financeiro = emCentavos(entries.finance) !== 0;
  // The position in this array is the only link between a part of the bar and its name in the
  // list, as both take their tint from the index. Both must therefore be built from this same
  // array in the same order. There are seven tints, so an eighth form, at index 7, gets the first
  // one again.
  const formas = [
    ...entries.byForm.map(f => ({ sigla: siglaApp(view, f.formKey), total: f.total })),
    ...(financeiro ? [{ sigla: html`FIN`, total: entries.finance }] : []),
  ];
  // Both bars share one scale, so their lengths can be compared. With 1000 in and 1200 out the
  // scale is 1200; the lower bar then gets 1200 + (−200) = 1000 in orange and 200 in red, while
  // the upper one has size 1000. With 1000 in and 700 out it is 700 and 300. A bar is left out
  // when its total is null, because `emCentavos` would turn the unknown amount into a zero. When
  // finance is not in the figures, the reason takes the place of the bills and the supplier line
  // goes away.
  return html`
  <section class="cartao quadro">
    ${titulo(html`Entrou`, AJUDA.entrou, dinheiro(entries.total, ocultar), html`fd-folha:entrou`)}
    ${entries.total !== null && barra({ escala, tamanho: emCentavos(entries.total), partes: formas.map((f, i) => ({ valor: emCentavos(f.total), cor: cor(i) })) })}
    <ul class="por-forma">${
      formas.length
        ? formas.map(
            (f, i) => html`<li><small><i class="${cor(i)}"></i>${f.sigla}</small><b>${valor(f.total)}</b></li>`,
          )
        : html`<li><small>—</small><b>—</b></li>`
    }</ul>
    <small>vendas ${inteiro(valor(entries.sales))} · parcelas CRED ${inteiro(valor(entries.receipts))}</small>
  </section>
  <div class="pares">
    <section class="cartao quadro">
      ${titulo(html`Saiu`, AJUDA.saiu, dinheiro(outflows.total, ocultar))}
      <dl>
        ${parcela(html`devolvido`, valor(outflows.refunds))}
        ${
          direct.finance === 'OK'
            ? html`${parcela(html`contas`, valor(outflows.expenses))}${parcela(html`fornecedor`, valor(outflows.merchandise))}`
            : parcela(html`contas`, naoApurado(direct))
        }
      </dl>
    </section>
    <section class="cartao quadro">
      ${titulo(html`A prazo`, AJUDA.aPrazo, dinheiro(credit.total, ocultar))}
      <dl>${parcela(html`CRED`, valor(credit.storeCredit))}${parcela(html`FAT`, valor(credit.billed))}</dl>
    </section>
  </div>
  <section class="cartao quadro${emCentavos(result) < 0 && html` negativo`}">
    ${titulo(html`Sobrou`, AJUDA.sobrou, dinheiro(result, ocultar))}
    ${result !== null && barra({ escala, partes: saiuESobrou(emCentavos(outflows.total), emCentavos(result)) })}
    <small>entrou − saiu${direct.finance !== 'OK' && html` · sem as contas (${naoApurado(direct)})`}</small>
  </section>
  <p class="cartao vendido">
    <span><small>VENDIDO</small> <b>${dinheiro(link.sold, ocultar)}</b> ${link.matches ? CONFERE : html`<span class="nao-confere" role="img" aria-label="não confere">${svg('atencao')}</span>`}</span>
    <span>= <b>${valor(link.paidNow)}</b> na hora</span>
    <span>+ <b>${valor(link.credit)}</b> a prazo</span>
  </p>
  <div class="numeros">
    <button type="button" class="cartao toca numero${direct.stations.some(difere) && html` atencao`}" data-acao="fd-folha:gaveta"><small>Gaveta</small><b>${gaveta(direct, ocultar)}</b></button>
    <button type="button" class="cartao toca numero" data-acao="fd-folha:entrou"><small>Taxa maquininha</small><b>${entries.fee === null ? html`<span class="nao-apurado">não inf.</span>` : ocultar ? valor(entries.fee) : html`−${valor(entries.fee)}`}</b></button>
  </div>
  <div class="botoes">
    <button type="button" class="b claro" data-acao="fd-visao:caixa">Por caixa</button>
    <button type="button" class="b claro" data-acao="fd-visao:dia">Por dia</button>
    <button type="button" class="b claro" data-acao="fd-visao:lanc">Lançamentos</button>
  </div>`;
};

/**
 * The value is markup and not an amount, so the same row can hold a figure or the reason why there
 * is none.
 */
const parcela = (nome: Marcacao, valor: Marcacao) => html`<div><dt>${nome}</dt><dd>${valor}</dd></div>`;
/** The tint of a payment form, the same in the bar and beside its name. */
const cor = (i: number) => html`forma-${esc(i % 7)}`;
/** The heading of a card. With `acao` the whole card is a button, but for the help mark. */
const titulo = (nome: Marcacao, dica: Marcacao, valor: Marcacao, acao?: Marcacao) => html`
  <div class="com-ajuda">
    <h2>${acao ? html`<button type="button" class="cobre" data-acao="${acao}">${nome}</button>` : nome}</h2>${ajuda(dica)}
    <b class="valor">${valor}${acao && html` ›`}</b>
  </div>`;

/**
 * What went out and what was left, as parts of one bar: they add up to what came in. If more went out than came in, the
 * excess is red.
 */
const saiuESobrou = (saiu: number, sobrou: number) =>
  sobrou < 0
    ? [
        { valor: saiu + sobrou, cor: html`laranja` },
        { valor: -sobrou, cor: html`vermelho` },
      ]
    : [{ valor: saiu, cor: html`laranja` }, { valor: sobrou }];

/** The difference of all drawers. If that is zero or hidden although registers differ: which register, or how many. */
const gaveta = ({ drawer, stations }: FluxoModelo2['direct'], ocultar: boolean) => {
  // Separating the first differing register from the rest answers both questions below: whether
  // there is any, and whether it is the only one.
  const [um, ...outros] = stations.filter(difere);
  // No register differs. A null total still gives a dash, since a check mark would claim that a
  // count was made and agreed.
  if (!um) return drawer.difference === null ? html`—` : BATEU;
  // Shown only when visible and not zero. Differences of +10,00 and −10,00 cancel to zero, and
  // showing that would hide two wrong drawers.
  if (!ocultar && emCentavos(drawer.difference)) return simples(drawer.difference, ocultar);
  // In that example the text is "2 caixas": one in `um` plus one in `outros`. A single differing
  // register is given by name, which also works while amounts are hidden.
  return outros.length ? html`${esc(outros.length + 1)} caixas` : esc(um.station);
};
