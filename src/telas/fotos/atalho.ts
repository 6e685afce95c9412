import type { ContextoDoControle, TelaDeDentro } from '../../casca/contrato';
import { html, type Marcacao } from '../../kit/marcacao';

type Modulo = Extract<TelaDeDentro, { t: 'modulo' }>['m'];

type Ligada = ContextoDoControle['ligada'];

const naLista = ({ module, query }: Modulo, ligada: Ligada) =>
  module === 'products' && query.id === undefined && ligada('produto.alterar');

/** The drive is offered on the list of products, to people who may change products without a manager. */
export const podeMutirao = (m: Modulo, ligada: Ligada): boolean =>
  naLista(m, ligada) && m.view?.productEdit?.permissao === 'DIRETO';

/** Until the store has said whether this person may open the drive, a disabled button keeps its place. */
export const botaoDoMutirao = (m: Modulo, ligada: Ligada): Marcacao | null =>
  podeMutirao(m, ligada) || (!m.view && naLista(m, ligada))
    ? html`<button type="button" class="b claro largo" data-acao="fp-mutirao"${!m.view && html` disabled`}>Produtos sem foto</button>`
    : null;
