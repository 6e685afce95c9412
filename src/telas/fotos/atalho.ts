import type { ContextoDoControle, TelaDeDentro } from '../../casca/contrato';
import { html, type Marcacao } from '../../kit/marcacao';

type Modulo = Extract<TelaDeDentro, { t: 'modulo' }>['m'];

/** On the list of products, for whoever may change them without a manager. */
export const podeMutirao = ({ module, query, view }: Modulo, ligada: ContextoDoControle['ligada']): boolean =>
  module === 'products' &&
  query.id === undefined &&
  view?.productEdit?.permissao === 'DIRETO' &&
  ligada('produto.alterar');

export const botaoDoMutirao = (m: Modulo, ligada: ContextoDoControle['ligada']): Marcacao | null =>
  podeMutirao(m, ligada)
    ? html`<button type="button" class="b claro largo" data-acao="fp-mutirao">Produtos sem foto</button>`
    : null;
