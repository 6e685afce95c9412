import { expect, test } from 'vitest';

// The demo's courier stands in for the real one.
const fontes = import.meta.glob<string>(['../telas/**/*.ts', './toques.ts', '!**/*.test.ts', '!**/demonstracao.ts'], {
  query: '?raw',
  import: 'default',
  eager: true,
});

/** A table of actions, with its indentation: it ends before the next line that is no deeper. */
const TABELA = /^( *).*\b(?:clique|acoes|daCasca)(?::| =) (?:porNome.*\()?(\{[\s\S]*?)\n(?!\1 |\n)/gm;

// The first feature that knows an action's name takes the tap: a second one with the same name would never get it.
test("an action's name belongs to one feature, or to the shell", () => {
  const nomes = Object.values(fontes).flatMap(fonte => [
    ...Array.from(fonte.matchAll(/\bacao\(\s*'([\w-]+)'/g), ([, nome]) => nome),
    ...[...fonte.matchAll(TABELA)].flatMap(([, recuo, tabela = '']) =>
      Array.from(tabela.matchAll(new RegExp(`^(?:\\{|${recuo} ) '?([\\w-]+)'?[:,]`, 'gm')), ([, nome]) => nome),
    ),
  ]);
  expect(nomes.filter((nome, i) => nomes.indexOf(nome) < i)).toEqual([]);
});
