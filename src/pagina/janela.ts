import { levarAoAlto } from './lugar-do-aviso';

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

  /**
   * Scrolls the field with the focus out from under what covers it. The style sheets leave room between a field and the
   * buttons below it, but that counts as the field gets the focus: before the keyboard opens, and not with the largest
   * letters.
   */
  const descobrir = (soltando: boolean) => {
    const campo = document.activeElement;
    if (!ehCampo(campo) || !tapado(campo)) return;
    campo.scrollIntoView({ block: 'center' });
    if (soltando && tapado(campo)) soltarBarras(Number.POSITIVE_INFINITY);
    if (tapado(campo)) levarAoAlto(campo);
  };
  /** Waits a frame, for the browser scrolls to the field by itself, and a turned window may be drawn anew. */
  const descobrirLogo = (soltando: boolean) => requestAnimationFrame(() => descobrir(soltando));

  raiz.addEventListener('focusin', () => baixa && descobrirLogo(false));
  // The page may have moved the field under the bars, as after a saved count: whoever goes on typing sees it again. Not so
  // a text of several lines, for it may be higher than what the keyboard leaves; nor a box that is ticked.
  raiz.addEventListener('input', e => {
    if (e instanceof InputEvent && e.target instanceof HTMLInputElement) descobrir(false);
  });

  /** To be called whenever the window has changed its size. */
  return () => {
    const cresceu = pagina.clientHeight - altura;
    const virou = pagina.clientWidth !== largura;
    ({ clientWidth: largura, clientHeight: altura } = pagina);
    const foco = document.activeElement;
    const campo = ehCampo(foco) && matchMedia('(pointer: coarse)').matches ? foco : null;

    // While the phone is turned, its keyboard stays open for the field that has the focus.
    const fechou = virou ? !campo : cresceu > TECLADO_PX;
    // A browser's bar that comes back, or a dragged window, must not pull the page away from somebody who reads.
    const outraTira = virou ? baixa > 0 : cresceu < -TECLADO_PX;
    soltarBarras(fechou ? 0 : baixa);
    // A phone's back key puts the keyboard away but leaves the focus in the field, and the next field that the app
    // chooses would bring it back.
    if (fechou && campo instanceof HTMLInputElement) campo.blur();
    if (!campo || !outraTira) return;
    soltarBarras(SOBRA_PX);
    descobrirLogo(true);
  };
};
