/** No request takes so long: a window that is still at it has been put to sleep by the phone. */
export const DORMINDO_MS = 120_000;

/**
 * For what two windows of the app must not do at once: the second one waits until the first is done or closed. Where
 * the phone has put the first one to sleep in the middle, the second goes ahead after `DORMINDO_MS`.
 */
export const umaJanelaPorVez = async <T>(nome: string, fazer: () => Promise<T>): Promise<T> => {
  const { locks } = navigator;
  if (!locks) return fazer();
  let comecou = false;
  const comecar = () => {
    comecou = true;
    return fazer();
  };
  try {
    return await locks.request(nome, { signal: AbortSignal.timeout(DORMINDO_MS) }, comecar);
  } catch (erro) {
    if (comecou) throw erro;
    return locks.request(nome, { steal: true }, comecar);
  }
};

/** Calls `fazer` at once, or not at all while some window is inside `umaJanelaPorVez` with the same name. */
export const seNenhumaJanela = async (nome: string, fazer: () => void): Promise<void> => {
  const { locks } = navigator;
  if (!locks) return fazer();
  await locks.request(nome, { ifAvailable: true }, tranca => tranca && fazer());
};
