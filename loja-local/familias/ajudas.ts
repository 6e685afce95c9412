/*
 * Serves the help calls that tills send and lets one approver take each. New calls are pushed onto
 * the store's shared ajudas array, and the routes read and change those same objects. Two calls
 * are opened on creation, and a listing may open another when the store has movimento on.
 */
import type { Loja } from '../loja.ts';
import { Recusa, type Rotas, soAprovadores } from '../rotas.ts';

const INTERVALO_MS = 5 * 60_000;

export interface Ajuda {
  requestId: string;
  state: 'OPEN' | 'ATTENDED';
  station: { displayName: string };
  requester: { displayName: string };
  reason: string;
  requestedAt: string;
  attended?: { by: { displayName: string } };
}

const CHAMADOS = [
  { station: { displayName: 'Caixa 004' }, requester: { displayName: 'Wesley Prado' }, reason: 'Sem troco' },
  {
    station: { displayName: 'Caixa 003' },
    requester: { displayName: 'Maria do Perpétuo Socorro Vasconcelos' },
    reason: 'Cliente quer falar com o gerente sobre a entrega',
  },
];

export const criarAjudas = ({ agora, movimento, ajudas }: Loja) => {
  const abrir = (dados: Partial<Ajuda> = {}): Ajuda => {
    const ajuda: Ajuda = {
      station: { displayName: 'Caixa 001' },
      requester: { displayName: 'Ana Beatriz Lima' },
      reason: 'SOS',
      requestId: crypto.randomUUID(),
      state: 'OPEN',
      requestedAt: agora().toISOString(),
      ...dados,
    };
    ajudas.push(ajuda);
    return ajuda;
  };

  let ultimaEm = agora().getTime();
  // Opens at most one call per listing, and only when none is open and five minutes have gone by
  // since the last one opened here. With two calls in the array, 2 % 2 picks the first sample
  // again.
  const emDia = () => {
    const ms = agora().getTime();
    if (movimento && ms >= ultimaEm + INTERVALO_MS && ajudas.every(a => a.state !== 'OPEN')) {
      ultimaEm = ms;
      abrir(CHAMADOS[ajudas.length % CHAMADOS.length]);
    }
    return ajudas;
  };

  const rotas: Rotas = {
    'GET /v1/pdv/help-requests': soAprovadores(() => ({ items: emDia() })),
    'POST /v1/pdv/help-requests/:id/attend': soAprovadores(({ pessoa }, id) => {
      const ajuda = ajudas.find(a => a.requestId === id);
      if (!ajuda) throw new Recusa(404, 'REQUEST_NOT_FOUND');
      // The first to attend keeps the call: the same person may repeat the request, anyone else
      // gets 409.
      const por = ajuda.attended?.by.displayName ?? pessoa.nome;
      if (por !== pessoa.nome) throw new Recusa(409, 'REQUEST_CLOSED');
      return Object.assign(ajuda, { state: 'ATTENDED', attended: { by: { displayName: por } } });
    }),
  };

  // The first sample is dated five minutes back, the second 5 - 3 = 2.
  CHAMADOS.forEach((chamado, i) => {
    abrir({ ...chamado, requestedAt: new Date(ultimaEm - (5 - 3 * i) * 60_000).toISOString() });
  });
  return { rotas, abrir };
};
