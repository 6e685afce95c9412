import { comAcao } from './redesenho';

const DESCANSO_MS = 500;

/**
 * A button at work is disabled, and what a tap has dealt with is gone. The browser then gives the focus to nobody,
 * and a screen reader is back at the top of the app. So a button gets it back, and a row hands it on to the next one.
 *
 * A button that got the focus in this way is not pressed by the second of two quick Enters. Whoever has dealt with a
 * row by mouse or finger does not look at the focus: no key presses the next row's button until they have moved there.
 */
export const semPerderFoco = (raiz: HTMLElement, desenhar: () => void) => {
  let dono: HTMLElement | null = null;
  /** Before this time no key presses the button that has the focus. */
  let livreEm = 0;
  let comTecla = false;
  raiz.addEventListener('focusin', ({ target }) => {
    dono = target instanceof HTMLElement ? target : null;
    livreEm = 0;
  });
  raiz.addEventListener('pointerdown', () => {
    comTecla = false;
  });
  raiz.addEventListener('keydown', e => {
    comTecla = true;
    const aperta = (e.key === 'Enter' || e.key === ' ') && e.target instanceof HTMLButtonElement;
    if (aperta && performance.now() < livreEm) e.preventDefault();
  });
  const deNinguem = () => document.activeElement?.matches('body, :disabled') === true;

  return () => {
    const antes = dono;
    const tinha = antes === document.activeElement || !antes?.isConnected || antes.matches('button:disabled');
    const seguintes = linhasDepois(raiz, antes);
    desenhar();
    if (!antes || !deNinguem() || (antes.isConnected && antes.matches(':disabled'))) return;
    // The person had moved the focus away from the button before: do not give it back.
    if (!tinha) {
      dono = null;
      return;
    }
    // The same button may stand elsewhere now, as "Cheguei" does once it has been pressed.
    const mudou = comAcao(raiz, antes.getAttribute('data-acao'));
    for (const e of [antes, mudou, ...seguintes, ...raiz.querySelectorAll<HTMLElement>('.folha, main')])
      if (deNinguem()) e?.focus({ preventScroll: true });
    const daOutra = dono !== antes && dono !== mudou;
    livreEm = daOutra && !comTecla ? Number.POSITIVE_INFINITY : performance.now() + DESCANSO_MS;
  };
};

/**
 * The buttons that do the same in the rows below. None for a main button, nor for one that is gone already, as "Menos
 * um" with the last piece of its product: whoever goes on pressing would press that of another row.
 */
const linhasDepois = (raiz: HTMLElement, linha: HTMLElement | null) => {
  const [tipo] = /^[^:]+:/.exec(linha?.dataset.acao ?? '') ?? [];
  if (!linha?.isConnected || !tipo || linha.matches('.b')) return [];
  const linhas = [...raiz.querySelectorAll<HTMLElement>(`[data-acao^="${tipo}"]`)];
  return linhas.slice(linhas.indexOf(linha) + 1);
};
