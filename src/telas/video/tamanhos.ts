import { MOTOR_VIDEO } from '../../video/plano.ts';

export interface TamanhoDoVideo {
  largura: number;
  altura: number;
  codec: string;
}

const TAMANHOS_VIDEO = [
  [1080, 1920],
  [720, 1280],
] as const;
/** The profiles of H.264 to try: High, Main, Constrained Baseline and Baseline. */
const CODECS_H264 = ['avc1.640028', 'avc1.4d0028', 'avc1.42e028', 'avc1.42001f'];

export const CONFIG_DO_SOM: AudioEncoderConfig = {
  codec: 'mp4a.40.2',
  sampleRate: MOTOR_VIDEO.taxaAudio,
  numberOfChannels: 2,
  bitrate: 128_000,
};

export const configDoVideo = ({ largura, altura, codec }: TamanhoDoVideo): VideoEncoderConfig => ({
  codec,
  width: largura,
  height: altura,
  bitrate: largura >= 1080 ? 2_500_000 : 1_800_000,
  framerate: MOTOR_VIDEO.fps,
  avc: { format: 'avc' },
});

/**
 * What this device says it can encode, the best first. Asked in a worker: on some devices the question itself
 * takes half a second.
 */
export async function* tamanhosSuportados(): AsyncGenerator<TamanhoDoVideo, void> {
  if (typeof VideoEncoder === 'undefined') return;
  for (const [largura, altura] of TAMANHOS_VIDEO)
    for (const codec of CODECS_H264) {
      const tamanho = { largura, altura, codec };
      const pode = await VideoEncoder.isConfigSupported(configDoVideo(tamanho)).catch(() => null);
      if (pode?.supported) yield tamanho;
    }
}

export const codificaSom = async (): Promise<boolean> => {
  if (typeof AudioEncoder === 'undefined') return false;
  const som = await AudioEncoder.isConfigSupported(CONFIG_DO_SOM).catch(() => null);
  return som?.supported === true;
};
