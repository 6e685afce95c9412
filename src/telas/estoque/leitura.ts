import type { ContextoDoControle } from '../../casca/contrato';
import { type Aviso, deuCerto, naoDeu, recado } from '../../kit/aviso';
import { codigoLido } from '../../kit/codigos';
import { saindoDoApp } from '../../kit/em-curso';
import { quantidade } from '../../kit/quantidade';
import { vibrar } from '../../kit/vibrar';
import type { ProdutoLido } from '../../porta/produto-lido';
import { desfecho, semResposta } from '../../porta/resultado';
import { camposComLeitura, embalagensDistintas, pacoteLido, unidadesPorLeitura } from './campos';
import type { PortaDoEstoque } from './contrato';
import { type Linha, novaLinha } from './devidas';
import { esquecerDigitado, noTotalDigitado, somaDaLeitura } from './digitado';
import { type EstadoDaContagem, type Lido, type LinhaDoProduto, type NaLista, produtoNaTela } from './estado';
import { criarFila } from './fila';
import type { SetorAtual } from './setor-atual';
import type { Somas } from './somas';

type Contexto = Pick<ContextoDoControle, 'casca' | 'agora' | 'desenhar' | 'opcoes' | 'raiz'> & {
  porta: Pick<PortaDoEstoque, 'produto'>;
  somas: Somas;
  setorAtual: Pick<SetorAtual, 'mudar'>;
  falhou(c: EstadoDaContagem, falha: unknown): void;
};

/** While the store's total is unknown the fields stay empty: a zero would say that there are no pieces. */
const SEM_TOTAL: LinhaDoProduto = { contado: null, campos: {}, digitada: null, avisoBipe: null };

const contando = (c: EstadoDaContagem) => c.modo === 'CONTAGEM';

