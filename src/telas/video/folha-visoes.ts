/*
 * Turns the open sheet of the video's screen into markup, from the state and the store's last
 * answer, and changes neither. `folhaVideoApp` finds the row of the table `FOLHAS` that belongs to
 * the sheet's `t`, and that row builds its content, as a rule through `folha`, which adds the
 * title and the foot. A tap is not handled here: each button only carries in `data-acao` what it
 * asks for, for a choice also the field and the value. Plain text goes through `esc` before it is
 * put into the markup.
 */
import { diaBR, diaLocal } from '../../kit/dia';
import { emFolha } from '../../kit/folha';
import { emBlocos } from '../../kit/lista';
import { esc, html, type Marcacao, verdade } from '../../kit/marcacao';
import type { SituacaoDoVideo, VideoFeito } from './contrato';
import type { EstadoDoVideoApp, FolhaDoVideo } from './estado';
import { ofertaParaEscolher, type UrlDaFoto } from './oferta-visoes';
import {
  COR_DA_LOJA,
  FILME_GUARDADO,
  faixasLiberadas,
  fraseDaCota,
  nomeDoTema,
  valorDaMusica,
  vozLiberada,
} from './palavras';
import {
  MUSICA_GALERIA,
  MUSICAS_VIDEO,
  ofertasDaTela,
  SEM_VOZ,
  TEMAS_VIDEO,
  TEXTOS_VIDEO,
  VOZES_VIDEO,
  vozDe,
} from './textos';

/**
 * The foot's button and the sheet's own way of closing share this one action, so both end the same
 * way.
 */
const FECHAR = html`vo-folha-fechar`;

/**
 * All parts are finished markup, so whoever fills them in has to escape store or error text first.
 */
interface Corpo {
  titulo: Marcacao;
  subtitulo?: Marcacao;
  corpo: Marcacao;
  /** The buttons at the foot of the sheet. Without any there is one that closes it. */
  pe?: Marcacao;
}

/**
 * This button only closes. A choice has to take effect by its own tap, for nothing is gathered and
 * sent from here.
 */
const fechar = (rotulo = html`Pronto`) =>
  html`<button type="button" class="b largo" data-acao="${FECHAR}">${rotulo}</button>`;

/**
 * The title serves twice, as the sheet's label and as its heading. A `pe` replaces the closing
 * button instead of joining it, so a row that passes one has to bring its own, as `antes` and
 * `erro` do.
 */
const folha = ({ titulo, subtitulo, corpo, pe }: Corpo) =>
  emFolha(
    { rotulo: titulo, fechar: FECHAR, classe: html`vo-folha` },
    html`<h2>${titulo}</h2>${subtitulo && html`<p class="nota">${subtitulo}</p>`}${corpo}<div class="ao-alcance">${pe ?? fechar()}</div>`,
  );

/** One of several choices. `motivo` tells why it cannot be chosen now. */
const opcao = (
  campo: Marcacao,
  valor: string,
  rotulo: string,
  escolhido: string,
  motivo?: string | null,
): Marcacao => html`
  <button type="button" class="ficha" data-acao="vo-set:${campo}:${esc(valor)}" aria-pressed="${verdade(valor === escolhido)}"${motivo && html` disabled title="${esc(motivo)}"`}>${esc(rotulo)}${motivo && html`<small>${esc(motivo)}</small>`}</button>`;

/** A grid of choices. Three stand side by side, any other number in pairs. */
const grade = (opcoes: readonly Marcacao[]) =>
  html`<div class="vo-grade${opcoes.length === 3 && html` tres`}">${opcoes}</div>`;
/**
 * Null for an empty list, so that no heading stands over nothing: a store without tracks of its
 * own gets no "DA LOJA" group.
 */
const grupo = (titulo: Marcacao, opcoes: readonly Marcacao[]) =>
  opcoes.length ? html`<h3>${titulo}</h3>${grade(opcoes)}` : null;
const dica = (texto: Marcacao) => html`<p class="nota">${texto}</p>`;

