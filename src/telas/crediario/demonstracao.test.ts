/*
 * Checks the sums of the demo store directly, without the controller: the charges of late
 * instalments, and how a payment changes what later readings tell.
 */
import { expect, test, vi } from 'vitest';
import { criarDadosDaDemo } from '../../demonstracao/dados';
import { criarCrediarioDemo } from './demonstracao';

// The demo's waits end at once, so these tests need no fake timers.
vi.mock('../../kit/espera', () => ({ espera: async () => {} }));

const abrir = () => {
  const demo = criarCrediarioDemo(
    criarDadosDaDemo(() => new Date('2026-03-07T12:00:00')),
    {},
  );
  const parcelas = async (n: number) => {
    const r = await demo.parcelas(`demo-cr-${n}`, '2026-03-07');
    return r.ok
      ? r.data.purchases.flatMap(c => c.installments).map(i => `${i.open} ${i.fine} ${i.interest}`)
      : r.motivo;
  };
  return { demo, parcelas };
};

test('fine and interest are rounded half up, and the last instalment takes the cents that are left', async () => {
  const { parcelas } = abrir();
  // Eight days late: 2% of 95.40 is 1.908, and the interest 0.2544.
  expect(await parcelas(9)).toEqual(['95.40 1.91 0.25']);
  // 280.00 in three parts: twice 93.33, and 93.34 for the last.
  expect(await parcelas(10)).toEqual(['93.33 1.87 0.06', '93.33 0.00 0.00', '93.34 0.00 0.00']);
  expect(await parcelas(12)).toBe('Cliente não encontrado.');
});

test('what was received lowers the first instalment with its charges, and what the list and the Home tell', async () => {
  const { demo, parcelas } = abrir();
  // R$ 30,00 in all: 1.01 covers the charges on 48.00 at three days late (0.96 and 0.05), and
  // 28.99 lowers the instalment to 19.01.
  const linha = { titleId: 'demo-cr-2-t1', principal: '28.99', interest: '1.01', discount: '0.00' } as const;
  await demo.receber({ date: '2026-03-07', methodId: 'demo-fp-1', note: '', lines: [linha], tenders: [] });
  expect(await parcelas(2)).toEqual(['19.01 0.38 0.02', '48.00 0.00 0.00']);
  const hoje = async () => {
    const r = await demo.hoje('2026-03-07');
    return r.ok ? { ...r.data, dele: r.data.linhas.find(l => l.customerId === 'demo-cr-2') } : r;
  };
  expect(await hoje()).toMatchObject({
    dele: { overdue: '19.01', open: '67.01', situation: 'EM_ATRASO' },
    totais: { emAberto: '12186.91', vencido: '672.74' },
  });
  // Exactly what is left: the instalment disappears, and the next one, not yet due, decides the
  // situation.
  const resto = { ...linha, principal: '19.01' };
  await demo.receber({ date: '2026-03-07', methodId: 'demo-fp-1', note: '', lines: [resto], tenders: [] });
  expect(await hoje()).toMatchObject({ dele: { overdue: '0.00', open: '48.00', situation: 'EM_DIA', titles: 1 } });
});
