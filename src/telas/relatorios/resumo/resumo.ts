/*
 * Runs the period summary: it opens the screen, loads its figures and maps action names to changes
 * of state. The state lives in casca.sub and is changed in place, while an open sheet lives in
 * casca.folha. Questions for figures go through carregarResumo, which settles the days first and
 * accepts an answer for just those days. Taps on a calendar change a copy of the period, which
 * takes effect when rp-ver carries it over through trocarPeriodo.
 */
import './resumo.css';
import type { ContextoDoControle, PartesDaTela } from '../../../casca/contrato';
import { comAberta, porNome } from '../../../kit/acoes';
import { dataValida, diaLocal, inicioDoMes } from '../../../kit/dia';
import { criarEmDia } from '../../../kit/em-dia';
import type { Marcacao } from '../../../kit/marcacao';
import { criarConsultar } from '../../../porta/consulta';
import { PERIODOS_RECENTES } from '../comum-visoes';
import { type PeriodoDoRelatorio, periodoResumo } from '../periodo';
import { type Calendario, calendarioDoPeriodo, escolhaCalendario, mudarMes, tocarDia } from './calendario';
import { folhaCalendarioResumo, painelCalendarioResumo } from './calendario-visoes';
import type { PortaDoResumo } from './contrato';
import type { EstadoDoResumo, FolhaDoCalendario, FolhaDoResumo, TelaDoResumo } from './estado';
import { folhaSemCustoResumo, telaResumoLarga, telaResumoPeriodoApp } from './resumo-visoes';

export type ContextoDoResumo = Pick<ContextoDoControle, 'casca' | 'agora' | 'desenhar' | 'raiz'> & {
  porta: PortaDoResumo;
};

export const estadoResumoAppInicial = (agora: Date): EstadoDoResumo => ({
  periodo: 'HOJE',
  ...periodoResumo('HOJE', agora),
  view: null,
  cal: null,
  loading: false,
  erro: null,
});

/** The calendar opens on the days that were chosen before, or else on this month with no day chosen. */
export const folhaCalendarioInicial = ({ periodo, de, ate }: EstadoDoResumo, agora: Date): FolhaDoCalendario =>
  periodo === 'DATAS'
    ? { t: 'rp-cal', mes: inicioDoMes(ate), ini: de, fim: ate, erro: null }
    : { t: 'rp-cal', mes: inicioDoMes(diaLocal(agora)), ini: null, fim: null, erro: null };

