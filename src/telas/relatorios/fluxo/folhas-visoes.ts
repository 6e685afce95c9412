/*
 * Builds the markup of three sheets that open over the cash-flow screen: the money that came in
 * with the card fees, the cash in the drawers, and the choice of registers and operators. Each
 * exported function takes the loaded view and returns one finished sheet through `emFolha`;
 * nothing is stored or fetched here. Amounts stay decimal text all the way and become cents only
 * to be compared or added. The `ocultar` flag travels down to `simples` and `dinheiro`, which put
 * dots in place of the figures, so every signed cell has to decide for itself whether a sign still
 * makes sense.
 */
import { ficha } from '../../../kit/ficha';
import { emFolha } from '../../../kit/folha';
import { linhaDoErro } from '../../../kit/lista';
import { esc, html, type Marcacao } from '../../../kit/marcacao';
import { plural } from '../../../kit/quantidade';
import { ajuda } from '../../../kit/visoes';
import type { CaixaDireto, FluxoDeCaixa, FluxoModelo2, FormaRecebida } from './contrato';
import { quantos } from './direto-visoes';
import type { FolhaDoFiltro } from './estado';
import { listados, marcados } from './filtro';
import { difere } from './gaveta';
import { dinheiro, emCentavos, naoApurado, siglaApp, simples, somar, type Valor } from './valores';

const AJUDA_DA_GAVETA = html`Dinheiro mudando de lugar (cofre ↔ gaveta): não é entrada nem saída. Deve ter = troco + DIN das vendas + parcelas em DIN + trazido do cofre − levado ao cofre − devolvido. Ex.: Caixa 03: 200 + 2.600 − 2.000 = 800; contou 790 → −10,00.`;

/**
 * Shared by the two sheets that only show figures. Its action is the same name those sheets pass
 * to `emFolha` as `fechar`, so both ways of closing end in one handler.
 */
const FECHAR = html`<button type="button" class="b claro largo" data-acao="fechar-folha">Fechar</button>`;

const celula = (conteudo: Marcacao, classe?: Marcacao) =>
  html`<td${classe && html` class="${classe}"`}>${conteudo}</td>`;
const cabeca = (...colunas: readonly Marcacao[]) =>
  html`<thead><tr>${colunas.map(c => html`<th scope="col">${c}</th>`)}</tr></thead>`;

// ---- what came in ----

export const folhaEntrouApp = (view: FluxoModelo2, ocultar: boolean): Marcacao => {
  const { direct } = view;
  // `entries.finance` and `unproven` are separate matters: the first is money received through the
  // store's finance, the second a count that only leads to the warning under the table.
  const { entries, unproven } = direct;
  const valor = (v: Valor) => celula(simples(v, ocultar));
  const forte = (v: Valor) => html`<td><b>${simples(v, ocultar)}</b></td>`;
  // Receipts that are zero or unknown both give a dash, because `emCentavos` turns null into 0.
  // Sales have no such test, so a form without sales shows 0,00.
  const forma = (f: FormaRecebida) => html`
    <tr><th scope="row">${siglaApp(view, f.formKey)}</th>${valor(f.sales)}${emCentavos(f.receipts) ? valor(f.receipts) : celula(html`—`)}${forte(f.total)}</tr>`;
  // The FIN row has three cases: null spans the columns with the reason, zero leaves the row out,
  // and any other amount is shown under Parcelas. The footer adds it to that same column. There
  // `?? '0'` matters, because `somar` gives null as soon as one term is unknown: receipts of
  // 300.00 with finance null still total 300,00 instead of a dash.
  return emFolha(
    { rotulo: html`Entrou`, fechar: html`fechar-folha` },
    html`
    <div class="linha"><h2 class="meio">Entrou</h2><b class="fim valor">${dinheiro(entries.total, ocultar)}</b></div>
    <table class="tabela">
      ${cabeca(html`Forma`, html`Vendas`, html`Parcelas`, html`Entrou`)}
      <tbody>
        ${entries.byForm.map(forma)}
        ${
          entries.finance === null
            ? html`<tr><th scope="row">FIN</th><td colspan="3" class="nao-apurado">${naoApurado(direct)}</td></tr>`
            : emCentavos(entries.finance) !== 0 &&
              html`<tr><th scope="row">FIN</th>${celula(html`—`)}${valor(entries.finance)}${forte(entries.finance)}</tr>`
        }
      </tbody>
      <tfoot><tr><th scope="row">Total</th>${valor(entries.sales)}${valor(somar(entries.receipts, entries.finance ?? '0'))}${valor(entries.total)}</tr></tfoot>
    </table>
    ${taxas(view, ocultar)}
    ${unproven > 0 && html`<p class="atencao">${plural(unproven, html`baixa`)} fora do caixa sem prova: ver Financeiro</p>`}
    ${FECHAR}`,
  );
};

