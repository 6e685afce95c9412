/*
 * Makes `ler` from a signed call: a GET whose answer must fit the schema, or else `parse` throws.
 */
import { parse } from 'valibot';
import type { Nuvem } from './nuvem';
import type { OpcoesDaChamada } from './transporte';

type Chamar = (metodo: 'GET', rota: string, corpo?: undefined, opcoes?: OpcoesDaChamada) => Promise<unknown>;

export const criarLer =
  (chamar: Chamar): Nuvem['ler'] =>
  async (rota, esquema, sinal) =>
    parse(esquema, await chamar('GET', rota, undefined, { sinal }));
