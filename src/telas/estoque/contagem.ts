import './estoque.css';
import type { Campo, ContextoDoControle, PartesDaTela, Valor } from '../../casca/contrato';
import { porNome } from '../../kit/acoes';
import { type Aviso, naoDeu, recado } from '../../kit/aviso';
import { pareceNome } from '../../kit/codigos';
import { ateOFim } from '../../kit/em-curso';
import type { Marcacao } from '../../kit/marcacao';
import { funcoesDoScanner } from '../../porta/funcoes';
import type { ProdutoLido } from '../../porta/produto-lido';
import { fraseDaFalha } from '../../porta/resultado';
import { criarBusca } from './busca';
import { folhaBuscaColeta } from './busca-visoes';
import { folhaTerminar, telaContagem } from './contagem-visoes';
import { contagemDe, type PortaDoEstoque, type Setor } from './contrato';
import { criarCorrecao } from './correcao';
import { criarDevidas, type Devidas } from './devidas';
import { criarEncerramento } from './encerramento';
import {
  type EstadoDaContagem,
  type FolhaDoEstoque,
  type ModoDaContagem,
  produtoNaTela,
  type TelaDaContagem,
} from './estado';
import { criarLeitura } from './leitura';
import { type AsEtiquetas, criarPrecoDoLido } from './preco';
import { folhaScanner } from './scanner-visoes';
import { criarSetorAtual, perdeuSetor } from './setor-atual';
import { criarSetores, SEM_CONFIRMACAO } from './setores';
import { telaSetores } from './setores-visoes';
import { criarSomas } from './somas';

export type ContextoDaContagem = Pick<
  ContextoDoControle,
  'casca' | 'agora' | 'desenhar' | 'ligada' | 'opcoes' | 'raiz'
> &
  AsEtiquetas & {
    porta: PortaDoEstoque;
    /** The person may register a product for a code that the store does not have. */
    podeCadastrar(): boolean;
  };

const SETOR_DOS_PRECOS: Setor = { id: 'precos', nome: 'Conferir preços', detalhe: '', situacao: 'LIVRE' };
const GUARDADAS = 'aruve-app-contagem:';
/** Sheets that close when a code is read: the person went on reading instead of choosing something there. */
const ENTRE_LEITURAS: readonly string[] = ['scanner', 'busca-coleta', 'terminar-contagem'];

