/*
 * Builds the markup of two sheets used at a customer's door: one registers a visit without
 * payment, the other marks the house on the map. Both are drawn from the state passed in and keep
 * nothing themselves. What the user does leaves through the data-form and data-acao names and the
 * chip codes, with the customer's id in data-de, so a renamed code must change in its handler too.
 */
import { ficha } from '../../kit/ficha';
import { emFolha } from '../../kit/folha';
import { linhaDoErro } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { ddmmDoDia, hhmm, svg } from '../../kit/visoes';
import type { ResultadoDaVisita } from './contrato';
import type { FolhaMarcar, FolhaVisita } from './estado';
import { botoes } from './ficha-visoes';

/** Why a visit brought no payment. */
const RESULTADO: Readonly<Record<ResultadoDaVisita, string>> = {
  NAO_ESTAVA: 'Não estava',
  PEDIU_VOLTAR: 'Pediu para voltar',
  ENDERECO_NAO_ACHADO: 'Endereço não achado',
  NAO_QUIS_PAGAR: 'Não quis pagar',
  OUTRO: 'Outro',
};

/**
 * Narrows a code read back from a chip to a known outcome. Object.hasOwn looks at own keys alone,
 * so "toString" is refused, which the in operator would accept. A label added to RESULTADO is
 * accepted here and gets its chip at once.
 */
export const ehResultado = (codigo: string): codigo is ResultadoDaVisita => Object.hasOwn(RESULTADO, codigo);

/**
 * The outcome chips follow the key order of RESULTADO. The chip without a day carries nothing
 * after "cb-volta:" and is lit when returnOn is null. While sending, the note is readonly rather
 * than disabled, because a disabled input would be missing from the form's data.
 */
export const folhaVisita = ({ item, outcome, returnOn, datas, erro, enviando }: FolhaVisita): Marcacao =>
  emFolha(
    { rotulo: html`Não deu para receber`, fechar: html`fechar-folha` },
    html`
    <form class="form-da-cobranca" data-form="cb-visita" data-de="${esc(item.customerId)}">
      <h2>Não deu para receber</h2>
      <p class="nota">${esc(item.name)}&nbsp;· fica no histórico da cobrança</p>
      <div class="fichas" role="group" aria-label="O que houve">${Object.entries(RESULTADO).map(([codigo, nome]) => ficha(`cb-res:${codigo}`, esc(nome), codigo === outcome))}</div>
      <p id="cb-volta">Voltar em</p>
      <div class="fichas" role="group" aria-labelledby="cb-volta">
        ${datas.map(d => ficha(`cb-volta:${d}`, ddmmDoDia(d), d === returnOn))}
        ${ficha('cb-volta:', html`Sem data`, returnOn === null)}
      </div>
      <p class="campo"><label for="cb-obs">Observação (opcional)</label>
        <input id="cb-obs" name="obs" maxlength="300" autocomplete="off" placeholder="Ex.: falar com a filha, à tarde"${enviando && html` readonly`}></p>
      ${linhaDoErro(erro)}
      ${botoes(enviando, html`Registrar visita`, html`Registrando…`)}
    </form>`,
  );

interface OpcoesDaMarca {
  /** The sheet asks for the customer's consent. */
  consentimento: boolean;
  /**
   * Shown beside the position as the one who sends it.
   */
  cobrador: string;
  /**
   * Gives the printed time, so it is the moment passed in for this drawing, not one stored with
   * the position.
   */
  agora: Date;
  /**
   * Only adds a note to the sheet; the position shown is still the one in the state.
   */
  demonstracao: boolean;
}

/**
 * Goes through three states: reading the GPS, a position found, and neither, which offers a button
 * to read again. Saving is held back until there is a position and no reading is under way. Once a
 * position exists, the button beside saving changes from "Agora não" to "Ler de novo" and starts a
 * new reading.
 */
export const folhaMarcar = (folha: FolhaMarcar, o: OpcoesDaMarca): Marcacao => {
  const { de, lendo, posicao, erro, enviando } = folha;
  // Spreading a missing position adds no key, so soVeuFecha is absent until there is one.
  return emFolha(
    { rotulo: html`Marcar a casa no mapa`, fechar: html`fechar-folha`, ...(posicao && { soVeuFecha: true }) },
    html`
    <form class="form-da-cobranca" data-form="cb-marcar" data-de="${esc(de.item.customerId)}">
      <h2>Marcar a casa no mapa</h2>
      <p class="nota">${esc(de.item.name)}&nbsp;· fique na porta da casa</p>
      ${lendo && html`<p class="cartao posicao" role="status">Lendo o GPS do celular…</p>`}
      ${
        posicao &&
        html`<div class="cartao posicao">${svg('local')}<p><b>${esc(posicao.latitude.toFixed(5))}, ${esc(posicao.longitude.toFixed(5))}</b>
          <small>${posicao.accuracyMeters === null ? html`precisão não informada` : html`precisão ±${esc(Math.round(posicao.accuracyMeters))} m`} · agora, pelo GPS</small>
          <small>Vai com: ${esc(o.cobrador)} · ${hhmm(o.agora.toISOString())}&nbsp;· origem aparelho</small></p></div>`
      }
      ${o.demonstracao && html`<p class="nota">Demonstração: posição fictícia. Não usa a localização do seu aparelho.</p>`}
      ${o.consentimento && ficha('cb-consent', html`${folha.consentimento && html`✓ `}O cliente autorizou guardar a localização da casa`, folha.consentimento)}
      ${linhaDoErro(erro)}
      ${!posicao && !lendo && html`<button type="button" class="b texto" data-acao="cb-gps">Ler de novo</button>`}
      ${botoes(enviando, html`Gravar marcação`, html`Gravando…`, {
        parado: !posicao || lendo,
        ...(posicao ? { voltar: html`Ler de novo`, acao: html`cb-gps` } : { voltar: html`Agora não` }),
      })}
    </form>`,
  );
};
