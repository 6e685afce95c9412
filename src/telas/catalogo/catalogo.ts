import './catalogo.css';
import type { Campo, ContextoDoControle, PartesDaTela, Valor } from '../../casca/contrato';
import { porNome } from '../../kit/acoes';
import type { Aviso } from '../../kit/aviso';
import { digitado } from '../../kit/digitado';
import { criarEmDia } from '../../kit/em-dia';
import { html, type Marcacao } from '../../kit/marcacao';
import { mostrarEscolhida, mostrarLinha, trocarOrdem } from '../../kit/planilha';
import { plural } from '../../kit/quantidade';
import { umDe } from '../../kit/um-de';
import { criarConsultar } from '../../porta/consulta';
import { painelDoProduto, telaProdutosLarga } from './catalogo-visoes';
import type { ColunaDoCatalogo, ConsultaDoCatalogo, FiltroDoCatalogo, PortaDoCatalogo } from './contrato';
import type { EstadoDoCatalogo, TelaDoCatalogo } from './estado';

export type ContextoDoCatalogo = Pick<ContextoDoControle, 'casca' | 'desenhar' | 'raiz'> & {
  porta: PortaDoCatalogo;
  /** Opens a product's sheet, which leads back to this screen. */
  abrirFicha(productId: string, volta: TelaDoCatalogo): void;
  podeCadastrar(): boolean;
  cadastrar(codigo: string, volta: TelaDoCatalogo): void;
};

const TEXTO_MAX = 80;

const ehFiltro = umDe<FiltroDoCatalogo>('ALL', 'NEGATIVE', 'NO_COST', 'LOW_MARGIN');
const ehColuna = umDe<ColunaDoCatalogo>('DESCRIPTION', 'SKU', 'COST', 'PRICE', 'MARGIN');

const estadoProdutosLargaInicial = (q = ''): EstadoDoCatalogo => ({
  pede: { q, filter: 'ALL', group: '', ordem: { campo: 'DESCRIPTION', dir: 'ASC' }, page: 1 },
  pagina: null,
  sel: null,
  loading: false,
  erro: null,
});

