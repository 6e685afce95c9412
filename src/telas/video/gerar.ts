import type { ContextoDoControle } from '../../casca/contrato';
import { deuCerto, naoDeu, recado } from '../../kit/aviso';
import { diaNaLoja, horaNaLoja } from '../../kit/dia';
import { saindoDoApp } from '../../kit/em-curso';
import { semEsperarMuito } from '../../kit/espera';
import { manterTelaAcesa } from '../../kit/tela-acesa';
import { criarComoVisto } from '../../porta/como-visto';
import { linhaDoTempo } from '../../video/linha';
import { MOTOR_VIDEO, type ParteDaVoz, type PlanoDoVideo } from '../../video/plano';
import { mixar } from '../../video/som';
import { vozDaCena } from '../../video/voz';
import type { ConclusaoDoVideo, EntradaDoPreparo, PortaDoVideo, SituacaoDoVideo, VideoFeito } from './contrato';
import { type EstadoDoVideoApp, ofertasEscolhidas } from './estado';
import type { Imagens } from './imagens';
import { insistir } from './insistir';
import { abrirMontador } from './montador';
import { musicaDoPlano, trazerMusica } from './musica';
import { FILME_GUARDADO } from './palavras';
import { Parou } from './parou';
import { codificarSom } from './som';
import { codificaSom } from './tamanhos';
import { FRASES_VIDEO, legendaDoVideo, SEM_VOZ } from './textos';

const SEM_CODIFICADOR =
  'Este celular não monta o vídeo (o codificador H.264 não está disponível aqui). Atualize o Android System WebView ou gere pela Dervona.';
const NAO_MONTOU = 'O vídeo não pôde ser montado neste celular. Tente de novo; se repetir, gere pela Dervona.';

/** Refusals after which a video without a voice may still be made. */
const SO_A_VOZ = ['VOICE_DISABLED', 'VOICE_QUOTA_EXHAUSTED', 'CLOUD_UNAVAILABLE', 'VOICE_PROVIDER_FAILED'];
/** Refusals whose text says that the list was read again. */
export const OFERTAS_MUDARAM: readonly string[] = ['OFFERS_CHANGED', 'OFFER_NOT_ELIGIBLE'];

/** How long the store waits for the file of a video that it has prepared. */
const VALIDADE_DO_PREPARO_MS = 3 * 3_600_000;
const ESPERA_DAS_IMAGENS_MS = 3000;

/** A video that is made, but not yet registered at the store. */
interface PorRegistrar {
  /** The choice that the video was made for. */
  escolha: string;
  ate: number;
  plan: PlanoDoVideo;
  filme: Blob;
  capa: Blob | null;
  conclusao: ConclusaoDoVideo;
}

const nomeDoArquivo = (agora: number): string =>
  `video-das-ofertas-${diaNaLoja(agora)}-${horaNaLoja(agora).replace(':', '')}.mp4`;

/** What the log gets of an error: what broke, and nothing of what the person wrote. */
const dizerErro = (erro: unknown) =>
  erro instanceof Error ? `${erro.name}: ${erro.message.slice(0, 200)}` : typeof erro;

export type ContextoDoVideo = Pick<ContextoDoControle, 'casca' | 'agora' | 'desenhar' | 'opcoes' | 'raiz'> & {
  porta: PortaDoVideo;
  /** What to tell when a part of the app does not arrive. */
  naoCarregou: string;
};

interface Daqui {
  imagens: Imagens;
  /** What the person has chosen, in the form in which the store is asked for the video. */
  pedido(): EntradaDoPreparo;
  /** Reads the store again, and keeps the choice as far as it still holds. */
  reler(): Promise<void>;
}

/**
 * Makes the video: the store prepares it and speaks, this device plays, paints and writes it, and the store
 * registers the file. That takes minutes, during which the person may be anywhere in the app.
 */
