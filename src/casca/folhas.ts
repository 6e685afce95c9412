/*
 * Decides how each kind of sheet is drawn and who may have it open. `FOLHAS` holds one row for
 * each `t`, and most rows pass the drawing on to a feature's controller, which answers nothing
 * while its `pronto` is missing. `folhaAberta` reads `folha` and `sub` from the shared state and
 * picks the row, or else the sheet that the inner screen keeps. `podeFolha` reads the same rows
 * but only answers yes or no: it neither draws nor closes.
 */
import { emFolha } from '../kit/folha';
import { esc, html, type Marcacao } from '../kit/marcacao';
import { haTrabalhoPelaMetade } from '../kit/rascunho';
import { funcoesDoScanner, inicioRestrito, visaoInicio } from '../porta/funcoes';
import type { Casca } from './casca';
import type { FolhaAberta, TelaDeDentro } from './contrato';
import type { Controles } from './controles';
import { folhaLojas } from './lojas';
import { comFuncao, ligada, perfilDaRua, tem } from './permissoes';

/**
 * `Extract` narrows `f` to the sheet with this `t`, so a row cannot read fields that belong to
 * another sheet. Null or undefined means there is nothing to draw.
 */
type Desenho<T extends FolhaAberta['t']> = (
  k: Controles,
  f: Extract<FolhaAberta, { t: T }>,
  c: Casca,
) => Marcacao | null | undefined;

/**
 * `quem` is required, even as null: a new kind of sheet does not compile until its row says who
 * may have it.
 */
interface Folha<T extends FolhaAberta['t']> {
  folha: Desenho<T>;
  /** Who may have the sheet open; null for a sheet that belongs to the screen below, and closes with it. */
  quem: ((c: Casca) => boolean) | null;
  /** Couriers and collectors, who have an app of their own, may have this sheet open too. */
  naRua?: true;
}

/**
 * One scanner function set to exactly `true` is enough.
 */
const podeLer = ({ estado }: Casca) => Object.values(funcoesDoScanner(estado.pessoa)).includes(true);

/** How each sheet is drawn: by the feature that opened it. */
const FOLHAS: { readonly [T in FolhaAberta['t']]: Folha<T> } = {
  lojas: { folha: (_, f) => folhaLojas(f), quem: comFuncao('lojas.minhas'), naRua: true },
  'lojas-seletor': {
    // `!= null` covers both null and undefined, so a missing `dentro` counts as no wide frame.
    folha: (k, _, c) => k.lojas.folha(c.dentro?.computador() != null),
    quem: c => ligada(c, 'lojas.minhas') && !inicioRestrito(c.estado.pessoa),
  },
  sair: {
    // The warnings are gathered at each drawing, and a feature that is not ready adds none. The
    // texts and `folhaSair` are constants declared further down, which works because this runs
    // only after the module has loaded.
    folha: (k, _, c) =>
      folhaSair(c.porta.sessao !== undefined, [
        ...(haTrabalhoPelaMetade() ? [SO_ATE_SAIR] : []),
        ...(k.video?.pronto?.temAlgo() ? [VIDEO_SO_AQUI] : []),
        ...(k.entregas?.pronto?.antesDeSair() ?? []),
      ]),
    // Without `naRua` beside it, `podeFolha` would still refuse couriers and collectors, whatever
    // this answers.
    quem: () => true,
    naRua: true,
  },
  scanner: { folha: (k, f) => k.contagem?.pronto?.folha(f), quem: podeLer },
  confirmar: { folha: (k, f) => k.aprovar.folha(f), quem: tem('APROVAR') },
  recusar: { folha: (k, f) => k.aprovar.folha(f), quem: tem('APROVAR') },
  preco: {
    folha: (k, f) => k.contagem?.pronto?.folha(f),
    // With a `quem` of its own, the row is not asked whether the screen has closed. The test on
    // `sub` is what ties this sheet to the count.
    quem: c => c.estado.sub?.t === 'contagem' && ligada(c, 'precificar'),
  },
  'busca-coleta': { folha: (k, f) => k.contagem?.pronto?.folha(f), quem: null },
  'terminar-contagem': { folha: (k, f) => k.contagem?.pronto?.folha(f), quem: null },
  caixa: { folha: (k, f) => k.inicio.folha(f), quem: c => visaoInicio(c.estado.pessoa).resumoCaixa },
  estoque: { folha: (k, f) => k.produtos?.pronto?.folha(f), quem: null },
  avisos: { folha: (k, f) => k.avisos.folha(f), quem: () => true, naRua: true },
  'cp-nova': { folha: (k, f) => k.contas?.pronto?.folha(f), quem: null },
  'cp-pagar': { folha: (k, f) => k.contas?.pronto?.folha(f), quem: null },
  sino: { folha: (k, f) => k.sino?.pronto?.folha(f), quem: comFuncao('alertas.ver') },
  'sino-det': { folha: (k, f) => k.sino?.pronto?.folha(f), quem: comFuncao('alertas.ver') },
  alertas: { folha: (k, f) => k.sino?.pronto?.folha(f), quem: comFuncao('alertas.ver') },
  'ma-limite': { folha: (k, f) => k.sino?.pronto?.folha(f), quem: null },
  'ma-horario': { folha: (k, f) => k.sino?.pronto?.folha(f), quem: null },
  'vender-qtd': { folha: (k, f) => k.vender?.pronto?.folha(f), quem: null },
  'orc-cancelar': { folha: (k, f) => k.vender?.pronto?.folha(f), quem: null },
  'orc-compartilhado': { folha: (k, f) => k.vender?.pronto?.folha(f), quem: null },
  'cb-receber': { folha: (k, f) => k.cobranca?.pronto?.folha(f), quem: null },
  'cb-visita': { folha: (k, f) => k.cobranca?.pronto?.folha(f), quem: null },
  'cb-marcar': { folha: (k, f) => k.cobranca?.pronto?.folha(f), quem: null },
  'cb-prestar': { folha: (k, f) => k.cobranca?.pronto?.folha(f), quem: null },
  relatorios: { folha: k => k.relatorios.folha(), quem: tem('RELATORIOS') },
  'pc-descartar': { folha: (k, f) => k.pedidos?.pronto?.folha(f), quem: null },
  'fd-entrou': { folha: (k, f) => k.fluxo?.pronto?.folha(f), quem: null },
  'fd-gaveta': { folha: (k, f) => k.fluxo?.pronto?.folha(f), quem: null },
  'fd-filtro': { folha: (k, f) => k.fluxo?.pronto?.folha(f), quem: null },
  'rp-cal': { folha: (k, f) => k.resumo?.pronto?.folha(f), quem: null },
  'rp-semcusto': { folha: (k, f) => k.resumo?.pronto?.folha(f), quem: null },
};