/** The catalogue as a table, which the store filters, sorts and pages. */
export const criarControleCatalogo = (ctx: ContextoDoCatalogo) => {
  const { casca, desenhar, raiz, porta } = ctx;
  const consultar = criarConsultar(desenhar);
  /** Always replaced as a whole: a late answer then changes the old object, which nobody shows any more. */
  let estado = estadoProdutosLargaInicial();

  const aberta = () => (casca.sub?.t === 'produtos' ? casca.sub : null);
  /** The table below the open screen: a product's sheet, or its edit, was opened from there. */
  const tabelaDebaixo = () => {
    const { sub } = casca;
    const ficha = sub?.t === 'editar' ? sub.volta : sub;
    return ficha?.t === 'modulo' ? ficha.volta : undefined;
  };

  const emDia = criarEmDia(
    () => aberta() && estado,
    () => ['produtos'],
    () => void carregar(),
  );

  /** Reads the page. The chosen product stays chosen if the page has it; otherwise its first or last product is. */
  const carregar = (senao: 'primeiro' | 'ultimo' = 'primeiro') => {
    const e = estado;
    const { pede } = e;
    emDia.lendo(e);
    return consultar(
      e,
      sinal => porta.produtosTabela({ ...pede, q: pede.q.trim() }, sinal),
      pagina => {
        e.pede = { ...pede, page: pagina.page };
        e.pagina = { ...pagina, de: e.pede };
        const { items } = pagina;
        if (items.some(p => p.productId === e.sel)) return;
        e.sel = items.at(senao === 'primeiro' ? 0 : -1)?.productId ?? null;
      },
    );
  };

  /** What to ask for next. Words typed and not yet sent are part of it; they begin at page 1. */
  const comOQueFoiDigitado = (): ConsultaDoCatalogo => {
    const { pede } = estado;
    const q = (digitado(raiz, 'pd-busca', 'q') ?? pede.q).slice(0, TEXTO_MAX);
    return q === pede.q ? pede : { ...pede, q, page: 1 };
  };

  const perguntar = (mudanca: Partial<ConsultaDoCatalogo>) => {
    estado.pede = { ...comOQueFoiDigitado(), page: 1, ...mudanca };
    void carregar();
  };

  const irAPagina = async (page: number, senao?: 'ultimo') => {
    const { pagina, loading } = estado;
    if (!pagina || loading || !Number.isInteger(page) || page < 1 || page > pagina.pages) return;
    const pede = comOQueFoiDigitado();
    estado.pede = pede === estado.pede ? { ...pede, page } : pede;
    await carregar(senao);
    if (aberta()) mostrarLinha(raiz);
  };

  const escolher = (productId: string) => {
    estado.sel = productId;
    if (!mostrarEscolhida(raiz, `pd-linha:${productId}`, painelDoProduto(estado))) desenhar();
  };

  const abrir = (aviso: Aviso | null = null) => {
    casca.sub = tabelaDebaixo() ?? { t: 'produtos' };
    casca.folha = null;
    casca.aviso = aviso;
    void carregar();
    mostrarLinha(raiz);
  };

  return {
    /**
     * Opens the table. On the way back from a product's sheet the page is read again too: the product may have changed.
     */
    abrir: () => abrir(),
    abrirCodigo: (codigo: string, aviso: Aviso) => {
      estado = estadoProdutosLargaInicial(codigo.slice(0, TEXTO_MAX));
      abrir(aviso);
    },

    tela: (): PartesDaTela => ({
      corpo: telaProdutosLarga(estado, ctx.podeCadastrar()),
      titulo: 'Produtos',
      subtitulo: estado.pagina ? plural(estado.pagina.total, html`produto`) : '',
      voltar: 'fechar-sub',
    }),
    painel: (): Marcacao => painelDoProduto(estado),

    clique: porNome<[arg?: string]>({
      'pd-filtro': filter => ehFiltro(filter) && perguntar({ filter }),
      'pd-ordem': campo =>
        ehColuna(campo) && perguntar({ ordem: trocarOrdem(estado.pede.ordem, campo, ['MARGIN', 'COST', 'PRICE']) }),
      'pd-pagina': page => irAPagina(Number(page)),
      'pd-linha': productId => productId && escolher(productId),
      'pd-atualizar': () => {
        estado.pede = comOQueFoiDigitado();
        void carregar();
      },
      'pd-ficha': productId => {
        const tela = aberta();
        if (tela && productId) ctx.abrirFicha(productId, tela);
      },
      'pd-cadastrar': codigo => {
        const tela = aberta();
        if (tela && codigo && ctx.podeCadastrar()) ctx.cadastrar(codigo, tela);
      },
    }),

    enviar: (form: string, valor: Valor, elemento?: HTMLFormElement) => {
      if (form !== 'pd-busca') return false;
      // Without the focus in the field, the next keys move through the products found.
      elemento?.querySelector('input')?.blur();
      estado.sel = null;
      perguntar({ q: valor('q').slice(0, TEXTO_MAX) });
      return true;
    },

    mudar: (campo: Campo) => {
      if (campo.dataset.campo !== 'pd-grupo') return false;
      perguntar({ group: campo.value.slice(0, TEXTO_MAX) });
      return true;
    },

    /** An arrow goes to the next row, and past the last or the first one to the next or the previous page. */
    seta: (sentido: 'linha' | 'coluna', passo: 1 | -1) => {
      if (sentido !== 'linha' || !aberta()) return false;
      const { pagina, sel } = estado;
      if (!pagina) return true;
      const aqui = pagina.items.findIndex(p => p.productId === sel);
      const proximo = pagina.items[aqui < 0 ? 0 : aqui + passo];
      if (proximo) escolher(proximo.productId);
      else void irAPagina(pagina.page + passo, passo < 0 ? 'ultimo' : undefined);
      return true;
    },

    /** After each redraw: once the table is closed, its search is forgotten, so that it opens with all products. */
    montar: () => {
      emDia.conferir();
      const { pede } = estado;
      if (pede.q && !aberta() && !tabelaDebaixo())
        estado = { ...estadoProdutosLargaInicial(), pede: { ...pede, q: '', page: 1 } };
    },
  };
};
