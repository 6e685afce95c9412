/*
 * Turns the state of a customer's form into markup and keeps nothing itself: the same state gives
 * the same form. `telaCliente` puts the sections together, and a part that does not apply gives
 * false or null in its place. Input names match the keys of `campos`, so what is typed can be
 * stored there and comes back as `value` at the next drawing. Buttons name their action in
 * `data-acao`, which `criarFormulario` answers. Credit data has three states throughout: undefined
 * while it is being read, null when there is none, otherwise the answer.
 */
import { AVISO_AGUARDANDO } from '../../kit/aguardando';
import { areaDaCamera } from '../../kit/area-da-camera';
import { diaBR, diaNaLoja, doisDigitos } from '../../kit/dia';
import { opcao, segmento } from '../../kit/ficha';
import { linhaDoErro } from '../../kit/lista';
import { esc, html, type Marcacao, verdade } from '../../kit/marcacao';
import { ajuda, svg } from '../../kit/visoes';
import type { BloqueioDoCrediario, PerfilDoCrediario } from './contrato';
import type { FormularioDoCliente, NomeDoCampo } from './estado';
import { documentoEditavel, podeMudarLimite, temTrabalho } from './regras';

const DICA_FOTO = html`A foto é opcional e serve só para reconhecer o cliente no atendimento e no crediário. Tire só com a autorização dele. Não é usada em reconhecimento automático e não sai em relatório. Menor de idade: só com o responsável presente. Ela é apagada se o cliente pedir.`;
const DICA_TRABALHO = html`Opcional. Só o nome da empresa (ou "autônomo", "aposentado"). Não é contato de cobrança.`;
const DICA_CIDADE = html`Obrigatória quando há endereço. O Consultar CEP preenche a cidade e a UF.`;
const DICA_CREDIARIO = html`Só o nome do banco e o dia em que o cliente recebe. Nunca anote agência, conta, cartão ou senha. Nada é obrigatório: em branco, o cliente fica em "Sem banco". A loja só guarda estes dados de cliente do crediário.`;
const DICA_REFERENCIA = html`Use só para achar o cliente se o telefone dele mudar. Não fale de valores, atraso ou cobrança com essa pessoa.`;

/**
 * Enter presses the first submit button of a form, and this one only moves on to the next field. A name alone can be
 * saved: otherwise Enter after the name would register the customer too early.
 */
const ENTER = html`<button type="submit" name="adiante" hidden></button>`;

/** Photo and name come first; what is seldom filled in waits behind "Mais dados". */
export const telaCliente = (e: FormularioDoCliente): Marcacao => html`
  <form class="cli-form" data-form="cliente" data-de="${esc(e.edita?.customerId ?? 'novo')}" autocomplete="off" novalidate>
    <fieldset${e.fase !== 'editar' && html` disabled`}>
      ${ENTER}
      <section class="cartao cli-campos">
        ${e.perfil !== null && blocoFoto(e)}
        ${quem(e)}
      </section>
      <section class="cartao cli-campos">
        ${campo(e, 'cep', html`CEP`, html`inputmode="numeric" maxlength="9" placeholder="00000-000"`)}
        ${campo(e, 'rua', html`Endereço`, html`maxlength="120"`)}
        ${campo(e, 'numero', html`Nº`, html`maxlength="10"`)}
        ${campo(e, 'bairro', html`Bairro`, html`maxlength="80"`)}
        ${campo(e, 'referencia', html`Ponto de referência`, html`maxlength="120" placeholder="como chegar"`)}
      </section>
      ${
        temTrabalho(e) &&
        html`<section class="cartao cli-campos">
        ${campo(e, 'trabalho', html`Onde trabalha`, html`maxlength="120" placeholder="opcional"`, DICA_TRABALHO)}
        ${campo(e, 'cargo', html`Cargo`, html`maxlength="80" placeholder="opcional"`)}
      </section>`
      }
      ${(e.bloqueio !== null || e.perfil?.porBanco) && html`<section class="cartao cli-campos">${linhaCrediario(e)}${faixaCrediario(e)}</section>`}
      <button type="button" class="b texto" data-acao="cli-mais" aria-expanded="${verdade(e.mais)}" aria-controls="cli-mais">Mais dados ${e.mais ? html`▴` : html`▾`}</button>
      <section class="cartao cli-campos" id="cli-mais"${!e.mais && html` hidden`}>${maisDados(e)}</section>
    </fieldset>
    <div class="ao-alcance lista">
      ${e.erro && !e.erro.campo && linhaDoErro(e.erro.frase)}
      ${e.fase === 'aguardando' && AVISO_AGUARDANDO}
      ${botoes(e)}
    </div>
  </form>`;

