/*
 * Checks the arithmetic between a total and the fields of a count: splitting a total into packages
 * and loose units, reading typed text back, and adding what a scan has read.
 */
import { expect, test } from 'vitest';
import { milesimos } from '../../kit/quantidade';
import type { Embalagem, ProdutoLido } from '../../porta/produto-lido';
import {
  campoErrado,
  camposComLeitura,
  camposDe,
  contaDosCampos,
  embalagensDistintas,
  lerCampos,
  textosDe,
  totalDosCampos,
} from './campos';

const cx = (fator: string, unidade = 'cx'): Embalagem => ({ nome: `${unidade} ${fator}`, unidade, fator });

// Only the largest factor is filled: 20 with packages of 6 and 12 is one 12 and 8 loose, not a
// further 6. A negative total is not split at all, and without packages there is no sum to write.
test.each<[number, string[], string]>([
  [124, ['12'], '10 CX × 12 + 4 UN'],
  [20, ['6', '12'], '1 CX × 12 + 8 UN'],
  [12, ['12'], '1 CX × 12'],
  [0, ['12'], '0 UN'],
  [1.25, ['12'], '1,25 UN'],
  [-3, ['12'], '-3 UN'],
  [7, ['2.5'], '2 CX × 2,5 + 2 UN'],
  [5, [], ''],
])('a total of %d in packages of %j is "%s"', (total, fatores, conta) => {
  const embalagens = fatores.map(f => cx(f));
  const campos = camposDe(total, embalagens);
  expect(contaDosCampos(campos, embalagens, 'un')).toBe(conta);
  // What is drawn reads back as the same count.
  if (total >= 0) expect(totalDosCampos(lerCampos(textosDe(campos), embalagens))).toBe(total);
});

// Packages count whole, so "2,7" boxes of 12 are 24, without an error. Text that cannot be read
// counts as 0 and is flagged. "1.000" is refused, as it could mean a thousand, while "0.250" could
// not.
test.each<[string, string, number, boolean]>([
  ['2,7', '', 24, false],
  ['', ' 1,5 ', 1.5, false],
  ['1', '0,1', 12.1, false],
  ['x', '3', 3, true],
  ['', '-2', 0, true],
  ['', '1.234,5', 0, true],
  ['', '1.5', 1.5, false],
  ['', '1.000', 0, true],
  ['', '0.250', 0.25, false],
  ['', '1e3', 0, true],
])('boxes "%s" and loose units "%s" are %d', (caixas, un, total, errado) => {
  const textos = { 'f:12': caixas, un };
  expect(totalDosCampos(lerCampos(textos, [cx('12')]))).toBe(total);
  expect(campoErrado(textos) !== undefined).toBe(errado);
});

// 12 and 12.0 are one factor, and the first name stays; a factor of 0 is dropped.
test('packages of one factor are one field, and a package read is one more of it', () => {
  const embalagens = embalagensDistintas([cx('12'), cx('12.0', 'dp'), cx('6'), cx('0')]);
  expect(embalagens.map(e => e.nome)).toEqual(['cx 12', 'cx 6']);
  const lido = (quantidadePorLeitura: string): ProdutoLido => ({
    productId: 'p',
    codigo: '1',
    descricao: 'FITA',
    unidade: 'UN',
    preco: null,
    podeAlterarPreco: false,
    embalagens,
    quantidadePorLeitura,
  });
  let total = 0;
  // A reading of 6 or 12 adds one to that package's field; 1, 0.1 and 0.2 go to the loose units,
  // which end at 1,3.
  const campos = ['6', '12', '1', '0.1', '0.2'].reduce(
    (antes, quantidade) => {
      total = milesimos(total + Number(quantidade));
      return camposComLeitura(antes, lido(quantidade), total);
    },
    textosDe(camposDe(0, embalagens)),
  );
  // The fields make 19.3, the running total. One more unit would make 20.3, so a total of 25 is
  // split anew: two 12s and 1 loose.
  expect(campos).toEqual({ 'f:12': '1', 'f:6': '1', un: '1,3' });
  // The store knows of more than was on screen.
  expect(camposComLeitura(campos, lido('1'), 25)).toEqual({ 'f:12': '2', 'f:6': '0', un: '1' });
});
