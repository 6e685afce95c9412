/*
 * Checks the demo's assistant under a fake clock: suggested questions reach the right answers, its
 * figures stay behind those of the demo's Home, and its question count runs out. All questions go
 * through one helper, which moves the clock and reduces the result to plain text, so that answers
 * and refusals are compared alike.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { criarDadosDaDemo } from '../../demonstracao/dados';
import { centavos } from '../../kit/dinheiro';
import { criarDiaDemonstracao } from '../inicio/demonstracao';
import { SUGESTOES_IA } from './assistente-visoes';
import { criarAssistenteDemo } from './demonstracao';

beforeEach(() => {
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
});

/**
 * The question has to be asked before the clock moves, or its 900 ms timer would start too late to
 * fire. Without a `demo` the call builds a fresh one, so no count carries over.
 */
const perguntar = async (pergunta: string, demo = criarAssistenteDemo(criarDadosDaDemo())) => {
  const resposta = demo.perguntar(pergunta, []);
  await vi.advanceTimersByTimeAsync(900);
  const r = await resposta;
  return r.ok ? r.data.resposta : r.motivo;
};

test('each suggested question gets its own answer', async () => {
  const assuntos = [/você já vendeu/, /zerados/, /em atraso/, /caixas/, /deu lucro/, /a pagar/];
  for (const [i, sugestao] of SUGESTOES_IA.entries()) expect(await perguntar(sugestao)).toMatch(assuntos[i] ?? '');
  expect(await perguntar('Que horas são?')).toMatch(/^Na demonstração/);
});

test("the Home never contradicts the demo's answers", async () => {
  const { painel } = criarDiaDemonstracao(criarDadosDaDemo(), {});
  const { vendasHoje, numeroVendas, variacao, caixas } = await painel();
  // From `R$ 4.200,00` this hands `4200` to `centavos`; an amount with other cents is skipped.
  const valores = (texto: string) =>
    [...texto.matchAll(/R\$ ([\d.]+),00/g)].map(([, v = '']) => centavos(v.replaceAll('.', '')));
  const hoje = await perguntar('Quanto vendi hoje?');
  // A figure that can't be read becomes `NaN`, and no number is greater than that, so a changed
  // wording fails here.
  expect(centavos(vendasHoje ?? '')).toBeGreaterThan(valores(hoje)[0] ?? Number.NaN);
  expect(numeroVendas).toBeGreaterThan(Number(/(\d+) vendas/.exec(hoje)?.[1]));
  expect(hoje).toContain(`${variacao}% mais`);

  const deCadaUm = await perguntar('Como estão os caixas agora?');
  const abertos = caixas.filter(c => c.estado !== 'FECHADO');
  const passaramDe = valores(deCadaUm);
  expect(passaramDe).toHaveLength(abertos.length);
  for (const [i, { numero, operador, total }] of abertos.entries()) {
    expect(deCadaUm).toContain(`${numero} · ${operador}`);
    expect(centavos(total ?? '')).toBeGreaterThan(passaramDe[i] ?? Number.NaN);
  }
});

test('the last question is answered, the next one refused', async () => {
  const demo = criarAssistenteDemo(criarDadosDaDemo(), 1);
  expect(await perguntar('Quem está devendo?', demo)).toContain('GERALDO PINTO: **R$ 160,00**');
  expect(await perguntar('Quem está devendo?', demo)).toMatch(/^Você já usou as 60 perguntas/);
});
