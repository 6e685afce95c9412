import {
  BufferTarget,
  EncodedAudioPacketSource,
  EncodedPacket,
  EncodedVideoPacketSource,
  Mp4OutputFormat,
  Output,
} from 'mediabunny';
import { sha256Hex } from '../../kit/resumo.ts';
import { carregarLetras } from '../../video/letras.ts';
import { instanteDaPrevia } from '../../video/linha.ts';
import { type LinhaDoTempo, MOTOR_VIDEO, type PlanoDoVideo, type RecursosDoQuadro } from '../../video/plano.ts';
import { desenharQuadro } from '../../video/quadro.ts';
import { abrirFiguras, type Figuras } from './figuras.ts';
import type { SomCodificado } from './som.ts';
import { configDoVideo, type TamanhoDoVideo, tamanhosSuportados } from './tamanhos.ts';

export interface PedidoDeMontagem {
  plan: PlanoDoVideo;
  /** The timeline without its speech, which is in `som` already. */
  linha: LinhaDoTempo;
  figuras: Figuras;
  som: SomCodificado;
}

export interface Montagem {
  filme: Blob;
  /** The checksum of the film. */
  sha256: string;
  largura: number;
  altura: number;
  duracaoMs: number;
  /** A still picture of the film; null where it could not be made. */
  capa: Blob | null;
}

/**
 * The first message tells that everything has been loaded, and whether this device encodes any video; the last one
 * is the video, or why there is none.
 */
export type RespostaDoMontador =
  | { t: 'carregado'; codifica: boolean }
  | { t: 'andou'; fracao: number; tamanho: TamanhoDoVideo }
  | { t: 'montado'; montagem: Montagem }
  | { t: 'falhou'; erro: unknown };

const responder = (resposta: RespostaDoMontador) => postMessage(resposta);

const { fps } = MOTOR_VIDEO;
const MICRO = 1_000_000;
const QUADROS_ENTRE_CHAVES = 60;
const QUADROS_ENTRE_AVISOS = 15;
/** How many pictures may wait for the encoder: more would fill a cheap phone's memory. */
const FILA_MAXIMA = 6;
/** An encoder that has given so many pictures can do this size. If it stops later, the next one would stop too. */
const COMECO = 60;

const montarNoTamanho = async (
  { plan, linha, som }: PedidoDeMontagem,
  recursos: RecursosDoQuadro,
  tamanho: TamanhoDoVideo,
  aoSair: () => void,
) => {
  const { largura, altura } = tamanho;
  const folha = new OffscreenCanvas(largura, altura);
  const ctx = folha.getContext('2d', { alpha: false });
  if (!ctx) throw new Error('sem canvas 2d');

  const arquivo = new BufferTarget();
  const saida = new Output({ format: new Mp4OutputFormat({ fastStart: 'in-memory' }), target: arquivo });
  const imagens = new EncodedVideoPacketSource('avc');
  const sons = new EncodedAudioPacketSource('aac');
  saida.addVideoTrack(imagens, { frameRate: fps });
  saida.addAudioTrack(sons);
  await saida.start();

  let falha: unknown;
  let acordar = () => {};
  const falhou = (erro: unknown) => {
    falha ??= erro;
    acordar();
  };
  /** The time of the encoder's first picture: it is taken off all times, so that both tracks begin at zero. */
  let primeiro: number | null = null;
  const codificador = new VideoEncoder({
    output: (pedaco, meta) => {
      primeiro ??= pedaco.timestamp;
      const dados = new Uint8Array(pedaco.byteLength);
      pedaco.copyTo(dados);
      const em = (pedaco.timestamp - primeiro) / MICRO;
      imagens.add(new EncodedPacket(dados, pedaco.type, em, 1 / fps), meta).catch(falhou);
      aoSair();
    },
    error: falhou,
  });
  codificador.ondequeue = () => acordar();

  const quadros = Math.round(linha.total * fps);
  try {
    codificador.configure(configDoVideo(tamanho));
    const [comeco] = som.pacotes;
    for (const { dados, em, dura } of som.pacotes) {
      const pacote = new EncodedPacket(dados, 'key', (em - (comeco?.em ?? 0)) / MICRO, dura / MICRO);
      await sons.add(pacote, { decoderConfig: som.config });
    }
    sons.close();
    for (let i = 0; i < quadros; i++) {
      desenharQuadro(ctx, largura, altura, plan, linha, i / fps, recursos);
      const quadro = new VideoFrame(folha, {
        timestamp: Math.round((i * MICRO) / fps),
        duration: Math.round(MICRO / fps),
      });
      codificador.encode(quadro, { keyFrame: i % QUADROS_ENTRE_CHAVES === 0 });
      quadro.close();
      while (codificador.encodeQueueSize > FILA_MAXIMA && !falha)
        await new Promise<void>(pronto => {
          acordar = pronto;
        });
      if (falha) throw falha;
      if (i % QUADROS_ENTRE_AVISOS === 0) responder({ t: 'andou', fracao: i / quadros, tamanho });
    }
    await codificador.flush();
    if (falha) throw falha;
  } catch (erro) {
    // The encoder's own error tells more than that of a call which found it closed.
    throw falha ?? erro;
  } finally {
    if (codificador.state !== 'closed') codificador.close();
  }
  await saida.finalize();
  if (!arquivo.buffer?.byteLength) throw new Error('MP4 vazio');
  return {
    filme: new Blob([arquivo.buffer], { type: 'video/mp4' }),
    sha256: await sha256Hex(new Uint8Array(arquivo.buffer)),
    largura,
    altura,
    duracaoMs: Math.round((quadros * 1000) / fps),
  };
};

/** An encoder may promise a size and fail at it: then the next size that the device offers is tried. */
const montar = async (pedido: PedidoDeMontagem, recursos: RecursosDoQuadro) => {
  let falha: unknown = new Error('sem codificador');
  for await (const tamanho of tamanhosSuportados()) {
    let sairam = 0;
    try {
      return await montarNoTamanho(pedido, recursos, tamanho, () => sairam++);
    } catch (erro) {
      if (sairam >= COMECO) throw erro;
      falha = erro;
    }
  }
  throw falha;
};

/** The still picture of the video, which can do without it. */
const fazerCapa = async ({ plan, linha }: PedidoDeMontagem, recursos: RecursosDoQuadro): Promise<Blob | null> => {
  const folha = new OffscreenCanvas(360, 640);
  const ctx = folha.getContext('2d', { alpha: false });
  if (!ctx) return null;
  desenharQuadro(ctx, 360, 640, plan, linha, instanteDaPrevia(linha, plan), recursos);
  return folha.convertToBlob({ type: 'image/jpeg', quality: 0.82 });
};

addEventListener('message', async ({ data: pedido }: MessageEvent<PedidoDeMontagem>) => {
  try {
    const recursos = await abrirFiguras(pedido.figuras);
    const feita = await montar(pedido, recursos);
    const capa = await fazerCapa(pedido, recursos).catch(() => null);
    responder({ t: 'montado', montagem: { ...feita, capa } });
  } catch (erro) {
    responder({ t: 'falhou', erro });
  }
});

const carregar = async () => {
  const [{ done }] = await Promise.all([tamanhosSuportados().next(), carregarLetras()]);
  responder({ t: 'carregado', codifica: !done });
};
void carregar();
