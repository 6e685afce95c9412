/*
 * Draws the end of pricing an invoice: the summary with the choice of when rises take effect, the
 * sheet shown while a manager decides, and the screen after saving. The functions turn state into
 * markup and change nothing; buttons and forms carry action names such as `pn-voltar-nota`. Before
 * saving, the figures come from the person's decisions through `resumoDecisoes`. Afterwards they
 * come from the store's answer in `resultado`, and the decisions merely select which items to
 * list.
 */
import { dataHora } from '../../kit/dia';
import { segmento } from '../../kit/ficha';
import { emFolha } from '../../kit/folha';
import { linhaDoErro } from '../../kit/lista';
import { esc, html, type Marcacao, VAZIO } from '../../kit/marcacao';
import { pctComSinal } from '../../kit/margens';
import { ajuda, reaisOuTraco, svg } from '../../kit/visoes';
import type { ItemDaNota, PrecosSalvos } from './contrato';
import type { EstadoDoPrecificar, FolhaDaAprovacao } from './estado';
import { cabecalhoNota } from './nota-visoes';
import { descricaoDe, type PrecoDecidido, resumoDecisoes } from './regras';

const AJUDA_VALER = html`A redução vale na hora. O aumento só é cobrado depois que a etiqueta nova estiver na gôndola (Lei 10.962/2004). Ex.: troque as etiquetas à noite e marque amanhã 7h.`;

/**
 * Only 1 takes the singular, so zero reads "0 mantidos".
 */
const plural = (n: number, um: string, varios: string) => (n === 1 ? um : varios);

// ---- before the prices are saved ----

/** The changed products, each once, from the largest rise down. */
const maioresVariacoes = (alterados: readonly PrecoDecidido[]) => {
  // A later entry for the same product replaces the earlier one, so a product that comes on two
  // lines of the invoice is listed with the variation of the last.
  const porProduto = new Map(alterados.map(a => [a.item.product?.productId, a]));
  // NaN marks a variation that cannot be worked out, and it must go before the sort, whose
  // subtraction would give no usable order. Variations of 12, -5 and 30 come out as 30, 12, -5;
  // with more than five, the largest falls are the ones cut.
  return [...porProduto.values()]
    .filter(a => !Number.isNaN(a.var))
    .sort((a, b) => b.var - a.var)
    .slice(0, 5);
};

/** One changed price. With large letters the line breaks between its amounts, never within one. */
const mudanca = (item: ItemDaNota, antes: string | null, depois: string | null, quanto?: number) => html`
  <li class="linha"><span class="meio">${esc(descricaoDe(item))}</span>
    <span class="fim"><span class="inteiro">${reaisOuTraco(antes)} →</span> <strong class="inteiro">${reaisOuTraco(depois)}</strong>${quanto !== undefined && html` <span class="inteiro">(${esc(pctComSinal(quanto))})</span>`}</span></li>`;

export const telaFim = (estado: EstadoDoPrecificar): Marcacao => {
  const { nota, valer, agendado, erro, enviando } = estado;
  if (!nota) return VAZIO;
  const { alterados, mantidos, pulados, sobem, baixam } = resumoDecisoes(nota, estado.decisoes);
  // Kept prices are saved too, as decisions: 4 changed and 2 kept make the button say 6. Skipped
  // items are left out, and with nothing decided the button is disabled.
  const n = alterados.length + mantidos;
  const variacoes = maioresVariacoes(alterados);
  // Locks the date field and the way back while the save is running, so that the choices on screen
  // stay those that were sent. The submit button has its own condition, since it also depends on
  // `n`.
  const parado = enviando && html` disabled`;
  // The choice travels inside the action's name, as in `pn-valer:AGENDADO`; the options must
  // therefore match the values of `valer`.
  const opcao = (qual: EstadoDoPrecificar['valer'], rotulo: Marcacao) =>
    segmento(`pn-valer:${qual}`, rotulo, valer === qual, enviando);
  return html`
  ${cabecalhoNota(nota)}
  <div class="cartao decididos">
    <p class="numero"><small>Preços alterados</small><b class="grande">${esc(alterados.length)}</b><small>${esc(sobem)} sobem · ${esc(baixam)} baixam</small></p>
    <p class="numero"><small>Mantidos</small><b>${esc(mantidos)}</b></p>
    <p class="numero"><small>Pulados</small><b>${esc(pulados)}</b></p>
  </div>
  ${variacoes.length > 0 && html`<h2 class="titulo">Maiores variações</h2><ul class="cartao variacoes">${variacoes.map(v => mudanca(v.item, v.antes, v.depois, v.var))}</ul>`}
  <form class="cartao valer" data-form="pn-fim">
    <div class="com-ajuda"><h2>Aumentos valem a partir de</h2>${ajuda(AJUDA_VALER)}</div>
    <div class="segmentos">${opcao('TROCA', html`Depois da troca da etiqueta`)}${opcao('AGENDADO', html`Na hora marcada`)}</div>
    ${
      valer === 'AGENDADO'
        ? html`
        <div class="campo"><label for="agendado">Dia e hora</label><input id="agendado" name="agendado" type="datetime-local" value="${esc(agendado)}"${parado}></div>
        <p class="nota">Na hora marcada, a etiqueta ainda não confirmada mantém o preço antigo só para ela e avisa o gerente.</p>`
        : html`<p class="nota">Cada produto passa a cobrar o preço novo quando a etiqueta dele é confirmada na gôndola (bipada no App ou marcada na Dervona).</p>`
    }
    ${linhaDoErro(erro)}
    <div class="botoes">
      <button type="button" class="b claro" data-acao="pn-voltar-nota"${parado}>Voltar à nota</button>
      <button type="submit" class="b"${(enviando || n === 0) && html` disabled`}${enviando && html` aria-busy="true"`}>${enviando ? html`Salvando…` : html`Salvar ${esc(n)} preço(s)`}</button>
    </div>
  </form>`;
};