/** The fees of the card machine. They are not subtracted from the amounts above. */
const taxas = (view: FluxoModelo2, ocultar: boolean) => {
  const { fee, byForm } = view.direct.entries;
  // A fee of zero counts as informed; only null means that none is known. So a form charged 0.00
  // gets a row of its own here.
  const comTaxa = byForm.filter(f => f.fee !== null);
  // The kind is looked up in `view.forms`, since a form's key need not be its kind. A key that is
  // not listed there is not taken for cash.
  const ehDinheiro = ({ formKey }: FormaRecebida) => view.forms.find(f => f.key === formKey)?.kind === 'CASH';
  // Cash without a fee is left out of both lists, as nothing is missing there. With cash as the
  // only form, both lists are empty and the table shows a single dash.
  const semTaxa = byForm.filter(f => f.fee === null && !ehDinheiro(f)).map(f => siglaApp(view, f.formKey));
  // The net amount is the total plus the negated fee: 1000.00 with a fee of 12.50 becomes 1000.00
  // + (−12.50) = 987,50. If the total is unknown, `somar` returns null and the cell shows a dash.
  // The percentage arrives with a decimal point and is written with a comma.
  const linha = (f: FormaRecebida) => html`
    <tr>
      <th scope="row">${siglaApp(view, f.formKey)}${f.feePercent !== null && html` ${esc(f.feePercent.replace('.', ','))}%`}</th>
      ${celula(html`−${simples(f.fee, ocultar)}`)}
      ${celula(html`líq. ${simples(somar(f.total, negar(f.fee)), ocultar)}`)}
    </tr>`;
  return html`
  <h3 class="titulo">Taxa da maquininha · à parte<small>${fee === null ? html`não informada` : ocultar ? simples(fee, ocultar) : html`−${simples(fee, ocultar)}`}</small></h3>
  <table class="tabela">
    <tbody>
      ${comTaxa.map(linha)}
      ${semTaxa.length > 0 && html`<tr><th scope="row">${esc(semTaxa.join('·'))}</th><td colspan="2" class="nao-apurado">taxa não informada</td></tr>`}
      ${!comTaxa.length && !semTaxa.length && html`<tr><td>—</td></tr>`}
    </tbody>
  </table>`;
};

/**
 * Flips the sign in the text itself, so no rounding can occur: "12.50" becomes "-12.50" and back
 * again. Null passes through and still shows as a dash. A zero turned into "-0.00" is displayed
 * without a minus, because `simples` takes its sign from the cents.
 */
const negar = (valor: string | null) => valor && (valor.startsWith('-') ? valor.slice(1) : `-${valor}`);

// ---- what the drawers hold ----

const semCaixa = (nome: string) => nome.replace(/^caixa\s+/i, '');
/**
 * Leading blanks are trimmed first, otherwise the first piece of the split would be empty. A blank
 * name gives an empty string.
 */
const primeiroNome = (nome: string) => nome.trim().split(/\s+/)[0] ?? '';

