/*
 * Measures how many frames per second the app's worker reaches when it makes a fixed sample video,
 * and sets beside it the speed of the bare encoder on a still picture. The request is built here
 * in Node and handed to a function that runs inside a page of the built app. The worker goes
 * first, because its answer gives the size at which the encoder is then run alone.
 */
import { readdirSync } from 'node:fs';
import { join } from 'node:path';

const SEGUNDOS = 10;
/**
 * 30 frames a second for 10 seconds, 300 in all. The worker's frames are not counted, so this must
 * agree with the length of the timeline below.
 */
const QUADROS = 30 * SEGUNDOS;

const LOJA = { name: 'Supermercado Irmãos Figueiredo', initials: 'IF', color: '#0E4FA8', place: 'Centro · Manaus/AM' };
const TITULO = ['OFERTAS', 'DA SEMANA'];
const VALIDADE = 'Válido até 07/12/2026 ou enquanto durar o estoque desta loja';
const OFERTA = {
  productId: 'p',
  name: 'CAFÉ TORRADO E MOÍDO TRADICIONAL 500G',
  sub: 'Pacote 500 g',
  fromText: '21,90',
  fromCents: 2190,
  toInt: '17',
  toDec: '90',
  toCents: 1790,
  perKg: false,
  validity: VALIDADE,
  banner: null,
  photoSha256: null,
  illustrative: false,
};
/**
 * The scenes of `plan` and the `cenas` of `linha` belong together by position. Each starts where
 * the one before ends (0 + 2, 2 + 4), and the last ends at `total`: 6 + 4 = 10.
 */
const PEDIDO = {
  plan: {
    videoId: 'v',
    store: LOJA,
    theme: { galleryId: null, title: TITULO },
    voice: 'SEM_VOZ',
    music: 'SEM_MUSICA',
    until: '2026-12-07',
    lastEndsOn: '2026-12-07',
    footer: 'Feito no ARUVÉ Commerce',
    scenes: [
      { kind: 'ABERTURA', title: TITULO, validityBadge: VALIDADE },
      { kind: 'OFERTA', index: 1, total: 2, offer: OFERTA },
      { kind: 'OFERTA', index: 2, total: 2, offer: { ...OFERTA, name: 'ARROZ TIPO 1 5KG' } },
    ],
  },
  linha: {
    total: SEGUNDOS,
    falas: [],
    cenas: [
      { inicio: 0, duracao: 2, marcas: { tit: 0.5 } },
      { inicio: 2, duracao: 4, marcas: { de: 0.6, por: 1 } },
      { inicio: 6, duracao: 4, marcas: { de: 0.6, por: 1 } },
    ],
  },
};

/**
 * Runs in the page. Its content policy allows no worker but the app's own, so that one (`montador`) makes the video.
 */
const contarQuadros = async ({ montador, pedido, quadros }) => {
  // Only the source of this function reaches the page, so the constants of the module have to come
  // in as arguments.
  const trabalho = new Worker(montador, { type: 'module' });
  // Waits for a message of one kind, and rejects if the worker reports a failure first.
  const chegar = t =>
    new Promise((chegou, falhou) =>
      trabalho.addEventListener('message', ({ data }) => {
        if (data.t === t) chegou(data);
        else if (data.t === 'falhou') falhou(data.erro);
      }),
    );
  const porSegundo = async fazer => {
    const antes = performance.now();
    await fazer();
    return (quadros * 1000) / (performance.now() - antes);
  };

  await chegar('carregado');
  // One silent packet of AAC that is ready-made, because this browser may be unable to encode any.
  const som = {
    config: {
      codec: 'mp4a.40.2',
      sampleRate: 48_000,
      numberOfChannels: 2,
      description: Uint8Array.of(0x11, 0x90),
    },
    pacotes: [{ dados: Uint8Array.of(0x21, 0x10, 0x04, 0x60, 0x8c, 0x1c), em: 0, dura: 21_333 }],
  };
  const figuras = { fundo: null, fotos: new Map() };
  let tamanho;
  const video = await porSegundo(async () => {
    // Listens before the request is sent, so that the answer cannot be missed.
    const montado = chegar('montado');
    trabalho.postMessage({ ...pedido, som, figuras });
    const { largura, altura } = (await montado).montagem;
    tamanho = { largura, altura };
  });
  // Stops the worker so that it takes no time from the second measurement.
  trabalho.terminate();

  const folha = new OffscreenCanvas(tamanho.largura, tamanho.altura);
  folha.getContext('2d').fillRect(0, 0, 500, 500);
  const sozinho = await porSegundo(async () => {
    const codificador = new VideoEncoder({ output() {}, error: console.error });
    codificador.configure({
      codec: 'avc1.640028',
      width: tamanho.largura,
      height: tamanho.altura,
      bitrate: 2_500_000,
      framerate: 30,
    });
    for (let i = 0; i < quadros; i++) {
      const quadro = new VideoFrame(folha, { timestamp: (i * 1_000_000) / 30 });
      codificador.encode(quadro, { keyFrame: i % 60 === 0 });
      quadro.close();
      // Lets at most six frames wait, so the pictures do not pile up in memory.
      while (codificador.encodeQueueSize > 6)
        await new Promise(saiu => codificador.addEventListener('dequeue', saiu, { once: true }));
    }
    // Frames still in the encoder belong to the measured time.
    await codificador.flush();
    codificador.close();
  });
  return { ...tamanho, video, sozinho };
};

/** Prints how fast the offers video is made, and how fast the same encoder is when nothing has to be painted for it. */
export const medirVideo = async (navegador, app, pasta) => {
  // The build adds to the worker's name, so it is found by its beginning.
  const arquivo = readdirSync(join(pasta, 'app')).find(nome => nome.startsWith('montador.worker'));
  const pagina = await navegador.newPage();
  await pagina.goto(`${app}vazia.html`);
  const montador = `${app}app/${arquivo}`;
  const r = await pagina.evaluate(contarQuadros, { montador, pedido: PEDIDO, quadros: QUADROS });
  await pagina.close();
  console.log(
    `Vídeo das ofertas, ${SEGUNDOS} s em ${r.largura} × ${r.altura}: ${r.video.toFixed(0)} quadros por segundo; o codificador sozinho, com uma figura parada, ${r.sozinho.toFixed(0)}`,
  );
};
