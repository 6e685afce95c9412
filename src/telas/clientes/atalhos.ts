import type { ContextoDoControle } from '../../casca/contrato';
import { html } from '../../kit/marcacao';
import type { TelaDoCliente } from './estado';

type Modulo = TelaDoCliente['volta']['m'];

/** The buttons that open a customer's form. They stand on the list and the record of the customers' module. */
export const criarAtalhosDosClientes =
  ({ ligada }: Pick<ContextoDoControle, 'ligada'>) =>
  ({ module, view }: Modulo) => {
    if (module !== 'customers') return {};
    const edita = ligada('cliente.alterar') && view?.customerEdit;
    return {
      // Shown but disabled until the store has said whether this person may: nothing below moves when the answer comes.
      naLista:
        (!view || view.customerCreate) &&
        ligada('cliente.cadastrar') &&
        html`<button type="button" class="b claro largo" data-acao="cli-cadastrar"${!view && html` disabled`}>+ Cadastrar cliente</button>`,
      naFicha:
        edita &&
        html`<button type="button" class="b claro largo" data-acao="cli-editar"><span>Editar cliente${
          edita.permissao === 'APROVACAO' && html` <span class="inteiro">· com aprovação</span>`
        }</span></button>`,
    };
  };
