import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { fileURLToPath } from 'node:url';

export const RAIZ = fileURLToPath(new URL('..', import.meta.url));

/** Ends the command with one sentence for the person, without a stack trace that would hide it. */
export const parar = frase => {
  console.error(frase);
  process.exit(1);
};

const exigirNode = () => {
  const [maior = 0, menor = 0] = process.versions.node.split('.').map(Number);
  if ((maior === 20 && menor >= 19) || (maior === 22 && menor >= 12) || maior > 22) return;
  parar(`O ARUVÉ precisa do Node.js 20.19, ou 22.12 em diante; esta máquina tem o ${process.versions.node}.`);
};

const lerPacotes = arquivo => {
  const caminho = join(RAIZ, arquivo);
  return existsSync(caminho) ? JSON.parse(readFileSync(caminho, 'utf8')).packages : {};
};

/** True when the packages of the lock file are installed. Those for other platforms don't count. */
const pacotesInstalados = () => {
  const instalados = lerPacotes('node_modules/.package-lock.json');
  return Object.entries(lerPacotes('package-lock.json')).every(
    ([nome, p]) => nome === '' || p.optional || instalados[nome]?.version === p.version,
  );
};

/** Runs npm in the project, the same one that runs this command if there is one. False: it failed. */
export const npm = (...args) => {
  const { npm_execpath: este } = process.env;
  const { status } = este
    ? spawnSync(process.execPath, [este, ...args], { cwd: RAIZ, stdio: 'inherit' })
    : spawnSync('npm', args, { cwd: RAIZ, stdio: 'inherit', shell: process.platform === 'win32' });
  return status === 0;
};

export const prepararPacotes = () => {
  exigirNode();
  if (pacotesInstalados()) return;
  console.log('Instalando os pacotes…');
  // Some versions of npm report success even when nothing was installed.
  if (!npm('ci', '--no-audit', '--no-fund', '--loglevel=error') || !pacotesInstalados())
    parar('Os pacotes não puderam ser instalados: confira a internet e tente de novo.');
};

const NOMES = ['chromium', 'chromium-browser', 'google-chrome-stable', 'google-chrome', 'chrome'];

/** The Chromium of this machine: the setting CHROMIUM, else the first one on PATH. */
export const acharChromium = () =>
  process.env.CHROMIUM ??
  (process.env.PATH ?? '')
    .split(delimiter)
    .flatMap(pasta => NOMES.map(nome => join(pasta, nome)))
    .find(existsSync);

export const prepararChromium = () => {
  if (acharChromium()) return;
  if (process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')) {
    console.log('Instalando o Chromium…');
    const apt = (...args) =>
      spawnSync('apt-get', args, {
        stdio: ['ignore', 'ignore', 'inherit'],
        env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
      });
    apt('update');
    apt('install', '-y', '--no-install-recommends', 'chromium');
  }
  if (!acharChromium())
    parar('Falta o Chromium para os testes no navegador: instale-o, ou diga onde ele está em CHROMIUM.');
};
