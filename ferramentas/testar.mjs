// Types, lint, unit tests and browser tests, in this order, with one line at the end that counts them all.
import { mkdtempSync, readFileSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { npm, prepararChromium, prepararPacotes } from './preparar.mjs';

prepararPacotes();
prepararChromium();

const conta = { passed: 0, failed: 0 };
const contar = (nome, deu) => {
  console.log(`${deu ? '✓' : '✗'} ${nome}`);
  conta[deu ? 'passed' : 'failed']++;
};

contar('tipos', npm('run', '--silent', 'tipos'));
contar('lint', npm('run', '--silent', 'lint'));

const pasta = mkdtempSync(join(tmpdir(), 'aruve-testes-'));
const saida = join(pasta, 'vitest.json');
const relatorios = ['--reporter=default', '--reporter=json', `--outputFile.json=${saida}`];
const testesDeram = npm('exec', '--no', '--', 'vitest', 'run', ...relatorios);
try {
  const { numPassedTests, numFailedTests } = JSON.parse(readFileSync(saida, 'utf8'));
  conta.passed += numPassedTests;
  // A file that does not even load fails without a failed test.
  conta.failed += Math.max(numFailedTests, testesDeram ? 0 : 1);
} catch {
  conta.failed++;
}
rmSync(pasta, { recursive: true, force: true });

console.log(`${conta.passed} passed, ${conta.failed} failed`);
process.exit(conta.failed ? 1 : 0);
