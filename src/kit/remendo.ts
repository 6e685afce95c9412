type Campo = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

/** Elements that agree in these are the same one: it stays on the page, with all that the person did to it. */
const NOMES = ['data-acao', 'data-form', 'data-de', 'data-vivo', 'name', 'id'];
const COM_NOME = NOMES.map(n => `[${n}]`).join();

const nome = (e: Element) => {
  const opcao = marcavel(e) || e instanceof HTMLOptionElement ? e.value : '';
  return [e.localName, opcao, e.getAttribute('type'), ...NOMES.map(n => e.getAttribute(n))].join('\n');
};

/** An element without a name goes by the first one in it that has one, as the box around a field and its label. */
const nomeOuDeDentro = (e: Element) => {
  const dentro = e.matches(COM_NOME) ? null : e.querySelector(COM_NOME);
  return dentro ? `${nome(e)}\n${nome(dentro)}` : nome(e);
};

/** What the app had drawn where a browser that translates the page has put a `<font>` with its own words. */
const traduzidos = new WeakMap<Node, string>();

const ouvirTradutor = (raiz: HTMLElement) =>
  new MutationObserver(mudancas => {
    for (const { removedNodes, addedNodes, previousSibling, nextSibling } of mudancas) {
      const [texto] = removedNodes;
      if (!(texto instanceof Text)) continue;
      // The `<font>` comes as the text goes, or stands beside it already.
      const traducao = [addedNodes[0], previousSibling, nextSibling].find(n => n instanceof HTMLFontElement);
      if (traducao && !traduzidos.has(traducao)) traduzidos.set(traducao, texto.data);
    }
  }).observe(raiz, { childList: true, subtree: true });

/**
 * A translated text stays while the app draws the same there: else the whole page would change its language, and with it
 * its height, at each redraw.
 */
const igual = (velho: Node | undefined, novo: Node | undefined) =>
  velho && novo && (velho.isEqualNode(novo) || (novo instanceof Text && traduzidos.get(velho) === novo.data));

/** `compondo` is the field in which a phone's keyboard is composing a word: it is left alone. */
const remendar = (velho: Element, novo: Node, compondo: EventTarget | null) => {
  if (velho === compondo || velho.isEqualNode(novo) || !(novo instanceof Element)) return;
  if (novo.hasAttribute('data-vivo')) return;
  const acertar = ehCampo(velho) && vigiarCampo(velho);
  copiarAtributos(velho, novo);
  remendarFilhos(velho, novo, compondo);
  if (acertar) acertar();
};

/** Makes the inside of `pai` equal to a newly drawn tree, touching only what differs. */
export const remendarFilhos = (pai: Node, desenhado: Node, compondo: EventTarget | null = null): void => {
  const velhos = [...pai.childNodes];
  const novos = [...desenhado.childNodes];
  let iguais = 0;
  while (igual(velhos[iguais], novos[iguais])) iguais++;
  velhos.splice(0, iguais);
  novos.splice(0, iguais);
  /** The first node after the part that differs. */
  let fim: ChildNode | null = null;
  while (igual(velhos.at(-1), novos.at(-1))) {
    fim = velhos.pop() ?? null;
    novos.pop();
  }

  const pares = emparelhar(velhos, novos);
  const ficam = new Set<Node>(pares.values());
  /** The next node on the page whose place is still to be found. */
  let proximo = velhos[0] ?? fim;
  const tirar = () => {
    const solto = proximo;
    proximo = solto?.nextSibling ?? null;
    solto?.remove();
  };
  /**
   * Whether an old element is taken out: it is drawn no more, or it stands before the one with the focus, which would
   * lose the focus if it were moved. So the others move around that one, and are put in again later.
   */
  const sai = (v: Node, novo: Node) =>
    v instanceof Element ? !ficam.has(v) || pares.get(novo)?.contains(document.activeElement) : novo instanceof Element;

  for (const novo of novos) {
    const mesmo = pares.get(novo);
    while (proximo && proximo !== fim && proximo !== mesmo && sai(proximo, novo)) tirar();
    // A text stays only while it says the same. Another one is a new node: whoever translates the page may still hold
    // the old one, and would write the former amount over the new one.
    const par = proximo !== fim && novo instanceof Text && novo.isEqualNode(proximo) ? proximo : mesmo;
    if (par && par === proximo) proximo = par.nextSibling;
    else pai.insertBefore(par ?? document.importNode(novo, true), proximo);
    if (mesmo) remendar(mesmo, novo, compondo);
  }
  while (proximo && proximo !== fim) tirar();
};

