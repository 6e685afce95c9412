/*
 * Draws the last step of a new promotion, where its days, place and name are set, and the screen
 * that follows a successful save. The functions keep no state: they turn what they are given into
 * markup or text, and taps and typing come back to the controller through the `data-acao`,
 * `data-form` and `name` attributes. Some of the rules and phrases here are shared with the saving
 * code, so that the notice, the request to the TVs and the screen agree.
 */
import { segmento } from '../../kit/ficha';
import { linhaDoErro } from '../../kit/lista';
import { esc, html, type Marcacao, VAZIO } from '../../kit/marcacao';
import { ajuda, ddmmDoDia, reaisOuTraco, svg } from '../../kit/visoes';
import type { PreviaDaPromocao, PromocaoDaLoja } from './contrato';
import type { EstadoDoCriarPromocao } from './estado';
import { LEMBRETE_ESTOQUE_TV, ONDE, REGRAS } from './textos';

/**
 * The 6 days repeat `PRAZO_PADRAO_DIAS`, which fills in the field at the start; the two have to
 * change together.
 */
const DICA_ATE = html`Ex.: de hoje até daqui a 6 dias — vale o dia inteiro do “até”`;
const DICA_ONDE = html`Ex.: Caixas = o preço no PDV e a etiqueta de/por na gôndola; Totens = só a tela do totem`;
const DICA_TENHO = html`Ex.: marcada, a TV mostra estes produtos mesmo com estoque 0 no sistema (esta loja não confere estoque). Desmarque se a loja não tem o produto. Acabou? Toque em Esgotou`;

/**
 * Without a calculation the list is empty, so the summary counts 0 products. `salvar` also falls
 * back on this list for the prices of the saved promotion when the store does not answer in time.
 */
export const naoRecusados = (previa: PreviaDaPromocao | null) =>
  previa?.items.filter(i => i.outcome !== 'RECUSADO') ?? [];

/**
 * Whether the box "Tenho estes produtos na loja" is offered. It is for the TVs, which do not show offers of the totems
 * alone, and only where the store does not check its stock: there a person has to say what is in the shop.
 */
export const caixaTenhoVale = ({ onde }: Pick<EstadoDoCriarPromocao, 'onde'>, estoqueTv: boolean | null): boolean =>
  estoqueTv === true && onde !== 'TOTENS';

/**
 * `previa` is expected to have passed `previaValida`, so null means there is no calculation that
 * fits the form, and the counts show 0. `estoqueTv` is null until the store has told its stock
 * mode; the box stays hidden until then, and the controller draws again when the answer changes
 * the mode.
 */
export const telaValidade = (
  s: EstadoDoCriarPromocao,
  previa: PreviaDaPromocao | null,
  estoqueTv: boolean | null,
): Marcacao => {
  const { regra, valor, porItem, enviando } = s;
  // A product's own entry counts only if it holds more than blanks, as a field that was emptied
  // may leave its text behind. Under PRECO_FINAL the note is left out.
  const proprio = regra !== 'PRECO_FINAL' && [...porItem.values()].some(t => t.trim());
  // PERCENTUAL with the value 10 reads "% de desconto 10". PRECO_FINAL shows its label alone,
  // without the general value.
  const desconto = regra === 'PRECO_FINAL' ? REGRAS[regra].rotulo : `${REGRAS[regra].rotulo} ${valor}`;
  // `inert` keeps the fields from changing while the promotion is being sent. The names `de`,
  // `ate`, `nome` and `tenho` are the ones `digitarValidade` looks for, so renaming an input here
  // would silently stop its text from reaching the state. The length limit of the name matches
  // `NOME_MAXIMO`, at which `lerValidade` cuts.
  return html`
  <form data-form="pr-salvar" autocomplete="off">
    <section class="cartao validade-promo"${enviando && html` inert`}>
      <div class="lado-a-lado">
        <div class="campo"><label for="de">De</label><input id="de" name="de" type="date" value="${esc(s.de)}"></div>
        <div class="campo"><label for="ate">Até</label>${ajuda(DICA_ATE)}<input id="ate" name="ate" type="date" value="${esc(s.ate)}"></div>
      </div>
      <div class="com-ajuda"><b>Onde vale</b>${ajuda(DICA_ONDE)}</div>
      <div class="segmentos">${Object.entries(ONDE).map(([onde, rotulo]) => segmento(`pr-onde:${onde}`, rotulo, onde === s.onde))}</div>
      <div class="campo"><label for="nome">Nome</label>${ajuda(html`Ex.: Ofertas da semana`)}
        <input id="nome" name="nome" value="${esc(s.nome)}" maxlength="120" placeholder="Ofertas da semana" enterkeyhint="go" autocomplete="off"></div>
      ${
        caixaTenhoVale(s, estoqueTv) &&
        html`<div class="com-ajuda"><label class="interruptor">Tenho estes produtos na loja<input type="checkbox" name="tenho"${s.tenho && html` checked`}></label>${ajuda(DICA_TENHO)}</div>`
      }
      <dl class="total-promo">
        <div><dt>Produtos</dt><dd>${esc(naoRecusados(previa).length)}</dd></div>
        <div><dt>Desconto</dt><dd>${esc(desconto)}${proprio && html` · com "por" próprio`}</dd></div>
        ${s.onde !== 'TOTENS' && html`<div><dt>Etiquetas gôndola</dt><dd>${esc(previa?.labels ?? 0)}</dd></div>`}
      </dl>
    </section>
    <div class="ao-alcance">
      ${linhaDoErro(s.erro)}
      <div class="botoes">
        <button type="button" class="b claro" data-acao="pr-voltar-desconto"${enviando && html` disabled`}>Desconto</button>
        <button type="submit" class="b"${enviando && html` disabled aria-busy="true"`}>${enviando ? html`Salvando…` : html`Salvar promoção`}</button>
      </div>
    </div>
  </form>`;
};

