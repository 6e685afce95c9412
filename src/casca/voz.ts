/**
 * What a screen reader says by itself. It reads a region out when its words change, not when the
 * region is born with them, as every redraw has it. So one region lives beside the drawn screen and
 * takes over the words of whatever is marked as a status.
 */
export const criarVoz = (raiz: HTMLElement) => {
  const regiao = document.createElement('div');
  regiao.className = 'voz';
  regiao.setAttribute('role', 'status');
  // In a root of its own: in the document the words stand only once.
  const palavras = regiao.attachShadow({ mode: 'closed' });
  raiz.after(regiao);
  let alertas: string[] = [];

  /** After each redraw. What was there before is not said again. */
  return () => {
    const dito = [...raiz.querySelectorAll('[role="status"]')].map(calar).join('\n');
    if (palavras.textContent !== dito) palavras.textContent = dito;

    const antes = alertas;
    alertas = [...raiz.querySelectorAll('[role="alert"]')].map(e => (antes.includes(texto(e)) ? calar(e) : texto(e)));
  };
};

const texto = (e: Element) => e.textContent.replace(/\s+/g, ' ').trim();

const calar = (e: Element) => {
  e.setAttribute('aria-live', 'off');
  return texto(e);
};
