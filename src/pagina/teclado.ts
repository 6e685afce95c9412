import type { Controle } from '../casca/contrato';
import { saidaDe } from './voltar';

const CAMPO = 'input, textarea, select, [contenteditable]';
const CONTROLE = 'button, a, summary';
const ESCOLHIDA = '[aria-current="true"]';
/**
 * What is chosen already: Enter does not choose it again, even if it is a button, but presses the screen's
 * `data-enter`.
 */
const JA_ESCOLHIDO = `${ESCOLHIDA}, [data-escolhido]`;

type Seta = NonNullable<Controle['seta']>;
const SETAS: Readonly<Record<string, Parameters<Seta>>> = {
  ArrowUp: ['linha', -1],
  ArrowDown: ['linha', 1],
  ArrowLeft: ['coluna', -1],
  ArrowRight: ['coluna', 1],
};

/** The keys of a wide window. What has the focus comes first: a field keeps all but Esc, a button its Enter. */
export const criarTeclado = (raiz: HTMLElement, seta: Seta) => {
  const folha = () => raiz.querySelector('.folha');
  /**
   * The row to which an arrow has led is not on the screen yet. A held arrow waits for it: on a slow browser it moves
   * more slowly, instead of running ahead of what is shown.
   */
  let aMostrar = false;
  const mostrou = () => {
    aMostrar = false;
  };

  const escapar = (campo: HTMLElement | null) => {
    if (!campo) saidaDe(raiz)?.click();
    else if (campo instanceof HTMLInputElement && campo.value && campo.matches('[data-pc-busca]')) {
      campo.value = '';
      campo.form?.requestSubmit();
    } else campo.blur();
  };

  const mover = (e: KeyboardEvent, [sentido, passo]: Parameters<Seta>) => {
    const aberta = folha();
    // Up and down are for lists: they scroll a long sheet, but never the page.
    if (sentido === 'linha' && !(aberta && aberta.scrollHeight > aberta.clientHeight)) e.preventDefault();
    if (aberta || (e.repeat && aMostrar) || !seta(sentido, passo)) return;
    e.preventDefault();
    // Otherwise Enter would press the button that was clicked before.
    const linha = raiz.querySelector<HTMLElement>(ESCOLHIDA);
    linha?.focus();
    if (linha !== document.activeElement) raiz.querySelector('main')?.focus({ preventScroll: true });
    aMostrar = true;
    requestAnimationFrame(() => setTimeout(mostrou));
  };

  const confirmar = (e: KeyboardEvent, controle: Element | null) => {
    if (folha() || (controle && !controle.matches(JA_ESCOLHIDO))) return;
    const botao = raiz.querySelector<HTMLElement>('[data-enter]:not(:disabled)');
    if (!botao) return;
    e.preventDefault();
    botao.click();
  };

  return (e: KeyboardEvent) => {
    const { key, target } = e;
    if (e.ctrlKey || e.altKey || e.metaKey || !(target instanceof Element)) return;
    const campo = target.closest<HTMLElement>(CAMPO);
    const naSeta = SETAS[key];
    if (e.repeat && (key === 'Enter' || key === 'Escape')) {
      // A held Enter or Esc counts once. Only in a text of several lines a held Enter writes more lines.
      if (!(campo instanceof HTMLTextAreaElement)) e.preventDefault();
    } else if (key === 'Escape') {
      // Otherwise the browser would also take Esc for the back key, and go back twice.
      e.preventDefault();
      escapar(campo);
    } else if (campo) {
      // Up and down would only deselect an amount that came filled, and what is typed next would be added to it.
      if (naSeta?.[0] === 'linha' && campo.matches('[data-troca]')) e.preventDefault();
    } else if (naSeta) mover(e, naSeta);
    else if (key === 'Enter') confirmar(e, target.closest(CONTROLE));
  };
};
