import { tvNameCutLimit, tvNameCutMiddle } from '../../video/nome-na-tv';
import { caber } from './estilos';
import { bate } from './imagens';
import { nm } from './textos';

/* Whether a long name or a price of four digits fits its card is known only once the screen is laid out. What does
   not fit gets smaller here, loses lines, then words from its middle. What fits stays as it was drawn. Boxes are
   measured in px of the TV, after the player has scaled the screen; sizes are set in px of the design. */

export const CAIXA_DA_OFERTA =
  '.m-destaque .txt, .cartao, .lin, .v3-c, .c4, .v3-dest .txt, .v4-main .txt, .v5-cupom, .v6-hero, .v6-l';
const TELAS = '.tv, .v3, .v4, .v5, .v6';
const BARRAS_DA_TELA = '.tv-cab, .tv-rod, .v3-cab, .v4-cab, .v4-rod, .v5-cab, .v5-rod, .v6-cab, .v6-val, .v6-faixa';
const NOMES = 'h1, h2, h3, .nm';
const PLACAS = '.v5-preco, .cx-por, .bloco-por, .v4-bloco, .v6-bl, .etq';

/** What no image of the store may cover: prices, names and until when they hold. */
export const AREA_PROTEGIDA = [
  '.tv-rod .val, .m-destaque .txt, .m-grade .cartao, .b-grade .cartao, .m-lista .lin',
  '.v3-c, .v3-g4 .c4, .v3-dest .txt, .v3-lista .lin, .v3-val',
  '.v4-main .txt, .v4-rod',
  '.v5-cupom, .v5-carimbo, .v5-rod',
  '.v6-hero, .v6-l, .v6-lista .lin, .v6-val, .v6-faixa',
  '.neutra > b, .neutra > span:not(.logo)',
].join(', ');
export const AREA_DO_SELO = '.v5-cupom, .v5-rod';
export const MARGEM_DO_SELO = 24;
/** A name gets no smaller than this: it loses lines instead. */
export const NOME_MINIMO_PX = 26;

const todos = (raiz: Element, seletor: string) => Array.from(raiz.querySelectorAll<HTMLElement>(seletor));

// ---- names and prices ----

const pxDe = (e: Element) => Number.parseFloat(getComputedStyle(e).fontSize);

const alturaDaLinha = (e: Element) => {
  const { lineHeight, fontSize } = getComputedStyle(e);
  return Number.parseFloat(lineHeight) || Number.parseFloat(fontSize) * 1.2;
};

const esconde = (nome: HTMLElement) => nome.scrollHeight >= nome.clientHeight + alturaDaLinha(nome) / 2;

/** Limits a name to so many lines, the last one ending with an ellipsis. */
const prender = (nome: HTMLElement, linhas: number | string) => {
  nome.dataset.linhas = String(linhas);
  Object.assign(nome.style, {
    display: '-webkit-box',
    overflow: 'hidden',
    webkitBoxOrient: 'vertical',
    webkitLineClamp: String(linhas),
  });
};

const nomeInteiro = (nome: HTMLElement) => nome.dataset.nome ?? nome.textContent.replace(/\u00a0/g, ' ');

const tirarDoMeio = (nome: HTMLElement, palavras: number) => {
  const inteiro = nomeInteiro(nome);
  nome.innerHTML = nm(tvNameCutMiddle(inteiro, palavras));
  nome.dataset.nome = inteiro;
  nome.dataset.meio = String(palavras);
};

/** A clamped name that still hides text loses words from its middle: brand and weight stay. */
export const cortarNoMeio = (nomes: readonly HTMLElement[]): number => {
  const cortados = nomes.filter(
    n => n.dataset.linhas && n.offsetHeight && esconde(n) && tvNameCutLimit(nomeInteiro(n)),
  );
  for (const nome of cortados) {
    const limite = tvNameCutLimit(nomeInteiro(nome));
    for (let k = 1; k <= limite; k++) {
      tirarDoMeio(nome, k);
      if (!esconde(nome)) break;
    }
  }
  return cortados.length;
};

interface Oferta {
  caixa: HTMLElement;
  nomes: HTMLElement[];
  precos: HTMLElement[];
  /** The kind of box and its text: offers with the same key need the same sizes. */
  chave: string;
}

