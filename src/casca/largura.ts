import { umaVez } from '../kit/uma-vez';
import type { Casca } from './casca';
import type { Computador } from './computador';
import type { TelaDeDentro } from './contrato';
import { perfilDaRua } from './permissoes';
import { ondeTrabalha } from './por-cima';

const LARGURA_COMPUTADOR = '(min-width: 1024px)';

const SO_LARGAS: readonly (TelaDeDentro['t'] | undefined)[] = ['compras', 'produtos'];

/**
 * Fetches the wide frame once the window has room for it, as a tablet held sideways has; a phone never fetches it.
 * Until the frame is here, or where it does not arrive, the phone's frame serves.
 */
export const criarLargura = (c: Casca) => {
  const janela = matchMedia(LARGURA_COMPUTADOR);
  let computador: Computador | null = null;
  const buscar = umaVez(async () => {
    computador = (await import('./computador')).criarComputador(c);
  });
  const preparar = async () => {
    if (janela.matches) await buscar().catch(() => {});
  };
  janela.addEventListener('change', () => {
    // A narrow window has no tables: an open one closes, and the tab below it shows.
    const aqui = ondeTrabalha(c.estado);
    if (!janela.matches && SO_LARGAS.includes(aqui.sub?.t)) aqui.sub = null;
    void preparar().then(c.desenhar);
  });

  return {
    preparar,
    /** The wide window's frame; null where the phone's frame stands. */
    computador: () => {
      const { fase, esperando, pessoa } = c.estado;
      return janela.matches && fase === 'app' && !esperando && pessoa && !perfilDaRua(c) ? computador : null;
    },
  };
};
