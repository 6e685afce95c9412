/*
 * Checks that what one instance made by criarPedidos has stored can be read by a second one built
 * on the same context, with localStorage stubbed for the whole run.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import { contextoDeTeste } from '../../casca/contexto-de-teste';
import { armazemDeTeste } from '../../kit/armazem-de-teste';
import { criarPedidos } from './pedidos';

beforeAll(() => void vi.stubGlobal('localStorage', armazemDeTeste()));
afterAll(() => void vi.unstubAllGlobals());

test('once the phone has closed the app, the manager is asked nothing twice, and what he has approved still counts', () => {
  const ctx = contextoDeTeste();
  const daCarga = { requestId: 'q1', state: 'PENDING', approvalId: null };
  const doCanhoto = { requestId: 'q2', state: 'APPROVED', approvalId: 'a' };
  const antes = criarPedidos(ctx);
  antes.guardar('carga:r', daCarga);
  antes.guardar('canhoto:p', doCanhoto);
  // Stored and then dropped, so the second instance must answer null here: forgetting has to reach
  // the stored record, not only the map in memory.
  antes.guardar('codigo:c', daCarga);
  antes.esquecer('codigo:c');

  const { sobre } = criarPedidos(ctx);
  expect([sobre('carga:r'), sobre('canhoto:p'), sobre('codigo:c')]).toEqual([daCarga, doCanhoto, null]);
});
