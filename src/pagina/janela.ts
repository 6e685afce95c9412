import { levarAbaixoDoAviso } from './lugar-do-aviso';

/** A keyboard is higher than any bar of a browser that comes and goes. */
const TECLADO_PX = 150;
/** So little is left above the keyboard of a phone on its side, or of a small tablet. */
const SOBRA_PX = 320;
/** In a window this small no bar stays in place, with a keyboard or without. */
const TIRA = '(max-width: 480px) and (max-height: 500px), (max-height: 240px)';

const ehCampo = (alvo: Element | null) => alvo instanceof HTMLInputElement || alvo instanceof HTMLTextAreaElement;

/** What covers a field may leave its middle free, or one of its edges. */
const tapado = (campo: Element) => {
  const { left, width, top, height, bottom } = campo.getBoundingClientRect();
  return [top + 2, top + height / 2, bottom - 2].some(y => document.elementFromPoint(left + width / 2, y) !== campo);
};

/**
 * The room that the style sheets leave between a field and the buttons below it counts as the field gets the focus:
 * before the keyboard opens, and not with the largest letters.
 */
const descobrir = () => {
  const campo = document.activeElement;
  if (ehCampo(campo) && tapado(campo)) campo.scrollIntoView({ block: 'center' });
};

/**
 * Keeps the field in sight into which somebody types on a phone. In a low window the bars that stay at its edges let go
 * of their places: `data-barras-soltas` on the root tells the style sheets. The focus alone never changes that, or the
 * page would jump from field to field.
 */
export const criarJanela = (raiz: HTMLElement) => {
  const pagina = document.documentElement;
  let { clientWidth: largura, clientHeight: altura } = pagina;
  /** Up to this height of the window the bars let go; 0 while no keyboard is open. */
  let baixa = 0;
  const soltarBarras = (ate: number) => {
    baixa = ate;
    pagina.toggleAttribute('data-barras-soltas', altura <= baixa || matchMedia(TIRA).matches);
  };
  soltarBarras(0);

  // The browser itself scrolls to a field right after this event.
  raiz.addEventListener('focusin', () => baixa && requestAnimationFrame(descobrir));

  /** To be called whenever the window has changed its size. */
  return () => {
    const cresceu = pagina.clientHeight - altura;
    const virou = pagina.clientWidth !== largura;
    ({ clientWidth: largura, clientHeight: altura } = pagina);
    const foco = document.activeElement;
    const campo = ehCampo(foco) && matchMedia('(pointer: coarse)').matches ? foco : null;

    // In a window that was turned nobody knows yet whether the keyboard is coming back.
    soltarBarras(virou || cresceu > TECLADO_PX ? 0 : baixa);
    if (virou || !campo) return;
    // A phone's back key puts the keyboard away but leaves the focus in the field, and the next field that the app
    // chooses would bring it back.
    if (cresceu > TECLADO_PX && campo instanceof HTMLInputElement) campo.blur();
    // A browser's bar that comes back, or a dragged window, must not pull the page away from somebody who reads.
    if (cresceu >= -TECLADO_PX) return;
    soltarBarras(SOBRA_PX);
    descobrir();
    if (tapado(campo)) soltarBarras(Number.POSITIVE_INFINITY);
    if (tapado(campo)) levarAbaixoDoAviso(campo);
  };
};
