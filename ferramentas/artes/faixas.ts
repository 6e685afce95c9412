import { createHash } from 'node:crypto';
import { registerMp3Encoder } from '@mediabunny/mp3-encoder';
import { AudioSample, AudioSampleSource, BufferTarget, Mp3OutputFormat, Output } from 'mediabunny';
import type { FAIXAS } from './tabela.ts';

export type Faixa = (typeof FAIXAS)[number];

const TAXA = 48_000;
const BATIDAS = 8 * 4;
/** Samples in one block of an MP3. */
const BLOCO = 1152;

/** A tone that fades, with some of its overtones. */
const nota = (meioTom: number, s: number, dura: number, brilho: number) => {
  const fase = 2 * Math.PI * 110 * 2 ** (meioTom / 12) * s;
  const som = Math.sin(fase) + brilho * Math.sin(2 * fase) + brilho * brilho * Math.sin(3 * fase);
  return som * Math.exp((-4 * s) / dura) * Math.min(1, s * 200);
};

const tocar = ({ batidas, acordes, bateria }: Faixa): Float32Array => {
  // The length is a whole number of MP3 blocks. A last one that is half empty would be silence in the middle of the
  // loop.
  const som = new Float32Array(Math.round((BATIDAS * 60 * TAXA) / batidas / BLOCO) * BLOCO);
  const batida = som.length / TAXA / BATIDAS;
  const somar = (em: number, dura: number, volume: number, onda: (s: number) => number) => {
    const inicio = Math.round(em * TAXA);
    for (let i = 0; i < dura * TAXA; i++) {
      // What still sounds at the end is heard at the beginning: the loop has no seam.
      const onde = (inicio + i) % som.length;
      som[onde] = (som[onde] ?? 0) + volume * onda(i / TAXA);
    }
  };
  let ruido = 1;
  const chiado = () => {
    ruido = (Math.imul(ruido, 1_664_525) + 1_013_904_223) | 0;
    return ruido / 2 ** 31;
  };
  for (let compasso = 0; compasso < BATIDAS / 4; compasso++) {
    const [baixo, terca] = acordes[compasso % acordes.length] ?? [0, 4];
    const arpejo = [baixo + 12, baixo + 12 + terca, baixo + 19, baixo + 24];
    for (let oitava = 0; oitava < 8; oitava++) {
      const em = (compasso * 4 + oitava / 2) * batida;
      const tom = arpejo[[0, 2, 1, 3, 2, 1, 3, 2][oitava] ?? 0] ?? 0;
      somar(em, 0.5, 0.16, s => nota(tom, s, 0.5, 0.4));
      somar(em, 0.05, 0.07 * bateria, s => chiado() * Math.exp(-90 * s));
      if (oitava % 4 === 0)
        somar(
          em,
          0.25,
          0.5 * bateria,
          s => Math.sin(2 * Math.PI * (50 * s - 4 * Math.exp(-30 * s))) * Math.exp(-14 * s),
        );
      if (oitava % 4 === 2) somar(em, 0.15, 0.16 * bateria, s => chiado() * Math.exp(-28 * s));
      if (oitava % 3 === 0) somar(em, 0.6, 0.3, s => nota(baixo - 12, s, 0.8, 0.3));
    }
  }
  // Makes the track as loud as other music, without a harsh peak.
  return som.map(s => Math.tanh(2 * s));
};

const emMp3 = async (som: Float32Array): Promise<Uint8Array> => {
  registerMp3Encoder();
  const target = new BufferTarget();
  const saida = new Output({ format: new Mp3OutputFormat(), target });
  const fonte = new AudioSampleSource({ codec: 'mp3', bitrate: 96_000 });
  saida.addAudioTrack(fonte);
  await saida.start();
  const amostra = new AudioSample({ data: som, format: 'f32', numberOfChannels: 1, sampleRate: TAXA, timestamp: 0 });
  await fonte.add(amostra);
  amostra.close();
  await saida.finalize();
  if (!target.buffer) throw new Error('a faixa saiu vazia');
  return new Uint8Array(target.buffer);
};

export const fazerMp3 = (faixa: Faixa): Promise<Uint8Array> => emMp3(tocar(faixa));

/** The text of the track's module. Its bytes are masked, as the app expects them (src/video/mascara.ts). */
export const gravarFaixa = async (faixa: Faixa): Promise<string> => {
  const mp3 = await fazerMp3(faixa);
  let estado = faixa.semente;
  const mascarada = mp3.map(byte => {
    estado = (Math.imul(estado, 1_664_525) + 1_013_904_223) | 0;
    return byte ^ (estado >>> 24);
  });
  const registro = {
    id: faixa.id,
    credito: faixa.credito,
    semente: faixa.semente,
    sha256: createHash('sha256').update(mp3).digest('hex'),
    dados: Buffer.from(mascarada).toString('base64'),
  };
  return `export const ${faixa.nome} = ${JSON.stringify(registro)};\n`;
};
