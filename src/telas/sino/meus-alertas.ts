import type { ContextoDoControle, PartesDaTela, Valor } from '../../casca/contrato';
import { porNome } from '../../kit/acoes';
import { naoDeu } from '../../kit/aviso';
import { ateOFim } from '../../kit/em-curso';
import type { Marcacao } from '../../kit/marcacao';
import { comVirgula, pontoAmbiguo, pontoConfunde } from '../../kit/quantidade';
import { criarAjustes } from './ajustes';
import {
  folhaHorarios,
  folhaLimite,
  horasDe,
  podeEscolher,
  podeMudarLimite,
  quemAjusta,
  telaMeusAlertas,
} from './ajustes-visoes';
import { entradaDoAlerta } from './catalogo';
import type { AjusteDoAlerta, MudancaDosAjustes, PortaDoSino } from './contrato';
import type { EstadoDeMeusAlertas, FolhaDoLimite, FolhaDosHorarios, TelaDeMeusAlertas } from './estado';
import { HORA, lerLimite } from './regras';

export type ContextoDeMeusAlertas = Pick<ContextoDoControle, 'casca' | 'desenhar' | 'raiz'> & {
  porta: PortaDoSino;
};

/** The settings: how each kind of alert reaches this person. The owner also sets it for the staff. */
export const criarMeusAlertas = (ctx: ContextoDeMeusAlertas) => {
  const { casca, desenhar, raiz } = ctx;
  const ajustes = criarAjustes(ctx);
  /** The screen was opened for one kind of alert, which still has to be scrolled into view. */
  let aMostrar = false;

  const aberta = () => (casca.sub?.t === 'meus-alertas' ? casca.sub.m : null);

  const carregar = async (m: EstadoDeMeusAlertas) => {
    m.erro = null;
    desenhar();
    const r = await ajustes.ler();
    if (!r.ok) m.erro = r.motivo;
    if (aberta() === m) desenhar();
  };

  const abrir = (foco: string | null) => {
    const area = (foco !== null && entradaDoAlerta(foco)?.area) || 'CASH';
    const m: EstadoDeMeusAlertas = { abertos: [area], equipe: false, foco, erro: null, recusas: {} };
    casca.sub = { t: 'meus-alertas', m };
    casca.folha = null;
    casca.aviso = null;
    aMostrar = foco !== null;
    void carregar(m);
  };

  /** Calls `faz` with the settings on the screen, and does nothing while they have not come. */
  const comAjustes = (faz: (a: NonNullable<ReturnType<typeof ajustes.atuais>>, m: EstadoDeMeusAlertas) => void) => {
    const m = aberta();
    const a = ajustes.atuais();
    if (m && a) faz(a, m);
  };

  /** Shows the change at once. If the store refuses it, the reason stands beside the setting. */
  const salvar = async (mudanca: MudancaDosAjustes) => {
    const { sobre, area, nome } = assunto(mudanca);
    delete aberta()?.recusas[sobre];
    // The change may wait behind earlier ones. Whoever leaves meanwhile saw it as done: so leaving waits for it.
    const salvando = ateOFim(ajustes.salvar(mudanca));
    desenhar();
    const r = await salvando;
    const m = aberta();
    if (!r.ok && m) {
      m.recusas[sobre] = r.motivo;
      if (area && !m.abertos.includes(area)) m.abertos.push(area);
    } else if (!r.ok) casca.aviso = naoDeu(`${nome}: ${r.motivo}`);
    desenhar();
  };

  const mudarModo = (kind: string, mode: AjusteDoAlerta['mode']) =>
    comAjustes((a, m) => {
      const e = entradaDoAlerta(kind);
      const item = a.items.find(i => i.kind === kind);
      const quem = quemAjusta(a, m);
      if (!e || !item || !podeEscolher(e, item, mode, quem)) return;
      void salvar({ scope: quem.escopo, modes: [{ kind, mode }] });
    });

  const abrirLimite = (kind: string) =>
    comAjustes(a => {
      const e = entradaDoAlerta(kind);
      const valor = a.items.find(i => i.kind === kind)?.threshold ?? null;
      if (!e || valor === null || !podeMudarLimite(e, valor, a)) return;
      casca.folha = { t: 'ma-limite', kind, valor, erro: null };
      desenhar();
    });

  const abrirHorarios = () =>
    comAjustes((a, m) => {
      const { dono, escopo } = quemAjusta(a, m);
      if (!dono) return;
      casca.folha = { t: 'ma-horario', escopo, horas: horasDe(a, escopo), erro: null };
      desenhar();
    });

  // ---- the sheets' forms ----

  const enviarFolha = (f: FolhaDoLimite | FolhaDosHorarios, lida: MudancaDosAjustes | string) => {
    if (typeof lida === 'string') {
      f.erro = lida;
      return desenhar();
    }
    casca.folha = null;
    void salvar(lida);
  };

  return {
    abrir,
    tela: ({ m }: TelaDeMeusAlertas): PartesDaTela => {
      const a = ajustes.atuais();
      return {
        corpo: telaMeusAlertas(m, a),
        titulo: 'Meus alertas',
        subtitulo: `${casca.pessoa?.nome ?? ''} · ${a?.role === 'OWNER' ? 'dono' : (casca.pessoa?.perfil ?? '')}`,
        voltar: 'fechar-sub',
      };
    },
    folha: (f: FolhaDoLimite | FolhaDosHorarios): Marcacao | null =>
      f.t === 'ma-limite' ? folhaLimite(f) : folhaHorarios(f),
    montar: () => {
      const tipo = aMostrar && raiz.querySelector('.ma-tipo.foco');
      if (!tipo) return;
      aMostrar = false;
      tipo.scrollIntoView({ block: 'center' });
    },

    clique: porNome<[arg?: string]>({
      'ma-atualizar': () => {
        const m = aberta();
        if (m) void carregar(m);
      },
      'ma-area': area => {
        const m = aberta();
        if (!m || !area) return;
        m.abertos = m.abertos.includes(area) ? m.abertos.filter(a => a !== area) : [...m.abertos, area];
        desenhar();
      },
      'ma-escopo': escopo =>
        comAjustes((a, m) => {
          if (a.role !== 'OWNER') return;
          m.equipe = escopo === 'TEAM';
          desenhar();
        }),
      'ma-modo': (arg = '') => {
        const [kind = '', modo] = arg.split(':');
        if (modo === 'PUSH' || modo === 'BELL' || modo === 'OFF') mudarModo(kind, modo);
      },
      'ma-limite': (kind = '') => abrirLimite(kind),
      'ma-horario': abrirHorarios,
    }),

    enviar: (form: string, valor: Valor) => {
      const f = casca.folha;
      if (f?.t !== form || !(f.t === 'ma-limite' || f.t === 'ma-horario')) return false;
      enviarFolha(f, f.t === 'ma-limite' ? lerFormLimite(f, valor) : lerFormHorarios(f, valor));
      return true;
    },
  };
};

