import { expect, test, vi } from 'vitest';
import { assentar, contextoDeTeste } from '../../casca/contexto-de-teste';
import { naoDeu } from '../../kit/aviso';
import { FalhaDaLoja } from '../../porta/resultado';
import { criarControleContagem } from './contagem';
import type { PortaDoEstoque, ProdutoLido, Setor } from './contrato';
import type { EstadoDaContagem } from './estado';

// The runtime of the tests may have none.
vi.stubGlobal('navigator', {});

const SETOR: Setor = { id: 'c3', nome: 'Corredor 3', detalhe: '', situacao: 'CONTANDO', countId: 'n1' };
const LATA: ProdutoLido = {
  productId: 'cerveja',
  codigo: 'lata',
  descricao: 'CERVEJA',
  unidade: 'UN',
  preco: '4.49',
  podeAlterarPreco: true,
  embalagens: [{ nome: 'Caixa c/ 12', unidade: 'cx', fator: '12' }],
};
const PRODUTOS: Record<string, ProdutoLido> = {
  lata: LATA,
  caixa: { ...LATA, quantidadePorLeitura: '12', apresentacao: 'Caixa c/ 12' },
  cafe: { ...LATA, productId: 'cafe', descricao: 'CAFÉ', embalagens: [] },
};

type Sorte = 'perder' | 'calar' | FalhaDaLoja;

/**
 * A store behind the cloud port: it holds counts, and what it does may go unanswered. As with the
 * port's receipts, an unanswered line counts once however often it is repeated, and holds others back.
 */
const criarLoja = (contados: Record<string, number>) => {
  const sortes: Sorte[] = [];
  let aberta: { linha: string; feita: boolean } | null = null;
  const contar: PortaDoEstoque['contar'] = async (_, productId, delta) => {
    const linha = `${productId} ${delta}`;
    if (aberta && aberta.linha !== linha) throw new FalhaDaLoja('Repita a mesma ação.', 0);
    const sorte = sortes.shift();
    if (sorte instanceof FalhaDaLoja) throw sorte;
    const feita = aberta?.feita ?? false;
    if (sorte !== 'calar' && !feita) contados[productId] = (contados[productId] ?? 0) + delta;
    aberta = sorte ? { linha, feita: feita || sorte === 'perder' } : null;
    if (sorte) throw new FalhaDaLoja('A loja não respondeu.', 0, 'STORE_OFFLINE');
    return contados[productId] ?? 0;
  };
  return { contados, sortes, contar };
};

const abrir = (contados: Record<string, number> = {}) => {
  const loja = criarLoja(contados);
  const ctx = contextoDeTeste({ setorAtual: SETOR });
  const porta = {
    setores: vi.fn(async () => [SETOR]),
    produto: vi.fn(async (codigo: string) => PRODUTOS[codigo] ?? null),
    contar: loja.contar,
    encerrarSetor: vi.fn(async () => {}),
    alterarPreco: async () => ({ ok: false as const, motivo: '' }),
    etiquetas: { pendentes: vi.fn(), confirmar: vi.fn(), imprimir: vi.fn() },
  };
  const controle = criarControleContagem({ ...ctx, porta, temImpressora: () => false, etiquetasMudaram() {} });
  const form = ctx.raiz as unknown as HTMLFormElement;
  const tela = (): EstadoDaContagem => {
    if (ctx.estado.sub?.t !== 'contagem') throw new Error('a contagem não está aberta');
    return ctx.estado.sub.c;
  };
  const ler = (codigo: string) => controle.enviar('codigo-coleta', () => codigo, form, null);
  controle.abrirInventario();
  return {
    loja,
    porta,
    estado: ctx.estado,
    controle,
    tela,
    desenho: () => (ctx.estado.sub?.t === 'contagem' ? controle.tela(ctx.estado.sub).corpo : ''),
    ler: async (...codigos: string[]) => {
      for (const codigo of codigos) ler(codigo);
      await assentar();
    },
    digitar: (name: string, value: string) =>
      controle.digitar({ name, value } as unknown as HTMLInputElement, 'contagem-campos'),
    salvar: async () => {
      controle.enviar('contagem-campos', () => '', form, null);
      await assentar();
    },
  };
};

