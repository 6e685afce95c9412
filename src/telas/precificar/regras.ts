import { campoDinheiro, centavos } from '../../kit/dinheiro';
import { esc, html, type Marcacao } from '../../kit/marcacao';
import { campoPct, margemPct, markupPct, menor, pct, variacaoPct } from '../../kit/margens';
import { comVirgula } from '../../kit/quantidade';
import { reaisOuTraco } from '../../kit/visoes';
import type { ItemDaNota, NotaParaPrecificar, ProdutoDoItem } from './contrato';
import type { DecisaoDoItem, Decisoes, Filtro, PrecoNovo, RascunhoDoItem } from './estado';

/** From this change on, in percent, the invoice's cost counts as another than today's. */
export const LIMIAR_CUSTO_SUBIU = 3;

export const descricaoDe = ({ product, description }: ItemDaNota): string => product?.description || description;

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
    ? { texto: html`margem abaixo da mínima (${esc(comVirgula(minima))}%)`, tom: 'at' }
    : null;
};

/** The badges of an item. They judge the new price if there is one, otherwise today's. */
export const marcadores = (item: ItemDaNota, minima: string, novo?: string | null): MarcadorDoItem[] => {
  const { product, unit, factor } = item;
  if (!product) return [{ texto: html`sem vínculo`, tom: 'at' }];
  const caixa: MarcadorDoItem | null =
    Number(factor) > 1 ? { texto: html`${esc(unit)} c/ ${esc(comVirgula(factor))} → por unidade`, tom: '' } : null;
  return [doCusto(item), doPreco(item, novo ?? product.currentPrice, minima), caixa].filter(m => m !== null);
};

/**
 * Whether an item has an alert. That goes by today's price: a decision never makes an item leave the list of alerts.
 */
const temAlerta = (item: ItemDaNota, minima: string): boolean =>
  marcadores(item, minima).some(m => m.tom === 'ruim' || m.tom === 'at');

/** Whether an item was decided, by this person since the last save or in an earlier review. */
export const decidido = ({ itemNumber, product, review }: ItemDaNota, decisoes: Decisoes): boolean =>
  decisoes.has(itemNumber) || (product !== null && review !== null);

export const quantosDecididos = ({ items }: NotaParaPrecificar, decisoes: Decisoes): number =>
  items.filter(i => decidido(i, decisoes)).length;

export const filtrar = (nota: NotaParaPrecificar, filtro: Filtro, decisoes: Decisoes): ItemDaNota[] => {
  const passa: Readonly<Record<Filtro, (i: ItemDaNota) => boolean>> = {
    TODOS: () => true,
    ALERTA: i => temAlerta(i, nota.minimumMarginPercent),
    SEM_VINCULO: i => !i.product,
    PENDENTES: i => !decidido(i, decisoes),
  };
  return nota.items.filter(passa[filtro]);
};

// ---- decisions ----

/** Each price that a decision changes or keeps: whose it is, today's, and the new one. */
const precosDa = (
  { description, currentPrice, presentations }: ProdutoDoItem,
  { price, presentations: novos }: PrecoNovo,
) => [
  { nome: description, hoje: currentPrice, novo: price },
  ...presentations.flatMap(({ presentationId, name, price: hoje }) => {
    const novo = novos[presentationId];
    return novo === undefined ? [] : [{ nome: `${description}, ${name}`, hoje, novo }];
  }),
];

/**
 * A product may stand on several lines of the invoice, but has one price: the last one decided. So a new price also
 * goes to its other decided lines. "Manter preço" leaves alone what an earlier review decided on another line.
 */
export const decidir = (
  { items }: NotaParaPrecificar,
  decisoes: Decisoes,
  item: ItemDaNota,
  preco: PrecoNovo,
): Decisoes => {
  const { product } = item;
  if (!product) return decisoes;
  const { productId } = product;
  const decisao = { ...preco, productId, hoje: precosDa(product, preco).map(p => p.hoje) };
  const vale = (i: ItemDaNota) => (preco.price === null ? decisoes.has(i.itemNumber) : decidido(i, decisoes));
  const linhas = items.filter(i => i === item || (i.product?.productId === productId && vale(i)));
  return new Map([
    ...decisoes,
    ...linhas.map(i => [i.itemNumber, { ...decisao, revisto: i.review?.at ?? null }] as const),
  ]);
};

/** The decision with which an item's form begins: its own, or that of another line of its product. */
export const decisaoPara = (decisoes: Decisoes, { itemNumber, product }: ItemDaNota): DecisaoDoItem | undefined =>
  decisoes.get(itemNumber) ?? [...decisoes.values()].find(d => d.productId === product?.productId);

/** What "Manter preço" decides: today's price, or the one that was decided on another line of the product. */
export const precoMantido = (decisoes: Decisoes, item: ItemDaNota): PrecoNovo =>
  (!decisoes.has(item.itemNumber) && decisaoPara(decisoes, item)) || { price: null, presentations: {} };

const mesmoValor = (a: string | null, b: string | null) => a !== null && b !== null && centavos(a) === centavos(b);

/**
 * Compares the decisions with a newer reading of the invoice. A decision is dropped if its item has another product by
 * now, or if one of its packages is gone. Also answers, in words, what somebody else has changed.
 */
export const conferir = ({ items }: NotaParaPrecificar, decisoes: Decisoes) => {
  // Sets, because a product may stand on several lines and is to be named once.
  const cairam = new Set<string>();
  const mudaram = new Set<string>();
  const valem = items.flatMap((item): [number, DecisaoDoItem][] => {
    const { itemNumber, description, product, review } = item;
    const decisao = decisoes.get(itemNumber);
    if (!decisao) return [];
    const precos = product?.productId === decisao.productId ? precosDa(product, decisao) : [];
    if (precos.length !== decisao.hoje.length) {
      cairam.add(`${description}: o produto mudou, decida de novo`);
      return [];
    }
    // The store may have the decided price already, from a save whose answer got lost: that is no change to tell. But
    // if that save was done and the price is another one now, even the old one, somebody has changed it since.
    const revisto = review?.at ?? null;
    const mudado = revisto !== decisao.revisto && review?.kept === false;
    const outro = precos.find((p, i) => (mudado || p.hoje !== decisao.hoje[i]) && !mesmoValor(p.hoje, p.novo));
    if (outro) mudaram.add(`${outro.nome}: hoje ${reaisOuTraco(outro.hoje)}`);
    return [[itemNumber, { ...decisao, hoje: precos.map(p => p.hoje), revisto }]];
  });
  return { decisoes: new Map(valem), mudou: [...cairam, ...mudaram] };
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
  /** The change in percent; NaN when there was no price before. */
  var: number;
}

/** Counts what a save would send. An item that was only reviewed before counts neither as sent nor as skipped. */
export const resumoDecisoes = (nota: NotaParaPrecificar, decisoes: Decisoes) => {
  const { items } = nota;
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
    pulados: items.length - quantosDecididos(nota, decisoes),
    sobem: alterados.filter(a => menor(a.antes, a.depois)).length,
    baixam: alterados.filter(a => a.antes === null || menor(a.depois, a.antes)).length,
  };
};
