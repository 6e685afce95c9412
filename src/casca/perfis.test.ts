/*
 * Checks that a street profile needs its own module and holds none outside its list.
 */
import { expect, test } from 'vitest';
import type { Modulo, Pessoa } from '../porta/contrato';
import { perfilSomenteCobranca, perfilSomenteEntregas } from './perfis';

const com = (...modulos: Modulo[]): Pessoa => ({ nome: 'Caio', perfil: '', loja: '', unidade: '', modulos });

// ENTREGAS with COBRANCA counts as deliveries only, because the collections list has no ENTREGAS.
// A single module off the list, such as PRODUTOS, is enough to refuse.
test.each<[Pessoa | null, boolean, boolean]>([
  [null, false, false],
  [com('ALERTAS'), false, false],
  [com('ENTREGAS', 'ALERTAS'), true, false],
  [com('ENTREGAS', 'COBRANCA', 'CLIENTES', 'ALERTAS'), true, false],
  [com('ENTREGAS', 'PRODUTOS'), false, false],
  [com('COBRANCA', 'ALERTAS'), false, true],
  [com('COBRANCA', 'FINANCEIRO'), false, false],
])('%o: deliveries only %s, collections only %s', (pessoa, entregas, cobranca) => {
  expect([perfilSomenteEntregas(pessoa), perfilSomenteCobranca(pessoa)]).toEqual([entregas, cobranca]);
});