export const criarGerar = (ctx: ContextoDoVideo, estado: EstadoDoVideoApp, { imagens, pedido, reler }: Daqui) => {
  const { casca, agora, desenhar, opcoes, raiz, porta, naoCarregou } = ctx;
  const comoVisto = criarComoVisto();
  /** The video that is being made. Once this is aborted, answers that still arrive change nothing. */
  let rodada: AbortController | null = null;
  let porRegistrar: PorRegistrar | null = null;
  /**
   * Until this instant the store keeps a voice for the choice: to ask for it again uses up no other one of the month's.
   */
  let vozAte = 0;

  const temVoz = () => vozAte >= agora().getTime();
  const aberta = () => casca.sub?.t === 'video';
  const passoNaTela = () => raiz.querySelector('[data-vo-passo]');

  /** Writes the progress in place, for a redraw at each step would slow down a cheap phone. */
  const andar = (passo: string, fracao: number) => {
    const naTela = estado.folha?.t === 'gerando' && passoNaTela();
    estado.folha = { t: 'gerando', passo, fracao };
    if (!aberta()) return;
    const barra = raiz.querySelector<HTMLProgressElement>('.vo-andou');
    const numero = raiz.querySelector('[data-vo-pct]');
    if (!naTela || !barra || !numero) return desenhar();
    if (naTela.textContent !== passo) naTela.textContent = passo;
    barra.value = fracao;
    numero.textContent = `${Math.round(fracao * 100)}%`;
  };

  const acabar = (aviso: typeof casca.aviso) => {
    // If the progress is not on the screen, the status line tells how it ended, also over a register's request.
    if (!passoNaTela()) casca.aviso = aviso;
    desenhar();
  };

  const soltar = () => {
    if (!estado.pronto) return;
    URL.revokeObjectURL(estado.pronto.url);
    if (estado.pronto.capa) URL.revokeObjectURL(estado.pronto.capa);
    estado.pronto = null;
  };

  const preparar = async (entrada: EntradaDoPreparo, fim: AbortSignal) => {
    // Set before the store answers: it has taken a voice also when its answer gets lost, or when the person has
    // cancelled.
    if (entrada.voice !== SEM_VOZ) vozAte = agora().getTime() + VALIDADE_DO_PREPARO_MS;
    const r = await porta.preparar(entrada);
    fim.throwIfAborted();
    if (r.ok) return r.data;
    const { codigo = '', motivo } = r;
    if (SO_A_VOZ.includes(codigo)) vozAte = 0;
    if (OFERTAS_MUDARAM.includes(codigo)) await reler();
    else if (r.talvezFeita) void reler();
    throw new Parou(motivo, entrada.voice !== SEM_VOZ && SO_A_VOZ.includes(codigo));
  };

  const gravarVozes = async ({ videoId, voice, scenes }: PlanoDoVideo, som: BaseAudioContext, fim: AbortSignal) => {
    if (voice === SEM_VOZ) return null;
    const vozes: ParteDaVoz[][] = [];
    for (const scene of scenes.keys()) {
      andar(`Gravando a voz (cena ${scene + 1} de ${scenes.length})…`, (scene / scenes.length) * 0.25);
      const r = await insistir(fim, () => porta.voz({ videoId, scene }));
      if (!r.ok) {
        void reler();
        throw new Parou(r.motivo, r.codigo !== 'NOT_ALLOWED');
      }
      vozes.push(await vozDaCena(som, r.data.parts));
      fim.throwIfAborted();
      const { remaining, limit } = r.data;
      if (estado.dados)
        estado.dados = {
          ...estado.dados,
          voice: {
            ...estado.dados.voice,
            ...(remaining !== undefined && { remaining }),
            ...(limit !== undefined && { limit }),
          },
        };
    }
    return vozes;
  };

  const buscarMusica = async (plan: PlanoDoVideo, som: BaseAudioContext, fim: AbortSignal) => {
    const mp3 = await musicaDoPlano(porta, plan, fim, (parte, partes) =>
      andar(`Buscando a música da loja (parte ${parte + 1} de ${partes})…`, 0.25 + (parte / partes) * 0.02),
    ).catch(falha => {
      fim.throwIfAborted();
      if (falha instanceof Parou) void reler();
      throw falha;
    });
    return mp3 && som.decodeAudioData(mp3.buffer);
  };

  /** Fetches all that must come over the network before the store spends a voice on this video. */
  const carregar = async (fim: AbortSignal) => {
    try {
      const montarVideo = await abrirMontador(fim);
      await trazerMusica(estado.opcoes);
      return montarVideo;
    } catch (falha) {
      fim.throwIfAborted();
      if (falha instanceof Parou) throw falha;
      // When an update has removed a worker's file, no browser sends this event by itself
      // (atualizacao/arquivo-antigo.ts).
      dispatchEvent(new Event('vite:preloadError'));
      throw new Parou(naoCarregou);
    }
  };

  const montar = async (entrada: EntradaDoPreparo, escolha: string, fim: AbortSignal): Promise<PorRegistrar> => {
    porRegistrar = null;
    if (!(await codificaSom())) throw new Parou(SEM_CODIFICADOR);
    const montarVideo = await carregar(fim);
    fim.throwIfAborted();
    if (!montarVideo) throw new Parou(SEM_CODIFICADOR);

    const plan = await preparar(entrada, fim);
    const ate = agora().getTime() + VALIDADE_DO_PREPARO_MS;
    const vemImagens = imagens.trazerDoPlano(plan);
    const contexto = new OfflineAudioContext(2, MOTOR_VIDEO.taxaAudio, MOTOR_VIDEO.taxaAudio);
    const vozes = await gravarVozes(plan, contexto, fim);
    andar('Preparando o som…', 0.27);
    const musica = await buscarMusica(plan, contexto, fim);
    fim.throwIfAborted();

    const linha = linhaDoTempo(plan, vozes);
    const { galleryMusic: daGaleria } = plan;
    const ganhos = daGaleria ? { entre: daGaleria.between, sob: daGaleria.underVoice } : null;
    const som = await codificarSom(await mixar(linha, musica, ganhos), linha.total);
    await semEsperarMuito(vemImagens, ESPERA_DAS_IMAGENS_MS);
    fim.throwIfAborted();

    const { filme, sha256, capa, largura, altura, duracaoMs } = await montarVideo(
      { plan, linha: { ...linha, falas: [] }, figuras: imagens.figuras(plan), som },
      (fracao, t) => andar(`Montando o vídeo (${t.largura} × ${t.altura})…`, 0.3 + fracao * 0.65),
    );
    const conclusao = {
      videoId: plan.videoId,
      sha256,
      bytes: filme.size,
      width: largura,
      height: altura,
      durationMs: duracaoMs,
    };
    fim.throwIfAborted();
    return { escolha, ate, plan, filme, capa, conclusao };
  };

  const achar = async ({ sha256 }: ConclusaoDoVideo): Promise<VideoFeito | null> => {
    const r = await porta.estado();
    return (r.ok && r.data.videos.find(v => v.sha256 === sha256 && v.status === 'PRONTO')) || null;
  };

  const registrar = async (
    { plan, filme, capa, conclusao }: PorRegistrar,
    vista: SituacaoDoVideo,
    escolhidos: readonly string[],
    fim: AbortSignal,
  ) => {
    andar('Registrando o vídeo na loja…', 0.97);
    // A page that shows the demo may read the finished video (`__aruveVideoOfertas`).
    const bytes = opcoes.demonstracao && new Uint8Array(await filme.arrayBuffer());
    // The store compared the offers when it prepared the video, minutes or hours ago: so they are compared again.
    const r = await comoVisto({
      assunto: null,
      vista,
      base: dados =>
        ofertasEscolhidas({ dados, escolhidos }).map(o => [o.productId, o.toCents, o.fromCents, o.endsOn, o.block]),
      reler: () => insistir(fim, porta.estado),
      mudou: () => {
        porRegistrar = null;
        void reler();
        return FRASES_VIDEO.OFFERS_CHANGED;
      },
      enviar: () =>
        insistir(
          fim,
          () => porta.concluir(conclusao),
          () => achar(conclusao),
        ),
    });
    fim.throwIfAborted();
    if (!r.ok) {
      // The store would refuse this video each time: the next try has to make a new one.
      if (r.codigo === 'VIDEO_NOT_FOUND' || r.codigo === 'FIELD_INVALID') porRegistrar = null;
      throw new Parou(r.motivo);
    }
    porRegistrar = null;
    vozAte = 0;
    soltar();
    estado.pronto = {
      registro: r.data,
      plan,
      filme,
      url: URL.createObjectURL(filme),
      capa: capa && URL.createObjectURL(capa),
      nome: nomeDoArquivo(agora().getTime()),
      legenda: legendaDoVideo(plan),
      nota: null,
      copiado: false,
      tocando: false,
      ocupado: false,
    };
    if (bytes)
      Object.assign(globalThis, {
        __aruveVideoOfertas: { bytes, plan, registro: r.data, sha256: conclusao.sha256 },
      });
  };

  const gerar = async () => {
    const { dados } = estado;
    if (!dados || !estado.escolhidos.length) return;
    const entrada = pedido();
    const escolha = JSON.stringify(entrada);
    const minha = new AbortController();
    const fim = minha.signal;
    rodada = minha;
    manterTelaAcesa(fim);
    casca.aviso = null;
    andar('Conferindo as ofertas na loja…', 0);
    try {
      if (porRegistrar?.escolha !== escolha || porRegistrar.ate < agora().getTime())
        porRegistrar = await montar(entrada, escolha, fim);
      // A silent store would be asked four times to register the film, and the page would wait for that. Whoever stays
      // after all can still register it.
      if (saindoDoApp(casca)) return cancelar();
      await registrar(porRegistrar, dados, entrada.productIds, fim);
      estado.folha = null;
      acabar(deuCerto('Vídeo pronto'));
      void reler();
    } catch (erro) {
      if (fim.aborted) return;
      if (!(erro instanceof Parou)) console.error(`[video-ofertas] falha ao montar ${dizerErro(erro)}`);
      const { texto, semVoz } = erro instanceof Parou ? erro : new Parou(NAO_MONTOU);
      estado.folha = { t: 'erro', texto, ainda: porRegistrar ? 'registrar' : semVoz ? 'sem-voz' : null };
      acabar(naoDeu(`Vídeo das ofertas: ${texto}`));
    } finally {
      minha.abort();
    }
  };

  const parar = () => {
    rodada?.abort();
    rodada = null;
  };

  const cancelar = () => {
    if (estado.folha?.t !== 'gerando') return;
    if (porRegistrar) casca.aviso = recado(FILME_GUARDADO);
    // Before 30% there was nothing yet that could have been saved.
    else if (estado.folha.fracao >= 0.3) casca.aviso = recado('Geração cancelada. Nada foi salvo.');
    parar();
    estado.folha = null;
    desenhar();
    // The cancelled video has taken a voice of the month's: read how many are left.
    if (!porRegistrar && temVoz()) void reler();
  };

  return {
    gerar: () => void gerar(),
    cancelar,
    /**
     * To be called as the page is about to end. It does not wait for a film to be registered, which a silent store draws
     * out: the film is kept, and whoever stays after all registers it then.
     */
    terminar: () => {
      if (porRegistrar) cancelar();
    },
    soltar,
    temVoz,
    /** Whether there is something here that the person may come back to. */
    temAlgo: () =>
      estado.pronto !== null ||
      estado.folha?.t === 'gerando' ||
      estado.folha?.t === 'erro' ||
      temVoz() ||
      (porRegistrar !== null && porRegistrar.ate >= agora().getTime()),
    esquecer: () => {
      parar();
      soltar();
      porRegistrar = null;
      vozAte = 0;
    },
  };
};
