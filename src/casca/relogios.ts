import { andarRelogios } from '../aprovar/relogios';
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

export const criarRelogios = (c: Casca, controles: Controles) => {
  let ligados: ReturnType<typeof setInterval>[] = [];

  const parar = () => {
    ligados.forEach(clearInterval);
    ligados = [];
    controles.inicio.parar();
  };

  /** A second login must not double them. */
  const comecar = () => {
    parar();
    ligados = PASSOS.map(([cada, faz]) => setInterval(() => faz(controles, c), cada(c)));
  };

  return { comecar, parar };
};
