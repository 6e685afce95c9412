import { lerInstalada, lerPublicada, type VersaoInstalada, type VersaoPublicada } from './versao';

/** Where the phone package learns of a newer one. */
export interface FonteDaVersaoApk {
  instalada(): Promise<VersaoInstalada | null>;
  publicada(): Promise<VersaoPublicada | null>;
  /** Opens the address outside the app: the system's browser downloads the package. */
  abrir(url: string): void;
}

/** Where a page learns that a newer offline worker has taken over. */
export interface FonteDoServiceWorker {
  readonly controlado: boolean;
  aoTrocar(f: () => void): void;
  conferir(): void;
}

const ESPERA_CONSULTA_MS = 4000;

const buscarJson = async (url: string): Promise<unknown> => {
  try {
    const resposta = await fetch(url, { cache: 'no-store', signal: AbortSignal.timeout(ESPERA_CONSULTA_MS) });
    return resposta.ok ? await resposta.json() : null;
  } catch {
    return null;
  }
};

export const atualizacaoDoApk = (nuvem: string): FonteDaVersaoApk => ({
  instalada: async () => lerInstalada(await buscarJson('./aruve-versao.json')),
  publicada: async () => lerPublicada(await buscarJson(`${nuvem}/app/versao.json?t=${Date.now()}`), nuvem),
  abrir: url => {
    open(url, '_blank', 'noopener');
  },
});

/** Null where there is no offline worker: over plain http and in old browsers. */
export const atualizacaoDoServiceWorker = (): FonteDoServiceWorker | null => {
  if (!('serviceWorker' in navigator) || location.protocol !== 'https:') return null;
  const { serviceWorker } = navigator;
  return {
    controlado: serviceWorker.controller !== null,
    aoTrocar: f => serviceWorker.addEventListener('controllerchange', f),
    conferir: () => {
      serviceWorker
        .getRegistration()
        .then(r => r?.update())
        .catch(() => {});
    },
  };
};
