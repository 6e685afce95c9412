import { temPlugin } from './ponte';

/**
 * The phone's back key, which the package keeps from its page. `voltar` answers whether it had something to go back
 * from: else the app gives way to the one before it, and stays as it is.
 */
export const ouvirTeclaVoltar = async (voltar: () => boolean) => {
  if (!(await temPlugin('App'))) return;
  const { App } = await import('@capacitor/app');
  await App.addListener('backButton', () => {
    if (!voltar()) void App.minimizeApp();
  });
};