/**
 * These buttons stand outside the fieldset, so its `disabled` does not reach them and each sets
 * its own. While the form is `aguardando`, "Cancelar" still works but saving does not; in
 * `gravando` both are off.
 */
const botoes = ({ edita, fase }: FormularioDoCliente) => {
  // One of the two is enough: a customer whose data may be changed directly still gets the note
  // when the limit needs approval. For a new customer `edita` is null, both comparisons are false
  // and the note stays away.
  const comAprovacao = edita?.info.permissao === 'APROVACAO' || edita?.info.limite === 'APROVACAO';
  return html`
  <div class="botoes">
    <button type="button" class="b claro" data-acao="cli-cancelar"${fase === 'gravando' && html` disabled`}>Cancelar</button>
    ${
      fase === 'editar'
        ? html`<button type="submit" class="b"><span>Salvar cliente${comAprovacao && html`&nbsp;· <small class="inteiro">com aprovação</small>`}</span></button>`
        : html`<button type="submit" class="b" disabled aria-busy="true">Salvando…</button>`
    }
  </div>`;
};

// ---- fields ----

const campo = (
  e: FormularioDoCliente,
  nome: NomeDoCampo,
  rotulo: Marcacao,
  atributos: Marcacao,
  dica?: Marcacao,
  aoLado?: Marcacao,
): Marcacao => html`
  <div class="campo cli-${esc(nome)}${aoLado && html` com-botao`}">
    <label for="cli-${esc(nome)}">${rotulo}</label>${dica && ajuda(dica)}
    <input id="cli-${esc(nome)}" name="${esc(nome)}" value="${esc(e.campos[nome])}" autocomplete="off" enterkeyhint="next" ${atributos}${errado(e, nome)}>${aoLado}
    ${erroDo(e, nome)}
  </div>`;

/**
 * Uses the same condition as `erroDo`, so `aria-describedby` points to a paragraph that exists.
 * The form holds one error at a time, which is why a fixed id is enough. `digitar` removes the
 * attribute and the paragraph by these very names, without drawing the form again.
 */
const errado = ({ erro }: FormularioDoCliente, nome: NomeDoCampo) =>
  erro?.campo === nome && html` aria-invalid="true" aria-describedby="cli-erro"`;
/**
 * An error without a field matches no name here; `telaCliente` shows it above the buttons instead.
 */
const erroDo = ({ erro }: FormularioDoCliente, nome: NomeDoCampo) =>
  erro?.campo === nome && html`<p class="erro" id="cli-erro" role="alert">${esc(erro.frase)}</p>`;

/**
 * One lookup at a time: while either runs both buttons are disabled, but only the one that started
 * it looks busy. With `consultando` at `cep`, the CEP button reads "Consultando…" and the CNPJ
 * button keeps its label. The `aria-label` stays the same throughout, so the button does not
 * change its name for a screen reader.
 */
const consultar = (
  { consultando }: FormularioDoCliente,
  qual: 'cep' | 'cnpj',
  acao: Marcacao,
  rotulo: Marcacao,
  voz: Marcacao,
) => html`
  <button type="button" class="b claro" data-acao="${acao}" aria-label="${voz}"${consultando && html` disabled`}${consultando === qual && html` aria-busy="true"`}>${consultando === qual ? html`Consultando…` : rotulo}</button>`;

