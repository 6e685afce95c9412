import type { ContextoDoControle } from '../casca/contrato';
import { codigoLido } from '../kit/codigos';
import { quantidade } from '../kit/quantidade';
import { vibrar } from '../kit/vibrar';
import { talvezFeita } from '../porta/resultado';
import { camposComLeitura, embalagensDistintas, pacoteLido, unidadesPorLeitura } from './campos';
import type { PortaDoEstoque, ProdutoLido } from './contrato';
import { type EstadoDaContagem, type Lido, type LinhaDoProduto, produtoNaTela } from './estado';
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

  /** Runs what may not overlap on a count screen, and then reads the codes that came in meanwhile. */
  const ocupar = async (c: EstadoDaContagem, como: 'lendo' | 'enviando', tarefa: () => Promise<void>) => {
    c.ocupada = como;
    desenhar();
    try {
      await tarefa();
    } catch (falha) {
      falhou(c, falha);
      // The next product would take the place of what could not be saved.
      if (como === 'enviando') c.pendencias.codigos.push(...c.fila.splice(0));
    }
    await lerFila(c);
    c.ocupada = null;
    if (aberta(c)) desenhar();
  };

  const lerFila = async (c: EstadoDaContagem) => {
    c.ocupada = 'lendo';
    for (let codigo = c.fila.shift(); codigo !== undefined; codigo = c.fila.shift()) await ler(c, codigo);
  };

  /** What a count does not hold in the end stays in sight: whoever uses a collector looks at the shelf. */
  const ler = async (c: EstadoDaContagem, codigo: string, daCamera = false) => {
    const contando = c.modo === 'CONTAGEM';
    let lido: Lido | null = null;
    try {
      if (contando && aberta(c)) await somas.acertar(c);
      lido = aberta(c) ? await achar(c, codigo, daCamera) : null;
      if (contando && lido) await contar(c, lido);
      if (aberta(c)) vibrar();
    } catch (falha) {
      falhou(c, falha);
    }
    if (contando && !lido) c.pendencias.codigos.push(codigo);
  };

  /** The product that has the code, on screen; null when there is none, or the screen has gone. */
  const achar = async (c: EstadoDaContagem, codigo: string, daCamera: boolean): Promise<Lido | null> => {
    const achado = await porta.produto(codigo);
    if (!aberta(c)) return null;
    estado.aviso = null;
    if (!achado) {
      c.lido = { codigo, produto: null };
      return null;
    }
    const produto = { ...achado, embalagens: embalagensDistintas(achado.embalagens) };
    const antes = produtoNaTela(c);
    const linha = antes?.produto.productId === produto.productId ? antes.linha : null;
    const lido: Lido = { codigo, daCamera, produto, linha, etiqueta: null };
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
      if (aberta(c) && talvezFeita(falha)) lido.linha = SEM_TOTAL;
      throw falha;
    }
  };

  /** For someone who has seen how the reading before this one ended. */
  const lerOuRepetir = async (c: EstadoDaContagem, codigo: string, daCamera = false) => {
    const { soma } = c.pendencias;
    const repetida = soma?.daLeitura && soma.lido.codigo === codigo && c.modo === 'CONTAGEM';
    if (retomar(c, codigo) || !repetida) return ler(c, codigo, daCamera);
    // What got no answer and is read again is the same piece, not one more.
    c.lido = Object.assign(soma.lido, { daCamera, linha: SEM_TOTAL });
    estado.aviso = null;
    await somas.acertar(c);
    vibrar();
  };

  return {
    aberta,
    ocupar,
    /** A typed code, or the number of a product that was searched for. */
    lerCodigo: (c: EstadoDaContagem, codigo: string) => {
      if (!c.ocupada) return void ocupar(c, 'lendo', () => lerOuRepetir(c, codigo));
      retomar(c, codigo);
      c.fila.push(codigo);
    },
    lerDaCamera: async (c: EstadoDaContagem) => {
      await ocupar(c, 'lendo', async () => {
        const leitura = await opcoes.camera?.ler('CONTAGEM');
        if (!aberta(c)) return;
        const { codigo, erro } = leitura
          ? codigoLido(leitura)
          : { codigo: undefined, erro: 'A câmera não leu o código. Tente de novo ou digite.' };
        if (codigo === undefined) estado.aviso = erro;
        else await lerOuRepetir(c, codigo, true);
      });
      raiz.querySelector('form[data-form="contagem-campos"]')?.scrollIntoView({ block: 'nearest' });
    },
    /** Reads all that is still owed, one piece for each time a code is there. */
    lerPendentes: (c: EstadoDaContagem) => {
      c.fila.push(...c.pendencias.codigos.splice(0));
      if (!c.ocupada) void ocupar(c, 'lendo', () => lerFila(c));
    },
  };
};

/** A code that is still owed is no longer so when it is read again. Answers whether it was. */
const retomar = ({ modo, pendencias: { codigos } }: EstadoDaContagem, codigo: string): boolean => {
  const i = modo === 'CONTAGEM' ? codigos.indexOf(codigo) : -1;
  if (i >= 0) codigos.splice(i, 1);
  return i >= 0;
};

const avisoDoPacote = (produto: ProdutoLido): string | null => {
  if (!pacoteLido(produto)) return null;
  const unidades = `${quantidade(unidadesPorLeitura(produto))} ${produto.unidade.toUpperCase()}`;
  return `Bipou a ${produto.apresentacao ?? 'caixa'} de ${produto.descricao}: +1 (${unidades})`;
};
