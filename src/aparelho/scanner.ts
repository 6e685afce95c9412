import type { BarcodeFormat } from '@capacitor-mlkit/barcode-scanning';
import { codigoLido } from '../kit/codigos';
import type { CameraDeLeitura, ParaQueLer } from './contrato';
import { temPlugin } from './ponte';

type Formato = `${BarcodeFormat}`;

const FORMATOS_CHAVE: readonly Formato[] = ['CODE_128'];
const FORMATOS_ENTREGA: readonly Formato[] = ['EAN_13', 'EAN_8', 'UPC_A', 'UPC_E', 'CODE_128'];
/** ITF is the case code of a shipping box; Code 128 the store's own shelf labels. */
const FORMATOS_PRODUTO: readonly Formato[] = ['EAN_13', 'EAN_8', 'UPC_A', 'UPC_E', 'ITF', 'CODE_128'];

export const formatosDaLeitura = (para?: ParaQueLer): readonly Formato[] => {
  switch (para) {
    case 'CHAVE':
      return FORMATOS_CHAVE;
    case 'ENTREGA':
      return FORMATOS_ENTREGA;
    default:
      return FORMATOS_PRODUTO;
  }
};

/** The plugin takes only members of its own enumeration, and that comes with its package, which is loaded here. */
const carregar = async (formatos: readonly Formato[]) => {
  const { BarcodeFormat, BarcodeScanner } = await import('@capacitor-mlkit/barcode-scanning');
  const todos = Object.values(BarcodeFormat);
  return { BarcodeScanner, formats: formatos.flatMap(f => todos.filter(t => t === f)) };
};

const escanear = async (formatos: readonly Formato[], autoZoom: boolean) => {
  try {
    const { BarcodeScanner, formats } = await carregar(formatos);
    if (!(await BarcodeScanner.isGoogleBarcodeScannerModuleAvailable()).available) {
      // The phone downloads its reader on first use. Until that is there the person finds no code, and tries again.
      await BarcodeScanner.installGoogleBarcodeScannerModule();
      return null;
    }
    const { barcodes } = await BarcodeScanner.scan({ formats, autoZoom });
    return barcodes[0]?.rawValue ?? null;
  } catch {
    return null;
  }
};

/** The phone's own scanner; null outside the package. */
export const cameraDoAparelho = async (): Promise<Required<CameraDeLeitura> | null> => {
  if (!(await temPlugin('BarcodeScanner'))) return null;
  // No page can close the phone's scanner, so its code is only no longer waited for.
  let fechar = () => {};
  const ateFechar = (lido: Promise<string | null>) => {
    const fechada = new Promise<string>(responder => {
      fechar = () => responder('');
    });
    return Promise.race([lido, fechada]);
  };
  return {
    ler: async (para, salvo) => {
      const lido = await ateFechar(escanear(formatosDaLeitura(para), true));
      return lido && salvo && codigoLido(lido).codigo === salvo ? '' : lido;
    },
    lerQr: () => ateFechar(escanear(['QR_CODE'], false)),
    fechar: () => fechar(),
  };
};

/** The phone reports only frames with a code. After this long without a report no code was in front of the camera. */
const SEM_CODIGO_MS = 1000;

/**
 * Reads delivery labels one after another behind the page. A label held in front of the camera counts
 * once; the same one counts again after the camera has seen none. Returns the function that stops it.
 */
export const iniciarLeitorEntrega = async (
  aoLer: (codigo: string) => void,
  pagina: { body: { classList: Pick<DOMTokenList, 'add' | 'remove'> } } = document,
): Promise<() => Promise<void>> => {
  if (!(await temPlugin('BarcodeScanner')))
    throw new Error('Leitor contínuo disponível no APK. Neste aparelho, digite o código.');
  const { BarcodeScanner, formats } = await carregar(['QR_CODE', ...FORMATOS_ENTREGA]);
  if ((await BarcodeScanner.requestPermissions()).camera !== 'granted')
    throw new Error('Libere a câmera para ler os volumes.');

  let ultimo = '';
  let visto = 0;
  const ouvinte = await BarcodeScanner.addListener('barcodesScanned', ({ barcodes }) => {
    const codigo = barcodes[0]?.rawValue ?? '';
    const agora = performance.now();
    const continua = codigo === ultimo && agora - visto < SEM_CODIGO_MS;
    ultimo = codigo;
    visto = agora;
    if (codigo && !continua) aoLer(codigo);
  });
  // The camera's picture is drawn behind the page, which the style sheet makes transparent.
  pagina.body.classList.add('en-camera-ativa');
  const fechar = async () => {
    pagina.body.classList.remove('en-camera-ativa');
    await ouvinte.remove();
  };

  try {
    await BarcodeScanner.startScan({ formats });
  } catch (falha) {
    await fechar();
    throw falha;
  }
  return async () => {
    await BarcodeScanner.stopScan().catch(() => {});
    await fechar();
  };
};
