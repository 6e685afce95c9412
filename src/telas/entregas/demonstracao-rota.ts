/*
 * Builds made-up delivery records for a demonstration, along with the answers to a claimed package
 * and to scanned labels. The stops are derived from one small table, and both answers start from a
 * newly built route and change only what the action would have changed. Nothing is remembered
 * between calls: the result depends on the arguments alone, so progress from an earlier answer is
 * not in the next one.
 */
import { DONA_DEMO } from '../../demonstracao/pessoas';
import { diaLocal } from '../../kit/dia';
import type { ParadaDoContrato, RespostaDaCarga, RespostaDoPegar, RotaDoContrato } from './contrato';
import { projetarRota, type RotaProjetada } from './modelo';

// The demo's day on the road. It has the form of a real store's records, so that the same code reads both.

const ENTREGADORA = { userId: 'demo-helena', displayName: DONA_DEMO };
const GERENTE = { userId: 'demo-sergio', displayName: 'Sérgio' };

/**
 * A quantity's position in PARADAS picks the product here. Only the third stop has four
 * quantities, so only it carries the last product.
 */
const PRODUTOS = ['Cerveja lata 350 ml', 'Refrigerante 2 L', 'Água 500 ml', 'Açúcar 5 kg'];

/** The stops of the demo's route: who gets how much of each product. */
const PARADAS = [
  { nome: 'Bar do Porto', cliente: 'demo-cliente-0', quantidades: [6, 5, 3] },
  { nome: 'Mercearia Boa Vizinhança', cliente: 'demo-crediario-2', quantidades: [10, 8, 4] },
  { nome: 'Lanchonete da Praça', cliente: 'demo-cliente-2', quantidades: [1, 1, 2, 2] },
  { nome: 'Quiosque Sol Nascente', cliente: 'demo-cliente-3', quantidades: [4, 3, 2] },
];
/** The stop in PARADAS whose customer buys on invoice and has overdue instalments. */
const FATURADA = 1;

/**
 * `n` is the zero-based index in PARADAS, while the stop and delivery numbers count from one:
 * index 0 gives stop 1, `demo-ent-1` and sale number 001.1283.
 */
const parada = (n: number, { nome, cliente, quantidades }: (typeof PARADAS)[number]): ParadaDoContrato => {
  // The sum serves as both units and volumes, one label for each unit: 6 + 5 + 3 makes 14 for the
  // first stop.
  const unidades = quantidades.reduce((soma, q) => soma + q, 0);
  return {
    deliveryId: `demo-ent-${n + 1}`,
    stop: n + 1,
    suggestedStop: n + 1,
    saleId: `demo-venda-${n}`,
    saleNumber: `001.${1283 + n}`,
    fiscalEstablishmentId: 'demo-cnpj',
    customer: { customerId: cliente, name: nome, phone: null },
    address: {
      street: `Rua das Palmeiras ${n + 1}`,
      number: String(40 + 12 * n),
      complement: null,
      district: n < 2 ? 'Centro' : 'Vila Nova',
      city: 'Manaus',
      state: 'AM',
      zipCode: null,
      reference: null,
      geo: { latitude: -3.051 + n / 1000, longitude: -60.014 - n / 1000, accuracyMeters: 10 },
    },
    window: 'MANHA',
    state: 'PRONTO',
    payment: { kind: n === FATURADA ? 'FATURADO' : 'PAGO' },
    needsStub: n === FATURADA,
    total: null,
    items: quantidades.map((quantidade, i) => ({
      saleItemId: `linha-${n}-${i}`,
      productId: `demo-p-${i}`,
      description: PRODUTOS[i] ?? '',
      presentation: i === 0 ? 'cx 12' : 'fd 6',
      codes: [`789000000000${i}`],
      quantity: String(quantidade),
      checkedQty: '0',
    })),
    units: String(unidades),
    checkBy: null,
    volumes: unidades,
    volumesChecked: 0,
    volumesMissing: [],
    loaded: false,
    arrivedAt: null,
    proof: null,
  };
};

/**
 * `totals` and `load` are written by hand, not summed from the stops: 14 + 22 + 6 + 9 units make
 * the 51. A change to PARADAS has to be carried over to them, and to the 52 in
 * `respostaPegarDemo`.
 */
export const rotaContratoEntregaDemo = (agora: Date): RotaDoContrato => {
  const stops = PARADAS.map((p, n) => parada(n, p));
  const at = agora.toISOString();
  return {
    routeId: 'rota-demo-07',
    number: '07',
    seq: 7,
    date: diaLocal(agora),
    window: 'MANHA',
    status: 'LIBERADA',
    courier: ENTREGADORA,
    vehicle: { vehicleId: 'demo-veiculo', plate: 'QZD-4B19', kind: 'CAMINHAO', nickname: null },
    note: null,
    stops,
    totals: { stops: 4, units: '51', stubs: 1, done: 0, pending: 4, establishments: ['demo-cnpj'] },
    load: { expectedUnits: '51', checkedUnits: '0', complete: false, diffs: [] },
    courierReordered: false,
    releasedAt: at,
    checkedAt: null,
    closedAt: null,
    settlement: null,
    version: 1,
    events: [{ at, by: GERENTE, from: 'MONTANDO', to: 'LIBERADA', note: null }],
  };
};

