import { espera } from '../../kit/espera';
import type { GuardaDaTv } from '../contrato';
import { revogada } from '../rede';
import { cabecalhosDaTv, criarArquivos, type Ligacao } from './arquivos';
import {
  escreverMemoria,
  LIMITES_OFERTAS,
  lerMemoria,
  type MemoriaDaTv,
  maisNova,
  memorizar,
  podeMostrarPreco,
} from './memoria';
import { desenharTv, molduraDoVideo, paginasDaTv, telaNeutra } from './modelos';
import type { MusicaDaTv } from './musica';
import { criarNarracao } from './narracao';
import { criarQuadro } from './quadro';
import {
  corDaResposta,
  type FundoDaTv,
  imagensDaResposta,
  lerOfertas,
  type OfertasDaTv,
  telaDaResposta,
} from './resposta';
import type { NarradorDaTv } from './som';
import type { TelaDeOfertas } from './tela';
import { planoVale, tocarVideo, videoDaVez } from './video';

const ROTA_OFERTAS = '/v2/tv/offers';
/** How long a page stays on the screen while the next one waits for its photos. */
const ESPERA_FOTOS_MS = 2500;

const AVISO_VOZ_IA = 'Voz gerada por IA';
const AVISO_SOM_TRAVADO = 'Aperte OK no controle para ligar o som';

export interface OpcoesDaTvOfertas extends Ligacao {
  host: HTMLElement;
  /** The TV's own clock, which may be wrong. */
  agoraTv(): number;
  /** Keeps the last reading for a TV that is switched on without a network. */
  memoria: GuardaDaTv;
  css: string;
  fundoDaGaleria(id: string, emPe: boolean): string;
  som: NarradorDaTv;
  musica: MusicaDaTv;
  aoRevogar(): void;
}

/**
 * Shows the store's offers for as long as the TV is on. Three clocks: what the offers say is judged by trusted time,
 * the age of a reading by the TV's clock, and turns and waits by the page's own, which nobody sets.
 */
