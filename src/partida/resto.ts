/*
 * Builds the part of the app that is loaded after the entry screens: the full port over the
 * transport that is already there, and the device's cameras, printer and notices. The port comes
 * first, because the notices register through it. What the device lacks is left out of the answer.
 */
import { avisosDoAndroid } from '../aparelho/avisos-android';
import { avisosDoNavegador } from '../aparelho/avisos-navegador';
import { cameraDoNavegador } from '../aparelho/camera-do-navegador';
import type { Cofre } from '../aparelho/cofre';
import { impressoraBluetoothDoAndroid } from '../aparelho/impressora';
import { cameraDoAparelho } from '../aparelho/scanner';
import type { Resto } from '../casca/contrato';
import { cameraDeFotoNoNavegador } from '../kit/camera-de-foto';
import type { Porta } from '../porta/contrato';
import { criarPortaNuvem, type OpcoesDaPorta } from '../porta/porta-nuvem';
import type { Transporte } from '../porta/transporte';
import type { Aparelho } from './aparelho';

/** The whole port, and what this device has: cameras, printer, notices. The entry screens work without them. */
export const prepararResto = async (a: Aparelho, daPorta: OpcoesDaPorta, transporte: Transporte): Promise<Resto> => {
  // The package is asked first: it counts as Android whatever `iphone` says.
  const plataforma = a.noApk ? 'ANDROID' : a.iphone ? 'IOS_PWA' : 'WEB_PWA';
  const porta = criarPortaNuvem({ ...daPorta, plataforma }, transporte);
  // The three searches run side by side, so the slowest one sets the wait. If one of them rejects,
  // the whole preparation does.
  const [camera, impressora, avisos] = await Promise.all([
    cameraDoAparelho().then(nativa => nativa ?? cameraDoNavegador()),
    impressoraBluetoothDoAndroid(),
    escolherAvisos(a, porta),
  ]);
  const cameraDeFoto = cameraDeFotoNoNavegador();
  // Not awaited: a route that cannot be followed must not hold back or break the start.
  if (a.noApk) seguirRotaNaRua(daPorta.cofre).catch(() => {});
  return {
    porta,
    aparelho: {
      camera,
      avisos,
      ...(cameraDeFoto && { cameraDeFoto }),
      ...(impressora && { impressoraBluetooth: impressora }),
    },
  };
};

const seguirRotaNaRua = async (cofre: Cofre) => {
  const { seguirSemNinguem } = await import('../telas/entregas/posicoes');
  await seguirSemNinguem(await cofre.lerRegistro());
};

const escolherAvisos = async (a: Aparelho, porta: Porta) => {
  // A port without `registrarAvisos` answers false, as if the registration had not been taken.
  const registrar = async (r: Parameters<NonNullable<Porta['registrarAvisos']>>[0]) =>
    (await porta.registrarAvisos?.(r)) ?? false;
  const doAndroid = await avisosDoAndroid({ registrar });
  // Inside the package the browser's notices are never tried, even if Android has none.
  if (doAndroid || a.noApk) return doAndroid;
  return avisosDoNavegador({
    registrar,
    chavePublica: async () => (await porta.chaveWebPush?.()) ?? null,
    diagnostico: () => porta.diagnosticoAvisos?.() ?? null,
  });
};
