import { type BrowserContext, type BrowserContextOptions, chromium, type Page } from 'playwright-core';
import { build, type Plugin, preview } from 'vite';
import { afterAll, afterEach, beforeEach, expect, inject } from 'vitest';
import { acharChromium } from '../ferramentas/preparar.mjs';
import { CAMINHO_DO_RECOMECO } from '../loja-local/controle.ts';

/**
 * Serves the built app on a port of its own. Each test begins with a fresh local store. So does the second try of a
 * failed one, which would otherwise meet what the first try left there.
 */
export const servir = async (outDir = inject('montado'), plugins: Plugin[] = []) => {
  const servidor = await preview({
    logLevel: 'error',
    plugins,
    build: { outDir },
    preview: { port: 0, host: '127.0.0.1' },
  });
  afterAll(() => servidor.close());
  const [endereco = ''] = servidor.resolvedUrls?.local ?? [];
  const origem = new URL(endereco).origin.replace('127.0.0.1', 'localhost');
  beforeEach(() => fetch(`${origem}${CAMINHO_DO_RECOMECO}`, { method: 'POST' }));
  return origem;
};

export const CELULAR: BrowserContextOptions = {
  viewport: { width: 390, height: 844 },
  userAgent: 'Mozilla/5.0 (Linux; Android 14) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/126.0 Mobile Safari/537.36',
  isMobile: true,
  hasTouch: true,
  locale: 'pt-BR',
  timezoneId: 'America/Manaus',
};

/**
 * A Chromium for one test file. Whatever a page says on its console as an error, a broken content policy included,
 * fails the test that was running; `perdoar` names what a test expects to see. `sem` lists default arguments of the
 * test browser that it has to start without.
 */
export const abrirNavegador = async (args: string[] = [], sem: string[] = []) => {
  const navegador = await chromium.launch({
    executablePath: acharChromium() ?? 'chromium',
    args,
    ignoreDefaultArgs: sem,
  });
  const abertos = new Set<BrowserContext>();
  let queixas: string[] = [];
  let perdoadas: RegExp[] = [];
  afterAll(() => navegador.close());
  afterEach(async () => {
    await Promise.all([...abertos].map(c => c.close()));
    abertos.clear();
    const restam = queixas.filter(q => !perdoadas.some(p => p.test(q)));
    queixas = [];
    perdoadas = [];
    expect(restam).toEqual([]);
  });
  const ouvir = (pagina: Page) => {
    pagina.on('pageerror', e => queixas.push(String(e)));
    pagina.on('console', m => {
      // The browser reports each refusal of the store as an error, but to the app a refusal is an answer like any
      // other.
      const recusa = /\/v\d\/(mobile|tv)\//.test(m.location().url);
      if (m.type() === 'error' && !recusa) queixas.push(m.text());
    });
  };
  return {
    navegador,
    perdoar: (...quais: RegExp[]) => perdoadas.push(...quais),
    /** A fresh profile: nothing stored, nothing paired. */
    perfil: async (opcoes: BrowserContextOptions = CELULAR) => {
      const contexto = await navegador.newContext(opcoes);
      contexto.setDefaultTimeout(15_000);
      abertos.add(contexto);
      contexto.on('page', ouvir);
      return contexto;
    },
  };
};

/** Bundles a file. The function that it returns puts the file's exports into a page, as a global called `name`. */
export const empacotar = async (entry: string, name: string) => {
  const montado = await build({
    configFile: false,
    logLevel: 'error',
    publicDir: false,
    build: { write: false, lib: { entry, formats: ['iife'], name, cssFileName: name } },
  });
  const pecas = [montado].flat().flatMap(m => ('output' in m ? m.output : []));
  return async (pagina: Page) => {
    for (const p of pecas) {
      if (p.type === 'chunk') await pagina.addScriptTag({ content: p.code });
      else await pagina.addStyleTag({ content: String(p.source) });
    }
  };
};
