/*
 * Turns one register's session into the markup of a sheet. `folhaCaixa` chooses between the full
 * summary and a sheet without one; both share the header, and the waiting sheet also shares the
 * tiles of `numeros`, so the layout is the same before and after the answer. Amounts come as
 * decimal strings and are converted here for comparing, sorting and drawing. No state is kept
 * between calls: even the current time is passed in.
 */
import { pontoDoCaixa, vendasPorExtenso } from '../../kit/dia-da-loja';
import { emFolha } from '../../kit/folha';
import { barra, type Coluna, grafico } from '../../kit/graficos';
import { esc, html, type Marcacao, VAZIO } from '../../kit/marcacao';
import { A_CAMINHO, cartaoNumero, destaque } from '../../kit/numeros';
import { comValores, ddmm, haQuanto, hhmm, NOME_FORMA, reais, svg } from '../../kit/visoes';
import type { ResumoDoCaixa } from '../../porta/contrato';

/** A register sells all day: its lists show only the last five entries. */
const recentes = <T>(lista: readonly T[]) => lista.slice(0, 5);

/** The sheet of a register. `r` is absent while the first answer is awaited, null when the store has no summary. */
export const folhaCaixa = (numero: string, r: ResumoDoCaixa | null | undefined, agora: Date, erro = false): Marcacao =>
  emFolha(
    { rotulo: html`Resumo do caixa ${esc(numero)}`, fechar: html`fechar-folha`, classe: html`alta folha-caixa` },
    html`
    ${erro && html`<p class="atencao" role="status">Sem resposta da loja. Tentando novamente…</p>`}
    ${r ? resumo(r, agora) : semResumo(numero, r, erro)}`,
  );

/**
 * The three arguments go in as they are, so the caller has to pass plain text such as a name
 * through `esc` first.
 */
const cabeca = (ponto: Marcacao, titulo: Marcacao, detalhe: Marcacao) => html`
  <header>
    ${ponto}
    <h2>Caixa ${titulo}<small>${detalhe}</small></h2>
    <button type="button" class="fecha" data-acao="fechar-folha" aria-label="Fechar">${svg('fechar')}</button>
  </header>`;

/**
 * A null summary ends in a notice alone, while undefined keeps the headings and tiles of the
 * summary to come. `erro` changes the wording only in the second case; the strip in `folhaCaixa`
 * appears in both.
 */
const semResumo = (numero: string, r: null | undefined, erro: boolean) => {
  // Without a summary neither state nor operator is known, so the dot is the closed one and the
  // title is the bare number.
  const semDono = (detalhe: Marcacao) => cabeca(pontoDoCaixa('FECHADO'), esc(numero), detalhe);
  if (r === null)
    return html`${semDono(VAZIO)}<div class="vazio">${svg('resumo')}<p>Resumo não disponível para esta sessão.</p></div>`;
  return html`
  ${semDono(erro ? html`Não foi possível carregar agora.` : html`Carregando o resumo…`)}
  ${numeros()}
  <h3>Formas de pagamento</h3>
  <div class="espera"></div><div class="espera"></div><div class="espera"></div>`;
};

/**
 * The three lists cut by `recentes` keep their first five entries, so they count on the newest
 * coming first; withdrawals are listed in full. The helpers used here are constants declared
 * further down, which works because this runs only when a sheet is drawn, after the module has
 * loaded.
 */
const resumo = (r: ResumoDoCaixa, agora: Date) => html`
  ${cabeca(
    pontoDoCaixa(r.estado),
    html`${esc(r.numero)}${r.operador && html`&nbsp;· ${esc(r.operador)}`}`,
    html`${r.pendencia && html`${esc(r.pendencia)} · `}aberto ${r.abertoEm ? hhmm(r.abertoEm) : html`—`} · atualizado ${haQuanto(r.atualizadoEm, agora)}`,
  )}
  ${numeros(r)}
  <h3>Formas de pagamento</h3>
  ${formas(r)}
  <h3>Vendas por hora</h3>
  ${grafico(html`Vendas por hora`, r.porHora.map(colunaDaHora))}
  <p class="totais">${comValores(`Sangrias ${reais(r.sangrias)} · Suprimentos ${reais(r.suprimentos)} · Descontos ${reais(r.descontos)}`)}</p>
  ${sangriasDoResumo(r.retiradas)}
  <h3>Últimas vendas</h3>
  ${listaOu(
    recentes(r.ultimas).map(v =>
      item(
        hhmm(v.em),
        html`nº ${esc(v.numero)}`,
        html`${v.itens === 1 ? html`1 item` : html`${esc(v.itens)} itens`} · ${NOME_FORMA[v.forma]}${v.cliente && html` · ${esc(v.cliente)}`}`,
        v.total,
      ),
    ),
    html`Nenhuma venda ainda.`,
  )}
  <h3>Recebimentos de parcelas</h3>
  <p class="nota">Recebimentos desta sessão; não somam às vendas.</p>
  ${listaOu(
    recentes(r.recebimentos).map(p =>
      item(hhmm(p.em), esc(p.cliente), html`${esc(p.parcelas)} parcela(s) · ${NOME_FORMA[p.forma]}`, p.total),
    ),
    html`Nenhum recebimento nesta sessão.`,
  )}
  <h3>Vendas no crediário</h3>
  ${listaOu(
    recentes(r.crediario).map(v => item(hhmm(v.em), esc(v.cliente), html`${esc(v.parcelas)} parcela(s)`, v.total)),
    html`Nenhuma venda no crediário nesta sessão.`,
  )}`;

