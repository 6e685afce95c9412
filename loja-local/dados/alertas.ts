export type Modo = 'PUSH' | 'BELL' | 'OFF';

/** A kind of alert, with the settings that it starts with. */
export interface TipoDeAlerta {
  readonly kind: string;
  readonly modo: Modo;
  /** The alert reaches managers too, not the owner alone. */
  readonly gerente: boolean;
  /** Each person may choose how this alert reaches them. */
  readonly escolhe: boolean;
  readonly limite: string | null;
}

const tipos =
  (gerente: boolean, escolhe: boolean) =>
  (modo: Modo, ...quais: string[]): TipoDeAlerta[] =>
    quais.map(q => {
      const [kind = '', limite = null] = q.split(' ');
      return { kind, modo, gerente, escolhe, limite };
    });
const deTodos = tipos(true, true);
const doDono = tipos(false, true);

/** All kinds of alert. The number behind a kind is the limit that it starts with. */
export const TIPOS: readonly TipoDeAlerta[] = [
  ...deTodos('PUSH', 'A01 20', 'A02', 'A05 12', 'A08 100', 'A09 50', 'A14', 'A32'),
  ...deTodos('BELL', 'A17', 'A31 7', 'A33', 'A35'),
  ...doDono('PUSH', 'A16', 'A20', 'A24'),
  ...doDono('BELL', 'A07', 'A12', 'A23', 'A26', 'A27', 'A28', 'A29', 'A37'),
  ...tipos(true, false)('PUSH', 'A03', 'A04', 'A06 5', 'A15', 'A18'),
  ...tipos(true, false)('BELL', 'A30'),
  ...tipos(true, false)('OFF', 'A38'),
  ...tipos(false, false)('PUSH', 'A10 3'),
  ...tipos(false, false)('BELL', 'A11 3', 'A13', 'A19', 'A21', 'A25', 'A34', 'A36'),
];
