import { dataHora } from '../../kit/dia';
import { deCentavos } from '../../kit/dinheiro';
import { reais } from '../../kit/visoes';
import { totalDaBaixa } from './baixa';
import type { ItemDoRecibo } from './pagamento';

/** Characters in a line of paper, both on pocket printers and on the 80 mm paper of the registers. */
const LARGURA = 42;

/** Stands with the receipt of a payment that got no answer. */
export const CONFIRA =
  'O saldo das parcelas diminuiu, mas o pagamento pode ter sido em outro caixa: confira antes de entregar o recibo.';

export interface DadosDoRecibo {
  loja: string;
  cliente: string;
  /** The instant of the payment. */
  quando: string;
  forma: string;
  quem: string;
  numero: string;
  itens: readonly Omit<ItemDoRecibo, 'restaDeEncargos'>[];
  /** The principal that the customer still owes, in cents. */
  saldoCliente: number;
}

const valor = (centavos: number): string => reais(deCentavos(centavos));
const cortar = (texto: string) => texto.slice(0, LARGURA);
const duasColunas = (rotulo: string, direita: string) =>
  `${rotulo}${' '.repeat(Math.max(1, LARGURA - rotulo.length - direita.length))}${direita}`;

export const linhasDoRecibo = (r: DadosDoRecibo): string[] => {
  const traco = '-'.repeat(LARGURA);
  return [
    cortar(r.loja.toLocaleUpperCase('pt-BR')),
    'RECIBO DE PARCELA',
    traco,
    cortar(`Cliente: ${r.cliente}`),
    cortar(`${dataHora(r.quando)} · ${r.numero}`),
    traco,
    ...r.itens.flatMap(i => [
      cortar(`Parcela ${i.ref}`),
      duasColunas('  Parcela', valor(i.principal)),
      duasColunas('  Multa', valor(i.multa)),
      duasColunas('  Juros', valor(i.juros)),
      duasColunas('  Fica nesta parcela', valor(i.resta)),
    ]),
    traco,
    duasColunas('VALOR PAGO', valor(totalDaBaixa(r.itens))),
    duasColunas('Forma', r.forma.slice(0, 20)),
    duasColunas('Saldo do cliente', valor(r.saldoCliente)),
    cortar(`Recebido por ${r.quem}`),
    '',
  ];
};
