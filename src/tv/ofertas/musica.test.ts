/*
 * Runs the music player against a fake browser and a fake cloud, on a fake clock. `ligar` builds a
 * player whose `fetch` serves the songs in parts, and `passar` calls it once a second as the TV
 * would. The fake audio classes write what they are told into `tocadas` and `ganho`, which the
 * tests compare with the expected times and volumes. These variables are shared by the whole
 * module, so they are set anew before each test.
 */
import { createHash } from 'node:crypto';
import { beforeEach, expect, test, vi } from 'vitest';
import { ganhosDaMusica } from './faixas';
import { criarMusicaDaTv } from './musica';

const resumir = (bytes: string | Uint8Array) => createHash('sha256').update(bytes).digest('hex');
// The real `sha256Hex` takes time that the fake clock does not know of.
vi.mock('../../kit/resumo', () => ({ sha256Hex: async (bytes: Uint8Array) => resumir(bytes) }));

/** A song of so many seconds: its bytes say how many. */
const cancao = (segundos: number, parts = 1) => {
  // The bytes are the digits of the length, so 30 gives two bytes; `decodeAudioData` reads the
  // number back from them.
  const bytes = Buffer.from(String(segundos));
  return { segundos, bytes, faixa: { kind: 'LOJA', parts, sha256: resumir(bytes) } };
};

interface Fonte {
  buffer: { duration: number } | null;
  loop: boolean;
}

let agora = 0;
let decodificar = 0;
let tocadas: string[] = [];
let ganho: [alvo: number, em: number][] = [];
/** The length in seconds that an audio element tells of any song. */
let duracao = 0;

class Contexto {
  state = 'running';
  destination = {};
  /**
   * Seconds since the test began, so the output's clock moves only with the fake one.
   */
  get currentTime() {
    return (performance.now() - agora) / 1000;
  }
  createGain = () => ({
    connect: () => {},
    gain: {
      setValueAtTime: () => {},
      cancelScheduledValues: () => {},
      setTargetAtTime: (alvo: number, em: number) => ganho.push([alvo, Math.round(em)]),
    },
  });
  createMediaElementSource = () => ({ connect: () => {} });
  decodeAudioData = async (bytes: ArrayBuffer) => {
    await new Promise(pronto => setTimeout(pronto, decodificar * 1000));
    const duration = Number(Buffer.from(bytes).toString());
    // Text that is no number gives NaN and empty bytes give 0: both are refused, as a browser
    // refuses what it cannot decode.
    if (!duration) throw new Error('não é música');
    return { duration };
  };
  createBufferSource = () => ({
    buffer: null as Fonte['buffer'],
    loop: false,
    connect: () => {},
    disconnect: () => {},
    // This source never reports its own end, so "fim" stands only for a song that the player
    // stopped.
    stop: () => tocadas.push('fim'),
    start(this: Fonte, em: number) {
      tocadas.push(`${this.buffer?.duration}${this.loop ? ' em volta' : ''} aos ${em.toFixed(1)}`);
    },
  });
}

class Elemento {
  onloadedmetadata = () => {};
  duration = duracao;
  play = async () => {};
  removeAttribute = () => {};
  load = () => {};
  set src(_: string) {
    // Answers after the current code has run, so a handler that is set after `src` is still
    // called.
    queueMicrotask(() => this.onloadedmetadata());
  }
}

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('AudioContext', Contexto);
  vi.stubGlobal('Audio', Elemento);
  vi.stubGlobal('document', { hidden: false });
  // Read after the fake timers are in place: a reading of the real clock would shift every time in
  // `tocadas`.
  agora = performance.now();
  decodificar = 0;
  duracao = 60;
  tocadas = [];
  ganho = [];
  return () => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  };
});

/** `pedidos` counts what the TV asks of the cloud. */
const ligar = (cancoes: ReturnType<typeof cancao>[], trocadas: Record<number, string> = {}) => {
  const pedidos: string[] = [];
  const tv = { falha: false };
  const musica = criarMusicaDaTv({
    nuvem: 'https://nuvem.example',
    chave: 'k',
    fetch: async endereco => {
      // Noted before the failure below, so a request that fails counts too.
      pedidos.push(endereco);
      if (tv.falha) throw new Error('sem resposta');
      const achada = cancoes.find(c => endereco.includes(c.faixa.sha256));
      const part = Number(endereco.split('/').pop());
      const bytes = Buffer.from(trocadas[achada?.segundos ?? 0] ?? achada?.bytes ?? '');
      const { parts = 1 } = achada?.faixa ?? {};
      // Rounded up, so the last part may be shorter: six bytes in three parts are two bytes each.
      const tamanho = Math.ceil(bytes.length / parts);
      const imageBase64 = bytes.subarray(part * tamanho, (part + 1) * tamanho).toString('base64');
      return new Response(JSON.stringify({ contentType: 'audio/mpeg', part, parts, imageBase64 }));
    },
  });
  const lista = { tracks: cancoes.map(c => c.faixa), level: 100, ceiling: 0.4, voiceShare: 0.5, underVoice: 0.3 };
  musica.definir(lista, 50);
  // The player is called first and then the second passes, so `passar(5)` calls it at seconds 0 to
  // 4.
  const passar = async (segundos: number, ativa = true, sobVoz = false) => {
    for (let s = 0; s < segundos; s++) {
      musica.atualizar(ativa, sobVoz);
      await vi.advanceTimersByTimeAsync(1000);
    }
  };
  return { musica, lista, pedidos, tv, passar };
};

