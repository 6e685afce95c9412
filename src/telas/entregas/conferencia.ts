import type { RespostaDaCarga, RotaDoContrato } from './contrato';
import { ordemDoGerente, type RotaProjetada } from './modelo';

// What the store's answers tell a courier besides the route itself.

/** A scanned delivery that is in nobody's route, or in another's: the courier may take it over. */
export interface EntregaAPegar {
  code: string;
  cliente: string;
}

export const PELA_ETIQUETA = 'Esta entrega está sendo conferida pelas etiquetas de volume.';
export const PELO_PRODUTO = 'Esta entrega está sendo conferida pelo código do produto.';

/** Brings the volumes up to date, and answers what became of the codes that were not counted. */
export const aplicarConferenciaVolumes = (rota: RotaProjetada, resposta: RespostaDaCarga) => {
  if (resposta.route.routeId !== rota.id) throw new Error('A conferência recebida pertence a outra rota.');
  const parada = (id: string | null) => rota.paradas.find(p => p.id === id);

  for (const { deliveryId, checkBy, checked, total, missing } of resposta.volumes) {
    const dela = parada(deliveryId);
    if (dela) dela.volumes = { modo: checkBy, conferidos: checked, total, faltam: [...missing] };
  }

  const porQue = ({ reason, deliveryId }: RespostaDaCarga['rejected'][number]) => {
    switch (reason) {
      case 'REPETIDO':
        return 'Esse volume já foi bipado.';
      case 'NAO_E_SUA':
        return 'Esta entrega ainda não está na sua rota.';
      case 'OUTRO_CAMINHO':
        return parada(deliveryId)?.volumes.modo === 'ETIQUETA' ? PELA_ETIQUETA : PELO_PRODUTO;
      case 'VOLUME_FORA':
        return 'Este volume não pertence à entrega. Confira a etiqueta.';
      default:
        return [];
    }
  };
  const avisos = [
    ...resposta.rejected.flatMap(porQue),
    ...resposta.unknown.map(codigo => `Código não reconhecido: ${codigo}`),
  ];
  const dela = resposta.rejected.find(r => r.reason === 'NAO_E_SUA');
  const pegar: EntregaAPegar | null = dela ? { code: dela.code, cliente: dela.customerName ?? 'este cliente' } : null;
  return { avisos, pegar };
};

/** What somebody at the store has changed on the route. A new order that the courier has made does not count. */
export const diferencaDaRota = (atual: RotaDoContrato, nova: RotaDoContrato) => {
  if (atual.routeId !== nova.routeId || nova.version <= atual.version)
    return { novas: [], retiradas: [], ordemDoGerente: false };
  const ids = (r: RotaDoContrato) => r.stops.map(p => p.deliveryId);
  const [antes, agora] = [ids(atual), ids(nova)];
  return {
    novas: agora.filter(id => !antes.includes(id)),
    retiradas: antes.filter(id => !agora.includes(id)),
    ordemDoGerente: ordemDoGerente(atual).join() !== ordemDoGerente(nova).join(),
  };
};
