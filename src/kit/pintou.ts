/** Once what was just drawn is on the screen. A page in the background paints nothing, and waits for nothing. */
export const pintou = () =>
  new Promise<unknown>(pronto => (document.hidden ? pronto(null) : requestAnimationFrame(() => setTimeout(pronto))));
