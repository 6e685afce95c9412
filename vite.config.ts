import {
  build,
  defineConfig,
  loadEnv,
  type Plugin,
  type PluginOption,
  type PreviewServer,
  type ResolvedConfig,
  type Rolldown,
  type ViteDevServer,
} from 'vite';
import { VitePWA } from 'vite-plugin-pwa';
import { artes } from './ferramentas/artes/vite.ts';
import { licencas } from './ferramentas/licencas.ts';
import { parar } from './ferramentas/preparar.mjs';
import { silueta } from './ferramentas/silueta.ts';
import { desenhosDaDemonstracao, lojaLocal } from './loja-local/vite.ts';

const ALVO_DA_TV = 'chrome63';

/**
 * The page's content policy names the cloud, the one foreign origin the app may call.
 * While the sources are served, Vite puts styles inline, so only the built page carries it.
 */
const politica = (nuvem: string, proprias: readonly string[]): Plugin => ({
  name: 'politica-da-pagina',
  apply: 'build',
  transformIndexHtml: html =>
    html.replace(
      '<!-- politica -->',
      `<meta http-equiv="Content-Security-Policy" content="${[
        "default-src 'self'",
        `connect-src 'self' ${nuvem}`,
        "img-src 'self' data: blob:",
        ...proprias,
        "object-src 'none'",
        "base-uri 'none'",
        "form-action 'none'",
      ].join('; ')}">`,
    ),
});

/** The worker that keeps the app's files on the device. The build writes their list into it. */
const trabalhadorOffline = (): PluginOption => {
  const doFundo: string[] = [];
  const anotar: Plugin = {
    name: 'arquivos-do-fundo',
    writeBundle: (_, arquivos) => {
      doFundo.push(...Object.keys(arquivos).filter(nome => nome.startsWith(PASTA_DO_FUNDO)));
    },
  };
  const trabalhador = VitePWA({
    strategies: 'injectManifest',
    srcDir: 'src/sw',
    filename: 'sw.ts',
    injectRegister: false,
    manifest: false,
    integration: {
      // The plugin builds the worker by itself, and would print its progress even when our build is silent.
      configureCustomSWViteBuild: construcao => {
        construcao.logLevel = 'warn';
      },
    },
    injectManifest: {
      rollupFormat: 'iife',
      target: ALVO_DA_TV,
      globPatterns: ['**/*.{html,js,css,wasm,woff2,png,svg,webmanifest}'],
      // These files are large, and fetched only when they are used.
      globIgnores: ['vendor/fundo/**', 'tv/fundos/**', 'tv/musicas/**', 'video/**', 'app/montador.worker-*.js'],
      maximumFileSizeToCacheInBytes: 4_000_000,
      // The names of these files change with their content, so they need no revision.
      dontCacheBustURLsMatching: /^(app|estilos)\//,
      // The worker fetches the files in this order, the smallest first: so the barcode decoder, larger than all the
      // rest, holds up none.
      manifestTransforms: [
        arquivos => ({
          // Of the files that take the background off photos the worker gets only the names.
          manifest: [
            ...arquivos.toSorted((a, b) => a.size - b.size),
            ...doFundo.map(url => ({ url, revision: null, size: 0 })),
          ],
          warnings: [],
        }),
      ],
    },
  });
  return [anotar, trabalhador];
};

/**
 * The files that take the background off photos have a folder of their own: no device fetches them before its first
 * photo.
 */
const DO_FUNDO = /^(ort-wasm|fundo\.worker)|\.onnx$/;
const PASTA_DO_FUNDO = 'vendor/fundo/';
const pasta = (nome = '') => (DO_FUNDO.test(nome) ? PASTA_DO_FUNDO : nome.endsWith('.css') ? 'estilos/' : 'app/');

