import type { ContextoDoControle } from '../../casca/contrato';
import { centavos } from '../../kit/dinheiro';
import type { Familia } from '../../porta/contrato';
import type { PortaDaCobranca } from '../cobranca/contrato';

export type ComCarteira = { carteira: Familia<Pick<PortaDaCobranca, 'carteira'>> | undefined };

/** Debts change slowly, and the route is read all the time. */
const VALE_MS = 60_000;

/** Which customers have overdue debts, for a courier who also collects from them. */
export const criarDevedores = ({ agora, carteira }: Pick<ContextoDoControle, 'agora'> & ComCarteira) => {
  let lidaEm = Number.NEGATIVE_INFINITY;
  let devem: ReadonlySet<string> = new Set();

  return {
    deve: (customerId: string) => devem.has(customerId),
    async ler() {
      const hora = agora().getTime();
      if (!carteira || hora - lidaEm < VALE_MS) return;
      lidaEm = hora;
      const lida = await carteira()
        .then(p => p.carteira())
        .catch(() => null);
      devem = new Set(lida?.items.flatMap(i => (centavos(i.overdue) > 0 ? i.customerId : [])));
    },
  };
};
