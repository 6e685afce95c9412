/*
 * Draws the form in which the courier records what happened at the open stop, and the footer with
 * the button that sends it. Form and footer are null when no stop is open. The outcome in the
 * state decides which parts appear: a receiver with a signature, a quantity for each item, or a
 * new date. Nothing here changes the state; what was typed is read back from it, so a redraw shows
 * the same text. The demonstration takes the same path, but its photo buttons only simulate.
 */
import { ficha } from '../../kit/ficha';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { textoDoCampo } from '../../kit/quantidade';
import { svg } from '../../kit/visoes';
import { type Comprovante, contaItens, temRecebedor } from './comprovante';
import type { Desfecho } from './contrato';
import type { EstadoDoEntregador } from './estado';
import type { ParadaProjetada } from './modelo';
import { paradaAberta } from './parada-visoes';
import { enviarQueEspera, pedidoAoGerente } from './passo-visoes';

/**
 * Each name serves twice: as it stands on a choice button, and in lower case after “Confirmar”.
 */
const NOMES: Readonly<Record<Desfecho, Marcacao>> = {
  ENTREGUE: html`Entregue`,
  CLIENTE_AUSENTE: html`Ausente`,
  RECUSADO: html`Recusou`,
  PARCIAL: html`Parcial`,
  AVARIA: html`Avaria`,
  REAGENDADO: html`Reagendar`,
};
/**
 * ENTREGUE is left out so that the occurrence screen does not offer it; lerDesfecho has to accept
 * it separately.
 */
const OCORRENCIAS = ['CLIENTE_AUSENTE', 'RECUSADO', 'PARCIAL', 'AVARIA', 'REAGENDADO'] as const;

/** The outcome that a tapped button names; null for any other text. */
export const lerDesfecho = (texto: string | undefined): Desfecho | null =>
  OCORRENCIAS.find(d => d === texto) ?? (texto === 'ENTREGUE' ? texto : null);

/**
 * The outcome can be chosen only on the `ocorrencia` screen; elsewhere the form follows the one
 * already in the state. Field names such as `observacao` must match those that
 * digitarNoComprovante accepts, or typed text is dropped.
 */
export const telaComprovante = (e: EstadoDoEntregador): Marcacao | null => {
  const p = paradaAberta(e);
  if (!p) return null;
  const c = e.comprovante;
  return html`
  <form id="en-prova" class="comprovante" data-form="en-prova" data-de="${esc(p.id)}" autocomplete="off" novalidate>
    <p><b class="forte">${esc(p.cliente)}</b></p>
    ${e.tela === 'ocorrencia' && html`<div class="fichas">${OCORRENCIAS.map(d => ficha(`en-desfecho:${d}`, NOMES[d], d === c.desfecho))}</div>`}
    ${temRecebedor(c.desfecho) && quemRecebeu(p, c)}
    ${contaItens(c.desfecho) && quantoFoiEntregue(p, c)}
    ${fotos(e, p)}
    ${c.desfecho === 'REAGENDADO' && novaData(c)}
    <div class="campo">
      <label for="en-observacao">Observação</label>
      <textarea id="en-observacao" name="observacao" maxlength="500" rows="2">${esc(c.observacao)}</textarea>
    </div>
    <p class="nota">${
      e.demonstracao
        ? html`Demonstração: hora do aparelho; GPS fictício.`
        : html`Hora e localização registradas pelo aparelho quando disponíveis.`
    }</p>
  </form>`;
};

export const peDoComprovante = (e: EstadoDoEntregador): Marcacao | null => {
  if (!paradaAberta(e)) return null;
  // Outside the demonstration the `guardando` flag is turned into the name of a busy action, the
  // same 'en-prova' that the button gets below.
  const ocupacao = e.demonstracao ? e : { demonstracao: e.demonstracao, ocupado: e.guardando ? 'en-prova' : null };
  return html`<footer class="ao-pe">${enviarQueEspera(ocupacao, 'en-prova', confirmar(e.comprovante.desfecho))}</footer>`;
};

/**
 * AVARIA gives “Confirmar avaria”. A new date has its own wording because the store still has to
 * agree to it.
 */
const confirmar = (d: Desfecho) =>
  d === 'REAGENDADO' ? html`Enviar sugestão à loja` : html`Confirmar ${esc(NOMES[d].toLowerCase())}`;

/**
 * The canvas comes out without the strokes: only the text below it shows whether the state holds a
 * signature.
 */
const quemRecebeu = (p: ParadaProjetada, c: Comprovante) => html`
  <div class="campo">
    <label for="en-recebedor">Quem recebeu</label>
    <input id="en-recebedor" name="recebedor" maxlength="120" required autocapitalize="words" value="${esc(c.recebedor)}">
  </div>
  <div class="assinatura">
    <p class="linha quem-assina"><span class="meio">Assinatura de quem recebeu</span><button type="button" class="b texto" data-acao="en-limpar-assinatura">Limpar</button></p>
    <canvas data-assinatura data-vivo="${esc(p.id)}" width="600" height="180" role="img" aria-label="Área para assinatura"></canvas>
    <small data-dito>${c.assinatura ? html`Assinatura capturada ✓` : html`Assine com o dedo ou o mouse.`}</small>
  </div>`;

