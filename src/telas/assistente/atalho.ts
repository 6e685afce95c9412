import { html, type Marcacao } from '../../kit/marcacao';
import { svg } from '../../kit/visoes';

/** The button that opens the assistant. It stands in the top bar, beside the bell. */
export const botaoAssistente = (): Marcacao => html`
  <button type="button" class="sino" data-acao="ia-abrir" aria-label="Abrir o assistente" title="Assistente">${svg('assistente')}</button>`;

/** An empty place while the button is hidden for a moment, so that its neighbours do not move. */
export const lugarDoAssistente = (): Marcacao => html`<span class="sino"></span>`;