/** What a form holds: a change to save, or the sentence that says what is wrong with it. */
type Lida = MudancaDosAjustes | string;

const lerFormLimite = ({ kind }: FolhaDoLimite, valor: Valor): Lida => {
  const e = entradaDoAlerta(kind);
  if (!e?.threshold) return 'Valor inválido.';
  const { min, max } = e.threshold;
  const digitado = valor('valor');
  const value = lerLimite(e, digitado);
  // Limits have no version for the staff: also while the owner sets the staff's alerts, the limit is the owner's own.
  if (value === null && pontoAmbiguo(digitado)) return pontoConfunde(digitado);
  return value === null
    ? `Use um valor de ${comVirgula(min)} a ${comVirgula(max)}.`
    : { scope: 'ME', limits: [{ kind, value }] };
};

const lerFormHorarios = ({ escopo }: FolhaDosHorarios, valor: Valor): Lida => {
  const [start, end, summaryAt] = [valor('de'), valor('ate'), valor('resumo')];
  return [start, end, summaryAt].every(h => HORA.test(h))
    ? { scope: escopo, quiet: { start, end }, summaryAt }
    : 'Use horas no formato 22:00.';
};

/** What a change is about, which says where on the screen its refusal is told. */
const assunto = (m: MudancaDosAjustes) => {
  if ('quiet' in m) return { sobre: m.scope, area: null, nome: 'Silêncio e resumo' };
  const kind = 'modes' in m ? m.modes[0].kind : m.limits[0].kind;
  const e = entradaDoAlerta(kind);
  return { sobre: 'modes' in m ? `${m.scope}:${kind}` : kind, area: e?.area ?? null, nome: e?.title ?? '' };
};
