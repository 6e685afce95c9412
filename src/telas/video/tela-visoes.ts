/*
 * Turns the state of the video screen into markup: a header, and one of four bodies. A finished
 * video wins over loaded offers, and those win over the waiting and the failure screens. Nothing
 * here changes the state or listens to events: the buttons carry a `data-acao` name, with an
 * argument after a colon where one is needed, and the controller acts on it. The header and the
 * body both test `pronto` first, so the two agree on which screen is open.
 */
import type { PartesDaTela } from '../../casca/contrato';
import { type Dia, diaBR } from '../../kit/dia';
import { linhaDoErro, listaBuscando, telaFalhou } from '../../kit/lista';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { ddmmDoDia, svg } from '../../kit/visoes';
import type { SituacaoDoVideo } from './contrato';
import { type EstadoDoVideoApp, type FolhaDeEscolha, ofertasEscolhidas, type VideoPronto } from './estado';
import { ofertaNoVideo, type UrlDaFoto } from './oferta-visoes';
import { fmtBytes, fraseDaCota, nomeDaMusica, nomeDoTema, vozLiberada } from './palavras';
import { duracaoCurta, TEXTOS_VIDEO, venceu, vozDe } from './textos';

/**
 * A film registered without a length counts as 0 seconds, so the header reads "0 s" and the player
 * "0:00"; 20 000 ms give 20.
 */
const segundosDe = ({ registro }: VideoPronto) => (registro.durationMs ?? 0) / 1000;

/**
 * Must look at `pronto` before anything else, as `telaVideoApp` does, or the title would belong to
 * another screen than the body. Only the finished video sets `lugar`.
 */
export const cabecalhoVideo = ({ dados, escolhidos, pronto }: EstadoDoVideoApp): Omit<PartesDaTela, 'corpo'> => {
  if (pronto)
    return {
      titulo: 'Vídeo pronto',
      subtitulo: `${nomeDoTema(null, pronto.plan.theme.galleryId ?? '')} · ${Math.round(segundosDe(pronto))} s`,
      voltar: 'vo-fechar',
      lugar: 'pronto',
    };
  // The count is shown only once the offers are loaded; before that the subtitle is a plain
  // "Promoções" and not a misleading zero.
  const n = escolhidos.length;
  return {
    titulo: 'Vídeo das ofertas',
    subtitulo: dados ? `${n} ${n === 1 ? 'oferta escolhida' : 'ofertas escolhidas'}` : 'Promoções',
    voltar: 'vo-fechar',
  };
};

/**
 * The order of the tests is the rule. Data that is already loaded stays on the page even if `erro`
 * is set, because the error is looked at only when there is neither a film nor data.
 */
export const telaVideoApp = (e: EstadoDoVideoApp, urlDaFoto: UrlDaFoto, hoje: Dia): Marcacao => {
  if (e.pronto) return telaPronto(e.pronto, hoje);
  if (e.dados) return telaMontar(e, e.dados, urlDaFoto);
  // Only null means that the answer is still awaited. An empty string is a failure without words
  // of its own, and falls through to the general sentence below.
  if (e.erro === null) return listaBuscando(html`Buscando as promoções de hoje…`);
  return telaFalhou(e.erro || 'A loja não respondeu.', html`vo-recarregar`, html`vo-fechar`);
};

// ---- choosing ----

const escolha = (titulo: Marcacao, valor: string, folha: FolhaDeEscolha) => html`
  <button type="button" class="cartao toca abre" data-acao="vo-folha:${html`${esc(folha)}`}"><small>${titulo}</small><b>${esc(valor)}</b></button>`;

/**
 * Draws the screen for choosing. A tap on "Gerar vídeo" is possible only with both the permission
 * and a preview at hand; without the permission a sentence above the button says whom to ask.
 */
