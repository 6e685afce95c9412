const INTERVALO_MS = 300;
const ALCANCE_PX = 16;

/**
 * Several quick taps on one spot mean one tap. When the first puts something else there, as a sheet that rises or the
 * next line of a list, the others must not press that: they would close it, or decide something unread.
 */
export const semToqueDuplo = (raiz: HTMLElement) => {
  let ultimo = { botao: '', ocupou: false, em: 0, x: 0, y: 0 };
  raiz.addEventListener(
    'click',
    e => {
      // A click without a place comes from a key: the next tap of a finger is a first one again.
      if (e.detail === 0) {
        ultimo.botao = '';
        return;
      }
      const alvo = e.target instanceof Element ? e.target.closest('[data-acao], button') : null;
      // The same button of another record counts as another button.
      const deQuem = alvo?.closest('[data-de]')?.getAttribute('data-de') ?? '';
      const botao = alvo ? `${deQuem}\n${alvo.getAttribute('data-acao') ?? alvo.textContent}` : '';
      const segundo =
        e.timeStamp - ultimo.em < INTERVALO_MS &&
        Math.hypot(e.clientX - ultimo.x, e.clientY - ultimo.y) < ALCANCE_PX &&
        ultimo.botao !== '' &&
        (ultimo.botao !== botao || ultimo.ocupou);
      if (!segundo) {
        const este = { botao, ocupou: false, em: e.timeStamp, x: e.clientX, y: e.clientY };
        ultimo = este;
        // The first tap has made the button busy: drop the second one, for the button may mean something else by now.
        setTimeout(() => {
          este.ocupou = alvo?.matches('[aria-busy="true"]') === true;
        });
        return;
      }
      ultimo.em = e.timeStamp;
      e.preventDefault();
      e.stopPropagation();
    },
    true,
  );
};
