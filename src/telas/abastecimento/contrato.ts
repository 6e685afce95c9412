import * as v from 'valibot';
import { lista, sim } from '../../porta/esquemas';
import type { ResultadoDaPorta } from '../../porta/resultado';

/** A store as the links name it. Its ids tell which one it is; the name is only to be read. */
const referencia = v.object({ physicalSiteId: v.string(), storeNodeId: v.string(), name: v.string() });

/** One store's side of a link. */
const vinculo = v.nullable(
  v.variant('role', [
    v.object({ role: v.literal('PRINCIPAL'), supplied: v.array(referencia) }),
    v.object({ role: v.literal('ABASTECIDA'), principal: referencia }),
  ]),
);

const mudanca = v.object({ at: v.string(), by: v.fallback(v.string(), '—'), before: vinculo, after: vinculo });

/** A link that the app cannot read fails as a whole: taken for none, it would be written over. */
export const leituraDoAbastecimento = v.object({
  link: vinculo,
  moduleEnabled: sim,
  history: v.fallback(lista(mudanca), []),
});

export type ReferenciaDaLoja = v.InferOutput<typeof referencia>;
export type VinculoDeAbastecimento = v.InferOutput<typeof vinculo>;
export type MudancaDoVinculo = v.InferOutput<typeof mudanca>;
export type LeituraDoAbastecimento = v.InferOutput<typeof leituraDoAbastecimento>;

/** One store's side. It is the owner's alone. */
export interface PortaDoAbastecimento {
  ler(sinal?: AbortSignal): Promise<ResultadoDaPorta<LeituraDoAbastecimento>>;
  /** Null takes the link back. Answers what the store has from now on. */
  gravar(link: VinculoDeAbastecimento): Promise<ResultadoDaPorta<LeituraDoAbastecimento>>;
}
