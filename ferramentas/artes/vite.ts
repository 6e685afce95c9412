import { existsSync, mkdirSync, renameSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import type { Plugin } from 'vite';
import { FAIXAS, TEMAS } from './tabela.ts';

type Conteudo = string | Uint8Array;

const arquivos = (): [caminho: string, fazer: () => Promise<Conteudo>][] => [
  ...TEMAS.flatMap(tema =>
    [false, true].map((emPe): [string, () => Promise<Conteudo>] => [
      `tv/fundos/${tema.id}${emPe ? '-em-pe' : ''}.jpg`,
      async () => (await import('./fundos.ts')).desenharFundo(tema, emPe),
    ]),
  ),
  ...FAIXAS.map((faixa): [string, () => Promise<Conteudo>] => [
    faixa.arquivo,
    async () => (await import('./faixas.ts')).gravarFaixa(faixa),
  ]),
];

/**
 * Makes the pictures and the music that are missing among the public files, before they are needed. A file
 * that somebody has put there stays.
 */
export const artes = (): Plugin => ({
  name: 'artes',
  async configResolved({ publicDir, logger }) {
    const faltam = arquivos().filter(([caminho]) => !existsSync(join(publicDir, caminho)));
    if (!faltam.length) return;
    logger.warn('Fazendo os fundos e as músicas das ofertas…');
    for (const [caminho, fazer] of faltam) {
      const destino = join(publicDir, caminho);
      mkdirSync(dirname(destino), { recursive: true });
      // Written under another name until it is whole. When the build is stopped here, the next one finds the file
      // missing and makes it.
      const parcial = `${destino}.${process.pid}`;
      writeFileSync(parcial, await fazer());
      renameSync(parcial, destino);
    }
  },
});
