/*
 * Draws the count card of one product, with a field for each package and one for loose units, and
 * writes the sum under them. The texts as typed are the source: `contaEscrita` and `totalEscrito`
 * both read them through `lerCampos`, so the sum and its total agree.
 */
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { quantidade } from '../../kit/quantidade';
import type { ProdutoLido } from '../../porta/produto-lido';
import { contaDosCampos, lerCampos, nomeDoCampo, SOLTAS, type TextosDosCampos, totalDosCampos } from './campos';
import type { LinhaDoProduto } from './estado';

/** As long as the store's total is unknown and nothing was typed, there is no sum to show. */
const semCampos = (campos: TextosDosCampos) => Object.keys(campos).length === 0;

/**
 * With "10" in the field of a box of 12 and "4" loose, this gives "10 CX × 12 + 4 UN".
 */
export const contaEscrita = ({ embalagens = [], unidade }: ProdutoLido, campos: TextosDosCampos): string =>
  semCampos(campos) ? '' : contaDosCampos(lerCampos(campos, embalagens), embalagens, unidade);

/**
 * The same fields give "= 124 UN".
 */
export const totalEscrito = ({ embalagens = [], unidade }: ProdutoLido, campos: TextosDosCampos): string =>
  semCampos(campos) ? '' : `= ${quantidade(totalDosCampos(lerCampos(campos, embalagens)))} ${unidade.toUpperCase()}`;

/**
 * `nome` is the key into the typed texts, and also the input's name and part of the button
 * actions, so these must stay the same.
 */
interface CampoDesenhado {
  nome: string;
  rotulo: string;
  dica: string;
}

/**
 * The loose field comes last and is there even without packages; it is then the only one and shows
 * the product's unit. The pattern picks the feminine "fechadas" for cx or caixa, otherwise
 * "fechados".
 */
const camposDoProduto = ({ embalagens = [], unidade }: ProdutoLido): CampoDesenhado[] => [
  ...embalagens.map(e => ({
    nome: nomeDoCampo(e),
    rotulo: e.nome,
    dica: `${e.unidade.toUpperCase()} ${/^(cx|caixa)/i.test(e.unidade) ? 'fechadas' : 'fechados'}`,
  })),
  embalagens.length
    ? { nome: SOLTAS, rotulo: 'Unidade solta', dica: 'avulsas' }
    : { nome: SOLTAS, rotulo: 'Unidade', dica: unidade.toUpperCase() },
];

/**
 * While a send is running the whole fieldset is locked. During a reading only the submit button
 * is, so the courier of the count can go on typing.
 */
export const cartaoContagem = (
  codigo: string,
  produto: ProdutoLido,
  { contado, campos, avisoBipe }: LinhaDoProduto,
  ocupada: 'lendo' | 'enviando' | null,
): Marcacao => {
  // Before the store has told its total, − and + have no number to start from.
  const semPasso = contado === null && html` disabled`;
  // A package's name holds a colon itself: for `f:12` the action is `campo:f:12:-1`, so the step
  // is what follows the last colon. Enter leads on to the next field, and on the loose one it
  // submits.
  const campo = ({ nome, rotulo, dica }: CampoDesenhado) => html`
    <div class="quantos">
      <span class="meio"><b>${esc(rotulo)}</b><small>${esc(dica)}</small></span>
      <span class="contador">
        <button type="button" data-acao="campo:${esc(nome)}:-1" data-na-hora aria-label="Menos ${esc(rotulo)}"${semPasso}>−</button>
        <input name="${esc(nome)}" value="${esc(campos[nome] ?? '')}" inputmode="decimal" data-troca enterkeyhint="${nome === SOLTAS ? html`go` : html`next`}" autocomplete="off" maxlength="12" aria-label="${esc(rotulo)}">
        <button type="button" data-acao="campo:${esc(nome)}:1" data-na-hora aria-label="Mais ${esc(rotulo)}"${semPasso}>+</button>
      </span>
    </div>`;
  return html`
    <form class="cartao contados" data-form="contagem-campos" data-de="${esc(codigo)}" data-sem-foco>
      <fieldset${ocupada === 'enviando' && html` disabled`}>
        ${avisoBipe && html`<p class="bipou">✓ ${esc(avisoBipe)}</p>`}
        ${camposDoProduto(produto).map(campo)}
        <p class="${produto.embalagens?.length ? html`soma` : html`voz`}"><span data-r="inv-conta">${esc(contaEscrita(produto, campos))}</span> <b data-r="inv-total" data-dito>${esc(totalEscrito(produto, campos))}</b></p>
        <p class="cegas"><span class="selo">às cegas</span> <small>o saldo do sistema só aparece no fechamento</small></p>
        <div class="botoes">
          <button type="button" class="b claro" data-acao="pular">Pular</button>
          <button type="submit" class="b"${ocupada && html` disabled`}${ocupada === 'enviando' && html` aria-busy="true"`}>Salvar e próximo</button>
        </div>
      </fieldset>
    </form>`;
};
