/*
 * Builds the markup of two forms, one that enters a new bill and one that pays a bill, and hands
 * each to the `moldura` it is given for the frame. The text typed so far lives in the sheet's `r`,
 * and the forms draw it again from there. A value passes through an input maker such as `texto` or
 * `escolha`, and `campo` then adds the label and the matching attributes. Nothing here checks an
 * amount or a date: that is left to the functions in `regras`, and their refusal comes back as
 * `erro`, shown above the buttons.
 */
import type { Dia } from '../../kit/dia';
import { opcao } from '../../kit/ficha';
import type { emFolha, emPainel } from '../../kit/folha';
import { linhaDoErro, soDepoisDeLer } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { ajuda, reais } from '../../kit/visoes';
import type { FormaDePagamento } from '../../porta/formas';
import type { CentroDeCusto, TituloAPagar } from './contrato';
import type { EstadoDasContas, FolhaDasContas, FolhaNovaConta, FolhaPagar } from './estado';
import { quandoVence, totalPagar } from './regras';

/**
 * Goes to `campo` as its `dica`, so it stands between the label and the select.
 */
const AJUDA_CENTRO = html`O que esta conta é para a loja. Mercadoria para revenda não entra nas Saídas do Resumo do período. Ex.: ADM.LUZ · Energia elétrica.`;
/**
 * Describes what `parcelarApp` does, so the two must change together. R$ 100,00 in 3 gives 33,33,
 * 33,33 and 33,34. The same day holds as far as the month has it: a first due date of 31/01 is
 * followed by 28/02 and then 31/03.
 */
const AJUDA_PARCELAS = html`Valores iguais, todo mês no mesmo dia; a diferença dos centavos fica na última. Ex.: R$ 900,00 em 3 = três de R$ 300,00.`;
/**
 * The charge goes in its own field and not into the amount paid, because `totalPagar` adds the
 * two: 312,40 with 2,50 of charges shows R$ 314,90.
 */
const AJUDA_JUROS = html`Digitados por quem paga; o sistema não calcula juros de conta a pagar. Ex.: boleto pago 2 dias depois com R$ 2,50 de multa.`;

// The forms stand apart from the sheet or panel around them: they take whatever width it gives them.

/** On a phone a sheet over the list, on a wide window a panel beside it. */
export type Moldura = typeof emFolha | typeof emPainel;

/**
 * The close action has the same name as the `data-acao` of the buttons inside the forms, so a new
 * name has to be given in all these places. No bill from the list is needed here, hence no
 * fallback as in the payment sheet.
 */
export const folhaNovaContaApp = (f: FolhaNovaConta, e: EstadoDasContas, moldura: Moldura): Marcacao =>
  moldura({ rotulo: html`Nova conta a pagar`, fechar: html`fechar-folha` }, formNovaConta(f, e));

/** The bill may have left the list while its sheet is open. */
export const folhaPagarContaApp = (
  f: FolhaPagar,
  t: TituloAPagar | null,
  e: EstadoDasContas,
  hoje: Dia,
  moldura: Moldura,
): Marcacao =>
  moldura({ rotulo: html`Pagar a conta`, fechar: html`fechar-folha` }, t ? formPagar(f, t, e, hoje) : semConta(f));

// ---- choices ----

const opcoesCentro = (centros: readonly CentroDeCusto[] | null, atual: string): Marcacao => html`
  ${opcao('', html`— sem centro de custo`, atual)}
  ${(centros ?? [])
    .filter(c => c.active && (c.kind === 'EXPENSE' || c.kind === 'BOTH'))
    .map(c => opcao(c.costCenterId, html`${esc(c.code)} · ${esc(c.displayName)}`, atual))}`;

/**
 * The empty choice stands first with the value '', which the rules turn into a null `methodId`.
 * While `formas` is null it is the only choice, and the form can still be filled in and sent
 * without a method.
 */
const opcoesForma = (formas: readonly FormaDePagamento[] | null, atual: string, vazio: Marcacao): Marcacao =>
  html`${opcao('', vazio, atual)}${(formas ?? []).filter(f => f.active).map(f => opcao(f.methodId, esc(f.displayName), atual))}`;

// ---- fields ----

/** A field with its label. `entrada` gets the attributes that tie it to the label. */
const campo = (nome: Marcacao, rotulo: Marcacao, entrada: (atributos: Marcacao) => Marcacao, dica?: Marcacao) => html`
  <div class="campo"><label for="cp-${nome}">${rotulo}</label>${dica && ajuda(dica)}${entrada(html`id="cp-${nome}" name="${nome}"`)}</div>`;

/**
 * Takes the value first and gives back a function that waits for the attributes from `campo`, so
 * `id` and `name` are written in one place and keep matching the label. The value is escaped
 * because it is typed text inside a quoted attribute.
 */
const texto = (valor: string, resto: Marcacao) => (atributos: Marcacao) =>
  html`<input ${atributos} value="${esc(valor)}" autocomplete="off" ${resto}>`;
/**
 * The amount stays text: `inputmode` only picks the keyboard of a phone, and letters can still get
 * in. `lerValorApp` does the reading later. Only the main amount is passed `required`, since empty
 * charges or an empty discount count as zero.
 */
const valor = (v: string, resto?: Marcacao) =>
  texto(v, html`inputmode="decimal" data-troca maxlength="18" placeholder="0,00" ${resto}`);
/**
 * A date input gives yyyy-mm-dd, or an empty string while the date is incomplete. Both forms are
 * `novalidate`, so `required` does not stop the browser from submitting, and an empty date has to
 * be caught by `dataValida` in the rules.
 */
