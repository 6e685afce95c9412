import { fetchDemo } from './demonstracao';
import { guardaNaMemoria, guardaNoNavegador } from './guarda';
import { pedir } from './rede';
import { iniciarTv } from './tv';

/** Where the browser keeps what lets this TV see its stores. */
const CHAVE_TV = 'aruve-tv-chave';

const LARGURA = 1920;
const ALTURA = 1080;

const agora = () => new Date();

/** The screens are drawn in one size, and shown as large as the TV allows. */
const encaixar = (quadro: HTMLElement) => {
  const k = Math.min(innerWidth / LARGURA, innerHeight / ALTURA);
  const borda = (janela: number, desenho: number) => `${(janela - desenho * k) / 2}px`;
  quadro.style.transform = `translate(${borda(innerWidth, LARGURA)}, ${borda(innerHeight, ALTURA)}) scale(${k})`;
};

/** The browser gives the lock back whenever the page is hidden. */
const manterAcesa = () => {
  const pedirLuz = () => {
    if (document.visibilityState === 'visible' && 'wakeLock' in navigator)
      navigator.wakeLock.request('screen').catch(() => {});
  };
  pedirLuz();
  document.addEventListener('visibilitychange', pedirLuz);
};

/** The cloud serves the page itself, but for a copy that a shop serves in its own network. */
const origemDaNuvem = () =>
  location.protocol === 'https:' || ['localhost', '127.0.0.1'].includes(location.hostname)
    ? location.origin
    : __NUVEM_ARUVE__;

const comecar = (quadro: HTMLElement) => {
  const busca = new URLSearchParams(location.search);
  const demo = busca.get('demo') === '1';
  encaixar(quadro);
  addEventListener('resize', () => encaixar(quadro));
  iniciarTv({
    raiz: quadro,
    nuvem: origemDaNuvem(),
    fetch: demo ? fetchDemo(busca, agora) : pedir,
    agora,
    guardar: demo ? guardaNaMemoria(busca.get('ligar') === '1' ? null : 'kelp') : guardaNoNavegador(CHAVE_TV),
  });
  manterAcesa();
};

const quadro = document.getElementById('quadro');
if (quadro) comecar(quadro);
// A TV that is switched on before its network still finds this page.
if ('serviceWorker' in navigator && location.protocol === 'https:')
  navigator.serviceWorker.register('../sw.js').catch(() => {});
