import { decimal, valorDigitado } from '../../kit/dinheiro';
import { comVirgula, textoDoCampo } from '../../kit/quantidade';
import { cent, decCent, margemDe, markupDe, percentualAnunciado, precoDaRegra } from './contas-promocao';
import type {
  ItemDaPrevia,
  ItemDaPromocao,
  PreviaDaPromocao,
  ProdutoDaPromocao,
  RegraDaPromocao,
  TipoDeRegra,
} from './contrato';
import type { EstadoDoCriarPromocao } from './estado';
import { REGRAS } from './textos';

/** What the discount is worked out from. */
type Desconto = Pick<EstadoDoCriarPromocao, 'regra' | 'valor' | 'porItem' | 'escolhidos'>;
type ComPrevia = Desconto & Pick<EstadoDoCriarPromocao, 'previa'>;

/**
 * - `abaixo`: a discount that sells below cost.
 * - `fora`: no discount, so the product stays out of the promotion.
 * - `sem-custo`: the rule needs a cost and the product has none; it stays out too.
 */
export type SituacaoDaLinha = 'ok' | 'abaixo' | 'fora' | 'erro' | 'sem-custo';

/** One product on the discount step, in cents and percents; null for what there is not. */
export interface LinhaDaPromocao {
  readonly p: ProdutoDaPromocao;
  readonly deC: number;
  readonly custoC: number | null;
  readonly porC: number | null;
  readonly situacao: SituacaoDaLinha;
  readonly motivo: string | null;
  /** The price was typed for this product alone. */
  readonly proprio: boolean;
  /** The percentage off that may be advertised. */
  readonly pct: number | null;
  readonly mkA: number | null;
  readonly mgA: number | null;
  readonly mkD: number | null;
  readonly mgD: number | null;
  /** The figures are the store's, not worked out by the app. */
  readonly loja: boolean;
}

export const comDesconto = ({ situacao }: Pick<LinhaDaPromocao, 'situacao'>): boolean =>
  situacao === 'ok' || situacao === 'abaixo';

// ---- fields ----

/**
 * An amount typed in reais, in cents. Null for "1.500": it may mean R$ 1.500,00, and no store takes parts of a cent.
 */
export const centDoCampo = (texto: string): number | null => cent(valorDigitado(texto));
export const campoReais = (centavos: number): string => comVirgula(decCent(centavos));
export const campoNumero = (x: number): string => textoDoCampo(Math.floor(x * 100 + 0.5) / 100);

/** The general value as decimal text; null when what was typed is no number. */
const valorGeral = ({ regra, valor }: Desconto) => (regra === 'VALOR_MENOS' ? valorDigitado(valor) : decimal(valor));

/** Why a product cannot enter any promotion. */
export const foraDaPromocao = ({ weighable, price }: ProdutoDaPromocao): 'pesável' | 'sem preço' | null => {
  if (weighable) return 'pesável';
  return Number(price) > 0 ? null : 'sem preço';
};

/**
 * The value that a rule begins with. The minimum margin begins at the highest margin of the chosen products, which
 * discounts none of them yet.
 */
export const valorInicial = (regra: TipoDeRegra, escolhidos: readonly ProdutoDaPromocao[]): string => {
  switch (regra) {
    case 'PERCENTUAL':
      return '0';
    case 'VALOR_MENOS':
      return '0,00';
    case 'PRECO_FINAL':
      return '';
    case 'MARGEM_MINIMA': {
      const margens = escolhidos.flatMap(p =>
        Number(p.cost) > 0 ? (margemDe(cent(p.price), cent(p.cost)) ?? []) : [],
      );
      return margens.length ? campoNumero(Math.min(99, Math.max(0, ...margens))) : '0';
    }
  }
};

// ---- what the general rule gives ----

interface PrecoPelaRegra {
  porC: number | null;
  motivo: string | null;
  semCusto?: true;
}

const porPelaRegra = (s: Desconto, deC: number, custoC: number | null): PrecoPelaRegra => {
  const semDesconto = { porC: deC, motivo: null };
  if (!s.valor.trim()) return semDesconto;
  const value = valorGeral(s);
  if (value === null) return { porC: null, motivo: `Confira o valor de ${REGRAS[s.regra].rotulo}.` };
  const n = Number(value);
  if (s.regra !== 'MARGEM_MINIMA') return n === 0 ? semDesconto : precoDaRegra({ kind: s.regra, value }, deC, custoC);
  if (custoC === null || custoC <= 0) return { porC: null, motivo: null, semCusto: true };
  return (margemDe(deC, custoC) ?? 0) <= n ? semDesconto : precoDaRegra({ kind: s.regra, value }, deC, custoC);
};

