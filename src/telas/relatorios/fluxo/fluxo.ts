/*
 * Controls the cash flow screen: it keeps the state in `casca.sub`, turns taps and typed dates
 * into questions to the port, and hands state and answer to the drawing functions. Most changes go
 * through `carregarFluxo`, which checks the dates, and then `ler`, which builds the question and
 * stores the answer. A sheet lives apart in `casca.folha`, and the filter's ticks reach the state
 * only through `aplicar`. Handlers look the open state up at each call, since the person may have
 * left the screen.
 */
import './fluxo.css';
import type { ContextoDoControle, PartesDaTela } from '../../../casca/contrato';
import { comAberta, porNome } from '../../../kit/acoes';
import { criarEmDia } from '../../../kit/em-dia';
import type { Marcacao } from '../../../kit/marcacao';
import { criarConsultar } from '../../../porta/consulta';
import { PERIODOS, PERIODOS_RECENTES } from '../comum-visoes';
import { diasDaPergunta, mostrarDatas } from '../datas';
import { DATAS_INVALIDAS, type PeriodoDoRelatorio, periodoFluxo } from '../periodo';
import type { FluxoDeCaixa, PortaDoFluxo } from './contrato';
import { argDo, VISOES } from './direto-visoes';
import type { EstadoDoFluxo, FolhaDoFiltro, FolhaDoFluxo, TelaDoFluxo, VisaoDoFluxo } from './estado';
import { alternar, type Escolha, listados, paraPerguntar } from './filtro';
import { telaFluxoCaixaApp } from './fluxo-visoes';
import { folhaEntrouApp, folhaFiltroFluxoApp, folhaGavetaApp } from './folhas-visoes';

export type ContextoDoFluxo = Pick<ContextoDoControle, 'casca' | 'agora' | 'desenhar' | 'raiz'> & {
  porta: PortaDoFluxo;
};

export const estadoFluxoAppInicial = (agora: Date): EstadoDoFluxo => ({
  periodo: 'HOJE',
  ...periodoFluxo('HOJE', agora),
  caixas: [],
  operadores: [],
  view: null,
  detalhada: false,
  visao: 'resumo',
  loading: false,
  erro: null,
  falta: null,
});

