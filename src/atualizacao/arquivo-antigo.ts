/**
 * The page is older than the server's files when the page served now starts from another script.
 * Without this question a lost network would pass for an update.
 */
export const paginaMudou = async () => {
  const entrada = document.querySelector('script[type=module][src]')?.getAttribute('src');
  try {
    const resposta = await fetch('./', { cache: 'no-store' });
    const pagina = await resposta.text();
    // Under maintenance a server answers with a page that has no script of the app.
    return resposta.ok && !!entrada && pagina.includes('/index-') && !pagina.includes(entrada);
  } catch {
    return false;
  }
};

/** Calls when a late file did not load because an update has taken its place. Answers how to stop listening. */
export const aoFaltarArquivo = (avisar: () => void) => {
  const conferir = async () => {
    if (await paginaMudou()) avisar();
  };
  addEventListener('vite:preloadError', conferir);
  return () => removeEventListener('vite:preloadError', conferir);
};
