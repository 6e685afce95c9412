import type { ContextoDoControle } from '../../casca/contrato';
import { criarSequencia } from '../../kit/vez';
import type { AbaDoSino, AlertaDoSino, ListaDoSino, PortaDoSino } from './contrato';

interface Contexto extends Pick<ContextoDoControle, 'agora'> {
  porta: Pick<PortaDoSino, 'lista' | 'vistos'>;
}

/** The store's last lists of alerts, with those marked as seen that this person has looked at since. */
export const criarListas = ({ agora, porta }: Contexto) => {
  const lidas = new Map<AbaDoSino, ListaDoSino>();
  const vezes = { NEW: criarSequencia(), DONE: criarSequencia() };
  /** Alerts seen on this device, and when. An answer that is still on its way may list them as unseen. */
  const vistos = new Map<string, string>();

  const ler = async (aba: AbaDoSino) => {
    const vale = vezes[aba].novaVez();
    const lista = await porta.lista(aba);
    if (vale()) lidas.set(aba, lista);
  };

  const comVisto = (a: AlertaDoSino): AlertaDoSino => {
    const seenAt = a.seenAt ?? vistos.get(a.alertId);
    return seenAt && seenAt !== a.seenAt ? { ...a, seenAt } : a;
  };

  const de = (aba: AbaDoSino): ListaDoSino | null => {
    const lista = lidas.get(aba);
    if (!lista) return null;
    const items = lista.items.map(comVisto);
    const aMenos = items.filter((a, i) => a !== lista.items[i]).length;
    return { ...lista, items, unseenCount: Math.max(0, lista.unseenCount - aMenos) };
  };

  /**
   * Marks alerts as seen, on the screen at once. If the store does not take it they are unseen again, and this fails.
   */
  const marcar = async (quais: Parameters<PortaDoSino['vistos']>[0]) => {
    const ids = 'alertIds' in quais ? quais.alertIds : (de('NEW')?.items ?? []).map(a => a.alertId);
    const novos = ids.filter(id => !vistos.has(id));
    for (const id of novos) vistos.set(id, agora().toISOString());
    try {
      await porta.vistos(quais);
      // A list that was asked for earlier may show as unseen an alert that the store has just marked.
      if ('all' in quais) vezes.NEW.descartarAntigas();
    } catch (falha) {
      for (const id of novos) vistos.delete(id);
      throw falha;
    }
  };

  return { ler, de, marcar };
};
