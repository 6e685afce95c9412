/*
 * Checks the screen where a person puts questions to the assistant, against the local store and
 * then in the demo. The store test uses `falhar` to delay one answer and lose another, and looks
 * at what the person finds on coming back. The demo test works by keyboard alone once it is logged
 * in, and ends with a month whose questions are used up. Both reach the field through `campo`,
 * which looks it up afresh at each use and so outlives redraws.
 */
import type { BrowserContextOptions, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { controlar } from '../loja-local/controle.ts';
import { abrirNavegador, CELULAR, servir } from './app.ts';
import { comSenha, parear, semAvisos, texto, toque } from './passos.ts';

const origem = await servir();
const loja = controlar(origem);
const { perfil } = await abrirNavegador();

const COMPUTADOR: BrowserContextOptions = { viewport: { width: 1280, height: 800 }, locale: 'pt-BR' };

const campo = (pagina: Page) => pagina.locator('[data-form="ia-pergunta"] textarea');
/**
 * Returns as soon as the question is sent; waiting for the answer is left to the caller.
 */
const perguntar = async (pagina: Page, pergunta: string) => {
  await campo(pagina).fill(pergunta);
  await pagina.click('[aria-label="Perguntar"]');
};

test('store: an answer waits while the person is elsewhere, a lost one gives the question back, the next person finds nothing', async () => {
  const pagina = await (await perfil({ ...CELULAR, viewport: { width: 360, height: 640 } })).newPage();
  await parear(pagina, await loja('convite'));
  await comSenha(pagina);
  await semAvisos(pagina);

  await toque(pagina, 'ia-abrir');
  // Ordered before the question is asked. The two seconds give the test time to leave the screen
  // while the answer is still on its way.
  await loja('falhar', { caminho: '/assistant/ask', tipo: 'demorar', ms: 2000 });
  // The second click must not ask again. The count further down proves it: of 60 questions, 59 are
  // left.
  await pagina.dblclick('text="Quanto vendi hoje?"');
  await texto(pagina, 'consultando o sistema');
  // The wait begins before the person leaves, because a response that had already arrived would
  // not be noticed.
  const resposta = pagina.waitForResponse(/assistant\/ask$/);
  await toque(pagina, 'aba:inicio');
  await pagina.evaluate(() => scrollTo(0, 200));
  await resposta;
  await pagina.waitForTimeout(100);
  // The answer has come in by now, and the person's place on the other screen must not have moved.
  expect(await pagina.evaluate(() => scrollY)).toBe(200);
  await toque(pagina, 'ia-abrir');
  await texto(pagina, 'Hoje você vendeu');
  await texto(pagina, 'Restam 59 de 60');

  // The answer is taller than the screen. Its first line stands right below the store's name, and the field for the
  // next question is in sight.
  await perguntar(pagina, 'Quem está devendo?');
  const primeiraLinha = pagina.getByText('clientes estão em atraso');
  // With 0 digits the first line may be off by less than half a pixel: 106.6 passes, 107.6
  // doesn't. It is polled because the page may still be scrolling.
  await expect.poll(async () => (await primeiraLinha.boundingBox())?.y).toBeCloseTo(107, 0);
  expect((await campo(pagina).boundingBox())?.y).toBeLessThan(520);

  await loja('falhar', { caminho: '/assistant/ask', tipo: 'perder' });
  await perguntar(pagina, 'E o ano passado?');
  await texto(pagina, 'A loja não respondeu agora');
  // The lost question stands in the field again, ready to be sent once more.
  expect(await campo(pagina).inputValue()).toBe('E o ano passado?');

  await toque(pagina, 'sair');
  await toque(pagina, 'sair-confirmar');
  await comSenha(pagina);
  await toque(pagina, 'ia-abrir');
  await texto(pagina, 'Pergunte sobre a sua loja');
  expect(await campo(pagina).inputValue()).toBe('');
});

test('demo, on a computer: Enter sends, and the field waits for the next question until there is none', async () => {
  const pagina = await (await perfil(COMPUTADOR)).newPage();
  await pagina.goto(`${origem}/app/?demo=1&novo=600000`);
  await comSenha(pagina, 'helena', '2580');
  await semAvisos(pagina);
  await toque(pagina, 'ia-abrir');
  // Typing goes to whatever has the focus, so the field must have it before the first key.
  await expect.poll(() => campo(pagina).evaluate(c => c === document.activeElement)).toBe(true);
  await pagina.keyboard.type('Que dia');
  await pagina.keyboard.press('Shift+Enter');
  await pagina.keyboard.type('foi melhor?');
  await pagina.keyboard.press('Enter');
  await texto(pagina, 'Hoje você já vendeu');
  expect(await pagina.innerText('.ia-pergunta')).toBe('Que dia\nfoi melhor?');
  expect(await campo(pagina).inputValue()).toBe('');
  // No click comes before this: the focus has to have stayed in the field after sending.
  await pagina.keyboard.type('Quem está devendo?');
  expect(await campo(pagina).inputValue()).toBe('Quem está devendo?');

  await pagina.goto(`${origem}/app/?demo=1&novo=600000&ia=esgotada`);
  await comSenha(pagina, 'helena', '2580');
  await toque(pagina, 'ia-abrir');
  await texto(pagina, 'As 60 perguntas deste mês acabaram.');
  // The field is gone from the page, not just hidden or disabled.
  expect(await campo(pagina).count()).toBe(0);
});
