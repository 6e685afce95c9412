// Prints what the built app costs in the real browser, each figure beside an empty page served the same way.
import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { gzipSync } from 'node:zlib';
import { medirVideo } from './medir-video.mjs';
import { acharChromium, prepararChromium, prepararPacotes, RAIZ } from './preparar.mjs';

prepararPacotes();
prepararChromium();
process.chdir(RAIZ);

/**
 * Imported here and not at the top, because static imports would be resolved before the packages
 * have been prepared.
 */
const { build, preview } = await import('vite');
const { chromium } = await import('playwright-core');

/**
 * A folder of its own keeps this build apart from the usual output; it is deleted at the end.
 */
const outDir = mkdtempSync(join(tmpdir(), 'aruve-medir-'));
await build({ logLevel: 'error', build: { outDir, emptyOutDir: true } });
// Written after the build, which empties the folder first. Served from the same place as the app,
// it shows what the browser and the server cost by themselves.
writeFileSync(join(outDir, 'vazia.html'), '<!doctype html><title>vazia</title><main><h1>.</h1></main>');
/**
 * Port 0 lets the system pick a free one, which is read back for the address below.
 */
const servidor = await preview({ logLevel: 'error', build: { outDir }, preview: { port: 0, host: '127.0.0.1' } });
const app = `http://localhost:${servidor.httpServer.address().port}/app/`;
const navegador = await chromium.launch({ executablePath: acharChromium() });

/**
 * An odd number, so that the median is a time that was really measured: the fifth of nine.
 */
const VEZES = 9;
/**
 * Sorts a copy and leaves the caller's list in order. Of an even number it takes the upper middle
 * one, the 31st of 60.
 */
const mediana = numeros => numeros.toSorted((a, b) => a - b)[Math.floor(numeros.length / 2)];
const kb = bytes => `${(bytes / 1024).toFixed(1)} KB`;
const celular = {
  viewport: { width: 390, height: 844 },
  isMobile: true,
  userAgent: 'Mozilla/5.0 (Linux; Android 14) Chrome/126.0 Mobile Safari/537.36',
};

/** How many times slower than this machine a cheap phone is. */
const DEVAGAR = 6;

/** Opens a page with an empty cache; what it loads after its first heading stands is not counted. */
const abrir = async (endereco, rate = 1) => {
  // A service worker could answer requests from its own cache, so it is blocked; the new context
  // begins with nothing stored.
  const contexto = await navegador.newContext({ ...celular, serviceWorkers: 'block' });
  const pagina = await contexto.newPage();
  await (await contexto.newCDPSession(pagina)).send('Emulation.setCPUThrottlingRate', { rate });
  const corpos = new Map();
  // Starts reading each body as soon as its response arrives, since none can be read once the
  // context is closed. One that cannot be read counts as empty.
  pagina.on('response', r =>
    corpos.set(
      r.url(),
      r.body().catch(() => Buffer.alloc(0)),
    ),
  );
  // Runs before the page's own scripts, so the observer is already there when the first heading is
  // inserted.
  await pagina.addInitScript(() => {
    new MutationObserver((_, olheiro) => {
      if (!document.querySelector('h1')) return;
      globalThis.pronta = performance.now();
      olheiro.disconnect();
      // The callback of a frame runs before that frame is painted. The timer set inside it fires
      // afterwards, so `naTela` includes layout and painting, which `pronta` does not.
      requestAnimationFrame(() =>
        setTimeout(() => {
          globalThis.naTela = performance.now();
        }),
      );
    }).observe(document, { childList: true, subtree: true });
  });
  await pagina.goto(endereco);
  // The paint entry and `naTela` come independently of each other, so both are awaited before
  // anything is read.
  await pagina.waitForFunction(
    () => performance.getEntriesByName('first-contentful-paint').length && globalThis.naTela,
  );
  const { usados, ...tempos } = await pagina.evaluate(() => ({
    pintou: performance.getEntriesByName('first-contentful-paint')[0].startTime,
    pronta: globalThis.pronta,
    naTela: globalThis.naTela,
    usados: performance
      .getEntriesByType('resource')
      .filter(r => r.startTime < globalThis.pronta)
      .map(r => r.name),
  }));
  // The page's own document is not among the resource entries and is added by hand. Sizes are
  // those after gzip here, however the server sent the files.
  const arquivos = await Promise.all(
    [pagina.url(), ...usados].map(async url => ({ url, bytes: gzipSync((await corpos.get(url)) ?? '').length })),
  );
  await contexto.close();
  return { ...tempos, arquivos };
};

