import { campoDinheiro, centavos, precoDigitado } from '../../kit/dinheiro';
import {
  apresentacaoAcompanhando,
  campoPct,
  margemPct,
  markupPct,
  precoPelaMargem,
  precoPeloMarkupNota,
} from '../../kit/margens';
import type { ItemDaNota, ProdutoDoItem } from './contrato';
import type { PrecoNovo, RascunhoDoItem } from './estado';

const SEM_PRECO = 'Digite o preço de venda (ex.: 8,49), ou toque em Manter preço.';
const SEM_PRECO_DO_PACOTE = 'Digite o preço desta apresentação (ex.: 95,63).';

export const nomeDoPacote = (presentationId: string) => `apres:${presentationId}`;

/** The price as far as it is typed: "8," is 8 on its way to 8,49. */
export const precoAteAqui = (venda: string): string | null => precoDigitado(venda.replace(/[.,]$/, ''));

/** The price that a typed markup or margin makes: null if it makes none, undefined if there is nothing to calculate. */
const precoPelo = (campo: string, texto: string, { unitCost }: ItemDaNota): string | null | undefined => {
  const valor = Number(texto.replace(',', '.'));
  if (!unitCost || Number.isNaN(valor)) return undefined;
  if (campo === 'markup') return precoPeloMarkupNota(unitCost, valor);
  return campo === 'margem' ? precoPelaMargem(unitCost, valor) : undefined;
};

/** The form after a keystroke in one of its fields: price, markup and margin follow one another, packages the price. */
export const comCampo = (item: ItemDaNota, antes: RascunhoDoItem, campo: string, texto: string): RascunhoDoItem => {
  const pacotes = item.product?.presentations ?? [];
  const pacote = pacotes.find(a => nomeDoPacote(a.presentationId) === campo)?.presentationId;
  if (pacote !== undefined)
    return { ...antes, apres: { ...antes.apres, [pacote]: texto }, aMao: new Set(antes.aMao).add(pacote) };

  const r = { ...antes, [campo]: texto };
  const pelaConta = precoPelo(campo, texto, item);
  if (pelaConta) r.venda = campoDinheiro(pelaConta);
  const preco = pelaConta === undefined ? precoAteAqui(r.venda) : pelaConta;
  if (campo !== 'markup') r.markup = campoPct(markupPct(preco, item.unitCost));
  if (campo !== 'margem') r.margem = campoPct(margemPct(preco, item.unitCost));
  if (!preco) return r;
  const seguem = pacotes.filter(a => !r.aMao.has(a.presentationId));
  const novos = seguem.map(a => [
    a.presentationId,
    campoDinheiro(apresentacaoAcompanhando(preco, item.product?.currentPrice, a.price, a.factor)),
  ]);
  return { ...r, apres: { ...r.apres, ...Object.fromEntries(novos) } };
};

/** The decision that stands in the form, or what is wrong with which field. */
export const decisaoDoForm = (
  { presentations }: ProdutoDoItem,
  { venda, apres }: RascunhoDoItem,
): { decisao: PrecoNovo & { price: string } } | { erros: Record<string, string> } => {
  const price = precoDigitado(venda);
  const pacotes = presentations.flatMap(a => {
    const texto = apres[a.presentationId]?.trim();
    return texto ? [{ ...a, novo: precoDigitado(texto) }] : [];
  });
  const errados = pacotes.filter(a => a.novo === null).map(a => [nomeDoPacote(a.presentationId), SEM_PRECO_DO_PACOTE]);
  if (price === null || errados.length)
    return { erros: { ...(price === null && { venda: SEM_PRECO }), ...Object.fromEntries(errados) } };
  const mudam = pacotes.flatMap(a =>
    a.novo !== null && centavos(a.novo) !== centavos(a.price ?? '') ? [[a.presentationId, a.novo]] : [],
  );
  return { decisao: { price, presentations: Object.fromEntries(mudam) } };
};
