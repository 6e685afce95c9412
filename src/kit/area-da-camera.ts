import '../estilos/camera.css';
import type { CameraDeFoto } from '../aparelho/contrato';
import { esc, html, type Marcacao } from './marcacao';
import { svg } from './visoes';

export const FRASES_DA_CAMERA = {
  naoAbriu: 'A câmera não abriu. Confira a permissão da câmera.',
  umaSo: 'Este aparelho só tem uma câmera.',
  semCamera: 'Este aparelho não abre a câmera no App.',
} as const;

/**
 * The camera's picture with its buttons. `data-vivo` keeps redraws away: the picture goes on running, and the buttons
 * stay as `ajustarBotoesDaCamera` has set them.
 */
export const areaDaCamera = (idVideo: string, prefixo: string): Marcacao => html`
  <div class="camera" data-vivo="${esc(idVideo)}">
    <video id="${esc(idVideo)}" data-camera autoplay playsinline muted></video>
    <button type="button" data-acao="${esc(prefixo)}-cam-virar" aria-label="Virar câmera" title="Virar câmera">${svg('virar-camera')}</button>
    <button type="button" data-acao="${esc(prefixo)}-cam-luz" aria-label="Lanterna" title="Lanterna" aria-pressed="false" hidden>${svg('lanterna')}</button>
  </div>`;

type Raiz = ParentNode | null | undefined;

const botao = (raiz: Raiz, prefixo: string, nome: 'virar' | 'luz') =>
  raiz?.querySelector<HTMLButtonElement>(`[data-acao="${prefixo}-cam-${nome}"]`);

export const ajustarBotoesDaCamera = (raiz: Raiz, prefixo: string, camera: CameraDeFoto, luz = false): void => {
  const temLuz = camera.temLanterna();
  const daLuz = botao(raiz, prefixo, 'luz');
  if (daLuz) {
    daLuz.hidden = !temLuz;
    daLuz.ariaPressed = String(temLuz && luz);
  }
  const deVirar = botao(raiz, prefixo, 'virar');
  if (deVirar) deVirar.hidden = !camera.virar;
};

/** Switches between front and back camera. With `IGUAL` the device has only one: the button says so and goes away. */
export const virarACamera = async (
  raiz: Raiz,
  prefixo: string,
  camera: CameraDeFoto,
  video: HTMLVideoElement,
): Promise<'VIROU' | 'IGUAL' | 'FALHOU'> => {
  const antes = camera.lado();
  try {
    await camera.virar?.(video);
  } catch {
    return 'FALHOU';
  }
  // The new stream starts with its torch off.
  ajustarBotoesDaCamera(raiz, prefixo, camera);
  if (camera.lado() !== antes) return 'VIROU';
  const deVirar = botao(raiz, prefixo, 'virar');
  if (deVirar) {
    deVirar.hidden = true;
    deVirar.title = FRASES_DA_CAMERA.umaSo;
  }
  return 'IGUAL';
};

/** Switches the torch and answers whether it is on now. */
export const alternarALanterna = async (raiz: Raiz, prefixo: string, camera: CameraDeFoto): Promise<boolean> => {
  const acesa = botao(raiz, prefixo, 'luz')?.ariaPressed === 'true';
  const luz = (await camera.lanterna?.(!acesa)) ?? false;
  ajustarBotoesDaCamera(raiz, prefixo, camera, luz);
  return luz;
};
