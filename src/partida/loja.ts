import { avisosDoAndroid } from '../aparelho/avisos-android';
import { avisosDoNavegador } from '../aparelho/avisos-navegador';
import { digitalDoAparelho } from '../aparelho/biometria';
import { cameraDoNavegador } from '../aparelho/camera-do-navegador';
import { chaveDeAcessoDoNavegador } from '../aparelho/chave-de-acesso';
import { cofreIndexedDb } from '../aparelho/cofre';
import type { CameraDeFoto } from '../aparelho/contrato';
import { impressoraBluetoothDoAndroid } from '../aparelho/impressora';
import { cameraDoAparelho } from '../aparelho/scanner';
import { lerLinkDePareamento, PREFIXO_CONVITE } from '../aparelho/vinculos';
import type { OpcoesDoApp } from '../casca/contrato';
import { espera } from '../kit/espera';
import type { Porta } from '../porta/contrato';
import { criarPortaNuvem } from '../porta/porta-nuvem';
import type { Aparelho } from './aparelho';
import { opcoesDoIphone, trocarEndereco } from './iphone';

/** The real app: the device's vault, the road to its store, and what this device can do. */
export const prepararLoja = async (a: Aparelho, cameraDeFoto: CameraDeFoto | null) => {
  const { convite, transferido } = lerConvite(a);
  // Opened where the app is already running, an invite changes nothing but the fragment: the page starts anew with it.
  addEventListener('hashchange', () => location.hash.startsWith(PREFIXO_CONVITE) && location.reload());
  const cofre = cofreIndexedDb();
  const porta = criarPortaNuvem({ cofre, plataforma: a.noApk ? 'ANDROID' : a.iphone ? 'IOS_PWA' : 'WEB_PWA' });
  const nomeDaPessoa = async () => (await cofre.lerRegistro())?.pessoa ?? '';
  const [dono, camera, impressora, avisos] = await Promise.all([
    digitalDoAparelho().then(digital => digital ?? chaveDeAcessoDoNavegador(cofre, nomeDaPessoa)),
    cameraDoAparelho().then(nativa => nativa ?? cameraDoNavegador()),
    impressoraBluetoothDoAndroid(),
    escolherAvisos(a, porta),
  ]);
  if (a.noApk) import('../aparelho/posicoes').then(m => m.esquecerPosicoesAntigas()).catch(() => {});
  const opcoes: OpcoesDoApp = {
    reiniciarApp: () => location.reload(),
    digital: dono ?? { confirmar: () => espera(700).then(() => true) },
    biometria: a.biometria,
    camera,
    avisos,
    ...(!dono && { toqueSimples: true }),
    ...(cameraDeFoto && { cameraDeFoto }),
    ...(impressora && { impressoraBluetooth: impressora }),
    ...(a.computador && { computador: true, senhaSempre: true }),
    ...(convite && { convite }),
    ...opcoesDoIphone(a, transferido),
  };
  return { porta, opcoes };
};

/**
 * The invite in the page's address, read once and taken out of it, so that its code stays neither in
 * the history nor in a reload. A transfer invite opened in the iPhone's browser keeps it: it belongs
 * to the icon that the person is about to add.
 */
const lerConvite = (a: Aparelho) => {
  if (!location.hash.startsWith(PREFIXO_CONVITE)) return { convite: null, transferido: false };
  const transferido = /[?&]transferir=1(&|$)/.test(location.hash);
  const convite = lerLinkDePareamento(location.href, [location.origin]);
  if (convite && transferido && a.iphone && !a.naTelaInicio) return { convite: null, transferido };
  trocarEndereco(location.pathname + location.search);
  return { convite, transferido: transferido && convite !== null };
};

const escolherAvisos = async (a: Aparelho, porta: Porta) => {
  const registrar = async (r: Parameters<NonNullable<Porta['registrarAvisos']>>[0]) =>
    (await porta.registrarAvisos?.(r)) ?? false;
  const doAndroid = await avisosDoAndroid({ registrar });
  if (doAndroid || a.noApk) return doAndroid;
  return avisosDoNavegador({
    registrar,
    chavePublica: async () => (await porta.chaveWebPush?.()) ?? null,
    diagnostico: () => porta.diagnosticoAvisos?.() ?? null,
  });
};
