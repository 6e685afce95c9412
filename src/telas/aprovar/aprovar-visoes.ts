/*
 * Builds the markup for approving or refusing a request: the list, the screen of one request and
 * the two sheets that ask for the fingerprint or for a reason. Shared helpers give the heading,
 * the register's figures and the reason the same form in several of these views. Nothing is
 * decided or stored here. Buttons carry an action name joined to the requestId, the refusal
 * travels as a form, and progress and error texts come in from the caller.
 */
import type { Biometria } from '../../aparelho/contrato';
import { emFolha } from '../../kit/folha';
import { listaVazia } from '../../kit/lista';
import { esc, html, type Marcacao, VAZIO } from '../../kit/marcacao';
import { comValores, hhmm, reais, svg } from '../../kit/visoes';
import type { PedidoDeAprovacao } from '../../porta/contrato';
import {
  caixaDoPedido,
  contextoCaixa,
  descricaoDoPedido,
  faltam,
  motivoDoPedido,
  nomeDaAcao,
  semDinheiro,
  tituloDoPedido,
  urgente,
  valorDoPedido,
} from './pedido';

// ---- the list ----

export const telaAprovar = (lista: readonly PedidoDeAprovacao[], agora: Date): Marcacao =>
  lista.length
    ? html`
  <h2 class="titulo">Esperando você <small>${esc(lista.length)}</small></h2>
  ${lista.map(p => pedidoNaLista(p, agora))}
  <p class="nota">Cada pedido vale uma vez e vence sozinho. Você também pode aprovar indo ao caixa, com a digital ou a senha.</p>`
    : listaVazia(
        'aprovar',
        html`<b>Nenhum pedido esperando você</b><br><small>Quando um caixa pedir aprovação, o aviso chega aqui.</small>`,
      );

/**
 * The whole card is one button, so a tap anywhere on it opens the request. Description and amount
 * are optional, and each brings its own separator, so a missing one leaves no stray dot.
 */
const pedidoNaLista = (p: PedidoDeAprovacao, agora: Date) => {
  const descricao = descricaoDoPedido(p);
  const valor = valorDoPedido(p);
  return html`
  <button type="button" class="cartao toca pedido" data-acao="pedido:${esc(p.requestId)}" data-na-hora>
    ${cabeca(p, agora, true)}
    <span class="quem">${esc(p.operador)}${descricao && html` · ${comValores(descricao)}`}${valor && html` · <b>${esc(valor)}</b>`}</span>
    ${conferencia(p)}
    ${motivo(p)}
  </button>`;
};

/** In the list, screen readers skip the clock: it is part of the button's name, which would change each second. */
const cabeca = (p: PedidoDeAprovacao, agora: Date, naLista: boolean) => html`
  <span class="linha"><b class="meio">${comValores(`${tituloDoPedido(p)} · ${caixaDoPedido(p)}`)}</b>
    ${!naLista && html`<span class="voz">vence em</span>`}<span class="relogio${urgente(p.venceEm, agora) && html` urgente`}" data-vence="${esc(p.venceEm)}"${naLista && html` aria-hidden="true"`}>${esc(faltam(p.venceEm, agora))}</span></span>`;

/**
 * Uses spans only, because the list places this inside a button, where HTML does not allow block
 * elements. No figures means no empty box.
 */
const conferencia = (p: PedidoDeAprovacao) => {
  const linhas = contextoCaixa(p);
  return linhas.length
    ? html`<span class="conferencia">${linhas.map(([rotulo, valor]) => html`<span>${esc(rotulo)} <b>${comValores(valor)}</b></span>`)}</span>`
    : VAZIO;
};

/**
 * Also a span for use inside the list's button; the confirmation sheet writes its own line
 * instead.
 */
const motivo = (p: PedidoDeAprovacao) => html`<span class="motivo">Motivo: ${comValores(motivoDoPedido(p))}</span>`;

// ---- one request ----

const FORA_DO_NORMAL = 3;

export const telaPedido = (p: PedidoDeAprovacao, agora: Date): Marcacao => {
  const valor = valorDoPedido(p);
  const descricao = descricaoDoPedido(p);
  const vezes = p.pedidosHojeDoOperador;
  // From the third request of the day the line is marked: 3 reads "já pediu 3 vezes hoje — fora do
  // normal", while 2 stays plain.
  const demais = vezes >= FORA_DO_NORMAL;
  // The double negation turns an item count of null or 0 into false, so the sale is not mentioned.
  // An ITEM_REMOVE request gets no description paragraph here, though its card in the list may
  // show one.
  return html`
  <section class="cartao pedido">
    ${cabeca(p, agora, false)}
    <small>pedido de ${esc(p.operador)} · ${hhmm(p.pedidoEm)}${!!p.assunto.itens && html` · venda com ${esc(p.assunto.itens)} itens`}</small>
    ${valor && html`<b class="grande">${esc(valor)}</b>`}
    ${descricao && p.acao !== 'ITEM_REMOVE' && html`<p>${comValores(descricao)}</p>`}
    ${linhasDaVenda(p)}
    ${conferencia(p)}
    ${motivo(p)}
    <p class="${demais ? html`historico demais` : html`historico`}">${esc(p.operador)} já pediu ${esc(vezes)} ${vezes === 1 ? html`vez` : html`vezes`} hoje${demais && html` — fora do normal`}</p>
  </section>
  <div class="ao-alcance"><div class="botoes">
    <button type="button" class="b claro perigo" data-acao="recusar:${esc(p.requestId)}">Recusar</button>
    <button type="button" class="b" data-acao="aprovar:${esc(p.requestId)}">Aprovar</button>
  </div></div>
  <p class="nota">Ao aprovar, confirme com a biometria do celular. O caixa continua sozinho.</p>`;
};