/** Reads the codes that come from the camera, are typed, or come from a barcode reader. */
export const criarLeitura = (ctx: Contexto) => {
  const { casca, agora, desenhar, opcoes, raiz, porta, somas, setorAtual } = ctx;

  /** The product that was registered just now. The store has answered what it is, and is not asked again. */
  let novo: ProdutoLido | null = null;

  const ler = async (c: EstadoDaContagem, linha: Linha) => {
    await c.depoisDe;
    const { codigo, daCamera, total, enviada } = linha;
    // The piece may have been counted meanwhile: as part of a typed total, or by another window.
    if (contando(c) && !c.devidas.tem(linha)) return;
    if (total !== null && enviada) return void (await somas.contar(c, linha, enviada));

    const achado = novo?.codigo === codigo ? novo : await porta.produto(codigo);
    // A piece that is tried again does not take the card from a product read since: the person may be typing there.
    const atrasada = c.lido !== null && c.lidaEm > linha.em;
    // Any other reading takes the card. The total typed there is saved first, and may already include this piece.
    const salvo = atrasada ? casca.aviso : await salvarDigitado(c);
    if (!fila.segue(c)) throw new Error();
    casca.aviso = salvo;
    if (!achado) {
      linha.onde = 'desconhecida';
      if (contando(c)) c.devidas.guardar(linha);
    } else if (contando(c)) reconhecer(c, codigo);
    if (atrasada) {
      if (achado && contando(c)) await somas.contar(c, linha, somaDaLeitura(achado));
      return;
    }
    c.lidaEm = linha.em;
    if (achado) {
      const lido = mostrar(c, codigo, daCamera, achado);
      if (contando(c)) await contar(c, lido, linha);
    } else c.lido = { codigo, produto: null };
    vibrar();
  };
  const fila = criarFila({ ...ctx, ler });

  /**
   * Somebody else has registered a product since the screen listed its code as unknown. The reading that tells so is one
   * of those pieces once more. The others are now listed like any other piece.
   */
  const reconhecer = (c: EstadoDaContagem, codigo: string) => {
    const [esta, ...outras] = c.devidas.todas().filter(l => l.codigo === codigo && l.onde === 'desconhecida');
    if (esta) c.devidas.tirar(esta);
    fila.paraALista(c, outras);
  };

  const mostrar = (c: EstadoDaContagem, codigo: string, daCamera: boolean, achado: ProdutoLido): Lido => {
    const produto = { ...achado, embalagens: embalagensDistintas(achado.embalagens) };
    const antes = produtoNaTela(c);
    const linha = antes?.produto.productId === produto.productId ? antes.linha : null;
    const lido: Lido = { codigo, em: agora().getTime(), daCamera, produto, linha, etiqueta: null };
    c.lido = lido;
    desenhar();
    return lido;
  };

  const contar = async (c: EstadoDaContagem, lido: Lido, linha: Linha) => {
    const { produto } = lido;
    const antes = lido.linha?.campos;
    // Somebody may type the total before the answer is there.
    const digitada = () => (lido.linha?.digitada ? lido.linha : null);
    try {
      const contado = await somas.contar(c, linha, somaDaLeitura(produto));
      if (contado === null) return;
      const campos = camposComLeitura(antes, produto, contado);
      lido.linha = digitada() ?? { contado, campos, digitada: null, avisoBipe: avisoDoPacote(produto) };
    } catch (falha) {
      if (desfecho(falha) === 'recusada') {
        esquecerDigitado(c);
        lido.linha = null;
      } else lido.linha = digitada() ?? SEM_TOTAL;
      throw falha;
    }
  };

  /** Saves the total on the card. Answers what to tell about it. */
  const salvar = async (c: EstadoDaContagem, lido: Lido): Promise<Aviso> => {
    const { descricao, unidade } = lido.produto;
    const { total, naLoja } = await somas.salvar(c, lido);
    const ficou = `${descricao}: ${quantidade(naLoja)} ${unidade.toUpperCase()}`;
    return naLoja === total
      ? deuCerto(`${ficou} salvo.`)
      : recado(`${ficou}, e não ${quantidade(total)}. Outro aparelho também contou: confira.`);
  };

  /** Saves a total that was typed and not saved yet, and again if the person types on. Null if there was none. */
  const salvarDigitado = async (c: EstadoDaContagem) => {
    let salvo: Aviso | null = null;
    const lido = produtoNaTela(c);
    while (fila.segue(c) && lido?.linha?.digitada) {
      salvo = await salvar(c, lido);
      casca.aviso = salvo;
    }
    return salvo;
  };

  /** What the screen lists as not counted. Pieces that a typed total includes are not among it. */
  const naLista = (c: EstadoDaContagem): Linha[] => {
    const todas = contando(c) ? c.devidas.todas() : [];
    return todas.filter(l => l.onde !== 'a-caminho' && !noTotalDigitado(todas, l));
  };

  /** The listed piece with this code. Where there is one, reading the code again means that piece, not one more. */
  const daLista = (c: EstadoDaContagem, codigo: string) =>
    naLista(c).find(l => l.codigo === codigo && l.total === null && l.onde === 'na-lista' && !somas.venceu(l));

  /** Queues a code. In a count, its piece is owed to the store from now on. */
  const entrar = (c: EstadoDaContagem, codigo: string, daCamera: boolean) => {
    const em = c.devidas.proxima();
    const linha = daLista(c, codigo) ?? novaLinha(codigo, em);
    Object.assign(linha, { em, daCamera, onde: 'a-caminho', noTotalDe: [] });
    if (contando(c)) {
      c.devidas.guardar(linha);
      // Only now does the app remember this sector: a person who opened the wrong one can go back and choose another.
      setorAtual.mudar(c.setor);
    }
    c.fila.push(linha);
    if (!daCamera) c.codigoEm = agora().getTime();
  };

  /** Queues again all that was not counted, or only the pieces with this code. */
  const lerDeNovo = (c: EstadoDaContagem, codigo?: string) => {
    for (const linha of c.devidas.todas()) {
      if (somas.venceu(linha) || (codigo ?? linha.codigo) !== linha.codigo) continue;
      linha.onde = 'a-caminho';
      c.devidas.guardar(linha);
      c.fila.push(linha);
    }
  };

  const mostrarAchado = () => {
    const achado = raiz.querySelector('.contados') ?? raiz.querySelector('.lido');
    achado?.scrollIntoView({ block: 'nearest' });
  };

  return {
    aberta: fila.aberta,
    ocupar: fila.ocupar,
    salvar,
    lerDeNovo,
    /** The person has left the count: saves the total that they typed, and tells them so on the screen they went to. */
    deixar: async (c: EstadoDaContagem) => {
      // Nobody waits for a price that nobody will see.
      if (!contando(c)) return;
      const falha = c.ocupada && (await c.emCurso);
      // Whoever leaves the app does not wait once more for a store that was silent just now: the device keeps the total.
      if (saindoDoApp(casca) && semResposta(falha)) return;
      const digitada = produtoNaTela(c)?.linha?.digitada;
      if (!digitada) return;
      await fila.ocupar(c, 'enviando', async () => {
        await salvarDigitado(c);
      });
      // Also one that was not even sent, as "1.000".
      digitada.onde = 'na-lista';
    },
    /** Lists what an earlier screen or page of this count was still reading or sending when it was closed. */
    retomar: (c: EstadoDaContagem) =>
      fila.paraALista(
        c,
        c.devidas.todas().filter(l => l.onde === 'a-caminho'),
      ),
    /** Reads all that is owed, before a count is handed in. Throws if something is left that the store could count. */
    lerTudo: async (c: EstadoDaContagem) => {
      // Before anything is awaited: a code that comes later is then one more piece, and not taken for a listed one.
      lerDeNovo(c);
      await salvarDigitado(c);
      const falha = await fila.esvaziar(c);
      if (c.devidas.todas().some(l => l.onde !== 'desconhecida'))
        throw falha ?? new Error('Há produtos a conferir: leia cada um e salve o total.');
    },
    naLista: (c: EstadoDaContagem): NaLista => {
      const linhas = naLista(c);
      return {
        naoContados: agrupar(linhas.filter(l => !somas.venceu(l)).map(nomeNaLista)),
        aConferir: agrupar(linhas.filter(somas.venceu).map(l => l.enviada?.descricao ?? l.codigo)),
      };
    },

    /** A typed code, or the number of a product that was searched for. */
    lerCodigo: async (c: EstadoDaContagem, codigo: string) => {
      entrar(c, codigo, false);
      if (c.ocupada) return desenhar();
      await fila.ocupar(c, 'lendo', async () => {});
      mostrarAchado();
    },
    /**
     * Shows a product that was registered for a code of this screen, and counts its pieces. They are owed since their
     * code was read: reading it once more would count one too many. Answers whether they are counted now.
     */
    lerCadastrado: async (c: EstadoDaContagem, produto: ProdutoLido) => {
      const { codigo } = produto;
      const devida = () => contando(c) && c.devidas.todas().some(l => l.codigo === codigo);
      while (c.ocupada) await c.emCurso;
      const antes = devida();
      novo = produto;
      await fila.ocupar(c, 'lendo', async () => (contando(c) ? lerDeNovo(c, codigo) : entrar(c, codigo, false)));
      novo = null;
      mostrarAchado();
      return antes && !devida();
    },
    /** `salvo` is the code of the product just saved, where the camera opens by itself and may still be held at it. */
    lerDaCamera: async (c: EstadoDaContagem, salvo?: string) => {
      await fila.ocupar(c, 'lendo', async () => {
        const texto = await opcoes.camera?.ler('CONTAGEM', salvo);
        if (!fila.aberta(c) || texto === '') return;
        const { codigo, erro } = texto
          ? codigoLido(texto)
          : { codigo: undefined, erro: 'A câmera não leu o código. Tente de novo ou digite.' };
        if (codigo === undefined) casca.aviso = naoDeu(erro);
        else entrar(c, codigo, true);
      });
      mostrarAchado();
    },
  };
};

const nomeNaLista = ({ codigo, total, enviada }: Linha): string =>
  total !== null && enviada ? `${enviada.descricao} (${quantidade(total)} ${enviada.unidade.toUpperCase()})` : codigo;

/** Names without repeats, each with how often it is there: "lata × 2". */
const agrupar = (nomes: readonly string[]): string[] =>
  [...new Set(nomes)].map(nome => {
    const vezes = nomes.filter(n => n === nome).length;
    return vezes > 1 ? `${nome} × ${vezes}` : nome;
  });

const avisoDoPacote = (produto: ProdutoLido): string | null => {
  if (!pacoteLido(produto)) return null;
  const unidades = `${quantidade(unidadesPorLeitura(produto))} ${produto.unidade.toUpperCase()}`;
  return `Bipou a ${produto.apresentacao ?? 'caixa'} de ${produto.descricao}: +1 (${unidades})`;
};
