import type { ContextoDoControle } from '../../casca/contrato';
import { ajustarBotoesDaCamera, alternarALanterna, FRASES_DA_CAMERA, virarACamera } from '../../kit/area-da-camera';
import { naoDeu } from '../../kit/aviso';
import type { FotoDoCliente } from '../../porta/cliente';
import type { Retrato } from './estado';

const JPEG = 'data:image/jpeg;base64,';
export const fotoDaUrl = (url: string): FotoDoCliente => ({ mime: 'image/jpeg', dataBase64: url.slice(JPEG.length) });

/**
 * Consent and camera, the same in a customer's form and where the back office has asked for a photo: only the
 * prefix of their actions differs, and what is done with the shot.
 */
export const criarRetrato = (
  { casca, opcoes, raiz, desenhar }: Pick<ContextoDoControle, 'casca' | 'opcoes' | 'raiz' | 'desenhar'>,
  prefixo: 'cli' | 'cr',
  aberto: () => Retrato | null,
) => {
  const camera = opcoes.cameraDeFoto;
  const video = () => raiz.querySelector<HTMLVideoElement>(`#${prefixo}-camera`);
  /** The video whose camera buttons are set. That is done once for each: the person may have changed them since. */
  let ajustado: HTMLVideoElement | null = null;

  const avisar = (frase: string) => {
    casca.aviso = naoDeu(frase);
    desenhar();
  };

  const fechar = () => {
    const r = aberto();
    if (!r?.camera) return;
    camera?.fechar();
    r.camera = false;
  };

  const naoAbriu = () => {
    fechar();
    avisar(FRASES_DA_CAMERA.naoAbriu);
  };

  const abrir = () => {
    const r = aberto();
    if (!r?.autorizou || r.camera) return;
    if (!camera) return avisar(FRASES_DA_CAMERA.semCamera);
    r.camera = true;
    desenhar();
    raiz.querySelector(`[data-acao="${prefixo}-foto-tirar"]`)?.scrollIntoView({ block: 'nearest' });
  };

  return {
    abrir,
    fechar,
    autorizar: (autorizou: boolean) => {
      const r = aberto();
      if (r) r.autorizou = autorizou;
      desenhar();
    },
    virar: async () => {
      const tela = video();
      if (camera && tela && (await virarACamera(raiz, prefixo, camera, tela)) === 'FALHOU') naoAbriu();
    },
    luz: () => {
      if (camera && video()) void alternarALanterna(raiz, prefixo, camera);
    },

    /** The photo as a data URL, or null if it failed. Either way the next one needs the customer's consent again. */
    tirar: async (): Promise<string | null> => {
      const r = aberto();
      const tela = video();
      if (!camera || !tela || !r?.autorizou) return null;
      r.autorizou = false;
      const url = await camera.tirar(tela).catch(() => '');
      camera.fechar();
      r.camera = false;
      if (url.startsWith(JPEG)) return url;
      avisar('Não deu para tirar a foto. Tente de novo.');
      return null;
    },

    /**
     * After each redraw: shows the camera's picture in the video that is on the page now. Also starts the camera again
     * when the phone has stopped it, as it does when it is put away.
     */
    montar: () => {
      const tela = video();
      if (!tela || !camera) {
        ajustado = null;
        return;
      }
      camera.abrir(tela).then(
        () => {
          if (ajustado !== tela) ajustarBotoesDaCamera(raiz, prefixo, camera);
          ajustado = tela;
        },
        () => video() === tela && naoAbriu(),
      );
    },
  };
};
