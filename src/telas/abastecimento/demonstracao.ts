/*
 * Keeps the link and its history in a closure. A write replaces the whole record, then answers
 * through `ler`, as a reading would.
 */
import { DONA_DEMO } from '../../demonstracao/pessoas';
import { FRASES_NUVEM } from '../../porta/frases';
import type { LeituraDoAbastecimento, PortaDoAbastecimento } from './contrato';

/** One demo store's side of the link, kept while the page is open. */
export const criarAbastecimentoDemo = (agora: () => Date, moduleEnabled: boolean): PortaDoAbastecimento => {
  let gravada: LeituraDoAbastecimento = { link: null, moduleEnabled, history: [] };
  // A copy, so a caller that changes its answer cannot alter the stored link.
  const ler = async () => ({ ok: true, data: structuredClone(gravada) }) as const;
  return {
    ler,
    async gravar(link) {
      if (!moduleEnabled) return { ok: false, motivo: FRASES_NUVEM.MULTISTORE_DISABLED, codigo: 'MULTISTORE_DISABLED' };
      const { link: before, history } = gravada;
      // Writing the same link again succeeds but adds no history entry.
      if (JSON.stringify(link) !== JSON.stringify(before)) {
        const mudanca = { at: agora().toISOString(), by: DONA_DEMO, before, after: link };
        gravada = { moduleEnabled, link, history: [mudanca, ...history] };
      }
      return ler();
    },
  };
};
