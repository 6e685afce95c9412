/*
 * Turns the state of the TV screen into markup, without changing that state. `telaModoTv` picks
 * the page by `tela.t`; the pages share the pieces for failures, lists and the sending button.
 * Taps leave only as `data-acao` names, some with an argument after a colon, and forms as
 * `data-form` names, which the controller in `modo-tv.ts` answers by changing the state and
 * drawing again. A name changed here must change there too.
 */
import { noApk } from '../../aparelho/ponte';
import { NUVEM_ARUVE } from '../../aparelho/vinculos';
import { corNaTv } from '../../kit/cor-na-tv';
import { diaLocal } from '../../kit/dia';
import { segmento } from '../../kit/ficha';
import { linhaDoErro, listaBuscando, listaVazia, semLista } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { plural } from '../../kit/quantidade';
import { ajuda, ddmm, hhmm, svg } from '../../kit/visoes';
import {
  CODIGO_TV_TAMANHO,
  type LojaParaTv,
  type ModoDaTv,
  SEGUNDOS_POR_LOJA,
  type SegundosPorLoja,
  type TvEncontrada,
  type TvLigada,
} from './contrato';
import type { EstadoModoTv, Lida } from './estado';
import { escolhidas, mesmaLoja } from './regras';

/**
 * What the pages need beyond the state, handed in with each drawing: whether the camera can read a
 * QR, and the time that "today" is judged by.
 */
interface Como {
  podeLerQr: boolean;
  agora: Date;
}

/**
 * Linking and editing share `telaEscolher`; only linking puts the card of the found TV above it,
 * as an edited TV has no code to compare with its screen.
 */
export const telaModoTv = (e: EstadoModoTv, como: Como): Marcacao => {
  switch (e.tela.t) {
    case 'inicio':
      return telaInicio(e, como);
    case 'ligar':
      return html`${cartaoDaEncontrada(e.tela.tv)}${telaEscolher(e, e.tela.tv.tvId)}`;
    case 'editar':
      return telaEscolher(e, e.tela.tv.tvId);
    case 'tvs':
      return telaTvs(e, e.tela.confirmar, como.agora);
  }
};

/**
 * Splits the code for reading only: `W3PZ9H` becomes `W3P Z9H`. The state and the requests keep it
 * without the space.
 */
const codigoEmDois = (codigo: string) => `${codigo.slice(0, 3)} ${codigo.slice(3)}`;

export const tituloModoTv = ({ tela }: EstadoModoTv): string =>
  ({ inicio: 'Modo TV', ligar: 'Ligar TV', editar: 'Editar TV', tvs: 'TVs ligadas' })[tela.t];

/**
 * While linking, the code takes the place of the group's name, so that it can be compared with the
 * one on the TV.
 */
export const subtituloModoTv = ({ tela }: EstadoModoTv, grupo: string): string =>
  tela.t === 'ligar' ? `código ${codigoEmDois(tela.tv.codigo)}` : grupo;

/**
 * Attributes for a button whose own request is on its way. Buttons that merely have to wait get a
 * plain `disabled` instead.
 */
const aEnviar = (sim: boolean) => sim && html` disabled aria-busy="true"`;

/** The button that sends, and above it why the last try failed. */
const envio = (erro: string | null, botao: Marcacao) =>
  html`<div class="lista tv-envio">${linhaDoErro(erro)}${botao}</div>`;

/** The cloud sends a TV's stores without names: the name comes from the stores that the screen has read. */
const lojasPorExtenso = ({ lojas }: TvLigada, lidas: Lida<LojaParaTv>) => {
  // Only a TV with exactly one store gets a name. If the stores are not read yet, or that store is
  // not among them, the count is shown instead.
  const sua = lojas.length === 1 && lidas.lista?.find(l => mesmaLoja(l, lojas[0] ?? {}));
  return sua ? esc(sua.nome) : plural(lojas.length, html`loja`);
};
/**
 * 60 reads as `1 min`; other values keep the unit of seconds, as 15 does in `15 s`.
 */
const porExtenso = (segundos: SegundosPorLoja) => (segundos === 60 ? html`1 min` : html`${esc(segundos)} s`);

// ---- the code, and the TVs that are linked ----

export const casasDoCodigo = (codigo: string): Marcacao =>
  html`${Array.from({ length: CODIGO_TV_TAMANHO }, (_, i) =>
    codigo[i] ? html`<i>${esc(codigo[i])}</i>` : html`<i class="vazia">·</i>`,
  )}`;

/**
 * The page for TVs lies beside the app's own. The Android package has the app on the phone, where no TV can open it:
 * there the address is the cloud's.
 */
const enderecoDaTv = () => `${noApk() ? NUVEM_ARUVE : location.origin}/app/tv`;

/**
 * The address depends on where the app runs, so it is worked out at each drawing and not once at
 * loading.
 */
const ajudaDoCodigo = () =>
  html`Abra <b>${esc(enderecoDaTv())}</b> no navegador da TV: o código aparece na tela dela. Depois de ligada, ela mostra as vendas do dia das lojas que você escolher. Para mostrar ofertas, ligue a TV na Dervona.`;

