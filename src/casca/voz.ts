/**
 * What a screen reader says by itself. It reads a region out when its words change, not when the
 * region is born with them, as most of what is drawn is. So one region lives beside the drawn screen
 * and takes over the words of whatever is marked as a status. An alert is read out as it appears.
 */
export const criarVoz = (raiz: HTMLElement) => {
  const regiao = document.createElement('div');
  regiao.className = 'voz';
  regiao.setAttribute('role', 'status');
  // In a root of its own: in the document the words stand only once.
  const palavras = regiao.attachShadow({ mode: 'closed' });
  raiz.after(regiao);

  /** For each newly drawn tree. */
  return (desenhado: ParentNode) => {
    const dito = [...desenhado.querySelectorAll('[role="status"]')].map(calar).join('\n');
    if (palavras.textContent !== dito) palavras.textContent = dito;
  };
};

const calar = (e: Element) => {
  e.setAttribute('aria-live', 'off');
  return e.textContent.replace(/\s+/g, ' ').trim();
};