const data = (v: string) => texto(v, html`type="date" required`);
/**
 * Has the same shape as what `texto` returns, so `campo` can take either. A select has no value
 * attribute in HTML, which is why the current value goes into the options instead.
 */
const escolha = (opcoes: Marcacao) => (atributos: Marcacao) => html`<select ${atributos}>${opcoes}</select>`;

/**
 * While `enviando` is set both buttons are disabled, so the form can be neither sent twice nor
 * closed from here before the answer. The first button needs `type="button"`, as a button without
 * a type would submit the form. After a refusal the confirm button also gets the attributes that
 * `soDepoisDeLer` makes from the error.
 */
const botoes = ({ enviando, erro, recusada }: FolhaDasContas, desistir: Marcacao, confirmar: Marcacao) => html`
  <div class="ao-alcance">${linhaDoErro(erro)}
    <div class="botoes">
      <button type="button" class="b claro" data-acao="fechar-folha"${enviando && html` disabled`}>${desistir}</button>
      <button type="submit" class="b" data-enter${recusada && soDepoisDeLer(erro)}${enviando && html` disabled aria-busy="true"`}>${enviando ? html`Gravando…` : confirmar}</button>
    </div>
  </div>`;

// ---- the forms ----

const formNovaConta = (f: FolhaNovaConta, { centros, formas }: EstadoDasContas): Marcacao => {
  // `paga` decides which fields are drawn: date and method of the payment, or only the expected
  // method. The two methods have separate keys, `formaPaga` and `forma`, and `entradaNovaConta`
  // reads the one that goes with `paga`.
  const { r, paga } = f;
  // Both method fields offer the same choices and differ only in the current value.
  const comoPaga = (atual: string) => escolha(opcoesForma(formas, atual, html`— não informada`));
  return html`
  <form class="form-da-conta" data-form="cp-nova" novalidate>
    <h2>Nova conta a pagar</h2>
    ${campo(html`nome`, html`Fornecedor ou quem recebe`, texto(r.nome, html`maxlength="120" required`))}
    ${campo(html`descricao`, html`O que é`, texto(r.descricao, html`maxlength="200" required data-leitor="escreve" placeholder="ex.: aluguel, energia, NF 4581"`))}
    <div class="lado-a-lado">
      ${campo(html`valor`, html`Valor (R$)`, valor(r.valor, html`required`))}
      ${campo(html`vencimento`, html`Vencimento`, data(r.vencimento))}
    </div>
    <div class="lado-a-lado">
      ${campo(html`centro`, html`Centro de custo`, escolha(opcoesCentro(centros, r.centro)), AJUDA_CENTRO)}
      ${campo(html`parcelas`, html`Parcelas`, texto(r.parcelas, html`inputmode="numeric" data-troca maxlength="3"`), AJUDA_PARCELAS)}
    </div>
    <label class="interruptor"><span>Já está paga</span><input type="checkbox" role="switch" name="paga"${paga && html` checked`}></label>
    ${
      paga
        ? html`<div class="lado-a-lado">
            ${campo(html`data`, html`Data do pagamento`, data(r.data))}
            ${campo(html`formaPaga`, html`Forma`, comoPaga(r.formaPaga))}
          </div>`
        : campo(html`forma`, html`Forma prevista`, comoPaga(r.forma))
    }
    ${botoes(f, html`Cancelar`, paga ? html`Lançar e baixar` : html`Lançar conta`)}
  </form>`;
};

/** `data-de` names the bill: otherwise what was typed for one bill would stay in the form of the next. */
const formPagar = (f: FolhaPagar, t: TituloAPagar, { formas }: EstadoDasContas, hoje: Dia): Marcacao => {
  // The heading, the due date and the balance come from the bill, but the inputs and the total
  // come from `r`, because the amount paid may differ from the balance. `data-digitos` is left off
  // the amount while the payment is being sent.
  const { r, enviando } = f;
  return html`
  <form class="form-da-conta" data-form="cp-pagar" data-de="${esc(t.titleId)}" novalidate>
    <h2>Pagar · ${esc(t.counterparty.name)}</h2>
    <p class="nota">${esc(t.description)}&nbsp;· ${esc(quandoVence(t.dueDate, hoje).texto)}&nbsp;· <span class="inteiro">${reais(t.balance)}</span></p>
    <div class="lado-a-lado">
      ${campo(html`data`, html`Data do pagamento`, data(r.data))}
      ${campo(html`forma`, html`Forma`, escolha(opcoesForma(formas, r.forma, html`— não informada`)))}
    </div>
    <div class="lado-a-lado">
      ${campo(html`valor`, html`Valor pago`, valor(r.valor, html`required${!enviando && html` data-digitos`}`))}
      <div class="lado-a-lado">
        ${campo(html`juros`, html`+ Juros/multa`, valor(r.juros), AJUDA_JUROS)}
        ${campo(html`desconto`, html`− Desconto`, valor(r.desconto))}
      </div>
    </div>
    <p class="total-da-conta"><span>Total</span><output class="valor" data-r="cp-total">${totalPagar(r)}</output></p>
    ${campo(html`nota`, html`Observação (opcional)`, texto(r.nota, html`maxlength="300" data-leitor="escreve"`))}
    ${botoes(f, html`Voltar`, html`Confirmar pagamento`)}
  </form>`;
};

/**
 * The sheet of a bill that has left the list: somebody else has paid it, as `erro` tells, or the payment sent from here
 * is done and only its answer is still on its way.
 */
const semConta = ({ erro, enviando }: FolhaPagar) => html`
  <div role="alert"><h2>${enviando ? html`Gravando…` : esc(erro ?? 'Conta não encontrada')}</h2></div>
  <button type="button" class="b largo" data-acao="fechar-folha"${enviando && html` disabled`}>Fechar</button>`;
