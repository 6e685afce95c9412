import type { Objeto } from '../kit/objeto';

/** Notices of the Android kind know more than the shared contract tells. */
export interface AvisoDaTela extends NotificationOptions {
  renotify: boolean;
  vibrate: number[];
}

const DENTRO_DO_APP = /^\.\/#[a-z-]{1,30}\/[\w.%-]{1,128}$/;

const texto = (valor: unknown, padrao: string, maximo: number) =>
  typeof valor === 'string' ? valor.slice(0, maximo) : padrao;

/** The notice for a push message. Whatever came, there is one to show: the browser demands it. */
export const avisoDoPush = ({ title, body, url, pedidoId, alertId, tipo }: Objeto) => {
  const opcoes: AvisoDaTela = {
    body: texto(body, '', 240),
    icon: 'icones/aruve-256.png',
    // Android shows only its outline.
    badge: 'icones/aruve-aviso.png',
    // The same subject again takes the place of the notice on screen, and alerts anew.
    tag: String(pedidoId || alertId || 'aruve'),
    renotify: true,
    requireInteraction: tipo === 'APROVAR',
    vibrate: [200, 100, 200, 100, 200],
    silent: false,
    data: { url: typeof url === 'string' && DENTRO_DO_APP.test(url) ? url : './' },
  };
  return { titulo: texto(title, 'ARUVÉ', 80), opcoes };
};
