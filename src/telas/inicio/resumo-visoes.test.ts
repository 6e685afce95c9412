/*
 * Checks the register's sheet by its visible text: a complete summary is overridden field by
 * field, rendered at a fixed time and stripped of its tags.
 */
import { expect, test } from 'vitest';
import type { ResumoDoCaixa } from '../../porta/contrato';
import { folhaCaixa } from './resumo-visoes';

/**
 * `retiradas` is left unset, so the section of withdrawals is missing unless a test passes a list.
 */
const resumo = (mudanca: Partial<ResumoDoCaixa>): ResumoDoCaixa => ({
  cashSessionId: 's1',
  numero: '001',
  operador: null,
  estado: 'ABERTO',
  abertoEm: null,
  pendencia: null,
  atualizadoEm: '2026-03-07T14:00:00Z',
  total: '0.00',
  vendas: 0,
  ticketMedio: '0.00',
  itens: 0,
  cancelamentos: 0,
  descontos: '0.00',
  dinheiroNaGaveta: null,
  sangrias: '0.00',
  suprimentos: '0.00',
  formas: [],
  porHora: [],
  ultimas: [],
  recebimentos: [],
  crediario: [],
  ...mudanca,
});
/**
 * Tags turn into spaces and runs of whitespace, including non-breaking spaces, into one, so an
 * expected phrase can span several elements.
 */
const textos = (r: Partial<ResumoDoCaixa>) =>
  folhaCaixa('001', resumo(r), new Date('2026-03-07T14:00:00Z'))
    .replace(/<[^>]+>/g, ' ')
    .replace(/\s+/g, ' ');

test('payment forms are ordered and shared out as numbers, and only used ones show', () => {
  const formas: ResumoDoCaixa['formas'] = [
    { forma: 'PIX', total: '900.00', vendas: 1 },
    { forma: 'OUTRA', total: '0.00', vendas: 0 },
    { forma: 'DINHEIRO', total: '2100.00', vendas: 2 },
  ];
  const texto = textos({ total: '3000.00', formas });
  // As text, '900.00' would sort above '2100.00'. As a share, 2100 of 3000 is 70%.
  expect(texto).toContain('Dinheiro R$ 2.100,00 2 vendas · 70% Pix R$ 900,00 1 venda · 30%');
  expect(texto).not.toContain('Outra');
  expect(textos({ total: '0', formas: [{ forma: 'PIX', total: '0.00', vendas: 1 }] })).toContain('1 venda · 0%');
});

test('what the person may not see is not told as nothing', () => {
  // With all line breaks gone, the lookahead reaches to the end of the text.
  expect(textos({ retiradas: null })).toMatch(/Dinheiro na gaveta — (?!.*Nenhuma sangria)/);
  expect(textos({ retiradas: [] })).toContain('Nenhuma sangria nesta sessão.');
});