const linhasDaVenda = (p: PedidoDeAprovacao) => {
  const { linhas, maisLinhas } = p.assunto;
  // Both must be empty before the list is dropped: with no lines but maisLinhas at 2, "mais 2
  // itens" still has to appear.
  if (!linhas.length && !maisLinhas) return VAZIO;
  // Where semDinheiro holds, a line tells only the quantity checked, as in "2 conferido";
  // otherwise it gives the quantity and the line's total.
  return html`
  <ul class="itens">
    ${linhas.map(
      l =>
        html`<li><span>${esc(l.descricao)}</span><b>${semDinheiro(p) ? html`${esc(l.quantidade)} conferido` : comValores(`${l.quantidade} · ${reais(l.total)}`)}</b></li>`,
    )}
    ${maisLinhas > 0 && html`<li>mais ${esc(maisLinhas)} itens</li>`}
  </ul>`;
};

// ---- the decision ----

const TEXTOS_DA_CONFIRMACAO = {
  DIGITAL: {
    icone: 'digital',
    botao: html`Confirmar com a biometria`,
    dica: html`Digital, Face ID ou a senha do celular`,
    senha: html`Usar a senha do celular`,
  },
  FACE_ID: {
    icone: 'faceid',
    botao: html`Confirmar com o Face ID`,
    dica: html`Face ID ou o código do iPhone`,
    senha: html`Usar o código do iPhone`,
  },
} as const;

/**
 * Shows amount, register, figures and reason again, so that the person sees what they are
 * confirming without going back. A failed attempt keeps the sheet and puts its text in erro.
 */
export const folhaConfirmar = (
  p: PedidoDeAprovacao,
  o: { lendo: boolean; erro: string | null; biometria?: Biometria | undefined },
): Marcacao => {
  // While the kind of biometrics is unknown, the general wording is used, which names fingerprint,
  // Face ID and password alike.
  const texto = TEXTOS_DA_CONFIRMACAO[o.biometria ?? 'DIGITAL'];
  const valor = valorDoPedido(p);
  // Shared by the large icon and the password button: both start the same confirmation. Neither is
  // disabled while lendo is true, so the handler must ignore repeated taps itself.
  const confirmar = html`data-acao="confirmar:${esc(p.requestId)}"`;
  return emFolha(
    { rotulo: html`Confirme que é você`, fechar: html`fechar-folha`, soVeuFecha: true, classe: html`confirmar` },
    html`
    <h2>Confirme que é você</h2>
    <button type="button" class="biometria${o.lendo && html` lendo`}" ${confirmar}${o.lendo && html` aria-busy="true"`} aria-label="${texto.botao}">${svg(texto.icone, html`stroke-width="1.5"`)}</button>
    <p class="nota" role="status">${o.lendo ? html`Confirmando…` : texto.dica}</p>
    ${o.erro && html`<p class="erro" role="alert">${esc(o.erro)}</p>`}
    <div class="cartao pedido">
      <b>${esc(tituloDoPedido(p))}${valor && html` · ${comValores(valor)}`}</b>
      <small>${esc(caixaDoPedido(p))} · ${esc(p.operador)}${!!p.assunto.itens && html` · ${esc(p.assunto.itens)} itens`}</small>
      ${conferencia(p)}
      <span>Motivo: ${comValores(motivoDoPedido(p))}</span>
    </div>
    <button type="button" class="b texto" ${confirmar}>${texto.senha}</button>`,
  );
};

/**
 * The reason is optional, as the field is not required. The form carries the requestId in
 * data-pedido, where the submit handler can find it. During sending only the submit button is
 * disabled; "Voltar" still works.
 */
export const folhaRecusar = (p: PedidoDeAprovacao, o: { lendo: boolean; erro: string | null }): Marcacao =>
  emFolha(
    { rotulo: html`Recusar o pedido`, fechar: html`fechar-folha` },
    html`
    <form class="recusar" data-form="recusar" data-de="${esc(p.requestId)}" data-pedido="${esc(p.requestId)}">
      <h2>${comValores(`Recusar: ${nomeDaAcao(p.acao)} · ${p.caixa}`)}</h2>
      <div class="campo">
        <label for="motivo">Motivo (vai para o caixa)</label>
        <input id="motivo" name="motivo" maxlength="200" placeholder="ex.: Chame a fiscal" autocomplete="off" enterkeyhint="send">
      </div>
      ${o.erro && html`<p class="erro" role="alert">${esc(o.erro)}</p>`}
      <div class="botoes">
        <button type="button" class="b claro" data-acao="fechar-folha">Voltar</button>
        <button type="submit" class="b perigo"${o.lendo && html` disabled aria-busy="true"`}>${o.lendo ? html`Recusando…` : html`Recusar pedido`}</button>
      </div>
    </form>`,
  );
