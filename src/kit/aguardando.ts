import { html } from './marcacao';

export const AGUARDANDO = html`Aguardando a aprovação do gerente pelo Aprovar…`;
/** In a form that is saved once a manager has approved it. */
export const AVISO_AGUARDANDO = html`<p class="atencao" role="status">${AGUARDANDO}</p>`;
