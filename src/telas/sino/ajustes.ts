import { comoResultado, type ResultadoDaPorta } from '../../porta/resultado';
import type { AjustesDoSino, MudancaDosAjustes, PortaDoSino } from './contrato';

interface Contexto {
  porta: Pick<PortaDoSino, 'ajustes' | 'salvar'>;
}
type Resposta = ResultadoDaPorta<AjustesDoSino>;

export const comMudanca = (a: AjustesDoSino, m: MudancaDosAjustes): AjustesDoSino => {
  const noTipo = (kind: string, parte: Partial<AjustesDoSino['items'][number]>) => ({
    ...a,
    items: a.items.map(i => (i.kind === kind ? { ...i, ...parte } : i)),
  });
  if ('modes' in m) {
    const [{ kind, mode }] = m.modes;
    return noTipo(kind, m.scope === 'TEAM' ? { teamMode: mode } : { mode });
  }
  if ('limits' in m) return noTipo(m.limits[0].kind, { threshold: m.limits[0].value });
  const { quiet, summaryAt } = m;
  return m.scope === 'TEAM' ? { ...a, team: { quiet, summaryAt } } : { ...a, quiet, summaryAt };
};

const jaTem = (a: AjustesDoSino, m: MudancaDosAjustes) => JSON.stringify(comMudanca(a, m)) === JSON.stringify(a);

/**
 * The store's last answer, with the changes still waiting on top. One after the other they go out, in the order
 * of the taps, and a reading takes its turn behind them.
 */
export const criarAjustes = ({ porta }: Contexto) => {
  let lidos: AjustesDoSino | null = null;
  let esperam: readonly MudancaDosAjustes[] = [];
  let fila: Promise<unknown> = Promise.resolve();
  /** What the last change got from a silent store. */
  let semResposta: Resposta | null = null;

  const ler = (): Promise<Resposta> => comoResultado(porta.ajustes());

  const naVez = (pedir: () => Promise<Resposta>): Promise<Resposta> => {
    const vez = fila.then(async () => {
      const r = await pedir();
      if (r.ok) lidos = r.data;
      return r;
    });
    fila = vez;
    return vez;
  };

  const salvar = async (m: MudancaDosAjustes) => {
    esperam = [...esperam, m];
    const antes = semResposta;
    const r = await naVez(async () => {
      // The store has fallen silent while this one waited: nobody waits as long for each of them.
      if (semResposta && semResposta !== antes) return semResposta;
      const r = await porta.salvar(m);
      if (r.ok || !r.talvezFeita) return r;
      // The answer got lost, perhaps of a change that was taken.
      const depois = await ler();
      if (!depois.ok) semResposta = r;
      return depois.ok && jaTem(depois.data, m) ? depois : r;
    });
    esperam = esperam.filter(e => e !== m);
    return r;
  };

  return {
    ler: () => naVez(ler),
    salvar,
    atuais: () => lidos && esperam.reduce(comMudanca, lidos),
  };
};
