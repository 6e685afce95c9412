/*
 * Draws the list of single entries: first the movements of the registers under a heading for each
 * shift, then the bills and receipts of the store's finance. `lancamentos` collects headings and
 * rows in one flat array, in display order. Both sources are brought to the same `Linha` shape and
 * drawn by one row function, and `comSinal` chooses the sign from the column the entry belongs to.
 */
import { horaNaLoja } from '../../../kit/dia';
import { emBlocos, listaVazia } from '../../../kit/lista';
import { esc, html, type Marcacao } from '../../../kit/marcacao';
import { ddmmDoDia } from '../../../kit/visoes';
import type { FluxoModelo2, LancamentoDoFinanceiro, MovimentoDoFluxo } from './contrato';
import { emCentavos, naoApurado, siglaApp, simples, type Valor } from './valores';

type Coluna = 'entrou' | 'saiu' | 'a prazo' | 'gaveta';
/**
 * The column is printed in the row and also decides the sign. REVERSAL has no entry because
 * `lancamentos` skips that kind.
 */
const TIPO: Readonly<Record<string, { rotulo: string; coluna: Coluna }>> = {
  OPENING_FLOAT: { rotulo: 'Troco inicial', coluna: 'gaveta' },
  SALE_RECEIPT: { rotulo: 'Venda', coluna: 'entrou' },
  CREDIT_SALE: { rotulo: 'Venda a prazo', coluna: 'a prazo' },
  CREDIT_RECEIPT: { rotulo: 'Parcela CRED', coluna: 'entrou' },
  SUPPLY: { rotulo: 'Trazido do cofre', coluna: 'gaveta' },
  WITHDRAWAL: { rotulo: 'Levado ao cofre', coluna: 'gaveta' },
  SALE_REFUND: { rotulo: 'Devolução', coluna: 'saiu' },
};

export const lancamentos = (view: FluxoModelo2, ocultar: boolean) => {
  const { direct, movements, sessions } = view;
  // Sessions and form codes are indexed once, as the list may hold thousands of movements and
  // would otherwise search both arrays for each row.
  const turnos = new Map(sessions.map(t => [t.cashSessionId, t]));
  const siglas = new Map(view.forms.map(f => [f.key, siglaApp(view, f.key)]));
  const sigla = (forma: string) => siglas.get(forma) ?? siglaApp(view, forma);

  // A session that is not in the view still gets a heading row, only an empty one, so its
  // movements stay apart from those of the shift before.
  const doTurno = (id: string) => {
    const t = turnos.get(id);
    return html`<li class="turno">${t && html`${esc(t.station)} · ${esc(t.operator)} · ${ddmmDoDia(t.businessDate)}`}</li>`;
  };
  const linhas: Marcacao[] = [];
  let turno: string | null = null;
  // A heading is added whenever the session changes from one row to the next, so the movements
  // need to arrive grouped: the order A, A, B, A would give three headings. Reversals are skipped
  // before that test, so a shift with nothing else gets no heading.
  for (const m of movements) {
    if (m.kind === 'REVERSAL') continue;
    if (m.cashSessionId !== turno) linhas.push(doTurno(m.cashSessionId));
    turno = m.cashSessionId;
    linhas.push(movimento(m, sigla(m.formKey), ocultar));
  }

  const { bills, receipts } = direct;
  // Finance that is not in the figures gets a heading with the reason, which also keeps the
  // "nothing here" text away. Finance that is OK but has no bills or receipts adds nothing.
  if (direct.finance !== 'OK') linhas.push(html`<li class="turno">Loja · Financeiro · ${naoApurado(direct)}</li>`);
  else if (bills?.length || receipts?.length)
    linhas.push(
      html`<li class="turno">Loja · Financeiro</li>`,
      ...(bills ?? []).map(b => doFinanceiro(b, 'saiu', ocultar)),
      ...(receipts ?? []).map(r => doFinanceiro(r, 'entrou', ocultar)),
    );
  return linhas.length
    ? html`<div class="cartao registros lancamentos">${emBlocos(linhas, l => l)}</div>`
    : listaVazia('fluxo', html`Nenhum lançamento.`);
};

/**
 * Fields typed `Marcacao` must come in already escaped; `nome` and `detalhe` are plain text and
 * are escaped when the row is drawn.
 */
interface Linha {
  quando: Marcacao;
  nome: string;
  sigla: Marcacao;
  detalhe: string;
  valor: Marcacao;
  coluna: Coluna;
  estornada?: boolean;
}
/** Few elements and no blanks between them: there may be thousands of these rows. */
const linhaDoMovimento = ({ quando, nome, sigla, detalhe, valor, coluna, estornada }: Linha) =>
  html`<li${estornada && html` class="estornada"`}><time>${quando}</time><b>${esc(nome)}</b><b>${valor}</b><small><i>${sigla}</i> ${esc(detalhe)}</small><small>${esc(coluna)}</small></li>`;

const movimento = (m: MovimentoDoFluxo, sigla: Marcacao, ocultar: boolean) => {
  // `Object.hasOwn` keeps a kind such as "constructor" from finding an inherited property. A kind
  // without an entry is labelled with its own code.
  const { rotulo, coluna } = (Object.hasOwn(TIPO, m.kind) && TIPO[m.kind]) || { rotulo: m.kind, coluna: 'entrou' };
  // Without an `amount`, the side that is not zero counts: entry 0.00 and outflow 50.00 gives
  // 50.00, shown as −50,00 for a refund.
  const valor = m.amount ?? (emCentavos(m.entry) ? m.entry : m.outflow);
  // A withdrawal is printed under "gaveta" like a supply, yet needs the opposite sign. The extra
  // value "sai da gaveta" exists for that and never reaches the printed column.
  return linhaDoMovimento({
    quando: esc(horaNaLoja(Date.parse(m.occurredAt))),
    nome: rotulo,
    sigla,
    detalhe: m.document,
    valor: comSinal(valor, m.kind === 'WITHDRAWAL' ? 'sai da gaveta' : coluna, ocultar),
    coluna,
    estornada: m.reversed,
  });
};

const doFinanceiro = (l: LancamentoDoFinanceiro, coluna: 'entrou' | 'saiu', ocultar: boolean) =>
  linhaDoMovimento({
    quando: ddmmDoDia(l.date),
    nome: l.description,
    sigla: esc(l.paidWith || '—'),
    detalhe: `${l.merchandise ? 'Mercadoria · ' : ''}${l.counterparty}`,
    valor: comSinal(l.amount, coluna, ocultar),
    coluna,
  });

const comSinal = (valor: Valor, onde: Coluna | 'sai da gaveta', ocultar: boolean) => {
  const escrito = simples(valor, ocultar);
  // Dots, a dash and zero are left without a sign.
  if (ocultar || valor == null || !emCentavos(valor)) return escrito;
  const sinal = onde === 'saiu' || onde === 'sai da gaveta' ? '−' : onde === 'gaveta' ? '+' : '';
  // A negative amount already carries its minus from `simples`; a second one would give −−50,00.
  return emCentavos(valor) < 0 ? escrito : html`${esc(sinal)}${escrito}`;
};