interface Medidas {
  tela: DOMRect;
  /** How far a box may stick out before it counts, in px of the TV. */
  folga: number;
  barras: DOMRect[];
  /** The element between `e` and its screen that cuts off what does not fit into it. */
  corte(e: Element): Element | null;
}

type Lado = Pick<DOMRect, 'left' | 'right'>;
const saiDosLados = (a: Lado, b: Lado, folga: number) => a.left < b.left - folga || a.right > b.right + folga;
const sai = (a: DOMRect, b: DOMRect, folga: number) =>
  saiDosLados(a, b, folga) || a.top < b.top - folga || a.bottom > b.bottom + folga;
const cobre = (a: DOMRect, b: DOMRect, folga: number) =>
  a.left < b.right - folga && a.right > b.left + folga && a.top < b.bottom - folga && a.bottom > b.top + folga;

const medir = (tela: HTMLElement): Medidas => {
  const caixa = tela.getBoundingClientRect();
  const cortes = new Map<Element, Element | null>();
  const procurar = (e: Element): Element | null => {
    const pai = e.parentElement;
    if (!pai || pai === tela) return null;
    const { overflowX, overflowY } = getComputedStyle(pai);
    return overflowX === 'visible' && overflowY === 'visible' ? procurar(pai) : pai;
  };
  return {
    tela: caixa,
    folga: (2 * caixa.width) / tela.offsetWidth,
    barras: todos(tela, BARRAS_DA_TELA).map(b => b.getBoundingClientRect()),
    corte: e => {
      const achado = cortes.get(e);
      if (achado !== undefined) return achado;
      const novo = procurar(e);
      cortes.set(e, novo);
      return novo;
    },
  };
};

const naoCabe = ({ caixa, nomes, precos }: Oferta, m: Medidas): boolean => {
  const c = caixa.getBoundingClientRect();
  const sobreBarra = (r: DOMRect) => m.barras.some(b => cobre(r, b, m.folga));
  const escapa = (e: Element, r: DOMRect) => {
    const corte = m.corte(e);
    return (
      sai(r, m.tela, m.folga) ||
      sai(r, c, m.folga) ||
      (corte !== null && sai(r, corte.getBoundingClientRect(), m.folga)) ||
      sobreBarra(r)
    );
  };
  if (caixa.classList.contains('txt') && (sai(c, m.tela, m.folga) || sobreBarra(c))) return true;
  const dosPrecos = precos.map(p => p.getBoundingClientRect());
  return (
    precos.some((p, i) => escapa(p, dosPrecos[i] ?? p.getBoundingClientRect())) ||
    nomes.some(n => {
      const r = n.getBoundingClientRect();
      return escapa(n, r) || dosPrecos.some(p => cobre(r, p, m.folga));
    })
  );
};

const estreita = ({ caixa, precos }: Oferta, m: Medidas): boolean => {
  const c = caixa.getBoundingClientRect();
  return precos.some(preco => {
    const placa = preco.closest(PLACAS);
    const r = (placa && caixa.contains(placa) ? placa : preco).getBoundingClientRect();
    const corte = m.corte(preco);
    return (
      saiDosLados(r, m.tela, m.folga) ||
      saiDosLados(r, c, m.folga) ||
      (corte !== null && saiDosLados(preco.getBoundingClientRect(), corte.getBoundingClientRect(), m.folga))
    );
  });
};

/** Makes each element a step smaller, down to this fraction of its first size. False when none got smaller. */
const encolher = (elementos: readonly HTMLElement[], inicio: readonly number[], fracao: number, minimo = 0) =>
  elementos.reduce((mudou, e, i) => {
    const agora = pxDe(e);
    const px = Math.max(minimo, (inicio[i] ?? agora) * fracao, agora * 0.94);
    if (px > agora - 0.01) return mudou;
    e.style.fontSize = `${px.toFixed(2)}px`;
    return true;
  }, false);

const tirarLinha = (nomes: readonly HTMLElement[], ate: number) =>
  nomes.reduce((mudou, nome) => {
    const linhas = Number(nome.dataset.linhas) || Math.max(1, Math.round(nome.clientHeight / alturaDaLinha(nome)));
    if (linhas <= ate) return mudou;
    prender(nome, linhas - 1);
    return true;
  }, false);

