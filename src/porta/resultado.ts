/** What writes and feature operations answer. `motivo` is the phrase to show, `codigo` the store's reason. */
export type ResultadoDaPorta<T = null> = { ok: true; data: T } | Recusa;
export interface Recusa {
  ok: false;
  motivo: string;
  codigo?: string;
  detalhes?: Record<string, unknown>;
}

/** What plain reads throw. `status` is 0 when no answer came or the refusal is the device's own. */
export class FalhaDaLoja extends Error {
  constructor(
    readonly motivo: string,
    readonly status: number,
    readonly reason: string | null = null,
    readonly detalhes: Record<string, unknown> | null = null,
  ) {
    super(motivo);
    this.name = 'FalhaDaLoja';
  }
}
