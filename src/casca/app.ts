import { marcaDePareamentoNoNavegador } from '../aparelho/vinculos';
import { umaVez } from '../kit/uma-vez';
import { criarLogin } from '../kit/vez';
import type { Porta } from '../porta/contrato';
import type { Casca, Dentro } from './casca';
import type { OpcoesDoApp } from './contrato';
import { criarDesenho } from './desenhar';
import { criarEntrada } from './entrada';
import { ouvir } from './escuta';
import { estadoInicial, NAO_CARREGOU } from './estado';
import { criarLojas } from './lojas';
import { criarPareamento } from './pareamento';
import { criarPessoas } from './pessoas';

/** Starts the app on the page's root element, with a data port and what the start-up chose for this device. */
export const iniciarApp = (raiz: HTMLElement, porta: Porta, opcoes: OpcoesDoApp) => {
  const estado = estadoInicial(opcoes);
  let dentro: Dentro | null = null;
  const carregarDentro = umaVez(async () => {
    const { criarDentro } = await import('./dentro').catch(() => {
      throw new Error(NAO_CARREGOU);
    });
    const d = criarDentro(c);
    await d.prepararLargura();
    dentro = d;
    return d;
  });

  const c: Casca = {
    raiz,
    porta,
    opcoes,
    estado,
    get dentro() {
      return dentro;
    },
    agora: opcoes.agora ?? (() => new Date()),
    marca: opcoes.pareadoUmaVez ?? marcaDePareamentoNoNavegador(),
    login: criarLogin(),
    carregarDentro,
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
  };
  const desenho = criarDesenho(c);
  const entrada = criarEntrada(c);
  const pareamento = criarPareamento(c);
  const lojas = criarLojas(c);
  const pessoas = criarPessoas(c);

  opcoes.avisos?.aoTocar(destino => {
    c.carregarDentro().then(
      d => d.controles.avisos.abrirDestino(destino),
      () => {
        estado.destino = destino;
      },
    );
  });
  const calar = ouvir(c);
  c.desenhar();
  void pareamento.comecar().then(() => c.carregarDentro().catch(() => {}));
  porta.aoFuncaoDesligada?.(() => void pessoas.funcaoDesligada());
  porta.aoSessaoAcabar?.(entrada.sessaoAcabou);
  porta.aoLojaMudar?.(() => opcoes.reiniciarApp?.());

  return {
    estado,
    parar: () => {
      calar();
      c.dentro?.relogios.parar();
    },
  };
};
