import './estoque.css';
import type { Campo, ContextoDoControle, PartesDaTela, Valor } from '../../casca/contrato';
import { porNome } from '../../kit/acoes';
import { type Aviso, deuCerto, naoDeu, recado } from '../../kit/aviso';
import type { Marcacao } from '../../kit/marcacao';
import { funcoesDoScanner } from '../../porta/funcoes';
import { FalhaDaLoja, fraseDaFalha, talvezFeita } from '../../porta/resultado';
import { criarBusca, pareceNome } from './busca';
import { folhaBuscaColeta } from './busca-visoes';
import { telaContagem } from './contagem-visoes';
import type { PortaDoEstoque, Setor } from './contrato';
import { criarCorrecao } from './correcao';
import {
  type EstadoDaContagem,
  type FolhaDoEstoque,
  type ModoDaContagem,
  type Pendencias,
  produtoNaTela,
  type TelaDaContagem,
} from './estado';
import { criarLeitura } from './leitura';
import { guardarPendencias, lerPendencias } from './pendencias';
import { type AsEtiquetas, criarPrecoDoLido } from './preco';
import { folhaScanner } from './scanner-visoes';
import { criarSetores, SEM_CONFIRMACAO } from './setores';
import { telaSetores } from './setores-visoes';
import { criarSomas } from './somas';

export type ContextoDaContagem = Pick<ContextoDoControle, 'estado' | 'desenhar' | 'ligada' | 'opcoes' | 'raiz'> &
  AsEtiquetas & { porta: PortaDoEstoque };

const SETOR_DOS_PRECOS: Setor = { id: 'precos', nome: 'Conferir preços', detalhe: '', situacao: 'LIVRE' };
const SETOR_PERDIDO = ['COUNT_NOT_OPEN', 'COUNT_NOT_FOUND'];

