/*
 * Invents the deliveries of a store and writes a route out for the courier's app. A stop is a
 * mutable object: the factory hands out a fresh one with nothing checked, loading and delivery
 * then change it in place, and two helpers read from it what is still missing. Writing a route out
 * copies the stops, numbers them by their place in the list, replaces the set of scanned packages
 * with counts and shortens the proof.
 */
import type { Cliente } from '../dados/clientes.ts';
import { criarSorte } from '../dados/sorte.ts';
import type { Loja } from '../loja.ts';
import type { Pessoa } from '../pessoas.ts';

export interface Item {
  readonly saleItemId: string;
  readonly productId: string;
  readonly description: string;
  readonly presentation: string | null;
  readonly codes: readonly string[];
  readonly quantity: string;
  /**
   * A decimal kept as text and compared as text with `quantity`: '2' completes a line of '2', but
   * '2.0' would not.
   */
  checkedQty: string;
}

export interface Parada {
  readonly deliveryId: string;
  /** The code on the package's label that another courier scans to take the delivery over. */
  readonly claimCode: string;
  suggestedStop: number;
  readonly saleNumber: string;
  readonly customer: { customerId: string; name: string; phone: string | null };
  readonly address: Record<string, unknown>;
  readonly payment: { kind: 'PAGO' | 'FATURADO' };
  readonly needsStub: boolean;
  readonly items: readonly Item[];
  /**
   * Null until the first accepted scan or count, which settles whether this stop is checked by
   * package labels or by products. The two ways are not mixed on one stop.
   */
  checkBy: 'ETIQUETA' | 'PRODUTO' | null;
  readonly volumes: number;
  /** The numbers of the packages whose labels were scanned. */
  readonly bipados: Set<number>;
  arrivedAt: string | null;
  proof: { outcome: string; mediaIds: string[]; at: string; body: Record<string, unknown> } | null;
}

export type Estado = 'MONTANDO' | 'LIBERADA' | 'CONFERIDA' | 'ENCERRADA' | 'ACERTADA';

export interface Rota {
  readonly routeId: string;
  readonly number: string;
  readonly date: string;
  readonly de: Pessoa;
  status: Estado;
  version: number;
  stops: Parada[];
  readonly events: { at: string; by: { userId: string; displayName: string }; to: Estado }[];
}

/** The text of a package's label. The app sends it to the store as it was scanned. */
export const etiquetaDoVolume = (p: Parada, numero: number) => `VOL:${p.claimCode.slice(4)}:${numero}`;

/**
 * Leaves every fifth sale (n = 1, 6, 11) without coordinates, so that the app also meets addresses
 * it cannot place on a map. The others spread out with n: sale 2 lies near -3.048, -60.012.
 */
const enderecoDe = ({ endereco }: Cliente, n: number) => ({
  street: endereco?.street ?? null,
  number: endereco?.number ?? null,
  reference: endereco?.reference ?? null,
  district: endereco?.district ?? null,
  geo: n % 5 === 1 ? null : { latitude: -3.05 + n / 1000, longitude: -60.01 - n / 1000, accuracyMeters: 10 },
});

/** Each call answers the delivery of another invented sale. */
export const criarVendasAEntregar = ({ id: loja, semente, clientes, catalogo }: Loja) => {
  const { entre, digitos } = criarSorte(semente + 70);
  let vendas = 0;

  // Walks the catalogue in steps, so neighbouring sales get different products: with 50 products,
  // sale 3 takes 21, 24, 27. It answers null when the catalogue is empty, and the caller filters
  // that out.
  const item = (n: number, i: number): Item | null => {
    const produto = catalogo.produtos[(n * 7 + i * 3) % catalogo.produtos.length];
    if (!produto) return null;
    const quantidade = produto.fracionado ? `${entre(1, 40)}.5` : String(entre(1, 8));
    return {
      saleItemId: `${loja}-v${n}-${i}`,
      productId: produto.productId,
      description: produto.descricao,
      presentation: produto.unidade.toLowerCase(),
      codes: [produto.codigo, produto.sku],
      quantity: quantidade,
      checkedQty: '0',
    };
  };

  return (): Parada => {
    const n = vendas++;
    const cliente = clientes[n % clientes.length];
    if (!cliente) throw new Error('a loja não tem clientes');
    const items = Array.from({ length: 1 + (n % 4) }, (_, i) => item(n, i)).filter(i => i !== null);
    // A package holds at most one unit, and a fraction takes a package of its own: quantities
    // '12.5' and '3' make 13 + 3 = 16 volumes. Invoiced sales are the same ones that need a signed
    // stub.
    return {
      deliveryId: `${loja}-entrega-${n + 1}`,
      claimCode: `AE1:${digitos(8)}:E${n + 1}`,
      suggestedStop: 0,
      saleNumber: `001.${1283 + n}`,
      customer: { customerId: cliente.customerId, name: cliente.nome, phone: cliente.telefone },
      address: enderecoDe(cliente, n),
      payment: { kind: n % 3 === 1 ? 'FATURADO' : 'PAGO' },
      needsStub: n % 3 === 1,
      items,
      checkBy: null,
      volumes: items.reduce((soma, i) => soma + Math.ceil(Number(i.quantity)), 0),
      bipados: new Set(),
      arrivedAt: null,
      proof: null,
    };
  };
};

/**
 * Packages are numbered from 1: of 3 volumes with number 2 scanned, this answers [1, 3].
 */
export const faltam = (p: Parada) =>
  Array.from({ length: p.volumes }, (_, i) => i + 1).filter(numero => !p.bipados.has(numero));

export const completa = (p: Parada) =>
  p.checkBy === 'ETIQUETA' ? faltam(p).length === 0 : p.items.every(i => i.checkedQty === i.quantity);

/** A route as the app receives it. */
export const escreverRota = ({ de, stops, ...rota }: Rota) => ({
  ...rota,
  window: 'MANHA',
  courier: { userId: de.login, displayName: de.nome },
  vehicle: { vehicleId: 'v1', plate: 'QZA-3F27', kind: 'CAMINHAO', nickname: null },
  stops: stops.map(({ bipados, proof, ...p }, i) => ({
    ...p,
    stop: i + 1,
    volumesChecked: bipados.size,
    volumesMissing: p.checkBy === 'ETIQUETA' ? faltam({ ...p, bipados, proof }) : [],
    proof: proof && { outcome: proof.outcome, at: proof.at },
  })),
});