/**
 * The type of customer decides the labels, the placeholder and whether there is a lookup, which
 * exists for a CNPJ only. A document that can't be edited is shown as a disabled input with no
 * `name` and a fixed text, so the number itself never gets into the page and nothing there can be
 * taken for a typed field.
 */
const quem = (e: FormularioDoCliente) => {
  const empresa = e.tipo === 'COMPANY';
  const doc = empresa ? html`CNPJ` : html`CPF`;
  return html`
  ${campo(
    e,
    'nome',
    empresa ? html`Razão social` : html`Nome completo`,
    html`maxlength="200" data-maiusculas autocapitalize="characters" autocorrect="off" spellcheck="false"`,
  )}
  ${
    documentoEditavel(e)
      ? campo(
          e,
          'documento',
          html`${doc} (opcional)`,
          html`inputmode="numeric" maxlength="18" placeholder="${empresa ? html`00.000.000/0000-00` : html`000.000.000-00`}"`,
          html`Pode ficar em branco. Com ${doc}, a loja confere se já existe outro cadastro com ele.`,
          empresa ? consultar(e, 'cnpj', html`cli-cnpj`, html`Consultar`, html`Consultar CNPJ`) : undefined,
        )
      : html`
        <div class="campo cli-documento">
          <label for="cli-guardado">${doc}</label>${ajuda(html`Corrigir um ${doc} já cadastrado é na Dervona ou no caixa, com aprovação.`)}
          <input id="cli-guardado" value="já cadastrado" disabled>
        </div>`
  }
  ${campo(e, 'telefone', html`Celular`, html`type="tel" maxlength="20" placeholder="(92) 90000-0000"`)}`;
};

/**
 * The type can be chosen for a new customer only, and the action `cli-tipo` refuses it for an
 * existing one too. These fields are drawn even while the section is closed, since `telaCliente`
 * merely hides it.
 */
const maisDados = (e: FormularioDoCliente) => {
  // What follows the colon reaches the action as its argument: `cli-tipo:COMPANY` calls `cli-tipo`
  // with COMPANY.
  const tipo = (qual: FormularioDoCliente['tipo'], rotulo: Marcacao) =>
    segmento(`cli-tipo:${qual}`, rotulo, e.tipo === qual);
  return html`
  ${!e.edita && html`<div class="segmentos" role="group" aria-label="Tipo de cliente">${tipo('INDIVIDUAL', html`Pessoa`)}${tipo('COMPANY', html`Empresa`)}</div>`}
  ${campo(e, 'email', html`E-mail`, html`type="email" maxlength="120" autocapitalize="none" spellcheck="false"`)}
  ${
    podeMudarLimite(e) &&
    campo(
      e,
      'limite',
      html`Limite de compra`,
      html`inputmode="decimal" placeholder="0,00" data-troca`,
      html`Em branco = sem limite. ${
        e.edita?.info.limite === 'APROVACAO'
          ? html`Mudar o limite pede a aprovação do gerente pelo Aprovar.`
          : html`Vale para o crediário em todos os caixas.`
      }`,
    )
  }
  ${campo(e, 'cidade', html`Cidade`, html`maxlength="80"`, DICA_CIDADE)}
  ${campo(e, 'uf', html`UF`, html`maxlength="2" autocapitalize="characters" spellcheck="false"`)}
  ${consultar(e, 'cep', html`cli-cep`, html`Consultar CEP`, html`Consultar CEP`)}`;
};

// ---- the photo ----

/** Head and shoulders, without a face. */
const SILHUETA = html`<svg viewBox="0 0 60 80" aria-hidden="true"><circle cx="30" cy="29" r="13"/><path d="M6 80c0-18 10-30 24-30s24 12 24 30z"/></svg>`;

/**
 * Drawn also while the profile is still undefined, so each use of `perfil` has to allow for that.
 * The camera opens only with the consent ticked, and not while it is already on or a photo is
 * being sent.
 */
