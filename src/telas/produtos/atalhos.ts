/*
 * Decides which buttons for registering and changing products a person gets, and builds their
 * markup. The rights and the feature switches are read again at each call, so a redraw follows a
 * change in them. For an open module the answers combine with its state into three pieces, each
 * falsy when there is nothing to show.
 */
import type { ContextoDoControle } from '../../casca/contrato';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import type { Permissao } from '../../porta/produto';
import type { Tela } from './estado';

type Modulo = Tela<'modulo'>['m'];

type Contexto = Pick<ContextoDoControle, 'casca' | 'ligada'>;

/**
 * Only an explicit false for manage refuses; with no person or no scanner entry the feature switch
 * alone decides.
 */
export const podeCadastrar = ({ casca, ligada }: Contexto) =>
  casca.pessoa?.scanner?.manage !== false && ligada('produto.cadastrar');

/** The ways to this feature, which the count and the store's modules show. */
export const criarAtalhosDosProdutos = (ctx: Contexto) => {
  const { casca, ligada } = ctx;
  // The comparison with true makes a missing person a plain false, so this is stricter than
  // podeCadastrar.
  const podeNaLista = () => podeCadastrar(ctx) && casca.pessoa?.modulos.includes('PRODUTOS') === true;

  return {
    podeCadastrar: () => podeCadastrar(ctx),
    podeNaLista,
    noModulo: (m: Modulo) => {
      const cadastra = m.module === 'products' && podeNaLista();
      // Holds the code that was not found, so the two buttons exclude each other: with '789' here,
      // naLista is false and naoAchado carries the button.
      const codigo = cadastra && m.naoAchado;
      return {
        naLista:
          cadastra &&
          !codigo &&
          html`<button type="button" class="b claro largo" data-acao="prod-cadastrar">+ Cadastrar produto</button>`,
        naoAchado:
          codigo &&
          html`<button type="button" class="b" data-acao="cadastrar:${esc(codigo)}">Cadastrar este produto</button>`,
        naFicha: oferecidas(m, ligada('produto.alterar')),
      };
    },
  };
};

/** What the store offers this person to change of the open product. */
const oferecidas = ({ view }: Modulo, ligada: boolean) => {
  const ajuste = view?.stockAdjust;
  const edicao = ligada && view?.productEdit;
  // Without the right or without an area the adjust button is left out, while the edit button
  // stays, disabled, with a note.
  const ajusta = ajuste && ajuste.permissao !== 'SEM_PERMISSAO' && ajuste.areas.length > 0;
  return (
    (ajusta || edicao) &&
    html`
    <div class="botoes">
      ${ajusta && botao(html`estoque-ajustar`, html`Ajustar estoque`, ajuste.permissao)}
      ${edicao && botao(html`prod-editar`, html`Editar produto`, edicao.permissao)}
    </div>
    ${edicao && edicao.permissao === 'SEM_PERMISSAO' && html`<p class="nota">Seu perfil não altera produtos.</p>`}`
  );
};

const botao = (acao: Marcacao, rotulo: Marcacao, permissao: Permissao) => html`
  <button type="button" class="b claro" data-acao="${acao}"${permissao === 'SEM_PERMISSAO' && html` disabled`}><span>${rotulo}${permissao === 'APROVACAO' && html` <span class="inteiro">· com aprovação</span>`}</span></button>`;
