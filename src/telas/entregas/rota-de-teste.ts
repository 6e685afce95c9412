import * as v from 'valibot';
import { type RotaDoContrato, rotaDoContrato } from './contrato';

interface Parada {
  deliveryId: string;
  [campo: string]: unknown;
}

/** A route as a store may write it, with the least that it must hold. */
export const rotaDeTeste = (paradas: readonly Parada[], resto: object = {}): RotaDoContrato =>
  v.parse(rotaDoContrato, {
    routeId: 'r',
    status: 'LIBERADA',
    version: 1,
    date: '2026-03-07',
    ...resto,
    stops: paradas.map(p => ({ customer: { name: p.deliveryId }, address: {}, ...p })),
  });

export const item = (saleItemId: string, quantity: string, checkedQty = '0', codes: string[] = []) => {
  return { saleItemId, description: saleItemId, quantity, checkedQty, codes };
};
