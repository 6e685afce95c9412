import type { Objeto } from '../kit/objeto';

/** The standard type lacks two options that browsers on Android know. */
export interface AvisoDaTela extends NotificationOptions {
  renotify: boolean;
  vibrate: number[];
}

const DENTRO_DO_APP = /^\.\/#[a-z-]{1,30}\/[\w.%-]{1,128}$/;

const texto = (valor: unknown, padrao: string, maximo: number) =>
  typeof valor === 'string' ? valor.slice(0, maximo) : padrao;

/** The notice for a push message, whatever is in it: the browser demands that each one shows something. */
export const avisoDoPush = ({ title, body, url, pedidoId, alertId, tipo }: Objeto) => {
  const opcoes: AvisoDaTela = {
    body: texto(body, '', 240),
    icon: 'icones/aruve-256.png',
    // Android shows only the outline of this picture.
    badge: 'icones/aruve-aviso.png',
    // A new notice about the same subject takes the place of the one on the screen, and alerts again.
    tag: String(pedidoId || alertId || 'aruve'),
    renotify: true,
    requireInteraction: tipo === 'APROVAR',
    vibrate: [200, 100, 200, 100, 200],
    silent: false,
    data: { url: typeof url === 'string' && DENTRO_DO_APP.test(url) ? url : './' },
  };
  return { titulo: texto(title, 'ARUVÉ', 80), opcoes };
};
