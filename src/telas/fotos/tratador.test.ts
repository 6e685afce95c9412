import { expect, test, vi } from 'vitest';
import type { FotoTratada, PedidoDeFoto, RespostaDoFundo } from './fundo.worker';
import { criarTratadorDeFoto } from './tratador';

class Trabalhador extends EventTarget {
  /**
   * Shared by all instances, so its length tells how many workers were started.
   */
  static readonly todos: Trabalhador[] = [];
  readonly pedidos: PedidoDeFoto[] = [];
  encerrado = false;
  constructor() {
    super();
    Trabalhador.todos.push(this);
  }
  postMessage(pedido: PedidoDeFoto) {
    this.pedidos.push(pedido);
  }
  terminate() {
    this.encerrado = true;
  }
  responder(data: RespostaDoFundo) {
    this.dispatchEvent(new MessageEvent('message', { data }));
  }
}

test('a worker whose runtime did not load is ended, and the next photo starts a new one', async () => {
  vi.stubGlobal('Worker', Trabalhador);
  // Without `VideoFrame` in `window` the picture is taken by `createImageBitmap`, which is
  // replaced below.
  vi.stubGlobal('window', {});
  vi.stubGlobal('createImageBitmap', async () => ({}));
  const video = {} as HTMLVideoElement;
  const tratador = criarTratadorDeFoto(() => {});
  tratador.preparar();
  const primeira = tratador.fotografar(video);
  // The request is posted only after the picture has been awaited, so it is not there yet when
  // `fotografar` returns.
  await vi.waitUntil(() => Trabalhador.todos[0]?.pedidos.length);
  const [caiu] = Trabalhador.todos;
  caiu?.responder({ tem: 10, total: 58 });
  expect(tratador.andamento()).toEqual({ tem: 10, total: 58 });
  caiu?.responder({ falhou: 'offline' });
  await expect(primeira).rejects.toThrow();
  expect([caiu?.encerrado, tratador.andamento()]).toEqual([true, null]);

  // Two photos are on their way, as when the person gives one up and takes another: each gets its own answer.
  const fotos = [tratador.fotografar(video), tratador.fotografar(video)];
  await vi.waitUntil(() => Trabalhador.todos[1]?.pedidos.length === 2);
  const [, novo] = Trabalhador.todos;
  for (const { n } of novo?.pedidos ?? []) novo?.responder({ n, foto: { antes: `foto ${n}` } as FotoTratada });
  // The count goes on across workers: the failed photo was number 1, so these are 2 and 3.
  expect((await Promise.all(fotos)).map(f => f.antes)).toEqual(['foto 2', 'foto 3']);
  expect(Trabalhador.todos).toHaveLength(2);
});
