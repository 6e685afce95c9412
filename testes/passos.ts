import type { Page } from 'playwright-core';

// What journeys do again and again.

export const toque = (pagina: Page, acao: string) => pagina.click(`button[data-acao="${acao}"]`);
export const texto = (pagina: Page, qual: string) => pagina.getByText(qual).first().waitFor();
export const semAvisos = (pagina: Page) => toque(pagina, 'avisos-depois');

export const comSenha = async (pagina: Page, usuario = 'dona', senha = 'loja1234') => {
  await pagina.fill('[name="usuario"]', usuario);
  await pagina.fill('[name="senha"]', senha);
  await pagina.click('[type="submit"]');
};

/** Opens an invite, names the device and pairs it. */
export const parear = async (pagina: Page, convite: string) => {
  await pagina.goto(convite);
  await texto(pagina, 'Convite de acesso');
  await pagina.fill('[name="nome"]', 'Celular do balcão');
  await pagina.click('[type="submit"]');
  await texto(pagina, 'Entrar na loja');
};

/** A device that can tell its owner, whose finger is on the sensor. */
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
