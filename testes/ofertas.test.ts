/*
 * Draws offer screens in a real browser page and measures where their texts, pictures and strips
 * end up. The browser and the bundle are made once; each test then opens its own page with ligar,
 * draws into it with mostrar and reads the layout back. The functions given to evaluate run inside
 * the page: there they can use the bundle and the stage, but the test's own variables must come in
 * as arguments.
 */
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { AGORA, fimDoDia, tela, varias } from '../src/tv/ofertas/exemplo.ts';
import type { Modelo, TelaDeOfertas } from '../src/tv/ofertas/tela.ts';
import { abrirNavegador, empacotar } from './app.ts';

const { perfil } = await abrirNavegador();
const porOfertas = await empacotar('testes/ofertas.pagina.ts', 'ofertas');

declare const ofertas: typeof import('./ofertas.pagina.ts');
declare const palco: HTMLElement;

const mostrar = (pagina: Page, t: TelaDeOfertas, numero = 0) =>
  pagina.evaluate(
    ([t, numero]) => {
      // The drawing brings its own size in design pixels. Only width and height are written to the
      // stage, so the scale that ligar set stays in force.
      const { html, w, h } = ofertas.desenharTv(t, numero);
      Object.assign(palco.style, { width: `${w}px`, height: `${h}px` });
      ofertas.porNoPalco(palco, html, t.agora);
    },
    [t, numero] as const,
  );

/** The stage of a TV whose picture is smaller than the design. */
const ligar = async () => {
  // The longer side of the design, 1920, times .6667 is about 1280, so the square window holds a
  // lying screen as well as a standing one.
  const pagina = await (await perfil({ viewport: { width: 1280, height: 1280 } })).newPage();
  await pagina.setContent(
    '<!doctype html><div id="palco" style="transform: scale(.6667); transform-origin: 0 0"></div>',
  );
  await porOfertas(pagina);
  // The first drawing makes the browser load the fonts. The TV's player, too, draws again once they are there.
  await mostrar(pagina, tela());
  // The empty then drops the set of fonts, which is of no use outside the page.
  await pagina.evaluate(() => document.fonts.ready.then(() => {}));
  return pagina;
};

const LONGO = 'CAFE TORRADO E MOIDO TRADICIONAL EXTRA FORTE SERRA AZUL 500G';
/** Long and short names, goods by weight, prices in the thousands, limits and other last days, side by side. */
const dificeis = (modelo: Modelo, n: number) =>
  varias(n, { inicio: AGORA - 1, de: '2345.67' }).map((o, i) => ({
    ...o,
    nome: (i + n) % 2 ? LONGO : 'LEITE 1L',
    unidade: i % 3 ? 'UN' : 'KG',
    por: i % 3 ? '3.99' : '1234.56',
    fim: fimDoDia(modelo === 'V4' ? 4 : 6 + (i % 2)),
    limite: i % 5 ? null : 12,
  }));

// The strings are the values of porTela under which a model is tried. Each is drawn with five
// different numbers of offers: V3, with four values, makes 20 drawings.
test.each<[Modelo, string[]]>([
  ['V1', ['1', '4', 'LISTA']],
  ['V2', ['1', '4', 'LISTA']],
  ['V3', ['1', '4', '12', 'LISTA']],
  ['V4', ['1']],
  ['V5', ['4', '7']],
  ['V6', ['1', '4', 'LISTA']],
])('%s: whatever is on offer, each text keeps to its card, and nothing covers it', async (modelo, valores) => {
  const pagina = await ligar();
  for (const valor of valores)
    for (const n of [1, 2, 3, 5, 12]) {
      const t = tela({ modelo, porTela: { [modelo]: valor }, frase: 'ESTOQUE', ofertas: dificeis(modelo, n) });
      await mostrar(pagina, t);
      const faltas = await pagina.evaluate(() => {
        const CARTOES = '.m-destaque, .cartao, .lin, .v3-c, .c4, .v3-painel, .v4-main, .v5-cupom, .v6-hero, .v6-l';
        const textos = Array.from(
          palco.querySelectorAll('h1, h2, h3, .nm, .por, .de, .ate-of, .lim-of, .eco, .v4-cont'),
        );
        // Each disc stands for a photo that is missing.
        const discos = Array.from(palco.querySelectorAll('.ft.sf span'));
        // Lines are set tightly: their boxes overlap by a little where their letters do not.
        const cobre = (a: DOMRect, b: DOMRect) =>
          a.left < b.right - 5 && b.left < a.right - 5 && a.top < b.bottom - 5 && b.top < a.bottom - 5;
        return textos
          .filter((e, i) => {
            const r = e.getBoundingClientRect();
            // A text outside all these cards is measured against an empty rectangle at 0,0. It is
            // therefore reported, unless it lies in that very corner, instead of slipping through.
            const c = e.closest(CARTOES)?.getBoundingClientRect() ?? new DOMRect();
            // A price goes with the plate under it, which has the unit.
            const p = (e.closest('.etq, .cx-por, .bloco-por, .v5-preco') ?? e).getBoundingClientRect();
            // These are pixels of the window after scaling, so the 2 allowed here are about 3 of
            // the design.
            const sai = p.left < c.left - 2 || p.right > c.right + 2 || p.top < c.top - 2 || p.bottom > c.bottom + 2;
            // Looking just at the later texts compares each pair once. Of two texts that collide,
            // the earlier one is reported. With one box ending at 100 and the next starting at 96,
            // 96 < 95 is false, and the pair passes.
            return sai || [...textos.slice(i + 1), ...discos].some(outro => cobre(r, outro.getBoundingClientRect()));
          })
          .map(e => `${e.className || e.tagName}: ${e.textContent}`);
      });
      expect(faltas, `${valor}, with ${n} offers`).toEqual([]);
    }
});

