/*
 * Runs the controller of the cash flow against the demo's answers and reads the screen as plain
 * text. `abrir` sets up the shell, a clock that can be moved and a port that notes down each
 * question, then opens the screen and lets the first answer arrive. The tests tap, change the
 * clock or make answers fail, and check both what is shown and what was asked. Since opening
 * already asks once, the first entry of `perguntas` belongs to `abrir`.
 */
import { expect, test, vi } from 'vitest';
import { assentar, contextoDeTeste, preencher, tocarEm } from '../../../casca/contexto-de-teste';
import type { ConsultaDoFluxo, FluxoDeCaixa } from './contrato';
import { fluxoCaixaDemo } from './demonstracao';
import { fluxoDiretoDemo } from './demonstracao-direto';
import { criarControleFluxo } from './fluxo';

/** The cash flow of the demo; `mudar` may spoil or hold back an answer. */
const abrir = async (
  { modelo = 2, ...mudanca }: { modelo?: 1 | 2; em?: string } = {},
  mudar: (f: FluxoDeCaixa, q: ConsultaDoFluxo) => FluxoDeCaixa | Promise<FluxoDeCaixa> = f => f,
) => {
  // An object, so that a test can set a new time later. The controller gets a function that reads
  // it at each call.
  const relogio = { agora: new Date(mudanca.em ?? '2026-10-19T15:00') };
  const perguntas: ConsultaDoFluxo[] = [];
  const ctx = { ...contextoDeTeste(), agora: () => relogio.agora };
  const { casca } = ctx;
  // The question is noted before `mudar` runs, so failed ones are counted too. An error thrown by
  // `mudar` rejects the promise, as a lost connection would.
  const fluxoCaixa = vi.fn(async (q: ConsultaDoFluxo) => {
    perguntas.push(q);
    return mudar(modelo === 2 ? fluxoDiretoDemo(q) : fluxoCaixaDemo(q), q);
  });
  const controle = criarControleFluxo({ ...ctx, porta: { fluxoCaixa } });
  // Turns each run of tags and spaces into one space, so that the patterns match the words
  // whatever the markup between them. Each call draws again from the present state.
  const tela = () => (casca.sub?.t === 'fluxo' ? controle.tela(casca.sub).corpo : '').replace(/(<[^>]+>|\s)+/g, ' ');
  const folha = () => (casca.folha?.t === 'fd-filtro' ? controle.folha(casca.folha) : null);
  const tocar = tocarEm(controle);
  controle.abrir();
  await assentar();
  const datas = (de: string, ate: string) => preencher(ctx, 'fx-datas', { de, ate });
  return { controle, casca, relogio, perguntas, fluxoCaixa, tela, folha, tocar, datas };
};

// Only the question for one register is held back, by 20 ms. The later one for all registers is
// answered first, and the wait of 40 ms gives the late answer time to do harm.
test('a late answer for one register never shows under "Todos os caixas"', async () => {
  const { controle, tela } = await abrir({ modelo: 1 }, async (f, q) => {
    if (q.stationIds) await new Promise(r => setTimeout(r, 20));
    return f;
  });
  // Calls `clique` directly, without waiting, so that the second question starts while the first
  // is still open.
  controle.clique('fx-caixa', 'demo-cx-2');
  controle.clique('fx-caixa', 'ALL');
  await new Promise(r => setTimeout(r, 40));
  expect(tela()).toMatch(/Total geral R\$ 3\.157,20/);
  expect(tela()).not.toContain('Consultando');
});

test('movements are drawn only from an answer that was asked for with them', async () => {
  let semRede = false;
  const { perguntas, tela, tocar } = await abrir({}, f => {
    if (semRede) throw new Error('Sem rede.');
    return f;
  });
  await tocar('fd-visao', 'dia');
  // Going from the summary to the days needs no new question: the answer at hand has both.
  expect(perguntas).toHaveLength(1);
  semRede = true;
  await tocar('fd-visao', 'lanc');
  expect(tela()).toMatch(/Sem rede\. Tentar de novo/);
  expect(tela()).not.toMatch(/Energia|Nenhum lançamento/);
  semRede = false;
  await tocar('fx-atualizar');
  expect(tela()).toMatch(/11:30 Levado ao cofre −1\.500,00 DIN Sangria 1 · Cofre da loja gaveta/);
  expect(perguntas.at(-1)?.mode).toBe('DETAIL');
  await tocar('fd-visao', 'resumo');
  // Leaving the movements asks again, this time without them.
  expect(perguntas.at(-1)).not.toHaveProperty('mode');
});

test('figures that stay after a failure name their day, and after midnight "Hoje" asks for the new day', async () => {
  let semRede = false;
  const { relogio, perguntas, tela, tocar } = await abrir({}, f => {
    if (semRede) throw new Error('Sem rede.');
    return f;
  });
  semRede = true;
  await tocar('fd-periodo', 'MES');
  // The month was chosen, but the figures are still those of the 19th, and the line above them has
  // to say so.
  expect(tela()).toMatch(/19\/10 · 3 caixas.+Sem rede\..+31\.700,00/);
  semRede = false;
  relogio.agora = new Date('2026-10-20T00:05');
  await tocar('fd-periodo', 'HOJE');
  expect(perguntas.at(-1)).toEqual({ from: '2026-10-20', to: '2026-10-20' });
});