export const folhaGavetaApp = ({ direct }: FluxoModelo2, ocultar: boolean): Marcacao => {
  const { drawer, stations } = direct;
  const valor = (v: Valor) => celula(simples(v, ocultar));
  // Only a shortage is marked as negative; a surplus keeps the plain style. The row around it is
  // marked for either, through `difere`: expected 800 and counted 790 gives −10,00 with both
  // marks, while 805 counted marks the row alone.
  const diferenca = (v: Valor) =>
    html`<td${emCentavos(v) < 0 && html` class="negativo"`}><b>${simples(v, ocultar)}</b></td>`;
  const caixa = (c: CaixaDireto) => html`
    <tr${difere(c) && html` class="atencao"`}><th scope="row">${esc(semCaixa(c.station))} · ${esc(primeiroNome(c.operator))}</th>${valor(c.drawer.expected)}${valor(c.drawer.counted)}${diferenca(c.drawer.difference)}</tr>`;
  // The plus is added only to a visible, known amount, so that neither the dash nor the dots get a
  // sign.
  const maisOu = (v: string | null) => (ocultar || v === null ? simples(v, ocultar) : html`+${simples(v, ocultar)}`);
  // The first table lists only the float and the transfers with the safe, so its rows need not add
  // up to the expected total below, which also depends on cash sales, instalments and refunds.
  // Withdrawals go through `negar` to appear as subtracted.
  return emFolha(
    { rotulo: html`Dinheiro da gaveta`, fechar: html`fechar-folha` },
    html`
    <div class="com-ajuda"><h2>Dinheiro da gaveta</h2>${ajuda(AJUDA_DA_GAVETA)}</div>
    <table class="tabela">
      <tbody>
        <tr><th scope="row">Troco inicial</th>${valor(drawer.opening)}</tr>
        <tr><th scope="row">Trazido do cofre</th>${celula(maisOu(drawer.supplies))}</tr>
        <tr><th scope="row">Levado ao cofre</th>${valor(negar(drawer.withdrawals))}</tr>
      </tbody>
    </table>
    <table class="tabela">
      ${cabeca(html`Caixa`, html`Deve ter`, html`Contado`, html`Dif.`)}
      <tbody>${stations.map(caixa)}</tbody>
      <tfoot><tr><th scope="row">Total</th>${valor(drawer.expected)}${valor(drawer.counted)}${diferenca(drawer.difference)}</tr></tfoot>
    </table>
    ${FECHAR}`,
  );
};

// ---- which registers and people ----

export const folhaFiltroFluxoApp = (view: FluxoDeCaixa, f: FolhaDoFiltro): Marcacao => {
  const todos = listados(view);
  // `qual` picks the same kind from the full list and from the choice, so the count in the heading
  // cannot mix registers with operators.
  const titulo = (nome: Marcacao, qual: 'caixas' | 'operadores') =>
    html`<h2 class="titulo">${nome}<small>${quantos(marcados(todos[qual], f[qual]), todos[qual])}</small></h2>`;
  // The chips are ticked from `f`, the choice being edited, and not from the view. Each action
  // carries the kind and the id after `fd-marca:`, which is what tells a register from an operator
  // when a chip is touched.
  return emFolha(
    { rotulo: html`Caixas e operadores`, fechar: html`fechar-folha`, classe: html`escolha-do-fluxo`, soVeuFecha: true },
    html`
    ${titulo(html`Caixas`, 'caixas')}
    <div class="fichas">${view.stations.map(c => ficha(`fd-marca:caixa:${c.stationId}`, esc(semCaixa(c.name)), f.caixas.includes(c.stationId)))}</div>
    ${titulo(html`Operadores`, 'operadores')}
    <div class="fichas">${view.operators.map(o => ficha(`fd-marca:operador:${o.userId}`, esc(nomeCurto(o.name, view)), f.operadores.includes(o.userId)))}</div>
    ${linhaDoErro(f.erro)}
    <div class="botoes">
      <button type="button" class="b claro" data-acao="fd-todos">Todos</button>
      <button type="button" class="b claro" data-acao="fd-nenhum">Nenhum</button>
      <button type="button" class="b" data-acao="fd-aplicar">Aplicar</button>
    </div>`,
  );
};

/** The first name, unless another person has the same one. */
const nomeCurto = (nome: string, { operators }: FluxoDeCaixa) => {
  // The list includes the person being named, hence "more than one" and not "at least one". When
  // two operators share a first name, both are shown in full. The comparison respects upper and
  // lower case.
  const curto = primeiroNome(nome);
  return operators.filter(o => primeiroNome(o.name) === curto).length > 1 ? nome : curto;
};