/**
 * The callback is true only for the customer of the stop at index FATURADA, found by customer id
 * and not by delivery.
 */
export const rotaEntregaDemo = (agora: Date): RotaProjetada =>
  projetarRota(rotaContratoEntregaDemo(agora), id => id === PARADAS[FATURADA]?.cliente);

// ---- what the store would answer ----

export const CODIGO_PEGAR_DEMO = 'AE1:7KQ2M9XB:ENTREGAMOS';
const DE_OUTRO_ENTREGADOR = 'AE1:7KQ2M9XB:OUTROENT1';
const DE_OUTRA_LOJA = 'AE1:7KQ2M9XB:OUTRALOJA';

/**
 * The code alone decides the outcome: one opens an approval request, one joins the route, and any
 * other is refused, with a reason of its own for another store's package.
 */
export const respostaPegarDemo = (code: string, agora: Date): RespostaDoPegar => {
  // Spread first in each answer, so that the fields named after it replace these nulls.
  const nada = { reason: null, route: null, stop: null, approvalRequestId: null, customerName: null };
  if (code === DE_OUTRO_ENTREGADOR)
    return {
      ...nada,
      result: 'PEDIU_APROVACAO',
      reason: 'DE_OUTRO_ENTREGADOR',
      approvalRequestId: 'demo-pedido-troca',
    };
  if (code !== CODIGO_PEGAR_DEMO)
    return { ...nada, result: 'RECUSADA', reason: code === DE_OUTRA_LOJA ? 'OUTRA_LOJA' : 'QR_INVALIDO' };

  const route = rotaContratoEntregaDemo(agora);
  const [primeira] = route.stops;
  const [item] = primeira?.items ?? [];
  if (!primeira || !item) throw new Error('a rota da demonstração está vazia');
  // The new stop borrows the first one's address and payment. Its single unit is already checked,
  // with 1 of 1 volumes, so it joins the route as loaded.
  const nova: ParadaDoContrato = {
    ...primeira,
    deliveryId: 'demo-ent-5',
    saleId: 'demo-venda-5',
    saleNumber: '001.1299',
    stop: 5,
    suggestedStop: 5,
    customer: { customerId: 'demo-cliente-novo', name: 'Empório da Ponte', phone: null },
    claimCode: code,
    claim: { at: agora.toISOString(), by: ENTREGADORA },
    items: [{ ...item, saleItemId: 'demo-linha-5', quantity: '1', checkedQty: '1' }],
    units: '1',
    volumes: 1,
    volumesChecked: 1,
    loaded: true,
  };
  // Version 2 makes this record newer than the released route's version 1. The totals grow by the
  // one added stop and its one unit: 4 to 5 and 51 to 52.
  return {
    ...nada,
    result: 'ENTROU',
    stop: 5,
    customerName: nova.customer.name,
    route: {
      ...route,
      version: 2,
      stops: [...route.stops, nova],
      totals: { stops: 5, units: '52', stubs: 1, done: 0, pending: 5, establishments: ['demo-cnpj'] },
      load: { expectedUnits: '52', checkedUnits: '1', complete: false, diffs: [] },
    },
  };
};

/** The store's answer after these labels of the first stop were read. */
export const respostaVolumeDemo = (agora: Date, conferidos: readonly number[]): RespostaDaCarga => {
  const route = rotaContratoEntregaDemo(agora);
  const [primeira, ...outras] = route.stops;
  if (!primeira) throw new Error('a rota da demonstração está vazia');
  // Labels are numbered from 1 up to the volume count. With 14 volumes and labels 1 and 2 read, 3
  // to 14 are missing. `conferidos` should hold distinct numbers in that range, since its length
  // is taken as the checked count.
  const missing = Array.from({ length: primeira.volumes }, (_, i) => i + 1).filter(n => !conferidos.includes(n));
  const lida = {
    ...primeira,
    checkBy: 'ETIQUETA' as const,
    volumesChecked: conferidos.length,
    volumesMissing: missing,
    loaded: missing.length === 0,
  };
  // The stop inside `route` and the entry in `volumes` tell the same progress, so both take their
  // figures from the same values.
  return {
    route: { ...route, stops: [lida, ...outras] },
    accepted: 1,
    unknown: [],
    rejected: [],
    volumes: [
      {
        deliveryId: primeira.deliveryId,
        checkBy: 'ETIQUETA',
        checked: conferidos.length,
        total: primeira.volumes,
        missing,
      },
    ],
  };
};