/**
 * The boxes only picture the code and are hidden from screen readers; the input holds the value.
 * While the person types, the controller fills `.casas` by itself, so that class and the id
 * `tv-codigo` are tied to it.
 */
const telaInicio = ({ codigo, enviando, lendoQr, erro, tvs, lojas }: EstadoModoTv, { podeLerQr }: Como) => html`
  <div class="metades">
    <div>
      ${
        podeLerQr &&
        html`
      <button type="button" class="bipar" data-acao="tv-qr"${aEnviar(lendoQr)}>${svg('qr')}<b>${lendoQr ? html`Lendo o QR…` : html`Ler o QR da TV`}</b></button>
      <p class="tv-ou">ou</p>`
      }
      <form class="lista" data-form="tv-continuar" autocomplete="off">
        <div class="campo codigo-da-tv"><label for="tv-codigo">Código da TV</label>${ajuda(ajudaDoCodigo())}
          <div class="casas" aria-hidden="true">${casasDoCodigo(codigo)}</div>
          <input id="tv-codigo" name="tv-codigo" data-acao="tv-codigo" value="${esc(codigo)}" autocomplete="off" autocapitalize="characters" spellcheck="false" enterkeyhint="go" data-maiusculas></div>
        ${envio(erro, html`<button type="submit" class="b largo"${aEnviar(enviando)}>Continuar</button>`)}
      </form>
    </div>
    <div>
      <h2 class="titulo">TVs ligadas${tvs.lista && html`<small>${esc(tvs.lista.length)}</small>`}</h2>
      ${listaDe(tvs, lista => html`<ul class="cartao registros">${lista.map(tv => linhaDaTv(tv, lojas))}</ul>`)}
    </div>
  </div>`;

/**
 * Keeps three cases apart: no list yet, a list that is empty, and a list with TVs. `cheia` is
 * called only for the last, so it need not handle an empty list.
 */
const listaDe = (tvs: Lida<TvLigada>, cheia: (tvs: readonly TvLigada[]) => Marcacao) => {
  const { lista, falha } = tvs;
  if (!lista) return semLista(falha, html`tv-reler`, html`Conferindo…`);
  // A failed reading keeps the earlier list, so the failure stands above it, with the action for
  // reading again.
  return html`${linhaDoErro(falha, html`tv-reler`)}${lista.length ? cheia(lista) : listaVazia('tv', html`Nenhuma TV ligada`)}`;
};

/**
 * The row opens the page of all linked TVs, not this one: `tv-lista` carries no id.
 */
const linhaDaTv = (tv: TvLigada, lojas: Lida<LojaParaTv>) => html`
  <li data-de="${esc(tv.tvId)}"><button type="button" class="linha abre tv-ligada" data-acao="tv-lista">${svg('tv')}<b>${esc(tv.nome)}</b><small class="pelo-fim"><bdi>${lojasPorExtenso(tv, lojas)}</bdi></small></button></li>`;

// ---- what a TV shows ----

const cartaoDaEncontrada = ({ codigo, plataforma }: TvEncontrada) => html`
  <section class="cartao com-icone tv-encontrada">${svg('tv')}<div><small>TV encontrada</small><b>${esc(codigoEmDois(codigo))}</b><small>${esc(plataforma)}</small></div></section>`;

/**
 * Serves a found TV and a linked one alike, for the choices lie in the state and not in the TV.
 * `tvId` only marks the name's form as belonging to this TV.
 */
const telaEscolher = (e: EstadoModoTv, tvId: string) => {
  const { nome, modo, segundos, oculto, enviando, erro, lojas } = e;
  // `e.marcadas` may be null, which stands for all stores, so the ticks and the count come from
  // `escolhidas`. With one store there is nothing to alternate, and that part is left out.
  const marcadas = escolhidas(e);
  return html`
  <form class="campo" data-form="tv-nome" data-de="${esc(tvId)}" autocomplete="off">
    <label for="tv-nome">Nome da TV</label>
    <input id="tv-nome" name="tv-nome" value="${esc(nome)}" maxlength="40" autocomplete="off" enterkeyhint="done"></form>
  <h2 class="titulo">Lojas na TV</h2>
  ${listaDasLojas(lojas, marcadas, enviando)}
  ${marcadas.length > 1 && comoAlternar(marcadas.length, modo, segundos)}
  <h2 class="titulo">Valores na TV</h2>
  <div class="segmentos tv-valores">
    ${segmento('tv-olho:0', html`${svg('olho')}Mostrar`, !oculto)}
    ${segmento('tv-olho:1', html`${svg('olho-fechado')}Só % e quantidades`, oculto)}
  </div>
  ${envio(erro, html`<button type="button" class="b largo" data-acao="tv-ligar"${enviando ? aEnviar(true) : !lojas.lista?.length && html` disabled`}>${rotuloDeLigar(e)}</button>`)}`;
};

/**
 * Sending comes first, so an edit on its way also reads `Ligando…`.
 */
