import { digitalDoAparelho, temDigital } from '../aparelho/biometria';
import { chaveDeAcessoDoNavegador } from '../aparelho/chave-de-acesso';
import { cofreIndexedDb } from '../aparelho/cofre';
import { lerLinkDePareamento, PREFIXO_CONVITE } from '../aparelho/vinculos';
import type { OpcoesDoApp, Partida } from '../casca/contrato';
import { espera } from '../kit/espera';
import { criarConexoes } from '../porta/conexoes';
import { daEntradaNuvem } from '../porta/da-entrada';
import { PRAZO_DE_LEITURA_MS } from '../porta/prazo';
import { criarTransporte } from '../porta/transporte';
import type { Aparelho } from './aparelho';
import { opcoesDoIphone, trocarEndereco } from './iphone';

/** The real app: the device's vault, the road to its store, and how this device knows its owner. */
export const prepararLoja = async (a: Aparelho): Promise<Partida> => {
  const { convite, transferido } = lerConvite(a);
  const cofre = cofreIndexedDb();
  const daPorta = { cofre, conexoes: criarConexoes() };
  const transporte = criarTransporte(daPorta);
  const nomeDaPessoa = async () => (await cofre.lerRegistro())?.pessoa ?? '';
  const dono = (await digitalDoAparelho()) ?? (await chaveDeAcessoDoNavegador(cofre, nomeDaPessoa));
  const opcoes: OpcoesDoApp = {
    reiniciarApp: convite => {
      // Somebody may have opened another invite meanwhile: it stands in the address already, and stays there.
      if (convite && !location.hash.startsWith(PREFIXO_CONVITE)) trocarEndereco(convite);
      void recarregar();
    },
    digital: dono ?? { confirmar: () => espera(700).then(() => true) },
    biometria: a.biometria,
    // The package has the fingerprint plugin: then only a screen lock is missing.
    ...(!dono && { toqueSimples: true, semBloqueioDeTela: 'PublicKeyCredential' in window || (await temDigital()) }),
    ...(a.computador && { computador: true, senhaSempre: true }),
    ...(convite && { convite }),
    ...opcoesDoIphone(a, transferido),
  };
  return {
    porta: daEntradaNuvem(transporte),
    opcoes,
    completar: async () => (await import('./resto')).prepararResto(a, { ...daPorta, toqueSimples: !dono }, transporte),
  };
};

const ENTRE_TENTATIVAS_MS = 2000;

/**
 * Waits until the server answers. Without a network, and without a service worker that has the page, a reload would end
 * at the browser's own error page.
 */
const recarregar = async () => {
  const daParaAbrir = () =>
    fetch(location.pathname, { cache: 'no-store', signal: AbortSignal.timeout(PRAZO_DE_LEITURA_MS) }).then(
      r => r.ok,
      () => false,
    );
  while (!navigator.serviceWorker?.controller && !(await daParaAbrir())) await espera(ENTRE_TENTATIVAS_MS);
  location.reload();
};

/**
 * Reads the invite in the page's address and takes it out, so that its code stays neither in the history nor in a
 * reload. A transfer invite that is opened in the iPhone's browser stays in the address: it belongs to the icon that
 * the person is about to add.
 */
const lerConvite = (a: Aparelho) => {
  if (!location.hash.startsWith(PREFIXO_CONVITE)) return { convite: null, transferido: false };
  const transferido = /[?&]transferir=1(&|$)/.test(location.hash);
  const convite = lerLinkDePareamento(location.href, [location.origin]);
  if (convite && transferido && a.iphone && !a.naTelaInicio) return { convite: null, transferido };
  trocarEndereco(location.pathname + location.search);
  return { convite, transferido: transferido && convite !== null };
};