/**
 * `Extract` narrows the record to the sheet's own `t`, which lets a row read `passo` or `marcado`
 * without testing for it.
 */
type Desenho<T extends FolhaDoVideo['t']> = (
  e: EstadoDoVideoApp,
  dados: SituacaoDoVideo,
  f: Extract<FolhaDoVideo, { t: T }>,
  urlDaFoto: UrlDaFoto,
) => Marcacao;

/**
 * The mapped type demands a row for each `t` of `FolhaDoVideo`: a new kind of sheet does not
 * compile until it is drawn here.
 */
const FOLHAS: { readonly [T in FolhaDoVideo['t']]: Desenho<T> } = {
  // "Automático" names the theme it would come to now, or the store's colour when `autoTheme` is
  // empty. It stays a value apart from `COR_DA_LOJA`, so only the one that was picked is shown as
  // pressed.
  tema: ({ opcoes: { theme } }, dados) =>
    folha({
      titulo: html`Tema`,
      corpo: html`${grade([
        opcao(
          html`theme`,
          'AUTO',
          `Automático · ${dados.autoTheme ? nomeDoTema(dados, 'AUTO') : 'cor da loja'}`,
          theme,
        ),
        opcao(html`theme`, COR_DA_LOJA, 'Cor da loja', theme),
        ...TEMAS_VIDEO.map(({ galleryId, name }) => opcao(html`theme`, galleryId, name, theme)),
      ])}${dica(html`Black Friday só com "de" em todas; tema infantil não aceita bebida alcoólica.`)}`,
    }),

  // The format is not part of the options: "Em pé" is compared with itself and so is always
  // pressed, while the other two have a reason and are therefore disabled.
  formato: ({ opcoes: { showFrom, showAddress } }) => {
    // `opcao` compares strings, so the booleans become '1' and '0': with `showFrom` true, "Sim" is
    // pressed and "Não" would send `vo-set:showFrom:0`.
    const simOuNao = (campo: Marcacao, sim: boolean) => [
      opcao(campo, '1', 'Sim', sim ? '1' : '0'),
      opcao(campo, '0', 'Não', sim ? '1' : '0'),
    ];
    return folha({
      titulo: html`Formato`,
      corpo: html`
      ${grade([
        opcao(html`formato`, 'EM_PE', 'Em pé', 'EM_PE'),
        opcao(html`formato`, 'QUADRADO', 'Quadrado', '', 'Próxima etapa'),
        opcao(html`formato`, 'DEITADO', 'Deitado', '', 'Próxima etapa'),
      ])}
      ${dica(html`Em pé (1080 × 1920) é o tamanho do status do WhatsApp e dos vídeos curtos das redes sociais.`)}
      ${grupo(html`PREÇO "DE" RISCADO`, simOuNao(html`showFrom`, showFrom))}
      ${grupo(html`ENDEREÇO NO FINAL`, simOuNao(html`showAddress`, showAddress))}
      ${dica(html`A validade aparece em todas as cenas, sem opção de esconder. O bairro e a cidade aparecem sempre.`)}`,
    });
  },

  locucao: ({ opcoes: { voice } }, dados) => {
    // One reason holds for all voices. With status 'LIGADA' only the quota can be named as the
    // cause; any other status reads as not released. "Sem voz" gets no reason, so one choice is
    // left in every case. A voice chosen earlier still shows as pressed, though disabled.
    const motivo = vozLiberada(dados) ? null : dados.voice.status === 'LIGADA' ? 'Cota do mês acabou' : 'Não liberada';
    const vozes = (genero: 'F' | 'M') =>
      VOZES_VIDEO.filter(v => v.gender === genero).map(v => opcao(html`voice`, v.id, v.name, voice, motivo));
    return folha({
      titulo: html`Locução`,
      corpo: html`
      <p class="${motivo ? html`atencao` : html`vo-certo`}">${esc(fraseDaCota(dados))}</p>
      <div class="vo-grade uma">${opcao(html`voice`, SEM_VOZ, 'Sem voz (sem limite)', voice)}</div>
      ${grupo(html`VOZ FEMININA`, vozes('F'))}
      ${grupo(html`VOZ MASCULINA`, vozes('M'))}
      ${dica(html`A voz é gerada por inteligência artificial, pela nuvem. Com voz, o vídeo mostra "Voz gerada por IA" em todas as cenas.`)}`,
    });
  },

  musica: ({ opcoes, credito }, dados) => {
    // Built-in and gallery music are brought to one string here, so that a single comparison marks
    // the chosen one in all three groups.
    const escolhida = valorDaMusica(opcoes);
    const faixas = faixasLiberadas(dados);
    // The value has a colon of its own, between `MUSICA_GALERIA` and the track's id, so what
    // follows `vo-set:music:` must be kept whole. A track whose `kind` is neither 'ARUVE' nor
    // 'LOJA' appears in no group.
    const daGaleria = (kind: string) =>
      faixas.filter(f => f.kind === kind).map(f => opcao(html`music`, `${MUSICA_GALERIA}:${f.id}`, f.name, escolhida));
    return folha({
      titulo: html`Música`,
      corpo: html`
      ${grade(MUSICAS_VIDEO.map(m => opcao(html`music`, m.id, m.name, escolhida)))}
      ${grupo(html`GALERIA DA TV · DA ARUVÉ`, daGaleria('ARUVE'))}
      ${grupo(html`GALERIA DA TV · DA LOJA`, daGaleria('LOJA'))}
      ${dica(html`Trilha da pasta curada da ARUVÉ, com licença${credito && html` (Animada 1: ${esc(credito)})`}.${faixas.length > 0 && html` A da galeria da TV abaixa sob a voz, como na TV.`} Se a rede social reclamar da música, gere de novo com "Sem música".`)}`,
    });
  },

  // The whole state is passed on, since each offer is drawn according to the current choice. No
  // other row uses `urlDaFoto`.
  trocar: (e, dados, _, urlDaFoto) =>
    folha({
      titulo: html`Ofertas no vídeo`,
      subtitulo: html`Até 6 ofertas. A ordem do vídeo é a ordem em que você marca.`,
      corpo: dados.offers.length
        ? html`<div class="registros vo-todas">${emBlocos(ofertasDaTela(dados), o => ofertaParaEscolher(e, o, urlDaFoto))}</div>`
        : dica(html`Nenhuma promoção ativa hoje.`),
    }),

  // `map` also hands `linhaDoFeito` the index, which it ignores; a second parameter added there
  // would receive it.
  feitos: (_, { videos }) =>
    folha({
      titulo: html`Vídeos feitos`,
      corpo: html`
      ${videos.length ? html`<ul class="registros">${videos.map(linhaDoFeito)}</ul>` : dica(html`Nenhum vídeo gerado ainda.`)}
      ${dica(html`${esc(TEXTOS_VIDEO.t10)} O registro de cada vídeo fica 1 ano.`)}`,
      pe: fechar(html`Fechar`),
    }),

  // `marcado` comes from the sheet's record, not from the checkbox, and decides both the tick and
  // whether "Gerar vídeo" can be pressed. The paragraph on the AI voice is left out when the video
  // has none.
  antes: ({ opcoes }, { stockMode }, { marcado }) =>
    folha({
      titulo: html`${esc(TEXTOS_VIDEO.t1Title)}`,
      corpo: html`
      <p>${esc(TEXTOS_VIDEO.t1Body)}</p>
      <ul class="vo-itens">${TEXTOS_VIDEO.t1Items.map(item => html`<li>${esc(item)}</li>`)}</ul>
      ${stockMode === 'LOJA' && html`<p class="atencao"><b>${esc(TEXTOS_VIDEO.stockByStore)}</b></p>`}
      ${opcoes.voice !== SEM_VOZ && html`<p>${esc(TEXTOS_VIDEO.t1Ai)}</p>`}
      <details class="vo-porque"><summary>Por que a loja responde pelo vídeo?</summary><p class="nota">${esc(TEXTOS_VIDEO.t1Help)}</p></details>
      <label class="vo-aceite"><input type="checkbox" name="vo-aceite"${marcado && html` checked`}><span>${esc(TEXTOS_VIDEO.t1Check)}</span></label>`,
      pe: html`
      <div class="botoes">
        <button type="button" class="b claro" data-acao="${FECHAR}">Cancelar</button>
        <button type="button" class="b" data-acao="vo-confirmar"${!marcado && html` disabled`}>Gerar vídeo</button>
      </div>`,
    }),

  // Only the button "Cancelar" closes this sheet: otherwise the work that it tells of would go on unseen.
  gerando: (_, __, { passo, fracao }) =>
    emFolha(
      { rotulo: html`Gerando o vídeo`, classe: html`vo-folha` },
      html`
    <h2>Gerando o vídeo</h2>
    <div class="vo-passo"><span data-vo-passo role="status">${esc(passo)}</span><b data-vo-pct>${esc(Math.round(fracao * 100))}%</b></div>
    <progress class="vo-andou" max="1" value="${esc(fracao)}" aria-label="Andamento"></progress>
    ${dica(html`O vídeo é montado neste celular. Deixe o App aberto até terminar.`)}
    <button type="button" class="b claro largo" data-acao="vo-cancelar-geracao">Cancelar</button>`,
    ),

  // `ainda` picks the way on: 'registrar' tells that the film is kept, 'sem-voz' offers a second
  // button, and null leaves only "Fechar".
  erro: (_, __, { texto, ainda }) =>
    folha({
      titulo: html`O vídeo não foi gerado`,
      corpo: html`<p class="erro" role="alert">${esc(texto)}</p>${ainda === 'registrar' && html`<p>${esc(FILME_GUARDADO)}</p>`}`,
      pe: html`
      <div class="botoes">
        <button type="button" class="b claro" data-acao="${FECHAR}">Fechar</button>
        ${ainda === 'sem-voz' && html`<button type="button" class="b" data-acao="vo-sem-voz">Gerar sem voz</button>`}
      </div>`,
    }),
};

