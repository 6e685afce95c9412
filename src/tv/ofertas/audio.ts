// What the voice and the music share: an element that plays only what a browser lets it.

/** One silent sample. */
const AUDIO_MUDO = 'data:audio/wav;base64,UklGRiYAAABXQVZFZm10IBAAAAABAAEAQB8AAIA+AAACABAAZGF0YQIAAAAAAA==';

/** Inside a key press it opens the element for all that it plays later. False: not this time. */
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

/** In seconds; null where the browser cannot tell. */
export const duracaoDoAudio = (url: string): Promise<number | null> =>
  new Promise(responder => {
    const audio = new Audio();
    const fim = () => {
      const { duration } = audio;
      audio.onloadedmetadata = audio.onerror = null;
      // Else the browser keeps its decoder.
      audio.removeAttribute('src');
      audio.load();
      responder(Number.isFinite(duration) && duration > 0 ? duration : null);
    };
    audio.preload = 'metadata';
    audio.onloadedmetadata = audio.onerror = fim;
    audio.src = url;
  });
