import './modulos.css';
import type { ContextoDoControle, PartesDaTela, Valor } from '../../casca/contrato';
import { comAberta, porNome } from '../../kit/acoes';
import type { Aviso } from '../../kit/aviso';
import { CODIGO_DIGITADO, type CodigoLido, codigoLido } from '../../kit/codigos';
import { digitado } from '../../kit/digitado';
import { type Assunto, criarEmDia } from '../../kit/em-dia';
import { criarSoAUltima } from '../../kit/so-a-ultima';
import { fraseDaFalha } from '../../porta/resultado';
import {
  lerFiltro,
  lerPeriodo,
  type ModuloDeLeitura,
  type PerguntaAoModulo,
  type PortaDosModulos,
  type VistaDoModulo,
} from './contrato';
import type { ConsultaDoModulo, TelaDoModulo } from './estado';
import { type AtalhosDoModulo, financeiroFocado, leCodigos, TITULOS_LEITURA, telaModulo } from './modulos-visoes';

export type ContextoDosModulos = Pick<ContextoDoControle, 'casca' | 'desenhar' | 'opcoes' | 'raiz'> & {
  porta: PortaDosModulos;
  atalhos?(m: ConsultaDoModulo): AtalhosDoModulo | undefined;
};

const NADA_LIDO = 'A câmera não leu. Você pode digitar o código.';

/** What these screens show and the app changes. */
const ASSUNTOS: Readonly<Record<ModuloDeLeitura, readonly Assunto[]>> = {
  sales: [],
  finance: ['contas', 'clientes'],
  customers: ['clientes'],
  products: ['produtos'],
  stock: ['produtos'],
};

/** A record is asked for by its id alone: the list's search or filter could hide it. */
const doQue = (query: PerguntaAoModulo): PerguntaAoModulo => (query.id === undefined ? query : { id: query.id });
const chave = (query: PerguntaAoModulo) => JSON.stringify(doQue(query));

const vistasDe = ({ listas, registros }: ConsultaDoModulo, { id }: PerguntaAoModulo) =>
  id === undefined ? listas : registros;

/** The same question for the list alone, from its first page on. */
const daPrimeira = ({ page: _, id: __, ...lista }: PerguntaAoModulo): PerguntaAoModulo => lista;