/** The register's figures. Without `r` they are placeholders, so that nothing moves when the real ones come. */
const numeros = (r?: ResumoDoCaixa) => {
  // The inner `r` hides the optional outer one. `valor` is called only when a summary exists, so
  // the functions passed below read its fields without checking for it.
  const numero = (rotulo: Marcacao, valor: (r: ResumoDoCaixa) => Marcacao) =>
    cartaoNumero(rotulo, r ? valor(r) : A_CAMINHO);
  // Null for the money in the drawer means an unknown amount and gives a dash, while '0.00' is
  // shown as an amount.
  return html`
  ${destaque(html`Vendido nesta sessão`, r ? reais(r.total) : A_CAMINHO)}
  <div class="numeros">
    ${numero(html`Vendas`, r => esc(r.vendas))}
    ${numero(html`Ticket médio`, r => reais(r.ticketMedio))}
    ${numero(html`Dinheiro na gaveta`, r => (r.dinheiroNaGaveta === null ? html`—` : reais(r.dinheiroNaGaveta)))}
    ${numero(html`Itens · cancelados`, r => html`${esc(r.itens)} · ${esc(r.cancelamentos)}`)}
  </div>`;
};

/**
 * `total` is the raw decimal string and is formatted here; the other arguments are finished
 * markup.
 */
const item = (quando: Marcacao, nome: Marcacao, detalhe: Marcacao, total: string) => html`
  <li><time>${quando}</time><span>${nome}<small>${detalhe}</small></span><b>${reais(total)}</b></li>`;

/**
 * An empty list is replaced by its note, so no empty `ul` is drawn.
 */
const listaOu = (itens: readonly Marcacao[], vazia: Marcacao) =>
  itens.length ? html`<ul class="movimentos">${itens}</ul>` : html`<p class="nota">${vazia}</p>`;

// ---- payment forms ----

const formas = ({ formas, total }: ResumoDoCaixa) => {
  // `filter` makes a new array, so the sort, which works in place, leaves the summary's own list
  // as it was. Either a total or a sale makes a form count as used: one sale of '0.00' stays, an
  // entry with neither goes.
  const usadas = formas
    .filter(f => Number(f.total) > 0 || f.vendas > 0)
    .sort((a, b) => Number(b.total) - Number(a.total));
  if (!usadas.length) return html`<p class="nota">Nenhum pagamento ainda.</p>`;
  // The share is taken of the session's total: 900 of 3000 is 0.3, shown as 30%. A total of zero
  // is caught before the division, and `|| 0` turns a NaN into 0. Each share is rounded by itself,
  // so three equal ones show 33% each and add up to 99%.
  return html`<ul class="formas">${usadas.map(f => {
    const fracao = Number(total) ? Number(f.total) / Number(total) || 0 : 0;
    return html`
    <li><span>${NOME_FORMA[f.forma]}</span><b>${reais(f.total)}</b>${barra({ escala: Number(total), partes: [{ valor: Number(f.total) }] })}
      <small>${vendasPorExtenso(f.vendas)} · ${esc(Math.round(fracao * 100))}%</small></li>`;
  })}</ul>`;
};

/**
 * Called by `map`, which also passes the index and the whole list: the last entry is the one
 * marked with `agora`, so the hours must come in order of time.
 */
const colunaDaHora = (h: ResumoDoCaixa['porHora'][number], i: number, todas: ResumoDoCaixa['porHora']): Coluna => {
  // An hour without a label of its own takes the first two characters of its time: 14:00 becomes
  // 14h.
  const rotulo = h.rotulo ? esc(h.rotulo) : html`${esc(hhmm(h.hora).slice(0, 2))}h`;
  return { valor: Number(h.total), rotulo, dito: html`${rotulo}: ${reais(h.total)}`, agora: i === todas.length - 1 };
};

// ---- withdrawals ----

const retirada = (s: NonNullable<ResumoDoCaixa['retiradas']>[number]) => html`
  <li${s.estornada && html` class="estornada"`}><time>${ddmm(s.em)}<br>${hhmm(s.em)}</time><span>Retirada ${esc(s.numero)}${s.estornada && html` · ESTORNADA`}<small>por ${s.operador ? esc(s.operador) : html`—`}${s.aprovadoPor && html` · aprov. ${esc(s.aprovadoPor)}`}</small></span><b>${reais(s.valor)}</b></li>`;

/** Draws nothing when the store keeps no history of withdrawals, or does not show it to this person. */
const sangriasDoResumo = (retiradas: ResumoDoCaixa['retiradas']): Marcacao =>
  retiradas
    ? html`
  <h3>Sangrias</h3>
  ${listaOu(retiradas.map(retirada), html`Nenhuma sangria nesta sessão.`)}`
    : VAZIO;
