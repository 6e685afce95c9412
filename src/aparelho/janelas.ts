/** Longer than any one request takes. */
const DORMINDO_MS = 120_000;

/**
 * What two windows of the app must not do at once. It ends with its window; one that the phone has put to sleep in
 * the middle of it holds the others up no longer than this.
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

/** Does it at once, or not at all while a window is at what has that name. */
export const seNenhumaJanela = async (nome: string, fazer: () => void): Promise<void> => {
  const { locks } = navigator;
  if (!locks) return fazer();
  await locks.request(nome, { ifAvailable: true }, tranca => tranca && fazer());
};
