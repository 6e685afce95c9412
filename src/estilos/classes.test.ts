/*
 * Checks the style sheets as plain text, without a browser: Vite's glob imports load the CSS and
 * TypeScript sources as strings, and regular expressions pick out selectors and class names.
 * Classes found in the common sheets are compared with those in each feature's sheets and markup.
 */
import { expect, test } from 'vitest';

const comuns = import.meta.glob<string>('./*.css', { query: '?raw', import: 'default', eager: true });
const folhas = import.meta.glob<string>('../telas/**/*.css', { query: '?raw', import: 'default', eager: true });
const fontes = import.meta.glob<string>('../telas/**/*.ts', { query: '?raw', import: 'default', eager: true });

/**
 * The feature's folder: `../telas/contas/x.css` splits into `..`, `telas`, `contas` and the file,
 * and index 2 is `contas`.
 */
const dona = (arquivo: string) => arquivo.split('/')[2] ?? '';
const seletores = (folha: string) => folha.replace(/\/\*.*?\*\//gs, '').match(/[^{};]+(?={)/g) ?? [];
const classesDe = (seletor: string) => seletor.match(/(?<=\.)[a-z][\w-]*/g) ?? [];

/** The classes that each feature's markup names. */
const desenhadas = new Map<string, Set<string>>();
for (const [arquivo, fonte] of Object.entries(fontes)) {
  const suas = desenhadas.get(dona(arquivo)) ?? new Set();
  // Splitting at `$` too separates a fixed class from an inserted value: `item ${x}` yields
  // `item`, and the leftover `{x}` matches no class name.
  for (const [, classes = ''] of fonte.matchAll(/class="([^"]*)"/g))
    for (const c of classes.split(/[\s$]/)) suas.add(c);
  desenhadas.set(dona(arquivo), suas);
}

// A style sheet stays on the page once its feature has loaded.
test("no feature's style sheet dresses what another feature draws", () => {
  const deTodos = new Set(Object.values(comuns).flatMap(seletores).flatMap(classesDe));
  // Commas inside parentheses do not split: `:is(.a, .b), .c` makes two selectors, not three.
  const vazam = Object.entries(folhas).flatMap(([arquivo, folha]) =>
    seletores(folha)
      .flatMap(s => s.split(/,(?![^(]*\))/))
      .flatMap(s => {
        const classes = classesDe(s);
        // A selector without any class passes here as well, since `every` is true for an empty
        // list.
        if (classes.every(c => deTodos.has(c))) return [];
        const outras = [...desenhadas].filter(([f, suas]) => f !== dona(arquivo) && classes.every(c => suas.has(c)));
        return outras.map(([f]) => `${s.trim()} of ${arquivo}, in ${f}`);
      }),
  );
  expect(vazam).toEqual([]);
});

test("a feature's style sheet leaves the common classes as they are", () => {
  const comum = new Set(Object.values(comuns).flatMap(seletores).flatMap(classesDe));
  // Works by the first column, so rules indented inside an at-rule are skipped. Selectors with an
  // id, or with a `name` or `data-` attribute, are allowed.
  const mudam = Object.entries(folhas).flatMap(([arquivo, folha]) =>
    // Only outer selectors count: a nested rule belongs to the one that it stands in.
    (folha.replace(/\/\*.*?\*\//gs, '').match(/^[^\s@}][^{}]*(?={)/gm) ?? [])
      .flatMap(s => s.split(/,\n(?=\S)/))
      .filter(s => classesDe(s).every(c => comum.has(c)) && !/#|\[(name|data-)/.test(s))
      .map(s => `${s.trim()} of ${arquivo}`),
  );
  expect(mudam).toEqual([]);
});
