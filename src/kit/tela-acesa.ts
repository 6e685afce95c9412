/**
 * Keeps the screen lit until `fim`, or as long as the page is open. The browser gives the lock back whenever the page
 * is hidden.
 */
export const manterTelaAcesa = (fim?: AbortSignal): void => {
  if (!('wakeLock' in navigator)) return;
  const pedir = async () => {
    if (document.visibilityState !== 'visible') return;
    const luz = await navigator.wakeLock.request('screen').catch(() => null);
    const soltar = () => void luz?.release().catch(() => {});
    if (fim?.aborted) soltar();
    else fim?.addEventListener('abort', soltar);
  };
  void pedir();
  document.addEventListener('visibilitychange', pedir, fim && { signal: fim });
};