// ---- after the save ----

export const DE_ANTES =
  'Ela foi salva como estava na primeira tentativa. O que você mudou depois não entrou: mude em Promoções da loja.';

/**
 * Plain text, not markup, because it serves twice: `terminar` puts it in the notice, and
 * `telaSalva` escapes it for the page. It goes by the promotion the store returned rather than by
 * the form, which may have changed since an earlier try.
 */
export const fraseSalva = ({ code, where, status, startsOn }: PromocaoDaLoja): string => {
  // AMBOS is worded like CAIXAS: only a promotion for the totems alone names them, and only that
  // one goes without the sentence about labels.
  const lugar = where === 'TOTENS' ? 'nos totens' : 'no caixa';
  // Any status other than AGENDADA is announced as already running.
  const quando = status === 'AGENDADA' ? `vale ${lugar} a partir de ${ddmmDoDia(startsOn)}` : `já vale ${lugar}`;
  // The leading space belongs to the sentence, so that nothing trails after the full stop when it
  // is left out.
  const etiquetas = where === 'TOTENS' ? '' : ' As etiquetas saem na Dervona (Produtos › Promoções).';
  return `Promoção ${code} salva: ${quando}.${etiquetas}`;
};

/**
 * `tv` carries either a reminder or a failure, or is null when there is nothing to tell, so at
 * most one of those two lines appears. A failure there concerns only the TV box; the promotion
 * itself is saved, and the page still says so.
 */
export const telaSalva = ({ salva, tv }: EstadoDoCriarPromocao): Marcacao => {
  // `salva` is null until a save has ended, and the type requires that case to be handled before
  // the fields are read.
  if (!salva) return VAZIO;
  const { promocao, itens, deAntes } = salva;
  return html`
  <div class="feita-promo">${svg('aprovar')}<p role="status"><b>${esc(fraseSalva(promocao))}</b></p></div>
  ${deAntes && html`<p class="atencao" role="status">${esc(DE_ANTES)}</p>`}
  ${tv && 'lembrete' in tv && html`<p class="atencao" role="status" data-pr-lembrete-tv>${LEMBRETE_ESTOQUE_TV}</p>`}
  ${linhaDoErro(tv && 'falhou' in tv ? tv.falhou : null)}
  <ul class="cartao registros precos-promo">
    ${itens.map(i => html`<li class="linha"><span class="meio">${esc(i.description)}</span><span class="fim"><span>${reaisOuTraco(i.from)} → <b>${reaisOuTraco(i.to)}</b></span></span></li>`)}
    <li class="linha"><span class="meio"><b>${esc(promocao.name)}</b><small>${ddmmDoDia(promocao.startsOn)} a ${ddmmDoDia(promocao.endsOn)} · ${ONDE[promocao.where]}</small></span></li>
  </ul>
  <div class="ao-alcance botoes">
    <button type="button" class="b claro" data-acao="fechar-sub">Fechar</button>
    <button type="button" class="b" data-acao="pr-nova">Nova promoção</button>
  </div>`;
};
