const semCopia = (endereco: string) => fetch(endereco, { cache: 'no-store' });

/**
 * The page is older than the server's files when the page served now starts from another script.
 * Without this question a lost network would pass for an update.
 */
export const paginaMudou = async (pedir: (endereco: string) => Promise<Response> = semCopia) => {
  const entrada = document.querySelector('script[type=module][src]')?.getAttribute('src') ?? '';
  // What another version's script has in common with this one, as `/index-`: the rest of its name is new.
  const [nome] = /\/\w+-/.exec(entrada) ?? [];
  try {
    const resposta = await pedir('./');
    const pagina = await resposta.text();
    // Under maintenance a server answers with a page that has no script of the app.
    return resposta.ok && !!nome && pagina.includes(nome) && !pagina.includes(entrada);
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
