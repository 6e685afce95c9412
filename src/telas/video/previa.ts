/*
 * Paints a plan on the canvas inside `.vo-celular`, as one still or as a silent run at real speed.
 * `abrir` fills the shared `aberto` with plan, timeline and pictures, and repaints as letters and
 * pictures come. `montar` paints the still and `tocar` runs the frames, both through `pintar`,
 * which shows a plain dark sheet until the letters are loaded and the opened plan is the one in
 * the state.
 */
import type { ContextoDoControle } from '../../casca/contrato';
import { umaVez } from '../../kit/uma-vez';
import { esquecerCamadas } from '../../video/camadas';
import { carregarLetras } from '../../video/letras';
import { instanteDaPrevia, linhaDoTempo } from '../../video/linha';
import type { LinhaDoTempo, PlanoDoVideo, RecursosDoQuadro } from '../../video/plano';
import { desenharQuadro } from '../../video/quadro';
import type { EstadoDoVideoApp } from './estado';
import { type Imagens, ofertasDoPlano } from './imagens';

const DE_NOITE = '#1B1F20';
const SEM_IMAGENS: RecursosDoQuadro = { fundo: null, fotos: new Map() };

type Contexto = Pick<ContextoDoControle, 'desenhar' | 'raiz'>;

/** The video as it will be, on the small phone of the screen: still, or playing without its sound. */
export const criarPrevia = ({ desenhar, raiz }: Contexto, estado: EstadoDoVideoApp, imagens: Imagens) => {
  const letras = umaVez(carregarLetras);
  let comLetras = false;
  let aberto: { plan: PlanoDoVideo; linha: LinhaDoTempo; recursos: RecursosDoQuadro } | null = null;
  /** What the canvas shows now; the same is not painted twice. */
  let pintada: readonly unknown[] = [];

  const tela = () => raiz.querySelector<HTMLCanvasElement>('.vo-celular canvas');

  const medir = (folha: HTMLCanvasElement) => {
    // A canvas without a width yet counts as 114. With two device pixels per point that gives 228
    // by 406: 114 × 16 / 9 rounds to 203, then doubles. The ratio stops at 3 to limit the pixels
    // painted.
    const largura = Math.max(60, Math.round(folha.clientWidth) || 114);
    const pontos = Math.min(3, devicePixelRatio || 1);
    return [Math.round(largura * pontos), Math.round(Math.round((largura * 16) / 9) * pontos)] as const;
  };

  const pintar = (folha: HTMLCanvasElement, t?: number) => {
    const [largura, altura] = medir(folha);
    // Compared by identity: a plan that is no longer the state's own object is not shown.
    const plano = estado.previa && aberto?.plan === estado.previa.plan && comLetras ? aberto : null;
    const agora = [folha, largura, plano, plano?.recursos, t];
    // New pictures arrive as a new `recursos` object, so they cause a repaint although the plan is
    // the same.
    if (agora.every((parte, i) => parte === pintada[i])) return;
    pintada = agora;
    // Setting the width clears a canvas even when the value is unchanged, so it is set only for a
    // new size.
    if (folha.width !== largura) Object.assign(folha, { width: largura, height: altura });
    const ctx = folha.getContext('2d');
    if (!ctx) return;
    if (plano) {
      const { plan, linha, recursos } = plano;
      return desenharQuadro(ctx, largura, altura, plan, linha, t ?? instanteDaPrevia(linha, plan), recursos);
    }
    // A transform left from an earlier frame would shift the dark sheet or make it too small.
    ctx.setTransform(1, 0, 0, 1, 0, 0);
    ctx.fillStyle = DE_NOITE;
    ctx.fillRect(0, 0, largura, altura);
  };

  const montar = () => {
    const folha = tela();
    if (folha) {
      // While the video plays, its own loop paints; a still here would flash between two frames.
      if (!estado.tocando) pintar(folha);
    } else if (pintada.length) {
      // The canvas has left the screen. Emptying the list also keeps this branch from running
      // again until something is painted.
      pintada = [];
      esquecerCamadas();
    }
  };

  const porImagens = async (plan: PlanoDoVideo) => {
    const recursos = await imagens.recursos(plan);
    // Another plan may have been opened during the wait, and must not get the pictures of this
    // one.
    if (aberto?.plan !== plan) return;
    aberto = { ...aberto, recursos };
    montar();
  };

  /** Shows a new plan at once, and its pictures as they come. */
  const abrir = async (plan: PlanoDoVideo) => {
    // The pictures of the plan before stay until the new ones are opened.
    aberto = { plan, linha: linhaDoTempo(plan, null), recursos: aberto?.recursos ?? SEM_IMAGENS };
    await letras();
    comLetras = true;
    // First with the pictures that are here already, then again once the fetches have ended, also
    // those that failed.
    await porImagens(plan);
    await imagens.trazerDoPlano(plan);
    await porImagens(plan);
  };

  const tocar = () => {
    if (estado.tocando) {
      estado.tocando = false;
      return desenhar();
    }
    if (!estado.previa || !aberto) return;
    const { linha, plan } = aberto;
    const comeco = performance.now();
    const andar = () => {
      const folha = tela();
      if (!estado.tocando) return;
      // Time is taken from the clock and not from a count of frames, so a slow phone skips frames
      // but keeps the pace.
      const t = (performance.now() - comeco) / 1000;
      if (folha && aberto?.plan === plan && t < linha.total) {
        pintar(folha, t);
        requestAnimationFrame(andar);
        return;
      }
      // Reached at the end, when another plan was opened, or when the canvas is gone; in the last
      // case there is nothing to redraw.
      estado.tocando = false;
      if (folha) desenhar();
    };
    // Set before the redraw, so that `montar` leaves the canvas to the loop.
    estado.tocando = true;
    desenhar();
    requestAnimationFrame(andar);
  };

  return {
    abrir: (plan: PlanoDoVideo) => void abrir(plan),
    /** Called for each photo that has come: the preview shows it if the video has it. */
    chegouFoto: (sha: string) => {
      if (aberto && ofertasDoPlano(aberto.plan).some(o => o.photoSha256 === sha)) void porImagens(aberto.plan);
    },
    tocar,
    montar,
  };
};
