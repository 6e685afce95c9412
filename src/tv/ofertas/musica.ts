import { espera } from '../../kit/espera';
import { criarVez } from '../../kit/vez';
import type { Ligacao } from './arquivos';
import { duracaoDoAudio, tocarMudo } from './audio';
import { criarAcervo, type FaixaDaTv, type FaixasDaTv, ganhosDaMusica, lerFaixas, type SemFaixa } from './faixas';

const MUSICA_RAMPA_S = 0.8;
const MUSICA_ABAIXA_S = 0.12;
const PREPARAR_ANTES_S = 12;
/** How long the TV waits after a round in which no track could be played. */
const DESCANSO_MS = 30_000;
/** A decoded minute takes 23 MB of memory, so an audio element plays the longer songs. */
const DECODIFICA_ATE_S = 300;

interface Saida {
  ctx: AudioContext;
  ganho: GainNode;
  /** The audio element that plays the long songs. */
  longa: HTMLAudioElement;
}

/** A song that is ready. */
interface Cancao {
  duracao: number;
  /** Starts the song at an instant of the output's clock. */
  comecar(em: number): void | Promise<void>;
  parar(): void;
}

const abrirSaida = (): Saida | null => {
  try {
    const ctx = new AudioContext();
    const ganho = ctx.createGain();
    ganho.gain.setValueAtTime(0, 0);
    ganho.connect(ctx.destination);
    const longa = new Audio();
    ctx.createMediaElementSource(longa).connect(ganho);
    return { ctx, ganho, longa };
  } catch {
    return null;
  }
};

const embaralhar = (faixas: readonly FaixaDaTv[]): FaixaDaTv[] => {
  const ordem = [...faixas];
  for (let i = ordem.length - 1; i > 0; i--) {
    const j = Math.floor(Math.random() * (i + 1));
    const [a, b] = [ordem[i], ordem[j]];
    if (a && b) [ordem[i], ordem[j]] = [b, a];
  }
  return ordem;
};

/** Waits until the output's clock reaches `instante`. That clock stands still until a key has been pressed. */
const ate = async (ctx: AudioContext, instante: number, vale: () => boolean) => {
  while (vale() && ctx.currentTime < instante)
    await espera(ctx.state === 'running' ? Math.max(20, (instante - ctx.currentTime) * 1000) : 500);
};