/** A box of fixed height hides the lines that do not fit. An ellipsis then tells that there was more. */
const prenderCortados = (nomes: readonly HTMLElement[]): boolean => {
  const cortados = nomes.filter(
    n => !n.dataset.linhas && n.offsetHeight && getComputedStyle(n).overflowY !== 'visible' && esconde(n),
  );
  for (const n of cortados) prender(n, Math.max(1, Math.floor((n.clientHeight + 1) / alturaDaLinha(n))));
  return cortados.length > 0;
};

const apertar = (o: Oferta, m: Medidas) => {
  const { nomes, precos } = o;
  const dosNomes = nomes.map(pxDe);
  const dosPrecos = precos.map(pxDe);
  // A price in the thousands that is too wide gets smaller alone: the name does not pay for it.
  for (let i = 0; i < 14 && estreita(o, m); i++) if (!encolher(precos, dosPrecos, 0.5)) break;
  const passos = [
    () => encolher(nomes, dosNomes, 0.6, NOME_MINIMO_PX),
    () => tirarLinha(nomes, 3),
    () => encolher(nomes, dosNomes, 0.5, NOME_MINIMO_PX),
    () => tirarLinha(nomes, 2),
    () => tirarLinha(nomes, 1),
    () => encolher(precos, dosPrecos, 0.6),
  ];
  for (const passo of passos) for (let i = 0; i < 24 && naoCabe(o, m); i++) if (!passo()) break;
};

interface Ajuste {
  nomes: { px: string; linhas: string | undefined; meio: string | undefined }[];
  precos: string[];
}

/** What a box needed the last time. Pages come back every minute, and measuring is slow on a TV. */
const jaCoube = new Map<string, Ajuste>();
// Until the page's font arrives, names are measured in another one: those sizes are forgotten then. `fonts.status` is
// of no use, for it says "loaded" before the first text that needs the font.
document.fonts.addEventListener('loadingdone', () => jaCoube.clear());

const lembrar = ({ chave, nomes, precos }: Oferta) => {
  if (jaCoube.size > 400) jaCoube.clear();
  jaCoube.set(chave, {
    nomes: nomes.map(n => ({ px: n.style.fontSize, linhas: n.dataset.linhas, meio: n.dataset.meio })),
    precos: precos.map(p => p.style.fontSize),
  });
};

const repetir = ({ chave, nomes, precos }: Oferta) => {
  const ajuste = jaCoube.get(chave);
  if (ajuste?.nomes.length !== nomes.length || ajuste.precos.length !== precos.length) return;
  nomes.forEach((nome, i) => {
    const { px = '', linhas, meio } = ajuste.nomes[i] ?? {};
    if (px) nome.style.fontSize = px;
    if (linhas) prender(nome, linhas);
    if (meio && !nome.dataset.meio) tirarDoMeio(nome, Number(meio));
  });
  precos.forEach((preco, i) => {
    const px = ajuste.precos[i];
    if (px) preco.style.fontSize = px;
  });
};

const ofertasDe = (tela: HTMLElement): Oferta[] =>
  todos(tela, CAIXA_DA_OFERTA)
    .map(caixa => ({
      caixa,
      nomes: todos(caixa, NOMES),
      precos: todos(caixa, '.por'),
      chave: [tela.className, caixa.className, caixa.querySelector('img') ? 1 : 0, caixa.textContent].join('|'),
    }))
    .filter(o => o.nomes.length > 0 && o.precos.length > 0);

/** Whether a screen has its style sheet and with it its size: measured earlier, everything would be wrong. */
const vestida = ({ offsetWidth: w, offsetHeight: h }: HTMLElement) =>
  (w === 1920 && h === 1080) || (w === 1080 && h === 1920);