const blocoFoto = (e: FormularioDoCliente) => {
  // The profile can report a photo before its image has arrived, or when it could not be read.
  // "Remover foto" therefore looks at both `foto` and `perfil.photo`. After the first tap
  // `confirmarRemover` changes the action to `cli-foto-remover:confirmar`, and only that argument
  // makes the next tap delete.
  const { enviandoFoto, foto, perfil, retrato } = e;
  const { autorizou, camera } = retrato;
  return html`
  <div class="cli-foto">
    <div class="cli-retrato">${foto ? html`<img src="${esc(foto.url)}" alt="Foto do cliente">` : SILHUETA}</div>
    <div class="cli-da-foto">
      <div class="com-ajuda"><b>Foto (opcional)</b>${ajuda(DICA_FOTO)}</div>
      <label class="cli-marca"><input type="checkbox" name="cli-autorizou"${autorizou && html` checked`}><span>Cliente autorizou a foto</span></label>
      <div class="cli-botoes">
        <button type="button" class="b claro pequeno" data-acao="cli-foto-abrir"${(!autorizou || camera || enviandoFoto) && html` disabled`}${enviandoFoto && html` aria-busy="true"`}>${enviandoFoto ? html`Enviando…` : html`${svg('camera')}Tirar foto`}</button>
        ${
          (foto || perfil?.photo) &&
          html`<button type="button" class="b texto pequeno cli-apaga" data-acao="cli-foto-remover${e.confirmarRemover && html`:confirmar`}"${enviandoFoto && html` disabled`}>${e.confirmarRemover ? html`Confirmar: apagar a foto` : html`Remover foto`}</button>`
        }
      </div>
      ${foto?.naLoja === false && html`<p class="nota">Foto tirada · vai junto ao salvar</p>`}
    </div>
  </div>
  ${
    camera &&
    html`<div class="lista">
      ${areaDaCamera('cli-camera', 'cli')}
      <div class="botoes">
        <button type="button" class="b claro" data-acao="cli-foto-fechar" data-esc>Fechar a câmera</button>
        <button type="button" class="b" data-acao="cli-foto-tirar">Tirar foto</button>
      </div>
    </div>`
  }`;
};

// ---- store credit ----

const MOTIVO_BLOQUEIO: Readonly<Record<string, string>> = {
  FATURA_VENCIDA: 'Fatura vencida',
  OUTROS_MOTIVOS: 'Outros motivos',
};

/**
 * An instant that can't be parsed gives an empty text. Without the check, NaN would go on into the
 * date functions.
 */
const desde = (instante: string) => {
  const quando = Date.parse(instante);
  return Number.isNaN(quando) ? '' : diaBR(diaNaLoja(quando));
};

/**
 * Returns plain text, not markup, so whoever puts it into a template must escape it, as
 * `linhaCrediario` does. A reason that is missing or not in the table leaves the end of the
 * sentence empty: FATURA_VENCIDA ends in "· Fatura vencida", an unknown one in "· ".
 */
export const fraseDoBloqueioApp = ({ by, at, reason = '' }: NonNullable<BloqueioDoCrediario['detail']>): string =>
  `Bloqueado por ${by} em ${desde(at)} · ${MOTIVO_BLOQUEIO[reason] ?? ''}`;

const linhaCrediario = ({ bloqueio, bloqueando, edita }: FormularioDoCliente) => {
  // Null means that the store gave no answer about the block, so the whole line is left out.
  // Undefined passes on and is drawn as a grey "…".
  if (bloqueio === null) return null;
  // The empty object lets the line be drawn before the answer is there: `canManage` is then
  // undefined, so no button appears.
  const { blocked, canManage, detail } = bloqueio ?? {};
  // Red for blocked and grey for not known yet; free credit needs no extra class.
  const situacao = blocked ? html`vermelho` : bloqueio ? null : html`cinza`;
  // The button needs both the right to manage and an existing customer, for a block is written at
  // once and not with the form. Its action comes from the state shown, so a tap asks for the
  // opposite of what the person sees. `bloqueando` disables it until the answer comes.
  return html`
  <div class="cli-crediario">
    <b>Crediário</b>
    <span class="selo${situacao && html` ${situacao}`}">${bloqueio ? html`● ${blocked ? html`Bloqueado` : html`Liberado`}` : html`…`}</span>
    ${
      canManage &&
      edita &&
      html`<button type="button" class="b claro pequeno" data-na-hora data-acao="${blocked ? html`cli-cred-desbloquear` : html`cli-cred-bloquear`}"${bloqueando && html` disabled aria-busy="true"`}>${blocked ? html`Desbloquear` : html`Bloquear crediário`}</button>`
    }
    ${blocked && detail && html`<small class="nota">${esc(fraseDoBloqueioApp(detail))}</small>`}
  </div>`;
};

