/*
 * Draws the two screens of taking a payment: the form, and the receipt that follows.
 * telaReceberApp has three stages under the same customer header: waiting or error until view is
 * there, a note when nothing is open, then the form. Note, button label and whether the button is
 * enabled come from contaDoReceber, which the controller also runs while the person types, so a
 * redraw and an in-place change agree. Means of payment and tills have their own phases, so a
 * failure in one of them leaves the rest of the form standing.
 */
import { doisDigitos } from '../../kit/dia';
import { centavos, deCentavos } from '../../kit/dinheiro';
import { ficha } from '../../kit/ficha';
import { linhaDoErro, listaVazia, semLista, soDepoisDeLer } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { ddmmDoDia, reais, svg } from '../../kit/visoes';
import type { ParcelaEmAberto } from '../../porta/recebiveis';
import { totalDasParcelas, valorDaParcela } from './baixa';
import { contaDoReceber, formaEscolhida, formasDoBalcao, marcadasDe, parcelasDe, refDaParcela } from './conta';
import type { EstadoDoCrediario, EstadoDoReceber, ReciboNaTela } from './estado';
import { corDoBanco, rosto } from './pecas';
import { CONFIRA } from './recibo';

// These screens show every amount, also when the person hides the values: they must see how much they receive.

export const telaReceberApp = (e: EstadoDoCrediario, rec: EstadoDoReceber, foto: string | null): Marcacao => {
  const { view, erro } = rec;
  // The error takes the whole screen only while no instalments have been read. Once view is set, a
  // later error is drawn inside the form and the ticks stay visible.
  if (!view) return html`${quem(e, rec, foto)}${semLista(erro, html`cr-buscar-parcelas`, html`Buscando as parcelas…`)}`;
  const parcelas = parcelasDe(view);
  if (!parcelas.length)
    return html`${quem(e, rec, foto)}${linhaDoErro(erro)}${listaVazia('aprovar', html`Nenhuma parcela em aberto.`)}`;
  const { nota, recusa, botao, pode } = contaDoReceber(e, rec);
  // The boxes below are ticked by includes, which compares by reference: marcadasDe must return
  // the very objects that parcelasDe gives for this view. Copies would leave the boxes empty.
  const marcadas = marcadasDe(rec);
  // Told beside the button, which stays grey: on a small phone the box "FORMA" is out of sight.
  const semFormas = e.formas.fase === 'falhou' ? e.formas.motivo : null;
  // digitarValor finds the note by data-r="nota" and the button by data-acao="cr-confirmar", and
  // valorInteiro finds the field by its name rc-valor. If one of these is renamed here only, the
  // in-place change stops without an error.
  return html`
    ${quem(e, rec, foto)}
    <form class="cred-receber" data-form="cr-receber" data-de="${esc(rec.linha.customerId)}" autocomplete="off">
      <fieldset class="cartao"><legend>PARCELAS</legend>
        <ul class="cred-parcelas">${parcelas.map(p => parcela(p, marcadas.includes(p)))}</ul>
      </fieldset>
      <fieldset class="cartao"><legend>VALOR QUE O CLIENTE ESTÁ PAGANDO</legend>
        <div class="cred-valor">
          <input name="rc-valor" inputmode="decimal" enterkeyhint="done" placeholder="R$ 0,00" aria-label="Valor que o cliente está pagando" value="${esc(rec.valor)}">
          <button type="button" class="b claro" data-acao="cr-inteiro"${!totalDasParcelas(marcadas) && html` disabled`}><span>Valor<br>inteiro</span></button>
        </div>
        <p class="nota${recusa && html` cred-recusa`}" data-r="nota" role="status">${esc(nota)}</p>
      </fieldset>
      ${semFormas === null && html`<fieldset class="cartao"><legend>FORMA</legend>${formas(e, rec)}</fieldset>`}
      <fieldset class="cartao"><legend>IMPRIMIR O RECIBO EM</legend>${impressoras(e, rec)}</fieldset>
      <div class="ao-alcance lista">
        ${linhaDoErro(erro)}${linhaDoErro(semFormas, html`cr-buscar-parcelas`)}
        <button type="button" class="b largo" data-acao="cr-confirmar"${soDepoisDeLer(erro)}${!pode && html` disabled`}${e.recebendo && html` aria-busy="true"`}>${esc(botao)}</button>
      </div>
    </form>`;
};

const quem = ({ hoje }: EstadoDoCrediario, { linha }: EstadoDoReceber, foto: string | null) => {
  // A customer without a bank has a null bankId, and so may an entry in bancos. The null test
  // keeps the two from matching, so such a customer gets no bank label.
  const banco = hoje?.bancos.find(b => b.bankId !== null && b.bankId === linha.bankId);
  return html`
  <header class="cred-quem">${rosto(linha.name, foto, true)}
    <div><h2>${esc(linha.name)}</h2>${
      (banco || (hoje?.porBanco && linha.payDay !== null)) &&
      html`<p>${banco && html`<span class="selo ${corDoBanco(banco)}">${esc(banco.sigla || banco.nome)}</span>`}${hoje?.porBanco && linha.payDay !== null && html`<small>Dia ${esc(doisDigitos(linha.payDay))}</small>`}</p>`
    }</div>
  </header>`;
};

