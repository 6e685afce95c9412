import { type LinhaDoTempo, MOTOR_VIDEO } from './plano.ts';

/** Seconds around the voice in which the music goes down and comes back up. */
export const ABAIXAR_MUSICA = {
  antes: 0.25,
  depois: 0.35,
  /** Clips closer than this count as one, or the music would pump between them. */
  junta: 0.6,
  /** Seconds between two values of the curve. */
  passo: 0.01,
} as const;

/** How loud the music is between the clips, and under them. */
export interface GanhosDaMusica {
  entre: number;
  sob: number;
}

const SOBE_S = 0.6;
const DESCE_S = 1.8;

const blocosDeVoz = (falas: LinhaDoTempo['falas']) => {
  const blocos: { de: number; ate: number }[] = [];
  for (const { em, audio } of [...falas].sort((a, b) => a.em - b.em)) {
    const ultimo = blocos[blocos.length - 1];
    const ate = em + audio.duration;
    if (ultimo && em - ultimo.ate < ABAIXAR_MUSICA.junta) ultimo.ate = Math.max(ultimo.ate, ate);
    else blocos.push({ de: em, ate });
  }
  return blocos;
};

/** The music's gain from the start of the video to its end, as the renderer takes it: values evenly spread. */
export const curvaDaMusica = (
  { total, falas }: Pick<LinhaDoTempo, 'total' | 'falas'>,
  { entre, sob }: GanhosDaMusica,
): Float32Array<ArrayBuffer> => {
  const { antes, depois, passo } = ABAIXAR_MUSICA;
  const blocos = blocosDeVoz(falas);
  const curva = new Float32Array(Math.max(2, Math.ceil(total / passo) + 1));
  for (let i = 0; i < curva.length; i++) {
    const t = Math.min(total, i * passo);
    const abaixa = blocos.reduce(
      (k, { de, ate }) => Math.max(k, Math.min(1, (t - de + antes) / antes, (ate + depois - t) / depois)),
      0,
    );
    const pontas = Math.min(1, t / SOBE_S) * Math.min(1, (total - t) / DESCE_S);
    curva[i] = (entre - (entre - sob) * abaixa) * pontas;
  }
  return curva;
};

/**
 * A loud voice over music goes beyond what a file holds, and would crackle: then all of it is a little quieter.
 * Plain loops: there are millions of samples.
 */
const semEstourar = (som: AudioBuffer): AudioBuffer => {
  const canais = Array.from({ length: som.numberOfChannels }, (_, canal) => som.getChannelData(canal));
  let pico = 1;
  for (const amostras of canais)
    for (let i = 0; i < amostras.length; i++) pico = Math.max(pico, Math.abs(amostras[i] ?? 0));
  if (pico > 1)
    for (const amostras of canais) for (let i = 0; i < amostras.length; i++) amostras[i] = (amostras[i] ?? 0) / pico;
  return som;
};

/** The whole sound of the video. Without `ganhos` the music is the built-in track, at its one low level. */
export const mixar = (
  linha: Pick<LinhaDoTempo, 'total' | 'falas'>,
  trilha: AudioBuffer | null,
  ganhos: GanhosDaMusica | null,
): Promise<AudioBuffer> => {
  const { taxaAudio, ganhoMusica } = MOTOR_VIDEO;
  const { total, falas } = linha;
  const ctx = new OfflineAudioContext(2, Math.ceil(total * taxaAudio), taxaAudio);
  const tocar = (audio: AudioBuffer, saida: AudioNode, em: number, loop = false) => {
    const fonte = ctx.createBufferSource();
    fonte.buffer = audio;
    fonte.loop = loop;
    fonte.connect(saida);
    fonte.start(em);
  };
  if (trilha) {
    const volume = ctx.createGain();
    volume.connect(ctx.destination);
    if (ganhos) {
      volume.gain.setValueCurveAtTime(curvaDaMusica(linha, ganhos), 0, total);
    } else {
      volume.gain.setValueAtTime(0, 0);
      volume.gain.linearRampToValueAtTime(ganhoMusica, SOBE_S);
      volume.gain.setValueAtTime(ganhoMusica, Math.max(0.7, total - DESCE_S));
      volume.gain.linearRampToValueAtTime(0, total);
    }
    tocar(trilha, volume, 0, true);
  }
  for (const { em, audio } of falas) tocar(audio, ctx.destination, em);
  return ctx.startRendering().then(semEstourar);
};
