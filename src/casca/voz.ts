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

  let antes = '';

  /** For each newly drawn tree. A status with another `data-de` is a new one, also in the same words. */
  return (desenhado: ParentNode) => {
    const estados = [...desenhado.querySelectorAll<HTMLElement>('[role="status"]')];
    const dito = estados.map(calar).join('\n');
    const agora = [dito, ...estados.map(e => e.dataset.de)].join('\n');
    if (agora === antes) return;
    antes = agora;
    // The same words put there once more are no change to a screen reader: a space that nobody hears makes one.
    palavras.textContent = dito && dito === palavras.textContent ? `${dito}\u00a0` : dito;
  };
};

const calar = (e: Element) => {
  e.setAttribute('aria-live', 'off');
  return e.textContent.replace(/\s+/g, ' ').trim();
};

/** What a tap or a form does. An error that it brings once more is put there anew: unchanged, nobody would hear it. */
export const comErrosDeNovo = (raiz: ParentNode, fazer: () => void) => {
  const antes = [...raiz.querySelectorAll('.erro[role="alert"]')].map(e => ({ e, texto: e.textContent }));
  fazer();
  // Busy, it is still being tried.
  if (raiz.querySelector('[aria-busy="true"]')) return;
  for (const { e, texto } of antes)
    if (texto && e.isConnected && e.textContent === texto) e.replaceWith(e.cloneNode(true));
};
