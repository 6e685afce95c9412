import { html, type Marcacao } from '../../kit/marcacao';
import { svg } from '../../kit/visoes';

/** In the top bar, beside the bell. */
export const botaoAssistente = (): Marcacao => html`
  <button type="button" class="sino" data-acao="ia-abrir" aria-label="Abrir o assistente" title="Assistente">${svg('assistente')}</button>`;

/** Where the button is away for a moment: its neighbours stay where they are. */
export const lugarDoAssistente = (): Marcacao => html`<span class="sino"></span>`;
