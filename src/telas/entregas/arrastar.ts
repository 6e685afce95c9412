/** How near to the edge of the window a finger makes the page scroll, and by how much each time. */
const BEIRA_PX = 96;
const PASSO_PX = 12;

/**
 * Stops are dragged by their mark (`data-alca`), and the list scrolls under a finger anywhere else. `soltou` hears
 * which stop was let go on which other one.
 */
export const criarArrastar = (raiz: HTMLElement, soltou: (id: string, alvo: string) => void) => {
  let linha: HTMLElement | null = null;
  let alvo: HTMLElement | null = null;
  let onde = { x: 0, y: 0 };
  let inicio = 0;
  let quadro = 0;

  const linhaEm = (e: Element | null) => e?.closest<HTMLElement>('[data-parada]') ?? null;

  /** The page may scroll by itself meanwhile, so the place is looked for anew in every frame. */
  const seguir = () => {
    if (!linha) return;
    const { x, y } = onde;
    if (y < BEIRA_PX) scrollBy(0, -PASSO_PX);
    else if (y > innerHeight - BEIRA_PX) scrollBy(0, PASSO_PX);
    linha.style.translate = `0 ${y + scrollY - inicio}px`;
    const agora =
      document
        .elementsFromPoint(x, y)
        .map(linhaEm)
        .find(l => l && l !== linha) ?? null;
    if (agora !== alvo) {
      alvo?.classList.remove('alvo');
      agora?.classList.add('alvo');
      alvo = agora;
    }
    quadro = requestAnimationFrame(seguir);
  };

  const largar = () => {
    cancelAnimationFrame(quadro);
    const [id, emCima] = [linha?.dataset.parada, alvo?.dataset.parada];
    linha?.classList.remove('arrastada');
    linha?.style.removeProperty('translate');
    alvo?.classList.remove('alvo');
    linha = null;
    alvo = null;
    if (id && emCima) soltou(id, emCima);
  };

  raiz.addEventListener('pointerdown', e => {
    const alca = e.target instanceof Element ? e.target.closest<HTMLElement>('[data-alca]') : null;
    linha = linhaEm(alca);
    if (!alca || !linha) return;
    // The mouse would begin to select the text that it passes.
    e.preventDefault();
    alca.setPointerCapture(e.pointerId);
    linha.classList.add('arrastada');
    onde = { x: e.clientX, y: e.clientY };
    inicio = e.clientY + scrollY;
    alca.addEventListener('lostpointercapture', largar, { once: true });
    seguir();
  });
  raiz.addEventListener('pointermove', e => {
    if (linha) onde = { x: e.clientX, y: e.clientY };
  });
};