/** Makes the whole of `raiz` equal to each newly drawn tree, also while the person is typing there. */
export const criarRemendo = (raiz: HTMLElement) => {
  /** The field whose word a phone's keyboard is still composing: another text would end it halfway. */
  let compondo: EventTarget | null = null;
  const compor = ({ type, target }: Event) => {
    compondo = type === 'compositionstart' ? target : null;
  };
  for (const tipo of ['compositionstart', 'compositionend']) raiz.addEventListener(tipo, compor, true);
  ouvirTradutor(raiz);
  return (desenhado: DocumentFragment) => remendarFilhos(raiz, desenhado, compondo);
};

/** Finds for each newly drawn element the same one on the page, if it is there. */
const emparelhar = (velhos: readonly ChildNode[], novos: readonly ChildNode[]) => {
  const pares = new Map<Node, Element>();
  const livres = new Set(velhos.filter(v => v instanceof Element));
  for (const nomear of [nomeOuDeDentro, nome]) {
    const porNome = new Map<string, Element[]>();
    for (const v of livres) {
      const iguais = porNome.get(nomear(v));
      if (iguais) iguais.push(v);
      else porNome.set(nomear(v), [v]);
    }
    for (const n of novos) {
      const par = n instanceof Element && !pares.has(n) && porNome.get(nomear(n))?.shift();
      if (!par) continue;
      pares.set(n, par);
      livres.delete(par);
    }
  }
  return pares;
};

/** Copies all attributes but `open`: the person decides whether a "(?)" is open. */
const copiarAtributos = (velho: Element, novo: Element) => {
  for (const { name, value } of novo.attributes)
    if (name !== 'open' && velho.getAttribute(name) !== value) velho.setAttribute(name, value);
  for (const { name } of [...velho.attributes])
    if (name !== 'open' && !novo.hasAttribute(name)) velho.removeAttribute(name);
};

// ---- fields ----

// What the person typed or chose stays, until the screen draws another value than before: then the screen
// wins. Each of these answers what to run once the field is drawn.

const ehCampo = (e: Element): e is Campo =>
  e instanceof HTMLInputElement || e instanceof HTMLSelectElement || e instanceof HTMLTextAreaElement;

const marcavel = (e: Element): e is HTMLInputElement =>
  e instanceof HTMLInputElement && (e.type === 'checkbox' || e.type === 'radio');

const vigiarCampo = (c: Campo) => {
  if (c instanceof HTMLSelectElement) return vigiarEscolha(c);
  return marcavel(c) ? vigiarMarca(c) : vigiarTexto(c);
};

const vigiarMarca = (c: HTMLInputElement) => {
  const antes = c.defaultChecked;
  return () => {
    if (c.defaultChecked !== antes) c.checked = c.defaultChecked;
  };
};

const vigiarTexto = (c: HTMLInputElement | HTMLTextAreaElement) => {
  const { defaultValue: antes, value, selectionStart } = c;
  return () => {
    if (c.defaultValue !== antes && c.value !== c.defaultValue) c.value = c.defaultValue;
    if (c.value !== value && selectionStart !== null && c === document.activeElement)
      c.setSelectionRange(selectionStart, selectionStart);
  };
};

const vigiarEscolha = (c: HTMLSelectElement) => {
  const desenhada = () => [...c.options].find(o => o.defaultSelected)?.value;
  const padrao = () => desenhada() ?? c.options[0]?.value ?? '';
  const { value } = c;
  const antes = desenhada();
  const daPessoa = value !== padrao();
  return () => {
    c.value = daPessoa && desenhada() === antes ? value : padrao();
    // The option that was chosen is not offered any more.
    if (c.selectedIndex < 0) c.value = padrao();
  };
};