test('one song follows the other without a gap; one that is late begins when it is ready, and the next in time', async () => {
  const { passar } = ligar([cancao(30), cancao(40), cancao(50)]);
  await passar(10);
  // The first song ends at 30.1. The second is prepared 12 seconds earlier, at 18.1, and is ready
  // only at 33.1. Having taken 15 seconds, it makes the player start 22.5 seconds ahead the next
  // time: at 50.6, ready at 65.6, in time for 73.1.
  decodificar = 15;
  await passar(100);
  expect(tocadas).toEqual(['30 aos 0.1', '40 aos 33.1', '50 aos 73.1']);
});

test('a single song repeats, gets lower while the voice speaks, and fades when the offers go', async () => {
  const { musica, lista, passar } = ligar([cancao(30)]);
  await passar(5);
  await passar(5, true, true);
  // Only the level changes, not the tracks, so the song plays on without a new start.
  musica.definir({ ...lista, level: 25 }, 50);
  await passar(5);
  await passar(5, false);
  expect(tocadas).toEqual(['30 em volta aos 0.1', 'fim']);
  expect(ganho).toEqual([
    [0.25, 0],
    [0.15, 5],
    [0.1, 10],
    [0, 15],
  ]);
  // The fade has ended in a full stop, so music that is wanted again starts the song anew: the
  // third entry.
  await passar(5);
  expect(tocadas).toHaveLength(3);
});

test('of two long songs that take turns for hours, the TV holds two files', async () => {
  const feitas = vi.spyOn(URL, 'createObjectURL');
  const soltas = vi.spyOn(URL, 'revokeObjectURL');
  duracao = 400;
  const { passar } = ligar([cancao(30), cancao(40)]);
  // Songs change every 400 seconds and are prepared 12 seconds before. At 4395 the eleventh plays
  // and the twelfth has been ready since 4388; the ten before have been let go.
  await passar(4395);
  expect([feitas.mock.calls.length, soltas.mock.calls.length]).toEqual([12, 10]);
});

test('a song with the wrong content is fetched once, and a download that broke off goes on where it was', async () => {
  const { pedidos, tv, passar } = ligar([cancao(30), cancao(123456, 3)], { 30: 'x' });
  await passar(1);
  expect(tocadas).toEqual(['123456 aos 0.1']);
  // One request for the refused song and three for the parts of the other.
  expect(pedidos).toHaveLength(4);

  const outra = ligar([cancao(30, 2)], { 30: '31' });
  await outra.passar(200);
  // "31" has the right size but another hash. Both parts are fetched, and the later rounds skip
  // the track.
  expect(outra.pedidos).toHaveLength(2);

  const lenta = ligar([cancao(1234, 4)]);
  lenta.tv.falha = true;
  await lenta.passar(29);
  // After a round without a song the player rests for 30 seconds, so 29 seconds hold just the one
  // failed request.
  expect(lenta.pedidos).toHaveLength(1);
  lenta.tv.falha = tv.falha;
  await lenta.passar(2);
  // The failed request, and then the four parts.
  expect(lenta.pedidos).toHaveLength(5);
});

// At volume 50, a half share gives 0.25 and a share of 0.3 gives 0.15. Without a voice the ceiling
// of 0.4 stands. Level 10 gives a tenth of that ceiling, lower than what a loud voice would allow.
test.each([
  ['under the voice', 100, 50, [0.25, 0.15]],
  ['on a TV that does not speak', 100, null, [0.4, 0.4]],
  ['under a loud voice', 10, 200, [0.04, 0.04]],
])('how loud: %s', (_, level, volume, ganhos) => {
  const { between, underVoice } = ganhosDaMusica(level, volume, { ceiling: 0.4, voiceShare: 0.5, underVoice: 0.3 });
  expect([between, underVoice]).toEqual(ganhos);
});
