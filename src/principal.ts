import './estilos/entrada.css';
import { marcaDePareamentoNoNavegador, soDemonstracaoNoEndereco } from './aparelho/vinculos';
import { paginaMudou } from './atualizacao/arquivo-antigo';
import { iniciarApp } from './casca/app';
import { comArquivos, NAO_CARREGOU, vigiarArquivos } from './kit/arquivos';
import { esc, html } from './kit/marcacao';
import { LOGO_ARUVE } from './kit/visoes';
import { lerAparelho } from './partida/aparelho';
import { trocarEndereco } from './partida/iphone';
import { prepararLoja } from './partida/loja';

/** On a device that is paired with a store, the bare address of the demo (`?demo=1` alone) opens the store. */
const sairDaDemonstracao = () => {
  if (!soDemonstracaoNoEndereco(location.search) || !marcaDePareamentoNoNavegador().ler()) return;
  const real = location.pathname + location.hash;
  if (!trocarEndereco(real)) location.replace(real);
};

/** A browser that blocks the site's data cannot keep a pairing, and the app would fail at each step. */
const guardaDados = () => {
  try {
    return localStorage.length >= 0;
  } catch {
    return false;
  }
};

/**
 * The offline worker tells of a tapped notice, perhaps while the app is still opening. So the notice's address becomes
 * the page's own, where the app looks for it. The demo does not know what the notice speaks of: the store opens instead.
 */
const ouvirAvisos = () =>
  navigator.serviceWorker?.addEventListener('message', ({ data }: MessageEvent<{ url: string }>) => {
    if (busca.get('demo') === '1') location.replace(data.url);
    else trocarEndereco(data.url);
  });

const comecar = async (raiz: HTMLElement) => {
  const aparelho = lerAparelho();
  if (busca.get('demo') === '1') {
    const { prepararDemonstracao } = await comArquivos(() => import('./demonstracao/partida'));
    return iniciarApp(raiz, prepararDemonstracao(busca, aparelho));
  }
  if (guardaDados()) return iniciarApp(raiz, await prepararLoja(aparelho));
  oferecerOutraVez(raiz, 'Este navegador bloqueia os dados do site. Libere-os nas configurações e abra de novo.');
  return null;
};

const oferecerOutraVez = (raiz: HTMLElement, porque: string) => {
  raiz.innerHTML = html`
  <main class="entrada">
    ${LOGO_ARUVE}
    <section class="porta">
      <p role="alert">${esc(porque)}</p>
      <p><button type="button" class="b largo">Tentar de novo</button></p>
    </section>
  </main>`;
  // A reload, for it keeps an invite that stands in the address.
  raiz.querySelector('button')?.addEventListener('click', () => location.reload());
};

/** Work that the person does not wait for: newer versions, and the copy of the app for when there is no network. */
const cuidarDoResto = async (app: Awaited<ReturnType<typeof comecar>>) => {
  const chegou = await app?.carregada;
  const atualizacao = await comArquivos(() => import('./partida/atualizacao')).catch(() => null);
  void atualizacao?.cuidarDaVersao(busca, app?.recarregar ?? (() => location.reload()));
  // The browser may have kept a page whose files an update has taken away.
  if (app && !(chegou && atualizacao) && (await paginaMudou())) app.abrirDeNovo();
};

vigiarArquivos();
sairDaDemonstracao();
const busca = new URLSearchParams(location.search);
ouvirAvisos();
const raiz = document.getElementById('app');
const comecou = raiz ? comecar(raiz) : Promise.resolve(null);
comecou.then(cuidarDoResto, falha => {
  if (raiz) oferecerOutraVez(raiz, NAO_CARREGOU);
  void cuidarDoResto(null);
  throw falha;
});
