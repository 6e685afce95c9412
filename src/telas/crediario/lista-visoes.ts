/*
 * Turns the feature's state into the markup of the customer list and changes nothing itself. The
 * chosen tab, order and row limit come in with the state. The functions of `lista` settle which
 * customers are shown and in what order, and the helpers below draw tabs, order bar and rows.
 * Buttons carry their command in `data-acao`, with the chosen value after the colon.
 */
import { doisDigitos } from '../../kit/dia';
import { ficha, segmento } from '../../kit/ficha';
import { emBlocos, linhaDoErro, listaVazia, semLista } from '../../kit/lista';
import { esc, html, type Marcacao, verdade } from '../../kit/marcacao';
import { botaoOlho, ddmmDoDia, reaisOu } from '../../kit/visoes';
import type { CrediarioDeHoje, LinhaDoCrediario } from './contrato';
import { type EstadoDoCrediario, podeReceberApp } from './estado';
import { ABAS, type AbaSemBanco, abasDaLista, COLUNAS, type Ordem, ordenarLista, SEM_BANCO } from './lista';
import { corDoBanco, rosto } from './pecas';

/**
 * Without a card there is only the waiting or error view. Once a card has come it stays on screen,
 * and a later error stands above the old rows.
 */
export const telaListaApp = (
  e: EstadoDoCrediario,
  fotoDe: (customerId: string) => string | null,
  ocultar: boolean,
): Marcacao => {
  const { hoje, erro, naTela } = e;
  if (!hoje) return semLista(erro, html`cr-buscar-lista`, html`Buscando o crediário…`);
  // From here on `abas.aba` counts, not `e.aba`: a remembered tab that this card lacks has been
  // replaced by one that exists.
  const abas = abasDaLista(hoje, e);
  // Sorting comes before the cut, so the rows shown are the first of the whole tab. With 200
  // customers and a limit of 80, the note below says 80 of 200.
  const linhas = ordenarLista(abas.linhas, e.ord).slice(0, naTela);
  const podeReceber = podeReceberApp(e);
  return html`
    ${linhaDoErro(erro, html`cr-buscar-lista`)}
    ${abas.porBanco ? abasDosBancos(abas, e.filtroDia) : abasDaSituacao(hoje, abas.aba)}
    ${barraDeOrdem(e.ord, ocultar)}
    ${
      linhas.length
        ? emBlocos(
            linhas,
            l => {
              const deve = e.pagaram.has(l.customerId) ? html`pagou agora · saldo a atualizar` : situacao(l, ocultar);
              return devedor(l, hoje, deve, fotoDe(l.customerId), podeReceber);
            },
            html`cred-lista`,
          )
        : listaVazia('CLIENTES', html`Nenhum cliente aqui.`)
    }
    ${
      abas.linhas.length > naTela &&
      html`<p class="nota cred-mais">Mostrando ${esc(naTela)} de ${esc(abas.linhas.length)}.</p>
      <button type="button" class="b claro" data-acao="cr-mais">Mostrar mais</button>`
    }`;
};

// ---- tabs and order ----

const abasDaSituacao = ({ geral }: CrediarioDeHoje, aba: AbaSemBanco) => {
  // The counts come from the card's own totals, so a customer who has just paid is still counted
  // until a newer card comes.
  const rotulos: Readonly<Record<AbaSemBanco, Marcacao>> = {
    ATRASO: html`Vencidos · ${esc(geral.vencidos)}`,
    HOJE: html`Vence hoje · ${esc(geral.venceHoje)}`,
    PROX7: html`7 dias · ${esc(geral.proximos7)}`,
  };
  return html`<div class="segmentos cred-abas">${ABAS.map(a => segmento(`cr-aba:${a}`, rotulos[a], a === aba))}</div>`;
};

const abasDosBancos = (
  { aba, banco, bancos }: Extract<ReturnType<typeof abasDaLista>, { porBanco: true }>,
  filtroDia: number | null,
) => {
  const dia = (n: number | null, rotulo: Marcacao) => ficha(`cr-dia:${n ?? ''}`, rotulo, n === filtroDia);
  return html`
  <div class="fichas">${bancos.map(b => {
    const id = b.bankId ?? SEM_BANCO;
    return html`<button type="button" class="ficha cred-banco" data-acao="cr-aba:${esc(id)}" aria-pressed="${verdade(id === aba)}"><i class="ponto ${corDoBanco(b)}"></i>${esc(b.sigla || b.nome)}</button>`;
  })}</div>
  <div class="fichas cred-dias">${dia(null, html`Todos`)}${banco?.dias.map(d => dia(d.dia, html`Dia ${esc(doisDigitos(d.dia))}`))}</div>`;
};

const COLUNA: Readonly<Record<Ordem['col'], Marcacao>> = {
  NOME: html`A–Z`,
  VENCIDO: html`Vencido`,
  ABERTO: html`Total`,
};

const barraDeOrdem = ({ col, desc }: Ordem, ocultar: boolean) => html`
  <div class="cred-ordem"><span>Ordem</span>${COLUNAS.map(
    c =>
      html`<button type="button" data-acao="cr-ord:${esc(c)}" aria-pressed="${verdade(c === col)}">${COLUNA[c]}${c === col && (desc ? html` ▼` : html` ▲`)}</button>`,
  )}${botaoOlho(ocultar, true)}</div>`;

// ---- one customer ----

const devedor = (
  l: LinhaDoCrediario,
  { porBanco, bancos }: CrediarioDeHoje,
  deve: Marcacao,
  foto: string | null,
  podeReceber: boolean,
) => {
  // False in a store without banks, and then the row gets no bank class.
  const cor = porBanco && corDoBanco(bancos.find(b => b.bankId === l.bankId));
  const quando = porBanco
    ? html`Dia ${l.payDay === null ? html`--` : esc(doisDigitos(l.payDay))}`
    : html`venc. ${l.oldestDue && ddmmDoDia(l.oldestDue)}`;
  const dentro = html`${rosto(l.name, foto)}
    <span class="meio"><b>${esc(l.name)}</b><small>${quando} · ${esc(l.titles)} ${l.titles === 1 ? html`parcela` : html`parcelas`}</small><span class="cred-situacao">${deve}</span></span>`;
  const classe = html`cartao cred-cliente${cor && html` cred-do-banco ${cor}`}`;
  // Only with the grant is the row a button that opens the receiving; otherwise the customer's id
  // stands on the list item and the row has no action.
  return podeReceber
    ? html`<li><button type="button" class="${classe} toca" data-acao="cr-receber:${esc(l.customerId)}">${dentro}</button></li>`
    : html`<li data-de="${esc(l.customerId)}"><div class="${classe}">${dentro}</div></li>`;
};

const situacao = ({ situation, overdue, open, daysLate }: LinhaDoCrediario, ocultar: boolean): Marcacao => {
  // Someone in arrears sees the overdue part alone: with 50.00 overdue of 200.00 open, the row
  // shows 50.00. The other situations show all that is open.
  const valor = html`<span class="inteiro">${reaisOu(situation === 'EM_ATRASO' ? overdue : open, ocultar)}</span>`;
  // There is no default on purpose of the return type: under strict null checks, a new situation
  // without a case here does not compile.
  switch (situation) {
    case 'EM_ATRASO':
      return html`<b class="cred-vencido">${valor} em atraso</b> · ${esc(daysLate)} ${daysLate === 1 ? html`dia` : html`dias`}`;
    case 'VENCE_HOJE':
      return html`<b class="cred-hoje">vence hoje · ${valor}</b>`;
    case 'EM_DIA':
      return html`em dia · ${valor} em aberto`;
  }
};
