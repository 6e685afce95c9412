import { tocarMudo } from './audio';

/** A clip that hangs must not hold the TV. */
const TRECHO_MAX_MS = 45_000;

/**
 * The voice. A TV's browser is silent until somebody presses a key, so the page has one element for all clips,
 * which `destravar` opens inside that key press.
 */
export const criarSomDaTv = () => {
  const audio = new Audio();
  let acesso: 'fechado' | 'livre' | 'recusado' = 'fechado';
  /** Ends the wait for the clip that plays now. */
  let largar: (() => void) | null = null;

  const tocar = (url: string, volume: number): Promise<boolean> => {
    largar?.();
    return new Promise(responder => {
      const desistir = () => fim(false);
      const fim = (tocou: boolean) => {
        if (largar !== desistir) return;
        largar = null;
        clearTimeout(prazo);
        audio.pause();
        responder(tocou);
      };
      const prazo = setTimeout(() => fim(true), TRECHO_MAX_MS);
      largar = desistir;
      // A clip that cannot be played is skipped.
      audio.onended = audio.onerror = () => fim(true);
      audio.muted = false;
      audio.volume = Math.max(0, Math.min(1, volume / 100));
      audio.src = url;
      audio.play().then(
        () => {
          acesso = 'livre';
        },
        (erro: Error) => {
          // Any other error is the clip's own, and `onerror` hears of it too.
          if (erro.name !== 'NotAllowedError' || largar !== desistir) return;
          acesso = 'recusado';
          fim(false);
        },
      );
    });
  };

  return {
    destravar: async () => {
      if (acesso !== 'livre' && !largar && (await tocarMudo(audio))) acesso = 'livre';
    },
    /** Plays a clip. False when the browser refused it, or when another clip or `parar` came before its end. */
    tocar,
    parar: () => largar?.(),
    /** The browser refused the last clip. */
    bloqueado: () => acesso === 'recusado',
  };
};

export type NarradorDaTv = ReturnType<typeof criarSomDaTv>;
