/*
 * Draws the sheet for adjusting stock in two steps: a form, then a confirmation that shows the
 * balance before and after. The phase and the typed values decide which step appears, and they are
 * read again at each drawing, so no result is kept here. Buttons and form only carry the names of
 * their actions; saving and changes of phase happen elsewhere.
 */
import { AVISO_AGUARDANDO } from '../../kit/aguardando';
import { emFolha } from '../../kit/folha';
import { barra } from '../../kit/graficos';
import { linhaDoErro } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { quantidade } from '../../kit/quantidade';
import { ajuda } from '../../kit/visoes';
import { areaDoAjuste, lerAjuste, MODOS, saldoDepois, saldoEscrito } from './ajuste-regras';
import type { AjusteDeEstoque } from './contrato';
import type { FolhaDoAjuste } from './estado';
import { campo, escolha, type Opcao } from './pecas';

const AJUDA_AJUSTE_ESTOQUE = html`O ajuste vale na hora e fica no histórico do estoque com o seu nome e “pelo App”. Ex.: o sistema diz 12 e na prateleira há 20 — Novo saldo 20, motivo “Contei na prateleira”. Somar/Tirar mexe só na diferença (ex.: tirar 2 que quebraram).`;

export const folhaAjusteEstoque = (f: FolhaDoAjuste): Marcacao => {
  const { descricao, unidade, productId } = f.info;
  // While the person types, nothing is read, so a half-written quantity raises no complaint. Later
  // the reading can still be a message instead of an adjustment, and then the form is drawn again.
  const ajuste = f.fase === 'digitar' ? null : lerAjuste(f);
  const [rotulo, corpo] =
    ajuste && typeof ajuste !== 'string'
      ? [html`Conferir ajuste de estoque`, segundoPasso(f, ajuste)]
      : [html`Ajustar estoque`, primeiroPasso(f)];
  // While the manager is deciding, the sheet gets no close action; the way out is the back button
  // of the second step.
  return emFolha(
    { rotulo, ...(f.fase !== 'aguardando' && { fechar: html`fechar-folha` }) },
    html`
    <div class="com-ajuda"><h2>Ajustar estoque</h2>${ajuda(AJUDA_AJUSTE_ESTOQUE)}</div>
    <p class="nota">${esc(descricao)} · ${esc(unidade)}</p>
    <form class="form-do-produto" data-form="estoque" data-de="${esc(productId)}" aria-label="${rotulo}" novalidate>${corpo}</form>`,
  );
};

const primeiroPasso = (f: FolhaDoAjuste) => {
  const { areas, unidade } = f.info;
  const area = areaDoAjuste(f);
  const saldo = html`saldo agora <b class="inteiro">${esc(saldoEscrito(area?.saldo ?? '0'))} ${esc(unidade)}</b>`;
  // The value of an option is the position in the list, as text; the controller turns it back into
  // a number when the choice changes.
  const opcoes = areas.map((a, i): Opcao => [String(i), `${a.nome} · ${saldoEscrito(a.saldo)}`]);
  return html`
  ${
    // The balance also stands below the field: inside the field a long place name leaves no room for it.
    areas.length > 1
      ? html`${escolha('area', html`Área`, opcoes, String(f.area))}<p class="saldo-agora">${saldo}</p>`
      : html`<p>${esc(area?.nome ?? '')} · ${saldo}</p>`
  }
  <div class="lado-a-lado">
    ${escolha('modo', html`O que fazer`, MODOS, f.modo)}
    ${campo('quantidade', html`Quantidade`, f.quantidade, { atributos: html`inputmode="decimal" maxlength="14" placeholder="0"` })}
  </div>
  ${campo('motivo', html`Motivo`, f.motivo, { atributos: html`maxlength="150" placeholder="ex.: Contei na prateleira"` })}
  ${linhaDoErro(f.erro)}
  <div class="botoes">
    <button type="button" class="b claro" data-acao="fechar-folha">Cancelar</button>
    <button type="submit" class="b">Conferir</button>
  </div>`;
};

const segundoPasso = (f: FolhaDoAjuste, { area, mode, quantity, reason }: AjusteDeEstoque) => {
  const agora = Number(area.saldo);
  // The same calculation as in the rules, for display only: 12 with REMOVE and 2 shows 10. Both
  // balances are needed as numbers here, because each card also takes the other one for the scale
  // of its bar.
  const depois = saldoDepois(area.saldo, mode, quantity);
  // Submitting is blocked while waiting and while saving. Going back is blocked only while saving,
  // which matches the controller: it lets the person give up on the manager, but not on a write
  // under way.
  const ocupada = f.fase !== 'conferir';
  const nome = MODOS.find(([m]) => m === mode)?.[1] ?? '';
  return html`
  <div class="saldos">
    ${saldo(html`${esc(area.nome)} · agora`, agora, depois)}
    ${saldo(html`Depois do ajuste`, depois, agora)}
  </div>
  <p>${esc(nome)} <b>${esc(saldoEscrito(quantity))}</b> · ${esc(reason)}</p>
  ${linhaDoErro(f.erro)}
  ${f.fase === 'aguardando' && AVISO_AGUARDANDO}
  <div class="botoes">
    <button type="button" class="b claro" data-acao="estoque-voltar"${f.fase === 'gravando' && html` disabled`}>Voltar</button>
    <button type="submit" class="b"${ocupada && html` disabled aria-busy="true"`}>${rotuloDoEnvio(f)}</button>
  </div>`;
};

/**
 * The phase goes before the permission: once the request is on its way, the button tells its
 * progress instead of what it would start.
 */
const rotuloDoEnvio = ({ fase, info }: FolhaDoAjuste) => {
  if (fase === 'aguardando') return html`Aguardando…`;
  if (fase === 'gravando') return html`Ajustando…`;
  return info.permissao === 'APROVACAO' ? html`Pedir aprovação` : html`Ajustar agora`;
};

/** One of the two balances, with a bar. Both bars have the same scale, so that one sees how much comes or goes. */
const saldo = (rotulo: Marcacao, valor: number, outro: number) => {
  const cor = valor < 0 && html`vermelho`;
  // The scale is the larger of the two sizes without their signs: for 12 and 10 both bars run to
  // 12. A balance of −7.5 is drawn with length 7.5, so only the colour and the written number tell
  // that it is below zero.
  return html`
  <p class="cartao numero"><small>${rotulo}</small><b${valor < 0 && html` class="negativo"`}>${esc(quantidade(valor))}</b>${barra(
    {
      escala: Math.max(Math.abs(valor), Math.abs(outro)),
      partes: [{ valor: Math.abs(valor), ...(cor && { cor }) }],
    },
  )}</p>`;
};
