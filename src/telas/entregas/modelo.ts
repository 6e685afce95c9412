import type { Dia } from '../../kit/dia';
import { milesimos } from '../../kit/quantidade';
import type { ParadaDoContrato, RotaDoContrato } from './contrato';

// The store's route as the screens show it, and the rules that need nothing else.

/** ABERTA is the app's own: the courier has begun to load. The store never hears of it. */
export type EstadoDaRota = 'LIBERADA' | 'ABERTA' | 'CONFERIDA' | 'ENCERRADA';

export interface VolumesDaParada {
  /** How the load of this stop is counted; null until the first count. */
  modo: 'ETIQUETA' | 'PRODUTO' | null;
  conferidos: number;
  total: number;
  /** The numbers of the labels that are still missing. */
  faltam: number[];
}

export interface ItemDaParada {
  id: string;
  descricao: string;
  apresentacao: string;
  codigo: string;
  quantidade: number;
  conferido: number;
}

export interface ParadaProjetada {
  id: string;
  cliente: string;
  bairro: string;
  endereco: string;
  telefone: string | null;
  pedido: string;
  pagamento: string;
  /** The courier has to bring the signed stub of the invoice back. */
  canhoto: boolean;
  posicao: { latitude: number; longitude: number } | null;
  itens: ItemDaParada[];
  situacao: string;
  chegada: string | null;
  /** Whether the customer was told that the delivery is on its way (`aviso`), and that it has arrived. */
  aviso: boolean;
  avisoEntregue: boolean;
  /** The customer, if the courier also collects from them and something is overdue. */
  cobrancaId: string | null;
  volumes: VolumesDaParada;
  /** The proof of the stop while it is still on this phone: on its way, or refused by the store for this reason. */
  envioPendente: { operationId: string; recusa: string | null } | null;
}

export interface RotaProjetada {
  id: string;
  numero: string;
  data: Dia;
  janela: string;
  veiculo: string;
  gerente: string;
  estado: EstadoDaRota;
  ordemGerente: string[];
  paradas: ParadaProjetada[];
}

const ESTADOS: Readonly<Record<string, EstadoDaRota>> = {
  CONFERIDA: 'CONFERIDA',
  ENCERRADA: 'ENCERRADA',
  ACERTADA: 'ENCERRADA',
};

/** Whether a customer owes this courier something overdue. */
type Deve = (customerId: string) => boolean;

const projetarParada = (p: ParadaDoContrato, deve: Deve): ParadaProjetada => ({
  id: p.deliveryId,
  cliente: p.customer.name,
  bairro: p.address.district ?? '',
  endereco: [p.address.street, p.address.number, p.address.reference].filter(Boolean).join(' · '),
  telefone: p.customer.phone,
  pedido: p.saleNumber ?? '',
  pagamento: p.payment.kind,
  canhoto: p.needsStub,
  posicao: p.address.geo,
  itens: p.items.map(i => ({
    id: i.saleItemId,
    descricao: i.description,
    apresentacao: i.presentation ?? '',
    codigo: i.codes[0] ?? '',
    quantidade: Number(i.quantity),
    conferido: Number(i.checkedQty),
  })),
  situacao: p.proof?.outcome ?? 'PENDENTE',
  chegada: p.arrivedAt,
  aviso: false,
  avisoEntregue: false,
  cobrancaId: deve(p.customer.customerId) ? p.customer.customerId : null,
  volumes: { modo: p.checkBy, conferidos: p.volumesChecked, total: p.volumes, faltam: [...p.volumesMissing] },
  envioPendente: null,
});

export const ordemDoGerente = (r: RotaDoContrato): string[] =>
  [...r.stops].sort((a, b) => a.suggestedStop - b.suggestedStop).map(p => p.deliveryId);

/** Whether the load was checked and the courier has left the store. A closed route counts too. */
export const jaSaiu = ({ estado }: RotaProjetada): boolean => estado === 'CONFERIDA' || estado === 'ENCERRADA';

export const projetarRota = (r: RotaDoContrato, deve: Deve = () => false): RotaProjetada => ({
  id: r.routeId,
  numero: r.number,
  data: r.date,
  janela: r.window.toLowerCase(),
  veiculo: r.vehicle?.plate ?? 'Sem veículo',
  gerente: r.events[0]?.by.displayName ?? 'Loja',
  estado: ESTADOS[r.status] ?? 'LIBERADA',
  ordemGerente: ordemDoGerente(r),
  paradas: r.stops.map(p => projetarParada(p, deve)),
});