/** Shown while the manager decides on another device. A tap beside the sheet must not end the wait: so no `fechar`. */
export const folhaAprovacao = ({ estado, erro }: FolhaDaAprovacao): Marcacao => {
  // There are two states, so whatever is not a refusal is drawn as waiting. Both keep a button
  // with the same action, which is the way out that the sheet itself offers.
  const recusado = estado === 'RECUSADO';
  return emFolha(
    { rotulo: html`Aprovação` },
    html`
    <h2>${recusado ? html`O gerente não aprovou` : html`Aguardando a aprovação do gerente`}</h2>
    <p role="status">${recusado ? html`Os preços não foram gravados. Você pode corrigir e tentar de novo.` : html`Enviando o pedido…`}</p>
    ${linhaDoErro(erro)}
    <button type="button" class="b claro largo" data-acao="pn-fechar-folha">${recusado ? html`Fechar` : html`Cancelar`}</button>`,
  );
};

// ---- after the prices are saved ----

export const fraseResultado = ({ changed, kept, raised, lowered, effectiveFrom }: PrecosSalvos): string => {
  // Without a date, rises wait for the label. The date concerns rises alone; the sentence about
  // falls says they are already in force.
  const quando = effectiveFrom ? `a partir de ${dataHora(effectiveFrom)}` : 'depois da troca da etiqueta';
  // With 3 changed, 1 kept, 2 raised, 1 lowered and no date it reads: "3 preços novos, 1 mantido.
  // 2 sobem só depois da troca da etiqueta; 1 baixou e já vale."
  return [
    `${changed} ${plural(changed, 'preço novo', 'preços novos')}, ${kept} ${plural(kept, 'mantido', 'mantidos')}.`,
    `${raised} ${plural(raised, 'sobe', 'sobem')} só ${quando};`,
    `${lowered} ${plural(lowered, 'baixou e já vale', 'baixaram e já valem')}.`,
  ].join(' ');
};

/** Lists only the prices of this save: those of an earlier review may have changed since. */
export const telaResultado = ({ resultado, decisoes, compartilhando }: EstadoDoPrecificar): Marcacao => {
  if (!resultado) return VAZIO;
  const { note, labelsQueued } = resultado;
  // An item is listed when it was decided in this round and its review holds a new price. The
  // decisions must still be in the state after the save, or the list comes out empty. Both amounts
  // are taken from the review that the store recorded, not from what was typed.
  const alterados = note.items.flatMap(item =>
    decisoes.has(item.itemNumber) && item.review && !item.review.kept
      ? mudanca(item, item.review.priceBefore, item.review.price)
      : [],
  );
  return html`
  ${cabecalhoNota(note)}
  <div class="salvo">${svg('aprovar')}<p role="status"><b>${esc(fraseResultado(resultado))}</b></p></div>
  <ul class="cartao variacoes">${alterados.length ? alterados : html`<li>Nenhum preço alterado.</li>`}</ul>
  <p class="nota com-icone">${svg('etiqueta')}<span>${esc(labelsQueued)} ${esc(plural(labelsQueued, 'etiqueta', 'etiquetas'))} em "Etiquetas a trocar" (gôndola 100×30; a impressão é na Dervona). A nota ficou "Preços revisados no App — aguardando entrada": a entrada não pergunta preço.</span></p>
  <div class="botoes">
    <button type="button" class="b claro" data-acao="pn-pdf"${compartilhando && html` disabled`}>${svg('compartilhar')}PDF</button>
    <button type="button" class="b claro" data-acao="pn-a4">Imprimir A4</button>
  </div>
  <button type="button" class="b largo" data-acao="pn-nova">Outra nota</button>`;
};
