/*
 * Plays the store's side of pricing in the demo, with invoices held in memory instead of fetched.
 * Invoices sit in a map by id as mutable objects: linking a product and saving prices write into
 * them, so later calls see the change. Product names, costs and prices are read again from the
 * demo's stock each time an invoice is handed out, because a saved price goes to the stock and not
 * into the invoice's product. What leaves here is a deep copy, so a screen cannot alter the held
 * invoice by changing its own.
 */
import { CHAVE_DEMO } from '../../demonstracao/camera';
import type { DadosDaDemo } from '../../demonstracao/dados';
import { produtoDaNota } from '../../demonstracao/notas';
import { DONA_DEMO } from '../../demonstracao/pessoas';
import { centavos, deCentavos } from '../../kit/dinheiro';
import { espera } from '../../kit/espera';
import type { ItemDaNota, NotaParaPrecificar, PortaDoPrecificar, ProdutoDoItem } from './contrato';

/** The packages in which the store sells some of the products. */
const PACOTES: Readonly<Record<string, ProdutoDoItem['presentations']>> = {
  '000301': [{ presentationId: 'demo-cx', name: 'CX', unit: 'cx', factor: '12', price: '90.00' }],
  '000303': [{ presentationId: 'demo-fd', name: 'Fardo', unit: 'fd', factor: '6', price: '129.00' }],
};

/** An item of the invoice: what the supplier calls it, how much of it came, and which product of the store it is. */
const item = (
  itemNumber: number,
  [supplierItemCode, gtin, description]: [string, string, string],
  [quantity, unit, factor, unitCost]: [string, string, string, string],
  sku: string | null,
): ItemDaNota => {
  const daNota = { itemNumber, supplierItemCode, gtin, description, quantity, unit, factor, unitCost };
  // The total goes from base units back to all that came: item 1 costs 6.4893 × 12 × 10 = 778.716,
  // held as "778.72".
  const custoTotal = (Number(unitCost) * Number(factor) * Number(quantity)).toFixed(2);
  // The packages are cloned because `salvarPrecos` writes new prices into them; without the clone,
  // those would stay in `PACOTES` for the next demo.
  const product = sku === null ? null : produtoDaNota(`demo-t-${sku}`, structuredClone(PACOTES[sku]));
  return { ...daNota, acquisitionCost: { nulo: false, custoTotal }, product, review: null };
};

/** Each item is one of the cases that the screens mark. */
const notaDemonstracao = (): NotaParaPrecificar => ({
  documentId: 'demo-nf-45812',
  documentKey: CHAVE_DEMO,
  number: '45812',
  series: '1',
  issueDate: '2026-10-22',
  supplier: { name: 'Distribuidora Fictícia Igarapé Ltda.', cnpj: CHAVE_DEMO.slice(6, 20) },
  totalNet: '2318.40',
  source: 'LOJA',
  priceReview: null,
  receivingStatus: 'READY_TO_RECEIVE',
  minimumMarginPercent: '15',
  items: [
    item(1, ['BISC-130', '2000003001019', 'BISC RECH CHOC FICTICIO 130G'], ['10', 'CX', '12', '6.4893'], '000301'),
    item(2, ['DET-500', '2000003002023', 'DETERG LIQ FICTICIO 500ML'], ['20', 'UN', '1', '2.0400'], '000302'),
    item(3, ['ARZ-5', '2000003003037', 'ARROZ T1 FICTICIO 5KG'], ['6', 'FD', '6', '19.1500'], '000303'),
    item(4, ['OLEO-900', '2000003004041', 'OLEO SOJA FICTICIO 900ML'], ['5', 'CX', '20', '6.1750'], '000304'),
    item(5, ['CAFE-500', '2000003005055', 'CAFE TORR MOIDO FICTICIO 500G'], ['24', 'UN', '1', '18.0000'], '000305'),
    item(6, ['SAB-1K', '2000003006069', 'SABAO PO FICTICIO 1KG'], ['12', 'UN', '1', '9.9000'], null),
    item(7, ['ACU-1K', '2000003007073', 'ACUCAR CRISTAL FICTICIO 1KG'], ['10', 'FD', '10', '3.9800'], '000307'),
    item(8, ['LEITE-1L', '2000003008087', 'LEITE UHT INT FICTICIO 1L'], ['15', 'CX', '12', '4.5000'], '000308'),
  ],
});

