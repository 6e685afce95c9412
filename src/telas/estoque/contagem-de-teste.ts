/*
 * Gives the tests of the count a store held in memory and a page that drives the real controller
 * without a browser. A call that goes through `chamar` first asks `sorte` how it is to end, so a
 * test can change the store's behaviour between two steps. Orders go in through `ler`, `digitar`,
 * `salvar` and `tocar`. Results come back from the controller's state, from its markup and from
 * the totals in `contados`.
 */
import { vi } from 'vitest';
import type { CameraDeLeitura } from '../../aparelho/contrato';
import { contextoDeTeste } from '../../casca/contexto-de-teste';
import { armazemDeTeste } from '../../kit/armazem-de-teste';
import type { ProdutoLido } from '../../porta/produto-lido';
import { FalhaDaLoja } from '../../porta/resultado';
import { criarControleContagem } from './contagem';
import type { PortaDoEstoque, Setor } from './contrato';
import type { EstadoDaContagem } from './estado';
import { criarSetorAtual } from './setor-atual';

export const SETOR: Setor = { id: 'c3', nome: 'Corredor 3', detalhe: '', situacao: 'CONTANDO', countId: 'n1' };
export const LATA: ProdutoLido = {
  productId: 'cerveja',
  codigo: 'lata',
  descricao: 'CERVEJA',
  unidade: 'UN',
  preco: '4.49',
  podeAlterarPreco: true,
  embalagens: [{ nome: 'Caixa c/ 12', unidade: 'cx', fator: '12' }],
};
/**
 * Without packages there is one field, 'un'. LATA has 'f:12' beside it.
 */
export const CAFE: ProdutoLido = { ...LATA, productId: 'cafe', descricao: 'CAFÉ', embalagens: [] };
const PRODUTOS: Record<string, ProdutoLido> = {
  lata: LATA,
  caixa: { ...LATA, quantidadePorLeitura: '12', apresentacao: 'Caixa c/ 12' },
  cafe: CAFE,
};

export const SILENCIO = new FalhaDaLoja('A loja não respondeu.', 0, 'STORE_OFFLINE');

/** What becomes of a call: it is answered, done without an answer, not done, or refused. */
export type Sorte = 'responder' | 'perder' | 'calar' | FalhaDaLoja;

/** A store that counts each operation once. `sorte` is asked at every call. */
export const criarLoja = (contados: Record<string, number> = {}) => {
  // By operation, what was counted and the total that was answered. Sending the same operation
  // again gives that first total and adds nothing: +5 on 1 sent twice leaves 6, not 11.
  const feitas = new Map<string, { total: number; delta: number }>();
  const loja = {
    contados,
    aberta: true,
    sorte: async (): Promise<Sorte> => 'responder',
  };
  const chamar = async <T>(fazer: () => T): Promise<T> => {
    const sorte = await loja.sorte();
    if (sorte instanceof FalhaDaLoja) throw sorte;
    if (sorte === 'calar') throw SILENCIO;
    const resposta = fazer();
    // `fazer` has run by now, so the store holds the change. The caller gets the same SILENCIO as
    // for 'calar' and cannot tell the two apart.
    if (sorte === 'perder') throw SILENCIO;
    return resposta;
  };
  const porta = {
    setores: vi.fn(async () => [SETOR]),
    produto: vi.fn((codigo: string) => chamar(() => PRODUTOS[codigo] ?? null)),
    contar: vi.fn((_: string, productId: string, delta: number, operacao: string) =>
      chamar(() => {
        const antes = feitas.get(operacao);
        if (antes && antes.delta !== delta) throw new FalhaDaLoja('Outro conteúdo.', 409, 'COMMAND_CONFLICT');
        if (antes) return antes.total;
        // Asked after the look at `feitas`: an operation counted before the closing still gets its
        // total when it is repeated, and a new one is refused.
        if (!loja.aberta) throw new FalhaDaLoja('Este setor já foi encerrado.', 409, 'COUNT_NOT_OPEN');
        const total = (contados[productId] ?? 0) + delta;
        contados[productId] = total;
        feitas.set(operacao, { total, delta });
        return total;
      }),
    ),
    encerrarSetor: vi.fn(() =>
      chamar(() => {
        if (!loja.aberta) throw new FalhaDaLoja('Este setor já foi encerrado.', 409, 'COUNT_NOT_OPEN');
        loja.aberta = false;
      }),
    ),
    alterarPreco: async () => ({ ok: false as const, motivo: '' }),
    etiquetas: { pendentes: vi.fn(), confirmar: vi.fn(), imprimir: vi.fn() },
  } satisfies PortaDoEstoque;
  return Object.assign(loja, { porta });
};
export type Loja = ReturnType<typeof criarLoja>;

/** A page of the app with the count open. */
export const abrirPagina = (porta: PortaDoEstoque) => {
  // Each page starts with a new sessionStorage. localStorage is left to the test, so that a second
  // page finds what the first one kept there.
  vi.stubGlobal('sessionStorage', armazemDeTeste());
  /** False while a register's request lies over the count: the page then has none of its fields. */
  const vista = { contagem: true };
  const campo = { focus() {} };
  const achar = (seletor: string) => (vista.contagem && seletor.includes('codigo-coleta') ? campo : null);
  const raiz = { querySelector: achar } as unknown as HTMLElement;
  // `controle` is declared further down and read when a drawing is asked for. Drawing before that
  // declaration has run would throw.
  const ctx = { ...contextoDeTeste(), raiz, desenhar: () => controle.montar() };
  const guardado = () => criarSetorAtual(ctx);
  // The sector has to stand before `abrirInventario`: without one the person is asked to choose,
  // and `tela` throws while no count is open.
  guardado().mudar(SETOR);
  const camera = { ler: vi.fn<CameraDeLeitura['ler']>(async () => 'cafe') };
  const controle = criarControleContagem({
    ...ctx,
    opcoes: { ...ctx.opcoes, camera },
    porta,
    temImpressora: () => false,
    etiquetasMudaram() {},
    podeCadastrar: () => false,
  });
  const form = ctx.raiz as unknown as HTMLFormElement;
  controle.abrirInventario();
  const desenho = () => (ctx.casca.sub?.t === 'contagem' ? controle.tela(ctx.casca.sub).corpo : '');
  return {
    casca: ctx.casca,
    controle,
    /** The sector that the next count goes on with. */
    setorAtual: () => guardado().ler(),
    camera,
    vista,
    tela: (): EstadoDaContagem => {
      if (ctx.casca.sub?.t !== 'contagem') throw new Error('a contagem não está aberta');
      return ctx.casca.sub.c;
    },
    desenho,
    /** What the screen lists as not counted. */
    naLista: () => /Ainda não contados: <b>(.*?)<\/b>/.exec(desenho())?.[1] ?? '',
    // The function stands for the form's fields and gives the code whichever field it is asked
    // for.
    ler: (codigo: string) => controle.enviar('codigo-coleta', () => codigo, form, null),
    digitar: (name: string, value: string) =>
      controle.digitar({ name, value } as unknown as HTMLInputElement, 'contagem-campos'),
    salvar: () => controle.enviar('contagem-campos', () => '', form, null),
    tocar: (acao: string) => controle.clique(acao),
  };
};
