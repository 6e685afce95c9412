/*
 * Checks how debts are settled, by paying one instalment through baixar and reading it back
 * through recebiveisDe. Each test opens its own customers and debts, so payments in one do not
 * reach the other. Within a test the calls build on each other, since baixar changes the debts in
 * place.
 */
import { expect, test } from 'vitest';
import { criarClientes } from './dados/clientes.ts';
import { criarDividas } from './dados/dividas.ts';
import { criarEstabelecimentos } from './dados/estabelecimentos.ts';
import { baixar, recebiveisDe } from './dividas.ts';

const abrir = () => {
  const clientes = criarClientes('centro', 1, 300);
  const dividas = criarDividas(clientes, criarEstabelecimentos('centro'), 1, new Date('2026-03-16T12:00:00-04:00'));
  const helio = clientes.find(c => c.nome === 'Hélio Marcondes');
  if (!helio) throw new Error('sem cliente');
  const ver = (dia: string) => recebiveisDe(helio, dividas, dia).purchases.flatMap(c => c.installments);
  // Read once, before any payment, so pagar keeps aiming at this instalment even after it is
  // settled and gone from the list.
  const titleId = ver('2026-03-16')[0]?.titleId ?? '';
  const pagar = (principal: number, encargos: number, dia = '2026-03-16') =>
    baixar(
      { dividas, recebidos: [] },
      { pagamentos: [{ titleId, principal, encargos }], dia, em: new Date(dia), methodId: 'pix' },
    );
  return { ver, pagar };
};

test('what is paid today is not owed tomorrow, and what is left goes on costing interest', () => {
  const { ver, pagar } = abrir();
  // R$ 100, fifteen days late: a fine of 2 %, and half a month's interest of 1 %.
  expect(ver('2026-03-16')[0]).toMatchObject({ open: '100.00', fine: '2.00', interest: '0.50', daysLate: 15 });
  // Interest is paid before the fine: 50 of the 100 cents clear it, the other 50 bring the fine
  // from 2.00 to 1.50.
  pagar(0, 1_00);
  expect(ver('2026-03-16')[0]).toMatchObject({ open: '100.00', fine: '1.50', interest: '0.00' });
  pagar(40_00, 1_50);
  expect(ver('2026-03-16')[0]).toMatchObject({ open: '60.00', fine: '0.00', interest: '0.00' });
  // Interest restarts from the payment day on what is left: 6000 cents * 15 days / 3000 = 30
  // cents. The fine was paid down to 0, not null, so it is not charged anew.
  expect(ver('2026-03-31')[0]).toMatchObject({ open: '60.00', fine: '0.00', interest: '0.30', daysLate: 30 });
});

test('the same payment sent twice is settled twice, as long as so much is owed', () => {
  const { ver, pagar } = abrir();
  expect(() => pagar(40_00, 0)).toThrow('APPROVAL_REQUIRED');
  pagar(0, 2_50);
  pagar(50_00, 0);
  expect(() => pagar(50_01, 0)).toThrow('AMOUNT_INVALID');
  pagar(50_00, 0);
  expect(ver('2026-03-16')).toHaveLength(2);
  expect(() => pagar(50_00, 0)).toThrow('TITLE_NOT_OPEN');
});
