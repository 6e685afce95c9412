/*
 * Draws the two places where a person meets the notices: a bar that appears while they are not
 * active, and the sheet that explains them and offers to switch them on. Both are plain functions
 * from the situation to markup and keep no state; their buttons only name actions in `data-acao`.
 * The sheet puts together a text for the person's work and device, a sample notice, and steps for
 * the cases in which the app can't simply ask.
 */
import type { MeioDosAvisos, SituacaoDosAvisos } from '../../aparelho/contrato';
import { emFolha } from '../../kit/folha';
import { esc, html, type Marcacao, VAZIO } from '../../kit/marcacao';
import { svg } from '../../kit/visoes';

// ---- the bar on top of the Aprovar tab ----

type SemAvisos = Exclude<SituacaoDosAvisos, 'ATIVO'>;

/**
 * Keyed by every situation but `ATIVO`, so a situation added to the type doesn't compile until it
 * has a text for both devices.
 */
const FAIXA: Readonly<Record<SemAvisos, { computador: Marcacao; celular: Marcacao }>> = {
  NEGADO: {
    computador: html`Avisos bloqueados neste navegador: os pedidos só aparecem com o ARUVÉ aberto.`,
    celular: html`Avisos bloqueados neste celular: os pedidos só aparecem com o App aberto.`,
  },
  INDISPONIVEL: {
    computador: html`Este navegador ainda não recebe os avisos do ARUVÉ.`,
    celular: html`Este celular ainda não recebe avisos com o App fechado.`,
  },
  PEDIR: {
    computador: html`Ative os avisos para o pedido aparecer na tela do computador.`,
    celular: html`Ative os avisos para o pedido tocar no celular com o App fechado.`,
  },
};

/**
 * Draws nothing for `null` as well as for `ATIVO`. Only `PEDIR` is labelled "Ativar"; the other
 * two say "Ver", as the bar can't promise more than an explanation there.
 */
export const faixaAvisos = (situacao: SituacaoDosAvisos | null, computador = false): Marcacao =>
  situacao === null || situacao === 'ATIVO'
    ? VAZIO
    : html`
  <button type="button" class="faixa-avisos" data-acao="avisos-abrir">${svg('sino')}<span>${FAIXA[situacao][computador ? 'computador' : 'celular']}</span><b>${situacao === 'PEDIR' ? html`Ativar` : html`Ver`}</b></button>`;

// ---- the sheet that asks ----

export interface OpcoesDaFolhaAvisos {
  /** For a person who delivers and approves nothing: the texts speak of the route, not of approval requests. */
  entregas: boolean;
  /**
   * Chooses the wording and, when notices are blocked, the way to unblock them. For deliveries the
   * title and text stay the same on both devices.
   */
  computador: boolean;
  /**
   * `IPHONE_SEM_INSTALAR` outweighs the situation: the sheet then shows how to install, whatever
   * `situacao` says.
   */
  meio: MeioDosAvisos;
  /**
   * Only `NEGADO` changes the sheet. With `null` or another value it offers the button that
   * activates, unless the app must be installed first.
   */
  situacao: SituacaoDosAvisos | null;
  /**
   * Locks the activating button against a second press; "Agora não" stays usable.
   */
  enviando: boolean;
  /**
   * Escaped when drawn, since it is text and not markup.
   */
  erro: string | null;
}

const TEXTOS = {
  entregas: {
    titulo: html`Receber mudanças na rota`,
    sobre: html`Receba avisos de rota nova, alterada ou retirada, mesmo com o App fechado. Toque para consultar suas entregas.`,
  },
  computador: {
    titulo: html`Receber os pedidos de aprovação`,
    sobre: html`Quando um caixa pedir aprovação, este computador <b>mostra o aviso na tela</b> — mesmo com o ARUVÉ minimizado ou em outra aba. Clicar no aviso abre o pedido.`,
  },
  celular: {
    titulo: html`Receber os pedidos de aprovação`,
    sobre: html`Quando um caixa pedir aprovação, este celular <b>toca e vibra</b> — mesmo com o App fechado ou a tela bloqueada. Tocar no aviso abre o pedido.`,
  },
} as const;

