import type { OpcoesDoApp } from '../casca/contrato';
import type { Aparelho } from './aparelho';

const semFragmento = () => location.pathname + location.search;

/** Changes the address without a reload. A browser may refuse: an invite then stays there, and is good only once. */
export const trocarEndereco = (endereco: string) => {
  try {
    history.replaceState(history.state, '', endereco);
    return true;
  } catch {
    return false;
  }
};

/**
 * On an iPhone the browser and the Home-Screen icon share no storage. The store is paired in the
 * browser, and a single-use invite carries the pairing into the icon: the device key never travels.
 */
export const opcoesDoIphone = (a: Aparelho, transferido: boolean): Partial<OpcoesDoApp> => {
  if (!a.iphone || a.noApk) return {};
  if (a.naTelaInicio) return { iphoneIcone: true, ...(transferido && { conviteTransferido: true }) };
  const elo = document.querySelector<HTMLLinkElement>('link[rel="manifest"]');
  const manifesto = elo?.href;
  let copia: string | null = null;

  /** Puts the invite into the page's address and into its manifest: iOS takes one or the other for the new icon. */
  const preparar = async (link: string) => {
    const convite = new URL(link, location.href);
    if (convite.origin !== location.origin) return;
    trocarEndereco(convite.pathname + convite.search + convite.hash);
    if (!elo || !manifesto) return;
    try {
      const original: Record<string, unknown> = await (await fetch(manifesto)).json();
      const absoluto = (endereco: unknown) => new URL(typeof endereco === 'string' ? endereco : './', manifesto).href;
      const novo = {
        ...original,
        id: original.id ?? absoluto(original.start_url),
        start_url: convite.href,
        scope: new URL('./', manifesto).href,
        // The copied manifest has an address in memory, against which no relative address can be resolved.
        icons: Array.isArray(original.icons) ? original.icons.map(i => ({ ...i, src: absoluto(i.src) })) : [],
      };
      copia = URL.createObjectURL(new Blob([JSON.stringify(novo)], { type: 'application/manifest+json' }));
      elo.href = copia;
    } catch {
      // Without the manifest, the page's address still carries the invite.
    }
  };

  const limpar = () => {
    trocarEndereco(semFragmento());
    if (elo && manifesto) elo.href = manifesto;
    if (copia) URL.revokeObjectURL(copia);
    copia = null;
  };

  return { iphoneSafari: true, telaInicio: { preparar, limpar } };
};
