/*
 * Runs the real queue of `abrirFila` over a phone and a store that live in memory, and checks in
 * which order sends go out, what survives a full or unreadable phone, and how long callers wait.
 * Each test opens its own queue with `abrir`, then changes `celular` or `loja` midway, which the
 * queue meets at its next call. What was posted is read from `foram`, and what was kept from
 * `disco` or the queue's own answers.
 */
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { FalhaDaLoja } from '../../porta/resultado';
import { armazemEmMemoria, type EnvioGuardado } from './armazem';
import { COMPROVANTE } from './comprovante-de-teste';
import type { Envio } from './contrato';
import { abrirFila } from './fila';

beforeAll(() => void vi.stubGlobal('navigator', {}));
afterAll(() => void vi.unstubAllGlobals());
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const posicao: Envio = { tipo: 'posicao', de: null, corpo: { routeId: 'r', points: [] } };
const chegada: Envio = { tipo: 'chegada', de: 'p', corpo: { geo: null, capturedAt: '' } };
const comprovante: Envio = { tipo: 'comprovante', de: 'p', corpo: COMPROVANTE };

/** A queue over a phone that holds `guardados`. `celular` and `loja` can be changed at any time. */
const abrir = async (...guardados: Envio[]) => {
  const disco = armazemEmMemoria();
  const celular = { cheio: false, fechado: false, quem: 'Caio' as string | null, leituras: 0 };
  const guardado = (envio: Envio, i: number): EnvioGuardado => {
    return { operationId: `${i}`, dono: 'Caio', envio, recusa: null, fotos: [] };
  };
  // Written straight to `disco` before the queue opens, so its first reading finds them like sends
  // left by an earlier visit.
  for (const [i, envio] of guardados.entries()) await disco.incluir(guardado(envio, i), new Map());
  const loja = { responde: async (_: string): Promise<unknown> => null };
  const foram: string[] = [];
  const fila = await abrirFila({
    aparelho: {
      ...disco,
      // Only listing, reading a picture and adding can fail here; `mudar` and `tirar` still reach
      // `disco` when the phone is full or closed.
      listar: async () => {
        celular.leituras++;
        if (celular.fechado) throw new Error('fechado');
        return disco.listar();
      },
      imagem: async id => {
        if (celular.fechado) throw new Error('fechado');
        return disco.imagem(id);
      },
      incluir: async (...novo) => {
        if (celular.cheio) throw new Error('cheio');
        return disco.incluir(...novo);
      },
    },
    dono: () => celular.quem,
    sozinho: fazer => fazer(),
    chamar: async caminho => {
      // The last part of the path is enough to tell the requests apart:
      // `/v1/delivery/me/stops/p/media` is noted as `media`. It is noted before the store answers,
      // so failed attempts count too.
      const qual = caminho.split('/').at(-1) ?? '';
      foram.push(qual);
      return loja.responde(qual);
    },
  });
  return { fila, disco, celular, loja, foram };
};

test('what the courier does goes before hundreds of positions, which the phone is not read again for', async () => {
  const { fila, celular, loja, foram } = await abrir(...Array<Envio>(300).fill(posicao), chegada, comprovante);
  loja.responde = async () => {
    // By now the courier has gone on: this too goes before the positions that still wait.
    if (foram.length === 5) void fila.enviar({ ...chegada, de: 'q' });
    return null;
  };
  await fila.sincronizar();
  expect(foram.slice(0, 7)).toEqual(['arrive', 'proof', 'positions', 'positions', 'positions', 'arrive', 'positions']);
  // 300 positions, the two stored sends and the one added on the way make 303.
  expect([foram.length, fila.esperam()]).toEqual([303, []]);
  // The phone is read at opening, before a send that is not a position, and when nothing seems
  // left, so the count does not grow with the 300 positions.
  expect(celular.leituras).toBeLessThan(10);
});

