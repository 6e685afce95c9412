import { CHAVE_DEMO } from '../../demonstracao/camera';
import { NOTA_DAS_SACOLAS, produtoDaNota } from '../../demonstracao/notas';
import { type Dia, diaLocal, somarDias } from '../../kit/dia';
import { espera } from '../../kit/espera';
import { soDigitos } from '../../kit/so-digitos';
import type { ItemDaNota, NotaParaPrecificar, PortaDoPrecificar } from '../precificar/contrato';
import type { ConsultaDeCompras, ListaDeCompras, NotaDeCompra, PortaDasCompras } from './contrato';

const fornecedor = (name: string, cnpj: string) => ({ name, cnpj });
const CARNES = fornecedor('Frigorífico Fictício Campo Verde S.A.', '11223344000155');
const BEBIDAS = fornecedor('Bebidas Fictícias Encontro das Águas Ltda.', '22334455000166');
const ATACADO = fornecedor('Atacado Fictício Serra Azul', '33445566000177');
const SACOLAS = fornecedor(NOTA_DAS_SACOLAS.fornecedor, '44556677000188');
const DISTRIBUIDORA = fornecedor('Distribuidora Fictícia Igarapé Ltda.', CHAVE_DEMO.slice(6, 20));
const HORTA = fornecedor('Hortifruti Fictício Cinturão Verde', '55667788000199');
const LATICINIOS = fornecedor('Laticínios Fictícios Boa Manhã Ltda.', '66778899000100');
const LIMPEZA = fornecedor('Química Fictícia Brilho do Norte', '77889900000111');

/** The invoice that the pricing demo opens by its key. Its date is fixed, while those of the others follow today. */
const DA_CAMERA = '45812';
const DIA_DA_CAMERA: Dia = '2026-10-22';

type Linha = readonly [dias: number, de: typeof CARNES, number: string, series: string, total: string, nova?: true];
/** `dias`: how many days ago it was issued. `nova`: it still has to be priced and received. */
const NOTAS: readonly Linha[] = [
  [1, CARNES, '7781', '1', '6840.00', true],
  [2, BEBIDAS, '120455', '2', '3912.60'],
  [3, ATACADO, '88213', '1', '12480.15', true],
  [5, SACOLAS, NOTA_DAS_SACOLAS.numero, '1', NOTA_DAS_SACOLAS.total],
  [0, DISTRIBUIDORA, DA_CAMERA, '1', '2318.40', true],
  [11, HORTA, '3302', '1', '1150.75'],
  [14, ATACADO, '87990', '1', '10306.90'],
  [17, LATICINIOS, '55120', '3', '2204.00'],
  [18, BEBIDAS, '119870', '2', '4410.30'],
  [22, LIMPEZA, '9014', '1', '2985.40'],
  [24, DISTRIBUIDORA, '45311', '1', '5120.80'],
  [29, CARNES, '7702', '1', '5230.00'],
  [31, ATACADO, '87512', '1', '11840.35'],
];

const idDe = (numero: string) => `demo-nf-${numero}`;

/** A made-up access key, so that a search finds the invoice. Its last digit is no real check digit. */
const chaveDe = (dia: Dia, cnpj: string, series: string, numero: string) =>
  `1326${dia.slice(2, 4)}${dia.slice(5, 7)}${cnpj}55${series.padStart(3, '0')}${numero.padStart(9, '0')}1${numero.padStart(8, '0')}0`.slice(
    0,
    44,
  );

