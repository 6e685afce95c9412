import { andarRelogios } from '../telas/aprovar/relogios';
import type { Casca } from './casca';
import type { Controles } from './controles';
import { podeCred } from './permissoes';

type Passo = readonly [cadaMs: (c: Casca) => number, faz: (k: Controles, c: Casca, sinal: AbortSignal) => unknown];

/** The polls that keep the screen up to date while a person is in. */
const PASSOS: readonly Passo[] = [
  [
    c => c.opcoes.intervaloMs ?? 5000,
    async (k, c, sinal) => {
      await k.inicio.atualizarPainel(sinal);
      // Asked for after the day's figures, because the list of what customers owe may be long.
      if (podeCred(c)) k.crediario?.emSilencio(cr => cr.atualizarInicio());
    },
  ],
  [() => 2000, (k, _, sinal) => k.aprovar.atualizar(sinal)],
  [() => 3000, (k, _, sinal) => k.ajudas.atualizar(sinal)],
  [c => c.opcoes.intervaloMs ?? 5000, k => void k.lojas.atualizar()],
  [() => 60_000, k => k.lojas.listar()],
  [() => 5000, k => k.abastecimento?.pronto?.insistir()],
  [() => 60_000, k => k.sino?.emSilencio(s => s.contarSino())],
  [() => 60_000, k => k.contas?.pronto?.virarODia()],
  [() => 1000, (_, c) => andarRelogios(c.raiz, c.agora())],
];

/**
 * Skips a poll while the one before is still being answered: on a slow network readings would pile up, and what the
 * person sends would wait behind them. No reading is given up here: the port ends those that get no answer.
 */
const umaPorVez = (faz: () => unknown) => {
  let lendo = false;
  return async () => {
    if (lendo) return;
    lendo = true;
    try {
      await faz();
    } finally {
      lendo = false;
    }
  };
};

export const criarRelogios = (c: Casca, controles: Controles) => {
  let ligados: ReturnType<typeof setInterval>[] = [];
  let fim = new AbortController();

  const parar = () => {
    ligados.forEach(clearInterval);
    ligados = [];
    // Gives up the readings on their way: nobody needs them any more, and each holds a connection.
    fim.abort();
    controles.inicio.parar();
  };

  const comecar = () => {
    // The polls start again when the person's profile has changed, and must not run twice.
    parar();
    fim = new AbortController();
    const { signal } = fim;
    const primeiras = PASSOS.map(([cada, faz]) => {
      const passo = umaPorVez(() => faz(controles, c, signal));
      ligados.push(setInterval(passo, cada(c)));
      return passo();
    });
    return Promise.allSettled(primeiras);
  };

  return { comecar, parar };
};
