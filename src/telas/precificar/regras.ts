import { campoDinheiro, centavos } from '../../kit/dinheiro';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { campoPct, margemPct, markupPct, menor, pct, variacaoPct } from '../../kit/margens';
import type { ItemDaNota, NotaParaPrecificar } from './contrato';
import type { DecisaoDoItem, Decisoes, Filtro, RascunhoDoItem } from './estado';

/** From this change on, in percent, the invoice's cost counts as another than today's. */
export const LIMIAR_CUSTO_SUBIU = 3;

export const descricaoDe = ({ product, description }: ItemDaNota): string => product?.description || description;

/** Decimal text as people write it, with all its decimals. */
export const comVirgula = (texto: string): Marcacao => esc(texto.replace('.', ','));

// ---- what an item tells at a glance ----

export interface MarcadorDoItem {
  texto: Marcacao;
  tom: 'ruim' | 'at' | 'ok' | '';
}

export const CUSTO_IGUAL: MarcadorDoItem = { texto: html`custo igual`, tom: '' };

const doCusto = ({ unitCost, product }: ItemDaNota): MarcadorDoItem | null => {
  const d = variacaoPct(product?.currentCost, unitCost);
  if (Number.isNaN(d)) return null;
  if (d >= LIMIAR_CUSTO_SUBIU) return { texto: html`subiu o custo +${esc(pct(d))}`, tom: 'ruim' };
  return d <= -LIMIAR_CUSTO_SUBIU ? { texto: html`custo caiu ${esc(pct(d))}`, tom: 'ok' } : CUSTO_IGUAL;
};

const doPreco = ({ unitCost }: ItemDaNota, preco: string | null, minima: string): MarcadorDoItem | null => {
  if (menor(preco, unitCost)) return { texto: html`venda abaixo do custo`, tom: 'ruim' };
  return margemPct(preco, unitCost) < Number(minima)
    ? { texto: html`margem abaixo da mínima (${comVirgula(minima)}%)`, tom: 'at' }
    : null;
};

/** Weighed at a new price, else at today's. */
export const marcadores = (item: ItemDaNota, minima: string, novo?: string | null): MarcadorDoItem[] => {
  const { product, unit, factor } = item;
  if (!product) return [{ texto: html`sem vínculo`, tom: 'at' }];
  const caixa: MarcadorDoItem | null =
    Number(factor) > 1 ? { texto: html`${esc(unit)} c/ ${comVirgula(factor)} → por unidade`, tom: '' } : null;
  return [doCusto(item), doPreco(item, novo ?? product.currentPrice, minima), caixa].filter(m => m !== null);
};

/** By today's price: a decision never makes an item leave the list of alerts. */
const temAlerta = (item: ItemDaNota, minima: string): boolean =>
  marcadores(item, minima).some(m => m.tom === 'ruim' || m.tom === 'at');

export const filtrar = (nota: NotaParaPrecificar, filtro: Filtro, decisoes: Decisoes): ItemDaNota[] => {
  const passa: Readonly<Record<Filtro, (i: ItemDaNota) => boolean>> = {
    TODOS: () => true,
    ALERTA: i => temAlerta(i, nota.minimumMarginPercent),
    SEM_VINCULO: i => !i.product,
    PENDENTES: i => !decisoes.has(i.itemNumber),
  };
  return nota.items.filter(passa[filtro]);
};

// ---- decisions ----

/** Today's price stays. */
export const MANTIDO: DecisaoDoItem = { price: null, presentations: {} };

const doMesmoProduto = (a: ItemDaNota) => (b: ItemDaNota) =>
  a === b || (a.product !== null && a.product.productId === b.product?.productId);

/** A product has one price, on however many lines it stands: the last one decided. */
export const decidir = (
  { items }: NotaParaPrecificar,
  decisoes: Decisoes,
  item: ItemDaNota,
  decisao: DecisaoDoItem,
): Decisoes => {
  const novas = new Map(decisoes).set(item.itemNumber, decisao);
  for (const { itemNumber } of items.filter(doMesmoProduto(item)))
    if (novas.has(itemNumber)) novas.set(itemNumber, decisao);
  return novas;
};

/** Where an item starts from: its own decision, or that of another line of its product. */
export const decisaoPara = (nota: NotaParaPrecificar, decisoes: Decisoes, item: ItemDaNota) =>
  nota.items
    .filter(doMesmoProduto(item))
    .map(i => decisoes.get(i.itemNumber))
    .find(d => d !== undefined);

const mesmoValor = (a: string | null, b: string | null) =>
  a === null || b === null ? a === b : centavos(a) === centavos(b);

/**
 * The decisions of an earlier review. One counts while the product's price is the reviewed one or still the one
 * before it: else somebody has changed it since, and saving again would put an old price back.
 */
export const decisoesRevisadas = (nota: NotaParaPrecificar): Decisoes => {
  const revisados = nota.items.flatMap(item => {
    const { review, product } = item;
    if (!review || !product) return [];
    const vale = [review.kept ? review.priceBefore : review.price, review.priceBefore];
    return vale.some(preco => mesmoValor(preco, product.currentPrice)) ? [{ item, review }] : [];
  });
  return revisados
    .sort((a, b) => a.review.at.localeCompare(b.review.at))
    .reduce<Decisoes>(
      (decisoes, { item, review }) =>
        decidir(nota, decisoes, item, review.kept ? MANTIDO : { price: review.price, presentations: {} }),
      new Map(),
    );
};

export const rascunhoDe = ({ product, unitCost }: ItemDaNota, decisao?: DecisaoDoItem): RascunhoDoItem => {
  const preco = decisao?.price ?? product?.currentPrice;
  const apres = (product?.presentations ?? []).map(a => [
    a.presentationId,
    campoDinheiro(decisao?.presentations[a.presentationId] ?? a.price),
  ]);
  return {
    venda: campoDinheiro(preco),
    markup: campoPct(markupPct(preco, unitCost)),
    margem: campoPct(margemPct(preco, unitCost)),
    apres: Object.fromEntries(apres),
    aMao: new Set(),
    erros: {},
  };
};

export interface PrecoDecidido {
  item: ItemDaNota;
  antes: string | null;
  depois: string;
  /** In percent; NaN without a price before. */
  var: number;
}

export const resumoDecisoes = ({ items }: NotaParaPrecificar, decisoes: Decisoes) => {
  const decididos = items.flatMap(item => {
    const decisao = decisoes.get(item.itemNumber);
    return decisao ? [{ item, depois: decisao.price }] : [];
  });
  const alterados = decididos.flatMap(({ item, depois }): PrecoDecidido[] => {
    const antes = item.product?.currentPrice ?? null;
    return depois === null ? [] : [{ item, antes, depois, var: variacaoPct(antes, depois) }];
  });
  return {
    alterados,
    mantidos: decididos.length - alterados.length,
    pulados: items.length - decididos.length,
    sobem: alterados.filter(a => menor(a.antes, a.depois)).length,
    baixam: alterados.filter(a => a.antes === null || menor(a.depois, a.antes)).length,
  };
};
