import { espera } from '../../kit/espera.ts';
import { MOTOR_VIDEO } from '../../video/plano.ts';
import { CONFIG_DO_SOM } from './tamanhos.ts';

/** Encoded sound. Its times are microseconds. */
export interface SomCodificado {
  config: AudioDecoderConfig;
  pacotes: { dados: Uint8Array<ArrayBuffer>; em: number; dura: number }[];
}

const PEDACO = MOTOR_VIDEO.taxaAudio / 10;
/** After so many pieces the page gets a turn, so that it still answers to taps. */
const PEDACOS_SEGUIDOS = 10;

/** Encodes the sound on the page, not in the worker that paints: it is mixed on the page, for no worker can do that. */
export const codificarSom = async (som: AudioBuffer, total: number): Promise<SomCodificado> => {
  const pacotes: SomCodificado['pacotes'] = [];
  let config: AudioDecoderConfig | undefined;
  let falha: unknown;
  const codificador = new AudioEncoder({
    output: (pacote, meta) => {
      config ??= meta?.decoderConfig;
      const dados = new Uint8Array(pacote.byteLength);
      pacote.copyTo(dados);
      pacotes.push({ dados, em: pacote.timestamp, dura: pacote.duration ?? 0 });
    },
    error: erro => {
      falha ??= erro;
    },
  });
  try {
    codificador.configure(CONFIG_DO_SOM);
    const esquerdo = som.getChannelData(0);
    const direito = som.numberOfChannels > 1 ? som.getChannelData(1) : esquerdo;
    const amostras = Math.min(som.length, Math.ceil(total * MOTOR_VIDEO.taxaAudio));
    for (let i = 0; i < amostras; i += PEDACO) {
      const numberOfFrames = Math.min(PEDACO, amostras - i);
      const data = new Float32Array(2 * numberOfFrames);
      data.set(esquerdo.subarray(i, i + numberOfFrames));
      data.set(direito.subarray(i, i + numberOfFrames), numberOfFrames);
      const pedaco = new AudioData({
        format: 'f32-planar',
        sampleRate: MOTOR_VIDEO.taxaAudio,
        numberOfFrames,
        numberOfChannels: 2,
        timestamp: Math.round((i / MOTOR_VIDEO.taxaAudio) * 1_000_000),
        data,
      });
      codificador.encode(pedaco);
      pedaco.close();
      if ((i / PEDACO) % PEDACOS_SEGUIDOS === 0) await espera(0);
    }
    await codificador.flush();
  } catch (erro) {
    throw falha ?? erro;
  } finally {
    if (codificador.state !== 'closed') codificador.close();
  }
  if (falha || !config) throw falha ?? new Error('som sem codificador');
  return { config, pacotes };
};