test('whoever comes back to the app finds the figures of a preset read again, and never yesterday’s as today’s', async () => {
  const { controle, relogio, perguntas, tela, tocar } = await abrir();
  controle.voltou();
  // On the same day the old figures stay visible while the new ones are on their way.
  expect(tela()).toMatch(/Consultando a loja….+31\.700,00/);
  relogio.agora = new Date('2026-10-20T00:05');
  controle.voltou();
  // Read before the answer arrives: the old figures must be gone as soon as the day has changed.
  expect(tela()).not.toContain('31.700,00');
  await assentar();
  expect(perguntas.map(p => p.to)).toEqual(['2026-10-19', '2026-10-19', '2026-10-20']);
  await tocar('fx-periodo', 'DATAS');
  controle.voltou();
  // Still three: typed dates don't move with the clock, so coming back asks nothing.
  expect(perguntas).toHaveLength(3);
});

test('typed dates count for whatever is tapped next; while they are no range, nothing is asked and no view opens', async () => {
  const { perguntas, tela, tocar, datas } = await abrir();
  await tocar('fx-periodo', 'DATAS');
  datas('2026-10-05', '2026-10-01');
  await tocar('fd-visao', 'lanc');
  expect(tela()).toContain('Datas inválidas: a final precisa ser igual ou depois da inicial.');
  expect(perguntas).toHaveLength(1);
  datas('2026-10-01', '2026-10-05');
  await tocar('fd-visao', 'caixa');
  // One question after the opening one, and without `mode`: the refused tap on the movements left
  // nothing behind.
  expect(perguntas.slice(1)).toEqual([{ from: '2026-10-01', to: '2026-10-05' }]);
});

/**
 * Sets the drawers' differences and their sum independently of each other, so that a case can have
 * a null among them. Registers beyond the end of the list get null.
 */
const comGavetas = (diferencas: readonly (string | null)[], soma: string | null) => (f: FluxoDeCaixa) => {
  const { direct } = f;
  if (!direct) return f;
  const stations = direct.stations.map((c, i) => ({
    ...c,
    drawer: { ...c.drawer, difference: diferencas[i] ?? null },
  }));
  return { ...f, direct: { ...direct, stations, drawer: { ...direct.drawer, difference: soma } } };
};
// Differences of 10.00 and -10.00 cancel out, yet must not read as balanced: the number of
// registers is shown. With a single one that differs, its name stands in when the sum is unknown
// or hidden.
test.each([
  [['10.00', '-10.00', '0.00'], '0.00', '2 caixas', '2 caixas'],
  [['0.00', '-10.00', null], null, 'Caixa 002', 'Caixa 002'],
  [['0.00', '-10.00', '0.00'], '-10.00', '−10,00', 'Caixa 002'],
  [['0.00', '0.00', '0.00'], '0.00', 'bateu', 'bateu'],
  [[null, null, null], null, '—', '—'],
])(
  'drawers that differ by %s, %s in all, read "%s"; with the eye closed "%s"',
  async (gavetas, soma, vista, oculta) => {
    const { casca, tela } = await abrir({}, comGavetas(gavetas, soma));
    const gaveta = () => /Gaveta (.+?) Taxa/.exec(tela())?.[1];
    expect(gaveta()).toBe(vista);
    casca.ocultar = true;
    expect(gaveta()).toBe(oculta);
  },
);

// Periods longer than a day get an answer in which `novo` has taken the place of `demo-cx-1`.
test('only ticks of registers that the answer lists count, and all of them ticked asks for every register', async () => {
  const { casca, perguntas, folha, tocar } = await abrir({}, (f, { from, to }) =>
    from === to ? f : { ...f, stations: [{ stationId: 'novo', name: 'Caixa 009' }, ...f.stations.slice(1)] },
  );
  // The sheet opens with everything ticked, so the next two taps take ticks away and leave only
  // `demo-cx-1`.
  await tocar('fd-filtro');
  await tocar('fd-marca', 'caixa:demo-cx-2');
  await tocar('fd-marca', 'caixa:demo-cx-3');
  await tocar('fd-aplicar');
  expect(perguntas.at(-1)?.stationIds).toEqual(['demo-cx-1']);
  // The new period does not have the ticked register.
  await tocar('fd-periodo', 'QUINZE');
  await tocar('fd-filtro');
  await tocar('fd-aplicar');
  expect(folha()).toContain('Marque ao menos um caixa e um operador.');
  await tocar('fd-todos');
  await tocar('fd-aplicar');
  // With everything ticked the list is empty, and an empty list is left out of the question.
  expect([casca.folha, perguntas.at(-1)?.stationIds]).toEqual([null, undefined]);
});