// ---- the load ----

const somar = (itens: readonly ItemDaParada[], qual: 'quantidade' | 'conferido') =>
  milesimos(itens.reduce((soma, i) => soma + i[qual], 0));

/** How many of a stop's volumes are in the vehicle, and of how many. */
export const cargaDaParada = ({ volumes, itens }: ParadaProjetada) =>
  volumes.modo === 'ETIQUETA'
    ? { conferido: volumes.conferidos, esperado: volumes.total }
    : { conferido: somar(itens, 'conferido'), esperado: somar(itens, 'quantidade') };

/** Whether everything that the stop gets is in the vehicle, and nothing more. */
export const paradaCompleta = ({ volumes, itens }: ParadaProjetada) =>
  volumes.modo === 'ETIQUETA'
    ? volumes.conferidos === volumes.total && volumes.faltam.length === 0
    : itens.every(i => i.conferido === i.quantidade);

export const conferirFaltantes = (r: RotaProjetada) => r.paradas.every(paradaCompleta);

/** The items of which a stop has too few or too many. None where labels are read: they count volumes, not products. */
export const divergenciasDa = ({ volumes, itens }: ParadaProjetada): ItemDaParada[] =>
  volumes.modo === 'ETIQUETA' ? [] : itens.filter(i => i.conferido !== i.quantidade);

export const totaisCarga = (r: RotaProjetada) => {
  const cargas = r.paradas.map(cargaDaParada);
  return {
    esperado: milesimos(cargas.reduce((soma, c) => soma + c.esperado, 0)),
    conferido: milesimos(cargas.reduce((soma, c) => soma + c.conferido, 0)),
    clientes: r.paradas.filter(paradaCompleta).length,
    divergencias: r.paradas.flatMap(divergenciasDa),
  };
};

/** The count after one tap. Where 1.5 kg were ordered, a tap on + leads from 1 to 1.5, and only the next one beyond. */
export const contarUm = ({ conferido, quantidade }: ItemDaParada, passo: 1 | -1): number => {
  const novo = Math.max(0, milesimos(conferido + passo));
  return conferido < quantidade && novo > quantidade ? quantidade : novo;
};

/** Counts one piece of a product for the first stop that still needs it; null when none does. */
export const registrarBipe = (r: RotaProjetada, codigo: string): string | null => {
  for (const parada of r.paradas) {
    const item =
      parada.volumes.modo !== 'ETIQUETA' && parada.itens.find(i => i.conferido < i.quantidade && i.codigo === codigo);
    if (!item) continue;
    item.conferido = contarUm(item, 1);
    parada.volumes.modo = 'PRODUTO';
    return `${item.descricao} · ${parada.cliente}`;
  }
  return null;
};

// ---- the order of the stops ----

/** False, and nothing changed, when `ids` are not just the stops of the route. */
export const ordenarParadas = (r: RotaProjetada, ids: readonly string[]): boolean => {
  const novas = ids.flatMap(id => r.paradas.find(p => p.id === id) ?? []);
  if (ids.length !== r.paradas.length || new Set(novas).size !== r.paradas.length) return false;
  r.paradas = novas;
  return true;
};

/** The order of the stops once `id` has taken the place of `alvo`, upwards or downwards. */
export const noLugarDe = (r: RotaProjetada, id: string, alvo: string): string[] => {
  const ids = r.paradas.map(p => p.id);
  const lugar = ids.indexOf(alvo);
  if (lugar < 0 || !ids.includes(id)) return ids;
  const outras = ids.filter(i => i !== id);
  return [...outras.slice(0, lugar), id, ...outras.slice(lugar)];
};

export const umaAcima = (r: RotaProjetada, id: string): string[] => {
  const acima = r.paradas[r.paradas.findIndex(p => p.id === id) - 1];
  return noLugarDe(r, id, acima?.id ?? id);
};

// ---- what can be done only at its time of the day ----

/** Why a tap comes too early, or too late. */
export const FORA_DE_HORA = {
  contar: 'A conferência só muda com o dia aberto, antes de sair.',
  chegar: 'Confira a carga antes de registrar a chegada.',
  comprovar: 'A parada precisa estar pendente em uma rota conferida.',
  encerrar: 'A rota ainda não saiu com a carga conferida.',
} as const;
