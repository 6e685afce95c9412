/*
 * Starts the notice of new versions with the source that fits: the demo's, the Android package's
 * or the service worker's.
 */
import { noApk } from '../aparelho/ponte';
import { NUVEM_ARUVE } from '../aparelho/vinculos';
import { iniciarAvisoAtualizacao } from '../atualizacao/atualizacao';
import { atualizacaoDoApk, atualizacaoDoServiceWorker } from '../atualizacao/fontes';

/** Tells of newer versions, and keeps the app's files for when there is no network. */
export const cuidarDaVersao = async (busca: URLSearchParams, recarregar: () => void) => {
  // Nobody waits for the registration, and its failure is swallowed: the notice starts either way.
  if (!noApk() && 'serviceWorker' in navigator && location.protocol === 'https:')
    navigator.serviceWorker.register('./sw.js').catch(() => {});
  iniciarAvisoAtualizacao({ documento: document, recarregar, ...(await fontes(busca)) });
};

const fontes = async (busca: URLSearchParams) => {
  // Asked first, so that a demo gets its own source inside the package too.
  if (busca.get('demo') === '1')
    return (await import('../demonstracao/atualizacao')).avisoDemonstracao(busca.get('atualizacao'));
  return noApk() ? { apk: atualizacaoDoApk(NUVEM_ARUVE) } : { sw: atualizacaoDoServiceWorker() };
};
