import { ehObjeto } from '../kit/objeto';
import type { DestinoDoAviso } from './contrato';

const LINK = /^(?:aruve:\/\/|.*#)([a-z-]{1,30})\/([\w.%-]{1,128})$/s;

const doLink = (link: string): DestinoDoAviso | null => {
  if (link === 'aruve://entregas' || link === '#entregas') return { tipo: 'entregas', id: '' };
  const [, tipo, id] = LINK.exec(link) ?? [];
  if (!tipo || !id) return null;
  try {
    return { tipo, id: decodeURIComponent(id) };
  } catch {
    return null;
  }
};

/** Where a link, a page address or the data of a notice leads inside the app. */
export const destinoDe = (x: unknown): DestinoDoAviso | null => {
  if (typeof x === 'string') return doLink(x);
  if (!ehObjeto(x)) return null;
  const { deepLink, tipo, pedidoId } = x;
  if (typeof deepLink === 'string') return doLink(deepLink);
  return typeof tipo === 'string' && typeof pedidoId === 'string' ? doLink(`#${tipo.toLowerCase()}/${pedidoId}`) : null;
};

/**
 * The address of a page to which a tapped notice has led names what `abrir` has to open. That is then taken out of the
 * address, otherwise every reload would open it again.
 */
export const destinoDoEndereco = (abrir: (destino: DestinoDoAviso) => void): void => {
  const destino = destinoDe(location.hash);
  if (!destino) return;
  // Only after the caller has finished its set-up: before that it cannot open anything.
  setTimeout(() => {
    history.replaceState(history.state, '', location.pathname + location.search);
    abrir(destino);
  });
};
