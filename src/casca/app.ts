import { marcaDePareamentoNoNavegador, PREFIXO_CONVITE } from '../aparelho/vinculos';
import { soPaginaNova } from '../kit/arquivos';
import { pintou } from '../kit/pintou';
import { umaVez } from '../kit/uma-vez';
import type { Casca, Dentro } from './casca';
import type { Partida } from './contrato';
import { criarDesenho } from './desenhar';
import { criarEntrada } from './entrada';
import { ouvir } from './escuta';
import { estadoInicial } from './estado';
import { criarLojas } from './lojas';
import { criarPareamento } from './pareamento';
import { criarPessoas } from './pessoas';
import { deixar } from './por-cima';
import { criarRecomecar } from './recomeco';

/** Notices that open over the register's request that may be on the screen. Any other leads away from it. */
const SOBRE_O_PEDIDO = ['aprovar', 'ajuda', 'alerta', 'suporte'];

/** Starts the app on the page's root element, with a data port and what the start-up chose for this device. */
export const iniciarApp = (raiz: HTMLElement, partida: Partida) => {
  const { porta, opcoes } = partida;
  const estado = estadoInicial(opcoes);
  let dentro: Dentro | null = null;
  const completar = umaVez(async () => {
    const { porta, aparelho } = await partida.completar();
    Object.assign(opcoes, aparelho);
    opcoes.avisos?.aoTocar(destino => {
      carregarDentro().then(
        d => {
          if (!SOBRE_O_PEDIDO.includes(destino.tipo)) deixar(c);
          d.controles.avisos.abrirDestino(destino);
        },
        () => {
          estado.destino = destino;
        },
      );
    });
    return porta;
  });

  const carregarDentro = umaVez(async () => {
    const [{ criarDentro }, inteira] = await Promise.all([import('./dentro'), completar()]);
    const d = criarDentro(c, inteira);
    await d.prepararLargura();
    dentro = d;
    return d;
  });

  let dito = false;
  /**
   * Opens a new page, unless somebody is in. If this page is itself such a new one and still lacks files, the person
   * first gets the error, and only the next tap opens another page.
   */
  const abrirDeNovo = () => {
    if (estado.fase === 'app') return false;
    if (estado.renovada && !dito) {
      dito = true;
      return false;
    }
    void recomecar({ renovada: true }, 'recarregar');
    return true;
  };

  /** Loads files after a tap. Those that this page can never load any more come with a new page. */
  const ouDeNovo =
    <T>(carregar: () => Promise<T>) =>
    () =>
      carregar().catch((falha): Promise<T> => {
        if (soPaginaNova(falha) && abrirDeNovo()) return new Promise(() => {});
        throw falha;
      });

  const c: Casca = {
    raiz,
    porta,
    completar: ouDeNovo(completar),
    opcoes,
    estado,
    get dentro() {
      return dentro;
    },
    agora: opcoes.agora ?? (() => new Date()),
    marca: opcoes.pareadoUmaVez ?? marcaDePareamentoNoNavegador(),
    carregarDentro: ouDeNovo(carregarDentro),
    desenhar: () => desenho(),
    // These are getters, because the parts are only built below. They call one another only after the start.
    get entrada() {
      return entrada;
    },
    get pareamento() {
      return pareamento;
    },
    get lojas() {
      return lojas;
    },
    get pessoas() {
      return pessoas;
    },
    get recomecar() {
      return recomecar;
    },
  };
  const desenho = criarDesenho(c);
  const entrada = criarEntrada(c);
  const pareamento = criarPareamento(c);
  const lojas = criarLojas(c);
  const pessoas = criarPessoas(c);
  const recomecar = criarRecomecar(c);

  const calar = ouvir(c);
  c.desenhar();
  // If the inside of the app does not load, nothing is shown yet: entering loads it again, and tells if that fails.
  const carregada = pareamento
    .comecar()
    .then(pintou)
    .then(carregarDentro)
    .catch(falha => {
      // The new page opens at the very first tap: later it would take away what the person has typed.
      if (soPaginaNova(falha) && !estado.renovada) raiz.addEventListener('pointerdown', abrirDeNovo, { once: true });
      return null;
    });
  porta.aoFuncaoDesligada?.(() => void pessoas.funcaoDesligada());
  porta.aoSessaoAcabar?.(entrada.sessaoAcabou);
  // Another window has opened another store. An invite that is open in this one comes along to the new page.
  porta.aoLojaMudar?.(() => void recomecar({}, estado.fase === 'config' ? 'recarregar' : undefined));
  // The browser's "Voltar" can show this page again as it was left, with somebody in or about to enter. A computer has
  // to ask for the password then.
  addEventListener('pageshow', e => {
    if (e.persisted && opcoes.senhaSempre && (estado.fase === 'app' || estado.entrando)) void recomecar();
  });
  // An invite that is opened where the app is already running changes only the address fragment: the page starts anew
  // to read it.
  addEventListener('hashchange', () => {
    if (opcoes.reiniciarApp && location.hash.startsWith(PREFIXO_CONVITE)) void recomecar();
  });

  return {
    estado,
    /** Done once the entry is on the screen and the inside of the app has loaded; null when that did not arrive. */
    carregada,
    abrirDeNovo,
    /** Loads the page again, but first finishes what the person has begun. */
    recarregar: () => void recomecar({}, 'recarregar'),
    parar: () => {
      calar();
      c.dentro?.relogios.parar();
    },
  };
};