const parcela = (p: ParcelaEmAberto, marcada: boolean) => {
  // Fine and interest are added in cents, to keep the sum exact. The breakdown needs both a charge
  // and a tick: a fine of 2,00 with no interest shows it on a ticked instalment, while an
  // instalment without charges never does.
  const comEncargos = centavos(p.fine) + centavos(p.interest) > 0;
  return html`
  <li data-de="${esc(p.titleId)}"><label><input type="checkbox" name="rc-marca" value="${esc(p.titleId)}"${marcada && html` checked`}>
    <span class="linha"><span class="meio"><b>${esc(refDaParcela(p))}</b> · venc. ${ddmmDoDia(p.dueDate)}</span><b class="fim${p.daysLate > 0 && html` cred-vencido`}">${reais(deCentavos(valorDaParcela(p)))}</b></span></label>
    ${marcada && comEncargos && html`<small><span>Parcela ${reais(p.open)}</span><span>Multa ${reais(p.fine)}</span><span>Juros ${reais(p.interest)}</span></small>`}</li>`;
};

/** Says that one part of the screen did not come. If the instalments don't come, that takes the whole screen. */
const tentarDeNovo = (motivo: string) => html`
  <p class="cred-falhou"><span>${esc(motivo)}</span><button type="button" class="b claro pequeno" data-acao="cr-buscar-parcelas">Tentar de novo</button></p>`;

const formas = (e: EstadoDoCrediario, rec: EstadoDoReceber): Marcacao => {
  // A failed read does not get here, because the form then leaves out the FORMA box and tells the
  // failure beside the button. What remains besides "pronta" is waiting.
  if (e.formas.fase !== 'pronta') return html`<p class="nota">Buscando as formas…</p>`;
  const oferecidas = formasDoBalcao(e);
  // The read succeeded but left nothing to offer, which is a different message from waiting or
  // failing.
  if (!oferecidas.length)
    return html`<p class="nota">A loja não tem forma de pagamento ativa para receber pelo App.</p>`;
  // The chosen one is marked by identity below, so formaEscolhida has to return an object out of
  // the same list that formasDoBalcao gives.
  const escolhida = formaEscolhida(e, rec);
  return html`<div class="fichas">${oferecidas.map(f => ficha(`cr-forma:${f.methodId}`, esc(f.displayName), f === escolhida))}</div>`;
};

/**
 * The values CAIXA:, BT: and NAO are what rec.impressora holds and what printing later receives,
 * so both sides must keep the same form. "Não" is offered in every phase: a payment never depends
 * on a printer being found. If the chosen printer drops out of the lists, no option is checked.
 */
const impressoras = ({ caixas, bt }: EstadoDoCrediario, { impressora }: EstadoDoReceber): Marcacao => {
  const opcao = (valor: string, rotulo: Marcacao) =>
    html`<li><label><input type="radio" name="rc-imp" value="${esc(valor)}"${valor === impressora && html` checked`}><span>${rotulo}</span></label></li>`;
  return html`
    ${caixas.fase === 'falhou' && tentarDeNovo(caixas.motivo)}
    <ul class="cred-parcelas">
      ${caixas.fase === 'pronta' && caixas.dados.map(c => opcao(`CAIXA:${c.stationId}`, html`${esc(c.displayName)} · 80 mm`))}
      ${bt.map(i => opcao(`BT:${i.id}`, html`${esc(i.nome)} · Bluetooth`))}
      ${opcao('NAO', html`Não`)}
    </ul>`;
};

// ---- the receipt ----

export const telaRecebidoApp = ({ total, confirmado, linhas, impressora, impresso }: ReciboNaTela): Marcacao => {
  // total is in cents and is converted once, for both the confirmed and the unconfirmed heading.
  const valor = html`<span class="inteiro">${reais(deCentavos(total))}</span>`;
  // A confirmed receipt is sent to the printer by the controller, so the print button is only for
  // an unconfirmed one with a printer chosen. Once impresso is set the button gives way to the
  // progress text, or to the error line, which offers cr-imprimir again. The receipt's lines are
  // joined with line breaks inside pre, which keeps their columns.
  return html`
  ${
    confirmado
      ? html`<section class="cred-recebido" role="status">${svg('aprovar')}<h2>Recebido ${valor}</h2></section>`
      : html`<p class="atencao" role="status"><b>${valor} sem confirmação da loja.</b> ${esc(CONFIRA)}</p>`
  }
  ${!confirmado && !impresso && impressora !== 'NAO' && html`<button type="button" class="b claro" data-acao="cr-imprimir">Imprimir o recibo</button>`}
  ${
    impresso?.tipo === 'erro'
      ? linhaDoErro(impresso.texto, html`cr-imprimir`)
      : impresso && html`<p class="nota cred-impressao" role="status">${esc(impresso.texto)}</p>`
  }
  <pre class="cred-papel">${esc(linhas.join('\n'))}</pre>
  <button type="button" class="b largo" data-acao="cr-lista:">Voltar ao crediário</button>`;
};
