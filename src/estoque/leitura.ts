import type { ContextoDoControle } from '../casca/contrato';
import { codigoLido } from '../kit/codigos';
import { quantidade } from '../kit/quantidade';
import { vibrar } from '../kit/vibrar';
import { talvezFeita } from '../porta/resultado';
import {
  camposDe,
  comLeitura,
  embalagensDistintas,
  lerCampos,
  pacoteLido,
  textosDe,
  totalDosCampos,
  unidadesPorLeitura,
} from './campos';
import type { PortaDoEstoque, ProdutoLido } from './contrato';
import type { CodigoNaFila, EstadoDaContagem, Lido, LinhaDoProduto } from './estado';
import type { criarLinhas, Linha } from './linhas';

type Contexto = Pick<ContextoDoControle, 'estado' | 'desenhar' | 'opcoes' | 'raiz'> & {
  porta: Pick<PortaDoEstoque, 'produto'>;
  linhas: ReturnType<typeof criarLinhas>;
  falhou(c: EstadoDaContagem, falha: unknown): void;
};

/** Readings, one at a time: from the camera, typed, or from a collector that does not wait for answers. */
export const criarLeitura = ({ estado, desenhar, opcoes, raiz, porta, linhas, falhou }: Contexto) => {
  const aberta = (c: EstadoDaContagem) => estado.sub?.t === 'contagem' && estado.sub.c === c;

  /** Runs what may not overlap on a count screen, and then the codes that came in meanwhile. */
  const ocupar = async (c: EstadoDaContagem, como: 'lendo' | 'enviando', tarefa: () => Promise<void>) => {
    c.ocupada = como;
    desenhar();
    try {
      await tarefa();
    } catch (falha) {
      falhou(c, falha);
    }
    c.ocupada = null;
    if (!aberta(c)) return;
    desenhar();
    if (c.fila.length) await lerFila(c);
  };

  const entrar = (c: EstadoDaContagem, codigo: string, livre: boolean): CodigoNaFila => {
    const perdido = c.perdidos.indexOf(codigo);
    if (perdido >= 0) c.perdidos.splice(perdido, 1);
    return { codigo, deNovo: perdido < 0 && livre };
  };

  const lerFila = (c: EstadoDaContagem): Promise<void> =>
    ocupar(c, 'lendo', async () => {
      for (let vez = c.fila.shift(); vez && aberta(c); vez = c.fila.shift()) await lerVez(c, vez);
    });

  /** One reading, and the account of what came to nothing: a collector's person looks at the shelf. */
  const lerVez = async (c: EstadoDaContagem, vez: CodigoNaFila, daCamera = false) => {
    if (c.falhada !== null && !(vez.deNovo && vez.codigo === c.falhada)) c.perdidos.push(c.falhada);
    c.falhada = null;
    const antes = linhas.pendente(c);
    // Whoever saw a reading fail and reads the code again means the same piece, not one more.
    const repetida = vez.deNovo && antes?.leitura === vez.codigo ? antes : undefined;
    const achou = await ler(c, vez.codigo, repetida, daCamera).catch(falha => falhou(c, falha));
    const pendente = linhas.pendente(c);
    // A line that is on its way will be counted by itself; reading it again would be one too many.
    const aCaminho = pendente !== undefined && (pendente === repetida || pendente !== antes);
    if (!achou && !aCaminho && c.modo === 'CONTAGEM') c.falhada = vez.codigo;
  };

  /** Answers whether a product has the code. */
  const ler = async (
    c: EstadoDaContagem,
    codigo: string,
    repetida: Linha | undefined,
    daCamera: boolean,
  ): Promise<boolean> => {
    const contando = c.modo === 'CONTAGEM';
    if (contando && !repetida) await linhas.acertar(c);

    const achado = await porta.produto(codigo);
    if (!aberta(c)) return true;
    const produto = achado && { ...achado, embalagens: embalagensDistintas(achado.embalagens) };
    const antes = c.lido?.produto?.productId === produto?.productId ? c.lido?.linha : null;
    const conta = contando && produto !== null;
    const lido: Lido = { codigo, daCamera, produto, linha: conta ? { fase: 'contando' } : null, etiqueta: null };
    c.lido = lido;
    estado.aviso = null;
    desenhar();
    if (conta) await contar(c, lido, produto, antes ?? null, repetida);
    vibrar();
    return produto !== null;
  };

  const contar = async (
    c: EstadoDaContagem,
    lido: Lido,
    produto: ProdutoLido,
    antes: LinhaDoProduto | null,
    repetida: Linha | undefined,
  ) => {
    const { embalagens = [] } = produto;
    const anterior = antes?.fase === 'contada' ? antes : null;
    const campos = anterior && lerCampos(anterior.campos, embalagens);
    // A repeated reading is in the fields already.
    const somados = campos && !repetida ? comLeitura(campos, produto) : campos;
    const linha = repetida ?? { produto, delta: unidadesPorLeitura(produto), leitura: lido.codigo };
    try {
      const total = await linhas.mandar(c, linha);
      const certos = somados && totalDosCampos(somados) === total ? somados : camposDe(total, embalagens);
      lido.linha = { fase: 'contada', contado: total, campos: textosDe(certos), avisoBipe: avisoDoPacote(produto) };
    } catch (falha) {
      // Fields over an unknown total stay empty: a zero in them would be a count.
      const contado = anterior?.contado ?? null;
      const textos = somados && contado !== null ? textosDe(somados) : (anterior?.campos ?? {});
      if (talvezFeita(falha)) lido.linha = { fase: 'contada', contado, campos: textos, avisoBipe: null };
      throw falha;
    }
  };

  return {
    aberta,
    ocupar,
    /** A typed code, or the number of a product that was searched for. */
    lerCodigo: (c: EstadoDaContagem, codigo: string) => {
      c.fila.push(entrar(c, codigo, !c.ocupada));
      if (!c.ocupada) void lerFila(c);
    },
    lerDaCamera: async (c: EstadoDaContagem) => {
      await ocupar(c, 'lendo', async () => {
        const leitura = await opcoes.camera?.ler('CONTAGEM');
        if (!aberta(c)) return;
        const { codigo, erro } = leitura
          ? codigoLido(leitura)
          : { codigo: undefined, erro: 'A câmera não leu o código. Tente de novo ou digite.' };
        if (codigo === undefined) estado.aviso = erro;
        else await lerVez(c, entrar(c, codigo, true), true);
      });
      raiz.querySelector('form[data-form="contagem-campos"]')?.scrollIntoView({ block: 'nearest' });
    },
  };
};

const avisoDoPacote = (produto: ProdutoLido): string | null => {
  if (!pacoteLido(produto)) return null;
  const unidades = `${quantidade(unidadesPorLeitura(produto))} ${produto.unidade.toUpperCase()}`;
  return `Bipou a ${produto.apresentacao ?? 'caixa'} de ${produto.descricao}: +1 (${unidades})`;
};