test('a collector that does not wait loses no piece', async () => {
  const { loja, ler, tela, desenho } = abrir();
  await ler('lata', 'lata', 'cafe', 'nada', 'caixa');
  expect(loja.contados).toEqual({ cerveja: 14, cafe: 1 });
  expect(tela().lido).toMatchObject({ codigo: 'caixa', linha: { contado: 14, campos: { 'f:12': '1', un: '2' } } });
  expect(desenho()).toContain('Ainda não contados: <b>nada</b>');
});

test.each<Sorte>(['perder', 'calar'])(
  'what is saved is what was typed, though the reading got no answer (%s)',
  async sorte => {
    const { loja, ler, digitar, salvar, estado } = abrir({ cerveja: 24 });
    loja.sortes.push(sorte);
    await ler('lata');
    expect(estado.aviso?.texto).toBe('A loja não respondeu.');
    digitar('un', '30');
    loja.sortes.push(sorte);
    await salvar();
    await salvar();
    expect(loja.contados).toEqual({ cerveja: 30 });
    expect(estado.aviso?.texto).toBe('CERVEJA: 30 UN salvo.');
  },
);

test('an unanswered reading saved as it stands keeps what the store holds', async () => {
  const { loja, ler, salvar, estado } = abrir({ cerveja: 24 });
  loja.sortes.push('perder', 'calar');
  await ler('lata');
  await ler('lata');
  await salvar();
  expect(loja.contados).toEqual({ cerveja: 25 });
  expect(estado.aviso?.texto).toBe('CERVEJA: 25 UN salvo.');
});

test('a correction that got no answer is made once, also when it was changed meanwhile', async () => {
  const { loja, ler, digitar, salvar } = abrir();
  await ler('lata');
  digitar('un', '6');
  loja.sortes.push('perder');
  await salvar();
  digitar('un', '8');
  await salvar();
  expect(loja.contados).toEqual({ cerveja: 8 });
});

test('reading again what failed is the same piece; what was read behind it is another', async () => {
  const { loja, ler, desenho } = abrir();
  loja.sortes.push('perder', 'calar');
  await ler('lata');
  await ler('lata');
  await ler('lata');
  expect(loja.contados).toEqual({ cerveja: 1 });
  expect(desenho()).not.toContain('Ainda não contados');
  loja.sortes.push('calar');
  await ler('lata', 'lata', 'cafe');
  expect(loja.contados).toEqual({ cerveja: 3, cafe: 1 });

  // The second piece never got its turn: it stays in sight until it is read.
  loja.sortes.push('perder', 'calar');
  await ler('lata', 'lata', 'cafe');
  expect(desenho()).toContain('Ainda não contados: <b>lata</b>');
  await ler('lata');
  expect(desenho()).not.toContain('Ainda não contados');
  expect(loja.contados).toEqual({ cerveja: 5, cafe: 2 });
});

test('what was still being read when the screen was left waits there', async () => {
  const { loja, ler, estado, controle, desenho } = abrir();
  const lendo = ler('lata', 'cafe', 'lata');
  estado.sub = null;
  await lendo;
  controle.abrirInventario();
  expect(desenho()).toContain('Ainda não contados: <b>lata, cafe, lata</b>');
  await ler('cafe');
  controle.clique('ler-que-faltam');
  await assentar();
  expect(loja.contados).toEqual({ cerveja: 2, cafe: 1 });
  expect(desenho()).not.toContain('Ainda não contados');
});

test('a sum without an answer is settled by the next opening of its count', async () => {
  const { loja, ler, salvar, digitar, estado, controle } = abrir();
  await ler('lata');
  digitar('un', '6');
  loja.sortes.push('perder');
  await salvar();
  estado.sub = null;
  controle.abrirInventario();
  await ler('cafe', 'lata');
  expect(loja.contados).toEqual({ cerveja: 7, cafe: 1 });
});

test('the next product does not take the place of one that could not be saved', async () => {
  const { loja, ler, digitar, salvar, desenho, tela } = abrir();
  await ler('lata');
  digitar('un', '6');
  loja.sortes.push('calar');
  const salvando = salvar();
  await ler('cafe');
  await salvando;
  expect(tela().lido).toMatchObject({ codigo: 'lata', linha: { campos: { un: '6' } } });
  expect(desenho()).toContain('Ainda não contados: <b>cafe</b>');
});