/** Stock count and price check: one screen, two modes. */
export const criarControleContagem = (ctx: ContextoDaContagem) => {
  const { estado, desenhar, porta, raiz } = ctx;
  const funcoes = () => funcoesDoScanner(estado.pessoa);
  const podeContar = () => estado.pessoa?.scanner?.count !== false;
  const contagem = () => (estado.sub?.t === 'contagem' ? estado.sub.c : null);
  /** The open count, unless it is busy. */
  const livre = () => (contagem()?.ocupada ? null : contagem());

  const avisar = (aviso: Aviso) => {
    estado.aviso = aviso;
    desenhar();
  };
  const focarCodigo = () => raiz.querySelector<HTMLInputElement>('form[data-form="codigo-coleta"] input')?.focus();

  const esquecerSetor = ({ id }: Setor) => {
    if (estado.setorAtual?.id === id) estado.setorAtual = null;
  };
  /** A count that the store has closed or given away must not be offered again. */
  const falhou = (c: EstadoDaContagem, falha: unknown) => {
    if (falha instanceof FalhaDaLoja && SETOR_PERDIDO.includes(falha.reason ?? '')) esquecerSetor(c.setor);
    const frase = fraseDaFalha(falha, SEM_CONFIRMACAO);
    if (contagem() === c) estado.aviso = naoDeu(frase);
    // Whoever saved and left at once believes that it was saved.
    else if (c.ocupada === 'enviando') avisar(naoDeu(`${c.setor.nome}: ${frase}`));
  };

  /** What each count still owes, by the count's id. */
  const pendencias = new Map<string, Pendencias>();
  const pendenciasDe = ({ id, countId = id }: Setor) => {
    const loja = estado.pessoa?.loja ?? '';
    const chave = ctx.opcoes.demonstracao ? null : `aruve-app-contagem:${loja}:${countId}`;
    const daqui = pendencias.get(countId) ?? lerPendencias(chave);
    pendencias.set(countId, daqui);
    return daqui;
  };

  const abrir = (setor: Setor, modo: ModoDaContagem) => {
    if (modo === 'CONTAGEM') estado.setorAtual = setor;
    const c: EstadoDaContagem = {
      setor,
      modo,
      ocupada: null,
      fila: [],
      pendencias: pendenciasDe(setor),
      lido: null,
      lista: [],
      leituras: 0,
      podeProcurar: porta.buscarProdutos !== undefined,
    };
    estado.sub = { t: 'contagem', c };
    estado.folha = null;
    estado.aviso = null;
    desenhar();
  };

  const somas = criarSomas(porta);
  const setores = criarSetores({ estado, porta, desenhar, podeContar, abrir: setor => abrir(setor, 'CONTAGEM') });
  const leitura = criarLeitura({ ...ctx, somas, falhou });
  const correcao = criarCorrecao({ ...ctx, contagem, somas, leitura, focarCodigo });
  const busca = criarBusca(ctx);
  const preco = criarPrecoDoLido({ ...ctx, lido: () => produtoNaTela(contagem()) });

  const contar = () => (estado.setorAtual ? abrir(estado.setorAtual, 'CONTAGEM') : void setores.escolher());

  const trocarModo = (modo = '') => {
    const c = livre();
    const { contagem: conta, precos } = funcoes();
    if (!c || !conta || !precos || (modo !== 'CONTAGEM' && modo !== 'PRECOS')) return;
    if (modo === 'CONTAGEM' && (c.setor === SETOR_DOS_PRECOS || !podeContar())) return void setores.escolher();
    c.modo = modo;
    c.lido = null;
    desenhar();
  };

  /** Asked again after a lost answer, the store finds the count closed: that is what was wanted. */
  const encerrarNaLoja = async ({ setor, pendencias }: EstadoDaContagem) => {
    try {
      await porta.encerrarSetor?.(setor);
    } catch (falha) {
      const fechada = falha instanceof FalhaDaLoja && falha.reason === 'COUNT_NOT_OPEN';
      if (fechada && pendencias.talvezEncerrada) return;
      pendencias.talvezEncerrada ||= talvezFeita(falha);
      throw falha;
    }
  };

  const encerrar = (c: EstadoDaContagem) =>
    leitura.ocupar(c, 'enviando', async () => {
      await somas.acertar(c);
      await leitura.lerQueFaltam(c);
      await encerrarNaLoja(c);
      // Codes that the store does not know end with the count.
      c.pendencias.faltam = [];
      guardarPendencias(c.pendencias);
      esquecerSetor(c.setor);
      if (contagem() === c) {
        estado.sub = null;
        estado.folha = null;
      }
      avisar(deuCerto('Sua contagem foi enviada. O inventário continua aberto; quem fecha é a Dervona.'));
    });

  const receberCodigo = (texto: string, campo: HTMLInputElement | null) => {
    const c = contagem();
    const codigo = texto.trim();
    if (!c || !codigo) return;
    if (campo) campo.value = '';
    if (c.podeProcurar && pareceNome(codigo)) {
      // A phone's keyboard would cover what is found.
      campo?.blur();
      return busca.abrir(codigo);
    }
    // A collector goes on typing while this code is read.
    campo?.focus();
    leitura.lerCodigo(c, codigo.slice(0, 64));
  };

  return {
    /** The sheet that asks what will be read. */
    abrirScanner: () => {
      if (porta.coleta === false)
        return avisar(
          recado('Contagem e preços pelo celular chegam com a aprovação das telas da coleta (proposta Collect).'),
        );
      const { contagem: conta, precos } = funcoes();
      if (!conta && !precos) return;
      estado.folha = { t: 'scanner' };
      desenhar();
    },
    /** The kept sector, else the choice of one. */
    abrirInventario: () =>
      porta.coleta === false ? avisar(recado('O inventário pelo celular ainda não está ligado nesta loja.')) : contar(),

    tela: (sub: TelaDaContagem): PartesDaTela =>
      sub.t === 'setores'
        ? {
            corpo: telaSetores(sub),
            titulo: 'Inventário',
            subtitulo: 'Contagem às cegas',
            voltar: 'fechar-sub',
          }
        : {
            corpo: telaContagem(sub.c, funcoes()),
            titulo: sub.c.setor.nome,
            subtitulo: sub.c.modo === 'CONTAGEM' ? 'Inventário · às cegas' : 'Conferir preços',
            voltar: 'fechar-sub',
            scannerAtivo: true,
          },

    folha: (f: FolhaDoEstoque): Marcacao | null => {
      if (f.t === 'scanner') return folhaScanner(estado.setorAtual, podeContar(), funcoes());
      if (!contagem()) return null;
      return f.t === 'preco' ? preco.folha(f) : folhaBuscaColeta(f.b);
    },
    podeFecharFolha: () => estado.folha?.t !== 'preco' || estado.folha.fase !== 'gravando',

    clique: porNome<[arg?: string]>({
      'scan-contagem': () => funcoes().contagem && contar(),
      'scan-precos': () => funcoes().precos && abrir(estado.setorAtual ?? SETOR_DOS_PRECOS, 'PRECOS'),
      setor: id => setores.iniciarPorId(id),
      modo: trocarModo,
      ler: () => {
        const c = livre();
        if (c) void leitura.lerDaCamera(c);
      },
      'ler-que-faltam': () => {
        const c = livre();
        if (c?.modo === 'CONTAGEM') void leitura.ocupar(c, 'lendo', () => leitura.lerQueFaltam(c));
      },
      procurar: () => contagem() && busca.abrir(''),
      'coleta-escolher': sku => {
        const c = contagem();
        if (!c || !sku || estado.folha?.t !== 'busca-coleta') return;
        estado.folha = null;
        desenhar();
        leitura.lerCodigo(c, sku);
      },
      campo: correcao.passo,
      pular: correcao.pular,
      'encerrar-setor': () => {
        const c = livre();
        if (c) void encerrar(c);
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
