import type { CameraDeFoto, LadoDaCamera } from '../aparelho/contrato';
import { criarVez } from './vez';

const FOTO = { largura: 360, altura: 420 };

/** Side and size are only wishes (`ideal`): a phone that cannot grant one still opens a camera. */
export const pedidoDaCamera = (lado: LadoDaCamera): MediaStreamConstraints => ({
  audio: false,
  video: {
    facingMode: { ideal: lado === 'FRONTAL' ? 'user' : 'environment' },
    width: { ideal: 1280 },
    height: { ideal: 960 },
  },
});

/** The largest centred part of a picture that has the photo's proportions. */
export const recorte = (largura: number, altura: number) => {
  const larga = Math.min(largura, Math.round((altura * FOTO.largura) / FOTO.altura));
  const alta = Math.min(altura, Math.round((largura * FOTO.altura) / FOTO.largura));
  return { x: Math.round((largura - larga) / 2), y: Math.round((altura - alta) / 2), larga, alta };
};

/** The torch is not in the published types yet. Some browsers list the states it can take, others say yes or no. */
type ComLanterna = MediaTrackCapabilities & { torch?: boolean | boolean[] };

const parar = (fluxo: MediaStream | null) => {
  for (const faixa of fluxo?.getTracks() ?? []) faixa.stop();
};

const criarCameraDeFoto = (midia: MediaDevices): CameraDeFoto => {
  let fluxo: MediaStream | null = null;
  let lado: LadoDaCamera = 'TRASEIRA';
  /** A redraw replaces the element, also while the camera is still opening: the newest one gets the picture. */
  let tela: HTMLVideoElement | null = null;
  /**
   * The camera that is being opened or flipped. There is never more than one such request: further calls wait for it.
   */
  let pedido: { vira: boolean; fim: Promise<void> } | null = null;
  /** Closing the camera takes a turn too: a request that is under way then comes too late. */
  const novaVez = criarVez();

  const faixaDeVideo = () => fluxo?.getVideoTracks().find(f => f.readyState === 'live');
  const aparelhoEmUso = () => faixaDeVideo()?.getSettings().deviceId;
  const soltar = () => {
    parar(fluxo);
    fluxo = null;
  };

  const receber = async (qual: LadoDaCamera, vale: () => boolean) => {
    const chegou = await midia.getUserMedia(pedidoDaCamera(qual));
    if (!vale()) return parar(chegou);
    fluxo = chegou;
    lado = qual;
  };

  const trocarDeLado = async (vale: () => boolean) => {
    const antes = lado;
    const aparelho = aparelhoEmUso();
    // Most phones open one camera at a time.
    soltar();
    try {
      await receber(antes === 'TRASEIRA' ? 'FRONTAL' : 'TRASEIRA', vale);
    } catch {
      if (vale()) await receber(antes, vale);
    }
    // A device with one camera grants every wish with the same one.
    if (aparelho && aparelho === aparelhoEmUso()) lado = antes;
  };

  const pedir = (vira: boolean) => {
    const vale = novaVez();
    const fim = (vira ? trocarDeLado(vale) : receber('TRASEIRA', vale))
      .catch(falha => {
        // Nobody waits any more for a camera that was closed meanwhile.
        if (vale()) throw falha;
      })
      .finally(() => {
        if (vale()) pedido = null;
      });
    pedido = { vira, fim };
    return fim;
  };

  const mostrar = async () => {
    if (!tela || !fluxo) return;
    if (tela.srcObject !== fluxo) tela.srcObject = fluxo;
    // The element plays by itself; a refusal here is the browser's way to say that it already does, or is gone.
    await tela.play().catch(() => {});
  };

  const temLanterna = () => {
    try {
      const capacidades: ComLanterna | undefined = faixaDeVideo()?.getCapabilities();
      return [capacidades?.torch].flat().includes(true);
    } catch {
      return false;
    }
  };

  return {
    lado: () => lado,
    temLanterna,

    abrir: async video => {
      tela = video;
      if (pedido) await pedido.fim;
      // A phone that was locked or put away has ended the track: that stream shows nothing any more.
      else if (!faixaDeVideo()) {
        soltar();
        await pedir(false);
      }
      await mostrar();
    },

    virar: async video => {
      tela = video;
      if (pedido && !pedido.vira) await pedido.fim;
      // Closed while it was still opening: nothing is left to flip.
      if (!tela) return lado;
      await (pedido?.fim ?? pedir(true));
      await mostrar();
      return lado;
    },

    lanterna: async ligada => {
      const faixa = faixaDeVideo();
      if (!faixa || !temLanterna()) return false;
      const ajuste: MediaTrackConstraintSet & { torch: boolean } = { torch: ligada };
      try {
        await faixa.applyConstraints({ advanced: [ajuste] });
        return ligada;
      } catch {
        return false;
      }
    },

    tirar: async video => {
      // Before the first picture a drawing would be black, and would replace the photo the store has.
      if (video.readyState < HTMLMediaElement.HAVE_CURRENT_DATA) return '';
      const folha = document.createElement('canvas');
      folha.width = FOTO.largura;
      folha.height = FOTO.altura;
      const pincel = folha.getContext('2d');
      if (!pincel) return '';
      const { x, y, larga, alta } = recorte(video.videoWidth || 640, video.videoHeight || 480);
      pincel.drawImage(video, x, y, larga, alta, 0, 0, FOTO.largura, FOTO.altura);
      return folha.toDataURL('image/jpeg', 0.82);
    },

    fechar: () => {
      novaVez();
      soltar();
      pedido = null;
      tela = null;
      lado = 'TRASEIRA';
    },
  };
};

/** The one camera for photos taken inside the app; null where pages may not use cameras. */
export const cameraDeFotoNoNavegador = (): CameraDeFoto | null =>
  'mediaDevices' in navigator ? criarCameraDeFoto(navigator.mediaDevices) : null;

/** To be called after each redraw: a camera whose picture (`data-camera`) nobody can see any more must not stay on. */
export const fecharCameraSemVideo = (raiz: ParentNode, camera: CameraDeFoto | undefined): void => {
  if (!raiz.querySelector('[data-camera]')) camera?.fechar();
};
