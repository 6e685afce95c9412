import { temPlugin } from './ponte';

/**
 * Calls `voltar` at the phone's back key, of which a page in the package does not hear by itself. Where `voltar`
 * answers that there was nothing to go back from, the page before this one comes back, as the pairing screen does
 * from the demo. Without such a page the app is minimised and stays as it is.
 */
export const ouvirTeclaVoltar = async (voltar: () => boolean) => {
  if (!(await temPlugin('App'))) return;
  const { App } = await import('@capacitor/app');
  await App.addListener('backButton', ({ canGoBack }) => {
    if (voltar()) return;
    if (canGoBack) history.back();
    else void App.minimizeApp();
  });
};