/**
 * The option whose value equals the text in `campos` is the chosen one, so values must be strings
 * written just as they are there. Unlike `campo`, it shows no error next to the field.
 */
const escolha = (
  { campos }: FormularioDoCliente,
  nome: NomeDoCampo,
  rotulo: Marcacao,
  opcoes: readonly (readonly [string, Marcacao])[],
) => html`
  <div class="campo">
    <label for="cli-${esc(nome)}">${rotulo}</label>
    <select id="cli-${esc(nome)}" name="${esc(nome)}">${opcoes.map(([valor, texto]) => opcao(valor, texto, campos[nome]))}</select>
  </div>`;

const DIAS = Array.from({ length: 31 }, (_, i) => [String(i + 1), html`Todo dia ${esc(doisDigitos(i + 1))}`] as const);

/** Bank, pay day and person of reference: only for a store that runs its credit by bank and pay day. */
const faixaCrediario = (e: FormularioDoCliente) => {
  const { perfil } = e;
  // Also covers a profile that is still being read. The section around it may be open for the
  // block line alone, so this check can't be left to `telaCliente`.
  if (!perfil?.porBanco) return null;
  // Has no visible label, so `aria-label` carries the name, which a placeholder would lose once
  // something is typed. Errors are shown in the same way as in `campo`.
  const referencia = (nome: NomeDoCampo, rotulo: Marcacao, atributos: Marcacao) => html`
    <div class="campo cli-${esc(nome)}"><input name="${esc(nome)}" value="${esc(e.campos[nome])}" autocomplete="off" enterkeyhint="next" aria-label="${rotulo}" ${atributos}${errado(e, nome)}>${erroDo(e, nome)}</div>`;
  // Both lists begin with an empty value, the same that a new form has in `campos`, so "Sem banco"
  // and "—" are chosen until the person picks something else. A stored person of reference is only
  // mentioned, by `hasReference`; the inputs show just what `campos` holds.
  return html`
  <div class="com-ajuda"><span><b>Para o crediário</b> (opcional)</span>${ajuda(DICA_CREDIARIO)}</div>
  ${escolha(e, 'cred-banco', html`Banco em que recebe (opcional)`, [['', html`Sem banco`], ...bancos(perfil)])}
  ${escolha(e, 'cred-dia', html`Dia em que recebe (opcional)`, [['', html`—`], ...DIAS])}
  <div class="com-ajuda"><span>Pessoa de referência ${perfil.hasReference ? html`· já cadastrada (digite para trocar)` : html`(opcional)`}</span>${ajuda(DICA_REFERENCIA)}</div>
  ${referencia('cred-ref-nome', html`Nome da pessoa de referência`, html`maxlength="80" placeholder="Nome"`)}
  ${referencia('cred-ref-rel', html`Relação com o cliente`, html`maxlength="40" placeholder="Relação"`)}
  ${referencia('cred-ref-tel', html`Telefone da pessoa de referência`, html`type="tel" maxlength="20" placeholder="Telefone"`)}
  <p class="nota">Em branco: fica em "Sem banco".</p>`;
};

/**
 * Names are escaped here because `escolha` takes its labels as finished markup. The function
 * stands below its use, which works since it is called only when a form is drawn, after the module
 * has loaded.
 */
const bancos = ({ bancos }: PerfilDoCrediario) => bancos.map(b => [b.id, esc(b.nome)] as const);
