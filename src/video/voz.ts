import { deBase64 } from '../kit/base64.ts';
import type { ParteDaVoz } from './plano.ts';

/** A sample that is as loud as this can be heard. */
const AUDIVEL = 0.02;

/** Takes the silence off both ends of a clip, but for a breath. */
export const aparar = (ctx: BaseAudioContext, clip: AudioBuffer): AudioBuffer => {
  const amostras = clip.getChannelData(0);
  const ouve = (i: number) => Math.abs(amostras[i] ?? 0) >= AUDIVEL;
  let primeira = 0;
  while (primeira < clip.length && !ouve(primeira)) primeira++;
  let ultima = clip.length - 1;
  while (ultima > 0 && !ouve(ultima)) ultima--;
  if (primeira >= ultima) return clip;
  const de = Math.max(0, primeira - Math.round(0.03 * clip.sampleRate));
  const ate = Math.min(clip.length, ultima + Math.round(0.09 * clip.sampleRate));
  const aparado = ctx.createBuffer(clip.numberOfChannels, ate - de, clip.sampleRate);
  for (let canal = 0; canal < clip.numberOfChannels; canal++)
    aparado.copyToChannel(clip.getChannelData(canal).subarray(de, ate), canal);
  return aparado;
};

/** The speech of one scene, ready for the timeline. `ctx` has the rate of the mix (`MOTOR_VIDEO.taxaAudio`). */
export const vozDaCena = async (
  ctx: BaseAudioContext,
  partes: readonly { mark: string; audioBase64: string }[],
): Promise<ParteDaVoz[]> => {
  const voz: ParteDaVoz[] = [];
  for (const { mark, audioBase64 } of partes)
    voz.push({ mark, audio: aparar(ctx, await ctx.decodeAudioData(deBase64(audioBase64).buffer)) });
  return voz;
};