test('a refused reading has nothing to correct, and a closed sector is not offered again', async () => {
  const { loja, ler, estado, desenho, controle, porta } = abrir();
  await ler('lata');
  expect(desenho()).toContain('contagem-campos');
  loja.sortes.push(new FalhaDaLoja('Este setor já foi encerrado.', 409, 'COUNT_NOT_OPEN'));
  await ler('lata');
  expect(desenho()).not.toContain('contagem-campos');
  expect(estado).toMatchObject({ aviso: naoDeu('Este setor já foi encerrado.'), setorAtual: null });
  controle.abrirInventario();
  expect(porta.setores).toHaveBeenCalled();
});

test('a refused correction stays to be corrected', async () => {
  const { loja, ler, digitar, salvar, tela } = abrir();
  await ler('lata');
  digitar('un', '1,5');
  loja.sortes.push(new FalhaDaLoja('Este produto é contado em unidades inteiras.', 422, 'FRACTION_NOT_ALLOWED'));
  await salvar();
  expect(tela().lido).toMatchObject({ linha: { contado: 1, campos: { un: '1,5' } } });
  digitar('un', '1.234,5');
  await salvar();
  digitar('un', '1000000');
  await salvar();
  expect(loja.contados).toEqual({ cerveja: 1 });
});

test('a count handed in late forgets its sector and leaves the screen that is open now', async () => {
  const { ler, controle, estado, loja, porta } = abrir();
  loja.sortes.push('calar');
  await ler('lata');
  controle.clique('encerrar-setor');
  estado.sub = { t: 'etiquetas' };
  await assentar();
  // What the store did not have yet went first.
  expect(loja.contados).toEqual({ cerveja: 1 });
  expect(porta.encerrarSetor).toHaveBeenCalled();
  expect(estado).toMatchObject({ setorAtual: null, sub: { t: 'etiquetas' } });
});

test('a count is handed in whole: what a silent store left behind goes first', async () => {
  const { ler, controle, estado, loja, porta } = abrir();
  const silencio = new FalhaDaLoja('A loja não respondeu.', 0, 'STORE_OFFLINE');
  porta.produto.mockRejectedValueOnce(silencio);
  await ler('lata', 'cafe', 'nada');
  porta.produto.mockRejectedValueOnce(silencio);
  for (const aviso of ['A loja não respondeu.', expect.stringMatching(/^Sua contagem foi enviada/)]) {
    expect(porta.encerrarSetor).not.toHaveBeenCalled();
    controle.clique('encerrar-setor');
    await assentar();
    expect(estado.aviso?.texto).toEqual(aviso);
  }
  expect(loja.contados).toEqual({ cafe: 1, cerveja: 1 });
});

test('a count whose closing got no answer is handed in when the store has it closed', async () => {
  const { controle, estado, porta } = abrir();
  const fechada = new FalhaDaLoja('Este setor já foi encerrado.', 409, 'COUNT_NOT_OPEN');
  porta.encerrarSetor.mockRejectedValueOnce(new FalhaDaLoja('A loja não respondeu.', 0, 'STORE_OFFLINE'));
  porta.encerrarSetor.mockRejectedValueOnce(fechada);
  for (const aviso of ['A loja não respondeu.', expect.stringMatching(/^Sua contagem foi enviada/)]) {
    controle.clique('encerrar-setor');
    await assentar();
    expect(estado.aviso?.texto).toEqual(aviso);
  }
});

test('what a count owes is still owed when the phone has closed the app', async () => {
  const guardados = new Map<string, string>();
  vi.stubGlobal('localStorage', {
    getItem: (chave: string) => guardados.get(chave) ?? null,
    setItem: (chave: string, valor: string) => guardados.set(chave, valor),
    removeItem: (chave: string) => guardados.delete(chave),
  });
  const antes = abrir();
  antes.loja.sortes.push('calar', 'calar');
  await antes.ler('lata', 'cafe');
  const { loja, controle, desenho } = abrir();
  expect(desenho()).toContain('Ainda não contados: <b>cafe');
  controle.clique('encerrar-setor');
  await assentar();
  expect(loja.contados).toEqual({ cerveja: 1, cafe: 1 });
  expect(guardados.size).toBe(0);
  vi.unstubAllGlobals();
});
