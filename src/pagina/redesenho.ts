import type { Marcacao } from '../kit/marcacao';
import { criarRemendo } from '../kit/remendo';
import { criarLugarDoAviso } from './lugar-do-aviso';
import { calar, criarVoz } from './voz';

/** The way to what is open: the tab, its inner screen, and the place within that one that the screen itself names. */
type Lugar = readonly unknown[];

/**
 * Draws the screen from its markup. What is the same stays on the page, with all that the person typed, opened
 * or scrolled there. Another place and another sheet are built anew, so that nothing of one is left in the next.
 */
export const criarRedesenho = (raiz: HTMLElement) => {
  const modelo = document.createElement('template');
  const novo = modelo.content;
  let desenhada = '';
  const remendar = criarRemendo(raiz);
  criarVoz(raiz);
  const irPara = criarRolagem();
  const aviso = criarLugarDoAviso(raiz);
  let folhaNaTela: string | null = null;
  /** The sheet that the open one replaced, and what leads back to where it was left. */
  let deixada: { nome: string | null; voltar: Volta } | null = null;
  /** The focus that the open sheet took away; it goes back there when the sheet closes. */
  let focoAntesDaFolha: Element | null = null;

  /** Adds to the newly drawn tree what the shell itself sets on the page: otherwise each redraw would take it away. */
  const preparar = () => {
    calar(novo);
    const folha = novo.querySelector<HTMLElement>('.folha');
    folha?.setAttribute('tabindex', '-1');
    // The title of the sheet's step once more, for a browser that translates the page changes the label itself.
    if (folha) folha.dataset.passo = folha.ariaLabel ?? '';
    // What lies under the veil is out of reach for a keyboard and a screen reader too.
    if (novo.querySelector('.veu'))
      for (const e of novo.children) e.toggleAttribute('inert', !e.matches('.veu, .folha, .toast'));
  };

  /**
   * `folha` names the open sheet; none when there is no sheet, or when it is its screen's own. `porCima`: a register's
   * request is open, which has interrupted somebody: the page that they leave is kept for them.
   */
  return (marcacao: Marcacao, lugar: Lugar, folha: string | null, porCima = false) => {
    if (marcacao !== desenhada) {
      desenhada = marcacao;
      modelo.innerHTML = marcacao;
      preparar();
    }
    const foco = document.activeElement;
    const altura = aviso.altura();
    const desceu = aviso.marcarCampo();
    const deixar = () => (porCima ? deixarPagina(raiz, folhaNaTela) : null);
    const rolar = irPara([...lugar, novo.querySelector('main')?.dataset.de], altura, deixar);
    const acertarSelecao = marcarSelecao();
    if (rolar) for (const e of raiz.querySelectorAll('main, .lado')) e.remove();
    const pagina = rolar?.pagina;
    if (pagina) {
      raiz.querySelector('.folha')?.remove();
      raiz.append(...pagina.partes);
      folhaNaTela = pagina.folha;
    }

    const antes = raiz.querySelector<HTMLElement>('.folha');
    const depois = novo.querySelector<HTMLElement>('.folha');
    const mesma = antes !== null && depois !== null && folha === folhaNaTela;
    const volta = !mesma && deixada?.nome === folha ? deixada : null;
    if (!antes || !depois) deixada = null;
    else if (!mesma)
      deixada = {
        nome: folhaNaTela,
        voltar: marcarLugar(antes, antes.scrollTop),
      };
    folhaNaTela = folha;
    // A sheet's next step has a title of its own. It begins at its top, but the sheet does not rise again.
    const outroPasso = mesma && antes.dataset.passo !== depois.dataset.passo;
    if (outroPasso) antes.replaceChildren();
    else if (!mesma) antes?.remove();

    remendar(novo);
    acertarSelecao();
    let levou: HTMLElement | null = null;
    if (rolar) levou = rolar.rolar(aviso.soltar());
    else aviso.manter(altura + desceu());

    // The focus goes on into the screen just opened: a screen reader tells its name, and a key does not press again
    // what led there. Back from it the focus is on what led away, so that nobody begins a list anew.
    const aberto = rolar ? raiz.querySelector<HTMLElement>('main[tabindex]') : null;
    if (!levou) aberto?.focus({ preventScroll: true });

    if (depois && (!mesma || outroPasso)) {
      if (!antes) focoAntesDaFolha = aberto ?? foco;
      const aberta = raiz.querySelector<HTMLElement>('.folha');
      aberta?.scrollTo(0, 0);
      if (!(aberta && volta?.voltar(aberta))) aberta?.focus({ preventScroll: true });
    }
    if (antes && !depois && !aberto && focoAntesDaFolha instanceof HTMLElement)
      focoAntesDaFolha.focus({ preventScroll: true });
    if (!rolar && !antes !== !depois) seguirCampo(raiz, foco);
    if (mesma && pagina) {
      const deVolta = raiz.querySelector<HTMLElement>('.folha');
      deVolta?.scrollTo(0, pagina.rolada);
      deVolta?.focus({ preventScroll: true });
    }
    // Back from a register's request, the field in which the person was typing has the focus again. Not in a phone's
    // frame: there its keyboard would come back too.
    if (aberto?.matches('.lateral ~ main')) pagina?.foco?.focus({ preventScroll: true });
  };
};

