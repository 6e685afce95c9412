import { ateOFim } from '../kit/em-curso';
import { faltaAprovacao, type ResultadoDaPorta } from './resultado';

export interface MudancaComAprovacao<T> {
  /** The whole change as text: once the person edits it, it is another change and needs another approval. */
  mudanca: string;
  /** The person's profile needs an approval for this. The store may want one even where the profile does not. */
  precisa: boolean;
  /** Asks a manager for the approval; absent where the port cannot ask. */
  pedir: (() => Promise<ResultadoDaPorta<{ approvalId: string | null }>>) | undefined;
  /** Called before the wait for the manager, of up to ten minutes. The person may leave: nothing is written yet. */
  aguardando(): void;
  /** Whether the screen that asked is still open. If not, the manager's answer is dropped. */
  aberta(): boolean;
  gravar(approvalId: string | undefined): Promise<ResultadoDaPorta<T>>;
  frases: { semPedido: string; negada: string };
}

/**
 * Writes what a manager may have to approve. The approval is kept for the change's repeat after a lost answer;
 * another one is asked for only after an edit, or when the store wants it. Null: the person left, and nothing was
 * written.
 */
export const criarComAprovacao = () => {
  const aprovadas = new Map<string, string>();

  const escrever = async <T>(m: MudancaComAprovacao<T>): Promise<ResultadoDaPorta<T> | null> => {
    let approvalId = aprovadas.get(m.mudanca);
    if (m.precisa && !approvalId) {
      if (!m.pedir) return { ok: false, motivo: m.frases.semPedido };
      m.aguardando();
      const r = await m.pedir();
      if (!m.aberta()) return null;
      if (!r.ok) return { ok: false, motivo: r.motivo };
      if (!r.data.approvalId) return { ok: false, motivo: m.frases.negada };
      approvalId = r.data.approvalId;
      aprovadas.set(m.mudanca, approvalId);
    }
    const r = await ateOFim(m.gravar(approvalId));
    const falta = !r.ok && faltaAprovacao(r.codigo);
    if (r.ok || falta) aprovadas.delete(m.mudanca);
    const pede = falta && !approvalId && m.pedir && m.aberta();
    return pede ? escrever({ ...m, precisa: true }) : r;
  };
  return escrever;
};
