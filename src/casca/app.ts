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
import { pararTrabalho } from './por-cima';
import { criarRecomecar } from './recomeco';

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
          // Any other notice leads away from a request too.
          if (destino.tipo !== 'aprovar' && destino.tipo !== 'ajuda') pararTrabalho(c);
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
  /** A new page, while nobody is in. Where one has not helped, the person is told so before the next. */
  const abrirDeNovo = () => {
    if (estado.fase === 'app') return false;
    if (estado.renovada && !dito) {
      dito = true;
      return false;
    }
    void recomecar({ renovada: true }, 'recarregar');
    return true;
  };

  /** For whoever taps: what this page will never load comes with a new one. */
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
    // Built in the order in which they stand here; they call one another only after the start.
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
  // Whoever enters tries again, and is told.
  const carregada = pareamento
    .comecar()
    .then(pintou)
    .then(carregarDentro)
    .catch(falha => {
      // The first tap has the new page: later it would take away what the person has typed.
      if (soPaginaNova(falha) && !estado.renovada) raiz.addEventListener('pointerdown', abrirDeNovo, { once: true });
      return null;
    });
  porta.aoFuncaoDesligada?.(() => void pessoas.funcaoDesligada());
  porta.aoSessaoAcabar?.(entrada.sessaoAcabou);
  porta.aoLojaMudar?.(() => void recomecar());
  // A browser's "Voltar" brings a page back to life as it was left, with whoever was in, or coming in: a computer asks
  // for the password.
  addEventListener('pageshow', e => {
    if (e.persisted && opcoes.senhaSempre && (estado.fase === 'app' || estado.entrando)) void recomecar();
  });
  // Opened where the app is already running, an invite changes nothing but the fragment: the page starts anew with it.
  addEventListener('hashchange', () => {
    if (opcoes.reiniciarApp && location.hash.startsWith(PREFIXO_CONVITE)) void recomecar();
  });

  return {
    estado,
    /** The entry is on the screen, and what comes after it is here; null when that did not arrive. */
    carregada,
    abrirDeNovo,
    /** Nothing that whoever is in began is cut off. */
    recarregar: () => void recomecar({}, 'recarregar'),
    parar: () => {
      calar();
      c.dentro?.relogios.parar();
    },
  };
};