/**
 * A double click on a row opens it, and then selects a word of the new screen, or only the gap between two. When a redraw
 * fills that gap or replaces that word, the browser stretches the selection over all that is drawn there. To be called
 * before a redraw; the answer, called after it, drops such a selection.
 */
const marcarSelecao = () => {
  const selecao = getSelection();
  // What is selected within a field counts as collapsed, and stays.
  if (selecao?.isCollapsed !== false) return () => {};
  const soVao = !String(selecao).trim();
  const pontas = [selecao.anchorNode, selecao.focusNode];
  return () => {
    if (soVao || pontas.some(ponta => !ponta?.isConnected)) selecao.removeAllRanges();
  };
};

/** A tablet that is turned shows the same form in a sheet instead of a side panel: whoever types there goes on. */
const seguirCampo = (raiz: HTMLElement, antes: Element | null) => {
  if (!(antes instanceof HTMLInputElement) || antes.isConnected || !antes.form) return;
  const { form, de } = antes.form.dataset;
  const mesmo = [...raiz.querySelectorAll('form')].find(f => f.dataset.form === form && f.dataset.de === de);
  const campo = mesmo?.elements.namedItem(antes.name);
  if (!(campo instanceof HTMLInputElement)) return;
  campo.focus();
  // A date field has no caret to put back.
  if (antes.selectionStart !== null) campo.setSelectionRange(antes.selectionStart, antes.selectionEnd);
};

/** The page that a register's request covers, with all that the person has typed and opened there. */
const deixarPagina = (raiz: HTMLElement, folha: string | null) => ({
  partes: raiz.querySelectorAll('main, .lado, .folha'),
  folha,
  rolada: raiz.querySelector('.folha')?.scrollTop ?? 0,
  foco: raiz.querySelector<HTMLElement>(':focus'),
});
type Pagina = ReturnType<typeof deixarPagina>;

/** Another place begins at its top; back from one further in, a place stands where it was left. */
const criarRolagem = () => {
  let naTela: Lugar = [];
  /** For each place on the way to the open one, by its depth: what leads back to where it was left. */
  const voltas: { voltar: Volta; pagina: Pagina | null }[] = [];
  /** Null while the place is the same; otherwise what to do once the new one is drawn. */
  return (lugar: Lugar, alturaAntes: number, deixar: () => Pagina | null) => {
    const antes = naTela;
    const agora = lugar.filter(Boolean);
    naTela = agora;
    const parte = agora.findIndex((l, i) => l !== antes[i]);
    if (!antes.length || (parte < 0 && agora.length === antes.length)) return null;
    const volta = parte < 0 ? voltas[agora.length] : undefined;
    if (parte >= 0) voltas.splice(parte + 1);
    if (parte === antes.length)
      voltas[parte] = { voltar: marcarLugar(document.documentElement, Math.max(0, alturaAntes)), pagina: deixar() };
    return {
      pagina: volta?.pagina,
      rolar: (sobra: number) => {
        if (volta) return volta.voltar(document.documentElement, sobra);
        scrollTo(0, 0);
        return null;
      },
    };
  };
};

/**
 * Scrolls back to where a place was left, and gives the focus back to the button that led away from it. Answers that
 * button if it has taken the focus. `sobra`: by how much a status line has moved the content since.
 */
type Volta = (rola: Element, sobra?: number) => HTMLElement | null;

export const comAcao = (dentro: Element, acao: string | null) =>
  acao === null ? null : dentro.querySelector<HTMLElement>(`[data-acao="${CSS.escape(acao)}"]`);

/** How far down the button stands: in the sheet, which may still be on its way up, or in the window. */
const topoEm = (rola: Element, botao: Element) =>
  botao.getBoundingClientRect().top - (rola.matches('.folha') ? rola.getBoundingClientRect().top : 0);

/**
 * The height alone does not lead back: in a long list only the rows in sight have heights of their own
 * (kit/lista.ts). So the button that stands in the middle of the screen is put back there.
 */
const marcarLugar = (rola: Element, altura: number): Volta => {
  const levou = document.activeElement?.getAttribute('data-acao') ?? null;
  // A place that was left at its top begins there again, in sight of a status line that has come since.
  const noMeio = altura > 0 ? document.elementFromPoint(innerWidth / 2, innerHeight / 2) : null;
  const botao = noMeio?.closest('[data-acao]') ?? null;
  const acao = (rola.contains(botao) && botao?.getAttribute('data-acao')) || null;
  const topo = botao ? topoEm(rola, botao) : 0;
  return (rola, sobra = 0) => {
    // Look in `main` first: the side menu may have a button with the same action.
    const saida = comAcao(rola.querySelector('main') ?? rola, levou);
    // Focus before scrolling: with the focus its block of a long list gets its true height, which moves all below.
    saida?.focus({ preventScroll: true });
    rola.scrollTo(0, altura && altura + sobra);
    const agora = comAcao(rola, acao);
    if (agora) rola.scrollBy(0, topoEm(rola, agora) - topo);
    // A button that is hidden or disabled by now has not taken the focus.
    return saida === document.activeElement ? saida : null;
  };
};
