/** A sheet without a way out has to be answered: what lies under it is out of reach for the back key too. */
const presa = (raiz: HTMLElement) => raiz.querySelector('.veu') !== null;

/** The way out of what is open: out of the sheet, else of the side panel, else back from the inner screen. */
export const saidaDe = (raiz: HTMLElement) =>
  raiz.querySelector<HTMLElement>('.veu[data-acao], .folha [data-acao$="fechar-folha"], [data-acao="lojas-fechar"]') ??
  (presa(raiz)
    ? null
    : (raiz.querySelector<HTMLElement>('.lado [data-esc]') ?? raiz.querySelector<HTMLElement>('.volta:not(.sair)')));

/**
 * The phone's own back key takes that way too, and leaves the app only where there is none: else it
 * would close a half-done count. Answers what is to run after each redraw.
 */
export const criarVoltar = (raiz: HTMLElement) => {
  let vigia: CloseWatcher | null = null;
  const vigiar = () => {
    const aberto = presa(raiz) || saidaDe(raiz) !== null;
    if (!aberto) {
      vigia?.destroy();
      vigia = null;
    }
    if (!aberto || vigia || !('CloseWatcher' in window)) return;
    vigia = new CloseWatcher();
    vigia.onclose = () => {
      vigia = null;
      saidaDe(raiz)?.click();
      // A sheet that is writing stays open.
      vigiar();
    };
  };
  return vigiar;
};
