/*
 * Checks the drawing and the sound of the offers video inside a browser, by counting pixels and
 * reading samples. The engine is bundled once and put into a blank page for each test, where it is
 * reached as the global video. Functions given to evaluate run in that page and cannot see this
 * module's variables, so plans and clips go in as arguments and mostly plain numbers come back.
 * The pixel positions in the tests belong to pictures 1080 wide and 1920 high, except in the first
 * test, which uses a width of 360.
 */
import { expect, test } from 'vitest';
import type { OfertaDaCena, PlanoDoVideo } from '../src/video/plano.ts';
import { abrirNavegador, empacotar, servir } from './app.ts';

const { perfil } = await abrirNavegador();
const porVideo = await empacotar('testes/ofertas-em-video.pagina.ts', 'video');

/**
 * Only a type for the compiler. The value exists in the page alone, once porVideo has put the
 * bundle there under this name.
 */
declare const video: typeof import('./ofertas-em-video.pagina.ts');

/**
 * The address is answered by the route and needs no network. It is https because crypto.subtle,
 * used by the music test, exists only in secure contexts. The page has no script of its own, since
 * pintarNoTrabalhador builds its worker from the first script in the document.
 */
const abrir = async () => {
  const contexto = await perfil({});
  const endereco = 'https://app.example/';
  await contexto.route(endereco, r => r.fulfill({ contentType: 'text/html', body: '<!doctype html><body></body>' }));
  const pagina = await contexto.newPage();
  await pagina.goto(endereco);
  await porVideo(pagina);
  return pagina;
};

/**
 * A complete plan with an opening, one offer and a closing scene; a test overrides only the fields
 * of the product or the store that it is about. The photo's key must remain "foto", because pintar
 * supplies its picture under that key.
 */
const plano = (oferta: Partial<OfertaDaCena> = {}, store: Partial<PlanoDoVideo['store']> = {}): PlanoDoVideo => ({
  videoId: 'v',
  store: { name: 'Supermercado Irmãos Figueiredo', initials: '', color: '#0E4FA8', place: 'Centro, Manaus', ...store },
  theme: { galleryId: null, title: ['OFERTAS', 'DA SEMANA'] },
  voice: 'SEM_VOZ',
  music: 'ANIMADA_1',
  until: '2026-12-07',
  lastEndsOn: '2026-12-07',
  footer: 'Ofertas válidas enquanto durar o estoque desta loja.',
  scenes: [
    { kind: 'ABERTURA', title: ['OFERTAS', 'DA SEMANA'], validityBadge: 'Ofertas válidas até 07/12/2026' },
    {
      kind: 'OFERTA',
      index: 1,
      total: 1,
      offer: {
        productId: 'p',
        name: 'CAFÉ TORRADO E MOÍDO 500 G',
        sub: 'Serra Dourada',
        fromText: '159,90',
        fromCents: 15990,
        toInt: '129',
        toDec: '90',
        toCents: 12990,
        perKg: false,
        validity: 'Oferta válida até 07/12/2026',
        banner: null,
        photoSha256: 'foto',
        illustrative: true,
        ...oferta,
      },
    },
    {
      kind: 'FECHO',
      validityLine1: 'Ofertas válidas até',
      validityLine2: '07/12/2026',
      validityLine3: 'ou enquanto durar o estoque',
      address: 'Av. Eduardo Ribeiro, 520',
      place: 'Centro, Manaus',
      aiNotice: null,
    },
  ],
});

