/*
 * Draws the screen where offers are marked as run out and brought back to the TVs. The first read
 * and a failed one have screens of their own; after that come the offers on the TVs, those taken
 * off, and the messages. Nothing here changes state: the buttons carry an action and a product id,
 * which the controller in esgotou.ts turns into a mark.
 */
import { diaLocal } from '../../kit/dia';
import { emBlocos, linhaDoErro, listaBuscando, telaFalhou } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { ajuda, ddmm, hhmm, reaisOuTraco } from '../../kit/visoes';
import type { TelaDoEsgotou } from './estado';
import { LEMBRETE_ESTOQUE_TV } from './textos';

const DICA = html`Ex.: o queijo da promoção acabou: toque em Esgotou e ele sai de todas as TVs da loja na próxima leitura (até 1 minuto). O preço do caixa não muda. Chegou de novo? Voltar.`;

/** The time when an offer was taken off the TVs, with the day if that was not today. */
export const quando = (instante: string, agora: Date): string => {
  const em = new Date(instante);
  // An empty or unreadable time gives an invalid Date, whose getTime is NaN. The empty text
  // returned here is filtered out by the row below, so no stray separator appears before the
  // person's name.
  if (Number.isNaN(em.getTime())) return '';
  const hora = hhmm(instante);
  return diaLocal(em) === diaLocal(agora) ? hora : `${ddmm(instante)} ${hora}`;
};

/**
 * Here enviando is the id of the product whose mark is on its way, or null; it comes from the
 * controller and not from the screen's record, because a mark can outlive the screen.
 */
export const telaTvLoja = (tela: TelaDoEsgotou, enviando: string | null, agora: Date): Marcacao => {
  const { lista, lendo, aviso, erro } = tela;
  if (lista.fase === 'buscando') return listaBuscando(html`Lendo o que a TV mostra…`);
  if (lista.fase === 'falhou') return telaFalhou(lista.motivo, html`pl-tv-recarregar`, html`pl-fechar`);
  // The two returns above leave only the phase that has data. A failure kept in lista.falha is
  // shown above that data and does not replace it.
  const { ofertas, tiradas, podeEsgotar, estoqueLigado } = lista.dados;
  /** The whole list is marked as busy: to disable thousands of buttons one by one takes a cheap phone seconds. */
  const parada = (lendo || enviando !== null) && html` aria-busy="true"`;
  // Only the tapped button turns busy and shows the ellipsis. The others stay enabled while a mark
  // or a read is under way, which works because marcar ignores taps during that time; disabled is
  // kept for a person without the right to mark.
  const botao = (acao: Marcacao, productId: string, rotulo: Marcacao, classe: Marcacao) => html`
    <button type="button" class="b claro pequeno${classe}" data-acao="${acao}:${esc(productId)}" data-na-hora${!podeEsgotar && html` disabled`}${enviando === productId && html` aria-busy="true"`}>${enviando === productId ? html`…` : rotulo}</button>`;
  return html`
  ${linhaDoErro(lista.falha, html`pl-tv-recarregar`)}
  ${estoqueLigado && html`<p class="atencao" role="status">${LEMBRETE_ESTOQUE_TV}</p>`}
  <div class="com-ajuda titulo-promo"><h2>Na TV agora</h2>${ajuda(DICA)}</div>
  ${
    ofertas.length
      ? html`<div class="cartao registros na-tv" id="na-tv"${parada}>${emBlocos(
          ofertas,
          o => html`
          <li class="linha"><span class="meio"><b>${esc(o.nome)}</b><small>${reaisOuTraco(o.preco)}</small></span>
            <span class="fim">${botao(html`pl-esg`, o.productId, html`Esgotou`, html` perigo`)}</span></li>`,
        )}</div>`
      : html`<p class="nota">Nenhuma oferta na TV agora.</p>`
  }
  ${
    tiradas.length > 0 &&
    html`
    <h2 class="titulo">Tiradas da TV · ${esc(tiradas.length)}</h2>
    <div class="cartao registros tiradas-da-tv" id="tiradas-da-tv"${parada}>${emBlocos(
      tiradas,
      t => html`
      <li class="linha"><span class="meio"><b>${esc(t.descricao)}</b><small>${esc([quando(t.em, agora), t.por].filter(Boolean).join(' · '))}</small></span>
        <span class="fim">${botao(html`pl-volta`, t.productId, html`Voltar`, html``)}</span></li>`,
    )}</div>`
  }
  ${!podeEsgotar && html`<p class="nota">Seu perfil não marca Esgotou.</p>`}
  ${aviso && html`<p class="selo marcada-na-tv" role="status">${esc(aviso)}</p>`}
  ${linhaDoErro(erro)}`;
};
