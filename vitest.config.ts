import { defineConfig } from 'vitest/config';

export default defineConfig({
  define: { __NUVEM_ARUVE__: JSON.stringify('https://nuvem.aruve.example') },
  test: {
    projects: [
      {
        extends: true,
        test: {
          name: 'unidades',
          sequence: { groupOrder: 0 },
          include: ['{src,loja-local}/**/*.test.ts'],
          environment: 'node',
        },
      },
      {
        extends: true,
        test: {
          name: 'jornadas',
          sequence: { groupOrder: 1 },
          include: ['testes/**/*.test.ts'],
          globalSetup: 'testes/servidor.ts',
          testTimeout: 60_000,
          hookTimeout: 60_000,
          maxWorkers: 4,
        },
      },
    ],
  },
});
