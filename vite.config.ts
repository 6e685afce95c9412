import { defineConfig, loadEnv, type Plugin, type Rolldown } from 'vite';
import { VitePWA } from 'vite-plugin-pwa';
import { artes } from './ferramentas/artes/vite.ts';
import { desenhosDaDemonstracao, lojaLocal } from './loja-local/vite.ts';

/**
 * The page's content policy names the cloud, the one foreign origin the app may call.
 * While the sources are served, Vite puts styles inline, so only the built page carries it.
 */
const politica = (nuvem: string): Plugin => ({
  name: 'politica-da-pagina',
  apply: 'build',
  transformIndexHtml: html =>
    html.replace(
      '<!-- politica -->',
      `<meta http-equiv="Content-Security-Policy" content="${[
        "default-src 'self'",
        "script-src 'self' 'wasm-unsafe-eval'",
        `connect-src 'self' ${nuvem}`,
        "img-src 'self' data: blob:",
        "manifest-src 'self' blob:",
        "object-src 'none'",
        "base-uri 'none'",
        "form-action 'none'",
      ].join('; ')}">`,
    ),
});

/** The worker that keeps the app's files on the device. The build writes their list into it. */
const trabalhadorOffline = () =>
  VitePWA({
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
      globPatterns: ['**/*.{html,js,css,wasm,woff2,png,svg,webmanifest}'],
      // Large, and fetched only when used.
      globIgnores: ['vendor/fundo/**', 'tv/fundos/**', 'tv/musicas/**', 'video/**'],
      maximumFileSizeToCacheInBytes: 4_000_000,
      // These names change with their content.
      dontCacheBustURLsMatching: /^(app|estilos)\//,
      // The worker fetches them in this order: the decoder, larger than all the rest, holds nothing up.
      manifestTransforms: [arquivos => ({ manifest: arquivos.toSorted((a, b) => a.size - b.size), warnings: [] })],
    },
  });

const saida: Rolldown.OutputOptions = {
  entryFileNames: 'app/[name]-[hash].js',
  chunkFileNames: 'app/[name]-[hash].js',
  assetFileNames: a =>
    a.names.some(n => n.endsWith('.css')) ? 'estilos/[name]-[hash][extname]' : 'app/[name]-[hash][extname]',
};

export default defineConfig(({ command, mode }) => {
  const ambiente = loadEnv(mode, process.cwd(), 'ARUVE_');
  const nuvem = new URL(ambiente.ARUVE_NUVEM ?? 'https://nuvem.aruve.example').origin;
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
    worker: { format: 'es', rollupOptions: { output: saida } },
    plugins: [artes(), politica(nuvem), lojaLocal(), desenhosDaDemonstracao(), trabalhadorOffline()],
  };
});
