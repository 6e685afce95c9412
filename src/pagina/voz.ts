/**
 * What a screen reader says by itself. It reads a region out when its words change, not when the
 * region is born with them, as most of what is drawn is. So one region lives beside the drawn screen
 * and takes over the words of whatever is marked as a status, once, and the value of what has
 * `data-dito` or is a button at work ("Salvando…"), each time that it has changed. An alert is read out as it appears.
 */
export const criarVoz = (raiz: HTMLElement) => {
  const regiao = document.createElement('div');
  regiao.className = 'voz';
  regiao.setAttribute('role', 'status');
  // The region's words stand in a shadow root of its own: a search in the document finds each word only once.
  const palavras = regiao.attachShadow({ mode: 'closed' });
  raiz.after(regiao);

  /**
   * The statuses that stand on the screen. One with a `data-de` is the same while that is, whatever its words become.
   */
  let antes = new Set<string>();
  /** The elements whose words the region has. Their words are taken out once the elements are gone from the screen. */
  let donos: Element[] = [];

  const ouvir = (mudancas: readonly MutationRecord[]) => {
    const estados = [...raiz.querySelectorAll<HTMLElement>('[role="status"]')];
    const nome = (e: HTMLElement) => e.dataset.de ?? e.textContent;
    const novos: Element[] = estados.filter(e => deNovo.delete(e) || !antes.has(nome(e)));
    antes = new Set(estados.map(nome));
    const ditos = [...new Set([...novos, ...mudancas.flatMap(valorMudado)])];
    const dito = emPalavras(ditos);
    if (dito) {
      donos = ditos;
      // The same words put there once more are no change to a screen reader: a space that nobody hears makes one.
      palavras.textContent = dito === palavras.textContent ? `${dito}\u00a0` : dito;
    } else if (emPalavras(donos) !== palavras.textContent.trim()) palavras.textContent = '';
  };
  // Hears of every change on the page, also of what a tap or a key changes in place, without a redraw.
  const quais = { childList: true, characterData: true, attributeFilter: ['aria-busy'], subtree: true };
  new MutationObserver(ouvir).observe(raiz, quais);
};

/** Status messages that are to be read out although the same words stood there before. */
const deNovo = new WeakSet<Element>();

/** Has a status message read out once more: a person who has tapped twice has to hear that it failed twice. */
export const dizerDeNovo = (mensagem: Element) => {
  const outra = document.importNode(mensagem, true);
  deNovo.add(outra);
  mensagem.replaceWith(outra);
};

/**
 * The element whose value has changed, if it is to be read out. A control that has the focus is left out: a screen
 * reader reads its new description by itself.
 */
const valorMudado = ({ target, addedNodes: [agora], removedNodes: [antes] }: MutationRecord) => {
  const onde = target instanceof Element ? target : target.parentElement;
  const valor = onde?.closest('[data-dito], button[aria-busy="true"]');
  const outro = !agora || agora.textContent !== antes?.textContent;
  return valor && outro && !valor.closest('[aria-describedby]:focus') ? [valor] : [];
};

const emPalavras = (ditos: readonly Element[]) => {
  const frases = ditos.filter(e => e.isConnected).map(palavrasDe);
  return [...new Set(frases)].filter(Boolean).join('\n');
};

/**
 * The words of an element without its buttons, which are found where they stand. Two lines are never joined to one
 * word.
 */
const palavrasDe = (e: Element) => {
  const copia = document.importNode(e, true);
  for (const parte of copia.querySelectorAll('*'))
    if (parte.matches('button')) parte.remove();
    else parte.after(' ');
  const texto = copia.textContent.replace(/\s+/g, ' ').trim();
  if (!e.matches('button')) return texto;
  // A button tells only that it is at work. One that keeps its words then would be read out as if nothing had begun.
  if (!texto || !e.matches('[aria-busy="true"]')) return '';
  return /\w…$/.test(texto) ? texto : 'Aguarde…';
};

/** Silences the statuses of a newly drawn tree: the region reads them out, and nobody is to hear them twice. */
export const calar = (desenhado: ParentNode) => {
  for (const e of desenhado.querySelectorAll('[role="status"]')) e.setAttribute('aria-live', 'off');
};

/**
 * Does what a tap or a form asks for. An error that comes up once more is put on the page anew: a screen reader does
 * not read out what has not changed.
 */
export const comErrosDeNovo = (raiz: ParentNode, fazer: () => void) => {
  const antes = [...raiz.querySelectorAll('.erro[role="alert"]')].map(e => ({ e, texto: e.textContent }));
  fazer();
  // While a button is busy the new try is still on its way: its error has not come yet.
  if (raiz.querySelector('[aria-busy="true"]')) return;
  for (const { e, texto } of antes)
    if (texto && e.isConnected && e.textContent === texto) e.replaceWith(e.cloneNode(true));
};
