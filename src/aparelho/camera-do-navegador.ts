import '../estilos/leitura.css';
import { codigoLido } from '../kit/codigos';
import { espera } from '../kit/espera';
import type { CameraDeLeitura, ParaQueLer } from './contrato';
import { abrirDecodificador, type LerQuadro } from './decodificador';
import type { Procura } from './decodificador.worker';

const LIMITE_MS = 60_000;
/** How long the line under the aim still speaks of the saved product after the last picture that showed its code. */
const JA_SALVO_MS = 2000;

interface TipoDeLeitura {
  rotulo: string;
  aponte: string;
  mira: 'quadrada' | 'larga';
  procura: Procura;
  /** The camera is asked for pictures of this width; larger ones are made smaller before the search. */
  largura: 1280 | 1920;
  pausaMs: number;
  /** When the camera does not open, the reading ends without a word about it. */
  calada?: true;
}
const PRODUTO: TipoDeLeitura = {
  rotulo: 'Ler código de barras',
  aponte: 'Aponte para o código de barras do produto',
  mira: 'larga',
  procura: {
    barras: ['EAN13', 'EAN8', 'UPCA', 'UPCE', 'Code128', 'Code39Std', 'ITF'],
    quadrados: ['QRCode', 'DataMatrix'],
    qual: 'barras-antes',
  },
  largura: 1280,
  pausaMs: 200,
};
const ENTREGA: TipoDeLeitura = { ...PRODUTO, procura: { ...PRODUTO.procura, qual: 'na-mira' } };
/**
 * An invoice's barcode holds 44 digits: in a smaller picture its thinnest bars are lost. To search for one format
 * takes less than half the time that all of them take.
 */
const CHAVE: TipoDeLeitura = {
  ...PRODUTO,
  aponte: 'Aponte para o código de barras da nota',
  procura: { barras: ['Code128'], quadrados: [], qual: 'barras-antes' },
  largura: 1920,
};
const PARA: Partial<Record<ParaQueLer, TipoDeLeitura>> = { CHAVE, ENTREGA };
const QR: TipoDeLeitura = {
  rotulo: 'Ler QR Code',
  aponte: 'Aponte para o QR Code',
  mira: 'quadrada',
  procura: { barras: [], quadrados: ['QRCode'], qual: 'qualquer' },
  largura: 1280,
  pausaMs: 200,
};
const QR_DA_DERVONA: TipoDeLeitura = {
  ...QR,
  rotulo: 'Ler o QR da Dervona',
  aponte: 'Aponte para o QR da Dervona',
  pausaMs: 160,
  calada: true,
};

const JA_SALVO = 'Este produto já foi salvo. Para contar mais um, toque em Cancelar e em Bipar.';
const SEM_CAPTURA =
  'A câmera exige uma conexão HTTPS e um navegador compatível. Abra o aplicativo pelo Safari no endereço seguro da ARUVÉ.';
const SEM_DECODIFICADOR = 'O leitor ainda não foi carregado. Atualize o aplicativo e tente novamente.';
const NAO_AUTORIZADA =
  'A câmera não foi autorizada. No Safari, abra os ajustes deste site e permita a câmera. Depois tente novamente.';
const OCUPADA = 'A câmera está ocupada ou indisponível. Feche outros aplicativos que usam a câmera e tente novamente.';
const FALHAS: Readonly<Record<string, string>> = {
  NotAllowedError: NAO_AUTORIZADA,
  SecurityError: NAO_AUTORIZADA,
  NotFoundError: 'Nenhuma câmera foi encontrada neste aparelho.',
  NotReadableError: OCUPADA,
  AbortError: OCUPADA,
};

const mensagemDaCamera = (falha: unknown) =>
  (falha instanceof Error && FALHAS[falha.name]) ||
  'Não foi possível abrir a câmera. Confira a permissão da câmera e tente novamente pelo Safari.';

const temCaptura = () => 'mediaDevices' in navigator;
const pedirCamera = ({ largura }: TipoDeLeitura) =>
  navigator.mediaDevices.getUserMedia({
    video: { facingMode: 'environment', width: { ideal: largura }, height: { ideal: (largura * 9) / 16 } },
  });

/** A native dialog: nothing behind it can be tapped, and when it closes the focus goes back to where it was. */
const abrirCamada = ({ rotulo, mira }: TipoDeLeitura) => {
  const camada = Object.assign(document.createElement('dialog'), { className: 'leitura' });
  const video = Object.assign(document.createElement('video'), { muted: true, playsInline: true });
  const alvo = Object.assign(document.createElement('div'), { className: `mira ${mira}` });
  const situacao = Object.assign(document.createElement('p'), {
    textContent: 'Autorize a câmera quando o iPhone solicitar.',
  });
  const botao = Object.assign(document.createElement('button'), {
    type: 'button',
    className: 'b claro',
    textContent: 'Cancelar',
    autofocus: true,
  });
  camada.setAttribute('aria-label', rotulo);
  situacao.setAttribute('role', 'status');
  camada.append(video, alvo, situacao, botao);
  document.body.append(camada);
  camada.showModal();
  return { camada, video, alvo, situacao, botao };
};

const mostrar = async (
  pedido: Promise<MediaStream>,
  video: HTMLVideoElement,
  fim: AbortSignal,
  aoPerder: () => void,
) => {
  const fluxo = await pedido;
  const soltar = () => {
    for (const faixa of fluxo.getTracks()) faixa.stop();
    video.srcObject = null;
  };
  // The person may have given up before the camera came.
  if (fim.aborted) return soltar();
  fim.addEventListener('abort', soltar);
  for (const faixa of fluxo.getTracks()) faixa.addEventListener('ended', aoPerder);
  video.srcObject = fluxo;
  await video.play();
};