test('a name that is too long loses words from its middle, never the weight', async () => {
  const pagina = await ligar();
  const t = tela({ modelo: 'V3', porTela: { V3: '12' }, ofertas: varias(12, { nome: LONGO }) });
  const nome = () => pagina.locator('h2').first().innerText();
  await mostrar(pagina, t);
  const cortado = await nome();
  expect(cortado).toMatch(/^CAFE .*… .*500G$/);
  // The second drawing starts from the same data and must cut at the same place, not shorten the
  // name further.
  await mostrar(pagina, t);
  expect(await nome()).toBe(cortado);
});

test('the seal of V5 goes where the store wants it, unless it would cover an offer', async () => {
  const pagina = await ligar();
  const selo = pagina.locator('.v5-carimbo');
  // Offsets are layout pixels, which the stage's scale does not change, so they compare directly
  // with the design's 1920.
  const lugar = () => selo.evaluate((s: HTMLElement) => [s.offsetLeft, s.offsetTop, s.offsetLeft + s.offsetWidth]);
  const v5 = (x: number, y: number) => tela({ modelo: 'V5', ofertas: varias(7), validade: { x, y } });
  await mostrar(pagina, v5(0, 0));
  expect((await lugar()).slice(0, 2)).toEqual([24, 24]);
  await mostrar(pagina, v5(500, 500));
  // At 500, 500 the seal would cover an offer. It goes to the top right instead, with its right
  // edge at 1920 - 56 = 1864.
  expect((await lugar()).slice(1)).toEqual([26, 1920 - 56]);
});

test('an image of the store is shown where it covers no offer; without its logo the header has the name', async () => {
  const pagina = await ligar();
  const url = 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg"/>';
  const imagem = { url, x: 400, y: 10, w: 50, ar: 1 };
  const nome = pagina.locator('.tv-loja');
  const ver = async (logo: { y: number }) => {
    await mostrar(
      pagina,
      tela({
        ofertas: varias(4),
        imagens: [
          { ...imagem, logo: false },
          { ...imagem, ...logo, logo: true },
        ],
      }),
    );
    // Two equal pictures differ in their logo flag. With the logo at y 10 both are seen and the
    // name is hidden. At 300 the logo would cover an offer, so one picture is left and the name
    // takes its place.
    return [await pagina.locator('.tv-img:visible').count(), await nome.isVisible()];
  };
  expect(await ver({ y: 10 })).toEqual([2, false]);
  expect(await ver({ y: 300 })).toEqual([1, true]);
});

test('on a standing TV the photo leaves its label free, and the strip has no hole, however few the offers', async () => {
  const pagina = await ligar();
  const foto = 'data:image/svg+xml,<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 9 9"/>';
  await mostrar(pagina, tela({ modelo: 'V6', porTela: { V6: '1' }, ofertas: varias(1, { nome: 'SAL', foto }) }));
  // Asks which element is on top just inside the label's lower right corner. A photo lying over
  // the label would be the answer in its place.
  const noAlto = await pagina.locator('.selo').evaluate(selo => {
    const { right, bottom } = selo.getBoundingClientRect();
    return document.elementFromPoint(right - 9, bottom - 3)?.className;
  });
  expect(noAlto).toBe('selo');
  // Half the strip has to fill its window: a half of 1000 in a window of 1080 would give -80 and
  // fail.
  const faixa = await pagina.locator('.trilho').evaluate(t => t.scrollWidth / 2 - (t.parentElement?.clientWidth ?? 0));
  expect(faixa).toBeGreaterThanOrEqual(0);
});

test('the strip of V6 runs on when another page takes the screen', async () => {
  const pagina = await ligar();
  const t = tela({ modelo: 'V6', ofertas: varias(17) });
  // m41 is the horizontal shift, which falls as the strip runs to the left. A strip that began
  // anew with the next page would jump back up to about 0.
  const onde = () => pagina.locator('.trilho').evaluate(e => new DOMMatrix(getComputedStyle(e).transform).m41);
  await mostrar(pagina, t);
  await pagina.waitForTimeout(700);
  const antes = await onde();
  await mostrar(pagina, t, 1);
  expect(await onde()).toBeLessThan(antes);
});