/** The demo's suppliers' invoices. `revisada` tells what has been priced since the demo began. */
export const comprasDemo = (
  agora: Date,
  { from, to, q }: ConsultaDeCompras,
  revisada: (documentId: string) => boolean,
): ListaDeCompras => {
  const termo = q.trim().toLowerCase();
  const digitos = soDigitos(termo);
  const items = NOTAS.map(([dias, supplier, number, series, total, nova]) => {
    const issueDate = number === DA_CAMERA ? DIA_DA_CAMERA : somarDias(diaLocal(agora), -dias);
    const nota: NotaDeCompra = {
      documentId: idDe(number),
      issueDate,
      number,
      series,
      supplier,
      total,
      cancelled: false,
      priceReview: !nova || revisada(idDe(number)) ? {} : null,
      receivingStatus: nova ? 'READY_TO_RECEIVE' : 'RECEIVED',
    };
    const chave = number === DA_CAMERA ? CHAVE_DEMO : chaveDe(issueDate, supplier.cnpj, series, number);
    const achada =
      !termo ||
      supplier.name.toLowerCase().includes(termo) ||
      (digitos !== '' && (number === digitos.replace(/^0+/, '') || chave === digitos));
    return { nota, issueDate, achada };
  })
    .filter(({ issueDate, achada }) => achada && issueDate >= from && issueDate <= to)
    .sort((a, b) => (a.issueDate < b.issueDate ? 1 : a.issueDate > b.issueDate ? -1 : 0));
  return { items: items.map(i => i.nota), truncated: false };
};

// ---- the items of these invoices: all but the one with the fixed date have the same six ----

const FATOR: Readonly<Record<string, number>> = { FD: 6, CX: 12 };

type Item = readonly [nome: string, unit: string, quantity: string, total: string, sku?: string];
const ITENS: readonly Item[] = [
  ['CONTRAFILE BOVINO FICTICIO KG', 'KG', '40', '1386.00', '000506'],
  ['FRANGO CONGELADO FICTICIO KG', 'KG', '120', '1368.00', '000507'],
  ['LINGUICA SUINA FICTICIA KG', 'KG', '30', '585.00'],
  ['REFRIG COLA FICTICIO 2L', 'FD', '20', '1080.00', '000610'],
  ['AGUA MINERAL FICTICIA 1,5L', 'FD', '30', '243.00', '000340'],
  ['SUCO UVA FICTICIO 1L', 'CX', '10', '828.00', '000611'],
];

const item = ([description, unit, quantity, custoTotal, sku]: Item, i: number): ItemDaNota => {
  const fator = FATOR[unit] ?? 1;
  return {
    itemNumber: i + 1,
    description,
    supplierItemCode: `F-${i + 1}`,
    gtin: null,
    quantity,
    unit,
    factor: String(fator),
    unitCost: (Number(custoTotal) / Number(quantity) / fator).toFixed(4),
    acquisitionCost: { nulo: false, custoTotal },
    product: sku === undefined ? null : produtoDaNota(`demo-t-${sku}`),
    review: null,
  };
};

export const notaDeCompraDemo = (documentId: string): NotaParaPrecificar | null => {
  const linha = NOTAS.find(([, , numero]) => idDe(numero) === documentId && numero !== DA_CAMERA);
  if (!linha) return null;
  const [, supplier, number, series] = linha;
  return {
    documentId,
    documentKey: CHAVE_DEMO.slice(0, 25) + number.padStart(9, '0') + CHAVE_DEMO.slice(34),
    number,
    series,
    issueDate: DIA_DA_CAMERA,
    supplier,
    totalNet: null,
    source: 'LOJA',
    priceReview: null,
    receivingStatus: 'READY_TO_RECEIVE',
    minimumMarginPercent: '15',
    items: ITENS.map(item),
  };
};

export const criarComprasDemo = (agora: () => Date, { nota }: Pick<PortaDoPrecificar, 'nota'>): PortaDasCompras => ({
  lista: async consulta => {
    await espera(150);
    const notas = await Promise.all(NOTAS.map(([, , numero]) => nota(idDe(numero))));
    const revisadas = new Set(notas.filter(n => n.priceReview).map(n => n.documentId));
    return comprasDemo(agora(), consulta, id => revisadas.has(id));
  },
  nota,
});