/**
 * Expiry outranks the status: a video that is 'PRONTO' but expired shows "VENCEU".
 */
const linhaDoFeito = (v: VideoFeito): Marcacao => {
  // `lastEndsOn` is formatted as the day it is, while `createdAt` is an instant and first has to
  // become a local day. Passing a bare ISO day through `Date` would read it as midnight UTC, which
  // in Brazil is still the day before.
  const ultimoDia = diaBR(v.lastEndsOn);
  return html`
  <li class="linha">
    <span class="meio"><b>${esc(diaBR(diaLocal(new Date(v.createdAt))))} · ${esc(v.offers)} ${v.offers === 1 ? html`oferta` : html`ofertas`} · ${esc(vozDe(v.voice))}</b>
      <small>${esc(v.createdBy)} · ${esc(v.expired ? TEXTOS_VIDEO.t4(ultimoDia) : `Válido até ${ultimoDia}`)}${v.stockMode === 'LOJA' && html` · ${esc(TEXTOS_VIDEO.stockRecord)}`}</small></span>
    ${v.expired ? html`<span class="selo vermelho">VENCEU</span>` : v.status === 'PRONTO' ? html`<span class="selo">PRONTO</span>` : html`<span class="selo cinza">NÃO TERMINADO</span>`}
  </li>`;
};

/** The type parameter ties a sheet's record to its own row of the table, which the compiler then checks. */
const desenhar = <T extends FolhaDoVideo['t']>(
  t: T,
  e: EstadoDoVideoApp,
  dados: SituacaoDoVideo,
  f: Extract<FolhaDoVideo, { t: T }>,
  urlDaFoto: UrlDaFoto,
) => FOLHAS[t](e, dados, f, urlDaFoto);

/**
 * Null without an open sheet, and also while the store has not answered yet: the sheet then stays
 * in the state and appears at the first drawing that has data.
 */
export const folhaVideoApp = (e: EstadoDoVideoApp, urlDaFoto: UrlDaFoto): Marcacao | null =>
  e.folha && e.dados && desenhar(e.folha.t, e, e.dados, e.folha, urlDaFoto);
