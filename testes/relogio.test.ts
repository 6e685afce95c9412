/*
 * Checks that browser and store clocks can be moved together, first to a working morning and then
 * to the next day.
 */
import { expect, test } from 'vitest';
import { controlar } from '../loja-local/controle.ts';
import { abrirNavegador, servir } from './app.ts';
import { acertarRelogios, comSenha, parear, semAvisos, texto } from './passos.ts';

const loja = controlar(await servir());
const { perfil } = await abrirNavegador();

test('a journey can set the time of day that it needs, and go on to the next day', async () => {
  const contexto = await perfil();
  await acertarRelogios(contexto, loja, '2026-03-09T09:30-04:00');
  const pagina = await contexto.newPage();
  await parear(pagina, await loja('convite'));
  await comSenha(pagina);
  await semAvisos(pagina);
  await texto(pagina, 'Hoje, 09/03');
  await expect.poll(async () => Number(await pagina.locator('.numeros b').first().innerText())).toBeGreaterThan(100);

  // From 09:30 to 08:00 is 22.5 hours. The open page must notice the expired login without a
  // reload.
  await acertarRelogios(contexto, loja, '2026-03-10T08:00-04:00');
  await texto(pagina, 'Sua entrada venceu');
});
