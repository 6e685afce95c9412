/*
 * Binds the credit screens' port to the store's HTTP API: its methods choose the path and, for
 * reads, the schema of the answer, then hand the work to ler or chamar. Apart from formas, they
 * pass the outcome through comoResultado, so callers test r.ok.
 */
import * as v from 'valibot';
import { fotoDoCliente, rotaDaFoto } from '../../porta/cliente';
import { lista } from '../../porta/esquemas';
import { formasDePagamento, ROTA_DAS_FORMAS } from '../../porta/formas';
import type { Nuvem } from '../../porta/nuvem';
import { recebiveisDoCliente } from '../../porta/recebiveis';
import { comoResultado } from '../../porta/resultado';
import { caixaDoRecibo, concessoes, crediarioDeHoje, type PortaDoCrediario, resumoDoDia } from './contrato';

/**
 * Customer ids become one path segment: "a/b" is sent as "a%2Fb" and cannot change the route.
 */
const id = encodeURIComponent;

export const crediarioNuvem = ({ ler, chamar }: Nuvem): PortaDoCrediario => ({
  hoje: today => comoResultado(ler(`/v1/credit/today?today=${today}`, crediarioDeHoje)),
  resumoDia: today => comoResultado(ler(`/v1/reports/today?date=${today}`, resumoDoDia)),
  parcelas: (customerId, today, sinal) =>
    comoResultado(ler(`/v1/pdv/receivables/customers/${id(customerId)}?today=${today}`, recebiveisDoCliente, sinal)),
  // Not wrapped here: a failed read rejects, and lerFormas wraps the call itself to choose the
  // sentence for the failure.
  formas: async sinal => (await ler(ROTA_DAS_FORMAS, formasDePagamento, sinal)).items,
  receber: input => comoResultado(chamar('POST', '/v1/finance/titles/settle-batch', { ...input })),
  caixas: sinal =>
    comoResultado(
      ler('/v1/credit/receipt-printers', v.object({ items: lista(caixaDoRecibo) }), sinal).then(r => r.items),
    ),
  imprimirNoCaixa: input => comoResultado(chamar('POST', '/v1/credit/receipt-print', input)),
  foto: (customerId, sinal) => comoResultado(ler(rotaDaFoto(customerId), fotoDoCliente, sinal)),
  acesso: () => comoResultado(ler('/v1/credit/app-grants/me', concessoes)),
});
