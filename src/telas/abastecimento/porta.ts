/*
 * Reads and writes a store's side over one route, checking both answers against the same schema.
 */
import { parse } from 'valibot';
import type { Nuvem } from '../../porta/nuvem';
import { comoResultado } from '../../porta/resultado';
import { leituraDoAbastecimento, type PortaDoAbastecimento } from './contrato';

const ROTA = '/v1/app/multistore/supply';

export const abastecimentoNuvem = ({ ler, chamar }: Pick<Nuvem, 'ler' | 'chamar'>): PortaDoAbastecimento => ({
  ler: sinal => comoResultado(ler(ROTA, leituraDoAbastecimento, sinal)),
  // `parse` throws inside the promise, so `comoResultado` receives a misfit as a rejection.
  gravar: link => comoResultado(chamar('POST', ROTA, { link }).then(r => parse(leituraDoAbastecimento, r))),
});