/** The price that a product has as long as none was typed for it alone. */
export const porPadrao = (s: Desconto, p: ProdutoDaPromocao): number | null => {
  const deC = cent(p.price) ?? 0;
  if (s.regra === 'PRECO_FINAL') return deC;
  const { porC, semCusto } = porPelaRegra(s, deC, cent(p.cost));
  return semCusto ? deC : porC;
};

// ---- the lines ----

const ZERO_OU_MENOS = 'O preço ficaria zero ou negativo: item R$ 0,00 não sai na nota.';

const situacaoDe = ({ porC, semCusto }: PrecoPelaRegra, deC: number, custoC: number | null): SituacaoDaLinha => {
  if (semCusto) return 'sem-custo';
  if (porC === null || porC <= 0) return 'erro';
  if (porC >= deC) return 'fora';
  return custoC !== null && porC < custoC ? 'abaixo' : 'ok';
};

const montar = (p: ProdutoDaPromocao, preco: PrecoPelaRegra, proprio: boolean): LinhaDaPromocao => {
  const deC = cent(p.price) ?? 0;
  const custoC = cent(p.cost);
  const { porC } = preco;
  const situacao = situacaoDe(preco, deC, custoC);
  const desconto = comDesconto({ situacao });
  const depois = desconto ? porC : situacao === 'erro' ? null : deC;
  return {
    p,
    deC,
    custoC,
    porC,
    situacao,
    motivo: preco.motivo ?? (situacao === 'erro' ? ZERO_OU_MENOS : null),
    proprio,
    pct: desconto && porC !== null ? percentualAnunciado(deC, porC) : null,
    mkA: markupDe(deC, custoC),
    mgA: margemDe(deC, custoC),
    mkD: markupDe(depois, custoC),
    mgD: margemDe(depois, custoC),
    loja: false,
  };
};

const linhaLocal = (s: Desconto, p: ProdutoDaPromocao): LinhaDaPromocao => {
  const digitado = s.porItem.get(p.productId);
  const deC = cent(p.price) ?? 0;
  const digitadoC = centDoCampo(digitado ?? '');
  const proprio = (motivo: string) => ({ porC: digitadoC, motivo: digitadoC === null ? motivo : null });
  if (s.regra === 'PRECO_FINAL') {
    const preco = digitado === undefined ? { porC: deC, motivo: null } : proprio('Digite o preço da promoção.');
    return montar(p, preco, false);
  }
  if (digitado?.trim()) return montar(p, proprio('Confira o "por" só deste.'), true);
  return montar(p, porPelaRegra(s, deC, cent(p.cost)), false);
};

/** The lines as this app calculates them, without the store. */
const linhasLocais = (s: Desconto): LinhaDaPromocao[] => s.escolhidos.map(p => linhaLocal(s, p));

// ---- what the store gets ----

export interface ItensDaPromocao {
  items: ItemDaPromocao[];
  erro: string | null;
}

/**
 * The products that are sent to the store: those with a discount. A price of zero or less is sent too, for the store
 * says why it refuses it.
 */
const itensDe = (s: Desconto, linhas: readonly LinhaDaPromocao[]): ItensDaPromocao => {
  const items: ItemDaPromocao[] = [];
  for (const { p, porC, situacao, motivo, proprio } of linhas) {
    if (situacao === 'fora' || situacao === 'sem-custo') continue;
    if (porC === null) return { items: [], erro: `${p.description}: ${motivo ?? 'confira o valor.'}` };
    const rule = { kind: 'PRECO_FINAL', value: decCent(Math.max(0, porC)) } as const;
    const comum = { productId: p.productId, labelModel: 'GONDOLA', labelQty: 1 } as const;
    items.push(proprio || s.regra === 'PRECO_FINAL' ? { ...comum, rule } : comum);
  }
  return { items, erro: null };
};
export const itensDaPromocao = (s: Desconto): ItensDaPromocao => itensDe(s, linhasLocais(s));

