import type { ContextoDoControle } from '../../casca/contrato';
import { criarSequencia } from '../../kit/vez';
import type { AbaDoSino, AlertaDoSino, ListaDoSino, PortaDoSino } from './contrato';

interface Contexto extends Pick<ContextoDoControle, 'agora'> {
  porta: Pick<PortaDoSino, 'lista' | 'vistos'>;
}

/** What the store said last of the alerts and, on top of it, what this person has seen since. */
export const criarListas = ({ agora, porta }: Contexto) => {
  const lidas = new Map<AbaDoSino, ListaDoSino>();
  const vezes = { NEW: criarSequencia(), DONE: criarSequencia() };
  /** Seen here, and when: an answer on its way may be from before. */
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

  /** Shows at once; fails as the store does, and then all is as before. */
  const marcar = async (quais: Parameters<PortaDoSino['vistos']>[0]) => {
    const ids = 'alertIds' in quais ? quais.alertIds : (de('NEW')?.items ?? []).map(a => a.alertId);
    const novos = ids.filter(id => !vistos.has(id));
    for (const id of novos) vistos.set(id, agora().toISOString());
    try {
      await porta.vistos(quais);
      // An older answer may name one that came just before.
      if ('all' in quais) vezes.NEW.descartarAntigas();
    } catch (falha) {
      for (const id of novos) vistos.delete(id);
      throw falha;
    }
  };

  return { ler, de, marcar };
};
