import '../estilos/dia.css';
import type { CaixaComSangria } from '../porta/contrato';
import { type ModoDaSangria, nivelDaSangria, pctDaSangria } from '../porta/funcoes';
import { esc, html, type Marcacao, VAZIO } from './marcacao';
import { ajuda, comValores, reais, svg } from './visoes';

const COMPLEMENTO = { normal: '', atencao: ' · atenção', fazer: ' · fazer a sangria' } as const;
/** The tint of a percentage, by its level. */
const CLASSE_SANGRIA = { normal: html`cinza`, atencao: html`ambar`, fazer: html`vermelho` } as const;

const fraseSangriaPct = (numero: string, pct: number): string =>
  `Caixa ${numero} · ${pct}% do limite${COMPLEMENTO[nivelDaSangria(pct)]}`;

/** A sentence, the part of it that a narrow line may leave out, and the amount that must always show. */
type Aviso = readonly [frase: string, detalhe?: string, valor?: Marcacao];

/** What is told of a register that needs a cash withdrawal; null when it needs none. */
const avisoDeSangria = (caixa: CaixaComSangria, modo: ModoDaSangria): Aviso | null => {
  if (modo === 'NAO' || caixa.estado === 'FECHADO') return null;
  const { numero, sangria } = caixa;
  const pct = pctDaSangria(caixa);
  if (modo === 'PERCENTUAL') return pct === null ? null : [fraseSangriaPct(numero, pct)];
  if (!sangria) return null;
  // A store in percentage mode sends no money: none is written where none came.
  if (sangria.limite === null && pct !== null) return [fraseSangriaPct(numero, pct)];
  const frase = `Caixa ${numero} — efetuar sangria`;
  return sangria.dinheiro === null ? [frase] : [frase, ' — dinheiro em caixa ', reais(sangria.dinheiro)];
};

export const avisosDeSangria = (caixas: readonly CaixaComSangria[], modo: ModoDaSangria = 'VALORES'): string[] =>
  caixas.flatMap(c => avisoDeSangria(c, modo)?.join('') ?? []);

/**
 * The sentence for a register that needs a withdrawal, also where the store has sent no figure that the person may see.
 */
export const fraseDaSangria = (caixa: CaixaComSangria, modo: ModoDaSangria): string =>
  avisoDeSangria(caixa, modo)?.join('') ?? `Caixa ${caixa.numero} chegou ao limite`;

/** The toast of a register that has just reached its limit. In percentage mode it carries no money. */
export const textoDaSangriaNova = (caixa: CaixaComSangria, modo: ModoDaSangria): string => {
  const aviso = fraseDaSangria(caixa, modo);
  return modo === 'PERCENTUAL' && pctDaSangria(caixa) !== null ? aviso : `${aviso}. O caixa continua vendendo.`;
};

const EXPLICACAO = html`O caixa continua vendendo. Quando o operador pedir a sangria, o pedido chega em Aprovar.`;

interface Chamada {
  caixa: CaixaComSangria;
  /** The store's name, where the registers of several stores stand together. */
  loja?: string;
  /** The action of a tap on the line; false or absent where it takes none. */
  acao?: string | false;
}

/**
 * A low frame, for a request may be waiting below it: a line for each register or, with `resumido`, one for all, which
 * opens them.
 */
export const quadroDasSangrias = (
  chamadas: readonly Chamada[],
  modo: ModoDaSangria = 'VALORES',
  resumido = false,
): Marcacao => {
  const linhas = chamadas.flatMap(({ caixa, loja, acao }) => {
    const aviso = avisoDeSangria(caixa, modo);
    if (!aviso) return [];
    const [frase, detalhe, valor] = aviso;
    const pct = pctDaSangria(caixa);
    const classe = html`chamada ${modo === 'PERCENTUAL' && pct !== null && CLASSE_SANGRIA[nivelDaSangria(pct)]}`;
    const texto = html`${loja && html`<span class="loja">${esc(loja)}<i> · </i></span>`}<span>${esc(frase)}</span>${detalhe && html`<span class="detalhe"><span>${esc(detalhe)}</span></span>`}${valor && html`<b>${valor}</b>`}`;
    return acao
      ? html`<button type="button" class="${classe}" data-acao="${esc(acao)}" data-na-hora>${texto}</button>`
      : html`<p class="${classe}">${texto}</p>`;
  });
  if (!linhas.length) return VAZIO;
  const titulo = html`${svg('atencao')}<h2>${modo === 'PERCENTUAL' ? html`Sangria do caixa` : html`Sangria obrigatória`}</h2>`;
  if (resumido)
    return html`
  <details class="atencao sangria">
    <summary>${titulo}<small>${linhas.length === 1 ? html`1 caixa` : html`${esc(linhas.length)} caixas`}</small></summary>
    ${linhas}
    <p class="nota">${EXPLICACAO}</p>
  </details>`;
  return html`
  <section class="atencao sangria">
    <header>${titulo}${modo === 'VALORES' && ajuda(EXPLICACAO)}</header>
    ${linhas}
  </section>`;
};

/** `toca`: a line opens its register's summary. */
export const quadroSangria = (caixas: readonly CaixaComSangria[], modo?: ModoDaSangria, toca = true): Marcacao =>
  quadroDasSangrias(
    caixas.map(caixa => ({ caixa, acao: toca && `sangria-caixa:${caixa.cashSessionId}` })),
    modo,
  );

const selo = (texto: string, classe: Marcacao) =>
  html`<span class="selo ${classe}"><span>${comValores(texto)}</span></span>`;

/** The badge on a register's card: how full the drawer is, or that cash has to be taken out. */
export const seloDaSangria = (caixa: CaixaComSangria, modo: ModoDaSangria): Marcacao => {
  const { sangria } = caixa;
  if (modo === 'NAO') return VAZIO;
  if (modo === 'PERCENTUAL' || sangria?.limite === null) {
    const pct = pctDaSangria(caixa);
    if (pct === null || caixa.estado === 'FECHADO') return VAZIO;
    const nivel = nivelDaSangria(pct);
    return selo(`${pct}% do limite${nivel === 'fazer' ? COMPLEMENTO.fazer : ''}`, CLASSE_SANGRIA[nivel]);
  }
  if (!sangria) return VAZIO;
  const quanto = sangria.dinheiro === null ? 'chegou ao limite' : `${reais(sangria.dinheiro)} em dinheiro`;
  return selo(`Efetuar sangria · ${quanto} (limite ${reais(sangria.limite)})`, CLASSE_SANGRIA.atencao);
};
