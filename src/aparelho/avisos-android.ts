/*
 * Gets a push token from the phone and hands it to the cloud, and tells the app whether notices
 * are unavailable, denied, still to be asked for or active. `situacao` and `ativar` both check the
 * package first and the permission second, and both end in `registrarAparelho`. The token comes as
 * an event, not as the result of `register()`, so the listeners and the waiting promise meet in
 * the shared `entregar`.
 */
import type { Channel } from '@capacitor/push-notifications';
import { ehObjeto } from '../kit/objeto';
import type { RegistroDeAvisos } from '../porta/contrato';
import { destinoDe } from './avisos-destino';
import type { AvisosDoAparelho } from './contrato';
import { temPlugin } from './ponte';

const ESPERA_DO_TOKEN_MS = 20_000;

const CANAL: Channel = {
  id: 'aprovacoes',
  name: 'Pedidos de aprovação',
  description: 'Quando um caixa pede aprovação',
  importance: 5,
  // The text stays hidden on a locked screen.
  visibility: 0,
  vibration: true,
  lights: true,
  lightColor: '#1C7A52',
};

/** The package's build writes in `aruve-fcm.json` whether it has the push service. Without that no token ever comes. */
const pacoteTemFirebase = async () => {
  try {
    const resposta = await fetch('./aruve-fcm.json', { cache: 'no-store' });
    const dados: unknown = resposta.ok && (await resposta.json());
    // A 404 makes `dados` false and so answers false; the text "true" in `fcm` does not count
    // either, only the boolean.
    return ehObjeto(dados) && dados.fcm === true;
  } catch {
    return false;
  }
};

interface Opcoes {
  /** Hands the device's token to the cloud; true when the cloud took it. */
  registrar(registro: RegistroDeAvisos): Promise<boolean>;
  temFirebase?: () => Promise<boolean>;
}

/** Notices through the phone's own push service; null outside the package. */
export const avisosDoAndroid = async ({
  registrar,
  temFirebase = pacoteTemFirebase,
}: Opcoes): Promise<AvisosDoAparelho | null> => {
  if (!(await temPlugin('PushNotifications'))) return null;
  const { PushNotifications } = await import('@capacitor/push-notifications');

  let configurado: Promise<boolean> | undefined;
  const ligado = () => (configurado ??= temFirebase());

  let ultimoToken: string | null = null;
  let entregar: (token: string | null) => void = () => {};
  let ouvindo: Promise<unknown> | undefined;
  // The promise is kept, so a second registration waits for the same two listeners instead of
  // adding more.
  const ouvir = () =>
    (ouvindo ??= Promise.all([
      PushNotifications.addListener('registration', ({ value }) => {
        ultimoToken = value;
        entregar(value);
      }),
      PushNotifications.addListener('registrationError', () => entregar(null)),
    ]));

  const pedirToken = () =>
    new Promise<string | null>(responder => {
      // After 20 seconds without an event the last known token answers, or null if none ever came.
      // A token that arrives later still updates `ultimoToken`, but this promise is settled by
      // then.
      const limite = setTimeout(() => responder(ultimoToken), ESPERA_DO_TOKEN_MS);
      entregar = token => {
        clearTimeout(limite);
        responder(token);
      };
      PushNotifications.register().catch(() => entregar(null));
    });

  const registrarAparelho = async () => {
    // The listeners must be in place before `register()` runs, or a quick token would be missed. A
    // channel that cannot be made does not stop the registration.
    await ouvir();
    await PushNotifications.createChannel(CANAL).catch(() => {});
    const token = await pedirToken();
    return token !== null && registrar({ provider: 'FCM', token });
  };

  let registrado = false;
  return {
    meio: 'ANDROID',

    situacao: async () => {
      if (!(await ligado())) return 'INDISPONIVEL';
      const permissao = await PushNotifications.checkPermissions().then(
        p => p.receive,
        () => 'denied',
      );
      if (permissao === 'denied') return 'NEGADO';
      if (permissao !== 'granted') return 'PEDIR';
      if (!registrado) {
        // Set before the work ends, so that a second `situacao` in the meantime does not start
        // another registration. The answer does not wait for the cloud.
        registrado = true;
        registrarAparelho().catch(() => {
          registrado = false;
        });
      }
      return 'ATIVO';
    },

    ativar: async () => {
      if (!(await ligado()))
        return { ok: false, motivo: 'Este App ainda não tem os avisos ligados. Atualize o App da ARUVÉ.' };
      const permissao = await PushNotifications.requestPermissions().catch(() => null);
      // A request that throws gives null and ends here too, like a refusal.
      if (permissao?.receive !== 'granted')
        return {
          ok: false,
          codigo: 'NEGADO',
          motivo: 'Os avisos foram bloqueados. Para ligar: Configurações do celular › Apps › ARUVÉ › Notificações.',
        };
      registrado = true;
      return (await registrarAparelho().catch(() => false))
        ? { ok: true, data: null }
        : {
            ok: false,
            motivo: 'Não deu para registrar este celular para os avisos agora. Confira a internet e tente de novo.',
          };
    },

    aoTocar: abrir => {
      void PushNotifications.addListener('pushNotificationActionPerformed', ({ notification }) => {
        const destino = destinoDe(notification.data);
        if (destino) abrir(destino);
      });
    },
  };
};