test('a picture is the same on the page, in a worker and on an old TV', async () => {
  const pagina = await abrir();
  const pedido = { plan: plano(), instantes: [0.4, 3, 4.75, 6.4, 8, 14], largura: 360 };
  // The order matters: the deletions cannot be undone in this page, so the reference and the
  // worker's pictures are painted before them.
  const diferencas = await pagina.evaluate(async pedido => {
    const aqui = await video.pintar(pedido);
    const noTrabalhador = await video.pintarNoTrabalhador(pedido);
    // Removes what Chromium 63 lacks, as far as the drawing code might use it.
    for (const [dono, ...nomes] of [
      [globalThis, 'OffscreenCanvas', 'structuredClone', 'queueMicrotask'],
      [CanvasRenderingContext2D.prototype, 'roundRect', 'letterSpacing', 'getTransform', 'reset'],
      [Array.prototype, 'at', 'flat', 'flatMap', 'findLast', 'toSorted'],
      [String.prototype, 'at', 'matchAll', 'replaceAll', 'trimEnd'],
      [Object, 'fromEntries', 'hasOwn'],
    ] as const)
      for (const nome of nomes) Reflect.deleteProperty(dono, nome);
    // Has to come after the deletions and before the next painting, so that no layer kept from the
    // first one replaces drawing that should be done anew.
    video.esquecerCamadas();
    const naTv = await video.pintar(pedido);
    return [noTrabalhador, naTv].map(outros => outros.map((outro, i) => video.diferenca(outro, aqui[i] ?? outro)));
  }, pedido);
  // The measure is per thousand pixels. A picture of 360 by 640 has 230,400 of them, so up to 230
  // may differ visibly, and the worst instant decides.
  expect(diferencas.map(d => Math.max(...d) < 1)).toEqual([true, true]);
});

test.each([
  { fromText: '1,29', toInt: '0', toDec: '99' },
  { fromText: '159,90', toInt: '129', toDec: '90' },
  { fromText: '15999,00', toInt: '12999', toDec: '00' },
  { fromText: '1599,90', toInt: '1299', toDec: '90', perKg: true },
  { fromText: null, toInt: '12999', toDec: '00' },
  { fromText: null, toInt: '29', toDec: '90', perKg: true },
])('at $toInt,$toDec name and former price $fromText are readable, and the tag stays on its card', async oferta => {
  const pagina = await abrir();
  const erros = await pagina.evaluate(async plan => {
    // The first picture shows the former price before the tag comes; the other five follow the
    // tag's movement.
    const [antes, ...depois] = await video.pintar({ plan, instantes: [6.6, 7.5, 7.8, 8.1, 8.4, 8.7], largura: 1080 });
    // Collects the x of each matching pixel in a rectangle whose right and lower edges are
    // excluded. Callers use the number of hits, or the largest x to learn how far something
    // reaches.
    const achar = (
      q: ImageData | undefined,
      [x0, y0, x1, y1]: number[],
      tem: (r: number, g: number, b: number) => boolean,
    ) => {
      const xs: number[] = [];
      for (let y = y0 ?? 0; y < (y1 ?? 0); y++)
        for (let x = x0 ?? 0; x < (x1 ?? 0); x++) {
          // Four bytes belong to a pixel, so x 112 in row 1380 starts at (1380 * 1080 + 112) * 4 =
          // 5,962,048. The subarray is a view, and only its first three values are taken.
          const [r = 0, g = 0, b = 0] = q?.data.subarray((y * 1080 + x) * 4) ?? [];
          if (tem(r, g, b)) xs.push(x);
        }
      return xs;
    };
    // The limit on blue keeps white out, which is just as high in red and green.
    const amarelo = (r: number, g: number, b: number) => r > 200 && g > 160 && b < 120;
    // The right end of the former price, taken from its darker pixels. With no such pixel it stays
    // at 112, and only the margin left of the card is checked for yellow.
    const fim = Math.max(112, ...achar(antes, [112, 1380, 1000, 1470], r => r < 200));
    // Three counts must be zero: yellow over the former price, yellow at the right edge of the
    // picture, and warm colours over the name. The fourth value demands that the tag is really
    // there, or a picture without any tag would pass.
    return depois.map(q => [
      achar(q, [0, 1100, fim, 1560], amarelo).length,
      achar(q, [1020, 1100, 1080, 1560], amarelo).length,
      achar(q, [112, 1046, 968, 1238], (r, _, b) => r - b > 60).length,
      achar(q, [112, 1380, 1000, 1470], amarelo).length > 1000,
    ]);
  }, plano(oferta));
  expect(erros).toEqual(Array(5).fill([0, 0, 0, true]));
});

