import { html, type Marcacao } from './marcacao';
import { svg } from './visoes';

interface Opcoes {
  /** What a screen reader calls the sheet. Another name means that the sheet has gone on to its next step. */
  rotulo: Marcacao;
  /** The action of a tap beside the sheet; none when the sheet has to be answered. */
  fechar?: Marcacao;
  /** The sheet has no button of its own to close it. The veil then is a button, also for a person who cannot see it. */
  soVeuFecha?: true;
  classe?: Marcacao;
}

/**
 * A bottom sheet over the screen, which rests under its veil: `inert` keeps everybody out of it. `aria-modal` would
 * also silence, on an iPhone or a Mac, the status region and a veil that is the only "Fechar".
 */
export const emFolha = ({ rotulo, fechar, soVeuFecha, classe }: Opcoes, corpo: Marcacao): Marcacao => {
  const acao = fechar && html` data-acao="${fechar}"`;
  return html`
  ${soVeuFecha ? html`<button type="button" class="veu"${acao} aria-label="Fechar"></button>` : html`<div class="veu"${acao}></div>`}
  <section class="folha${classe && html` ${classe}`}" role="dialog" aria-label="${rotulo}">
    <span class="alca"></span>
    ${corpo}
  </section>`;
};

/**
 * The inside of a sheet as a panel beside the screen of a wide window, which stays in use. Esc closes the panel, so Tab
 * skips its "Fechar" and goes on to what it holds.
 */
export const emPainel: typeof emFolha = ({ rotulo, fechar, classe }, corpo) => html`
  <section class="painel${classe && html` ${classe}`}" aria-label="${rotulo}">
    ${fechar && html`<button type="button" class="fecha" data-acao="${fechar}" data-esc tabindex="-1" aria-label="Fechar">${svg('fechar')}</button>`}
    ${corpo}
  </section>`;
