/*
 * Draws the screen that links a principal store to the stores it supplies: a card with the choice,
 * and the history of changes. The functions only build markup from `tela` and keep nothing
 * themselves; the `data-acao` and `data-campo` attributes name what a click or a change asks for.
 * `vinculoGravado` and `escolhaDe` supply what is recorded and what is chosen, and a recorded link
 * locks the choice until it is undone.
 */
import { dataHora } from '../../kit/dia';
import { inicioDuasColunas, pontoDaLoja } from '../../kit/dia-da-loja';
import { opcao } from '../../kit/ficha';
import { linhaDoErro, listaBuscando } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { ajuda } from '../../kit/visoes';
import type { MudancaDoVinculo } from './contrato';
import type { LojaDoAbastecimento, TelaDoAbastecimento } from './estado';
import { escolhaDe, lojaDaRef, semPalavra, semRecurso, type VinculoGravado, vinculoGravado } from './regras';

const AJUDA_PRINCIPAL = html`A loja que abastece as outras. Ex.: a Loja Central manda mercadoria para a Loja do Bairro.`;
const AJUDA_ABASTECIDAS = html`As lojas que recebem da principal. Só lojas pareadas neste App. Ex.: Loja do Bairro.`;

export const telaAbastecimento = (tela: TelaDoAbastecimento): Marcacao => {
  // While `lojas` is null there is nothing to choose from. Past this check it is handed on as an
  // argument, so the functions below need no null check.
  const { lojas } = tela;
  if (!lojas) return listaBuscando(html`Conferindo as lojas…`);
  return inicioDuasColunas(html`<p class="nota">Mais › Minhas lojas › Abastecimento</p>`, {
    resumo: cartao(tela, lojas),
    caixas: historico(tela, lojas),
  });
};

// ---- the link ----

/** Why a store cannot be chosen. */
const motivoDaLinha = (loja: LojaDoAbastecimento): Marcacao | null => {
  // The order matters when several reasons hold, for the first one found is shown. Null means that
  // the store can be chosen.
  const { leitura } = loja;
  if (semPalavra(loja)) return html`sem resposta`;
  if (!leitura.ok && leitura.codigo === 'OWNER_ONLY') return html`só o proprietário`;
  return semRecurso(loja) ? html`recurso não habilitado (suporte)` : null;
};

const cartao = (tela: TelaDoAbastecimento, lojas: readonly LojaDoAbastecimento[]) => {
  const { enviando, erro } = tela;
  const gravado = vinculoGravado(lojas);
  const { principal, abastecidas } = escolhaDe(tela);
  const travada = (enviando || gravado !== null) && html` disabled`;
  // The position in the full list, not in the filtered one below, so a store keeps its point when
  // another principal is chosen. This, `l !== principal` and `abastecidas.includes(l)` compare by
  // identity: `escolhaDe` has to return the very objects of `lojas`, not copies.
  const ponto = (l: LojaDoAbastecimento) => pontoDaLoja(lojas.indexOf(l));
  // A store with a reason against it has its checkbox disabled even when nothing is locked. In the
  // select it can still be picked: the reason then appears above it. Stores of the link that are
  // not paired get a row without a checkbox.
  return html`
  <section class="cartao abastecimento">
    <h2 class="linha"><span class="meio">Abastecimento</span><span class="selo">só o proprietário</span></h2>
    <div class="campo"><label for="ab-principal">Loja principal</label>${ajuda(AJUDA_PRINCIPAL)}${principal && html`<small class="linha">${ponto(principal)}${motivoDaLinha(principal) ?? html`pareada`}</small>`}
      <select id="ab-principal" data-campo="ab-principal"${travada}>${lojas.map(l => opcao(l.id, esc(l.nome), principal?.id))}</select></div>
    <div class="com-ajuda"><h3>Lojas abastecidas</h3>${ajuda(AJUDA_ABASTECIDAS)}</div>
    ${lojas
      .filter(l => l !== principal)
      .map(l => {
        const motivo = motivoDaLinha(l);
        return html`
    <label class="interruptor"><span class="linha">${ponto(l)}<span class="meio"><b>${esc(l.nome)}</b><small>${motivo ?? html`pareada`}</small></span></span>
      <input type="checkbox" data-acao="ab-marcar:${esc(l.id)}"${abastecidas.includes(l) && html` checked`}${motivo ? html` disabled` : travada}></label>`;
      })}
    ${gravado?.naoPareadas.map(
      ref => html`
    <p class="linha"><i class="cor"></i><span class="meio"><b>${esc(ref.name)}</b><small>não pareada</small></span></p>`,
    )}
    ${linhaDoErro(erro)}
    ${pe(tela, gravado)}
  </section>`;
};