/** What the store says about sales, finance, customers, products and stock. Nothing is changed here. */
export const criarControleModulos = ({ casca, desenhar, opcoes, raiz, porta, atalhos }: ContextoDosModulos) => {
  const aberto = () => (casca.sub?.t === 'modulo' ? casca.sub.m : null);
  const campoDaBusca = () => raiz.querySelector<HTMLInputElement>('form[data-form="mod-busca"] input');

  const soAUltima = criarSoAUltima();

  /** Asks the store; the caller shows the answer. Null when that failed or a newer question was asked meanwhile. */
  const perguntar = async (m: ConsultaDoModulo, pergunta: PerguntaAoModulo, aoFalhar?: () => void) => {
    const sinal = soAUltima();
    emDia.lendo(m);
    m.ocupada = 'consultando';
    m.error = null;
    desenhar();
    let resposta: VistaDoModulo | null = null;
    let error: string | null = null;
    try {
      resposta = await porta.consultarModulo(m.module, pergunta, sinal);
    } catch (falha) {
      error = fraseDaFalha(falha, 'Não foi possível consultar. Tente novamente.');
    }
    if (sinal.aborted) return null;
    m.ocupada = null;
    m.error = error;
    if (error && aberto() === m) {
      desenhar();
      aoFalhar?.();
    }
    return resposta;
  };

  const mostrar = (m: ConsultaDoModulo, view: VistaDoModulo) => {
    vistasDe(m, m.query).set(chave(m.query), view);
    m.view = view;
    // If a form has opened over the screen, the answer shows when the person comes back.
    if (aberto() === m) desenhar();
  };

  const consultar = async (m: ConsultaDoModulo) => {
    const view = await perguntar(m, doQue(m.query));
    if (view) mostrar(m, view);
  };

  const emDia = criarEmDia(
    () => {
      const m = aberto();
      // A code that is being looked up comes first: another reading would end that search.
      return m?.ocupada ? null : m;
    },
    m => ASSUNTOS[m.module],
    m => {
      // Outdated records are taken away, so that nobody edits one again. An outdated list stays until the new one comes.
      m.registros.clear();
      const { view: antes, query } = m;
      if (query.id !== undefined) m.view = null;
      void consultar(m).then(() => {
        if (m.view || !m.error || m.query !== query) return;
        // The store does not answer: what it said last is better than nothing, below the reason.
        m.view = antes;
        if (aberto() === m) desenhar();
      });
    },
  );

  /** Opens another list or record. From one list to the next the older answer stays until the new one is there. */
  const irPara = (m: ConsultaDoModulo, pergunta: PerguntaAoModulo) => {
    const anterior = pergunta.id === m.query.id ? m.view : null;
    m.query = pergunta;
    m.view = vistasDe(m, pergunta).get(chave(pergunta)) ?? anterior;
    casca.aviso = null;
    return consultar(m);
  };

  /** What was typed into the search and not yet sent; null when there is no such thing. */
  const porEnviar = (m: ConsultaDoModulo) => {
    const q = digitado(raiz, 'mod-busca', 'busca')?.trim();
    return q === undefined || q === m.busca || m.query.id !== undefined ? null : q;
  };
  /** The list to ask for next. Words typed and not yet sent are part of it; they begin at page 1. */
  const comOQueFoiDigitado = (m: ConsultaDoModulo): PerguntaAoModulo => {
    const q = porEnviar(m);
    if (q === null) return m.query;
    m.busca = q;
    m.naoAchado = null;
    return { ...daPrimeira(m.query), q, filter: m.filtro };
  };

  const mostrarNova = (module: ModuloDeLeitura, query: PerguntaAoModulo = {}) => {
    const m: ConsultaDoModulo = {
      module,
      query: { days: module === 'finance' ? 30 : 1, q: '', filter: 'ALL', ...query },
      filtro: query.filter ?? 'ALL',
      busca: query.q ?? '',
      view: null,
      listas: new Map(),
      registros: new Map(),
      ocupada: null,
      error: null,
      naoAchado: null,
    };
    casca.sub = { t: 'modulo', m };
    casca.folha = null;
    casca.aviso = null;
    return m;
  };

  // ---- search ----

  /** The result of a code stands above the list, which may be scrolled down. */
  const mostrarTopo = () => scrollTo(0, 0);

  /** After a failure puts the code back into the search field, unless something else was typed there meanwhile. */
  const devolverAoCampo = (codigo: string) => {
    mostrarTopo();
    const campo = campoDaBusca();
    if (!campo || campo.value) return;
    campo.value = codigo;
    // Selected, the code is replaced by the next one that a barcode reader types.
    if (campo === document.activeElement) campo.select();
  };

  /** Looks for the product with a code. The screen stays as it is until the answer to this very search has arrived. */
  const buscarCodigo = async (m: ConsultaDoModulo, codigo: string) => {
    m.busca = '';
    const lista = { ...daPrimeira(m.query), q: '', filter: m.filtro };
    let pergunta: PerguntaAoModulo = { ...lista, q: codigo };
    const aoFalhar = () => devolverAoCampo(codigo);
    let achados = await perguntar(m, pergunta, aoFalhar);
    if (achados && !produtosDe(achados).length && m.filtro !== 'ALL') {
      pergunta = { ...pergunta, filter: 'ALL' };
      achados = await perguntar(m, pergunta, aoFalhar);
    }
    if (!achados || aberto() !== m) return;
    const [id, outro] = produtosDe(achados);
    if (outro !== undefined) {
      m.query = pergunta;
      m.busca = codigo;
      mostrar(m, achados);
      return mostrarTopo();
    }
    // Empty the field, unless a barcode reader is typing the next code there already.
    const campo = campoDaBusca();
    if (campo?.value === codigo) campo.value = '';
    if (id !== undefined) return irPara(m, { ...lista, id });
    m.naoAchado = codigo;
    // Show the list without the search. If its answer had not arrived before this search, it has to be asked for again.
    if (m.view && m.view === m.listas.get(chave(lista))) {
      m.query = lista;
      desenhar();
    } else void irPara(m, lista);
    mostrarTopo();
  };

  const buscar = (m: ConsultaDoModulo, termo: string, lido: boolean) => {
    m.naoAchado = null;
    if (leCodigos(m) && (lido || CODIGO_DIGITADO.test(termo))) return buscarCodigo(m, termo);
    m.busca = termo;
    return irPara(m, { ...daPrimeira(m.query), q: termo, filter: m.filtro });
  };

  const lerDaCamera = async (m: ConsultaDoModulo) => {
    if (!opcoes.camera || m.ocupada) return;
    m.ocupada = 'lendo';
    desenhar();
    const leitura = await opcoes.camera.ler();
    if (m.ocupada === 'lendo') m.ocupada = null;
    if (aberto() !== m) return;
    if (leitura === '') return desenhar();
    const { codigo, erro }: CodigoLido = leitura ? codigoLido(leitura) : { erro: NADA_LIDO };
    if (codigo !== undefined) return buscar(m, codigo, true);
    m.error = erro;
    desenhar();
    // If the person has only closed the camera, the page stays where it was.
    if (leitura) mostrarTopo();
  };

  // ---- taps ----

  const noAberto = comAberta(aberto);

  return {
    /** Every feature opens a module by this; `query` is what to ask the store first. */
    abrir: (module: ModuloDeLeitura, query?: PerguntaAoModulo) => void consultar(mostrarNova(module, query)),
    /** Opens over the product table of a wide window: a product's sheet, or the offer to register an unknown code. */
    abrirDaTabela: (volta: NonNullable<TelaDoModulo['volta']>, o: { produto: string } | { codigoSemDono: string }) => {
      const m = mostrarNova('products', 'produto' in o ? { id: o.produto } : {});
      if ('codigoSemDono' in o) m.naoAchado = o.codigoSemDono;
      casca.sub = { t: 'modulo', m, volta };
      void consultar(m);
    },

    /** On the way back from another feature that has changed or made this record: reads its sheet again. */
    verRegistro: (tela: TelaDoModulo, id: string, aviso: Aviso | null) => {
      const { m } = tela;
      if (m.query.id !== id) {
        m.query = { ...daPrimeira(m.query), q: '', filter: m.filtro, id };
        m.view = null;
        m.naoAchado = null;
      }
      casca.sub = tela;
      casca.aviso = aviso;
      void consultar(m);
    },

    tela: ({ m }: TelaDoModulo): PartesDaTela => {
      const { id, filter } = m.query;
      const inteira = financeiroFocado(m);
      const lugar = id ?? (inteira && filter);
      return {
        corpo: telaModulo(m, opcoes.camera !== undefined, atalhos?.(m)),
        titulo: m.view?.title || TITULOS_LEITURA[m.module],
        subtitulo: m.view?.subtitle || 'Somente consulta',
        voltar: id !== undefined ? 'mod-voltar' : inteira ? 'mod-filtro:ALL' : 'fechar-sub',
        ...(lugar && { lugar }),
      };
    },

    montar: emDia.conferir,

    lerCodigo: () => {
      const m = aberto();
      if (!m || !leCodigos(m)) return false;
      void lerDaCamera(m);
      return true;
    },

    clique: porNome<[arg?: string]>({
      'mod-periodo': noAberto((m, arg) => {
        const days = lerPeriodo(arg);
        if (days) void irPara(m, { ...daPrimeira(m.query), days });
      }),
      'mod-filtro': noAberto((m, arg) => {
        const filter = lerFiltro(arg);
        if (!filter) return;
        m.filtro = filter;
        void irPara(m, { ...daPrimeira(comOQueFoiDigitado(m)), filter });
      }),
      'mod-item': noAberto((m, id) => id && irPara(m, { ...m.query, id })),
      'mod-voltar': noAberto(m => {
        // The sheet was opened from the table of a wide window. A narrow one has no such table: show the list instead.
        if (casca.sub && 'volta' in casca.sub) casca.sub = { t: 'modulo', m };
        const { id: _, ...lista } = m.query;
        m.busca = lista.q ?? '';
        void irPara(m, lista);
      }),
      'mod-atualizar': noAberto(m => {
        const q = porEnviar(m);
        void (q === null ? consultar(m) : buscar(m, q, false));
      }),
      'mod-pagina': noAberto((m, arg) => {
        const page = Number(arg);
        if (!Number.isInteger(page) || page < 1 || m.ocupada) return;
        mostrarTopo();
        const lista = comOQueFoiDigitado(m);
        void irPara(m, lista === m.query ? { ...lista, page } : lista);
      }),
      'mod-scanner': noAberto(m => leCodigos(m) && lerDaCamera(m)),
    }),

    enviar: porNome<[valor: Valor]>({
      'mod-busca': valor => {
        const m = aberto();
        if (!m) return;
        const termo = valor('busca').trim();
        // Select a code: the reader's next one replaces it. After a name close the keyboard: it would cover the list.
        if (CODIGO_DIGITADO.test(termo)) campoDaBusca()?.select();
        else campoDaBusca()?.blur();
        void buscar(m, termo, false);
      },
    }),
  };
};

/** The products of an answer, each once however many of its codes were found. */
const produtosDe = ({ sections: [achados] }: VistaDoModulo) => [
  ...new Set(achados?.items.flatMap(({ id }) => id ?? [])),
];
