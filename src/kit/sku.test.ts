/*
 * Checks the SKU views by matching their markup as text: the number shown, what the buttons carry,
 * and what is left out when data is missing.
 */
import { expect, test } from 'vitest';
import { avisoCodigoEmUso, linhaSku } from './sku';

test('a SKU is shown and copied with its zeros, without the blanks around it', () => {
  expect(linhaSku(' 000123 ')).toMatch(/<b>SKU 000123<.*data-acao="copiar-sku:000123"/s);
  expect(linhaSku('  ', 'Última venda ontem')).toBe('');
});

test('a code in use: its product as far as it is known, and a button only for who may open it', () => {
  const uso = { productId: 'p1', sku: '000123', descricao: 'Café <500 g>', preco: '16.9', podeAbrir: true };
  // `\s` also matches the no-break space that `comValores` puts before each dot; `.*` skips the
  // tag around the amount.
  expect(avisoCodigoEmUso(uso)).toMatch(/<b>SKU 000123\s· Café &lt;500 g&gt;\s· .*R\$ 16,90<.*"uso-abrir:p1"/s);
  const outro = avisoCodigoEmUso({ ...uso, descricao: null, preco: null, podeAbrir: false });
  expect(outro).toContain('<b>SKU 000123</b>');
  expect(outro).not.toContain('uso-abrir');
});
