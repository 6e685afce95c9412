import * as v from 'valibot';
import { lista, sim } from '../../porta/esquemas';
import type { ResultadoDaPorta } from '../../porta/resultado';

/** A store as the links name it. Its ids tell which one it is; the name is only shown. */
const referencia = v.object({ physicalSiteId: v.string(), storeNodeId: v.string(), name: v.string() });

/** One store's side of a link: which stores it supplies, or which one supplies it. Null: it has no link. */
const vinculo = v.nullable(
  v.variant('role', [
    v.object({ role: v.literal('PRINCIPAL'), supplied: v.array(referencia) }),
    v.object({ role: v.literal('ABASTECIDA'), principal: referencia }),
  ]),
);

const mudanca = v.object({ at: v.string(), by: v.fallback(v.string(), '—'), before: vinculo, after: vinculo });

/**
 * If the app cannot read the link, the whole answer fails. Otherwise the store would seem to have none, and the next
 * write would replace the real one.
 */
export const leituraDoAbastecimento = v.object({
  link: vinculo,
  moduleEnabled: sim,
  history: v.fallback(lista(mudanca), []),
});

export type ReferenciaDaLoja = v.InferOutput<typeof referencia>;
export type VinculoDeAbastecimento = v.InferOutput<typeof vinculo>;
export type MudancaDoVinculo = v.InferOutput<typeof mudanca>;
export type LeituraDoAbastecimento = v.InferOutput<typeof leituraDoAbastecimento>;

/** Reads and writes one store's side of the link. The store lets only its owner do that. */
export interface PortaDoAbastecimento {
  ler(sinal?: AbortSignal): Promise<ResultadoDaPorta<LeituraDoAbastecimento>>;
  /** Writes this side of the link; null takes it back. Answers what the store has from now on. */
  gravar(link: VinculoDeAbastecimento): Promise<ResultadoDaPorta<LeituraDoAbastecimento>>;
}
