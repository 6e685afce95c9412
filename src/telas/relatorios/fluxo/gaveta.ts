import { html, type Marcacao } from '../../../kit/marcacao';
import { svg } from '../../../kit/visoes';
import type { CaixaDireto } from './contrato';
import { emCentavos } from './valores';

// Icons, not characters: phones would turn these into coloured pictures.
export const CONFERE = html`<span class="confere" role="img" aria-label="confere">${svg('aprovar')}</span>`;
export const BATEU: Marcacao = html`<span class="confere">${svg('aprovar')}</span> bateu`;

/** Whether the cash that was counted in the drawer is not what it should hold. */
export const difere = ({ drawer }: CaixaDireto): boolean => emCentavos(drawer.difference) !== 0;
