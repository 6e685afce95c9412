import './compras.css';
import type { ContextoDoControle, PartesDaTela, Valor } from '../../casca/contrato';
import { porNome } from '../../kit/acoes';
import { chaveDeAcesso } from '../../kit/codigos';
import { digitado } from '../../kit/digitado';
import { criarEmDia } from '../../kit/em-dia';
import { html, type Marcacao } from '../../kit/marcacao';
import { mostrarEscolhida, mostrarLinha, trocarOrdem } from '../../kit/planilha';
import { plural } from '../../kit/quantidade';
import { umDe } from '../../kit/um-de';
import { criarVez } from '../../kit/vez';
import { criarConsultar } from '../../porta/consulta';
import { fraseDaFalha } from '../../porta/resultado';
import type { NotaParaPrecificar } from '../precificar/contrato';
import { painelDaNota, telaComprasLarga } from './compras-visoes';
import type { PortaDasCompras } from './contrato';
import type { ColunaDasCompras, FiltroDasCompras, PeriodoDasCompras, TelaDasCompras } from './estado';
import { BUSCA_MAX, consultaDasCompras, estadoInicial, notasDaTela } from './regras';

export type ContextoDasCompras = Pick<ContextoDoControle, 'casca' | 'agora' | 'desenhar' | 'raiz'> & {
  porta: PortaDasCompras;
  /** Opens the invoice in pricing, which leads back to this screen. */
  precificar(nota: NotaParaPrecificar, volta: TelaDasCompras): void;
};

/** A held arrow passes thirty invoices a second: only the one on which it stops is asked for. */
const DESCANSO_MS = 200;

const ehPeriodo = umDe<PeriodoDasCompras>('7', '30', 'MES');
const ehFiltro = umDe<FiltroDasCompras>('TODAS', 'REVISAR', 'ENTRADA');
const ehColuna = umDe<ColunaDasCompras>('DATA', 'FORNECEDOR', 'TOTAL');