/**
 * The name `item-` plus the id is what digitarNoComprovante cuts apart again: `item-i1` is kept
 * under `i1`. An untouched field shows the full quantity, just as quantidadeEntregue counts a
 * missing entry. A field that was emptied holds '' and stays empty, since `??` replaces only a
 * missing value.
 */
const quantoFoiEntregue = ({ itens }: ParadaProjetada, c: Comprovante) => html`
  <fieldset class="entregues">
    <legend>Quantidade entregue</legend>
    ${itens.map(
      i => html`
    <div class="campo"><label for="item-${esc(i.id)}">${esc(i.descricao)}</label>
      <input id="item-${esc(i.id)}" name="item-${esc(i.id)}" inputmode="decimal" data-troca maxlength="14" required value="${esc(c.itens[i.id] ?? textoDoCampo(i.quantidade))}"></div>`,
    )}
  </fieldset>`;

/**
 * A date input hands over year, month and day as 2026-03-08, or '' while incomplete, which
 * validarComprovante turns down.
 */
const novaData = (c: Comprovante) => html`
  <div class="campo">
    <label for="en-reagendar">Sugerir nova data</label>
    <input id="en-reagendar" name="reagendar" type="date" required value="${esc(c.reagendar)}">
  </div>
  <p class="nota">A loja confirma a data. O App não altera estoque.</p>`;

// ---- pictures ----

const fotos = (e: EstadoDoEntregador, p: ParadaProjetada) => {
  const c = e.comprovante;
  // Same condition as in validarComprovante: a stub is asked for only where the stop needs one and
  // somebody received goods.
  const pedeCanhoto = p.canhoto && temRecebedor(c.desfecho);
  // Both functions take the same arguments, so the markup below need not know which one it calls.
  const foto = e.demonstracao ? simulada : daCamera;
  return html`
  <div class="fotos-da-entrega">
    ${pedeCanhoto && foto('STUB', c.canhoto)}
    ${foto('OCCURRENCE', c.foto)}
  </div>
  <p class="nota">${
    e.demonstracao
      ? html`Prévia: fotos simuladas, sem acessar a câmera.`
      : html`As imagens são reduzidas e enviadas à loja.`
  }${p.canhoto && html` Sem canhoto, somente com aprovação do gerente na loja.`}</p>
  ${!e.demonstracao && pedeCanhoto && !c.canhoto && semCanhoto(e)}`;
};

/**
 * The parameter type excludes the demonstration, so the caller has to test `demonstracao` first.
 * Any state other than APPROVED leaves the display to pedidoAoGerente.
 */
const semCanhoto = (e: Extract<EstadoDoEntregador, { demonstracao: false }>) =>
  e.pedido?.state === 'APPROVED'
    ? html`<p class="selo">O gerente aprovou a entrega sem o canhoto.</p>`
    : pedidoAoGerente(e, 'en-pedir-canhoto', html`Pedir aprovação sem canhoto`, html`b claro largo`);

/**
 * `campo`, `falta` and `pronta` serve the real camera input; `acao`, `simular` and `simulada`
 * serve the demonstration button.
 */
interface RotulosDaFoto {
  campo: Marcacao;
  falta: Marcacao;
  pronta: Marcacao;
  simular: Marcacao;
  simulada: Marcacao;
  acao: Marcacao;
}
const FOTOS: Readonly<Record<'STUB' | 'OCCURRENCE', RotulosDaFoto>> = {
  STUB: {
    campo: html`fotoCanhoto`,
    falta: html`Fotografar canhoto`,
    pronta: html`Canhoto pronto ✓`,
    acao: html`en-foto-canhoto`,
    simular: html`Simular foto do canhoto`,
    simulada: html`Canhoto fictício ✓`,
  },
  OCCURRENCE: {
    campo: html`fotoOcorrencia`,
    falta: html`Fotografar ocorrência`,
    pronta: html`Foto pronta ✓`,
    acao: html`en-foto-ocorrencia`,
    simular: html`Simular foto da ocorrência`,
    simulada: html`Foto fictícia ✓`,
  },
};

/** The phone's own camera app opens, and hides the page meanwhile. */
const daCamera = (qual: keyof typeof FOTOS, pronta: boolean) => html`
  <label class="b claro${pronta && html` pronta`}" data-dito>${svg(pronta ? 'aprovar' : 'camera')}${FOTOS[qual][pronta ? 'pronta' : 'falta']}
    <input type="file" class="voz" name="${FOTOS[qual].campo}" data-midia="${qual === 'STUB' ? html`STUB` : html`OCCURRENCE`}" accept="image/jpeg,image/png,image/webp" capture="environment"></label>`;

/**
 * A plain button with an action instead of a file input, so tapping it opens no camera.
 */
const simulada = (qual: keyof typeof FOTOS, pronta: boolean) => html`
  <button type="button" class="b claro${pronta && html` pronta`}" data-acao="${FOTOS[qual].acao}">${svg(pronta ? 'aprovar' : 'camera')}${FOTOS[qual][pronta ? 'simulada' : 'simular']}</button>`;
