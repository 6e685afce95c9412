import { ouvirTeclaVoltar } from '../aparelho/tecla-voltar';

/** A sheet without a way out has to be answered: what lies under it is out of reach for the back key too. */
const presa = (raiz: HTMLElement) => raiz.querySelector('.veu') !== null;

/** What closes something that was opened within the screen: a "(?)", a camera, the panel beside a table. */
const DE_DENTRO = 'details.ajuda[open] > summary, [data-esc]';
/** As they were opened, one after the other. */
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
  // A "(?)" opens and closes without a redraw.
  raiz.addEventListener('toggle', vigiar, true);

  void ouvirTeclaVoltar(() => {
    // In a browser the key closes these by itself.
    const janela = document.querySelector('dialog');
    const saida = janela ? null : saidaDe(raiz);
    janela?.close();
    saida?.click();
    return janela !== null || saida !== null || presa(raiz);
  }).catch(() => {});
  return vigiar;
};
