import { carregarLetras } from '../src/video/letras.ts';
import { linhaDoTempo } from '../src/video/linha.ts';
import type { PlanoDoVideo } from '../src/video/plano.ts';
import { desenharQuadro } from '../src/video/quadro.ts';

/** What the journeys of the offers video's engine call inside the page. */
export { esquecerCamadas } from '../src/video/camadas.ts';
export { desmascarar } from '../src/video/mascara.ts';
export { mixar } from '../src/video/som.ts';
export { vozDaCena } from '../src/video/voz.ts';

export interface Pedido {
  plan: PlanoDoVideo;
  instantes: number[];
  largura: number;
}

/** The pixels of a silent video at each of these instants, with one photo for all its products. */
export const pintar = async ({ plan, instantes, largura }: Pedido): Promise<ImageData[]> => {
  await carregarLetras();
  const altura = (largura * 16) / 9;
  const folha = (largura: number, altura: number) =>
    typeof document === 'undefined'
      ? new OffscreenCanvas(largura, altura)
      : Object.assign(document.createElement('canvas'), { width: largura, height: altura });
  const foto = folha(800, 800);
  const ctx = folha(largura, altura).getContext('2d', { willReadFrequently: true });
  const nela = foto.getContext('2d');
  if (!(ctx && nela && 'fillText' in ctx && 'fillRect' in nela)) throw new Error('no canvas');
  nela.fillStyle = '#7a4a21';
  nela.fillRect(0, 0, 800, 800);
  const fotos = new Map([['foto', foto]]);
  const linha = linhaDoTempo(plan, null);
  return instantes.map(t => {
    desenharQuadro(ctx, largura, altura, plan, linha, t, { fundo: null, fotos });
    return ctx.getImageData(0, 0, largura, altura);
  });
};

/** The same in a worker that runs this very script. */
export const pintarNoTrabalhador = (pedido: Pedido): Promise<ImageData[]> =>
  new Promise((pronto, falhou) => {
    const esta = document.scripts[0]?.text;
    const pintor = new Worker(
      URL.createObjectURL(new Blob([`${esta};onmessage = async e => postMessage(await video.pintar(e.data))`])),
    );
    pintor.onmessage = ({ data }) => pronto(data);
    pintor.onerror = e => falhou(new Error(e.message));
    pintor.postMessage(pedido);
  });

/** How many of a thousand pixels differ visibly between two pictures. */
export const diferenca = (a: ImageData, b: ImageData): number => {
  let outros = 0;
  for (let i = 0; i < a.data.length; i += 4)
    if ([0, 1, 2].some(c => Math.abs((a.data[i + c] ?? 0) - (b.data[i + c] ?? 0)) > 24)) outros++;
  return (outros * 4000) / a.data.length;
};
