import type { Pincel } from './pincel.ts';
import type { LinhaDoTempo, PlanoDoVideo, RecursosDoQuadro } from './plano.ts';

/**
 * Paints the video as it looks `t` seconds after its start, on a surface of 9:16. The letters must have
 * been loaded (`carregarLetras`).
 */
export const desenharQuadro = (
  _ctx: Pincel,
  _largura: number,
  _altura: number,
  _plan: PlanoDoVideo,
  _linha: LinhaDoTempo,
  _t: number,
  _rec: RecursosDoQuadro,
): void => {};
