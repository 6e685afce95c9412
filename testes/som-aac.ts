/*
 * Gives the pages of a browser context an `AudioEncoder` that delivers AAC, while the encoding
 * itself happens in the Node process. In the page, `encode` gathers the sound as 16-bit stereo and
 * `flush` sends all of it to `codificar` as base64. The packets come back the same way and go to
 * the output callback that the page passed in. `porCodificadorDeSom` has to run before the page is
 * opened, since its script takes effect when a page loads.
 */
import { registerAacEncoder } from '@mediabunny/aac-encoder';
import { AudioSample, AudioSampleSource, BufferTarget, Mp4OutputFormat, Output } from 'mediabunny';
import type { BrowserContext } from 'playwright-core';

const TAXA = 48_000;

/** Encodes 16-bit stereo sound as AAC packets. The first one carries the description that a decoder needs. */
const codificar = async (pcm: string) => {
  // Mediabunny needs this encoder registered where the runtime brings none for AAC.
  registerAacEncoder();
  const pacotes: { dados: string; em: number; dura: number; descricao?: string }[] = [];
  // The finished MP4 is not used. The source needs an output to belong to, and the packets are
  // taken from its callback.
  const saida = new Output({ format: new Mp4OutputFormat(), target: new BufferTarget() });
  const fonte = new AudioSampleSource({
    codec: 'aac',
    bitrate: 128_000,
    onEncodedPacket: (pacote, meta) => {
      const descricao = meta?.decoderConfig?.description;
      pacotes.push({
        dados: Buffer.from(pacote.data).toString('base64'),
        em: pacote.microsecondTimestamp,
        dura: pacote.microsecondDuration,
        ...(descricao && { descricao: Buffer.from(new Uint8Array(descricao as ArrayBuffer)).toString('base64') }),
      });
    },
  });
  saida.addAudioTrack(fonte);
  await saida.start();
  const bytes = Buffer.from(pcm, 'base64');
  // Two bytes make one value. A Buffer may be a part of a larger shared block, so the view covers
  // just its part and `slice` copies that out.
  const data = new Int16Array(bytes.buffer, bytes.byteOffset, bytes.byteLength / 2).slice();
  const som = new AudioSample({ data, format: 's16', numberOfChannels: 2, sampleRate: TAXA, timestamp: 0 });
  await fonte.add(som);
  som.close();
  // Finalizing drains the encoder, so the list is complete only after this.
  await saida.finalize();
  return pacotes;
};

/**
 * A browser on a Linux desktop encodes no AAC. This makes its pages believe that it does: the sound is sent to this
 * process and comes back encoded, so all the rest is as on a phone.
 */
export const porCodificadorDeSom = async (contexto: BrowserContext): Promise<void> => {
  await contexto.exposeFunction('codificarAac', codificar);
  // The function is sent to the page as text and sees nothing of this module, which is why the
  // sample rate is written out again inside it.
  await contexto.addInitScript(() => {
    const { codificarAac } = window as unknown as { codificarAac: typeof codificar };
    const deBase64 = (texto: string) => Uint8Array.from(atob(texto), c => c.charCodeAt(0));
    class Codificador {
      state = 'configured';
      private readonly pedacos: Int16Array[] = [];
      constructor(private readonly init: AudioEncoderInit) {}
      static isConfigSupported = async (config: AudioEncoderConfig) => ({ supported: true, config });
      configure() {}
      encode(som: AudioData) {
        const canais = [0, 1].map(planeIndex => {
          const canal = new Float32Array(som.numberOfFrames);
          som.copyTo(canal, { planeIndex });
          return canal;
        });
        // Interleaves the channels: values 0, 1, 2, 3 are left 0, right 0, left 1, right 1. A
        // level of 0.5 becomes 16383, as the fraction is cut off.
        this.pedacos.push(
          Int16Array.from({ length: 2 * som.numberOfFrames }, (_, i) => (canais[i % 2]?.[i >> 1] ?? 0) * 32_767),
        );
      }
      async flush() {
        const pcm = new Uint8Array(await new Blob(this.pedacos as BlobPart[]).arrayBuffer());
        let texto = '';
        // Goes in pieces because a call takes a limited number of arguments: 100,000 bytes need
        // four.
        for (let i = 0; i < pcm.length; i += 32_766) texto += String.fromCharCode(...pcm.subarray(i, i + 32_766));
        for (const { dados, em, dura, descricao } of await codificarAac(btoa(texto)))
          this.init.output(
            new EncodedAudioChunk({ type: 'key', timestamp: em, duration: dura, data: deBase64(dados) }),
            descricao
              ? {
                  decoderConfig: {
                    codec: 'mp4a.40.2',
                    sampleRate: 48_000,
                    numberOfChannels: 2,
                    description: deBase64(descricao),
                  },
                }
              : {},
          );
      }
      close() {
        this.state = 'closed';
      }
    }
    Object.assign(window, { AudioEncoder: Codificador });
  });
};