/** What a period sold and left. */
export const criarControleResumo = ({ casca, agora, desenhar, raiz, porta }: ContextoDoResumo) => {
  const consultar = criarConsultar(desenhar);
  // Gives the live state object, not a copy, so what the actions write to it is what the next
  // drawing reads.
  const aberta = () => (casca.sub?.t === 'resumo' ? casca.sub.r : null);

  const carregarResumo = (r: EstadoDoResumo) => {
    // Work out the days of a preset again for each question: midnight may have passed since the last one.
    if (r.periodo !== 'DATAS') Object.assign(r, periodoResumo(r.periodo, agora()));
    emDia.lendo(r);
    // The days are held apart from r, which another tap may change while the answer is on its way.
    // The answer is checked against the days that were asked for.
    const { de: from, ate: to } = r;
    // Figures of exactly these days stay until newer ones arrive. Those of other days go.
    if (r.view?.from !== from || r.view.to !== to) r.view = null;
    const perguntar = async (sinal: AbortSignal) => {
      const view = await porta.resumoPeriodo({ from, to }, sinal);
      // An answer for other days is treated as a failed question, because its figures would stand
      // under the wrong dates.
      if (view.from !== from || view.to !== to) throw new Error('A loja respondeu sobre outro período. Tente de novo.');
      return view;
    };
    return consultar(r, perguntar, view => {
      r.view = view;
    });
  };

  // carregarResumo uses emDia and is also handed to it here. No load may run before this line,
  // since reading the constant earlier would throw.
  const emDia = criarEmDia(aberta, () => ['contas'], carregarResumo);

  // The period must be set before the load, which works out the days of a preset from it. For
  // DATAS the load leaves the days alone, so the caller must have put them on r already. Clearing
  // cal makes the wide calendar show the new period.
  const trocarPeriodo = (r: EstadoDoResumo, periodo: PeriodoDoRelatorio) => {
    r.periodo = periodo;
    r.cal = null;
    void carregarResumo(r);
  };

  const abrirFolha = (folha: FolhaDoResumo) => {
    casca.folha = folha;
    desenhar();
  };

  const naAberta = comAberta(aberta);
  // Wraps the actions that work on a calendar, so that they need not know whether it is the sheet
  // or the panel, and draws again after each one, also when the action stopped early.
  const noCalendario = (faz: (c: Calendario, arg: string, r: EstadoDoResumo) => unknown) =>
    naAberta((r, arg?: string) => {
      // The panel gets a calendar of its own at the first touch, copied from the period. An open
      // sheet takes precedence and leaves r.cal as it was.
      if (casca.folha?.t !== 'rp-cal') r.cal ??= calendarioDoPeriodo(r);
      const c = casca.folha?.t === 'rp-cal' ? casca.folha : r.cal;
      if (c) faz(c, arg ?? '', r);
      desenhar();
    });

  // Whatever number arrives, the step is one month: a negative one goes back, and anything else,
  // an empty argument included, goes on.
  const mudarDeMes = noCalendario((c, n) => mudarMes(c, Number(n) < 0 ? -1 : 1, agora()));

  return {
    abrir: () => {
      // Each opening starts afresh with today and closes any sheet or notice that was left over.
      const r = estadoResumoAppInicial(agora());
      casca.sub = { t: 'resumo', r };
      casca.folha = null;
      casca.aviso = null;
      void carregarResumo(r);
    },

    tela: ({ r }: TelaDoResumo): PartesDaTela => ({
      corpo: telaResumoPeriodoApp(r, casca.ocultar),
      titulo: 'Resumo',
      subtitulo: `${casca.pessoa?.loja ?? ''} · período`,
      voltar: 'fechar-sub',
    }),

    // Until somebody touches the panel, its calendar is made for each drawing and not stored, so
    // it follows the period by itself.
    larga: ({ r }: TelaDoResumo) => ({
      corpo: telaResumoLarga(r, casca.ocultar),
      painel: painelCalendarioResumo(r.cal ?? calendarioDoPeriodo(r), agora()),
    }),

    folha: (f: FolhaDoResumo): Marcacao | null => {
      // A sheet needs the state behind it: the calendar gives null when the summary is not open,
      // and the product list also when its figures are gone.
      const r = aberta();
      if (f.t === 'rp-cal') return r && folhaCalendarioResumo(f, agora());
      return r?.view ? folhaSemCustoResumo(r.view, casca.ocultar) : null;
    },

    seta: (sentido: 'linha' | 'coluna', passo: 1 | -1) => {
      // False leaves the arrow to others: up and down do not move the month, nor does anything
      // when the summary is closed.
      if (sentido !== 'coluna' || !aberta()) return false;
      mudarDeMes(String(passo));
      return true;
    },

    montar: emDia.conferir,

    voltou: naAberta(r => r.periodo !== 'DATAS' && carregarResumo(r)),

    clique: porNome<[arg?: string]>({
      'rp-periodo': naAberta((r, arg) => {
        // The argument is looked up in the presets on offer, so an unknown one changes nothing.
        const ficha = PERIODOS_RECENTES.find(p => p.periodo === arg);
        if (ficha) trocarPeriodo(r, ficha.periodo);
      }),
      'rp-atualizar': naAberta(carregarResumo),
      'rp-calendario': naAberta(r => abrirFolha(folhaCalendarioInicial(r, agora()))),
      'rp-semcusto': naAberta(({ view }) => {
        // The table is drawn on the wide layout alone, so finding it on the page tells which
        // layout is showing, with no need to measure the window.
        const tabela = raiz.querySelector('.sem-custo-largo');
        if (tabela) tabela.scrollIntoView({ block: 'start' });
        else if (view?.grossProfit.withoutCost.products) abrirFolha({ t: 'rp-semcusto' });
      }),

      'rp-dia': noCalendario((c, dia) => dataValida(dia) && tocarDia(c, dia)),
      'rp-mes': mudarDeMes,
      'rp-desfazer': naAberta(r => {
        r.cal = null;
        desenhar();
      }),
      'rp-ver': noCalendario((c, _, r) => {
        // A refused choice leaves its message on the calendar and returns. noCalendario then
        // draws, so the message appears with the taps still in place.
        const escolha = escolhaCalendario(c);
        if ('erro' in escolha) {
          c.erro = escolha.erro;
          return;
        }
        // The person chose exactly the days of the marked preset: keep it marked, so that "Hoje" goes on meaning today.
        // Compare with the days that the preset has now: midnight may have passed.
        const doPeriodo = r.periodo === 'DATAS' ? r : periodoResumo(r.periodo, agora());
        // With "Hoje" marked and the clock just past midnight on 20 October, a chosen 19 October
        // differs from the preset's new day and becomes DATAS. This must be worked out before the
        // next line, because doPeriodo may be r itself.
        const mesmo = escolha.de === doPeriodo.de && escolha.ate === doPeriodo.ate;
        Object.assign(r, escolha);
        casca.folha = null;
        trocarPeriodo(r, mesmo ? r.periodo : 'DATAS');
      }),
    }),
  };
};
