import type { AvisoDoCliente, Esperando, ParadaDoContrato, RotaDoContrato } from './contrato';

// The store's records as they will be once it has what waits on this phone.

/** The courier has done this, and the store does not have it yet. Positions don't count: the phone sends them itself. */
export const aindaVai = ({ recusa, tipo }: Esperando) => recusa === null && tipo !== 'posicao';

const aCaminho = (esperam: readonly Esperando[]) => esperam.filter(e => e.recusa === null);

const naOrdem = (paradas: ParadaDoContrato[], ids: readonly string[]) => {
  const ordenadas = ids.flatMap(id => paradas.find(p => p.deliveryId === id) ?? []);
  // If the stops are no longer the same, the manager has changed the route, and the store will refuse this order.
  return ordenadas.length === paradas.length && new Set(ids).size === ids.length ? ordenadas : paradas;
};

const daParada = (deliveryId: string, saleItemId: string) => `${deliveryId}/${saleItemId}`;

/** Waiting scans and proofs change nothing: only the store can read a label, and a proof counts once it is there. */
export const rotaComOQueEspera = (rota: RotaDoContrato, esperam: readonly Esperando[]): RotaDoContrato => {
  const contados = new Map<string, string>();
  const chegadas = new Map<string, string>();
  let { stops } = rota;
  for (const e of aCaminho(esperam)) {
    if (e.tipo === 'contagem')
      for (const l of e.corpo.lines) contados.set(daParada(l.deliveryId, l.saleItemId), l.checkedQty);
    if (e.tipo === 'chegada' && !chegadas.has(e.de)) chegadas.set(e.de, e.corpo.capturedAt);
    if (e.tipo === 'ordem' && e.de === rota.routeId) stops = naOrdem(stops, e.corpo.deliveryIds);
  }
  return {
    ...rota,
    stops: stops.map(p => ({
      ...p,
      arrivedAt: p.arrivedAt ?? chegadas.get(p.deliveryId) ?? null,
      items: p.items.map(i => ({
        ...i,
        checkedQty: contados.get(daParada(p.deliveryId, i.saleItemId)) ?? i.checkedQty,
      })),
    })),
  };
};

export const avisosComOQueEspera = (
  avisos: readonly AvisoDoCliente[],
  esperam: readonly Esperando[],
): AvisoDoCliente[] =>
  avisos.map(aviso => {
    const ultimo = aCaminho(esperam).findLast(e => e.tipo.startsWith('aviso-') && e.de === aviso.noticeId);
    return ultimo ? { ...aviso, status: ultimo.tipo === 'aviso-enviado' ? 'ENVIADO' : 'A_ENVIAR' } : aviso;
  });

/** The proof of a stop that the store does not have yet. With `recusa` it was refused, and waits for the courier. */
export const comprovanteQueEspera = (esperam: readonly Esperando[], deliveryId: string) =>
  esperam.findLast(e => e.tipo === 'comprovante' && e.de === deliveryId);
