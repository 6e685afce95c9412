import { BYTES_DO_MOTOR, MODELO } from 'virtual:silueta';
import carregador from 'onnxruntime-web/ort-wasm-simd-threaded.mjs?url';
import motor from 'onnxruntime-web/ort-wasm-simd-threaded.wasm?url';
import { env, InferenceSession, Tensor } from 'onnxruntime-web/wasm';
import { baixar } from './baixar';
import {
  type Avaliacao,
  avaliarMascara,
  enquadrar,
  entradaDoModelo,
  FOTO_LADO,
  LADO_MODELO,
  mascaraDaSaida,
  medirMascara,
  reduzirAteCaber,
} from './silhueta';

/*
 * This worker makes the finished photo out of the camera's picture. That takes a cheap phone many seconds, so it has a
 * thread of its own. A thread in which the runtime has failed to load cannot load it again: `tratador.ts` then ends it.
 */

export interface FotoTratada {
  /** The photo as data addresses: what was photographed (`antes`), and what the catalogue would show (`depois`). */
  antes: string;
  depois: string;
  /** A small copy of `depois`, for lists. */
  miniatura: string;
  /** The photo as it is saved; null for one that the store would find too large. */
  base64: string | null;
  avaliacao: Avaliacao;
}

export interface PedidoDeFoto {
  n: number;
  quadro: VideoFrame | ImageBitmap;
}
/** First how much of the one large download is there, in bytes. Then each photo, with the number of its request. */
export type RespostaDoFundo = { tem: number; total: number } | { n: number; foto: FotoTratada } | { falhou: string };

const responder = (resposta: RespostaDoFundo) => postMessage(resposta);

// ---- runtime and network ----

const carregar = async () => {
  const arquivos = [{ url: motor, bytes: BYTES_DO_MOTOR }, ...MODELO];
  const prontos = await baixar(arquivos, (tem, total) => responder({ tem, total }));
  env.logLevel = 'error';
  env.wasm.wasmBinary = await new Blob(prontos.slice(0, 1)).arrayBuffer();
  // A runtime that never gets ready would hold up every later photo.
  env.wasm.initTimeout = 60_000;
  env.wasm.wasmPaths = { mjs: new URL(carregador, location.href).href };
  // Threads share memory, which a browser allows only to isolated pages.
  env.wasm.numThreads = crossOriginIsolated ? Math.max(1, Math.min(4, navigator.hardwareConcurrency || 1)) : 1;
  return InferenceSession.create(await new Blob(prontos.slice(1)).arrayBuffer(), { executionProviders: ['wasm'] });
};

const separar = async (sessao: InferenceSession, rgba: ImageData) => {
  const [entrada = '', saida = ''] = [sessao.inputNames[0], sessao.outputNames[0]];
  const foto = new Tensor('float32', entradaDoModelo(rgba.data), [1, 3, LADO_MODELO, LADO_MODELO]);
  const { [saida]: respostas } = await sessao.run({ [entrada]: foto }, [saida]);
  if (!(respostas?.data instanceof Float32Array)) throw new Error('no mask');
  return mascaraDaSaida(respostas.data);
};

// ---- drawing ----

const MAIOR_QUADRADO = 1280;
const LADO_DO_ANTES = 240;
const LADO_DA_MINIATURA = 96;

const folha = (lado: number) => {
  const tela = new OffscreenCanvas(lado, lado);
  const pincel = tela.getContext('2d');
  if (!pincel) throw new Error('no drawing surface');
  pincel.imageSmoothingQuality = 'high';
  return { tela, pincel };
};

/** Copies the middle of the frame, and gives the frame back to the camera at once, which has only few of them. */
const quadradoDoMeio = (quadro: VideoFrame | ImageBitmap) => {
  const [largura, altura] =
    'displayWidth' in quadro ? [quadro.displayWidth, quadro.displayHeight] : [quadro.width, quadro.height];
  const lado = Math.min(largura, altura);
  const final = Math.min(lado, MAIOR_QUADRADO);
  const { tela, pincel } = folha(final);
  pincel.drawImage(quadro, (largura - lado) / 2, (altura - lado) / 2, lado, lado, 0, 0, final, final);
  quadro.close();
  return tela;
};

const reduzir = (quadrado: OffscreenCanvas, lado: number) => {
  const { tela, pincel } = folha(lado);
  pincel.drawImage(quadrado, 0, 0, lado, lado);
  return { tela, pincel };
};

/** Cuts the product out: each point keeps its colour, and is as opaque as it belongs to the product. */
const recortar = (quadrado: OffscreenCanvas, mascara: Uint8ClampedArray) => {
  const pontos = new ImageData(LADO_MODELO, LADO_MODELO);
  for (const [i, valor] of mascara.entries()) pontos.data[i * 4 + 3] = valor;
  const molde = folha(LADO_MODELO);
  molde.pincel.putImageData(pontos, 0, 0);
  const recorte = reduzir(molde.tela, quadrado.width);
  recorte.pincel.globalCompositeOperation = 'source-in';
  recorte.pincel.drawImage(quadrado, 0, 0);
  return recorte.tela;
};

const sobreBranco = (recorte: OffscreenCanvas, { x, y, lado }: ReturnType<typeof enquadrar>) => {
  const { tela, pincel } = folha(FOTO_LADO);
  pincel.fillStyle = '#fff';
  pincel.fillRect(0, 0, FOTO_LADO, FOTO_LADO);
  pincel.drawImage(recorte, x, y, lado, lado);
  return tela;
};

const JPEG = 'data:image/jpeg;base64,';

/** Only workers may read files without a promise. The types here are those of a page, which lack this class. */
declare const FileReaderSync: new () => { readAsDataURL(dados: Blob): string };

const codificar = async (tela: OffscreenCanvas, quality: number) => {
  const url = new FileReaderSync().readAsDataURL(await tela.convertToBlob({ type: 'image/jpeg', quality }));
  if (!url.startsWith(JPEG)) throw new Error('no JPEG');
  return url.slice(JPEG.length);
};

// ---- one photo ----

const tratarQuadrado = async (sessao: InferenceSession, quadrado: OffscreenCanvas): Promise<FotoTratada> => {
  const pequeno = reduzir(quadrado, LADO_MODELO).pincel.getImageData(0, 0, LADO_MODELO, LADO_MODELO);
  const mascara = await separar(sessao, pequeno);
  const medida = medirMascara(mascara);
  const pronta = sobreBranco(recortar(quadrado, mascara), enquadrar(medida.caixa));
  const base64 = await reduzirAteCaber(qualidade => codificar(pronta, qualidade));
  return {
    antes: JPEG + (await codificar(reduzir(quadrado, LADO_DO_ANTES).tela, 0.8)),
    depois: JPEG + (base64 ?? (await codificar(pronta, 0.5))),
    miniatura: JPEG + (await codificar(reduzir(pronta, LADO_DA_MINIATURA).tela, 0.8)),
    base64,
    avaliacao: avaliarMascara(medida),
  };
};

const desistir = (falha: unknown) => responder({ falhou: String(falha) });

const carregada = carregar();
carregada.catch(desistir);

/** The runtime does one photo at a time: the others wait here. */
let fila = Promise.resolve();
addEventListener('message', ({ data: { n, quadro } }: MessageEvent<PedidoDeFoto>) => {
  try {
    const quadrado = quadradoDoMeio(quadro);
    fila = fila
      .then(async () => responder({ n, foto: await tratarQuadrado(await carregada, quadrado) }))
      .catch(desistir);
  } catch (falha) {
    desistir(falha);
  }
});
