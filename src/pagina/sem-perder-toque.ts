/** The click comes within this time after the finger has left, if it comes at all. */
const CLIQUE_MS = 100;

/**
 * A click counts only where press and release meet the same element, and a redraw in between may put another one there.
 * So a redraw waits for the click; one that the tap itself asks for is never held back.
 */
export const semPerderToque = (raiz: HTMLElement, desenhar: () => void) => {
  let apertado = false;
  let adiado = false;
  let espera: ReturnType<typeof setTimeout> | undefined;

  const soltar = () => {
    clearTimeout(espera);
    apertado = false;
    if (!adiado) return;
    adiado = false;
    desenhar();
  };
  const soltarDepoisDoClique = () => {
    clearTimeout(espera);
    espera = setTimeout(soltar, CLIQUE_MS);
  };
  raiz.addEventListener('pointerdown', () => {
    clearTimeout(espera);
    apertado = true;
  });
  window.addEventListener('pointerup', soltarDepoisDoClique);
  // Heard first of all, on the window: what the tap asks for is drawn at once.
  window.addEventListener(
    'click',
    () => {
      apertado = false;
    },
    true,
  );
  for (const fim of ['pointercancel', 'blur']) window.addEventListener(fim, soltar);
  // The browser's own menu or list, opened by the press, may have swallowed the release.
  window.addEventListener('pointermove', e => apertado && !e.buttons && soltar());

  return () => {
    if (apertado) adiado = true;
    else {
      adiado = false;
      desenhar();
    }
  };
};