/** Stock count and price check: one screen, two modes. */
export const criarControleContagem = (ctx: ContextoDaContagem) => {
  const { casca, desenhar, porta } = ctx;
  const funcoes = () => funcoesDoScanner(casca.pessoa);
  const podeContar = () => casca.pessoa?.scanner?.count !== false;
  const contagem = () => (casca.sub?.t === 'contagem' ? casca.sub.c : null);
  /** The open count, unless it is busy. */
  const livre = () => (contagem()?.ocupada ? null : contagem());

  const avisar = (aviso: Aviso) => {
    casca.aviso = aviso;
    desenhar();
  };

  const setorAtual = criarSetorAtual(ctx);
  /** Tells the person what went wrong, and forgets the sector if the store does not go on with its count. */
  const falhou = (c: EstadoDaContagem, falha: unknown) => {
    if (perdeuSetor(falha)) setorAtual.largar(c.setor);
    const frase = fraseDaFalha(falha, SEM_CONFIRMACAO);
    if (contagem() === c) casca.aviso = naoDeu(frase);
    // A person who saved and left at once believes that the total was saved: they are told on the screen they went to.
    else if (c.ocupada === 'enviando') avisar(naoDeu(`${c.setor.nome}: ${frase}`));
  };

  const devidas = new Map<string, Devidas>();
  const devidasDe = (setor: Setor) => {
    const countId = contagemDe(setor);
    const chave = ctx.opcoes.demonstracao ? null : `${GUARDADAS}${casca.pessoa?.loja ?? ''}:${countId}`;
    const daqui = devidas.get(countId) ?? criarDevidas(chave);
    devidas.set(countId, daqui);
    return daqui;
  };

  /** The count that is on the screen, and what those before it are still saving. */
  let naTela: EstadoDaContagem | null = null;
  let saindo: Promise<unknown> = Promise.resolve();
  const verQuemSaiu = () => {
    const antes = naTela;
    naTela = contagem();
    if (antes && antes !== naTela) saindo = ateOFim(Promise.all([saindo, leitura.deixar(antes)]));
  };

  const abrir = (setor: Setor, modo: ModoDaContagem) => {
    const antes = contagem();
    casca.sub = null;
    verQuemSaiu();
    const c: EstadoDaContagem = {
      setor,
      modo,
      ocupada: null,
      emCurso: Promise.resolve(),
      depoisDe: saindo,
      fila: [],
      codigoEm: 0,
      devidas: devidasDe(setor),
      lido: null,
      lidaEm: 0,
      contadas: antes?.setor === setor ? antes.contadas : { linhas: 0, produtos: [] },
      podeProcurar: porta.buscarProdutos !== undefined,
    };
    leitura.retomar(c);
    casca.sub = { t: 'contagem', c };
    casca.folha = null;
    casca.aviso = null;
    desenhar();
  };

  const somas = criarSomas({ ...ctx, setorAtual });
  const setores = criarSetores({ casca, porta, desenhar, podeContar, abrir: setor => abrir(setor, 'CONTAGEM') });
  const leitura = criarLeitura({ ...ctx, somas, setorAtual, falhou });
  const correcao = criarCorrecao({ ...ctx, contagem, leitura });
  const encerrar = criarEncerramento({ ...ctx, contagem, leitura, setorAtual });
  const busca = criarBusca(ctx);
  const preco = criarPrecoDoLido({ ...ctx, lido: () => produtoNaTela(contagem()) });

  // Another window has changed what this count owes the store: the list on the screen changes too.
  addEventListener('storage', ({ key }) => {
    if (contagem() && key?.startsWith(GUARDADAS)) desenhar();
  });

  /** A count screen that is open already is not opened anew: what was typed there stays. */
  const irPara = (setor: Setor, modo: ModoDaContagem) => {
    const c = contagem();
    if (c?.setor !== setor || c.modo !== modo) return abrir(setor, modo);
    casca.folha = null;
    desenhar();
  };
  const contar = () => {
    const setor = setorAtual.ler();
    if (setor) irPara(setor, 'CONTAGEM');
    else void setores.escolher();
  };

  const trocarModo = (modo = '') => {
    const c = livre();
    const { contagem: conta, precos } = funcoes();
    if (!c || !conta || !precos || (modo !== 'CONTAGEM' && modo !== 'PRECOS')) return;
    if (modo === 'CONTAGEM' && (c.setor === SETOR_DOS_PRECOS || !podeContar())) void setores.escolher();
    else irPara(c.setor, modo);
  };

  const receberCodigo = (texto: string, campo: HTMLInputElement | null) => {
    const c = contagem();
    const codigo = texto.trim();
    if (!c || !codigo) return;
    if (casca.folha && ENTRE_LEITURAS.includes(casca.folha.t)) casca.folha = null;
    if (campo) campo.value = '';
    if (c.podeProcurar && pareceNome(codigo)) {
      // A phone's keyboard would cover the products that the search finds.
      campo?.blur();
      return busca.abrir(codigo);
    }
    // A barcode reader types the next code while this one is being read.
    campo?.focus();
    void leitura.lerCodigo(c, codigo.slice(0, 64));
  };

  return {
    /** Opens the sheet that asks whether to count or to check prices. */
    abrirScanner: () => {
      if (porta.coleta === false)
        return avisar(
          recado('Contagem e preços pelo celular chegam com a aprovação das telas da coleta (proposta Collect).'),
        );
      const { contagem: conta, precos } = funcoes();
      if (!conta && !precos) return;
      casca.folha = { t: 'scanner' };
      desenhar();
    },
    /** Opens the sector in which the person last read, or the choice of a sector where there is none. */
    abrirInventario: () =>
      porta.coleta === false ? avisar(recado('O inventário pelo celular ainda não está ligado nesta loja.')) : contar(),

    /**
     * The person has registered a product: goes back to the count screen that had not found its code. Answers whether
     * its pieces are counted now.
     */
    lerCadastrado: (tela: Extract<TelaDaContagem, { t: 'contagem' }>, produto: ProdutoLido): Promise<boolean> => {
      casca.sub = tela;
      casca.folha = null;
      tela.c.lido = null;
      return leitura.lerCadastrado(tela.c, produto);
    },

    tela: (sub: TelaDaContagem): PartesDaTela =>
      sub.t === 'setores'
        ? {
            corpo: telaSetores(sub),
            titulo: 'Inventário',
            subtitulo: 'Contagem às cegas',
            voltar: 'fechar-sub',
          }
        : {
            corpo: telaContagem(sub.c, funcoes(), leitura.naLista(sub.c), ctx.podeCadastrar()),
            titulo: sub.c.setor.nome,
            subtitulo: sub.c.modo === 'CONTAGEM' ? 'Inventário · às cegas' : 'Conferir preços',
            voltar: 'fechar-sub',
            scannerAtivo: true,
          },

    folha: (f: FolhaDoEstoque): Marcacao | null => {
      if (f.t === 'scanner') return folhaScanner(setorAtual.ler(), podeContar(), funcoes());
      const c = contagem();
      if (!c) return null;
      if (f.t === 'terminar-contagem') return folhaTerminar(c, setorAtual.produtos());
      return f.t === 'preco' ? preco.folha(f) : folhaBuscaColeta(f.b);
    },
    montar: verQuemSaiu,
    terminar: () => {
      // A total that the store did not take keeps nobody twice from a newer version or another store: they have read why.
      // When the page really ends it is sent once more, for the store may speak again by now.
      const jaDito = produtoNaTela(naTela)?.linha?.digitada?.onde === 'na-lista';
      return naTela && !(jaDito && casca.fase === 'app') ? leitura.deixar(naTela) : null;
    },
    podeFecharFolha: () => casca.folha?.t !== 'preco' || casca.folha.fase !== 'gravando',

    clique: porNome<[arg?: string]>({
      'scan-contagem': () => funcoes().contagem && contar(),
      'scan-precos': () =>
        funcoes().precos && irPara(setorAtual.ler() ?? contagem()?.setor ?? SETOR_DOS_PRECOS, 'PRECOS'),
      setor: id => setores.iniciarPorId(id),
      modo: trocarModo,
      ler: () => {
        const c = livre();
        if (c) void leitura.lerDaCamera(c);
      },
      'ler-que-faltam': () => {
        const c = livre();
        if (c?.modo === 'CONTAGEM') void leitura.ocupar(c, 'lendo', async () => leitura.lerDeNovo(c));
      },
      procurar: () => contagem() && busca.abrir(''),
      'coleta-escolher': sku => {
        const c = contagem();
        if (!c || !sku || casca.folha?.t !== 'busca-coleta') return;
        casca.folha = null;
        desenhar();
        void leitura.lerCodigo(c, sku);
      },
      campo: correcao.passo,
      pular: correcao.pular,
      'terminar-contagem': () => {
        if (!livre()) return;
        casca.folha = { t: 'terminar-contagem' };
        desenhar();
      },
      'encerrar-setor': () => {
        const c = livre();
        if (!c) return;
        casca.folha = null;
        void encerrar(c);
      },
      'ajustar-preco': preco.abrir,
      'etiqueta-trocada': preco.etiquetaTrocada,
    }),

    enviar: porNome<[valor: Valor, elemento: HTMLFormElement, botao: HTMLElement | null]>({
      'codigo-coleta': (valor, elemento) => receberCodigo(valor('codigo'), elemento.querySelector('input')),
      'busca-coleta': (valor, elemento) => {
        elemento.querySelector('input')?.blur();
        busca.enviar(valor('termo'));
      },
      'contagem-campos': correcao.salvar,
      preco: (valor, _, botao) => preco.enviar(valor('preco'), botao?.dataset.saida),
    }),

    digitar: (campo: Campo, form: string) => {
      if (form !== 'contagem-campos') return false;
      correcao.digitar(campo);
      return true;
    },
  };
};