const rotuloDeLigar = ({ enviando, tela }: EstadoModoTv) => {
  if (enviando) return html`Ligando…`;
  return html`${svg('tv')}${tela.t === 'editar' ? html`Salvar` : html`Ligar TV`}`;
};

/**
 * `includes` compares by identity: `marcadas` must hold the very objects of `lista`, for equal
 * copies would show as not ticked. The pin's colour follows the place in this list, not the order
 * of choosing. The id is encoded for the action name, and the controller decodes it.
 */
const listaDasLojas = ({ lista, falha }: Lida<LojaParaTv>, marcadas: readonly LojaParaTv[], enviando: boolean) => {
  // Once a list is there, a later failure does not hide it.
  if (!lista) return falha ? linhaDoErro(falha, html`tv-reler`) : listaBuscando(html`Buscando as lojas…`);
  if (!lista.length) return html`<p class="nota">Sem lojas disponíveis</p>`;
  return html`
  <ul class="cartao registros">${lista.map(
    (l, i) => html`
    <li><label class="interruptor"><span class="com-icone"><i class="pino ${corNaTv(i)}"></i><span class="tv-loja">${esc(l.nome)}${l.online === false && html`<small>Offline</small>`}</span></span>
      <input type="checkbox" data-acao="tv-loja:${esc(encodeURIComponent(l.id))}"${marcadas.includes(l) && html` checked`}${enviando && html` disabled`}></label></li>`,
  )}</ul>`;
};

/**
 * The seconds count only when the stores take turns, so side by side hides them. The state keeps
 * the chosen value, which is there again after switching back.
 */
const comoAlternar = (quantas: number, modo: ModoDaTv, segundos: SegundosPorLoja) => html`
  <h2 class="titulo">Com ${esc(quantas)} lojas</h2>
  <div class="segmentos">
    ${segmento('tv-modo:ALTERNAR', html`Alternar`, modo === 'ALTERNAR')}
    ${segmento('tv-modo:LADO', html`Lado a lado`, modo === 'LADO')}
  </div>
  ${
    modo === 'ALTERNAR' &&
    html`<div class="segmentos">${SEGUNDOS_POR_LOJA.map(s => segmento(`tv-tempo:${s}`, porExtenso(s), s === segundos))}</div>`
  }`;

// ---- the linked TVs ----

const telaTvs = ({ tvs, lojas, enviando }: EstadoModoTv, confirmar: string | null, agora: Date) => html`
  ${listaDe(tvs, lista => html`<ul class="lista">${lista.map(tv => cartaoDaTv(tv, lojas, tv.tvId === confirmar, enviando, agora))}</ul>`)}
  <button type="button" class="b largo claro" data-acao="tv-outra"${enviando && html` disabled`}>${svg('novo')}Ligar outra TV</button>`;

/** Since when a TV is linked: the time of day, or the day if that was before today. */
const desde = (tv: TvLigada, agora: Date) =>
  diaLocal(new Date(tv.desde)) === diaLocal(agora) ? hhmm(tv.desde) : ddmm(tv.desde);

/**
 * With fewer than two stores the mode says nothing, whatever its value. Two stores with `ALTERNAR`
 * and 15 give `alterna 15 s`.
 */
const comoMostra = ({ lojas, modo, segundos }: TvLigada) => {
  if (lojas.length < 2) return html`uma loja`;
  return modo === 'LADO' ? html`lado a lado` : html`alterna ${porExtenso(segundos)}`;
};

/**
 * Switching off takes two taps. The first sends `tv-desligar` with the id, which comes back as
 * `confirmar`; this card then offers `tv-desligar-sim` instead. Only one id is held, so asking for
 * another TV takes the question back here.
 */
const cartaoDaTv = (tv: TvLigada, lojas: Lida<LojaParaTv>, confirmar: boolean, enviando: boolean, agora: Date) => {
  const id = esc(tv.tvId);
  // `enviando` is one flag for the whole screen, so a request for one TV stops the buttons of
  // every card.
  const parado = enviando && html` disabled`;
  return html`
  <li class="cartao lista" data-de="${id}">
    <div class="tv-ligada">${svg('tv')}<div class="meio"><b>${esc(tv.nome)}</b><small>desde ${desde(tv, agora)} · ${esc(tv.plataforma)}</small></div><span class="selo">LIGADA</span></div>
    <div class="tv-mostra"><span class="selo cinza"><span class="pelo-fim"><bdi>${lojasPorExtenso(tv, lojas)}</bdi></span></span><span class="selo cinza">${comoMostra(tv)}</span><span class="selo cinza">${tv.oculto ? html`só % e quantidades` : html`valores`}</span></div>
    <div class="botoes">
      <button type="button" class="b claro pequeno" data-acao="tv-editar:${id}"${parado}>${svg('lapis')}Editar</button>
      ${
        confirmar
          ? html`<button type="button" class="b perigo pequeno" data-na-hora data-acao="tv-desligar-sim:${id}"${parado}>${svg('desligar')}Confirmar</button>`
          : html`<button type="button" class="b claro pequeno" data-acao="tv-desligar:${id}"${parado}>${svg('desligar')}Desligar</button>`
      }
    </div>
  </li>`;
};