test('a name of one long word ends on its card', async () => {
  const pagina = await abrir();
  const fora = await pagina.evaluate(
    async plan => {
      // The strip lies to the right of the card, and only blue is compared. The store's colour
      // #0E4FA8 has 168 there and is not taken for dark letters. If the picture were missing, each
      // pixel would count as 0 and the test would fail.
      const [quadro] = await video.pintar({ plan, instantes: [8], largura: 1080 });
      let letras = 0;
      for (let y = 1040; y < 1110; y++)
        for (let x = 972; x < 1080; x++) if ((quadro?.data[(y * 1080 + x) * 4 + 2] ?? 0) < 50) letras++;
      return letras;
    },
    plano({ name: 'SHAMPOO+CONDICIONADOR+MASCARA+CREME' }),
  );
  expect(fora).toBe(0);
});

test('the note about the synthetic voice is readable below the closing card of a light store', async () => {
  // This yellow has a blue value of only 31, so a blue above 220 tells white letters from the
  // store's colour.
  const plan = plano({}, { color: '#FFD21F' });
  const scenes = plan.scenes.map(c => (c.kind === 'FECHO' ? { ...c, aiNotice: 'Voz gerada por IA' } : c));
  const pagina = await abrir();
  const brancos = await pagina.evaluate(
    async plan => {
      const [quadro] = await video.pintar({ plan, instantes: [15], largura: 1080 });
      // Forty full rows. The cut falls on a whole pixel, so index 2 of each group of four is still
      // blue.
      const linha = quadro?.data.subarray(1400 * 1080 * 4, 1440 * 1080 * 4) ?? [];
      return linha.filter((azul, i) => i % 4 === 2 && azul > 220).length;
    },
    { ...plan, scenes },
  );
  expect(brancos).toBeGreaterThan(500);
});

test('music and voice are heard where the timeline puts them', async () => {
  const pagina = await abrir();
  const ouvidos = await pagina.evaluate(async () => {
    // Each sample has the same value, so a sample of the mix shows directly the volume that was
    // applied.
    const tom = (volume: number, s: number) => {
      const clip = new AudioBuffer({ length: s * 48_000, sampleRate: 48_000 });
      clip.getChannelData(0).fill(volume);
      return clip;
    };
    // Gives left and right in thousandths. An instant beyond the end becomes -1000 and cannot be
    // mistaken for silence.
    const em = (som: AudioBuffer, ...instantes: number[]) =>
      instantes.map(t =>
        [0, 1].map(canal => Math.round(1000 * (som.getChannelData(canal)[Math.round(t * 48_000)] ?? -1))),
      );
    const falas = [{ em: 4, audio: tom(0.5, 1) }];
    const alta = [{ em: 4, audio: tom(1, 1) }];
    return {
      // The track is shorter than the video.
      propria: em(await video.mixar({ total: 10, falas: [] }, tom(1, 3), null), 0, 0.3, 0.75, 4.5, 8, 9.1),
      curta: em(await video.mixar({ total: 2, falas: [] }, tom(1, 3), null), 0.65, 1.35),
      daGaleria: em(await video.mixar({ total: 10, falas }, tom(1, 20), { entre: 0.25, sob: 0.1 }), 3, 4.5, 6, 9.1),
      soVoz: em(await video.mixar({ total: 10, falas }, null, null), 3, 4.5, 6),
      alta: em(await video.mixar({ total: 10, falas: alta }, tom(1, 20), { entre: 0.25, sob: 0.25 }), 3, 4.5),
    };
  });
  const iguais = (...volumes: number[]) => volumes.map(v => [v, v]);
  // At 4.5 s the gallery's music is lowered to 0.1 and the voice adds 0.5, which gives 600. In the
  // last case 0.25 + 1 would exceed full volume, so the whole mix is scaled by 0.8: the voice with
  // music reaches 1000, and the music alone is 200 instead of 250.
  expect(ouvidos).toEqual({
    propria: iguais(0, 80, 160, 160, 160, 80),
    curta: iguais(160, 80),
    daGaleria: iguais(250, 600, 250, 125),
    soVoz: iguais(0, 500, 0),
    alta: iguais(200, 1000),
  });
});

