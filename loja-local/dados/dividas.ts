import { diaLocal, somarDias } from '../tempo.ts';
import type { Cliente } from './clientes.ts';
import { criarSorte } from './sorte.ts';

/** One instalment that a customer still owes; whoever receives it takes it out of here. */
export interface Divida {
  readonly titleId: string;
  readonly customerId: string;
  /** A day, not an instant. */
  readonly vence: string;
  /** Cents, without fine and interest. */
  aberto: number;
}

/** Every third customer with credit has bought on it, in monthly instalments; some are late. */
export const criarDividas = (clientes: readonly Cliente[], semente: number, agora: Date): Divida[] => {
  const { sorte, entre } = criarSorte(semente);
  const hoje = diaLocal(agora);
  return clientes.flatMap(({ customerId, limite }) => {
    if (limite === null || sorte() > 0.33) return [];
    const parcelas = entre(1, 6);
    const primeira = entre(-45, 30);
    const aberto = Math.round((limite * (0.2 + sorte() * 0.7)) / parcelas);
    return Array.from({ length: parcelas }, (_, n) => ({
      titleId: `${customerId}-t${n + 1}`,
      customerId,
      vence: somarDias(hoje, primeira + 30 * n),
      aberto,
    }));
  });
};