/** What came into and went out of the registers, in whichever of the two models the store keeps. */
export const criarControleFluxo = ({ casca, agora, desenhar, raiz, porta }: ContextoDoFluxo) => {
  const consultar = criarConsultar(desenhar);
  const aberta = () => (casca.sub?.t === 'fluxo' ? casca.sub.f : null);

  const ler = (f: EstadoDoFluxo) => {
    // `emDia` is declared further down and itself needs `ler`. This works because `ler` first runs
    // after both exist.
    emDia.lendo(f);
    const { de: from, ate: to, caixas, operadores, visao } = f;
    // Kept from the moment of asking and stored together with the answer. The view may have
    // changed by the time it arrives, and `detalhada` has to describe the answer, not the view.
    const detalhada = visao === 'lanc';
    // Empty lists are left out altogether, which asks for all registers or operators: spreading
    // the length 0 adds no key.
    const pergunta = {
      from,
      to,
      ...(caixas.length && { stationIds: caixas }),
      ...(operadores.length && { operatorIds: operadores }),
      ...(detalhada && { mode: 'DETAIL' as const }),
    };
    // The state takes `view` and `detalhada` only from an answer that arrived, so after a failure
    // the old pair stays and still fits together.
    return consultar(
      f,
      sinal => porta.fluxoCaixa(pergunta, sinal),
      view => Object.assign(f, { view, detalhada }),
    );
  };

  const emDia = criarEmDia(aberta, () => ['contas', 'clientes'], ler);

  const dias = (f: EstadoDoFluxo) => diasDaPergunta(f, agora(), raiz, 'fx-datas');

  /** Asks for what the person has chosen, if the typed dates are a range. */
  const carregarFluxo = (f: EstadoDoFluxo) => {
    const estes = dias(f);
    f.falta = estes ? null : DATAS_INVALIDAS;
    // Spreading null is harmless here: without a valid range the state keeps its earlier dates.
    Object.assign(f, estes);
    if (estes) return void ler(f);
    // Drawn first, so that the message and the date fields are on the page when `mostrarDatas`
    // gets its root.
    desenhar();
    mostrarDatas(raiz);
  };

  const trocarPeriodo = (f: EstadoDoFluxo, periodo: PeriodoDoRelatorio) => {
    f.periodo = periodo;
    // Choosing to type dates only brings up the fields. The figures stay until something asks for
    // the new range.
    if (periodo === 'DATAS') desenhar();
    else carregarFluxo(f);
  };

  const trocarVisao = (f: EstadoDoFluxo, visao: VisaoDoFluxo) => {
    const estes = dias(f);
    // Without a valid range `estes?.de` is undefined and the comparison fails, so the change goes
    // on to `carregarFluxo`, which reports the dates.
    const mesmosDias = estes?.de === f.de && estes.ate === f.ate;
    // Only entering or leaving the movements alters the question. From `resumo` to `dia` the
    // answer is used again, from `dia` to `lanc` it is not. A preset whose day has passed also
    // counts as a new question.
    const mesmaPergunta = mesmosDias && (f.visao === 'lanc') === (visao === 'lanc');
    // Not every view has the date fields: if they hold no range, the person stays where they can read that.
    if (estes) f.visao = visao;
    if (!mesmaPergunta) return carregarFluxo(f);
    f.falta = null;
    desenhar();
  };

  // ---- the filter ----

  const aplicar = (f: EstadoDoFluxo, view: FluxoDeCaixa, folha: FolhaDoFiltro) => {
    const todos = listados(view);
    const caixas = paraPerguntar(todos.caixas, folha.caixas);
    const operadores = paraPerguntar(todos.operadores, folha.operadores);
    // Null means that no listed register or no listed operator is ticked. The sheet then stays
    // open with its message, and the state is untouched.
    if (!caixas || !operadores) {
      folha.erro = 'Marque ao menos um caixa e um operador.';
      return desenhar();
    }
    Object.assign(f, { caixas, operadores });
    casca.folha = null;
    carregarFluxo(f);
  };

  const abrirFolha = (folha: FolhaDoFluxo) => {
    casca.folha = folha;
    desenhar();
  };

  const naAberta = comAberta(aberta);
  // Makes a handler that changes ticks. It puts a new sheet in place of the old one and clears the
  // error, while the choice in the state stays as it was until `aplicar`.
  const marcar = (marcas: (folha: FolhaDoFiltro, view: FluxoDeCaixa, arg: string) => Partial<Escolha>) =>
    naAberta(({ view }, arg?: string) => {
      const { folha } = casca;
      if (folha?.t === 'fd-filtro' && view) abrirFolha({ ...folha, ...marcas(folha, view, arg ?? ''), erro: null });
    });

  return {
    abrir: () => {
      const f = estadoFluxoAppInicial(agora());
      casca.sub = { t: 'fluxo', f };
      casca.folha = null;
      casca.aviso = null;
      carregarFluxo(f);
    },

    tela: ({ f }: TelaDoFluxo): PartesDaTela => ({
      corpo: telaFluxoCaixaApp(f, casca.ocultar),
      titulo: 'Fluxo de caixa',
      subtitulo: `${casca.pessoa?.loja ?? ''} · relatório`,
      voltar: 'fechar-sub',
      // Makes each view begin at its top: the buttons that open the views stand at the foot of the summary.
      lugar: f.visao,
    }),

    folha: (folha: FolhaDoFluxo): Marcacao | null => {
      const view = aberta()?.view;
      // The sheets are drawn from the answer, so without one there is nothing to show.
      if (!view) return null;
      if (folha.t === 'fd-filtro') return folhaFiltroFluxoApp(view, folha);
      const { direct } = view;
      if (!direct) return null;
      const desenho = folha.t === 'fd-entrou' ? folhaEntrouApp : folhaGavetaApp;
      return desenho({ ...view, direct }, casca.ocultar);
    },

    voltou: naAberta(f => {
      // Typed dates name fixed days, so time passing doesn't change what they ask for.
      if (f.periodo === 'DATAS') return;
      // What was sold "today" may be yesterday's by now.
      if (f.view?.to !== periodoFluxo(f.periodo, agora()).ate) f.view = null;
      carregarFluxo(f);
    }),

    montar: emDia.conferir,

    clique: porNome<[arg?: string]>({
      'fx-periodo': naAberta((f, arg) => {
        const ficha = PERIODOS.find(p => p.periodo === arg);
        if (ficha) trocarPeriodo(f, ficha.periodo);
      }),
      'fd-periodo': naAberta((f, arg) => {
        // Compares by the name used in actions, so `QUINZE` finds the period `15`.
        const ficha = PERIODOS_RECENTES.find(p => argDo(p.periodo) === arg);
        if (ficha) trocarPeriodo(f, ficha.periodo);
      }),
      'fx-caixa': naAberta((f, id) => {
        if (!id) return;
        // Taking away the last chosen register leaves an empty list, which means all of them
        // again.
        Object.assign(f, { caixas: id === 'ALL' ? [] : alternar(f.caixas, id) });
        carregarFluxo(f);
      }),
      'fx-atualizar': naAberta(carregarFluxo),
      'fd-visao': naAberta((f, arg) => {
        const escolhida = VISOES.find(v => v.visao === arg);
        if (escolhida) trocarVisao(f, escolhida.visao);
      }),
      'fd-folha': naAberta(({ view }, arg) => {
        if (view?.direct && (arg === 'entrou' || arg === 'gaveta')) abrirFolha({ t: `fd-${arg}` });
      }),

      'fd-filtro': naAberta(({ view, caixas, operadores }) => {
        if (!view) return;
        const todos = listados(view);
        // An empty list means all in the state but none in the sheet, so it is written out as the
        // full list here.
        abrirFolha({
          t: 'fd-filtro',
          caixas: caixas.length ? caixas : todos.caixas,
          operadores: operadores.length ? operadores : todos.operadores,
          erro: null,
        });
      }),
      'fd-marca': marcar(({ caixas, operadores }, _, arg) => {
        // Splits at the first colon: `caixa:demo-cx-2` gives the list `caixa` and the id
        // `demo-cx-2`. The id may hold further colons. An argument of another shape changes no
        // tick.
        const [, lista, id = ''] = /^(caixa|operador):(.+)$/s.exec(arg) ?? [];
        if (lista === 'caixa') return { caixas: alternar(caixas, id) };
        return lista === 'operador' ? { operadores: alternar(operadores, id) } : {};
      }),
      'fd-todos': marcar((_, view) => listados(view)),
      'fd-nenhum': marcar(() => ({ caixas: [], operadores: [] })),
      'fd-aplicar': naAberta(f => {
        const { folha } = casca;
        if (folha?.t === 'fd-filtro' && f.view) aplicar(f, f.view, folha);
      }),
    }),

    enviar: porNome({ 'fx-datas': naAberta(carregarFluxo) }),
  };
};