test('the silence around a voice clip is cut, but for a short pause', async () => {
  // Two seconds at 48,000 samples per second, with sound only from 1 s to 1.5 s.
  const amostras = new Int16Array(96_000).fill(9000, 48_000, 72_000);
  const cabecalho = Buffer.alloc(44);
  cabecalho.write('RIFF____WAVEfmt ');
  // The size goes over the four underscores. It leaves out the first 8 bytes of the file: 36 +
  // 192,000 = 192,036.
  cabecalho.writeUInt32LE(36 + amostras.byteLength, 4);
  cabecalho.set([16, 0, 0, 0, 1, 0, 1, 0], 16);
  cabecalho.writeUInt32LE(48_000, 24);
  cabecalho.writeUInt32LE(96_000, 28);
  cabecalho.set([2, 0, 16, 0], 32);
  cabecalho.write('data', 36);
  cabecalho.writeUInt32LE(amostras.byteLength, 40);
  // Takes the bytes behind the samples. Buffer.from(amostras) would instead squeeze each sample
  // into one byte, so 9000 would become 40.
  const audioBase64 = Buffer.concat([cabecalho, Buffer.from(amostras.buffer)]).toString('base64');
  const pagina = await abrir();
  const duracoes = await pagina.evaluate(async audioBase64 => {
    const partes = ['tit', 'val'].map(mark => ({ mark, audioBase64 }));
    const voz = await video.vozDaCena(new OfflineAudioContext(2, 48_000, 48_000), partes);
    return voz.map(({ mark, audio }) => [mark, audio.duration.toFixed(2)]);
  }, audioBase64);
  // Half a second of sound and 0.12 s of pause remain of each two-second clip, in the order in
  // which the parts were given.
  expect(duracoes).toEqual([
    ['tit', '0.62'],
    ['val', '0.62'],
  ]);
});

test('the music that comes with the app is whole and can be played', async () => {
  const app = await (await perfil({})).newPage();
  await app.goto(`${await servir()}/app/`);
  // Given as a text, because the test runner would rewrite the import.
  const ler = (arquivo: string) =>
    app.evaluate(`import(new URL('${arquivo}', document.baseURI).href).then(modulo => Object.values(modulo)[0])`);
  const faixas = await Promise.all(['video/trilha-animada-1.js', 'tv/musicas/aruve-feira.js'].map(ler));
  const pagina = await abrir();
  const ouvidas = await pagina.evaluate(
    faixas =>
      Promise.all(
        faixas.map(async faixa => {
          const { dados, semente, sha256 } = Object(faixa);
          const mp3 = video.desmascarar(dados, semente);
          // The digest must be finished before decoding starts, because decodeAudioData detaches
          // the buffer and leaves mp3 empty.
          const resumo = new Uint8Array(await crypto.subtle.digest('SHA-256', mp3));
          const { duration } = await new OfflineAudioContext(2, 48_000, 48_000).decodeAudioData(mp3.buffer);
          return [duration > 10, Array.from(resumo, b => b.toString(16).padStart(2, '0')).join('') === sha256];
        }),
      ),
    faixas,
  );
  expect(ouvidas).toEqual([
    [true, true],
    [true, true],
  ]);
});
