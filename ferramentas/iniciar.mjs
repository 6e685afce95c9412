// Serves the app and the local store: the built files, or with --fontes the sources while they change.
import { parar, prepararPacotes, RAIZ } from './preparar.mjs';

prepararPacotes();
process.chdir(RAIZ);
const fontes = process.argv.includes('--fontes');
const porta = Number(process.env.PORT ?? 8080);
if (!Number.isInteger(porta) || porta < 0 || porta > 65535) parar('PORT precisa ser um número de 0 a 65535.');

// Keeps the local store's devices in a file: a browser that was paired stays so after a restart.
process.env.LOJA_LOCAL_ARQUIVO ??= '.dados/loja.json';

const { build, createServer, preview } = await import('vite');
const logLevel = 'warn';
if (!fontes) {
  console.log('Montando o aplicativo…');
  await build({ logLevel });
}
// When PORT names a port, no other one will do: browsers that were paired at one address are unknown at another.
const onde = { port: porta, strictPort: process.env.PORT !== undefined };
const servir = () =>
  fontes ? createServer({ logLevel, server: onde }).then(s => s.listen()) : preview({ logLevel, preview: onde });
const servidor = await servir().catch(erro => {
  if (!/already in use/.test(erro.message)) throw erro;
  parar(`A porta ${porta} já está em uso: feche o programa que a usa ou escolha outra em PORT.`);
});

const origem = new URL(servidor.resolvedUrls.local[0]).origin;
console.log(`Demonstração: ${origem}/app/?demo=1&novo=4000`);
console.log(`TV: ${origem}/app/tv/`);
