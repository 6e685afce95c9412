/**
 * A mouse click counts only where press and release meet the same element. A redraw in between would
 * lose it, so it waits for the release; one that the tap itself asks for is never held back.
 */
export const semPerderToque = (raiz: HTMLElement, desenhar: () => void) => {
  let apertado = false;
  let adiado = false;

  const soltar = () => {
    apertado = false;
    if (!adiado) return;
    adiado = false;
    desenhar();
  };
  raiz.addEventListener('pointerdown', () => {
    apertado = true;
  });
  // The click follows the release; it is heard first of all, on the window.
  window.addEventListener(
    'click',
    () => {
      apertado = false;
    },
    true,
  );
  for (const fim of ['pointerup', 'pointercancel', 'blur']) window.addEventListener(fim, () => setTimeout(soltar));
  // A menu or a list that opened may have swallowed the release.
  window.addEventListener('pointermove', e => apertado && !e.buttons && soltar());

  return () => {
    if (apertado) adiado = true;
    else {
      adiado = false;
      desenhar();
    }
  };
};
