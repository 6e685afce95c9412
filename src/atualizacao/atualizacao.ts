import '../estilos/atualizacao.css';
import { type Marcacao, VAZIO } from '../kit/marcacao';
import { type Adiamento, adiamentoNoAparelho, marcaDoAdiamento } from './adiamento';
import { aoFaltarArquivo } from './arquivo-antigo';
import type { FonteDaVersaoApk, FonteDoServiceWorker } from './fontes';
import { situacaoDaVersao } from './versao';
import { avisoDaAtualizacao, type EstadoDaAtualizacao } from './visoes';

interface Opcoes {
  documento: Document;
  /** Opens the page of the newer version. */
  recarregar(): void;
  apk?: FonteDaVersaoApk | null;
  sw?: FonteDoServiceWorker | null;
  agora?: () => Date;
  adiamento?: Adiamento;
  conectado?: () => boolean;
  /** The least time between two checks on return to the app. */
  intervaloMs?: number;
}

/**
 * Tells of a newer version, in an element of its own beside the app's root, which redraws never touch.
 * Start it in every setting: with neither source it still tells when a late file is gone after an update.
 */
export const iniciarAvisoAtualizacao = ({
  documento,
  recarregar,
  apk,
  sw,
  agora = () => new Date(),
  adiamento = adiamentoNoAparelho(),
  conectado = () => navigator.onLine !== false,
  intervaloMs = 600_000,
}: Opcoes) => {
  const estado: EstadoDaAtualizacao = {
    publicada: null,
    situacao: 'EM_DIA',
    instalada: null,
    baixando: false,
    recarregar: false,
  };
  const elemento = documento.createElement('div');
  elemento.className = 'atualizacao';
  elemento.hidden = true;
  documento.body.append(elemento);

  let parado = false;
  let consultando = false;
  let ultimaConsulta = 0;
  let desenhado: Marcacao = VAZIO;

  const adiada = () =>
    estado.publicada !== null && adiamento.ler() === marcaDoAdiamento(estado.publicada.versionCode, agora());

  /** What has to stay in reach on a screen stands above the notice, however tall its letters make it. */
  const medida = new ResizeObserver(() => {
    const altura = elemento.querySelector<HTMLElement>('.faixa')?.offsetHeight;
    documento.body.style.setProperty('--novidade', altura ? `${altura + 12}px` : '0px');
  });

  const cobrir = () => elemento.querySelector<HTMLDialogElement>('dialog:not([open])')?.showModal();

  const desenhar = () => {
    if (parado) return;
    const calado = !estado.recarregar && estado.situacao === 'DISPONIVEL' && adiada();
    const novo = calado ? VAZIO : avisoDaAtualizacao(estado);
    if (novo === desenhado) return;
    desenhado = novo;
    elemento.innerHTML = novo;
    elemento.hidden = !novo;
    for (const faixa of elemento.querySelectorAll('.faixa')) medida.observe(faixa);
    cobrir();
  };

  const comparar = async (fonte: FonteDaVersaoApk) => {
    const instalada = await fonte.instalada();
    const publicada = instalada && (await fonte.publicada());
    if (!publicada) return;
    if (publicada.versionCode !== estado.publicada?.versionCode) estado.baixando = false;
    estado.instalada = instalada;
    estado.publicada = publicada;
    estado.situacao = situacaoDaVersao(instalada, publicada);
  };

  const consultar = async () => {
    if (!apk || consultando || parado || !conectado()) return;
    consultando = true;
    ultimaConsulta = agora().getTime();
    await comparar(apk);
    consultando = false;
    desenhar();
  };

  const adiar = () => {
    if (estado.publicada) adiamento.gravar(marcaDoAdiamento(estado.publicada.versionCode, agora()));
  };

  const agir = (acao: string | undefined) => {
    const { publicada, situacao, baixando } = estado;
    if (acao === 'recarregar') return recarregar();
    if (!publicada) return;
    if (acao === 'atualizar') {
      estado.baixando = true;
      apk?.abrir(publicada.url);
    }
    if (situacao !== 'DISPONIVEL') return;
    if (acao === 'depois' && !baixando) adiar();
    if (acao === 'fechar') {
      estado.baixando = false;
      adiar();
    }
  };

  const tocar = ({ target }: Event) => {
    const botao = target instanceof Element ? target.closest<HTMLElement>('[data-acao]') : null;
    if (!botao) return;
    agir(botao.dataset.acao);
    desenhar();
  };

  const aoVoltar = () => {
    if (documento.hidden) return;
    sw?.conferir();
    if (agora().getTime() - ultimaConsulta >= intervaloMs) void consultar();
  };

  const pedirRecarga = () => {
    estado.recarregar = true;
    desenhar();
  };

  elemento.addEventListener('click', tocar);
  // A required update cannot be put off, not even with the phone's own back key.
  elemento.addEventListener('close', cobrir, true);
  documento.addEventListener('visibilitychange', aoVoltar);
  if (sw?.controlado) sw.aoTrocar(pedirRecarga);
  const pararDeOuvir = aoFaltarArquivo(pedirRecarga);

  return {
    estado,
    elemento,
    consultar,
    tocar,
    primeira: consultar(),
    parar: () => {
      parado = true;
      documento.removeEventListener('visibilitychange', aoVoltar);
      pararDeOuvir();
      elemento.remove();
    },
  };
};