/** The store's music: one song after the other without a gap, lower while the voice speaks. */
export const criarMusicaDaTv = (ligacao: Ligacao) => {
  const acervo = criarAcervo(ligacao);
  const novaVez = criarVez();
  let saida: Saida | null = null;
  let retomando = false;
  let longaLivre = false;

  let faixas: FaixasDaTv | null = null;
  let volumeDaVoz: number | null = null;
  let ordem: readonly FaixaDaTv[] = [];
  let proxima = 0;
  let escolha = '';
  /** Tracks that came with the wrong content: they are not fetched again while the store leaves its list as it is. */
  const recusadas = new Set<FaixaDaTv>();

  let ligada = false;
  let alvo = 0;
  let desligar: ReturnType<typeof setTimeout> | undefined;
  let descansaAte = 0;
  /** Decoding a song takes a TV many seconds: so it is one at a time, even when the last one is no longer wanted. */
  let preparo: Promise<unknown> = Promise.resolve();
  const soando = new Set<Cancao>();

  const decodificada = async ({ ctx, ganho }: Saida, bytes: ArrayBuffer): Promise<Cancao | SemFaixa> => {
    const audio = await ctx.decodeAudioData(bytes).catch(() => null);
    if (!audio || audio.duration <= 1) return 'errada';
    const fonte = ctx.createBufferSource();
    fonte.buffer = audio;
    fonte.loop = ordem.length === 1;
    fonte.connect(ganho);
    const cancao: Cancao = {
      duracao: audio.duration,
      comecar: em => fonte.start(em),
      parar: () => {
        // A source that plays on unheard is never freed.
        if (soando.delete(cancao)) fonte.stop();
        fonte.disconnect();
        fonte.buffer = null;
      },
    };
    fonte.onended = cancao.parar;
    return cancao;
  };

  const corrida = ({ ctx, longa }: Saida, url: string, duracao: number, vale: () => boolean): Cancao => {
    const cancao: Cancao = {
      duracao,
      comecar: async em => {
        await ate(ctx, em, vale);
        if (!vale()) return;
        // Stops the long song before this one: it loses the audio element, and would never learn that it has ended.
        for (const outra of Array.from(soando)) if (outra !== cancao) outra.parar();
        longa.loop = ordem.length === 1;
        longa.src = url;
        longa.onended = longa.onerror = cancao.parar;
        longa.play().catch(() => {});
      },
      parar: () => {
        soando.delete(cancao);
        if (longa.src === url) {
          longa.removeAttribute('src');
          longa.load();
        }
        URL.revokeObjectURL(url);
      },
    };
    return cancao;
  };

  const preparar = async (saida: Saida, faixa: FaixaDaTv, vale: () => boolean): Promise<Cancao | SemFaixa> => {
    const bytes = await acervo.bytesDa(faixa, vale);
    if (typeof bytes === 'string') return bytes;
    const url = URL.createObjectURL(new Blob([bytes], { type: 'audio/mpeg' }));
    const duracao = await duracaoDoAudio(url);
    if (duracao !== null && duracao > DECODIFICA_ATE_S) return corrida(saida, url, duracao, vale);
    URL.revokeObjectURL(url);
    return decodificada(saida, bytes.buffer);
  };

  /** Prepares the next song that can be played. */
  const prepararProxima = async (saida: Saida, vale: () => boolean): Promise<Cancao | null> => {
    for (let vezes = ordem.length; vezes > 0 && vale(); vezes--) {
      const faixa = ordem[proxima++ % ordem.length];
      if (!faixa || recusadas.has(faixa)) continue;
      const cancao = await preparar(saida, faixa, vale);
      if (cancao === 'errada' && vale()) recusadas.add(faixa);
      if (typeof cancao !== 'string') return cancao;
    }
    return null;
  };

  const tocarTodas = async (saida: Saida, vale: () => boolean) => {
    const { ctx } = saida;
    let fim = 0;
    while (vale()) {
      await Promise.all([preparo, espera(descansaAte - performance.now())]);
      const desde = performance.now();
      const vez = prepararProxima(saida, vale);
      preparo = vez;
      const cancao = await vez;
      if (!vale()) return cancao?.parar();
      if (!cancao) {
        descansaAte = performance.now() + DESCANSO_MS;
        continue;
      }
      const levou = (performance.now() - desde) / 1000;
      soando.add(cancao);
      // A song that is late begins as soon as it is ready.
      const inicio = Math.max(fim, ctx.currentTime + 0.05);
      fim = inicio + cancao.duracao;
      await cancao.comecar(inicio);
      // A single song repeats by itself, without a gap.
      if (ordem.length === 1) return;
      // Prepare the next song in good time, for it may be longer than this one and take longer.
      await ate(ctx, fim - Math.max(PREPARAR_ANTES_S, 1.5 * levou), vale);
    }
  };

  const pararFontes = () => {
    clearTimeout(desligar);
    desligar = undefined;
    novaVez();
    ligada = false;
    for (const cancao of Array.from(soando)) cancao.parar();
  };

  const mirar = (ganho: number, constante: number) => {
    if (!saida || Math.abs(ganho - alvo) < 1e-6) return;
    alvo = ganho;
    const agora = saida.ctx.currentTime;
    saida.ganho.gain.cancelScheduledValues(agora);
    saida.ganho.gain.setTargetAtTime(ganho, agora, constante);
  };

  const abrir = () => {
    saida = saida ?? abrirSaida();
    return saida;
  };

  return {
    /** Called inside a key press, without which the browser stays silent. */
    destravar: async () => {
      const aberta = abrir();
      if (!aberta) return;
      const { ctx, longa } = aberta;
      if (ctx.state !== 'running') ctx.resume().catch(() => {});
      const temCancao = longa.src.startsWith('blob:');
      // A long song has been waiting for this key press.
      if (temCancao && longa.paused) longa.play().catch(() => {});
      if (!temCancao && !longaLivre) longaLivre = await tocarMudo(longa);
    },
    /** What the store's answer says of music, and how loud its voice speaks. */
    definir: (musica: unknown, volume: number | null) => {
      faixas = lerFaixas(musica);
      volumeDaVoz = volume;
      const nova = faixas ? JSON.stringify([faixas.random, faixas.tracks]) : '';
      if (nova === escolha) return;
      escolha = nova;
      pararFontes();
      recusadas.clear();
      descansaAte = 0;
      proxima = 0;
      ordem = faixas ? (faixas.random ? embaralhar : Array.from<FaixaDaTv>)(faixas.tracks) : [];
      if (faixas) acervo.limpar(faixas.tracks);
    },
    /** Called every second: whether there is to be music, and whether the voice speaks. */
    atualizar: (ativa: boolean, sobVoz: boolean) => {
      if (!ativa || !faixas || document.hidden) {
        if (!ligada || desligar !== undefined) return;
        mirar(0, MUSICA_RAMPA_S / 3);
        desligar = setTimeout(pararFontes, MUSICA_RAMPA_S * 1500);
        return;
      }
      clearTimeout(desligar);
      desligar = undefined;
      const aberta = abrir();
      if (!aberta) return;
      const { ctx } = aberta;
      if (ctx.state !== 'running' && !retomando) {
        // Without a key press the browser leaves this question open, so it is asked only once.
        retomando = true;
        const feito = () => {
          retomando = false;
        };
        ctx.resume().then(feito, feito);
      }
      const { between, underVoice } = ganhosDaMusica(faixas.level, volumeDaVoz, faixas);
      mirar(sobVoz ? underVoice : between, sobVoz ? MUSICA_ABAIXA_S : MUSICA_RAMPA_S / 3);
      if (ligada) return;
      ligada = true;
      tocarTodas(aberta, novaVez());
    },
  };
};

export type MusicaDaTv = ReturnType<typeof criarMusicaDaTv>;
