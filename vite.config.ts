import { defineConfig, loadEnv, type Plugin } from 'vite';
import { lojaLocal } from './loja-local/vite.ts';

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
      rollupOptions: {
        output: {
          entryFileNames: 'app/[name]-[hash].js',
          chunkFileNames: 'app/[name]-[hash].js',
          assetFileNames: a =>
            a.names.some(n => n.endsWith('.css')) ? 'estilos/[name]-[hash][extname]' : 'app/[name]-[hash][extname]',
        },
      },
    },
    plugins: [politica(nuvem), lojaLocal()],
  };
});
