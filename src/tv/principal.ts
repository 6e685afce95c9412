import { manterTelaAcesa } from '../kit/tela-acesa';
import { fetchDemo } from './demonstracao';
import { guardaNaMemoria, guardaNoNavegador } from './guarda';
import { criarMusicaDaTv, type MusicaDaTv } from './ofertas/musica';
import folhaDasOfertas from './ofertas/ofertas.css?url';
import { criarSomDaTv } from './ofertas/som';
import { iniciarTvOfertas } from './ofertas/tocador';
import { recomecarSeMudou } from './recomeco';
import { pedir } from './rede';
import { iniciarTv } from './tv';

/** Where the browser keeps the key by which this TV reads its stores. */
const CHAVE_TV = 'aruve-tv-chave';
/** Where the browser keeps what this TV shows: "OFERTAS" for offers, nothing for sales. */
const CHAVE_TIPO_TV = 'aruve-tv-tipo';
const CHAVE_MEMORIA = 'aruve-tv-ofertas-ultima';

const LARGURA = 1920;
const ALTURA = 1080;

const agora = () => new Date();

/** The screens are drawn in one size, and shown as large as the TV allows. */
const encaixar = (quadro: HTMLElement) => {
  const k = Math.min(innerWidth / LARGURA, innerHeight / ALTURA);
  const borda = (janela: number, desenho: number) => `${(janela - desenho * k) / 2}px`;
  quadro.style.transform = `translate(${borda(innerWidth, LARGURA)}, ${borda(innerHeight, ALTURA)}) scale(${k})`;
};

/**
 * The page asks the server that it came from, for that is the cloud. Only a copy that a shop serves in its own network,
 * without https, asks the cloud that the build names.
 */
const origemDaNuvem = () =>
  location.protocol === 'https:' || ['localhost', '127.0.0.1'].includes(location.hostname)
    ? location.origin
    : __NUVEM_ARUVE__;

const comecar = (quadro: HTMLElement) => {
  const busca = new URLSearchParams(location.search);
  const demo = busca.get('demo') === '1';
  const nuvem = origemDaNuvem();
  const guardar = demo ? guardaNaMemoria(busca.get('ligar') === '1' ? null : 'kelp') : guardaNoNavegador(CHAVE_TV);
  const tipo = guardaNoNavegador(CHAVE_TIPO_TV);
  const som = criarSomDaTv();
  /** Only a TV that shows offers has music. */
  let musica: MusicaDaTv | null = null;

  // A browser stays silent until somebody presses a key: any key of the remote control will do, whatever the screen
  // shows.
  for (const gesto of ['keydown', 'pointerdown', 'touchstart', 'click'])
    document.addEventListener(
      gesto,
      () => {
        som.destravar();
        musica?.destravar();
      },
      { capture: true, passive: true },
    );
  // The offers are scaled by their own stage (ofertas/quadro.ts), and not by this page as well.
  const ajustar = () => (musica ? quadro.removeAttribute('style') : encaixar(quadro));
  ajustar();
  addEventListener('resize', ajustar);

  const mostrarOfertas = (chave: string) => {
    guardar.gravar(chave);
    tipo.gravar('OFERTAS');
    musica = criarMusicaDaTv({ nuvem, fetch: pedir, chave });
    ajustar();
    quadro.innerHTML = '';
    quadro.className = 'ofertas';
    iniciarTvOfertas({
      host: quadro,
      nuvem,
      fetch: pedir,
      agoraTv: Date.now,
      chave,
      memoria: guardaNoNavegador(CHAVE_MEMORIA),
      css: folhaDasOfertas,
      fundoDaGaleria: (id, emPe) => `fundos/${id}${emPe ? '-em-pe' : ''}.jpg`,
      som,
      musica,
      aoRevogar: () => {
        guardar.gravar(null);
        tipo.gravar(null);
        location.reload();
      },
    });
  };

  const chave = guardar.ler();
  if (!demo && chave && tipo.ler() === 'OFERTAS') mostrarOfertas(chave);
  else
    iniciarTv({
      raiz: quadro,
      nuvem,
      fetch: demo ? fetchDemo(busca, agora) : pedir,
      agora,
      guardar,
      aoLigarOfertas: mostrarOfertas,
    });
  // Letters are fetched when the first word needs them, which may be months after the page.
  document.fonts.addEventListener('loadingerror', recomecarSeMudou);
  manterTelaAcesa();
};

const quadro = document.getElementById('quadro');
if (quadro) comecar(quadro);
// With the service worker a TV that is switched on before its network still finds this page.
if ('serviceWorker' in navigator && location.protocol === 'https:')
  navigator.serviceWorker.register('../sw.js').catch(() => {});
