import type { BackgroundGeolocationPlugin } from '@capacitor-community/background-geolocation';
import { umaVez } from '../kit/uma-vez';
import type { PosicaoDoAparelho } from './localizacao';
import { noApk, temPlugin } from './ponte';

const PLUGIN = 'BackgroundGeolocation';
/**
 * Keeps the id of what watches the phone's position. That goes on after the page that started it is gone, and only its
 * id ends it. There is one at a time.
 */
const CHAVE = 'aruve-app-localizacao';
const ENTRE_POSICOES_MS = 300_000;

const abrirPlugin = umaVez(async () => {
  const { registerPlugin } = await import('@capacitor/core');
  const plugin = registerPlugin<BackgroundGeolocationPlugin>(PLUGIN);
  // In an object: the plugin seems to have every method, also `then`, so `await` would take it for a promise.
  return { plugin };
});

const lembrado = () => {
  try {
    return localStorage.getItem(CHAVE);
  } catch {
    return null;
  }
};
const lembrar = (id: string | null) => {
  try {
    if (id) localStorage.setItem(CHAVE, id);
    else localStorage.removeItem(CHAVE);
  } catch {
    // Without storage nobody can end the watcher after this page: it then runs until the phone's app is closed.
  }
};

const tirar = async (id: string) => {
  // Forget the id before anything is awaited: the next watcher may start meanwhile, and its id must not be deleted.
  if (lembrado() === id) lembrar(null);
  const { plugin } = await abrirPlugin();
  await plugin.removeWatcher({ id });
};

/** For when no route is out: ends the watcher of an earlier page, which would otherwise go on following the phone. */
export const esquecerPosicoesAntigas = async () => {
  const id = noApk() && lembrado();
  if (id && (await temPlugin(PLUGIN))) await tirar(id);
};

/**
 * Tells `receber` where the phone is, every five minutes and with the app in the background too. An earlier watcher is
 * ended. `falha` gets a sentence to show. Returns the function that stops it.
 */
export const iniciarPosicoesEntrega = async (
  receber: (geo: PosicaoDoAparelho, at: string) => Promise<unknown>,
  falha: (texto: string) => void,
): Promise<() => Promise<void>> => {
  if (!noApk()) throw new Error('No navegador, a localização funciona com o App aberto.');
  if (!(await temPlugin(PLUGIN))) throw new Error('Este APK ainda não tem o serviço de localização.');
  const { plugin } = await abrirPlugin();
  let ativo = true;
  let enviando = false;
  let ultima = Number.NEGATIVE_INFINITY;

  const id = await plugin.addWatcher(
    {
      backgroundTitle: 'ARUVÉ · Entrega em andamento',
      backgroundMessage: 'Sua localização é registrada durante esta rota. Encerre o dia no ARUVÉ para parar.',
      requestPermissions: true,
      stale: false,
      distanceFilter: 0,
    },
    async (posicao, erro) => {
      if (!ativo) return;
      if (erro) return falha('A localização da entrega está indisponível. Confira as permissões do aparelho.');
      if (!posicao) return;
      const { latitude, longitude, accuracy, time } = posicao;
      if (!time || !Number.isFinite(latitude) || !Number.isFinite(longitude)) return;
      if (enviando || time - ultima < ENTRE_POSICOES_MS) return;
      ultima = time;
      enviando = true;
      await receber({ latitude, longitude, accuracyMeters: accuracy }, new Date(time).toISOString()).catch(() =>
        falha('A posição ficou pendente de envio à loja.'),
      );
      enviando = false;
    },
  );
  const antes = lembrado();
  lembrar(id);
  if (antes) tirar(antes).catch(() => {});
  return () => {
    ativo = false;
    return tirar(id);
  };
};
