import { html } from './marcacao';

export const AGUARDANDO = html`Aguardando a aprovação do gerente pelo Aprovar…`;
/** For a form that is saved only once a manager has approved it: says that it waits for that. */
export const AVISO_AGUARDANDO = html`<p class="atencao" role="status">${AGUARDANDO}</p>`;
