/** Between the status line and what stands below it (casca.css). */
const VAO = 12;
const CAMPO = '.conteudo :is(input, select, textarea)';
/** Whoever has touched nothing for so long only looks. */
const SO_OLHA_MS = 15_000;

/**
 * The status line comes, grows and goes above a content that stays where it is while a finger may be on its
 * way there: the page scrolls by what the line takes. Where it cannot, the line's room stays until the
 * person types or goes on.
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
   * A new line makes room for the field that somebody types into, for no finger is on its way elsewhere, and for
   * what must be seen whole (`data-inteiro`): a code half covered can't be read.
   */
  const descobrir = () => {
    const foco = document.activeElement;
    const campo = foco?.matches('.conteudo :is(input, textarea)') ? foco : raiz.querySelector('[data-inteiro]');
    const daLinha = aviso();
    if (!daLinha || !campo) return;
    const { top } = campo.getBoundingClientRect();
    if (top >= daLinha.top - VAO && top < daLinha.bottom + VAO) scrollBy(0, top - daLinha.bottom - VAO);
  };

  const altura = () => scrollY - linha() - vaga;

  const dar = (novaVaga: number, sobra: number) => {
    vaga = novaVaga;
    raiz.style.setProperty('--vaga', `${vaga}px`);
    // A short page has to be long enough to scroll by the line.
    raiz.style.minHeight = `calc(100% + ${sobra}px)`;
  };

  /** Where a finger may be on its way from. Whoever types has none. */
  let tocado: Element | null = null;
  let quando = 0;
  /** The open tab was tapped again. The next redraw is that tap's own, and shows it as if just opened. */
  let deNovo = false;
  const dedoACaminho = () => {
    if (!tocado || deNovo || performance.now() - quando > SO_OLHA_MS) return false;
    // Once its button is gone the line tells what became of it, and is waited for. The store's silence never is.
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
    // The line's own button goes with it.
    tocado = target.closest('.aviso') ? raiz : target;
    deNovo = target.closest('.nav, .lateral') !== null;
    quando = performance.now();
  });

  return {
    /** How far the content itself is scrolled. */
    altura,
    /** Before a redraw. Answers afterwards how much further down the field now stands in which somebody types. */
    marcarCampo: () => {
      const campo = document.activeElement;
      const { top = 0, bottom = 0 } = campo?.getBoundingClientRect() ?? {};
      // Who has scrolled away from it reads something else.
      if (!campo?.matches(CAMPO) || top < 0 || bottom > innerHeight) return () => 0;
      const antes = top + altura();
      return () => (campo.checkVisibility() ? campo.getBoundingClientRect().top + altura() - antes : 0);
    },
    /** After a redraw of the same place. */
    manter: (altura: number) => {
      const sobra = linha();
      const fica = dedoACaminho();
      deNovo = false;
      // At the top of the page it comes above the content, and covers none of it; or no longer, after a while.
      const aoAlto = sobra > sobraAntes ? altura <= 0 : Math.round(altura) === 0;
      const noTopo = !fica && aoAlto && !document.activeElement?.matches(CAMPO);
      const y = noTopo ? 0 : altura + sobra;
      const alvo = Math.max(0, y);
      dar(fica ? alvo - y : 0, Math.min(sobra, alvo));
      if (Math.abs(scrollY - alvo) >= 1) scrollTo(0, alvo);
      if (sobra !== sobraAntes) descobrir();
      sobraAntes = sobra;
    },
    /** Another place needs nothing of what was kept. Answers how far down the line moves its content. */
    soltar: () => {
      dar(0, 0);
      return linha();
    },
  };
};
