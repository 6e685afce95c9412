/*
 * Checks which address each question becomes and that the answer passes through the schema handed
 * to ler. The fake ler notes the address and parses a minimal answer, so no network is used.
 */
import { parse } from 'valibot';
import { expect, test } from 'vitest';
import type { ModuloDeLeitura, PerguntaAoModulo } from './contrato';
import { modulosNuvem } from './porta';

// Page 1 and an empty q are left out, and the slash in a/b is encoded so that the id stays one
// part of the path.
test.each<[ModuloDeLeitura, PerguntaAoModulo, string]>([
  ['stock', { days: 1, q: '', filter: 'NEGATIVE', page: 1 }, 'stock?days=1&filter=NEGATIVE'],
  ['customers', { q: 'Zé & Cia', page: 2 }, 'customers?q=Z%C3%A9+%26+Cia&page=2'],
  ['sales', { id: 'a/b' }, 'sales/a%2Fb?'],
])('%s with %j asks for %s', async (modulo, pergunta, rota) => {
  const pedidas: string[] = [];
  const porta = modulosNuvem({
    ler: async (pedida, esquema) => {
      pedidas.push(pedida);
      return parse(esquema, {
        sections: [{ title: 'A', items: [{ title: 'sem valor' }, { title: 'nulo', value: null }] }],
      });
    },
  });
  const { sections } = await porta.consultarModulo(modulo, pergunta);
  expect(pedidas).toEqual([`/v1/app/modules/${rota}`]);
  // A record without a value is not the same as one whose value is not known.
  expect(sections[0]?.items.map(i => i.value)).toEqual([undefined, null]);
});
