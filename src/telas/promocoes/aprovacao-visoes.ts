/*
 * Draws the sheet shown during a wait for the manager's approval, and turns the same sheet into
 * the refusal, with its reason if there is one, once `estado` is RECUSADO.
 */
import { emFolha } from '../../kit/folha';
import { linhaDoErro } from '../../kit/lista';
import { html, type Marcacao } from '../../kit/marcacao';
import type { FolhaDeAprovacao } from './estado';

interface FrasesDaAprovacao {
  pedindo: Marcacao;
  recusado: Marcacao;
  /**
   * The name of the action that the button triggers, not its label.
   */
  fechar: Marcacao;
}

/** The manager decides elsewhere: a tap beside the sheet must not give up the wait. */
export const folhaAprovacao = ({ estado, erro }: FolhaDeAprovacao, frases: FrasesDaAprovacao): Marcacao => {
  const recusado = estado === 'RECUSADO';
  return emFolha(
    { rotulo: html`Aprovação` },
    html`
    <h2>${recusado ? html`O gerente não aprovou` : html`Aguardando a aprovação`}</h2>
    <p role="status">${recusado ? frases.recusado : frases.pedindo}</p>
    ${linhaDoErro(erro)}
    <button type="button" class="b claro largo" data-acao="${frases.fechar}">${recusado ? html`Fechar` : html`Cancelar`}</button>`,
  );
};