/**
 * Deliveries are looked at before the device: a delivery person at a computer gets the route
 * texts, while the sheet's label still says "computador". If activating is not possible, both
 * buttons lead to `avisos-depois`, the same action that is given for closing the sheet.
 */
export const folhaAvisos = (o: OpcoesDaFolhaAvisos): Marcacao => {
  const aparelho = o.computador ? 'computador' : 'celular';
  const { titulo, sobre } = TEXTOS[o.entregas ? 'entregas' : aparelho];
  // Notices can't be switched on from this sheet: the app has to be installed first, or the browser blocks them.
  const soEntender = o.meio === 'IPHONE_SEM_INSTALAR' || o.situacao === 'NEGADO';
  return emFolha(
    { rotulo: html`Avisos no ${esc(aparelho)}`, fechar: html`avisos-depois`, classe: html`folha-avisos` },
    html`
    <span class="desenho">${svg('sino')}</span>
    <h2>${titulo}</h2>
    <p>${sobre}</p>
    ${amostra(o.entregas)}
    ${passos(o)}
    <p class="nota">${o.entregas ? html`A rota atualizada é consultada dentro do App.` : html`O aviso mostra só a ação, o caixa e quem pediu. O resto você vê dentro do App.`}</p>
    ${o.erro && html`<p class="erro" role="alert">${esc(o.erro)}</p>`}
    <div class="botoes">
      <button type="button" class="b claro" data-acao="avisos-depois">Agora não</button>
      ${
        soEntender
          ? html`<button type="button" class="b" data-acao="avisos-depois">Entendi</button>`
          : html`<button type="button" class="b" data-acao="avisos-ativar"${o.enviando && html` disabled aria-busy="true"`}>${o.enviando ? html`Ativando…` : html`Ativar avisos`}</button>`
      }
    </div>`,
  );
};

/**
 * A picture of a notice with made-up content. It is hidden from screen readers, which would
 * otherwise read it out as a real request.
 */
const amostra = (entregas: boolean) => html`
  <div class="amostra" aria-hidden="true">
    <img src="./icones/aruve-256.png" width="40" height="40" alt="">
    <p><b>${entregas ? html`Sua rota mudou` : html`Pedido de aprovação`}</b>
      <small>${entregas ? html`Abra o ARUVÉ para consultar suas paradas` : html`Desconto 12% · Caixa 001 · Bruna`}</small></p>
    <em>agora</em>
  </div>`;

/**
 * The installation is checked first, because an iPhone without the installed app needs those steps
 * even when the situation is `NEGADO`.
 */
const passos = ({ meio, situacao, computador }: OpcoesDaFolhaAvisos) => {
  if (meio === 'IPHONE_SEM_INSTALAR') {
    return html`
    <ol class="passos">
      <li>No Safari, toque em <b>Compartilhar</b>.</li>
      <li>Escolha <b>Adicionar à Tela de Início</b>.</li>
      <li>Abra o ARUVÉ pelo ícone, pareie com um <b>convite novo</b> da Dervona e ative os avisos.</li>
    </ol>`;
  }
  // `INDISPONIVEL`, `PEDIR` and `null` all end here without any steps.
  if (situacao !== 'NEGADO') return VAZIO;
  if (computador) {
    return html`<p class="atencao" role="status">Os avisos estão bloqueados neste navegador. Para ligar: clique no <b>cadeado ao lado do endereço › Notificações › Permitir</b>.</p>`;
  }
  // Any means other than `ANDROID` gets the path through "Ajustes", so a new kind of phone would
  // need its own case here.
  const caminho =
    meio === 'ANDROID' ? html`Configurações › Apps › ARUVÉ › Notificações` : html`Ajustes › Notificações › ARUVÉ`;
  return html`<p class="atencao" role="status">Os avisos estão bloqueados neste celular. Para ligar: <b>${caminho}</b>.</p>`;
};
