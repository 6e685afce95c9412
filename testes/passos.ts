import type { BrowserContext, Locator, Page } from 'playwright-core';
import type { controlar } from '../loja-local/controle.ts';

// What journeys do again and again.

export const toque = (pagina: Page, acao: string) => pagina.click(`button[data-acao="${acao}"]`);
export const texto = (pagina: Page, qual: string) => pagina.getByText(qual).first().waitFor();
/** Closes the sheet that rises when somebody first comes in. Below it nothing takes a tap. */
export const semAvisos = (pagina: Page) => toque(pagina, 'avisos-depois');

/**
 * Waits as long as a person takes to read what a button had to tell. A tap on it sooner would count as the second of a
 * double one.
 */
export const lido = (pagina: Page) => pagina.waitForTimeout(350);

/**
 * Waits before the tap. A button that has just appeared or moved takes none for half a second, because the finger may
 * have been on its way to what stood there.
 */
export const tocarParado = async (alvo: Locator) => {
  await alvo.waitFor();
  await alvo.page().waitForTimeout(600);
  await alvo.click();
};
export const tocarToast = (pagina: Page, qual: string) => tocarParado(pagina.locator('.toast', { hasText: qual }));

/** Taps a notice while this page is open: the offline worker then tells it where the notice leads. */
export const tocarAviso = (pagina: Page, destino: string) =>
  pagina.evaluate(url => {
    navigator.serviceWorker.dispatchEvent(new MessageEvent('message', { data: { url } }));
  }, `./#${destino}`);

const FIM_DA_LEITURA = {
  Enter: { key: 'Enter', text: '\r', windowsVirtualKeyCode: 13 },
  Tab: { key: 'Tab', windowsVirtualKeyCode: 9 },
  Space: { key: ' ', text: ' ', windowsVirtualKeyCode: 32 },
};

/**
 * Types a code as a barcode reader does. By their time stamps the keys are a millisecond apart, however long a busy
 * machine takes to deliver them.
 */
export const bipar = async (pagina: Page, codigo: string, fim: keyof typeof FIM_DA_LEITURA = 'Enter') => {
  const protocolo = await pagina.context().newCDPSession(pagina);
  const teclas = [...codigo].map(key => ({ key, text: key, windowsVirtualKeyCode: key.charCodeAt(0) }));
  let timestamp = Date.now() / 1000;
  for (const tecla of [...teclas, { code: fim, ...FIM_DA_LEITURA[fim] }]) {
    timestamp += 0.001;
    await protocolo.send('Input.dispatchKeyEvent', { type: 'keyDown', timestamp, ...tecla });
    await protocolo.send('Input.dispatchKeyEvent', { type: 'keyUp', timestamp, ...tecla });
  }
  await protocolo.detach();
  // Without this pause the next code would count as a part of this one.
  await pagina.waitForTimeout(100);
};

export const comSenha = async (pagina: Page, usuario = 'dona', senha = 'loja1234') => {
  await pagina.fill('[name="usuario"]', usuario);
  await pagina.fill('[name="senha"]', senha);
  await pagina.click('[type="submit"]');
};

/**
 * Sets the clocks of the pages and the store to the same instant: the store refuses a call that was signed at another
 * time. Call it first before anything else, because the store's day begins with its first call.
 */
export const acertarRelogios = async (
  contexto: BrowserContext,
  loja: ReturnType<typeof controlar>,
  instante: string,
) => {
  await loja('acertarRelogio', instante);
  await contexto.clock.setSystemTime(instante);
};

/** A collector comes in, opens the day and is back at the portfolio. */
export const comecarACobrar = async (pagina: Page) => {
  await comSenha(pagina, 'cobrador');
  await texto(pagina, 'Vencido na carteira');
  // With a key, because the button stands where the login's was: a tap there so soon would count as a double one.
  await pagina.locator('[data-acao="cb-dia"]').first().press('Enter');
  await toque(pagina, 'cb-abrir');
  await texto(pagina, 'Bom trabalho!');
  await toque(pagina, 'cb-carteira');
};

/**
 * Opens an invite, names the device and pairs it. The Home will be that of this store alone, unless `vista` says so.
 */
export const parear = async (pagina: Page, convite: string, vista: 'LOJA' | 'TODAS' = 'LOJA') => {
  await pagina.goto(convite);
  await pagina.evaluate(v => localStorage.setItem('aruve-app-vista-lojas', v), vista);
  await texto(pagina, 'Convite de acesso');
  await pagina.fill('[name="nome"]', 'Celular do balcão');
  await pagina.click('[type="submit"]');
  await texto(pagina, 'Entrar na loja');
};

/** Gives the page's device a fingerprint sensor, on which the owner's finger always rests. */
export const porDedoNoSensor = async (pagina: Page) => {
  const protocolo = await pagina.context().newCDPSession(pagina);
  await protocolo.send('WebAuthn.enable');
  const { authenticatorId } = await protocolo.send('WebAuthn.addVirtualAuthenticator', {
    options: {
      protocol: 'ctap2',
      transport: 'internal',
      hasUserVerification: true,
      isUserVerified: true,
      automaticPresenceSimulation: true,
    },
  });
  return { protocolo, authenticatorId };
};
