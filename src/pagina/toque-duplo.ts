const INTERVALO_MS = 300;
const ALCANCE_PX = 16;

/**
 * A finger that goes on tapping means one thing. When a tap puts something else under it, as a sheet that
 * rises or the next line of a list, those that follow must not press that: they would close it, or decide unread.
 */
export const semToqueDuplo = (raiz: HTMLElement) => {
  let ultimo = { botao: '', ocupou: false, em: 0, x: 0, y: 0 };
  raiz.addEventListener(
    'click',
    e => {
      // A key presses without a place, and ends what the finger began.
      if (e.detail === 0) {
        ultimo.botao = '';
        return;
      }
      const alvo = e.target instanceof Element ? e.target.closest('[data-acao], button') : null;
      // The same button of the next record is another one.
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
        // Busy by then, it is the same button again with something to tell, which nobody has read yet.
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
