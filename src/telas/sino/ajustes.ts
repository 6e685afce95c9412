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
 * The alert settings as the person sees them: the store's last answer, with the changes that are still to be sent on top.
 * The changes go out one after the other, in the order of the taps; a reading waits for those before it.
 */
export const criarAjustes = ({ porta }: Contexto) => {
  let lidos: AjustesDoSino | null = null;
  let esperam: readonly MudancaDosAjustes[] = [];
  let fila: Promise<unknown> = Promise.resolve();
  /** The failure of the last change that the store did not answer. */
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
      // The store has fallen silent while this change waited in line. It fails at once: each would wait 30 s otherwise.
      if (semResposta && semResposta !== antes) return semResposta;
      const r = await porta.salvar(m);
      if (r.ok || !r.talvezFeita) return r;
      // No answer came, but the store may have taken the change: its settings tell.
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