/** Tells the compiler that the record fits the row of its own `t`. */
const desenhar = <T extends FolhaAberta['t']>(t: T, k: Controles, f: Extract<FolhaAberta, { t: T }>, c: Casca) =>
  FOLHAS[t].folha(k, f, c);

/** Whether this person may have this sheet open, over a screen that has closed or one that stays. */
export const podeFolha = (c: Casca, { t }: FolhaAberta, telaFechou: boolean): boolean => {
  const { quem, naRua } = FOLHAS[t];
  // For `estoque`, `quem` is null: the answer is true while the screen stays and false once it has
  // closed, whatever the profile. For `sino`, a courier gets false before `quem` is called, since
  // the row has no `naRua`.
  return quem ? (!perfilDaRua(c) || naRua === true) && quem(c) : !telaFechou;
};

/**
 * The sheets that an inner screen keeps in its own state. One in `folha`, opened over the screen since, is drawn
 * instead.
 */
const DA_TELA: { readonly [T in TelaDeDentro['t']]?: (k: Controles) => Marcacao | null | undefined } = {
  // Unlike in `FOLHAS`, a screen may be left out here: it then has no sheet of its own to draw.
  etiquetas: k => k.etiquetas?.pronto?.folha(),
  precificar: k => k.precificar?.pronto?.folha(),
  promocoes: k => k.promocoes?.pronto?.folha(),
  'promocoes-loja': k => k.promocoes?.pronto?.folhaDaLoja(),
  video: k => k.video?.pronto?.folha(),
};

export const folhaAberta = (k: Controles, c: Casca) => {
  const { folha, sub } = c.estado;
  // The second half also runs when `folha` is set but its row draws nothing. With `estoque` open
  // and `produtos` not ready, the screen in `sub` is asked for its sheet.
  return (folha && desenhar(folha.t, k, folha, c)) || (sub && DA_TELA[sub.t]?.(k));
};

const SO_ATE_SAIR =
  'O que ficou pela metade é descartado: uma promoção, o cadastro ou a edição de um produto, os preços de uma nota.';
const VIDEO_SO_AQUI = 'O vídeo das ofertas se perde, se você ainda não o salvou nem compartilhou.';

/**
 * `apagaSessao` only chooses the wording; the leaving itself hangs on the action `sair-confirmar`.
 * Closing the sheet and its first button share `sair-cancelar`, so both ways of staying end alike.
 * Each warning is plain text, escaped here into a paragraph of its own, and an empty list adds
 * none.
 */
const folhaSair = (apagaSessao: boolean, avisos: readonly string[]): Marcacao =>
  emFolha(
    { rotulo: html`Sair do aplicativo`, fechar: html`sair-cancelar` },
    html`
    <h2>Sair do aplicativo?</h2>
    <p>${
      apagaSessao
        ? html`Sair apaga a sessão deste celular: para entrar de novo, usuário e senha.`
        : html`Você volta à entrada e confirma sua identidade para entrar novamente.`
    } O vínculo com a loja e os envios pendentes ficam guardados.</p>
    ${avisos.map(texto => html`<p class="atencao">${esc(texto)}</p>`)}
    <div class="botoes">
      <button type="button" class="b claro" data-acao="sair-cancelar">Continuar no app</button>
      <button type="button" class="b" data-acao="sair-confirmar">Sair</button>
    </div>`,
  );