const caberNaTela = (tela: HTMLElement): number => {
  const ofertas = ofertasDe(tela);
  // Known sizes are set before anything is measured: otherwise the TV would lay the page out twice, which takes it
  // twice as long.
  ofertas.forEach(repetir);
  if (!vestida(tela)) return 0;
  const m = medir(tela);
  return ofertas.filter(o => {
    const presos = prenderCortados(o.nomes);
    // A price may fit while the plate under it, with the unit, does not.
    const ruim = naoCabe(o, m) || estreita(o, m);
    if (!ruim && !presos) return false;
    if (ruim) apertar(o, m);
    cortarNoMeio(o.nomes);
    if (!ruim || !naoCabe(o, m)) lembrar(o);
    return true;
  }).length;
};

/** Keeps every name and price inside its card. Answers how many cards it changed. */
export const caberOfertas = (raiz: Element): number =>
  todos(raiz, TELAS)
    .filter(tela => tela.querySelector(CAIXA_DA_OFERTA))
    .reduce((soma, tela) => soma + caberNaTela(tela), 0);

// ---- the V5 seal ----

const entre = (valor: number, maximo: number) => Math.max(MARGEM_DO_SELO, Math.min(valor, maximo));

const cabeOSelo = (selo: HTMLElement, tela: HTMLElement): boolean => {
  const { offsetWidth: W, offsetHeight: H } = tela;
  const { offsetWidth: w, offsetHeight: h } = selo;
  const x = Number.parseFloat(selo.dataset.valX ?? '');
  const y = Number.parseFloat(selo.dataset.valY ?? '');
  if (!W || !H || !w || !h || !Number.isFinite(x) || !Number.isFinite(y)) return false;
  selo.style.right = 'auto';
  selo.style.left = `${entre((x / 1000) * W - w / 2, W - w - MARGEM_DO_SELO)}px`;
  selo.style.top = `${entre((y / 1000) * H - h / 2, H - h - MARGEM_DO_SELO)}px`;
  return !zonas(tela, AREA_DO_SELO).some(z => bate(caixaDe(selo), z));
};

/** Puts each seal where the store wants it, or back where it covers nothing. Answers how many went back. */
export const posicionarValidade = (raiz: Element): number =>
  todos(raiz, '.v5-carimbo[data-val-x]').filter(selo => {
    const tela = selo.parentElement;
    if (tela && cabeOSelo(selo, tela)) return false;
    for (const lado of ['left', 'top', 'right']) selo.style.removeProperty(lado);
    selo.removeAttribute('data-val-x');
    selo.removeAttribute('data-val-y');
    if (tela) {
      for (const cab of todos(tela, '.v5-cab')) cab.classList.remove('val-solto');
      // Back at its own place, the seal takes room from the title again.
      caber(tela);
    }
    return true;
  }).length;

// ---- the store's images ----

const caixaDe = (e: Element) => {
  const { left: x, top: y, width: w, height: h } = e.getBoundingClientRect();
  return { x, y, w, h };
};

const zonas = (tela: Element, seletor: string) =>
  todos(tela, seletor)
    .map(caixaDe)
    .filter(z => z.w > 0 && z.h > 0);

const mostrarImagens = (camada: HTMLElement): number => {
  const tela = camada.parentElement;
  if (!tela) return 0;
  const c = caixaDe(camada);
  const protegidas = zonas(tela, AREA_PROTEGIDA);
  const mostradas = todos(camada, '.tv-img').filter(imagem => {
    const [x = 0, y = 0, w = 0, h = 0] = ['x', 'y', 'w', 'h'].map(k => Number(imagem.dataset[k]) / 100);
    const caixa = { x: c.x + x * c.w, y: c.y + y * c.h, w: w * c.w, h: h * c.h };
    const livre = c.w > 0 && c.h > 0 && Number.isFinite(x + y + w + h) && !protegidas.some(z => bate(caixa, z));
    if (livre) imagem.hidden = false;
    else imagem.remove();
    return livre;
  });
  if (!mostradas.some(i => i.classList.contains('logo'))) tela.classList.remove('tem-logo');
  return mostradas.length;
};

/** Fits everything on the screen, then shows the images that cover nothing. Answers how many. */
export const protegerImagens = (raiz: Element): number => {
  posicionarValidade(raiz);
  caber(raiz);
  caberOfertas(raiz);
  return todos(raiz, '.tv-imgs').reduce((soma, camada) => soma + mostrarImagens(camada), 0);
};
