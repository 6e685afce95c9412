/*
 * Renders the phone frame to a string and checks the markup with patterns, without a DOM. Each
 * test lays a few options over one small default screen. Buttons are compared by their `data-acao`
 * in document order, so the top bar's come before the bottom bar's.
 */
import { expect, test } from 'vitest';
import { deuCerto, naoDeu } from '../kit/aviso';
import { html } from '../kit/marcacao';
import { moldura, type OpcoesDaMoldura } from './moldura';

const desenhar = (o: Partial<OpcoesDaMoldura>) =>
  moldura({ aba: 'inicio', titulo: 'Mercado', subtitulo: 'Hoje', corpo: html`<p>corpo</p>`, ...o });

const acoes = (marcacao: string) => [...marcacao.matchAll(/data-acao="([^"]*)"/g)].map(m => m[1]);

// The pattern is anchored at both ends: one space or quotation mark among the base64 characters
// refuses the whole logo.
test.each([
  ['icones/loja-demonstracao.svg', true],
  ['data:image/png;base64,iVBORw0KGgo=', true],
  ['data:image/jpeg;base64,/9j/4AAQ+A==', true],
  ['data:image/gif;base64,R0lGODlh', false],
  ['data:image/png;base64,iVBO Rw0=', false],
  ['data:image/png;base64,iVBO"onerror="x', false],
  ['data:image/svg+xml;base64,PHN2Zz4=', false],
  ['https://loja.example/logo.png', false],
  ['../icones/loja-demonstracao.svg', false],
])('the logo %s is drawn: %s', (logo, aparece) => {
  expect(desenhar({ marca: { nome: 'Mercado', logo } }).includes('<img')).toBe(aparece);
});

// A known count wins over `alertaNovo`: 0 hides the badge despite a new alert, while an absent
// count leaves an empty `<i>`.
test.each([
  [{ sinoNumero: 3 }, '<i>3</i>'],
  [{ sinoNumero: 99 }, '<i>99</i>'],
  [{ sinoNumero: 100 }, '<i>99+</i>'],
  [{ sinoNumero: 0, alertaNovo: true }, undefined],
  [{ alertaNovo: true }, '<i></i>'],
  [{}, undefined],
])('the bell with %o wears %s', (opcoes, emblema) => {
  expect(desenhar(opcoes).match(/<i>.*?<\/i>/)?.[0]).toBe(emblema);
});

test('each profile gets its own bar, and switched-off tabs leave no gap', () => {
  const fim = ['sair'];
  expect(acoes(desenhar({ semSino: true, barra: { vender: false, aprovar: true, scanner: false } }))).toEqual([
    ...fim,
    'aba:inicio',
    'aba:aprovar',
    'aba:mais',
  ]);
  // Couriers get no bell even without `semSino`, and `carteira: false` drops one of their four
  // buttons.
  expect(acoes(desenhar({ entregador: { secao: 'dia', carteira: false } }))).toEqual([
    ...fim,
    'en-carga',
    'en-dia',
    'en-mes',
  ]);
  expect(acoes(desenhar({ cobranca: 'dia' }))).toEqual([...fim, 'cb-carteira', 'cb-dia', 'cb-mes']);
});

test('a badge in the top bar leaves only the exit beside it', () => {
  // The cut at `<main` keeps the bottom bar's buttons out of the comparison.
  const topo = desenhar({ selo: '2 de 5', ia: html`<button data-acao="ia"></button>`, sinoNumero: 1 }).split(
    '<main',
  )[0];
  expect(acoes(topo ?? '')).toEqual(['sair']);
});

// The shell puts the count in place right after the icon, without a redraw.
test('the count of Aprovar stands right after its icon', () => {
  expect(desenhar({ aprovacoes: 4 })).toMatch(/data-acao="aba:aprovar"[^>]*><svg.*?<\/svg><i>4<\/i><span>Aprovar/);
});

test('a success does not look like the store being out of reach', () => {
  // Both notices get `reconectar`, so only their type can decide who takes the `fora` look.
  const classes = [deuCerto, naoDeu].map(
    como => /class="(aviso[^"]*)"/.exec(desenhar({ aviso: como('Aprovado.'), reconectar: 'pode' }))?.[1],
  );
  expect(classes).toEqual(['aviso', 'aviso fora']);
});
