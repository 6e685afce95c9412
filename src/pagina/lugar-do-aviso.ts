/** The gap between the status line and what stands below it (casca.css). */
const VAO = 12;
const CAMPO = '.conteudo :is(input, select, textarea)';
/** A person who has touched nothing for so long is only looking: no finger is on its way. */
const SO_OLHA_MS = 15_000;

/** Scrolls the field to the top, below the bar or the status line that stands there. A sheet has neither. */
export const levarAoAlto = (campo: Element) => {
  campo.scrollIntoView();
  const tela = campo.closest('.conteudo');
  const acima = tela?.querySelector(':scope > .aviso') ?? tela?.parentElement?.querySelector('.topo');
  const fim = Math.max(0, acima?.getBoundingClientRect().bottom ?? 0);
  if (tela) scrollBy(0, campo.getBoundingClientRect().top - fim - VAO);
};

/**
 * The status line comes, grows and goes above a content that stays where it is while a finger may be on its way there:
 * the page scrolls by the height of the line. Where it cannot scroll, as at its top, a line that goes leaves its room
 * empty until the person types or goes on.
 */
export const criarLugarDoAviso = (raiz: HTMLElement) => {
  let vaga = 0;
  let sobraAntes = 0;

  const aviso = () => raiz.querySelector('.conteudo > .aviso')?.getBoundingClientRect();
  const linha = () => {
    const { height } = aviso() ?? {};
    return height === undefined ? 0 : height + VAO;
  };

  /**
   * Moves the page if a new status line covers the field into which somebody types, for then no finger is on its way
   * elsewhere; or what must be seen whole (`data-inteiro`), for a code half covered can't be read.
   */
  const descobrir = () => {
    const foco = document.activeElement;
    const campo = foco?.matches('.conteudo :is(input, textarea)') ? foco : raiz.querySelector('[data-inteiro]');
    const daLinha = aviso();
    if (!daLinha || !campo) return;
    const { top } = campo.getBoundingClientRect();
    if (top >= daLinha.top - VAO && top < daLinha.bottom + VAO) levarAoAlto(campo);
  };

  const altura = () => scrollY - linha() - vaga;

  const dar = (novaVaga: number, sobra: number) => {
    vaga = novaVaga;
    raiz.style.setProperty('--vaga', `${vaga}px`);
    // A short page has to be long enough to scroll by the line.
    raiz.style.minHeight = `calc(100% + ${sobra}px)`;
  };

  /** What the person has touched last; null once they type. From there a finger may be on its way to something else. */
  let tocado: Element | null = null;
  let quando = 0;
  /** The open tab was tapped again: the next redraw comes of that tap, and shows the tab as if just opened. */
  let deNovo = false;
  const dedoACaminho = () => {
    if (!tocado || deNovo || performance.now() - quando > SO_OLHA_MS) return false;
    // When the touched button is gone, the status line tells what came of the tap: the person waits for that, and taps
    // nothing meanwhile. Nobody waits for the line that says that the store is out of reach.
    return tocado.isConnected || raiz.querySelector('.conteudo > .aviso.fora') !== null;
  };
  const aoDigitar = () => {
    tocado = null;
    if (!vaga || aviso()) return;
    const alvo = Math.max(0, scrollY - vaga);
    dar(0, 0);
    scrollTo(0, alvo);
  };
  raiz.addEventListener('input', aoDigitar);
  raiz.addEventListener('submit', aoDigitar);
  raiz.addEventListener('pointerdown', ({ target }) => {
    if (!(target instanceof Element)) return;
    // A button in the status line disappears with the line: the whole screen counts as touched instead.
    tocado = target.closest('.aviso') ? raiz : target;
    deNovo = target.closest('.nav, .lateral') !== null;
    quando = performance.now();
  });

  return {
    /** How far the content itself is scrolled, without the room of the status line. */
    altura,
    /**
     * To be called before a redraw. Answers a function that tells afterwards how much further down the field now stands
     * in which somebody types.
     */
    marcarCampo: () => {
      const campo = document.activeElement;
      const { top = 0, bottom = 0 } = campo?.getBoundingClientRect() ?? {};
      // A person who has scrolled away from the field is reading something else.
      if (!campo?.matches(CAMPO) || top < 0 || bottom > innerHeight) return () => 0;
      const antes = top + altura();
      return () => (campo.checkVisibility() ? campo.getBoundingClientRect().top + altura() - antes : 0);
    },
    /** To be called after a redraw of the same place. */
    manter: (altura: number) => {
      const sobra = linha();
      const fica = dedoACaminho();
      deNovo = false;
      // At the top of the page, while no finger is on its way, the line may push the content down as it comes, and let
      // it up again as it goes.
      const aoAlto = sobra > sobraAntes ? altura <= 0 : Math.round(altura) === 0;
      const noTopo = !fica && aoAlto && !document.activeElement?.matches(CAMPO);
      const y = noTopo ? 0 : altura + sobra;
      const alvo = Math.max(0, y);
      dar(fica ? alvo - y : 0, Math.min(sobra, alvo));
      if (Math.abs(scrollY - alvo) >= 1) scrollTo(0, alvo);
      if (sobra !== sobraAntes) descobrir();
      sobraAntes = sobra;
    },
    /**
     * To be called after a redraw of another place: gives up the room that was kept. Answers how far down the status
     * line moves the content.
     */
    soltar: () => {
      dar(0, 0);
      return linha();
    },
  };
};
