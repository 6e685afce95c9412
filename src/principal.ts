import './estilos/entrada.css';
import { marcaDePareamentoNoNavegador, soDemonstracaoNoEndereco } from './aparelho/vinculos';
import { iniciarApp } from './casca/app';
import { NAO_CARREGOU } from './casca/estado';
import { esc, html } from './kit/marcacao';
import { LOGO_ARUVE } from './kit/visoes';
import { lerAparelho } from './partida/aparelho';
import { trocarEndereco } from './partida/iphone';
import { prepararLoja } from './partida/loja';

/** Whoever has a store of their own and opens the demo's bare address wants the store. */
const sairDaDemonstracao = () => {
  if (!soDemonstracaoNoEndereco(location.search) || !marcaDePareamentoNoNavegador().ler()) return;
  const real = location.pathname + location.hash;
  if (!trocarEndereco(real)) location.replace(real);
};

const comecar = async (raiz: HTMLElement) => {
  const aparelho = lerAparelho();
  const busca = new URLSearchParams(location.search);
  const partida =
    busca.get('demo') === '1'
      ? (await import('./demonstracao/partida')).prepararDemonstracao(busca, aparelho)
      : await prepararLoja(aparelho);
  await iniciarApp(raiz, partida).carregada;
};

const oferecerOutraVez = (raiz: HTMLElement) => {
  raiz.innerHTML = html`
  <main class="entrada">
    ${LOGO_ARUVE}
    <section class="porta">
      <p role="alert">${esc(NAO_CARREGOU)}</p>
      <p><a class="b largo" href="">Tentar de novo</a></p>
    </section>
  </main>`;
};

sairDaDemonstracao();
const raiz = document.getElementById('app');
const carregada = raiz
  ? comecar(raiz).catch(falha => {
      oferecerOutraVez(raiz);
      throw falha;
    })
  : Promise.resolve();
void carregada.finally(() =>
  import('./partida/atualizacao').then(
    m => m.cuidarDaVersao(new URLSearchParams(location.search)),
    () => {
      // Without a network there is no newer version either.
    },
  ),
);