export const iniciarTvOfertas = (o: OpcoesDaTvOfertas): void => {
  const { agoraTv, memoria, som, musica } = o;
  let mem: MemoriaDaTv | null = lerMemoria(memoria.ler());
  let semConexao = false;
  let parado = false;
  let naTela: 'neutra' | 'ofertas' = 'neutra';
  /** Which page it is. The number only grows, and the pages go round by it (`atual`). */
  let pagina = 0;
  let trocouEm = performance.now();
  /** The page that the stage shows, or "nenhuma" while it shows no offers; null while it is empty. */
  let desenhada: number | 'nenhuma' | null = null;
  let video: { parar(): void } | null = null;

  const arquivos = criarArquivos(o, () => desenhar());
  const quadro = criarQuadro(o.host, o.css, () => desenhar());

  const confiavel = ({ diferenca }: MemoriaDaTv) => agoraTv() + diferenca;
  const comPrecos = () => !parado && mem !== null && podeMostrarPreco(mem.lidoTv, agoraTv());
  const emPe = () => mem?.view.config.model === 'V6';
  const semImagem = () => null;

  const paginas = (): string[][] =>
    mem
      ? paginasDaTv(telaDaResposta(mem.view, confiavel(mem), semImagem, semImagem)).pgs.map(p => p.map(x => x.id))
      : [];
  const atual = (quantas: number) => pagina % Math.max(1, quantas);

  const irPara = (n: number) => {
    pagina = n;
    trocouEm = performance.now();
    desenhar();
  };

  const tocarMusica = () => {
    const falando = narracao.fala().t !== 'calada';
    musica.atualizar(comPrecos() && (video !== null || naTela === 'ofertas'), falando);
  };

  const narracao = criarNarracao({
    som,
    leitura: () => mem && { view: mem.view, agora: confiavel(mem) },
    clipDe: arquivos.clipDe,
    paginas,
    comPrecos: () => comPrecos() && naTela === 'ofertas' && !video,
    mostrarPagina: irPara,
    aoMudar: () => {
      const falando = narracao.fala().t !== 'calada';
      quadro.avisar(falando ? AVISO_VOZ_IA : narracao.travada() ? AVISO_SOM_TRAVADO : null);
      marcarFalando();
      tocarMusica();
    },
    // A person who was listening still has to read the page: it stays for its full time again.
    aoCalar: () => {
      trocouEm = performance.now();
    },
  });

  const marcarFalando = () => {
    const fala = narracao.fala();
    if (fala.t !== 'rodada' || fala.produto === null) return quadro.destacar(-1);
    const todas = paginas();
    quadro.destacar((todas[atual(todas.length)] ?? []).indexOf(fala.produto));
  };

  // ---- the screen ----

  const fundoDe = (fundo: FundoDaTv) =>
    fundo.kind === 'GALERIA' ? o.fundoDaGaleria(fundo.id, emPe()) : arquivos.fotoDe(fundo.sha256);

  const faltamFotos = ({ offers }: OfertasDaTv, tela: TelaDeOfertas) => {
    const { pgs } = paginasDaTv(tela);
    const comFoto = new Set(offers.filter(x => x.photo !== null).map(x => x.productId));
    return (pgs[atual(pgs.length)] ?? []).some(x => x.foto === null && comFoto.has(x.id));
  };

  const desenharOfertas = ({ view }: MemoriaDaTv, agora: number) => {
    const tela = telaDaResposta(view, agora, arquivos.fotoDe, fundoDe);
    const troca = desenhada !== null && desenhada !== pagina && narracao.fala().t !== 'rodada';
    const aguarda = troca && performance.now() - trocouEm < ESPERA_FOTOS_MS && faltamFotos(view, tela);
    // While the next page waits for its photos, the one on show is still drawn as it is now.
    const mostrada = aguarda ? desenhada : pagina;
    if (typeof mostrada !== 'number') return;
    const desenho = desenharTv(tela, mostrada);
    naTela = desenho.total ? 'ofertas' : 'neutra';
    quadro.mostrar(desenho, agora, mostrada !== desenhada);
    desenhada = mostrada;
  };

  const desenhar = () => {
    if (parado || video) return;
    if (mem && comPrecos()) {
      desenharOfertas(mem, confiavel(mem));
    } else {
      naTela = 'neutra';
      desenhada = 'nenhuma';
      trocouEm = performance.now();
      const { config, store } = mem?.view ?? {};
      const texto = mem ? 'Ofertas em atualização' : semConexao ? 'Sem conexão · tentando de novo' : 'Conectando…';
      const loja = store ? { nome: store.name, sigla: store.initials } : { nome: 'ARUVÉ', sigla: 'A' };
      const imagens = mem && imagensDaResposta(mem.view, arquivos.fotoDe);
      const cor = mem && corDaResposta(mem.view);
      quadro.mostrar(telaNeutra(loja, config?.theme ?? 'VERMELHO', emPe(), texto, cor, imagens), agoraTv());
    }
    marcarFalando();
  };

  // ---- the video between the screens ----

  const voltarDoVideo = () => {
    video = null;
    // The video may have ended because an offer no longer holds: the screen then shows the others at once, without
    // waiting for photos.
    desenhada = null;
    narracao.parar();
    irPara(0);
  };

  const comecarVideo = (m: MemoriaDaTv, comVoz: boolean): boolean => {
    const { view } = m;
    const plan = videoDaVez(view, confiavel(m));
    if (!plan) return false;
    const loja = { nome: view.store.name, sigla: view.store.initials };
    quadro.mostrar(molduraDoVideo(loja, view.config.theme, emPe(), corDaResposta(view)), agoraTv());
    const canvas = quadro.palco.querySelector('canvas');
    if (!canvas) return false;
    const vozes = comVoz ? narracao.vozesDoVideo(plan) : [];
    video = tocarVideo({
      plan,
      canvas,
      emPe: emPe(),
      vozes,
      fotoDe: arquivos.fotoDe,
      fundoDe: id => o.fundoDaGaleria(id, true),
      podeMostrar: () => comPrecos() && mem !== null && planoVale(plan, mem.view, confiavel(mem)),
      falar: vozes.length ? narracao.comecarNoVideo() : () => {},
      aoAcabar: voltarDoVideo,
    });
    tocarMusica();
    return true;
  };

  // ---- every second ----

  const virarPagina = (m: MemoriaDaTv, falarAgora: boolean) => {
    // Half a second less, for this runs once a second: a few ms too early, and the page would stay a second longer.
    if (performance.now() - trocouEm < m.view.config.seconds * 1000 - 500) return;
    const quantas = paginas().length;
    if (naTela === 'ofertas' && atual(quantas) === quantas - 1) {
      if (narracao.fala().t === 'calada' && comecarVideo(m, falarAgora)) return;
      if (falarAgora && narracao.comecarRodada()) return;
    }
    irPara(pagina + 1);
  };

  const bater = () => {
    tocarMusica();
    if (!comPrecos() && !video) narracao.parar();
    const falarAgora = narracao.vozNaVez();
    if (mem && !video && narracao.fala().t !== 'rodada') virarPagina(mem, falarAgora);
    desenhar();
  };

  // ---- the cloud ----

  const parar = () => {
    parado = true;
    clearInterval(relogio);
    narracao.parar();
    video?.parar();
    tocarMusica();
  };

  const aplicarSom = ({ view }: MemoriaDaTv) => musica.definir(view.music, view.sound?.volume ?? null);

  const ler = async () => {
    const resposta = await o.fetch(o.nuvem + ROTA_OFERTAS, { headers: cabecalhosDaTv(o.chave) });
    if (await revogada(resposta)) {
      parar();
      memoria.gravar(null);
      return o.aoRevogar();
    }
    if (resposta.status !== 200) throw new Error(`HTTP ${resposta.status}`);
    const corpo: unknown = await resposta.json();
    const view = lerOfertas(corpo);
    if (!view) throw new Error('resposta sem ofertas');
    const nova = memorizar(view, agoraTv(), resposta.headers.get('date'), mem);
    semConexao = view.staleSince !== null;
    if (semConexao && mem && !maisNova(view, mem.view)) return;
    mem = nova;
    const texto = escreverMemoria(corpo, nova);
    memoria.gravar(texto);
    arquivos.soltar(sha256 => texto.includes(sha256));
    if (semConexao) return;
    const clips = view.sound?.clips ?? [];
    arquivos.pedirClips(clips);
    if (!clips.length) narracao.parar();
    aplicarSom(nova);
  };

  const viver = async () => {
    while (!parado) {
      let ms: number = LIMITES_OFERTAS.pollMs;
      try {
        await ler();
        desenhar();
      } catch {
        semConexao = true;
        ms = LIMITES_OFERTAS.erroMs;
      }
      await espera(ms);
    }
  };

  if (mem) aplicarSom(mem);
  const relogio = setInterval(bater, 1000);
  desenhar();
  viver();
};
