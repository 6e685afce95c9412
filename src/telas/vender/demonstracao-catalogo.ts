/*
 * Keeps a sample catalogue in two short tables and unfolds them, once on loading, into the items
 * that can be put into a quote. Products keep the table's order, each followed by its packages. A
 * package borrows the product's id, code and description but has its own price, unit and EAN.
 * Parts of a unit can be asked for only where the unit is KG, and the stock is given for the base
 * presentation alone.
 */
import type { ItemParaVender } from './contrato';

/**
 * Fields are read by position, and nearly all are plain strings, so two swapped columns would
 * still compile. Prices and stock are decimal text with a point, as in '16.9'.
 */
type Produto = readonly [
  id: string,
  code: string,
  ean: string,
  description: string,
  unit: 'UN' | 'KG',
  price: string,
  onHand: string,
];
/**
 * `produto` must equal the id of a row in CATALOGO: a package that matches none is filtered out
 * without an error.
 */
type Embalagem = readonly [produto: string, id: string, nome: string, unit: 'FD' | 'CX', price: string, ean: string];

/**
 * The base presentation's id is derived from the first column: 'p-cafe' becomes 'p-cafe-base'. The
 * demonstration's sample quotes look products up by these ids and take these prices where they
 * state none, so a change here can move their totals.
 */
const CATALOGO: readonly Produto[] = [
  ['p-cafe', '000147', '2000001000014', 'Café torrado e moído 500 g', 'UN', '16.9', '84'],
  ['p-leite', '000152', '2000001000021', 'Leite integral UHT 1 L', 'UN', '5.49', '240'],
  ['p-arroz', '000163', '2000001000038', 'Arroz branco tipo 1 5 kg', 'UN', '27.9', '61'],
  ['p-feijao', '000171', '2000001000045', 'Feijão carioca 1 kg', 'UN', '7.99', '132'],
  ['p-acucar', '000188', '2000001000052', 'Açúcar cristal 1 kg', 'UN', '4.89', '150'],
  ['p-oleo', '000196', '2000001000069', 'Óleo de soja 900 ml', 'UN', '7.49', '97'],
  ['p-deterg', '000204', '2000001000076', 'Detergente líquido neutro 500 ml', 'UN', '2.19', '210'],
  ['p-papel', '000213', '2000001000083', 'Papel higiênico folha dupla 12 rolos', 'UN', '18.9', '45'],
  ['p-sabonete', '000229', '2000001000090', 'Sabonete em barra 85 g', 'UN', '1.59', '320'],
  ['p-massa', '000237', '2000001000106', 'Macarrão espaguete 500 g', 'UN', '3.49', '180'],
  ['p-banana', '000245', '2000001000113', 'Banana prata kg', 'KG', '6.98', '38'],
  ['p-farinha', '000253', '2000001000120', 'Farinha de mandioca 1 kg', 'UN', '8.49', '76'],
  ['p-guarana', '000261', '2000001000137', 'Refrigerante de guaraná 2 L', 'UN', '8.99', '120'],
  ['p-agua', '000278', '2000001000144', 'Água mineral sem gás 1,5 L', 'UN', '2.99', '300'],
  ['p-biscoito', '000286', '2000001000151', 'Biscoito cream cracker 400 g', 'UN', '5.79', '88'],
  ['p-margarina', '000294', '2000001000168', 'Margarina com sal 500 g', 'UN', '8.49', '54'],
  ['p-sardinha', '000309', '2000001000175', 'Sardinha em óleo 125 g', 'UN', '5.29', '140'],
  ['p-molho', '000317', '2000001000182', 'Molho de tomate 340 g', 'UN', '2.89', '160'],
  ['p-sabao', '000325', '2000001000199', 'Sabão em pó 1,6 kg', 'UN', '21.9', '40'],
  ['p-amaciante', '000333', '2000001000205', 'Amaciante de roupas 2 L', 'UN', '14.9', '36'],
  ['p-frango', '000341', '2000001000212', 'Frango inteiro congelado kg', 'KG', '12.99', '70'],
  ['p-tomate', '000358', '2000001000229', 'Tomate kg', 'KG', '8.99', '25'],
  ['p-ovos', '000366', '2000001000236', 'Ovos brancos 30 unidades', 'UN', '19.9', '30'],
];

/**
 * The price is stated, not worked out from the unit: ten coffees cost 169 singly and 159 in the
 * pack. The name is joined to the product's description, which is how a search for "fardo" finds
 * these rows.
 */
const EMBALAGENS: readonly Embalagem[] = [
  ['p-cafe', 'p-cafe-fd10', 'Fardo com 10', 'FD', '159', '2000001000496'],
  ['p-leite', 'p-leite-cx12', 'Caixa com 12', 'CX', '62.9', '2000001000502'],
  ['p-guarana', 'p-guarana-fd6', 'Fardo com 6', 'FD', '49.9', '2000001000519'],
  ['p-agua', 'p-agua-fd6', 'Fardo com 6', 'FD', '16.9', '2000001000526'],
  ['p-biscoito', 'p-biscoito-cx20', 'Caixa com 20', 'CX', '109.9', '2000001000533'],
];

/** A row for each presentation, a product's unit before its packages. */
export const CATALOGO_VENDER_DEMO: readonly ItemParaVender[] = CATALOGO.flatMap(
  ([productId, code, ean, description, unit, price, onHand]) => [
    {
      productId,
      presentationId: `${productId}-base`,
      code,
      ean,
      description,
      unit,
      price,
      fractional: unit === 'KG',
      onHand,
    },
    ...EMBALAGENS.filter(([de]) => de === productId).map(([, presentationId, nome, unit, price, ean]) => ({
      productId,
      presentationId,
      code,
      ean,
      description: `${description} — ${nome}`,
      unit,
      price,
      fractional: false,
      onHand: null,
    })),
  ],
);
