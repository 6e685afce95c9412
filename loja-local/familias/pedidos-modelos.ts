/*
 * Holds sample approval requests and fits a sample to the present state of the registers. A sample
 * is matched to a shift by the register's displayed name, and its action decides whether the
 * drawer matters. The result is the sample itself, a copy with drawer amounts, or null when the
 * drawer gives no cause for the request.
 */
import { centavos, decimal } from '../dinheiro.ts';
import { nomeDoCaixa, type Situacao } from './dia.ts';
import type { Pedido } from './pedidos.ts';
import { diferencaDe } from './relatorios/caixas.ts';

/**
 * Only `action` is required, because the choice in `comGaveta` depends on it; the other fields,
 * `station` among them, may be missing.
 */
export type Modelo = Partial<Pedido> & Pick<Pedido, 'action'>;

/** The approvals that the registers ask for, one after the other. */
export const MODELOS: readonly Modelo[] = [
  {
    action: 'DISCOUNT',
    station: { displayName: 'Caixa 003' },
    requester: { displayName: 'Maria do Perpétuo Socorro Vasconcelos' },
    amount: '12.5',
    reason: 'Cliente de obra, leva o lote todo se fechar hoje',
    subject: {
      description: 'Desconto de 12,5% numa venda de R$ 4.318,70',
      itemsCount: 23,
      moreLines: 20,
      lines: [
        { description: 'Tinta acrílica premium fosca branco neve 18 L', quantity: '6 un', total: '2339.40' },
        { description: 'Massa corrida 25 kg', quantity: '12 un', total: '718.80' },
        { description: 'Cabo flexível 2,5 mm azul', quantity: '87.5 m', total: '253.75' },
      ],
    },
  },
  {
    action: 'ITEM_REMOVE',
    station: { displayName: 'Caixa 001' },
    requester: { displayName: 'Ana Beatriz Lima' },
    amount: '89.90',
    reason: 'Cliente desistiu do item',
    subject: {
      description: 'Furadeira de impacto 650 W',
      itemsCount: 5,
      moreLines: 0,
      lines: [{ description: 'Furadeira de impacto 650 W', quantity: '1 un', total: '89.90' }],
    },
  },
  {
    action: 'WITHDRAWAL',
    station: { displayName: 'Caixa 002' },
    requester: { displayName: 'Cleiton Farias' },
    amount: '1850.00',
    reason: 'Gaveta no limite',
    subject: { description: 'Sangria para o cofre', itemsCount: 0, moreLines: 0, lines: [] },
    cashOperation: { kind: 'WITHDRAWAL', stationName: 'Caixa 002', amount: '1850.00', reason: 'Gaveta no limite' },
    requesterRequestsToday: 4,
  },
  {
    action: 'STORE_CREDIT_OVER_LIMIT',
    station: { displayName: 'Caixa 010' },
    requester: { displayName: 'Raimundo Castelo' },
    amount: '18742.35',
    reason: 'Cliente antigo, paga sempre em dia',
    subject: {
      description: 'Construtora Irmãos Montenegro & Filhos Ltda. passa R$ 3.742,35 do limite',
      itemsCount: 41,
      moreLines: 0,
      lines: [],
    },
  },
  {
    action: 'CLOSING',
    station: { displayName: 'Caixa 006' },
    requester: { displayName: 'Edson Teixeira' },
    amount: null,
    reason: 'Fim do turno',
    subject: { description: 'Fechamento com diferença', itemsCount: 0, moreLines: 0, lines: [] },
    cashOperation: {
      kind: 'CLOSING',
      stationName: 'Caixa 006',
      amount: null,
      reason: 'Fim do turno',
      justification: 'Troco dado a mais numa venda da manhã',
    },
  },
  {
    action: 'SALE_RETURN',
    station: { displayName: 'Caixa 005' },
    requester: { displayName: 'Luana Siqueira' },
    amount: '312.00',
    reason: 'Produto com defeito, dentro do prazo',
    subject: {
      description: 'Devolução da venda 0050012',
      itemsCount: 1,
      moreLines: 0,
      lines: [{ description: 'Ventilador de parede 60 cm bivolt', quantity: '1 un', total: '312.00' }],
    },
  },
];

/**
 * The request with the amounts of the drawer that it is about. Null while the drawer gives no reason for it: it holds
 * less than what shall be taken out, or its closing is not pending.
 */
export const comGaveta = (modelo: Modelo, turnos: readonly Situacao[]): Modelo | null => {
  const caixa = turnos.find(t => nomeDoCaixa(t) === modelo.station?.displayName);
  // With no shift of that name there is no drawer to compare, so even a withdrawal or closing
  // passes unchanged.
  if (!caixa) return modelo;
  const { gaveta, estado, dia } = caixa;
  // The amounts are compared in cents: for '1850.00' a drawer of 185000 is enough, while 184999
  // gives null. A missing amount counts as 0.
  if (modelo.action === 'WITHDRAWAL') return gaveta >= (centavos(modelo.amount) ?? 0) ? modelo : null;
  if (modelo.action !== 'CLOSING') return modelo;
  // Tested against null below, so a difference of 0 would still go through.
  const diferenca = estado === 'PENDENCIA' ? diferencaDe(caixa, dia) : null;
  if (diferenca === null) return null;
  // The drawer holds the expected sum, and the difference is added to get the counted one: 50000
  // and -350 give 49650 cents, so a negative difference means that money is short.
  const contado = { expectedCash: decimal(gaveta), countedCash: decimal(gaveta + diferenca) };
  // The new amounts come after the sample's own fields and replace them, while its kind, reason
  // and justification stay. Both levels are copied, so the shared `MODELOS` entry keeps its values
  // for the next use.
  return { ...modelo, cashOperation: { ...modelo.cashOperation, ...contado, difference: decimal(diferenca) } };
};