const regraDe = (s: Desconto, { items }: ItensDaPromocao): RegraDaPromocao => {
  if (s.regra === 'PRECO_FINAL') return { kind: s.regra, value: items[0]?.rule?.value ?? '0' };
  const value = valorGeral(s);
  const curto = value !== null && /^\d+(\.\d{1,2})?$/.test(value);
  return { kind: s.regra, value: curto ? value : Number(value).toFixed(2) };
};
export const regraGeral = (s: Desconto): RegraDaPromocao => regraDe(s, itensDaPromocao(s));

const assinar = (s: Desconto, itens: ItensDaPromocao) => JSON.stringify([regraDe(s, itens), itens.items, itens.erro]);
/** All that the store's figures depend on, as text: tells whether they still belong to what is on screen. */
export const assinaturaDe = (s: Desconto): string => assinar(s, itensDaPromocao(s));

const previaDe = (s: ComPrevia, itens: ItensDaPromocao) =>
  s.previa?.assinatura === assinar(s, itens) ? s.previa.dados : null;
export const previaValida = (s: ComPrevia): PreviaDaPromocao | null => s.previa && previaDe(s, itensDaPromocao(s));

// ---- the store's figures over them ----

/** Where the store leaves a percentage out, the app calculates it. Null from the store means that there is none. */
const pctDaLoja = (texto: string | null | undefined, calcular: () => number | null) => {
  if (texto === undefined) return calcular();
  return texto === null ? null : Number(texto);
};

const daLoja = (l: LinhaDaPromocao, i: ItemDaPrevia): LinhaDaPromocao => {
  if (i.outcome === 'RECUSADO')
    return { ...l, situacao: 'erro', motivo: i.reason ?? l.motivo, pct: null, mkD: null, mgD: null, loja: true };
  const deC = cent(i.from) ?? l.deC;
  const custoC = cent(i.cost);
  const porC = cent(i.to);
  return {
    ...l,
    deC,
    custoC,
    porC,
    situacao: i.outcome === 'OK' ? 'ok' : 'abaixo',
    motivo: null,
    pct: i.discountPercent,
    mkA: pctDaLoja(i.markupBefore, () => markupDe(deC, custoC)),
    mgA: margemDe(deC, custoC),
    mkD: pctDaLoja(i.markupAfter, () => markupDe(porC, custoC)),
    mgD: i.margin === null ? null : Number(i.margin),
    loja: true,
  };
};

/** All that the discount step shows, calculated once for each key and each tap on − and +. */
export const calcular = (s: ComPrevia) => {
  const locais = linhasLocais(s);
  const itens = itensDe(s, locais);
  const previa = s.previa && previaDe(s, itens);
  const porProduto = new Map(previa?.items.map(i => [i.productId, i]));
  const linhas = locais.map(l => {
    const item = porProduto.get(l.p.productId);
    return item ? daLoja(l, item) : l;
  });
  return { linhas, itens, previa };
};
export type Calculo = ReturnType<typeof calcular>;

export const linhasDaPromocao = (s: ComPrevia): LinhaDaPromocao[] => calcular(s).linhas;

/** The store has calculated another price than the screen showed, or differs on whether a product sells below cost. */
export const divergiu = (s: Desconto, previa: PreviaDaPromocao): boolean => {
  const daqui = new Map(linhasLocais(s).map(l => [l.p.productId, l]));
  return previa.items.some(({ productId, outcome, to }) => {
    const l = daqui.get(productId);
    if (!l || outcome === 'RECUSADO') return false;
    return cent(to) !== l.porC || l.situacao !== (outcome === 'OK' ? 'ok' : 'abaixo');
  });
};

const media = (valores: readonly number[]) => valores.reduce((soma, v) => soma + v, 0) / valores.length;

/** The simple mean of the discounted products' margins; while none is discounted, of all that have a cost. */
export const margemMedia = (linhas: readonly LinhaDaPromocao[]): { antes: number; promocao: number } | null => {
  const comCusto = linhas.flatMap(l => (Number(l.custoC) > 0 && l.mgA !== null ? { ...l, mgA: l.mgA } : []));
  const descontadas = comCusto.filter(comDesconto);
  const base = descontadas.length ? descontadas : comCusto;
  if (!base.length) return null;
  const antes = media(base.map(l => l.mgA));
  return { antes, promocao: descontadas.length ? media(base.map(l => l.mgD ?? l.mgA)) : antes };
};
