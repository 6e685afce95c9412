import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Plugin } from 'vite';

interface Pacote {
  version: string;
  license?: string;
  dev?: boolean;
  optional?: boolean;
  devOptional?: boolean;
}

const daCasa = ({ dev, optional, devOptional }: Pacote) => dev || optional || devOptional;

/** Every package that may reach a device, whichever of the pages, workers and style sheets takes it there. */
const texto = () => {
  const { packages }: { packages: Record<string, Pacote> } = JSON.parse(readFileSync('package-lock.json', 'utf8'));
  return Object.entries(packages)
    .filter(([pasta, pacote]) => pasta && !pasta.includes('/@types/') && !daCasa(pacote))
    .map(([pasta, { version, license }]) => {
      const arquivo = existsSync(pasta) && readdirSync(pasta).find(nome => /^licen[cs]e/i.test(nome));
      const inteira = arquivo ? `\n\n${readFileSync(join(pasta, arquivo), 'utf8').trim()}` : '';
      return `${pasta.replace(/.*node_modules\//, '')} ${version} (${license})${inteira}\n`;
    })
    .join(`\n${'-'.repeat(80)}\n\n`);
};

/** Publishes, beside the app, the licences of what it ships. */
export const licencas = (): Plugin => ({
  name: 'licencas',
  apply: 'build',
  generateBundle() {
    this.emitFile({ type: 'asset', fileName: 'licencas.txt', source: texto() });
  },
});
