/*
 * Serves a store's calls for help: one route lists them, the other marks one as attended. Both
 * share one array, made when the family is set up for a store and changed in place, so a later
 * list still holds an attended call, now with its helper's name.
 */
import type { Familia } from './loja.ts';
import { comFuncao, comModulo, Recusa } from './rotas.ts';

interface Ajuda {
  requestId: string;
  state: 'OPEN' | 'ATTENDED';
  station: { displayName: string };
  requester: { displayName: string };
  reason: string;
  requestedAt: string;
  attended?: { by: { displayName: string } };
}

export const rotasDasAjudas: Familia = loja => {
  const abertaHa = (minutos: number, caixa: string, operador: string, reason: string): Ajuda => ({
    requestId: crypto.randomUUID(),
    state: 'OPEN',
    station: { displayName: caixa },
    requester: { displayName: operador },
    reason,
    requestedAt: new Date(loja.agora().getTime() - minutos * 60_000).toISOString(),
  });
  const ajudas = [
    abertaHa(4, 'Caixa 004', 'Wesley Prado', 'Sem troco'),
    abertaHa(
      1,
      'Caixa 003',
      'Maria do Perpétuo Socorro Vasconcelos',
      'Cliente quer falar com o gerente sobre a entrega',
    ),
  ];

  return {
    'GET /v1/pdv/help-requests': comModulo(
      'APROVAR',
      comFuncao('aprovar', () => ({ items: ajudas })),
    ),
    'POST /v1/pdv/help-requests/:id/attend': comModulo(
      'APROVAR',
      comFuncao('aprovar', ({ pessoa }, id) => {
        const ajuda = ajudas.find(a => a.requestId === id);
        if (!ajuda) throw new Recusa(404, 'REQUEST_NOT_FOUND');
        // Whoever attends first keeps the request: repeating the call gives that person the same
        // answer again, while somebody of another name gets 409.
        const por = ajuda.attended?.by.displayName ?? pessoa.nome;
        if (por !== pessoa.nome) throw new Recusa(409, 'REQUEST_CLOSED');
        return Object.assign(ajuda, { state: 'ATTENDED', attended: { by: { displayName: por } } });
      }),
    ),
  };
};
