/*
 * Carries out `PortaDasContas` over the two calls it is given. Reads go through `ler` with a
 * schema, while writes go through `chamar` and end in a result object, so the caller gets a
 * refusal as a value.
 */
import * as v from 'valibot';
import { lista } from '../../porta/esquemas';
import { formasDePagamento, ROTA_DAS_FORMAS } from '../../porta/formas';
import type { Nuvem } from '../../porta/nuvem';
import { comoResultado } from '../../porta/resultado';
import { centroDeCusto, listaDeContas, type PortaDasContas, recusaDaBaixa, tituloAPagar } from './contrato';

const TITULOS = '/v1/finance/titles';
/**
 * A plain array: one title that does not fit makes the whole answer unreadable.
 */
const titulosCriados = v.object({ items: v.array(tituloAPagar) });

/** The bills that the store has to pay. */
export const contasNuvem = ({ ler, chamar }: Pick<Nuvem, 'ler' | 'chamar'>) =>
  ({
    // A limit that does not apply must be absent from `consulta`, since `URLSearchParams` would
    // write an undefined one as the text "undefined".
    lista: consulta => ler(`${TITULOS}?${new URLSearchParams({ kind: 'PAYABLE', ...consulta })}`, listaDeContas),
    centros: async () => (await ler('/v1/finance/cost-centers', v.object({ items: lista(centroDeCusto) }))).items,
    formas: async () => (await ler(ROTA_DAS_FORMAS, formasDePagamento)).items,

    lancar: conta =>
      comoResultado(chamar('POST', TITULOS, { kind: 'PAYABLE', ...conta }).then(r => v.parse(titulosCriados, r).items)),
    pagar: async (titleId, baixa, saldo) => {
      const rota = `${TITULOS}/${encodeURIComponent(titleId)}/settle`;
      // Parsing happens inside the promise given to `comoResultado`, so an unreadable answer also
      // becomes a result.
      const r = await comoResultado(chamar('POST', rota, baixa).then(conta => v.parse(tituloAPagar, conta)));
      return r.ok ? r : { ...r, motivo: recusaDaBaixa(r.codigo, saldo) ?? r.motivo };
    },
  }) satisfies PortaDasContas;
