// What the voice and the music share. A browser lets an audio element play only after somebody has pressed a key.

/** One silent sample. */
const AUDIO_MUDO = 'data:audio/wav;base64,UklGRiYAAABXQVZFZm10IBAAAAABAAEAQB8AAIA+AAACABAAZGF0YQIAAAAAAA==';

/** Called inside a key press, so that the browser lets the element play later, too. False when it still refuses. */
export const tocarMudo = async (audio: HTMLAudioElement): Promise<boolean> => {
  audio.muted = true;
  audio.src = AUDIO_MUDO;
  try {
    await audio.play();
    audio.pause();
    return true;
  } catch {
    return false;
  } finally {
    audio.muted = false;
  }
};

/** The length of a sound in seconds; null where the browser cannot tell. */
export const duracaoDoAudio = (url: string): Promise<number | null> =>
  new Promise(responder => {
    const audio = new Audio();
    const fim = () => {
      const { duration } = audio;
      audio.onloadedmetadata = audio.onerror = null;
      // Without this the browser would keep the decoder of this element.
      audio.removeAttribute('src');
      audio.load();
      responder(Number.isFinite(duration) && duration > 0 ? duration : null);
    };
    audio.preload = 'metadata';
    audio.onloadedmetadata = audio.onerror = fim;
    audio.src = url;
  });