/**
 * Visits the page nine times at full speed and prints the medians. The list of files is taken from
 * the first visit alone.
 */
const medirPagina = async (nome, endereco) => {
  const vezes = [];
  for (let i = 0; i < VEZES; i++) vezes.push(await abrir(endereco));
  const { arquivos } = vezes[0];
  const soma = lista => lista.reduce((total, a) => total + a.bytes, 0);
  const codigo = arquivos.filter(a => /\.(js|css)$/.test(a.url));
  console.log(
    [
      nome.padEnd(22),
      `primeira pintura ${mediana(vezes.map(v => v.pintou)).toFixed(0)} ms`,
      `pronta ${mediana(vezes.map(v => v.pronta)).toFixed(0)} ms`,
      `${arquivos.length} arquivos, ${kb(soma(arquivos))}`,
      `scripts e estilos ${kb(soma(codigo))}`,
    ].join(' · '),
  );
};

/** Opens the two pages in turns, because whatever else the machine does then slows down both. */
const compararDevagar = async (vazia, entrada) => {
  // One list per page in the order of the arguments, the empty page at 0 and the entrance at 1,
  // which is how they are taken apart below.
  const tempos = [[], []];
  for (let i = 0; i < VEZES; i++)
    for (const [qual, endereco] of [vazia, entrada].entries())
      tempos[qual].push((await abrir(endereco, DEVAGAR)).naTela);
  const [daVazia, daEntrada] = tempos.map(mediana);
  console.log(
    `entrada na tela com CPU ${DEVAGAR}× mais lenta: ${daEntrada.toFixed(0)} ms, ${(daEntrada / daVazia).toFixed(1)} vezes a página vazia (${daVazia.toFixed(0)} ms)`,
  );
};

/** The demo pretends that the fingerprint takes this long. */
const CONFIRMACAO_MS = 700;

/** Runs `medir` in the page at the speed of a cheap phone, and prints the median of the times that it returns. */
const medirDevagar = async (pagina, nome, medir) => {
  // The page is already loaded when it is slowed down, so only the work of `medir` is affected.
  // That may be a function or, as in `medirRedesenho`, the text of an expression.
  const protocolo = await pagina.context().newCDPSession(pagina);
  await protocolo.send('Emulation.setCPUThrottlingRate', { rate: DEVAGAR });
  const tempos = await pagina.evaluate(medir);
  await protocolo.detach();
  console.log(`${nome}: um redesenho com CPU ${DEVAGAR}× mais lenta, ${mediana(tempos).toFixed(1)} ms`);
};

/**
 * A tap that redraws, with the layout that follows. The actions take turns, so that each redraw has something
 * new to read; `mexer` changes the page before it.
 */
const medirRedesenho = (pagina, nome, acoes, mexer = () => {}) =>
  medirDevagar(
    pagina,
    nome,
    `Array.from({ length: 60 }, (_, i) => {
    const raiz = document.getElementById('app');
    const acoes = ${JSON.stringify(acoes)};
    raiz.dataset.acao = acoes[i % acoes.length];
    (${mexer})(raiz);
    document.body.getBoundingClientRect();
    const antes = performance.now();
    raiz.click();
    document.body.getBoundingClientRect();
    return performance.now() - antes;
  })`,
  );

/**
 * Times the first drawing of the home screen after the login tap, and then its redraws, once with
 * all figures changing and once with a single one.
 */
const medirInicio = async () => {
  const pagina = await (await navegador.newContext(celular)).newPage();
  await pagina.goto(`${app}?demo=1`);
  await pagina.waitForSelector('[data-acao="entrar"]');
  const pintou = await pagina.evaluate(
    () =>
      new Promise(responder => {
        let tocou = 0;
        // Watches before the click, so that even a drawing that follows at once is seen.
        new MutationObserver((_, olheiro) => {
          if (!document.querySelector('.vendas-hoje')) return;
          olheiro.disconnect();
          requestAnimationFrame(() => setTimeout(() => responder(performance.now() - tocou)));
        }).observe(document.getElementById('app'), { childList: true, subtree: true });
        tocou = performance.now();
        document.querySelector('[data-acao="entrar"]').click();
      }),
  );
  // The pretended wait for the fingerprint lies between tap and drawing and is taken off: 760 ms
  // measured would be printed as 60.
  console.log(`Início: primeira pintura ${(pintou - CONFIRMACAO_MS).toFixed(0)} ms depois da confirmação`);
  await pagina.click('button[data-acao="avisos-depois"]');
  await medirRedesenho(pagina, 'Início com 8 caixas, todos os valores', ['olho']);
  await medirRedesenho(pagina, 'Início com 8 caixas, um só valor', ['olho'], raiz => {
    // The page already shows what the tap will draw, but for one figure.
    raiz.click();
    // The first tap has led to the state that the timed tap will reach again. Its HTML is kept,
    // the second tap takes the app back, and the kept HTML is put in place with one figure
    // altered.
    const depois = raiz.querySelector('main').innerHTML;
    raiz.click();
    raiz.querySelector('main').innerHTML = depois;
    raiz.querySelector('.caixa .fim b').textContent = 'R$ 0,00';
  });
  await pagina.context().close();
};