test('all that was done on this page goes out with its pictures, also once a full phone cannot be read any more', async () => {
  const { fila, celular, loja, foram } = await abrir();
  loja.responde = async () => {
    throw new FalhaDaLoja('', 0, 'STORE_OFFLINE');
  };
  await fila.enviar(comprovante, [{ kind: 'SIGNATURE', contentType: 'image/png', dataBase64: '', sha256: '' }]);
  await fila.sincronizar();
  // From here rereading fails and the queue goes on with the list it has. The picture comes from
  // the page's own copy, and the arrival is kept in memory.
  Object.assign(celular, { cheio: true, fechado: true });
  loja.responde = async () => ({ mediaId: 'm' });
  const { fim } = await fila.enviar(chegada);
  // The first `media` is the attempt that found the store offline.
  expect([(await fim).como, foram]).toEqual(['confirmado', ['media', 'media', 'proof', 'arrive']]);
});

test('a proof whose picture the phone cannot read does not hold up what comes after it', async () => {
  const { fila, disco, celular, loja, foram } = await abrir();
  const fotos = [{ operationId: 'assinatura', mediaId: null }];
  // Added behind the queue's back, so the page has no copy of its picture to fall back on once the
  // phone is closed.
  await disco.incluir({ operationId: 'de-ontem', dono: 'Caio', envio: comprovante, recusa: null, fotos }, new Map());
  loja.responde = async () => {
    throw new FalhaDaLoja('', 0, 'STORE_OFFLINE');
  };
  await fila.enviar(chegada);
  await fila.sincronizar();
  Object.assign(celular, { cheio: true, fechado: true });
  loja.responde = async () => null;
  // Forgets the offline attempts, so that only what goes out from the closed phone is compared.
  foram.length = 0;
  const { fim } = await fila.enviar({ ...chegada, de: 'q' });
  expect([(await fim).como, foram]).toEqual(['confirmado', ['arrive', 'arrive']]);
  expect(fila.esperam()).toMatchObject([{ operationId: 'de-ontem' }]);
});

test('whoever uses the phone next hears of what a colleague did there, not of mere positions', async () => {
  for (const [envio, nomes] of [
    [posicao, []],
    [chegada, ['Caio']],
  ] as const) {
    const { fila, celular } = await abrir(envio);
    celular.quem = 'Iracema';
    expect(fila.deOutros()).toEqual(nomes);
  }
});

test.each([
  ['for a position only so long', posicao, 1],
  ['for a proof until it is there', comprovante, 0],
])('on a slow line the caller waits %s', async (_, envio, vezes) => {
  const { fila, loja } = await abrir(envio);
  loja.responde = () => new Promise(() => {});
  const seguiu = vi.fn();
  void fila.sincronizar(30_000).then(seguiu);
  await vi.advanceTimersByTimeAsync(29_000);
  expect(seguiu).not.toHaveBeenCalled();
  // Now 90 seconds have passed. The wait is looked at every 30: with only a position left it ends
  // at the first look, with a proof it starts over.
  await vi.advanceTimersByTimeAsync(61_000);
  expect(seguiu).toHaveBeenCalledTimes(vezes);
});

test.each<[string, boolean, Envio, Envio[]]>([
  ['a proof', true, comprovante, []],
  ['a position', false, posicao, []],
  ['a proof whose stop got another one in a second window', false, comprovante, [comprovante]],
])('on a full phone, once the login is over, the page waits for %s: %s', async (_, perderia, envio, guardados) => {
  const { fila, disco, celular, loja } = await abrir();
  loja.responde = async () => {
    throw new FalhaDaLoja('', 0, 'STORE_OFFLINE');
  };
  celular.cheio = true;
  await fila.enviar(envio);
  expect(fila.soNaMemoria()).toBe(envio !== posicao);
  // Goes past `celular.cheio`, as only this page's way to the phone is full.
  for (const outro of guardados)
    await disco.incluir({ operationId: 'outra', dono: 'Caio', envio: outro, recusa: null, fotos: [] }, new Map());
  // With nobody logged in, `salvar` tries the phone again but sends nothing.
  celular.quem = null;
  await fila.salvar();
  expect(fila.perderiaComprovante()).toBe(perderia);
  celular.cheio = false;
  await fila.salvar();
  expect(fila.perderiaComprovante()).toBe(false);
  // In the third case the one proof on the phone is `outra`; the page's own stays in memory, as
  // its stop already has one there.
  expect((await disco.listar()).map(g => g.envio)).toEqual([envio]);
});