const saida: Rolldown.OutputOptions = {
  entryFileNames: a => `${pasta(a.name)}[name]-[hash].js`,
  chunkFileNames: 'app/[name]-[hash].js',
  // The runtime's script ends in .mjs, which not every server sends as a script.
  assetFileNames: ({ names: [nome = ''] }) =>
    `${pasta(nome)}[name]-[hash]${nome.endsWith('.mjs') ? '.js' : '[extname]'}`,
};

/**
 * The page for the browsers of TV sets, which stopped at Chromium 63. It is one script: a TV runs for months,
 * and an update would take away what it had yet to fetch.
 */
const paginaDaTv = (nuvem: string): Plugin => {
  let app: ResolvedConfig;
  return {
    name: 'pagina-da-tv',
    apply: 'build',
    configResolved: config => {
      app = config;
    },
    closeBundle: {
      // Runs before the offline worker's list is written, which names these files too.
      order: 'pre',
      sequential: true,
      handler: async erro => {
        if (erro) return;
        await build({
          configFile: false,
          root: app.root,
          base: './',
          logLevel: app.logLevel ?? 'info',
          publicDir: false,
          define: app.define ?? {},
          build: {
            target: ALVO_DA_TV,
            outDir: app.build.outDir,
            emptyOutDir: false,
            assetsInlineLimit: 0,
            modulePreload: false,
            rollupOptions: { input: { tv: 'tv/index.html' }, output: { ...saida, codeSplitting: false } },
          },
          // The script finds its files relative to the page. By default it would use `import.meta`, which Chromium 63
          // lacks.
          experimental: {
            renderBuiltUrl: (arquivo, { hostType }) => (hostType === 'js' ? `../${arquivo}` : undefined),
          },
          plugins: [politica(nuvem, ["media-src 'self' blob: data:"])],
        });
      },
    },
  };
};

/** People who type the address with a remote control leave out its last slash. Without this they would get the app. */
const enderecoDaTv = (): Plugin => {
  const montar = ({ middlewares }: ViteDevServer | PreviewServer) => {
    middlewares.use((req, res, next) => {
      const [caminho, busca] = (req.url ?? '').split('?');
      if (caminho !== '/app/tv') return next();
      res.writeHead(302, { location: `/app/tv/${busca ? `?${busca}` : ''}` }).end();
    });
  };
  return { name: 'endereco-da-tv', configureServer: montar, configurePreviewServer: montar };
};

/** Refuses a cloud address that pages may not call. Otherwise somebody would notice it only in the shop. */
const origemDaNuvem = (endereco = 'https://nuvem.aruve.example') => {
  const url = URL.canParse(endereco) ? new URL(endereco) : null;
  const segura = url?.protocol === 'https:' || (url?.protocol === 'http:' && url.hostname === 'localhost');
  return url && segura
    ? url.origin
    : parar(`ARUVE_NUVEM precisa ser um endereço com https:// (ou http://localhost), e não ${endereco}.`);
};

export default defineConfig(({ command, mode }) => {
  const ambiente = loadEnv(mode, process.cwd(), 'ARUVE_');
  const nuvem = origemDaNuvem(ambiente.ARUVE_NUVEM);
  return {
    // Addresses in the built files are relative: they work wherever the files are published, also in the phone package.
    base: command === 'build' ? './' : '/app/',
    envPrefix: 'ARUVE_',
    define: { __NUVEM_ARUVE__: JSON.stringify(nuvem) },
    build: {
      target: 'es2022',
      assetsInlineLimit: 0,
      rollupOptions: { output: saida },
    },
    worker: { format: 'es', rollupOptions: { output: saida }, plugins: () => [silueta(ambiente.ARUVE_SILUETA)] },
    plugins: [
      artes(),
      politica(nuvem, ["script-src 'self' 'wasm-unsafe-eval'", "manifest-src 'self' blob:", "media-src 'self' blob:"]),
      lojaLocal(),
      desenhosDaDemonstracao(),
      silueta(ambiente.ARUVE_SILUETA),
      enderecoDaTv(),
      licencas(),
      paginaDaTv(nuvem),
      trabalhadorOffline(),
    ],
  };
});
