/*
 * Runs the real controller against the demo store and checks the state, the notices and the markup
 * that result. `abrir` builds a new shell, clock and store for each test, and lets the test
 * replace single port calls to delay an answer, lose it or fail. Most cases turn on timing: the
 * answer comes when another group is open, the group was closed by somebody else, or the screen
 * has been left.
 */
import { expect, test, vi } from 'vitest';
import { assentar, contextoDeTeste, tocarEm } from '../../../casca/contexto-de-teste';
import { deuCerto, recado } from '../../../kit/aviso';
import type { Recusa } from '../../../porta/resultado';
import { JA_FECHADO, type PortaDosPedidos } from './contrato';
import { criarPedidosComprasDemo } from './demonstracao';
import { criarControlePedidos } from './pedidos';

// Pauses made through this helper end at once, so no test waits in real time.
vi.mock('../../../kit/espera', () => ({ espera: async () => {} }));

const CARVAO = 'p:demo-p-carvao';
const LEITE = 'n:LEITE_EM_PO_380_G';
/**
 * A lost answer: the write may have been done although the call reports a refusal.
 */
const SEM_RESPOSTA: Recusa = { ok: false, motivo: 'A loja não respondeu.', talvezFeita: true };

/** Opens the demo's list. `mudanca` replaces calls of the demo's port. */
const abrir = async (mudanca: (loja: PortaDosPedidos) => Partial<PortaDosPedidos> = () => ({})) => {
  // The clock is an object so that a test can move it later; the demo store and the controller
  // both read it.
  const relogio = { agora: new Date('2026-10-19T15:00') };
  const loja = criarPedidosComprasDemo(() => relogio.agora);
  const ctx = { ...contextoDeTeste(), agora: () => relogio.agora };
  const { casca } = ctx;
  const controle = criarControlePedidos({ ...ctx, porta: { ...loja, ...mudanca(loja) } });
  // Each redraw runs `montar`, which lets the controller read stale data again. Without it, a
  // group found closed would keep its old content on the screen.
  vi.mocked(ctx.desenhar).mockImplementation(() => controle.montar());
  const tela = () => (casca.sub?.t === 'pedidos' ? controle.tela(casca.sub) : null);
  const folha = () => (casca.folha?.t === 'pc-descartar' ? controle.folha(casca.folha) : null);
  const tocar = tocarEm(controle);
  const descartar = async (outro = '') => {
    controle.enviar('pc-descartar', () => outro);
    await assentar();
  };
  controle.abrir();
  await assentar();
  return { controle, casca, relogio, loja, tela, folha, tocar, descartar };
};

test('an answer for one group never closes another that is open by then', async () => {
  let responder = () => {};
  const { controle, casca, tela, tocar } = await abrir(loja => ({
    atender: async id => {
      // The store closes the group first and only the answer is held back, so the person can move
      // on in between.
      const r = await loja.atender(id);
      await new Promise<void>(pronto => {
        responder = pronto;
      });
      return r;
    },
  }));
  // Not awaited, so the next line sees the title bar before the group has arrived.
  controle.clique('pc-abrir', CARVAO);
  expect(tela()?.subtitulo).toBe('… pedidos em aberto');
  await assentar();
  await tocar('pc-atender');
  await tocar('pc-voltar');
  await tocar('pc-abrir', LEITE);
  expect(tela()?.corpo).not.toContain('disabled');
  responder();
  await assentar();
  expect(casca.aviso).toEqual(
    deuCerto('CARVÃO VEGETAL 3KG: 9 pedidos marcados como comprado/atendido. Pedido novo volta à lista.'),
  );
  // Had the late answer sent the screen back to the list, the title would be the general one.
  expect(tela()).toMatchObject({ titulo: 'LEITE EM PÓ 380 G', subtitulo: '7 pedidos em aberto' });
});

test('a group that somebody else has closed says so itself, and a lost answer does not close it twice', async () => {
  const enviados: string[] = [];
  const { casca, loja, tela, folha, tocar, descartar } = await abrir(loja => ({
    descartar: async (id, motivo) => {
      enviados.push(id);
      const r = await loja.descartar(id, motivo);
      return id === LEITE ? SEM_RESPOSTA : r;
    },
  }));
  // Two ways to find a group closed: the first is fulfilled behind the screen's back, so the
  // discard is refused; the second is discarded but its answer is lost, so reading the group must
  // settle it.
  for (const groupId of [CARVAO, LEITE]) {
    await tocar('pc-abrir', groupId);
    await tocar('pc-descartar');
    if (groupId === CARVAO) await loja.atender(CARVAO);
    await descartar();
    expect(folha()).toBeNull();
    expect(tela()?.corpo).toContain(JA_FECHADO);
    expect(tela()?.corpo).not.toContain('pc-atender');
  }
  // One sending for each group, and no notice, since the open group itself shows the message.
  expect([enviados, casca.aviso]).toEqual([[CARVAO, LEITE], null]);
});

test('the sheet stays open until the store has answered; a typed reason counts instead of the marked one', async () => {
  const motivos: string[] = [];
  const { controle, casca, tela, tocar, descartar } = await abrir(loja => ({
    descartar: (id, motivo) => {
      motivos.push(motivo);
      return loja.descartar(id, motivo);
    },
  }));
  await tocar('pc-abrir', CARVAO);
  await tocar('pc-descartar');
  await tocar('pc-motivo', 'Já temos similar');
  // The spaces are trimmed before the cut, so 200 letters remain and not 198.
  controle.enviar('pc-descartar', () => `  ${'x'.repeat(210)}`);
  // Checked before anything is awaited: the sheet must be locked from the moment of sending.
  expect(controle.podeFecharFolha()).toBe(false);
  await assentar();
  expect(casca.aviso?.texto).toMatch(/^CARVÃO VEGETAL 3KG: 9 pedidos descartados \(x{200}\)\.$/);
  expect(tela()).toMatchObject({ titulo: 'Pedido de compras', voltar: 'fechar-sub' });
  await tocar('pc-abrir', LEITE);
  await tocar('pc-descartar');
  await tocar('pc-motivo', 'Já temos similar');
  await descartar('   ');
  expect(motivos[1]).toBe('Já temos similar');
});

test('a list that stays after a failure says when it was read, and for which period', async () => {
  let semRede = false;
  const { relogio, tela, tocar } = await abrir(loja => ({
    lista: async q => {
      if (semRede) throw new Error('Sem rede.');
      return loja.lista(q);
    },
  }));
  // Only now does the network fail, so the list read at 15:00 for 7 days is there to stay.
  semRede = true;
  relogio.agora = new Date('2026-10-19T16:30');
  await tocar('pc-periodo', '30');
  expect(tela()?.corpo).toContain('Sem rede.');
  expect(tela()?.corpo).toContain('Atualizado às 15:00 · 7 dias');
});

test('a person who has left the screen is still told that the group was closed already', async () => {
  let responder = () => {};
  const { casca, loja, tocar } = await abrir(loja => ({
    // Here the call waits before it reaches the store, so the discard made below comes first and
    // this one finds nothing open.
    atender: async id => {
      await new Promise<void>(pronto => {
        responder = pronto;
      });
      return loja.atender(id);
    },
  }));
  await tocar('pc-abrir', CARVAO);
  await tocar('pc-atender');
  await loja.descartar(CARVAO, 'x');
  casca.sub = null;
  responder();
  await assentar();
  expect(casca.aviso).toEqual(recado(`CARVÃO VEGETAL 3KG: ${JA_FECHADO}`));
});
