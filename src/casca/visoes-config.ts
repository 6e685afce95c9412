/*
 * Draws the pairing screen as markup from the state it is given, and keeps none of its own. Until
 * `feito` is set it shows the form, either open to a typed code or QR, or fixed to an invite;
 * after that it shows the result, with the iPhone's extra steps when there is a `transferencia`.
 * Buttons only carry a `data-acao` name, and the shell's taps do the work.
 */
import type { Aviso } from '../kit/aviso';
import { esc, html, type Marcacao, VAZIO } from '../kit/marcacao';
import { hhmm, LOGO_ARUVE, svg } from '../kit/visoes';
import type { LojaEPessoa } from '../porta/contrato';
import type { Config } from './contrato';

/**
 * The word itself is printed after "este" and "deste", so a further value must be a masculine noun
 * and needs its own entry in `EXEMPLO_DE_NOME`.
 */
type Aparelho = 'celular' | 'computador';
interface Formulario extends Config {
  /** What came of copying the invite. */
  aviso?: Aviso | null;
  /**
   * Left out counts as false: the demo button is drawn unless this is true.
   */
  semDemonstracao?: boolean | undefined;
  /**
   * Ready markup, placed below the form and below the result alike.
   */
  lojas?: Marcacao;
}

export const telaConfig = (c: Formulario, aparelho: Aparelho = 'celular'): Marcacao => html`
  <main class="entrada config" tabindex="-1" aria-labelledby="titulo">${c.feito ? pareado(c, c.feito, esc(aparelho)) : formulario(c, aparelho)}${c.lojas}</main>`;

/**
 * The frame of both results. Its heading carries the `titulo` id that labels the `main` element,
 * as the headings of `CONVITE` and `comoParear` do for the form.
 */
const feito = (titulo: Marcacao, corpo: Marcacao) => html`
  <div class="feito">${svg('aprovar', html`stroke-width="2.2"`)}</div>
  <h1 id="titulo">${titulo}</h1>
  ${corpo}`;

const pareado = ({ transferencia, aviso, erro }: Formulario, { pessoa, loja }: LojaEPessoa, aparelho: Marcacao) => {
  const deQuem = html`de <b>${esc(pessoa)}</b> na loja <b>${esc(loja)}</b>.`;
  // No transfer means nothing is left to do but continue. `aviso` and `erro` are drawn only in the
  // other branch, beside the button that copies the invite.
  if (!transferencia) {
    return feito(
      html`Pronto!`,
      html`
      <p>Este ${aparelho} é ${deQuem}</p>
      <p class="dica">Na loja, ele fala direto com o servidor; fora, pela nuvem — sozinho. Na Dervona dá para mudar o nome, bloquear ou desligar este ${aparelho}.</p>
      <button type="button" class="b lima largo" data-acao="cfg-continuar">Continuar</button>`,
    );
  }
  // A transfer may come with `link` null: the steps and the time limit stay, while the copy button
  // and its hint drop out together.
  return feito(
    html`Pareado!`,
    html`
    <p>Este iPhone é ${deQuem}</p>
    <p class="destaque" role="status">Agora coloque o ARUVÉ na Tela de Início (até ${hhmm(transferencia.ate)}): o ícone já entra pareado.</p>
    <ol class="passos">
      <li>Toque em <b>Compartilhar</b> (o quadrado com a seta) › <b>Adicionar à Tela de Início</b>.</li>
      <li>Abra o <b>ARUVÉ</b> pelo ícone: ele termina o pareamento sozinho.</li>
    </ol>
    ${
      transferencia.link &&
      html`
      <button type="button" class="b claro largo" data-acao="cfg-copiar-convite">Copiar o convite</button>
      <p class="dica">Se o ícone pedir o pareamento, toque em Copiar aqui e cole o convite no ícone.</p>`
    }
    ${aviso && html`<p class="destaque" role="status">${esc(aviso.texto)}</p>`}
    ${erro && html`<p class="erro" role="alert">${esc(erro)}</p>`}
    <button type="button" class="b lima largo" data-acao="cfg-continuar">Continuar no Safari</button>`,
  );
};

const EXEMPLO_DE_NOME = { celular: html`ex.: Celular do Caio`, computador: html`ex.: Computador do escritório` };

/**
 * An invite fixes the code: with `convite` true and `codigo` "12345678" the field shows that
 * number as `readonly`, which the browser still submits, unlike a disabled field. The QR button,
 * "ou digite" and the Safari hint go too. The long `maxlength` leaves room for a pasted invite,
 * and `enviando` disables the button against a second submit.
 */
const formulario = (c: Formulario, aparelho: Aparelho) => html`
  ${LOGO_ARUVE}
  <b class="nome">ARUVÉ</b>
  ${c.convite ? CONVITE : comoParear(c.lendoQr, esc(aparelho))}
  <form data-form="parear" autocomplete="off">
    ${!c.convite && html`<p class="ou">ou digite</p>`}
    <div class="campo">
      <label for="codigo">${c.convite ? html`Código do convite` : html`Código de 8 números ou o convite`}</label>
      <input id="codigo" class="codigo" name="codigo" value="${esc(c.codigo)}" inputmode="numeric" maxlength="2600" placeholder="00000000"${c.convite ? html` readonly` : html` data-leitor`}>
    </div>
    <div class="campo">
      <label for="nome">${c.convite ? html`Nome deste aparelho` : html`Nome deste ${esc(aparelho)}`}</label>
      <input id="nome" name="nome" value="${esc(c.nome)}" maxlength="60" placeholder="${c.convite ? html`ex.: Notebook do escritório` : EXEMPLO_DE_NOME[aparelho]}">
    </div>
    ${c.erro && html`<p class="erro" role="alert">${esc(c.erro)}</p>`}
    <button type="submit" class="b lima largo"${c.enviando && html` disabled aria-busy="true"`}>${c.enviando ? html`Pareando…` : html`Parear`}</button>
  </form>
  ${c.iphoneIcone && !c.convite && html`<p class="dica">Já usa o ARUVÉ no Safari? O ícone precisa de um <b>convite novo</b> da Dervona.</p>`}
  <p class="dica">O código vale 10 minutos e serve uma vez. A senha nunca passa pelo ${esc(aparelho)}.</p>
  ${!c.semDemonstracao && html`<button type="button" class="b texto" data-acao="cfg-demo">Ver demonstração</button>`}`;

const CONVITE = html`
  <h1 id="titulo">Convite de acesso</h1>
  <p>Convite recebido. Dê um nome a este aparelho e toque em <b>Parear</b>; depois, entre com o seu usuário e senha.</p>`;

/**
 * `lendoQr` changes only the button's look and label; it stays enabled, so a tap during the
 * reading still sends `cfg-qr`.
 */
const comoParear = (lendoQr: boolean, aparelho: Marcacao) => html`
  <h1 id="titulo">Configurar este ${aparelho}</h1>
  <ol class="passos">
    <li>Na Dervona: <b>Equipe e acesso › Caixas e computadores › Parear novo (QR)</b>.</li>
    <li>Leia o QR que aparece lá, digite o código de 8 números ou cole o convite (link).</li>
  </ol>
  <button type="button" class="b claro largo${lendoQr ? html` lendo` : VAZIO}" data-acao="cfg-qr">${svg('qr')}${lendoQr ? html`Lendo o QR…` : html`Ler o QR da Dervona`}</button>`;