/**
 * Sends one command to the local store and returns its answer. The path starts with a slash, so it
 * replaces /app/ in the address instead of being added to it.
 */
const mandar = async (comando, ...valores) => {
  const body = JSON.stringify({ comando, valores });
  const headers = { 'content-type': 'application/json' };
  return (await fetch(new URL('/loja-local/controle', app), { method: 'POST', headers, body })).json();
};

/** Logs in at the local store, which has longer lists than the demo. */
const entrarNaLoja = async () => {
  const pagina = await (await navegador.newContext(celular)).newPage();
  // The store answers `convite` with the address to open. The first submit belongs to that page,
  // the second to the login form.
  await pagina.goto(await mandar('convite'));
  await pagina.click('[type="submit"]');
  await pagina.fill('[name="usuario"]', 'dona');
  await pagina.fill('[name="senha"]', 'loja1234');
  await pagina.click('[type="submit"]');
  await pagina.click('button[data-acao="avisos-depois"]');
  // A tap so soon on the same place would count as a double one.
  await pagina.waitForTimeout(400);
  return pagina;
};

const medirLista = async () => {
  // The orders are opened before the login, so the list is full when the page first draws it.
  for (let i = 0; i < 300; i++) await mandar('abrirPedido');
  const pagina = await entrarNaLoja();
  await pagina.click('button[data-acao="aba:aprovar"]');
  await pagina.waitForSelector('.pedido');
  await medirRedesenho(
    pagina,
    'Aprovar com 300 pedidos, um sai, outro entra e uma folha abre ou fecha',
    ['sair', 'sair-cancelar'],
    raiz => {
      // Gives the first order another key and moves it to the end. The redraw then has to take out
      // a row that it does not know and put one in at the top.
      const [primeiro, ...outros] = raiz.querySelectorAll('.pedido');
      primeiro.dataset.acao = 'pedido:outro';
      outros.at(-1).after(primeiro);
    },
  );
  await pagina.click('button[data-acao="aba:mais"]');
  await pagina.click('button[data-acao="modulo:ESTOQUE"]');
  await pagina.waitForSelector('.registros');
  const filtros = ['mod-filtro:NEGATIVE', 'mod-filtro:ALL'];
  await medirRedesenho(pagina, 'Estoque com 300 produtos, outro filtro', filtros);
};

const medirSino = async () => {
  // The number makes each title different, from R$ 0,90 to R$ 999,90.
  for (let i = 0; i < 1000; i++) await mandar('abrirAlerta', { title: `Venda cancelada R$ ${i},90`, kind: 'A08' });
  const pagina = await entrarNaLoja();
  await pagina.click('button[data-acao="sino"]');
  await pagina.waitForSelector('.sn-alerta');
  // Closes the sheet outside the measured time, so that each timed tap opens it. The action must
  // be set back to `sino`, because the click that follows reads it.
  await medirRedesenho(pagina, 'Sino com 1000 alertas, abre', ['sino'], raiz => {
    raiz.dataset.acao = 'fechar-folha';
    raiz.click();
    raiz.dataset.acao = 'sino';
  });
};

