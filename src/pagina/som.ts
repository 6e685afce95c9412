interface Ambiente {
  navigator?: { vibrate?(padrao: number[]): boolean };
  AudioContext?: new () => AudioContext;
}

/** One audio context for the life of the page: browsers allow only a few. */
let audio: AudioContext | null = null;

const tocar = (contexto: AudioContext, frequencia: number, inicio: number) => {
  const tom = contexto.createOscillator();
  const volume = contexto.createGain();
  tom.type = 'sine';
  tom.frequency.value = frequencia;
  volume.gain.setValueAtTime(0.0001, inicio);
  volume.gain.exponentialRampToValueAtTime(0.15, inicio + 0.02);
  volume.gain.exponentialRampToValueAtTime(0.0001, inicio + 0.16);
  tom.connect(volume).connect(contexto.destination);
  tom.start(inicio);
  tom.stop(inicio + 0.18);
};

const soar = ({ AudioContext }: Ambiente) => {
  try {
    if (!AudioContext) return false;
    audio ??= new AudioContext();
    // The system starts it suspended until the page was touched; a call or a locked screen stops it again.
    if (audio.state !== 'running') audio.resume().catch(() => {});
    tocar(audio, 740, audio.currentTime);
    tocar(audio, 990, audio.currentTime + 0.2);
    return true;
  } catch {
    return false;
  }
};

const vibrar = ({ navigator }: Ambiente) => {
  try {
    return navigator?.vibrate?.([120, 80, 120]) === true;
  } catch {
    return false;
  }
};

/** Something new needs a person: two short tones and a vibration, each on its own. */
export const avisarPedidoNovo = (ambiente: Ambiente = globalThis) => ({
  vibrou: vibrar(ambiente),
  som: soar(ambiente),
});