const telaMontar = (e: EstadoDoVideoApp, dados: SituacaoDoVideo, urlDaFoto: UrlDaFoto) => {
  const { escolhidos, opcoes, tocando } = e;
  // With nothing chosen an old preview is ignored, so the length falls back to 0:00, the play
  // button goes and generating is disabled. While offers are chosen but there is no preview and no
  // warning, the phone gets the class `vem`; with a warning, its line offers `vo-prever` to ask
  // again.
  const previa = escolhidos.length ? e.previa : null;
  // Blocked offers are left out of the total: with eight offers, one of them blocked, and four
  // chosen, the line reads "4 de 7 em promoção". A total of 0 also changes the hint of the empty
  // list from choosing to creating a promotion.
  const ativas = dados.offers.filter(o => !o.block).length;
  const noVideo = ofertasEscolhidas(e);
  return html`
  <div class="vo-topo">
    <div class="vo-celular${!previa && escolhidos.length > 0 && !e.aviso && html` vem`}">
      <canvas data-vivo="previa" width="114" height="203" role="img" aria-label="Prévia do vídeo no celular fictício"></canvas>
      ${
        previa &&
        html`<button type="button" class="vo-tocar" data-acao="vo-tocar" aria-label="${tocando ? html`Parar a prévia` : html`Tocar a prévia`}"><i${tocando && html` class="anda"`}>${svg(tocando ? 'pausa' : 'play')}</i></button>`
      }
      <span class="vo-tempo">${esc(duracaoCurta(previa?.duracao ?? 0))}</span>
    </div>
    <div class="vo-opcoes">
      ${escolha(html`TEMA`, nomeDoTema(dados, opcoes.theme), 'tema')}
      ${escolha(html`FORMATO`, 'Em pé · status e vídeos curtos', 'formato')}
      ${escolha(html`LOCUÇÃO`, vozDe(opcoes.voice), 'locucao')}
      ${escolha(html`MÚSICA`, nomeDaMusica(opcoes, dados), 'musica')}
    </div>
  </div>
  ${linhaDoErro(e.aviso, escolhidos.length && !previa ? html`vo-prever` : undefined)}
  <div class="vo-titulo"><div class="meio"><h2>Ofertas no vídeo</h2><small>${esc(escolhidos.length)} de ${esc(ativas)} em promoção</small></div>
    <button type="button" class="b claro pequeno" data-acao="vo-folha:trocar">Trocar</button></div>
  ${
    noVideo.length
      ? html`<ul class="cartao registros">${noVideo.map(o => ofertaNoVideo(e, o, urlDaFoto))}</ul>`
      : html`<button type="button" class="cartao toca vo-nenhuma" data-acao="vo-folha:trocar">${ativas ? html`Toque em Trocar e escolha até 6 ofertas.` : html`Nenhuma promoção ativa hoje. Crie em Promoções.`}</button>`
  }
  <div class="vo-cota"><span${!vozLiberada(dados) && html` class="nota"`}>${esc(fraseDaCota(dados))}</span>${botaoFeitos(dados)}</div>
  <div class="ao-alcance">${!dados.canGenerate && html`<p class="erro vo-dito">Seu perfil não gera o vídeo: peça ao proprietário a permissão "Gerar o vídeo das ofertas".</p>`}
    <button type="button" class="b largo vo-gerar" data-acao="vo-gerar"${!(dados.canGenerate && previa) && html` disabled`}>${svg('video')}Gerar vídeo</button></div>`;
};

/**
 * Expired videos take over the label, because the person still has to delete them from where they
 * were published. With three videos, one of them expired, it reads "1 venceu ›"; with none
 * expired, "Vídeos feitos (3)". Both variants open the same sheet.
 */
const botaoFeitos = ({ videos }: SituacaoDoVideo) => {
  // Only videos that were finished count as expired here; the other label counts all of them,
  // whatever their status.
  const vencidos = videos.filter(v => v.expired && v.status === 'PRONTO').length;
  return vencidos
    ? html`<button type="button" class="b texto pequeno vo-venceu" data-acao="vo-folha:feitos" title="Apague dos seus status e publicações">${esc(vencidos)} ${vencidos === 1 ? html`venceu` : html`venceram`} ›</button>`
    : html`<button type="button" class="b texto pequeno" data-acao="vo-folha:feitos">Vídeos feitos (${esc(videos.length)})</button>`;
};

// ---- made ----

const telaPronto = (p: VideoPronto, hoje: Dia) => {
  const { plan, registro, nota } = p;
  // Worked out anew at each drawing from the day passed in, so a film left open past midnight
  // turns to expired at the next drawing. Expiry blocks sharing but not saving; `ocupado` blocks
  // both.
  const vencido = venceu(plan.lastEndsOn, hoje);
  // The last day among the offers, which is known even when `plan.until` is null because their
  // days differ.
  const ultimoDia = diaBR(plan.lastEndsOn);
  return html`
  <div class="vo-celular grande">
    <video data-vivo="${esc(plan.videoId)}" src="${esc(p.url)}"${p.capa !== null && html` poster="${esc(p.capa)}"`} playsinline preload="auto" aria-label="O vídeo gerado"></video>
    <button type="button" class="vo-tocar" data-acao="vo-ver" aria-label="${p.tocando ? html`Parar o vídeo` : html`Tocar o vídeo`}">${!p.tocando && html`<i>${svg('play')}</i>`}</button>
    <span class="vo-tempo">${esc(duracaoCurta(segundosDe(p)))}</span>
  </div>
  <p class="vo-situacao">${vencido ? html`<b class="selo vermelho">VENCEU</b>` : html`<b class="selo">PRONTO</b>`}
    <span>Em pé · ${esc(fmtBytes(registro.bytes))} · ${plan.until ? html`válido até ${ddmmDoDia(plan.until)}` : html`validade por oferta`}</span></p>
  ${vencido ? html`<p class="erro">${esc(TEXTOS_VIDEO.t4(ultimoDia))}</p>` : html`<p class="nota">${esc(TEXTOS_VIDEO.t2(ultimoDia))}</p>`}
  <div class="cartao vo-legenda"><p>${esc(p.legenda)}</p>
    <button type="button" class="b claro pequeno" data-acao="vo-copiar">${p.copiado ? html`Copiada ✓` : html`Copiar legenda`}</button></div>
  <div class="botoes">
    <button type="button" class="b claro" data-acao="vo-salvar"${p.ocupado && html` disabled`}>${svg('baixar')}Salvar</button>
    <button type="button" class="b claro" data-acao="vo-outro">Fazer outro</button>
  </div>
  <div class="ao-alcance">${nota && html`<p class="vo-dito ${nota.certo ? html`vo-certo` : html`erro`}" role="status">${esc(nota.texto)}</p>`}
    <button type="button" class="b largo vo-gerar" data-acao="vo-compartilhar"${(vencido || p.ocupado) && html` disabled`}>${svg('compartilhar')}Compartilhar</button></div>`;
};
