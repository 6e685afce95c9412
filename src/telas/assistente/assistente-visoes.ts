/*
 * Builds the markup of the assistant's screen from the conversation's state and keeps nothing
 * between calls. The state decides what appears: a waiting or error view until the assistant's
 * data is there, a notice when it is not switched on, and otherwise the invitation or the
 * conversation, followed by the question field or the notice that the month's questions are used
 * up. Answers are split into lines and bold parts first, and the pieces are turned into markup one
 * by one.
 */
import { linhaDoErro, listaVazia, semLista } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { comValores, svg } from '../../kit/visoes';
import { type EstadoDoAssistente, PERGUNTA_MAXIMA, type TurnoDaConversa } from './contrato';
import type { Conversa } from './estado';

/**
 * Each sentence is both the label of its button and the argument of the `ia-sugestao` action, so
 * rewording one changes what the tap passes on.
 */
export const SUGESTOES_IA = [
  'Quanto vendi hoje?',
  'Quais produtos estão acabando?',
  'Quem está devendo?',
  'Como estão os caixas agora?',
  'Qual produto dá mais lucro?',
  'Quanto tenho a pagar esta semana?',
];

/** `comTecla`: the device has a keyboard, and Enter sends. `loja`: which of several stores answers. */
export const telaAssistente = (c: Conversa, comTecla: boolean, loja: string | null): Marcacao =>
  html`${loja && html`<p class="ia-loja pelo-fim"><bdi>${esc(loja)}</bdi></p>`}${corpo(c, comTecla)}`;

const corpo = (c: Conversa, comTecla: boolean) => {
  const { assistente, erro } = c;
  // Must come first: without the assistant's data there is no limit or count to draw. An error
  // from that first reading is shown here.
  if (!assistente) return semLista(erro, html`ia-tentar`, html`Abrindo o assistente…`);
  if (!assistente.ligado)
    return listaVazia('assistente', html`<b>O assistente ainda não foi ligado para a sua loja.</b>`);
  const { limite } = assistente;
  // A count below zero is raised to 0, so the note shows no minus sign and the check below picks
  // the used-up notice.
  const restantes = Math.max(0, assistente.restantes);
  // Earlier answers stay readable when no question is left; only the field gives way.
  return html`
  <div class="ia">
    ${c.turnos.length ? conversa(c) : convite(restantes > 0)}
    ${restantes ? campo(c, comTecla) : esgotada(assistente)}
    <p class="nota"><b>Restam ${esc(restantes)} de ${esc(limite)}</b> este mês · a IA pode errar: confira os números importantes.</p>
  </div>`;
};

/**
 * The suggestions are offered only while a question is left; the invitation itself stays.
 */
const convite = (podePerguntar: boolean) => html`
  <div class="vazio ia-convite">${svg('assistente')}
    <h2>Pergunte sobre a sua loja</h2>
    <p>Vendas, produtos, estoque, financeiro, caixas e clientes. Ele só consulta — não altera nada no sistema.</p>
  </div>
  ${podePerguntar && html`<div class="fichas ia-sugestoes">${SUGESTOES_IA.map(s => html`<button type="button" class="ficha" data-acao="ia-sugestao:${esc(s)}">${esc(s)}</button>`)}</div>`}`;

// ---- the conversation ----

const conversa = ({ turnos, pensando, erro }: Conversa) => html`
  <div class="ia-conversa">
    ${turnos.map((t, i) => turno(t, !pensando && erro === null && i === turnos.length - 1))}
    ${pensando && html`<p class="ia-resposta ia-pensando" role="status"><i></i><i></i><i></i> consultando o sistema</p>`}
  </div>`;

/**
 * A screen reader reads only the newest answer out. After a failure the last answer is an older one, which it has read.
 */
const turno = ({ role, content }: TurnoDaConversa, novo: boolean) =>
  role === 'user'
    ? html`<h2 class="ia-pergunta">${comValores(content)}</h2>`
    : html`<div class="ia-resposta"${novo && html` role="status"`}>${textoDaIA(content)}</div>`;

/**
 * The space is part of the mark: a line that starts with a bare "•" stays an ordinary paragraph.
 */
const MARCA = '• ';

/**
 * An answer is plain text. Only its lines, its list items and what stands between two pairs of asterisks become markup.
 */
export const textoDaIA = (texto: string): Marcacao =>
  html`${texto
    .split(/\r?\n/)
    .map(linha =>
      linha.startsWith(MARCA)
        ? html`<p class="ia-item">${comNegrito(linha.slice(MARCA.length))}</p> `
        : html`<p>${comNegrito(linha)}</p> `,
    )}`;

/**
 * The capture group makes `split` put the bold parts at the odd indexes: "a **b** c" gives "a ",
 * "b", " c". Asterisks without a closing pair don't match and stay visible. Lines are separated
 * before this, so bold can't run over a line break.
 */
const comNegrito = (linha: string) =>
  linha.split(/\*\*([^*]+)\*\*/).map((parte, i) => (i % 2 ? html`<b>${comValores(parte)}</b>` : comValores(parte)));

// ---- the next question ----

const campo = ({ pensando, erro, rascunho }: Conversa, comTecla: boolean) => html`
  <form class="ia-campo" data-form="ia-pergunta">
    ${linhaDoErro(erro)}
    <div class="campo"><textarea name="pergunta" rows="1" maxlength="${esc(PERGUNTA_MAXIMA)}" placeholder="Pergunte sobre a sua loja…" aria-label="Sua pergunta"${comTecla && html` data-enter-envia`}${pensando && html` disabled`}>${esc(rascunho)}</textarea></div>
    <button type="submit" class="b" aria-label="Perguntar"${pensando && html` disabled`}>${svg('enviar')}</button>
  </form>`;

/**
 * The `Extract` narrows the state to the switched-on variant, the one `corpo` has left after its
 * checks.
 */
const esgotada = ({ limite }: Extract<EstadoDoAssistente, { ligado: true }>) => html`
  <p class="atencao" role="status"><b>As ${esc(limite)} perguntas deste mês acabaram.</b> O contador zera no dia 1º.</p>`;
