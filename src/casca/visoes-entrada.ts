/*
 * Draws the two ways into a store as markup: telaEntrada with the sensor button, telaSenha with
 * the user and password form. Both keep no state of their own, so a change shows when they are
 * called again with new options. What a tap or a submit means is told by data-acao and data-form;
 * nothing is handled here. Texts from the options pass through esc, while lojas is Marcacao
 * already and goes in as it is.
 */
import type { Biometria } from '../aparelho/contrato';
import { esc, html, type Marcacao } from '../kit/marcacao';
import { AJUDA_USUARIO, ajuda, BIOMETRIA, LOGO_ARUVE, svg, TITULO_ENTRAR, TITULO_SENHA } from '../kit/visoes';

export interface OpcoesDaEntrada {
  loja: string;
  unidade: string;
  nome: string | null;
  erro: string | null;
  /** The device is asking for the fingerprint, the face or the PIN. */
  lendo: boolean;
  /** The store is being asked who the person is. Another tap on the sensor begins anew. */
  entrando: boolean;
  biometria?: Biometria | undefined;
  /** The way to the other paired stores. */
  lojas?: Marcacao;
}

export interface OpcoesDaSenha {
  loja: string;
  usuario: string;
  /**
   * Null hides the alert paragraph but leaves it, empty, in the form; telaEntrada draws none at
   * all.
   */
  erro: string | null;
  /**
   * `senha`: the store checks the password, and the form is locked. `pessoa`: the store says who this is, and only the
   * button shows it.
   */
  entrando: 'senha' | 'pessoa' | null;
  /** A stored login that the device's own confirmation may open. */
  temSessao: boolean;
  biometria?: Biometria | undefined;
  dicaSenha?: string | undefined;
  dicaDoBloqueio?: boolean;
  lojas?: Marcacao;
}

const ENTRANDO = html`Entrando…`;
const TRACO_FINO = html`stroke-width="1.5"`;

export const telaEntrada = ({ biometria = 'DIGITAL', ...o }: OpcoesDaEntrada): Marcacao => {
  // This lendo is the hint text for the sensor, o.lendo the flag. The flag wins over o.entrando:
  // with both true the hint is the sensor's text, with o.entrando alone it is ENTRANDO, with
  // neither it is dica. Either flag gives the button the class lendo but does not disable it, so
  // another tap gets through.
  const { icone, entrar, dica, lendo } = BIOMETRIA[biometria];
  return html`
  <main class="entrada" tabindex="-1" aria-label="${TITULO_ENTRAR}">
    ${LOGO_ARUVE}
    <h1 class="nome">ARUVÉ</h1>
    <p class="loja">${esc(o.loja)}${o.unidade && html` · ${esc(o.unidade)}`}</p>
    ${o.nome && html`<p class="ola">Olá, ${esc(o.nome)}</p>`}
    <section class="porta">
      <p class="marquinha"><img src="./icones/aruve-marca.svg" width="34" height="30" alt=""><b>ARUVÉ</b></p>
      <h2>${TITULO_ENTRAR}</h2>
      <p class="dica">${o.lendo ? lendo : o.entrando ? ENTRANDO : dica}</p>
      ${o.erro && html`<p class="erro" role="alert">${esc(o.erro)}</p>`}
      <div class="pe">
        <button type="button" class="b texto" data-acao="entrar-senha">Usuário e senha</button>
        <button type="button" class="biometria${(o.lendo || o.entrando) && html` lendo`}" data-acao="entrar" aria-label="${entrar}">${svg(icone, TRACO_FINO)}</button>
      </div>
      ${o.lojas}
    </section>
  </main>`;
};

export const telaSenha = ({ biometria = 'DIGITAL', ...o }: OpcoesDaSenha): Marcacao => {
  const { icone, entrar } = BIOMETRIA[biometria];
  const enviando = o.entrando === 'senha';
  // Readonly keeps both fields in the submitted form data; disabled ones would be dropped from it.
  // For 'pessoa' this is false, so the fields stay editable and the submit button enabled, though
  // it shows ENTRANDO and is aria-busy.
  const parado = enviando && html` readonly`;
  return html`
  <main class="entrada" tabindex="-1" aria-label="${TITULO_SENHA}">
    ${LOGO_ARUVE}
    <h1 class="nome">ARUVÉ</h1>
    <p class="loja">${esc(o.loja)}</p>
    <section class="porta">
      <h2>${TITULO_SENHA}</h2>
      <form data-form="entrar-senha" autocomplete="on">
        <div class="campo">
          <label for="usuario">Usuário</label>${ajuda(AJUDA_USUARIO)}
          <input id="usuario" name="usuario" value="${esc(o.usuario)}" maxlength="256" autocomplete="username" autocapitalize="none" autocorrect="off" spellcheck="false"${parado}>
        </div>
        <div class="campo">
          <label for="senha">Senha</label>${o.dicaSenha && ajuda(esc(o.dicaSenha))}
          <input id="senha" name="senha" type="password" value="" maxlength="1024" autocomplete="current-password"${parado}>
        </div>
        <p class="erro" role="alert"${!o.erro && html` hidden`}>${o.erro && esc(o.erro)}</p>
        <button type="submit" class="b largo"${enviando && html` disabled`}${o.entrando && html` aria-busy="true"`}>${o.entrando ? ENTRANDO : html`Entrar`}</button>
        <button type="button" class="b claro largo" data-acao="entrar-biometria"${!o.temSessao && html` hidden`}>${svg(icone, TRACO_FINO)}${entrar}</button>
      </form>
      ${o.dicaDoBloqueio && html`<p class="lembrete">Com um bloqueio de tela neste celular, o ARUVÉ também abre sem internet.</p>`}
      ${o.lojas}
    </section>
  </main>`;
};
