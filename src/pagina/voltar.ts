import { ouvirTeclaVoltar } from '../aparelho/tecla-voltar';

/**
 * Whether a sheet is open. One without a way out has to be answered: the back key must not reach the screen below it
 * either.
 */
const presa = (raiz: HTMLElement) => raiz.querySelector('.veu') !== null;

/** What closes something that was opened within the screen: a "(?)", a camera, the panel beside a table. */
const DE_DENTRO = 'details.ajuda[open] > summary, [data-esc]';
/** What is open within the screen, in the order in which it was opened. */
const abertas = new Set<HTMLElement>();
const verAbertas = (raiz: HTMLElement) => {
  for (const e of abertas) if (!e.isConnected || !e.matches(DE_DENTRO)) abertas.delete(e);
  for (const e of raiz.querySelectorAll<HTMLElement>(DE_DENTRO)) abertas.add(e);
};

/** The way out of what was opened last: of something within the screen or the sheet, of the sheet, of the screen. */
export const saidaDe = (raiz: HTMLElement) => {
  verAbertas(raiz);
  return (
    [...abertas].findLast(e => !e.closest('[inert]')) ??
    raiz.querySelector<HTMLElement>(
      '.veu[data-acao], .folha [data-acao$="fechar-folha"], [data-acao="lojas-fechar"]',
    ) ??
    (presa(raiz) ? null : raiz.querySelector<HTMLElement>('.volta:not(.sair)'))
  );
};

/**
 * The phone's own back key also closes what was opened last, and leaves the app only where nothing is open: otherwise
 * it would close a half-done count. Answers what is to run after each redraw.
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
      // A sheet that is writing has stayed open: it waits for the next press.
      vigiar();
    };
  };
  // A "(?)" opens and closes without a redraw.
  raiz.addEventListener('toggle', vigiar, true);

  void ouvirTeclaVoltar(() => {
    // In the Android package the app itself has to close a `<dialog>`; a browser does it alone.
    const janela = document.querySelector('dialog');
    const saida = janela ? null : saidaDe(raiz);
    janela?.close();
    saida?.click();
    return janela !== null || saida !== null || presa(raiz);
  }).catch(() => {});
  return vigiar;
};
