import { type Dia, diaBR, diaNaLoja } from '../../kit/dia';
import { esc, html, type Marcacao, VAZIO } from '../../kit/marcacao';
import { lerDinheiro } from '../../kit/reais';
import type { OfertaNaTela, Reais, TelaDeOfertas } from './tela';

/** One page of offers, with what its texts depend on. */
export interface Pagina {
  ofertas: readonly OfertaNaTela[];
  indice: number;
  paginas: number;
  /** How the model was set to lay them out: their number, or "LISTA". */
  porTela: string;
  /** The page's offers end on different days, so each says its own. */
  misto: boolean;
}

type Tela = Pick<TelaDeOfertas, 'mostrar' | 'frase' | 'deRiscado' | 'setor' | 'semOferta'>;

/** The unit stays with its number: "5 kg" never ends one line and begins the next. */
export const nm = (nome: string): Marcacao =>
  esc(nome).replace(
    /(\d)\s+(?=(?:kg|g|mg|l|ml|un|und|m|cm|mm|pc|pct|cx|lt|lts)(?![A-Za-zÀ-ÿ\d]))/gi,
    '$1\u00a0',
  ) as Marcacao;

// ---- days ----

/** An offer ends at 00h00 of the day after its last day. */
export const ultimoDia = (fim: number): Dia => diaNaLoja(fim - 1);
const diaMes = (dia: Dia) => diaBR(dia).slice(0, 5);

const finsDe = (ofertas: readonly OfertaNaTela[]): number[] =>
  [...new Set(ofertas.map(o => o.fim).filter(fim => fim !== null))].sort((a, b) => a - b);

export const misto = (t: Tela, ofertas: readonly OfertaNaTela[]): boolean => {
  const fins = finsDe(ofertas);
  return fins.length > 1 || (t.mostrar === 'DESTAQUES' && fins.length > 0 && ofertas.some(o => o.fim === null));
};

// ---- money ----

export const centavos = (valor: Reais) =>
  Number(lerDinheiro(typeof valor === 'number' ? valor.toFixed(6) : valor)?.centavos);
const emReais = (centavos: number): [inteiro: string, fracao: string] => {
  const digitos = String(centavos).padStart(3, '0');
  return [digitos.slice(0, -2), digitos.slice(-2)];
};
export const reais = (valor: Reais): Marcacao => esc(emReais(centavos(valor)).join(','));

export const porPeso = (o: OfertaNaTela): boolean => o.unidade === 'KG';

export const por = (o: OfertaNaTela, comUnidade = true): Marcacao => {
  const [inteiro, fracao] = emReais(centavos(o.por));
  return html`<span class="por"><span class="rs">R$</span>${esc(inteiro)}<span class="ct">,${esc(fracao)}</span>${
    comUnidade && porPeso(o) && html`<span class="un">/kg</span>`
  }</span>`;
};

/** What the offer saves, in cents; 0 where no earlier price is shown. */
const economia = (t: Tela, o: OfertaNaTela): number =>
  t.deRiscado && o.de !== null && (t.mostrar === 'PROMOCOES' || o.fim !== null)
    ? Math.max(0, centavos(o.de) - centavos(o.por))
    : 0;

export const de = (t: Tela, o: OfertaNaTela): Marcacao =>
  economia(t, o) && o.de !== null ? html`<span class="de">de <s>R$ ${reais(o.de)}</s></span>` : VAZIO;

export const eco = (t: Tela, o: OfertaNaTela): Marcacao => {
  const poupa = economia(t, o);
  return poupa ? html`<div class="eco">Você economiza <b>R$ ${esc(emReais(poupa).join(','))}</b></div>` : VAZIO;
};

// ---- until when ----

const limitada = (o: OfertaNaTela) => `limitada a ${o.limite} unidades nesta loja`;
const soUma = (p: Pagina) => (p.ofertas.length === 1 ? p.ofertas[0] : undefined);

const ESTOQUE = 'enquanto durar o estoque desta loja';

/** The validity as a sentence. `hoje`: the page's offer ends today. */
export const frase = (t: Tela, p: Pagina, hoje = false): Marcacao => {
  const [fim] = finsDe(p.ofertas);
  const uma = soUma(p);
  const sujeito = uma ? html`Oferta válida` : html`Ofertas válidas`;
  if (fim === undefined) {
    if (t.mostrar === 'DESTAQUES') return VAZIO;
    // These offers have no last day, but what else limits them still has to be said.
    if (uma?.limite) return html`Oferta ${esc(limitada(uma))}.`;
    return t.frase === 'ESTOQUE' ? html`${sujeito} ${esc(ESTOQUE)}.` : VAZIO;
  }
  const data = esc(diaBR(ultimoDia(fim)));
  if (uma?.limite) return html`Oferta válida até <b>${data}</b>, ${esc(limitada(uma))}.`;
  const estoque = t.frase === 'ESTOQUE' && html` ou ${esc(ESTOQUE)}`;
  if (p.misto) return html`Cada oferta vale até a <b>data indicada nela</b>${estoque}.`;
  if (hoje) return html`Oferta válida <b>hoje até 23h59</b>${estoque}.`;
  return html`${sujeito} até <b>${data}</b>${estoque}.`;
};

const dataDoCarimbo = (p: Pagina, fim: number) =>
  p.misto
    ? html`<span class="k">VALIDADE</span><b class="d longo">EM CADA OFERTA</b>`
    : html`<span class="k">OFERTAS VÁLIDAS ATÉ</span><b class="d">${esc(diaBR(ultimoDia(fim)))}</b>`;

/** The validity as a stamp, for the models that have one. */
export const carimbo = (t: Tela, p: Pagina): Marcacao => {
  const [fim] = finsDe(p.ofertas);
  if (t.mostrar === 'DESTAQUES' && fim === undefined) return VAZIO;
  const uma = soUma(p);
  const estoque = t.frase === 'ESTOQUE' && (fim === undefined ? ESTOQUE : `ou ${ESTOQUE}`);
  const extra = uma?.limite ? limitada(uma) : estoque;
  return html`${fim !== undefined && dataDoCarimbo(p, fim)}${extra && html`<span class="e">${esc(extra)}</span>`}`;
};

/** The dates and limits that stand under an offer because the sentence of its page does not tell them. */
export const ate = (p: Pagina, o: OfertaNaTela): Marcacao =>
  html`${
    o.fim !== null &&
    (porPeso(o) && o.inicio !== null
      ? html`<span class="ate-of">Válida de ${esc(diaMes(diaNaLoja(o.inicio)))} a ${esc(diaMes(ultimoDia(o.fim)))}</span>`
      : p.misto && html`<span class="ate-of">até ${esc(diaBR(ultimoDia(o.fim)))}</span>`)
  }${o.limite !== null && !soUma(p) && html`<span class="lim-of">${esc(limitada(o))}</span>`}`;

// ---- around the offers ----

export const etiquetaSetor = (t: Tela): Marcacao =>
  esc((!t.semOferta && t.setor) || (t.mostrar === 'DESTAQUES' ? 'Destaques' : 'Ofertas de hoje'));

export const pts = ({ indice, paginas }: Pagina): Marcacao =>
  html`<span class="pts">${
    paginas > 10
      ? html`<span class="num">${esc(indice + 1)} / ${esc(paginas)}</span>`
      : Array.from({ length: paginas }, (_, i) => (i === indice ? html`<i class="on"></i>` : html`<i></i>`))
  }</span>`;
