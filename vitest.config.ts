import { defineConfig } from 'vitest/config';
import { desenhosDaDemonstracao } from './loja-local/vite.ts';

export default defineConfig({
  plugins: [desenhosDaDemonstracao()],
  define: { __NUVEM_ARUVE__: JSON.stringify('https://nuvem.aruve.example') },
  test: {
    // A busy machine may stall a test once; a real fault fails again.
    retry: process.env.CI ? 1 : 0,
    projects: [
      {
        extends: true,
        test: {
          name: 'unidades',
          sequence: { groupOrder: 0 },
          include: ['{src,loja-local,ferramentas}/**/*.test.ts'],
          environment: 'node',
          // Tests run in the stores' time zone, as devices do. Between midnight in UTC and midnight there, UTC has
          // another date.
          env: { TZ: 'America/Manaus' },
          // Style sheets are read as texts (src/estilos/classes.test.ts), and empty where a feature imports its own.
          css: { include: /\.css\?raw$/ },
          // A busy machine takes its time; a test that hangs still ends.
          testTimeout: 20_000,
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
          expect: { poll: { timeout: 15_000 } },
          hookTimeout: 60_000,
          maxWorkers: 4,
        },
      },
    ],
  },
});