/** The suppliers' invoices of a period, and the items of the chosen one. */
export const criarControleCompras = (ctx: ContextoDasCompras) => {
  const { casca, agora, desenhar, raiz, porta } = ctx;
  const consultar = criarConsultar(desenhar);
  const novaVez = criarVez();
  /** Always replaced as a whole: a late answer then changes the old object, which nobody shows any more. */
  let estado = estadoInicial();
  let descanso: ReturnType<typeof setTimeout> | undefined;

  const aberta = () => casca.sub?.t === 'compras';
  /** The screen is open, or one of its invoices is being priced, which leads back to it. */
  const porAqui = () => aberta() || (casca.sub?.t === 'precificar' && casca.sub.volta !== undefined);

  // ---- the chosen invoice ----

  const mostrarNota = () => {
    const { sel } = estado;
    if (!aberta()) return;
    if (sel === null || !mostrarEscolhida(raiz, `cx-nota:${sel}`, painelDaNota(estado))) desenhar();
  };

  /** Asks for an invoice with its items. Answer and failure count only while it is still the chosen one. */
  const buscarNota = async (documentId: string, vale: () => boolean) => {
    const e = estado;
    if (!aberta()) return;
    try {
      const nota = await porta.nota(documentId);
      if (vale()) e.nota = nota;
    } catch (falha) {
      if (vale()) e.erroNota = fraseDaFalha(falha, 'Não deu para falar com a loja agora.');
    }
    if (!vale()) return;
    mostrarNota();
    emDia.conferir();
  };

  const escolher = (documentId: string | null, esperaMs = DESCANSO_MS) => {
    clearTimeout(descanso);
    const vale = novaVez();
    estado.sel = documentId;
    estado.erroNota = null;
    if (documentId === null || estado.nota?.documentId === documentId) return;
    descanso = setTimeout(() => void buscarNota(documentId, vale), esperaMs);
  };

  /** Reads the invoice again before it opens in pricing: the panel may have been on the screen for hours. */
  const precificar = async () => {
    const { sub } = casca;
    const { sel, nota } = estado;
    if (sub?.t !== 'compras' || sel === null || nota?.documentId !== sel) return;
    const vale = novaVez();
    estado.nota = null;
    mostrarNota();
    await buscarNota(sel, vale);
    if (vale() && casca.sub === sub && estado.nota) ctx.precificar(estado.nota, sub);
  };

  /** Chooses the first invoice if the chosen one is not in the list. An empty list leaves the choice as it is. */
  const acertarEscolha = () => {
    const notas = notasDaTela(estado);
    const [primeira] = notas;
    if (primeira && !notas.some(n => n.documentId === estado.sel)) escolher(primeira.documentId);
  };

  // ---- the list ----

  const carregar = () => {
    const e = estado;
    emDia.lendo(e);
    const de = consultaDasCompras(e, agora());
    return consultar(
      e,
      sinal => porta.lista(de, sinal),
      lista => {
        e.lista = { ...lista, de };
        if (e !== estado) return;
        if (!notasDaTela(e).some(n => n.documentId === e.sel)) escolher(null);
        acertarEscolha();
      },
    );
  };

  /** Reads the list and the chosen invoice again: prices and linked products may have changed. */
  const reler = () => {
    estado.nota = null;
    escolher(estado.sel, 0);
    void carregar();
  };
  /** Not while the chosen invoice is on its way, perhaps to be priced: its answer would be dropped. */
  const emDia = criarEmDia(
    () => (aberta() && (estado.sel === null || estado.nota || estado.erroNota !== null) ? estado : null),
    () => ['produtos'],
    reler,
  );

  const lerBusca = (texto: string) => chaveDeAcesso(texto) ?? texto.slice(0, BUSCA_MAX);
  const buscar = (texto: string) => {
    estado.busca = lerBusca(texto);
    // An access key means exactly one invoice: no filter may hide it.
    if (chaveDeAcesso(texto)) estado.filtro = 'TODAS';
    escolher(null);
    void carregar();
  };

  /** Asks for what was typed and not yet sent; false when there is no such thing. */
  const buscarODigitado = () => {
    const texto = digitado(raiz, 'cx-busca', 'q') ?? estado.busca;
    if (lerBusca(texto) === estado.busca) return false;
    buscar(texto);
    return true;
  };

  const esquecer = () => {
    clearTimeout(descanso);
    novaVez();
    estado = estadoInicial();
  };

  return {
    /** Opens the list, also on the way back from pricing. */
    abrir: () => {
      const { sub } = casca;
      casca.sub = (sub?.t === 'precificar' && sub.volta) || { t: 'compras' };
      casca.folha = null;
      casca.aviso = null;
      reler();
      mostrarLinha(raiz);
    },
    buscar,

    tela: (): PartesDaTela => ({
      corpo: telaComprasLarga(estado),
      titulo: 'Compras (XML)',
      subtitulo: estado.lista ? plural(estado.lista.items.length, html`nota`) : '',
      voltar: 'fechar-sub',
    }),
    painel: (): Marcacao => painelDaNota(estado),

    clique: porNome<[arg?: string]>({
      'cx-periodo': periodo => {
        if (!ehPeriodo(periodo)) return;
        estado.periodo = periodo;
        if (!buscarODigitado()) void carregar();
      },
      'cx-filtro': filtro => {
        if (!ehFiltro(filtro)) return;
        estado.filtro = filtro;
        if (buscarODigitado()) return;
        acertarEscolha();
        desenhar();
      },
      'cx-ordem': campo => {
        if (!ehColuna(campo)) return;
        estado.ordem = trocarOrdem(estado.ordem, campo, ['DATA', 'TOTAL']);
        if (!buscarODigitado()) desenhar();
      },
      'cx-nota': documentId => {
        if (!documentId) return;
        escolher(documentId);
        mostrarNota();
      },
      'cx-atualizar': () => void (buscarODigitado() || carregar()),
      'cx-precificar': () => void precificar(),
    }),

    enviar: (form: string, valor: Valor, elemento?: HTMLFormElement) => {
      if (form !== 'cx-busca') return false;
      // Without the focus in the field, the next keys move through the invoices found.
      elemento?.querySelector('input')?.blur();
      buscar(valor('q'));
      return true;
    },

    seta: (sentido: 'linha' | 'coluna', passo: 1 | -1) => {
      if (sentido !== 'linha' || !aberta()) return false;
      const notas = notasDaTela(estado);
      const aqui = notas.findIndex(n => n.documentId === estado.sel);
      const proxima = notas[aqui < 0 ? 0 : aqui + passo];
      if (proxima) {
        escolher(proxima.documentId);
        mostrarNota();
      }
      return true;
    },

    /** After each redraw: once the person has left the screen, its search is forgotten. */
    montar: () => {
      emDia.conferir();
      if (!estado.busca || porAqui()) return;
      const { periodo, filtro, ordem } = estado;
      esquecer();
      Object.assign(estado, { periodo, filtro, ordem });
    },
  };
};