/** The invoice that the demo's camera finds by its key, and those that `notaDeCompra` has by their ids. */
export const criarPrecificarDemonstracao = (
  { agora, estoque, pedirAprovacao }: DadosDaDemo,
  notaDeCompra: (documentId: string) => NotaParaPrecificar | null = () => null,
) => {
  const nota = notaDemonstracao();
  const abertas = new Map([[nota.documentId, nota]]);
  const achar = (documentId: string) => {
    // An id that neither the map nor `notaDeCompra` knows gets the demo invoice. The result is
    // kept under the id asked for, so changes made to it are found again by the next call.
    const achada = abertas.get(documentId) ?? notaDeCompra(documentId) ?? nota;
    abertas.set(documentId, achada);
    return achada;
  };
  const comoEsta = (produto: ProdutoDoItem): ProdutoDoItem => {
    // A product that the stock does not have stays as the invoice describes it. Otherwise the
    // stock's values win, and `catalogPrice` falls back to `preco` when it is undefined.
    const [p] = estoque.doProduto(produto.productId);
    if (!p) return produto;
    const { sku, descricao: description, unidade, custo: currentCost, preco, catalogPrice = preco } = p;
    return { ...produto, sku, description, baseUnit: unidade.toLowerCase(), currentCost, currentPrice: catalogPrice };
  };
  /** The invoice with its products as they stand now. */
  const copia = (qual = nota): NotaParaPrecificar => {
    const items = qual.items.map(i => ({ ...i, product: i.product && comoEsta(i.product) }));
    // The spreads above are shallow and still share packages and reviews with the held invoice;
    // the deep clone cuts that tie.
    return structuredClone({ ...qual, items });
  };

  return {
    porChave: async documentKey => {
      await espera(700);
      if (documentKey !== CHAVE_DEMO) {
        const message = 'Demonstração: a SEFAZ não tem esta nota para o seu CNPJ. Confira a chave no DANFE.';
        return { outcome: 'NOT_FOUND', message, note: null };
      }
      // The first save sets `priceReview`, which turns the answer from a fresh download into an
      // invoice already found. "SEFAZ" is set on the copy alone, so the held invoice keeps its own
      // source.
      return nota.priceReview
        ? { outcome: 'FOUND', message: 'Nota encontrada em Compras.', note: copia() }
        : {
            outcome: 'IMPORTED',
            message: 'Nota baixada da SEFAZ pela chave.',
            note: { ...copia(), source: 'SEFAZ' },
          };
    },
    nota: async documentId => copia(achar(documentId)),

    vincular: async (documentId, itemNumber, productId) => {
      await espera(300);
      const nota = achar(documentId);
      const ligado = nota.items.find(i => i.itemNumber === itemNumber);
      if (!ligado) return { ok: false, motivo: 'Item não encontrado.' };
      // Written into the held item, so the link lasts for later calls and not just for this
      // answer.
      ligado.product = produtoDaNota(productId);
      return { ok: true, data: copia(nota) };
    },

    salvarPrecos: async (documentId, { items, effectiveFrom }) => {
      await espera(600);
      const nota = achar(documentId);
      const conta = { changed: 0, kept: 0, raised: 0, lowered: 0 };
      for (const { itemNumber, price, presentations = [] } of items) {
        const decidido = nota.items.find(i => i.itemNumber === itemNumber);
        // Items that are not in the invoice or have no product are passed over and count neither
        // as changed nor as kept.
        if (!decidido?.product) continue;
        const { product } = decidido;
        // Read before `mudarPreco` below, so that the review records the price being replaced.
        const priceBefore = comoEsta(product).currentPrice;
        // Going through cents and back gives the review and the stock the same money text, however
        // the price was written. Null stays null and means that today's price is kept.
        const novo = price === null ? null : deCentavos(centavos(price));
        decidido.review = { price: novo, priceBefore, kept: novo === null, at: agora().toISOString() };
        if (novo === null) {
          conta.kept++;
          continue;
        }
        conta.changed++;
        // A true answer from `mudarPreco` counts as a rise, anything else as a fall, so `raised`
        // and `lowered` add up to `changed`.
        conta[estoque.mudarPreco(product.productId, novo) ? 'raised' : 'lowered']++;
        for (const pacote of product.presentations)
          pacote.price = presentations.find(a => a.presentationId === pacote.presentationId)?.price ?? pacote.price;
      }
      const review = { by: DONA_DEMO };
      nota.priceReview = review;
      // The copy is made last, when reviews and stock are up to date. Two new prices and one null
      // give `changed` 2, `kept` 1 and `labelsQueued` 2.
      return { ok: true, data: { ...conta, labelsQueued: conta.changed, effectiveFrom, review, note: copia(nota) } };
    },
    pedirAprovacao,
  } satisfies PortaDoPrecificar;
};
