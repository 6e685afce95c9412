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
      // Its build of the worker would talk over whoever called this one.
      configureCustomSWViteBuild: construcao => {
        construcao.logLevel = 'warn';
      },
    },
    injectManifest: {
      rollupFormat: 'iife',
      target: ALVO_DA_TV,
      globPatterns: ['**/*.{html,js,css,wasm,woff2,png,svg,webmanifest}'],
      // Large, and fetched only when used.
      globIgnores: ['vendor/fundo/**', 'tv/fundos/**', 'tv/musicas/**', 'video/**', 'app/montador.worker-*.js'],
      maximumFileSizeToCacheInBytes: 4_000_000,
      // These names change with their content.
      dontCacheBustURLsMatching: /^(app|estilos)\//,
      // The worker fetches them in this order: the decoder, larger than all the rest, holds nothing up.
      manifestTransforms: [
        arquivos => ({
          // The worker only knows the names of the large ones.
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

/** What takes the background off photos: apart from the rest, for no device gets it before it is used. */
const DO_FUNDO = /^(ort-wasm|fundo\.worker)|\.onnx$/;
const PASTA_DO_FUNDO = 'vendor/fundo/';
const pasta = (nome = '') => (DO_FUNDO.test(nome) ? PASTA_DO_FUNDO : nome.endsWith('.css') ? 'estilos/' : 'app/');

const saida: Rolldown.OutputOptions = {
  entryFileNames: a => `${pasta(a.name)}[name]-[hash].js`,
  chunkFileNames: 'app/[name]-[hash].js',
  // Not every server knows a script by the ending that the runtime's has.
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
      // Before the offline worker's list is written, which names these files too.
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
          // An address that the script names starts from its page; by itself it would come from `import.meta`.
          experimental: {
            renderBuiltUrl: (arquivo, { hostType }) => (hostType === 'js' ? `../${arquivo}` : undefined),
          },
          plugins: [politica(nuvem, ["media-src 'self' blob: data:"])],
        });
      },
    },
  };
};

/** Whoever types the address with a remote control leaves out its last slash, and would get the app. */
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

/** An address that no page may call would be found out only in the shop. */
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
    // The built files lie beside one another wherever they are published, the phone package included.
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