const medirOrcamento = async () => {
  const pagina = await entrarNaLoja();
  await pagina.click('button[data-acao="aba:vender"]');
  await pagina.fill('[name="q"]', 'com');
  await pagina.keyboard.press('Enter');
  await pagina.waitForSelector('.achado');
  // Taps each result once inside the page, which gives the quote one line per result, and keeps
  // the actions for the taps below.
  const mais = await pagina.locator('.achado').evaluateAll(achados =>
    achados.map(a => {
      a.click();
      return a.dataset.acao;
    }),
  );
  const menos = mais.map(a => a.replace('mais', 'menos'));
  await medirRedesenho(pagina, `Vender com ${mais.length} achados e linhas, +`, mais);
  await pagina.click('button[data-acao="vender-ver"]');
  // Plus and minus on the same line take turns, so the amount does not grow over the 60 taps.
  // Index 9 needs at least ten results.
  await medirRedesenho(pagina, `Orçamento com ${mais.length} linhas, + e −`, [mais[9], menos[9]]);
  // 60 taps on 60 different lines. The taps on + measured above fell on the first 60 results, so
  // with 120 or more the last ones have been added only once, and one − takes them out.
  await medirRedesenho(pagina, `Orçamento com ${mais.length} linhas, − que tira a linha`, menos.slice(-60));
};

/** All that a TV may load: the offers have a style sheet of their own, which comes with them. */
const pesarTv = () => {
  // Picks the files by the start of their names, tv- or ofertas-, with either kind of path
  // separator, and adds up their sizes after gzip.
  const pesos = ['app', 'estilos']
    .flatMap(pasta => readdirSync(join(outDir, pasta)).map(nome => join(outDir, pasta, nome)))
    .filter(caminho => /[/\\](tv|ofertas)-[^/\\]+$/.test(caminho))
    .map(caminho => gzipSync(readFileSync(caminho)).length);
  console.log(`TV com as ofertas: scripts e estilos ${kb(pesos.reduce((total, p) => total + p, 0))}`);
};

/** A TV is redrawn by its clock, each time that a minute has passed. */
const medirTv = async () => {
  const pagina = await (await navegador.newContext({ viewport: { width: 1920, height: 1080 } })).newPage();
  await pagina.addInitScript(() => {
    let minutos = 0;
    // Only `new Date()` without arguments is moved on by the minutes passed. Dates built from a
    // value stay as they are, and `Date.now()` keeps the real time.
    globalThis.Date = class extends Date {
      constructor(...partes) {
        super(...(partes.length ? partes : [Date.now() + 60_000 * minutos]));
      }
    };
    // Nothing is scheduled: the callback is kept and runs when `passarMinuto` is called, so no
    // tick falls between two measurements. A later call would replace the earlier callback.
    globalThis.setInterval = bater => {
      globalThis.passarMinuto = () => {
        minutos++;
        bater();
      };
    };
  });
  await pagina.goto(`${app}tv/?demo=1&caixas=18&sangria=1`);
  await pagina.waitForSelector('.caixa');
  await medirDevagar(pagina, 'TV com 18 caixas', () =>
    Array.from({ length: 60 }, () => {
      const antes = performance.now();
      globalThis.passarMinuto();
      document.body.getBoundingClientRect();
      return performance.now() - antes;
    }),
  );
};

const medirOfertas = async () => {
  await mandar('promover', 143);
  const pagina = await entrarNaLoja();
  await pagina.click('button[data-acao="aba:mais"]');
  await pagina.click('button[data-acao="pr-abrir"]');
  await pagina.click('button[data-acao="vo-abrir"]');
  await pagina.waitForSelector('.vo-oferta');
  await medirRedesenho(pagina, 'Vídeo com 150 ofertas, Trocar abre', ['vo-folha:trocar'], raiz => {
    raiz.dataset.acao = 'vo-folha-fechar';
    raiz.click();
    raiz.dataset.acao = 'vo-folha:trocar';
  });
  const ofertas = await pagina.locator('.vo-todas .vo-oferta').evaluateAll(o => o.map(b => b.dataset.acao));
  // The same offer is tapped each time, so it goes out and comes back in turns.
  await medirRedesenho(pagina, `Trocar com ${ofertas.length} ofertas, uma sai ou entra`, ofertas.slice(0, 1));
};

// The measurements run one after another so that they do not slow each other down. They share one
// local store, and the orders and alerts that one adds are not removed before the next.
await medirPagina('página vazia', `${app}vazia.html`);
await medirPagina('até a entrada', app);
await compararDevagar(`${app}vazia.html`, app);
await medirPagina('página da TV', `${app}tv/?demo=1`);
pesarTv();
await medirTv();
await medirInicio();
await medirLista();
await medirSino();
await medirOrcamento();
await medirOfertas();
await medirVideo(navegador, app, outDir);

await navegador.close();
await servidor.close();
rmSync(outDir, { recursive: true, force: true });
// Ends the process even if something still keeps it alive.
process.exit(0);
