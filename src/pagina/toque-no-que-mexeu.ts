const DESCANSO_MS = 500;

/**
 * News from the store may move another button under a finger that is already on its way. So a button that acts at once
 * (`data-na-hora`) takes no tap until the person can have seen where it stands now.
 *
 * With `data-na-hora="pausa"` it also waits until taps and keys have stopped: for a button that does something else by
 * now, and that nobody may press without having read it. Not for one that is meant to be tapped quickly.
 */
export const semTocarNoQueMexeu = (raiz: HTMLElement, desenhar: () => void) => {
  const mexeuEm = new WeakMap<Element, number>();
  /** Where each button stands, and below which error. With another error it stays the same button, and keeps the focus. */
  const lugares = () =>
    new Map(
      [...raiz.querySelectorAll('[data-na-hora]')].map(b => [
        b,
        `${b.getBoundingClientRect().top} ${b.getAttribute('data-abaixo-de')}`,
      ]),
    );

  raiz.addEventListener(
    'click',
    e => {
      const botao = e.target instanceof Element && e.target.closest('[data-na-hora]');
      const mexeu = botao && performance.now() - (mexeuEm.get(botao) ?? -DESCANSO_MS) < DESCANSO_MS;
      if (!mexeu) return;
      if (botao.getAttribute('data-na-hora') === 'pausa') mexeuEm.set(botao, performance.now());
      // A key presses the button that has the focus, wherever that has moved.
      else if (e.detail === 0) return;
      e.preventDefault();
      e.stopPropagation();
    },
    true,
  );

  return () => {
    const tela = raiz.querySelector('main');
    const antes = lugares();
    desenhar();
    // The person has just opened another screen: there nothing has moved.
    if (raiz.querySelector('main') !== tela) return;
    for (const [botao, lugar] of lugares()) if (lugar !== antes.get(botao)) mexeuEm.set(botao, performance.now());
  };
};
