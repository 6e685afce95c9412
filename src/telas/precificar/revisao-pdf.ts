/*
 * Lays out the outcome of a saved price review as a PDF: a centred heading, then a name line and a
 * detail line per reviewed item, then the totals and a closing note. Small helpers turn an item
 * and its review into text, and one sheet object collects the lines in the order of the calls.
 */
import { dataHora } from '../../kit/dia';
import { campoDinheiro } from '../../kit/dinheiro';
import { campoPct, margemPct } from '../../kit/margens';
import { Folha, pdfDaFolha } from '../../kit/pdf';
import type { ItemDaNota, PrecosSalvos } from './contrato';
import { descricaoDe } from './regras';

const valor = (preco: string | null) => campoDinheiro(preco) || '—';

type Revisao = NonNullable<ItemDaNota['review']>;

/**
 * The margin is that of the price that stands after the review: priceBefore when the price was
 * kept, the new price otherwise.
 */
const custoEMargem = ({ unitCost }: ItemDaNota, { kept, price, priceBefore }: Revisao) => {
  const custo = unitCost ? `custo ${valor(unitCost)}` : 'sem custo';
  return `${custo} · margem ${campoPct(margemPct(kept ? priceBefore : price, unitCost)) || '0,0'}%`;
};

/** The change in words, for the PDF's font has no arrow. */
const mudanca = ({ kept, price, priceBefore }: Revisao) =>
  kept ? `mantido ${valor(priceBefore)}` : `de ${valor(priceBefore)} para ${valor(price)}`;

/** What the review of an invoice did, on one long page. */
export const pdfRevisao = (salvos: PrecosSalvos, agora: Date, quem: string, a4: boolean) => {
  const { note, changed, kept, raised, lowered, effectiveFrom, review } = salvos;
  const f = new Folha();
  if (a4) {
    f.L = 595.28;
    f.M = 36;
  }
  // The other text sizes derive from this one: on A4 the heading gets 13, item names 10 and the
  // closing note 8; otherwise 11, 8 and 6.
  const c = a4 ? 10 : 8;

  f.linha('PRECIFICAR PELA NOTA', c + 3, { negrito: true, centro: true });
  f.linha(`${note.supplier.name} · NF-e ${note.number} série ${note.series}`, c, { centro: true });
  f.linha(`Revisado por ${quem || review.by} em ${dataHora(agora)}`, c - 1, { centro: true });
  f.traco();
  for (const item of note.items) {
    if (!item.review) continue;
    f.linha(descricaoDe(item), c, { negrito: true });
    f.par(custoEMargem(item, item.review), mudanca(item.review), c - 1);
  }
  f.traco();
  // Without a date, raises wait for the label to be changed. Reductions stand after this phrase
  // because they do not wait.
  const quando = effectiveFrom ? `a partir de ${dataHora(effectiveFrom)}` : 'após a troca da etiqueta';
  f.linha(
    `${changed} alterado(s) · ${kept} mantido(s) · ${raised} aumento(s) ${quando} · ${lowered} redução(ões) já valendo`,
    c - 1,
  );
  f.linha(
    'Etiquetas em "Etiquetas a trocar" (gôndola 100×30). Nota: preços revisados no App — aguardando entrada.',
    c - 2,
  );
  return pdfDaFolha(f, `Precificar pela nota ${note.number}`);
};
