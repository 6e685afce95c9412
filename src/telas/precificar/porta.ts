/*
 * Turns the pricing screen's requests into calls to the store's routes and checks the answers
 * against schemas. Finding and reading an invoice reject when they fail, and the caller has to
 * catch that; linking a product and saving prices go through `escreverELer`, which hands failures
 * to `comoResultado`.
 */
import * as v from 'valibot';
import type { Nuvem, OpcoesDeEscrita } from '../../porta/nuvem';
import { pedirAprovacao } from '../../porta/pedir-aprovacao';
import { comoResultado, falhaApp } from '../../porta/resultado';
import { notaParaPrecificar, notaPelaChave, type PortaDoPrecificar, precosSalvos } from './contrato';

const NOTAS = '/v1/app/pricing/notes';
const id = encodeURIComponent;

export const precificarNuvem = (nuvem: Nuvem) => {
  const { ler, escrever } = nuvem;
  // The answer is parsed inside the promise, so one of the wrong shape takes the same way as a
  // failed call, with `padrao` as its message.
  const escreverELer = async <T>(
    rota: string,
    dados: object,
    esquema: v.GenericSchema<unknown, T>,
    padrao: string,
    opcoes: OpcoesDeEscrita,
  ) =>
    comoResultado(
      escrever(rota, { ...dados }, opcoes).then(r => v.parse(esquema, r)),
      erro => falhaApp(erro, padrao),
    );

  return {
    // A key that got no answer must not hold back the next one.
    porChave: async documentKey =>
      v.parse(
        notaPelaChave,
        await escrever(`${NOTAS}/by-key`, { documentKey }, { assunto: `chave:${documentKey}`, visto: null }),
      ),
    // The id is encoded because a slash or question mark in it would change the route.
    nota: documentId => ler(`${NOTAS}/${id(documentId)}`, notaParaPrecificar),

    vincular: (documentId, itemNumber, productId, presentationId) =>
      escreverELer(
        `${NOTAS}/${id(documentId)}/items/${itemNumber}/product`,
        { productId, presentationId },
        notaParaPrecificar,
        'Não foi possível ligar o produto. Tente de novo.',
        { visto: null },
      ),
    // `visto` comes from the caller here, while the other writes pass null.
    salvarPrecos: (documentId, lote, visto) =>
      escreverELer(
        `${NOTAS}/${id(documentId)}/prices`,
        lote,
        precosSalvos,
        'Não foi possível salvar os preços. Tente de novo.',
        { visto },
      ),

    pedirAprovacao: motivo => pedirAprovacao(nuvem, { action: 'PERMISSION_USE', permissionItemId: 'produtos' }, motivo),
  } satisfies PortaDoPrecificar;
};
