/*
 * Connects the customer screens to the store's HTTP routes. Reads go through `ler` with a schema.
 * Changes to the registration and the purchase limit go through `escreverUma`, which gives each a
 * receipt, while credit data, photos and blocks are posted directly by `gravar`. Each call ends in
 * `comoResultado`, with failures worded by the customers' own sentences.
 */
import * as v from 'valibot';
import { diaLocal } from '../../kit/dia';
import { fotoDoCliente, rotaDaFoto } from '../../porta/cliente';
import { lista, sim, textoOuNada } from '../../porta/esquemas';
import type { Nuvem } from '../../porta/nuvem';
import { pedirAprovacao } from '../../porta/pedir-aprovacao';
import { digital } from '../../porta/recibos';
import { comoResultado, falhaDaFamilia } from '../../porta/resultado';
import {
  bloqueioDoCrediario,
  clienteCadastrado,
  clienteSalvo,
  empresaDoCnpj,
  enderecoDoCep,
  fotoGravada,
  limiteSalvo,
  type OpcaoDoCrediario,
  opcaoDoCrediario,
  type PortaDosClientes,
  pedidoDeFoto,
  perfilDoCrediario,
  perfilGravado,
} from './contrato';
import { FRASES_CLIENTE } from './frases';

/**
 * Ids and typed numbers go into the path escaped: an id such as `c/1` becomes `c%2F1` and stays
 * one segment.
 */
const id = encodeURIComponent;
const falhaCliente = falhaDaFamilia(FRASES_CLIENTE);

/**
 * The part of the day's credit that is needed for the banks; further fields in the answer, such as
 * a count of customers, are dropped.
 */
const cartaoDeHoje = v.object({
  porBanco: sim,
  bancos: lista(v.object({ bankId: textoOuNada, nome: v.string() })),
});

/** No data of a customer stays on the device: the receipts of these writes keep only a fingerprint. */
const semDados = true;
/** `authorized` is always true: without the customer's consent the camera does not even open. */
const DO_CELULAR = { origin: 'CELULAR', authorized: true };

