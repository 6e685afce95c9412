import type { ContextoDoControle } from '../../casca/contrato';
import { naoDeu } from '../../kit/aviso';
import { codigoLido } from '../../kit/codigos';
import { quantidade } from '../../kit/quantidade';
import { vibrar } from '../../kit/vibrar';
import { desfecho } from '../../porta/resultado';
import { camposComLeitura, embalagensDistintas, pacoteLido, unidadesPorLeitura } from './campos';
import type { PortaDoEstoque, ProdutoLido } from './contrato';
import {
  type EstadoDaContagem,
  type Leitura,
  type Lido,
  type LinhaDoProduto,
  naoContadas,
  produtoNaTela,
} from './estado';
import { guardarPendencias } from './pendencias';
import type { Somas } from './somas';

type Contexto = Pick<ContextoDoControle, 'estado' | 'desenhar' | 'opcoes' | 'raiz'> & {
  porta: Pick<PortaDoEstoque, 'produto'>;
  somas: Somas;
  falhou(c: EstadoDaContagem, falha: unknown): void;
};

/** Fields over an unknown total stay empty: a zero in them would be a count. */
const SEM_TOTAL: LinhaDoProduto = { contado: null, campos: {}, avisoBipe: null };

/** Readings, one at a time: from the camera, typed, or from a collector that does not wait for answers. */
export const criarLeitura = ({ estado, desenhar, opcoes, raiz, porta, somas, falhou }: Contexto) => {
  const aberta = (c: EstadoDaContagem) => estado.sub?.t === 'contagem' && estado.sub.c === c;

  /** Runs what may not overlap on a count screen, and then reads what came in meanwhile. */
  const ocupar = async (c: EstadoDaContagem, como: 'lendo' | 'enviando', tarefa: () => Promise<void>) => {
    c.ocupada = como;
    desenhar();
    try {
      await tarefa();
    } catch (falha) {
      falhou(c, falha);
      // The next product would take the place of what could not be saved.
      if (como === 'enviando') c.fila = [];
    }
    c.ocupada = 'lendo';
    await lerFila(c);
    c.ocupada = null;
    desenhar();
  };

  /** What comes to nothing stays owed and does not hold up the next. Answers the failure of a silent store. */
  const lerFila = async (c: EstadoDaContagem): Promise<unknown> => {
    let silencio: unknown = null;
    for (let leitura = c.fila[0]; leitura && aberta(c); leitura = c.fila[0]) {
      try {
        await ler(c, leitura);
      } catch (falha) {
        falhou(c, falha);
        if (desfecho(falha) !== 'recusada') silencio = falha;
      }
      c.fila.shift();
    }
    return silencio;
  };

  const ler = async (c: EstadoDaContagem, leitura: Leitura) => {
    const { pendencias, modo } = c;
    const contando = modo === 'CONTAGEM';
    if (contando) await somas.acertar(c);
    const achado = await porta.produto(leitura.codigo);
    if (!aberta(c)) throw new Error('A leitura foi interrompida. Abra a contagem de novo.');
    estado.aviso = null;
    if (achado) {
      const lido = mostrar(c, leitura, achado);
      pendencias.faltam = pendencias.faltam.filter(l => l !== leitura);
      if (contando) await contar(c, lido);
    } else c.lido = { codigo: leitura.codigo, produto: null };
    vibrar();
  };

  const mostrar = (c: EstadoDaContagem, leitura: Leitura, achado: ProdutoLido): Lido => {
    const produto = { ...achado, embalagens: embalagensDistintas(achado.embalagens) };
    const antes = produtoNaTela(c);
    const linha = antes?.produto.productId === produto.productId ? antes.linha : null;
    const lido: Lido = { ...leitura, produto, linha, etiqueta: null };
    c.lido = lido;
    desenhar();
    return lido;
  };

  const contar = async (c: EstadoDaContagem, lido: Lido) => {
    const { produto } = lido;
    try {
      const contado = await somas.somar(c, { lido, delta: unidadesPorLeitura(produto), daLeitura: true });
      if (!aberta(c)) return;
      const campos = camposComLeitura(lido.linha?.campos, produto, contado);
      lido.linha = { contado, campos, avisoBipe: avisoDoPacote(produto) };
    } catch (falha) {
      if (aberta(c) && desfecho(falha) !== 'recusada') lido.linha = SEM_TOTAL;
      throw falha;
    }
  };

  /** Puts a piece in line. For a count it is owed from now on; one that was owed already is the same. */
  const entrar = (c: EstadoDaContagem, leitura: Leitura) => {
    if (c.modo === 'CONTAGEM') {
      const devida = naoContadas(c).find(l => l.codigo === leitura.codigo);
      c.pendencias.faltam = [...c.pendencias.faltam.filter(l => l !== devida), leitura];
      guardarPendencias(c.pendencias);
    }
    c.fila.push(leitura);
  };

  /** For someone who has seen how the reading before this one ended. */
  const entrarOuRepetir = async (c: EstadoDaContagem, leitura: Leitura) => {
    const { soma } = c.pendencias;
    const { codigo, daCamera } = leitura;
    const repetida = soma?.daLeitura && soma.lido.codigo === codigo && c.modo === 'CONTAGEM';
    if (!repetida || naoContadas(c).some(l => l.codigo === codigo)) return entrar(c, leitura);
    // What got no answer and is read again is the same piece, not one more.
    soma.lido.daCamera = daCamera;
    soma.lido.linha = SEM_TOTAL;
    c.lido = soma.lido;
    estado.aviso = null;
    await somas.acertar(c);
    vibrar();
  };

  const mostrarAchado = () => {
    const achado = raiz.querySelector('.contados') ?? raiz.querySelector('.lido');
    achado?.scrollIntoView({ block: 'nearest' });
  };

  return {
    aberta,
    ocupar,
    /** A typed code, or the number of a product that was searched for. */
    lerCodigo: (c: EstadoDaContagem, codigo: string) => {
      const leitura = { codigo, daCamera: false };
      if (c.ocupada) entrar(c, leitura);
      else void ocupar(c, 'lendo', () => entrarOuRepetir(c, leitura)).then(mostrarAchado);
    },
    lerDaCamera: async (c: EstadoDaContagem) => {
      await ocupar(c, 'lendo', async () => {
        const texto = await opcoes.camera?.ler('CONTAGEM');
        if (!aberta(c)) return;
        const { codigo, erro } = texto
          ? codigoLido(texto)
          : { codigo: undefined, erro: 'A câmera não leu o código. Tente de novo ou digite.' };
        if (codigo === undefined) estado.aviso = naoDeu(erro);
        else await entrarOuRepetir(c, { codigo, daCamera: true });
      });
      mostrarAchado();
    },
    /** Fails when the store was silent; what it refused or does not know stays owed. */
    lerQueFaltam: async (c: EstadoDaContagem) => {
      c.fila.push(...naoContadas(c));
      const silencio = await lerFila(c);
      if (silencio) throw silencio;
    },
  };
};

const avisoDoPacote = (produto: ProdutoLido): string | null => {
  if (!pacoteLido(produto)) return null;
  const unidades = `${quantidade(unidadesPorLeitura(produto))} ${produto.unidade.toUpperCase()}`;
  return `Bipou a ${produto.apresentacao ?? 'caixa'} de ${produto.descricao}: +1 (${unidades})`;
};