const pe = (tela: TelaDoAbastecimento, gravado: VinculoGravado | null) => {
  // This replaces both buttons while sending, so neither action can be started again from here.
  if (tela.enviando) return html`<button type="button" class="b" disabled aria-busy="true">Gravando…</button>`;
  const { principal, abastecidas } = escolhaDe(tela);
  // A principal without any supplied store is not enough, and one chosen store for which
  // `semRecurso` holds disables the button for the whole choice.
  const pode = principal && abastecidas.length > 0 && ![principal, ...abastecidas].some(semRecurso);
  // With no record only "Vincular" shows, and with a whole link only "Desfazer". A link that is
  // recorded but not whole shows both, so it can be linked again or undone.
  return html`
    ${gravado?.inteiro && html`<p class="nota">vinculadas</p>`}
    <div class="botoes">
      ${gravado && html`<button type="button" class="b claro perigo" data-acao="ab-desfazer">✕ Desfazer vínculo</button>`}
      ${!gravado?.inteiro && html`<button type="button" class="b" data-acao="ab-vincular"${!pode && html` disabled`}>✓ Vincular</button>`}
    </div>`;
};

// ---- what has changed so far ----

const historico = (tela: TelaDoAbastecimento, lojas: readonly LojaDoAbastecimento[]) => {
  const { principal } = escolhaDe(tela);
  // The history comes from one store's reading: the principal's if it succeeded, otherwise that of
  // the store marked `atual`. The fallback may have failed too, so the next line checks again and
  // falls back to an empty list, drawn as a dash.
  const fonte = principal?.leitura.ok ? principal : lojas.find(l => l.atual);
  const mudancas = fonte?.leitura.ok ? fonte.leitura.data.history : [];
  return html`
  <h2 class="titulo">Histórico</h2>
  ${
    fonte && mudancas.length > 0
      ? html`<ul class="cartao registros">${mudancas.map(m => mudanca(m, fonte.nome, lojas))}</ul>`
      : html`<p class="nota">—</p>`
  }`;
};

/**
 * `textoDoHistorico` returns plain text with store and person names in it, so the escaping has to
 * happen here.
 */
const mudanca = (m: MudancaDoVinculo, loja: string, lojas: readonly LojaDoAbastecimento[]) => {
  const { titulo, linha, desfeito } = textoDoHistorico(m, loja, lojas);
  return html`
    <li class="linha"><span aria-hidden="true">${desfeito ? html`✕` : html`⇄`}</span><span class="meio"><b>${esc(titulo)}</b><small>${esc(linha)}</small></span></li>`;
};

/**
 * `loja` is the store whose history is read, and the arrow points from the supplier to the
 * supplied. If it is "Central" with the role PRINCIPAL, the names read "Central → Bairro, Norte";
 * read from "Bairro", the same link is "Central → Bairro". A supplied store found in `lojas`
 * appears under its name there, any other under the recorded one.
 */
export const textoDoHistorico = (
  { at, by, before, after }: MudancaDoVinculo,
  loja: string,
  lojas: readonly LojaDoAbastecimento[],
) => {
  // Without an `after` no link remains, so there are no names to show. Below, a missing `before`
  // tells a new link from a changed one.
  if (!after) return { titulo: 'Vínculo desfeito', linha: `${dataHora(at)} · ${by}`, desfeito: true };
  const nomes =
    after.role === 'PRINCIPAL'
      ? `${loja} → ${after.supplied.map(ref => lojaDaRef(lojas, ref)?.nome ?? ref.name).join(', ')}`
      : `${after.principal.name} → ${loja}`;
  return {
    titulo: before ? 'Vínculo alterado' : 'Vínculo criado',
    linha: `${dataHora(at)} · ${nomes} · ${by}`,
    desfeito: false,
  };
};
