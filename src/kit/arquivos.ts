import { espera } from './espera';

/** Shown when some of the app's own files did not arrive. */
export const NAO_CARREGOU = 'Não deu para carregar o aplicativo. Confira a internet e tente de novo.';

class NaoCarregou extends Error {
  constructor(readonly soPaginaNova: boolean) {
    super(NAO_CARREGOU);
  }
}

/**
 * Whether a part of the app failed to load although its files can be had: this page will never take them, only a new
 * one.
 */
export const soPaginaNova = (falha: unknown) => falha instanceof NaoCarregou && falha.soPaginaNova;

/** Errors that were thrown because a file did not arrive. */
const porFalta = new Set<unknown>();

/** To be called before the first part of the app is fetched. Vite puts a link on the page for each script of a part. */
export const vigiarArquivos = () => {
  const marcar = ({ target }: Event) => {
    if (target instanceof HTMLLinkElement) target.className = 'faltou';
  };
  addEventListener('error', marcar, true);
  addEventListener('vite:preloadError', ({ payload }) => porFalta.add(payload));
};

const buscar = async (link: HTMLLinkElement) => {
  link.className = 'faltou';
  const resposta = await fetch(link.href, { cache: 'reload' });
  // A server under maintenance answers with a page instead of the script.
  if (!resposta.ok || resposta.headers.get('content-type')?.includes('html')) throw new Error(link.href);
  await resposta.blob();
  link.className = 'veio';
};

const buscarFaltantes = async () => {
  // Some browsers report which script was missing only after the part has failed. Safari never does if it got a page
  // instead.
  await espera(100);
  const scripts = [...document.querySelectorAll<HTMLLinkElement>('link[rel=modulepreload]')];
  const faltaram = scripts.some(s => s.className) ? scripts.filter(s => s.className === 'faltou') : scripts;
  await Promise.all(faltaram.map(buscar)).catch(() => {
    throw new NaoCarregou(false);
  });
};

/**
 * Calls `carregar` again if a file was missing. Safari and Firefox remember that a script did not arrive, and ask for
 * it no more: Safari until it was fetched in another way, Firefox as long as the page is open.
 */
export const comArquivos = <T>(carregar: () => Promise<T>): Promise<T> => {
  const tentar = (vez: 1 | 2 | 3): Promise<T> =>
    carregar().catch(async falha => {
      if (!porFalta.has(falha)) throw falha;
      if (vez === 3) throw new NaoCarregou(true);
      if (vez === 2) await buscarFaltantes();
      return tentar(vez === 1 ? 2 : 3);
    });
  return tentar(1);
};