const criarFotografo = (video: HTMLVideoElement, largura: number) => {
  const tela = document.createElement('canvas');
  const pincel = tela.getContext('2d', { willReadFrequently: true });
  return () => {
    if (!pincel || !video.videoWidth || video.readyState < video.HAVE_CURRENT_DATA) return null;
    const escala = Math.min(1, largura / video.videoWidth);
    tela.width = Math.round(video.videoWidth * escala);
    tela.height = Math.round(video.videoHeight * escala);
    pincel.drawImage(video, 0, 0, tela.width, tela.height);
    return pincel.getImageData(0, 0, tela.width, tela.height);
  };
};

const procurar = async (
  video: HTMLVideoElement,
  lerQuadro: LerQuadro,
  { largura, pausaMs }: TipoDeLeitura,
  fim: AbortSignal,
  serve: (codigos: readonly string[]) => boolean,
) => {
  const fotografar = criarFotografo(video, largura);
  while (!fim.aborted) {
    const quadro = fotografar();
    const codigos = quadro ? await lerQuadro(quadro) : [];
    if (codigos[0] && serve(codigos)) return codigos[0];
    await espera(pausaMs);
  }
  return null;
};

/**
 * One reading from tap to code, unless `fechada` ends it before. Call it inside the tap: some browsers ask for the camera
 * only then.
 */
const lerComCamera = (tipo: TipoDeLeitura, fechada?: AbortSignal, salvo?: string) =>
  new Promise<string | null>(responder => {
    const { camada, video, alvo, situacao, botao } = abrirCamada(tipo);
    // One signal ends the camera, the decoder and the time limit together.
    const lendo = new AbortController();
    const fim = lendo.signal;
    /** What a reading without a code answers. Who was told that the product is saved already needs no complaint. */
    let semCodigo: '' | null = null;

    const terminar = (codigo: string | null = semCodigo) => {
      lendo.abort();
      document.removeEventListener('visibilitychange', aoEsconder);
      camada.close();
      camada.remove();
      responder(codigo);
    };
    const falhar = (mensagem: string) => {
      if (fim.aborted) return;
      if (tipo.calada) return terminar();
      lendo.abort();
      alvo.remove();
      situacao.textContent = mensagem;
      botao.textContent = 'Voltar';
    };
    const aoEsconder = () => {
      if (document.hidden) terminar();
    };
    document.addEventListener('visibilitychange', aoEsconder);
    camada.addEventListener('close', () => terminar());
    botao.addEventListener('click', () => terminar());
    fechada?.addEventListener('abort', () => terminar(''));

    let aindaSalvo: ReturnType<typeof setTimeout> | undefined;
    fim.addEventListener('abort', () => clearTimeout(aindaSalvo));
    /** Written only when it is another text: a screen reader would read it out again with every picture. */
    const dizer = (texto: string) => {
      if (situacao.textContent !== texto) situacao.textContent = texto;
    };
    const serve = (codigos: readonly string[]) => {
      if (salvo === undefined || !codigos.some(c => codigoLido(c).codigo === salvo)) return true;
      semCodigo = '';
      dizer(JA_SALVO);
      // The next product may take a while to be read: the person must not think that it is saved too.
      clearTimeout(aindaSalvo);
      aindaSalvo = setTimeout(dizer, JA_SALVO_MS, tipo.aponte);
      return false;
    };

    const ler = async () => {
      if (!temCaptura()) return falhar(SEM_CAPTURA);
      const camera = pedirCamera(tipo);
      const limite = setTimeout(terminar, LIMITE_MS);
      fim.addEventListener('abort', () => clearTimeout(limite));
      const decodificador = abrirDecodificador(tipo.procura, fim).catch(() => falhar(SEM_DECODIFICADOR));
      try {
        await mostrar(camera, video, fim, () => falhar(OCUPADA));
      } catch (falha) {
        return falhar(mensagemDaCamera(falha));
      }
      if (fim.aborted) return;
      situacao.textContent = tipo.aponte;
      const lerQuadro = await decodificador;
      const codigo = lerQuadro && (await procurar(video, lerQuadro, tipo, fim, serve));
      if (codigo) terminar(codigo);
    };
    void ler();
  });

/** Reads codes with the browser's own camera. One reading at a time: a second call gets the first one's answer. */
export const cameraDoNavegador = (): Required<CameraDeLeitura> => {
  let aberta: Promise<string | null> | null = null;
  let saida = new AbortController();
  const fechar = () => saida.abort();
  // A notice was tapped: what it opens would stand behind the camera.
  navigator.serviceWorker?.addEventListener('message', fechar);

  const abrir = (tipo: TipoDeLeitura, salvo?: string) => {
    if (aberta) return aberta;
    saida = new AbortController();
    aberta = lerComCamera(tipo, saida.signal, salvo).finally(() => {
      aberta = null;
    });
    return aberta;
  };
  return { ler: (para, salvo) => abrir((para && PARA[para]) ?? PRODUTO, salvo), lerQr: () => abrir(QR), fechar };
};

/** Reads QR codes only, and says nothing when the camera does not open. Null where the browser gives no camera. */
export const leitorDeQrDoNavegador = () => (temCaptura() ? () => lerComCamera(QR_DA_DERVONA) : null);
