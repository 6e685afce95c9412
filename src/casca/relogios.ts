import { andarRelogios } from '../telas/aprovar/relogios';
import type { Casca } from './casca';
import type { Controles } from './controles';

type Passo = readonly [cadaMs: (c: Casca) => number, faz: (k: Controles, c: Casca) => unknown];

/** What keeps the day alive on screen while a person is in. */
const PASSOS: readonly Passo[] = [
  [c => c.opcoes.intervaloMs ?? 5000, k => k.inicio.atualizarPainel()],
  [() => 2000, k => k.aprovar.atualizar()],
  [() => 3000, k => k.ajudas.atualizar()],
  [() => 1000, (_, c) => andarRelogios(c.raiz, c.agora())],
];

/** Calls have no time limit of their own: one that gets no answer holds the next back only for so long. */
const DESISTE_MS = 15_000;

/** On a slow network readings would pile up, and what the person sends would wait behind them. */
const umaPorVez = (faz: () => unknown) => {
  let desde: number | null = null;
  return async () => {
    const agora = performance.now();
    if (desde !== null && agora - desde < DESISTE_MS) return;
    desde = agora;
    try {
      await faz();
    } finally {
      if (desde === agora) desde = null;
    }
  };
};

export const criarRelogios = (c: Casca, controles: Controles) => {
  let ligados: ReturnType<typeof setInterval>[] = [];

  const parar = () => {
    ligados.forEach(clearInterval);
    ligados = [];
    controles.inicio.parar();
  };

  const comecar = () => {
    // A second login must not double them.
    parar();
    const primeiras = PASSOS.map(([cada, faz]) => {
      const passo = umaPorVez(() => faz(controles, c));
      ligados.push(setInterval(passo, cada(c)));
      return passo();
    });
    return Promise.allSettled(primeiras);
  };

  return { comecar, parar };
};