export const clientesNuvem = (nuvem: Nuvem): PortaDosClientes => {
  const { ler, chamar, escrever, agora } = nuvem;
  const cadastro = (customerId: string) => `/v1/app/customers/${id(customerId)}`;
  const credito = (customerId: string) => `/v1/customers/${id(customerId)}`;

  // `padrao` is handed on with the error as the sentence for this operation. The credit calls
  // leave it out.
  const responder = <T>(pedido: Promise<T>, padrao?: string) =>
    comoResultado(pedido, erro => falhaCliente(erro, padrao));
  /**
   * Each change has a receipt of its own, so a lost answer holds back only the repeat of that same change. Any other
   * may be sent at once: the store refuses one that rests on an older version.
   */
  const escreverUma = async <T>(
    rota: string,
    dados: object,
    esquema: v.GenericSchema<unknown, T>,
    approvalId?: string,
  ) => {
    // The fingerprint is taken before `approvalId` is added, so a change sent again with its
    // approval keeps the same `assunto`. It depends on the order of the keys too: equal data built
    // in another order would count as a different change.
    const assunto = (await digital(JSON.stringify(dados))).slice(0, 24);
    const corpo = { ...dados, ...(approvalId && { approvalId }) };
    return v.parse(esquema, await escrever(rota, corpo, { assunto, semDados, visto: null }));
  };
  // Posts without a receipt, so nothing here recognises a repeat after a lost answer. The caller
  // has to find out for itself, as the photo request does by reading the open requests again.
  const gravar = async <T>(rota: string, corpo: object, esquema: v.GenericSchema<unknown, T>) =>
    v.parse(esquema, await chamar('POST', rota, { ...corpo }));

  /** Older stores tell of their banks only with the day's credit, which not everybody may read. */
  const opcaoAntiga = async (): Promise<OpcaoDoCrediario> => {
    // The day is the device's local one, not the UTC day, which near midnight can be a different
    // date.
    const { porBanco, bancos } = await ler(`/v1/credit/today?today=${diaLocal(agora())}`, cartaoDeHoje);
    // An entry with a null `bankId` stands for customers without a bank. It is no bank to choose,
    // so it is left out.
    return { porBanco, bancos: bancos.flatMap(({ bankId, nome }) => (bankId === null ? [] : { id: bankId, nome })) };
  };

  return {
    cadastrar: novo =>
      responder(
        escreverUma('/v1/app/customers', novo, clienteCadastrado),
        'Não foi possível cadastrar o cliente. Tente de novo.',
      ),
    salvar: (customerId, dados, approvalId) =>
      responder(
        escreverUma(cadastro(customerId), dados, clienteSalvo, approvalId),
        'Não foi possível salvar o cliente. Tente de novo.',
      ),
    limite: (customerId, a, approvalId) =>
      responder(
        escreverUma(`${cadastro(customerId)}/purchase-limit`, a, limiteSalvo, approvalId),
        'Não foi possível salvar o limite. Tente de novo.',
      ),
    // The approval is tied to the customer through `cadastro:` and the id in `saleId`.
    // `saleItemId` and `amount` are filled in only when the limit is part of the change; otherwise
    // both are null.
    pedirAprovacao: (customerId, { comLimite, amount }, motivo) =>
      pedirAprovacao(
        nuvem,
        {
          action: 'CUSTOMER_EDIT',
          saleId: `cadastro:${customerId}`,
          saleItemId: comLimite ? 'limite' : null,
          amount: comLimite ? amount : null,
          customerId,
        },
        motivo,
        erro => falhaCliente(erro, 'Não foi possível pedir a aprovação. Tente de novo.'),
      ),
    consultarCep: cep =>
      responder(
        ler(`/v1/address/cep/${id(cep)}`, enderecoDoCep),
        'Não foi possível consultar o CEP. Preencha o endereço à mão.',
      ),
    consultarCnpj: cnpj =>
      responder(
        ler(`/v1/customers/cnpj-lookup/${id(cnpj)}`, empresaDoCnpj),
        'Não foi possível consultar o CNPJ. Preencha à mão.',
      ),

    crediario: {
      // Any failure of the newer route leads to the older one, not just a refusal. If that fails
      // as well, the second error is the one reported.
      opcao: () => responder(ler('/v1/credit/by-bank-option', opcaoDoCrediario).catch(opcaoAntiga)),
      perfil: customerId => responder(ler(`${credito(customerId)}/credit-profile`, perfilDoCrediario)),
      gravarPerfil: (customerId, perfil) =>
        responder(gravar(`${credito(customerId)}/credit-profile`, perfil, perfilGravado)),
      foto: customerId => responder(ler(rotaDaFoto(customerId), fotoDoCliente)),
      // `DO_CELULAR` is spread last, so its origin and consent win over fields of the same name in
      // `foto`.
      gravarFoto: (customerId, foto) =>
        responder(gravar(rotaDaFoto(customerId), { ...foto, ...DO_CELULAR }, fotoGravada)),
      removerFoto: customerId => responder(gravar(`${rotaDaFoto(customerId)}/remove`, {}, fotoGravada)),
      bloqueio: customerId => responder(ler(`${credito(customerId)}/credit-block`, bloqueioDoCrediario)),
      bloquear: (customerId, blocked) =>
        responder(gravar(`${credito(customerId)}/credit-block`, { blocked }, bloqueioDoCrediario)),
      pedidosFoto: () =>
        responder(ler('/v1/customers/photo-requests', v.object({ items: lista(pedidoDeFoto) })).then(r => r.items)),
      // The answer's content is not checked, because the caller needs to know only whether the
      // photo was accepted.
      enviarFotoPedido: (requestId, foto) =>
        responder(gravar(`/v1/customers/photo-requests/${id(requestId)}`, { ...foto, ...DO_CELULAR }, v.unknown())),
    },
  };
};
