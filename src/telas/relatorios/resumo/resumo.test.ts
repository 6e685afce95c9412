/*
 * Drives the controller by its actions, with the demonstration figures behind it and a clock that
 * the test sets. One test counts how often figures are asked for; the other reads the calendar
 * panel as plain text after each step.
 */
import { expect, test, vi } from 'vitest';
import { assentar, contextoDeTeste } from '../../../casca/contexto-de-teste';
import { criarResumoDemo } from './demonstracao';
import { criarControleResumo } from './resumo';

// Vitest lifts this above the imports, so the demonstration gets a wait that ends at once and
// assentar needs no real time.
vi.mock('../../../kit/espera', () => ({ espera: async () => {} }));

// Opening asks once and coming back asks again, which makes 2. Choosing 2 October asks a third
// time and turns the period into DATAS, so the next return adds nothing.
test('whoever comes back to the app finds today read again, but not the days that were chosen', async () => {
  const agora = () => new Date('2026-10-19T15:00');
  const porta = criarResumoDemo(agora);
  const resumoPeriodo = vi.fn(porta.resumoPeriodo);
  const controle = criarControleResumo({ ...contextoDeTeste(), agora, porta: { resumoPeriodo } });
  controle.abrir();
  controle.voltou();
  expect(resumoPeriodo).toHaveBeenCalledTimes(2);
  for (const [acao, dia] of [['rp-dia', '2026-10-02'], ['rp-ver']]) controle.clique(acao ?? '', dia);
  controle.voltou();
  expect(resumoPeriodo).toHaveBeenCalledTimes(3);
});

test('the calendar beside the summary shows its period, and over it what was tapped since', async () => {
  // The clock sits in an object so that the steps below can move it while the controller keeps the
  // same agora function.
  const relogio = { agora: new Date('2026-10-19T23:50') };
  const agora = () => relogio.agora;
  const ctx = { ...contextoDeTeste(), agora };
  const controle = criarControleResumo({ ...ctx, porta: criarResumoDemo(agora) });
  const { casca } = ctx;
  // Strips the tags and joins blanks, then picks out the month with its year, the start and the
  // end. The weekday letters anchor the month.
  const ver = () => {
    if (casca.sub?.t !== 'resumo') return null;
    const texto = controle.larga(casca.sub).painel.replace(/(<[^>]+>|\s)+/g, ' ');
    return /(\w+ \d{4}) D S.+INÍCIO (\S+) → FIM (\S+)/.exec(texto)?.slice(1).join(' ');
  };
  // Sends all the taps first and waits once, as when a person taps faster than answers arrive.
  const tocar = async (...acoes: [string, string?][]) => {
    for (const [acao, arg] of acoes) controle.clique(acao, arg);
    await assentar();
    return ver();
  };
  controle.abrir();
  await assentar();
  expect(ver()).toBe('Outubro 2026 19/10 19/10');
  // Midnight has passed: the chosen 19/10 is yesterday, no longer "Hoje".
  relogio.agora = new Date('2026-10-20T00:10');
  expect(await tocar(['rp-dia', '2026-10-19'], ['rp-ver'])).toBe('Outubro 2026 19/10 19/10');
  relogio.agora = new Date('2026-10-19T15:00');
  // Fifteen days with both ends included run from 5 to 19 October.
  expect(await tocar(['rp-periodo', '15'])).toBe('Outubro 2026 05/10 19/10');
  // The arrow shows September without touching the chosen days. Both ends are set by then, so the
  // tap on the 10th starts a new choice.
  controle.seta('coluna', -1);
  expect(await tocar(['rp-dia', '2026-09-10'])).toBe('Setembro 2026 10/09 10/09');
  expect(await tocar(['rp-desfazer'])).toBe('Outubro 2026 05/10 19/10');
  expect(await tocar(['rp-dia', '2026-10-02'], ['rp-dia', '2026-10-04'], ['rp-ver'])).toBe('Outubro 2026 02/10 04/10');
  expect([casca.folha, casca.sub]).toMatchObject([null, { r: { periodo: 'DATAS', view: { from: '2026-10-02' } } }]);
});
