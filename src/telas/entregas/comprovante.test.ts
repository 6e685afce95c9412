/*
 * Checks which missing piece validarComprovante names for each outcome, and that it answers null
 * once nothing is missing. Each row starts from an empty proof, lays finished fields over it and
 * types the rest through digitarNoComprovante, so typing and checking are tested together.
 */
import { expect, test } from 'vitest';
import { type Comprovante, comprovanteVazio, digitarNoComprovante, validarComprovante } from './comprovante';
import { projetarRota } from './modelo';
import { item, rotaDeTeste } from './rota-de-teste';

/**
 * Any text that is not empty counts as a signature here, because the check only asks whether there
 * is one.
 */
const ASSINADO = { recebedor: 'Zilda', assinatura: 'data:' };
const itens = (i1: string, i2: string) => ({ 'item-i1': i1, 'item-i2': i2 });

// The last column is the expected message, null when the proof may go out. “1.000” is unclear for
// i1, of which there are 3000, while “1.250” for i2 is read as a fraction and fits within 1.5.
test.each<[string, Comprovante['desfecho'], Partial<Comprovante>, Record<string, string>, RegExp | null]>([
  ['nobody has received it', 'ENTREGUE', { assinatura: 'data:' }, { recebedor: '  ' }, /^Informe quem recebeu/],
  ['nobody has signed', 'ENTREGUE', {}, { recebedor: 'Zilda' }, /^Informe quem recebeu/],
  ['the stub is missing', 'ENTREGUE', ASSINADO, {}, /^Falta o canhoto/],
  ['all is there', 'ENTREGUE', { ...ASSINADO, canhoto: true }, {}, null],
  ['nobody was there', 'CLIENTE_AUSENTE', {}, {}, null],
  ['a refusal without a photo', 'RECUSADO', {}, {}, /^Adicione a foto/],
  ['a refusal with a photo', 'RECUSADO', { foto: true }, {}, null],
  ['damage with an item that is not counted', 'AVARIA', { foto: true }, itens('1', ''), /^Confira a quantidade/],
  ['more handed over than there was', 'AVARIA', { foto: true }, itens('1', '1.6'), /^Confira a quantidade/],
  ['nothing handed over of one item and all of the other', 'AVARIA', { foto: true }, itens('0', '1,5'), null],
  [
    'a thousand or one, of thousands of an item',
    'AVARIA',
    { foto: true },
    itens('1.000', '1'),
    /^O ponto de 1.000 confunde/,
  ],
  ['a fraction with a point', 'AVARIA', { foto: true }, itens('1000', '1.250'), null],
  ['no new day', 'REAGENDADO', {}, { reagendar: '2026-3-8' }, /^Sugira a nova data/],
  ['a new day that does not exist', 'REAGENDADO', {}, { reagendar: '2026-02-30' }, /^Sugira a nova data/],
  ['a new day', 'REAGENDADO', {}, { reagendar: '2026-03-08' }, null],
])('%s', (_, desfecho, feito, digitado, falta) => {
  const [parada] = projetarRota(
    rotaDeTeste([{ deliveryId: 'a', needsStub: true, items: [item('i1', '3000'), item('i2', '1.5')] }]),
  ).paradas;
  // comprovanteVazio makes a new `itens` each time, so what one row types cannot reach the next.
  const c = { ...comprovanteVazio(desfecho), ...feito };
  for (const [campo, valor] of Object.entries(digitado)) digitarNoComprovante(c, campo, valor);
  const dito = parada && validarComprovante(parada, c);
  if (falta) expect(dito).toMatch(falta);
  else expect(dito).toBeNull();
});
