/*
 * Plays a person with a phone against a store that answers, stays silent or refuses, and compares
 * three things: what the store holds, what the person was told and what is still listed as not
 * counted. `abrir` makes a store and a page, `sempre` sets how calls end from then on, and `ler`,
 * `salvar` and `tocar` act and then let the fake clock run. The fate has to be set before the step
 * it is meant for. Pages opened within one test share localStorage, which is how the tests follow
 * a line from a closed page to the next one.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { armazemDeTeste } from '../../kit/armazem-de-teste';
import { recado } from '../../kit/aviso';
import { nadaEmCurso } from '../../kit/em-curso';
import { FalhaDaLoja } from '../../porta/resultado';
import { abrirPagina, CAFE, criarLoja, LATA, SETOR, SILENCIO, type Sorte } from './contagem-de-teste';
import { conferir } from './digitado';

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('navigator', {});
  vi.stubGlobal('addEventListener', () => {});
  // New for each test, so that no line owed in one test turns up in another. It is not made in
  // `abrir`, because some tests open a second page that must find the first one's lines.
  vi.stubGlobal('localStorage', armazemDeTeste());
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

const UM_DIA = 24 * 60 * 60_000;
const passar = (ms: number) => vi.advanceTimersByTimeAsync(ms);

const abrir = (contados: Record<string, number> = {}) => {
  const loja = criarLoja(contados);
  const pagina = abrirPagina(loja.porta);
  // The spread comes first: `ler`, `salvar` and `tocar` below replace the page's functions of the
  // same names, which do not wait for anything.
  return {
    ...pagina,
    loja,
    /** From now on every call to the store ends like this. */
    sempre: (sorte: Sorte) => {
      // The store looks `sorte` up at each call. A call that has already asked keeps the fate it
      // got.
      loja.sorte = async () => sorte;
    },
    /** Reads these codes, and looks at the screen when all is done. */
    ler: async (...codigos: string[]) => {
      // One millisecond lies between two codes, whether or not the first was answered, as with a
      // barcode reader. The ten seconds afterwards let the queue finish. Without codes it just
      // waits.
      for (const codigo of codigos) {
        pagina.ler(codigo);
        await passar(1);
      }
      await passar(10_000);
    },
    salvar: async () => {
      pagina.salvar();
      await passar(1);
    },
    tocar: async (acao: string) => {
      pagina.tocar(acao);
      await passar(1);
    },
  };
};

// Two cans and a box of 12 make 14, which the card shows as one box and 2 loose units. No product
// has the code 'nada', so its two readings stay listed.
test('a barcode reader that does not wait for answers loses no piece', async () => {
  const { loja, ler, tela, naLista } = abrir();
  await ler('lata', 'lata', 'cafe', 'nada', 'nada', 'caixa');
  expect(loja.contados).toEqual({ cerveja: 14, cafe: 1 });
  expect(tela().lido).toMatchObject({ codigo: 'caixa', linha: { contado: 14, campos: { 'f:12': '1', un: '2' } } });
  expect(naLista()).toBe('nada × 2');
});

test('twelve pieces of one code are twelve, also while the store is away', async () => {
  const { loja, sempre, ler, naLista, tocar } = abrir();
  sempre('calar');
  await ler(...Array.from({ length: 12 }, () => 'cafe'));
  expect(naLista()).toBe('cafe × 12');
  // What the round with 'perder' may have put into the store must not be added again by the round
  // that is answered: 12, not 24.
  for (const sorte of ['perder', 'responder'] as const) {
    sempre(sorte);
    await tocar('ler-que-faltam');
  }
  expect(loja.contados).toEqual({ cafe: 12 });
  expect(naLista()).toBe('');
});

test('a listed piece that is read again is the same piece, and leaves the list while another is being read', async () => {
  const { loja, sempre, ler, naLista } = abrir();
  sempre('calar');
  await ler('lata', 'lata');
  sempre('responder');
  let responder = () => {};
  // The lookup of 'nada' hangs until `responder` is called, so 'lata' has to wait behind it.
  loja.porta.produto.mockReturnValueOnce(new Promise(pronto => (responder = () => pronto(null))));
  await ler('nada', 'lata');
  // Two cans were listed. The one read again has left the list though it still waits its turn, and
  // the other remains.
  expect(naLista()).toBe('lata');
  responder();
  await passar(1);
  expect(loja.contados).toEqual({ cerveja: 1 });
});

test('three pieces of an unknown product are three, though one is read again once somebody has registered it', async () => {
  const { loja, sempre, ler, naLista, tocar } = abrir();
  await ler('novo', 'novo', 'novo', 'lata');
  expect(naLista()).toBe('novo × 3');
  // This replaces the whole lookup, `sorte` included: the product is now found even under 'calar',
  // and it is the counting that gets no answer.
  loja.porta.produto.mockImplementation(async () => CAFE);
  for (const sorte of ['calar', 'responder'] as const) {
    sempre(sorte);
    await ler('novo');
  }
  await tocar('ler-que-faltam');
  // Three readings while the code was unknown and two after it was registered still make three
  // pieces, because the later two stand for listed ones.
  expect(loja.contados).toEqual({ cerveja: 1, cafe: 3 });
});

const FORA_DA_LOJA = new FalhaDaLoja('Só na loja.', 403, 'DEVICE_IN_STORE_ONLY');

test.each<Sorte>(['perder', 'calar', FORA_DA_LOJA])(
  'what is told as saved is what the store holds, though the answers before it got lost (%s)',
  async sorte => {
    // The store starts at 24. If the reading was done without an answer it holds 25, if not still
    // 24, and the page cannot know which. The typed 30 has to come out in both cases.
    const { loja, sempre, ler, digitar, salvar, casca } = abrir({ cafe: 24 });
    loja.porta.produto.mockImplementation(async () => CAFE);
    sempre(sorte);
    await ler('cafe');
    digitar('un', '30');
    // The second attempt is refused each time, so that a first one whose answer was lost is
    // followed by a plain refusal. Neither may be told as saved.
    for (const agora of [sorte, FORA_DA_LOJA]) {
      sempre(agora);
      await salvar();
      expect(casca.aviso?.texto).not.toMatch(/salvo/);
    }
    sempre('responder');
    await salvar();
    expect(casca.aviso?.texto).toBe('CAFÉ: 30 UN salvo.');
    expect(loja.contados).toEqual({ cafe: 30 });
  },
);

test('an earlier piece that is tried again does not take the card from what was read since', async () => {
  const { loja, ler, digitar, salvar } = abrir();
  // The lookups in order: the can fails after 5 ms, the coffee is found, and the can is tried
  // again. During that last one the person types the first digit of 21, and the card must stay
  // with the coffee.
  loja.porta.produto
    .mockImplementationOnce(() => new Promise((_, falhar) => setTimeout(falhar, 5, SILENCIO)))
    .mockResolvedValueOnce(CAFE)
    .mockImplementationOnce(async () => {
      digitar('un', '2');
      return LATA;
    });
  await ler('lata', 'cafe');
  digitar('un', '21');
  await salvar();
  expect(loja.contados).toEqual({ cafe: 21, cerveja: 1 });
});

test('a phone whose storage is full counts nothing twice', async () => {
  const { loja, sempre, ler, digitar, salvar } = abrir();
  await ler('cafe');
  digitar('un', '7');
  vi.spyOn(localStorage, 'setItem').mockImplementation(() => {
    throw new Error('cheio');
  });
  // The store takes the 7 but its answer is lost, and the phone cannot write that down. A
  // difference reckoned from the last known total, 9 − 1 = 8, would bring the store to 15.
  sempre('perder');
  await salvar();
  digitar('un', '9');
  sempre('responder');
  await salvar();
  expect(loja.contados).toEqual({ cafe: 9 });
});

// 24 and one piece make 25. The second piece never reached the store, yet saving the untouched
// card must count it: 26.
test('a card that is saved without typing includes the piece that got no answer', async () => {
  const { loja, sempre, ler, salvar, casca, naLista } = abrir({ cafe: 24 });
  await ler('cafe');
  sempre('calar');
  await ler('cafe');
  sempre('responder');
  await salvar();
  expect(casca.aviso?.texto).toBe('CAFÉ: 26 UN salvo.');
  expect(loja.contados).toEqual({ cafe: 26 });
  expect(naLista()).toBe('');
});

test('a typed total is saved before the next reading, and holds what was read before it', async () => {
  const { loja, sempre, ler, digitar, tela, naLista } = abrir();
  await ler('cafe');
  sempre('calar');
  await ler('cafe');
  digitar('un', '24');
  sempre('responder');
  await ler('cafe', 'lata');
  // The typed 24 already holds the two coffees read before it, the second of which got no answer.
  // The one read afterwards is added to it: 25.
  expect(loja.contados).toEqual({ cafe: 25, cerveja: 1 });
  // The can was read last and stands before the coffee.
  expect(tela().contadas.produtos.map(l => l.qtd)).toEqual([1, 25]);
  expect(naLista()).toBe('');
});

test('a typed total outlives the sheet that asks what to read, and is saved before prices are checked', async () => {
  const { loja, ler, digitar, tela, tocar } = abrir();
  await ler('cafe');
  digitar('un', '24');
  // Choosing the mode that is already on changes nothing on the card. Going over to prices saves
  // the total first.
  await tocar('scan-contagem');
  expect(tela().lido).toMatchObject({ linha: { campos: { un: '24' } } });
  await tocar('scan-precos');
  expect(loja.contados).toEqual({ cafe: 24 });
  expect(tela()).toMatchObject({ modo: 'PRECOS', contadas: { produtos: [{ qtd: 24 }] } });
});

test.each([
  ['scan-precos', 'scan-contagem', { cerveja: 2 }],
  ['scan-contagem', 'scan-precos', {}],
])('from %s to %s while the store is slow: the next codes are read as chosen last', async (antes, depois, contados) => {
  const { loja, ler, tocar, tela } = abrir();
  await tocar(antes);
  loja.porta.produto.mockImplementationOnce(() => new Promise(pronto => setTimeout(pronto, 3000, CAFE)));
  // Not awaited: `ler` would run the clock ten seconds on, past the three that the lookup takes,
  // and the mode has to change within them.
  void ler('cafe');
  await passar(1);
  await tocar(depois);
  await ler('lata', 'lata');
  expect(tela().lido).toMatchObject({ codigo: 'lata' });
  // The coffee is counted in neither row. In the first it was read to see its price; in the second
  // the person had gone over to prices before its product was known.
  expect(loja.contados).toEqual(contados);
});

test('the camera reads the next product, but not over a sheet or a request that was opened meanwhile', async () => {
  const { camera, loja, tocar, salvar, casca, vista } = abrir();
  await tocar('ler');
  // The camera is still held at the coffee: that is not one more piece.
  camera.ler.mockResolvedValueOnce('');
  await salvar();
  expect(camera.ler).toHaveBeenLastCalledWith('CONTAGEM', 'cafe');
  expect([casca.aviso?.texto, loja.contados]).toEqual(['CAFÉ: 1 UN salvo.', { cafe: 1 }]);
  await tocar('ler');
  // Not awaited, so that the price sheet opens while the save is under way. The camera must then
  // stay closed.
  const salvo = salvar();
  await tocar('ajustar-preco');
  await salvo;
  expect(casca.folha).toMatchObject({ t: 'preco' });
  casca.folha = null;
  await tocar('ler');
  vista.contagem = false;
  await salvar();
  // Three taps on 'ler' and the reading that followed the first save. The saves under the sheet
  // and under the request opened no camera.
  expect(camera.ler).toHaveBeenCalledTimes(4);
});

test.each([
  ['12.500', 'O ponto de 12.500 confunde. Escreva 12500 ou 12,500.'],
  ['1.234,5', 'O ponto de 1.234,5 confunde. Escreva sem ele.'],
  ['12.500 kg', 'Confira os números: só quantidades positivas.'],
])('%s is not counted, and nobody who obeys "%s" counts tons', (un, frase) => {
  // A line made by hand is enough, as `conferir` needs neither page nor store. 12.500 could mean
  // 12500 or 12,500, so the text is refused instead of guessed at.
  const linha = { contado: null, campos: { un }, digitada: null, avisoBipe: null };
  expect(() => conferir({ produto: CAFE, linha })).toThrow(frase);
});

test('the next product does not take the place of a total that cannot be saved', async () => {
  const { loja, ler, digitar, tela, naLista, casca, tocar } = abrir();
  await ler('cafe');
  digitar('un', '1.000');
  await ler('lata', 'lata');
  expect(casca.aviso?.texto).toBe('O ponto de 1.000 confunde. Escreva 1000 ou 1,000.');
  expect(tela().lido).toMatchObject({ codigo: 'cafe', linha: { campos: { un: '1.000' } } });
  // The cans are kept but not counted, because the total on the card would have to be saved before
  // them. Once it is written as 1000, the same tap saves it and then counts both.
  expect(naLista()).toBe('lata × 2');
  digitar('un', '1000');
  await tocar('ler-que-faltam');
  expect(loja.contados).toEqual({ cafe: 1000, cerveja: 2 });
});

test('leaving the count saves the typed total, and the next screen says so', async () => {
  const { loja, sempre, ler, digitar, salvar, casca, tocar, controle, naLista } = abrir();
  // Puts another screen in place and draws, which is how the controller learns that the count was
  // left.
  const sair = async () => {
    casca.sub = { t: 'etiquetas' };
    controle.montar();
    await passar(1);
  };
  await ler('cafe');
  digitar('un', '37');
  await sair();
  expect([casca.aviso?.texto, loja.contados]).toEqual(['CAFÉ: 37 UN salvo.', { cafe: 37 }]);

  await tocar('scan-contagem');
  await ler('cafe');
  digitar('un', '36');
  // The save is still under way when the person leaves. The total must arrive once, and the next
  // screen tells of it.
  void salvar();
  await sair();
  expect([casca.aviso?.texto, loja.contados]).toEqual(['CAFÉ: 36 UN salvo.', { cafe: 36 }]);

  await tocar('scan-contagem');
  await ler('lata');
  digitar('un', '30');
  sempre('calar');
  await sair();
  // The sector's name comes first, because the person is on another screen by now. The total is
  // not lost: it is listed when the count is opened again.
  expect(casca.aviso?.texto).toBe('Corredor 3: A loja não respondeu.');
  await tocar('scan-contagem');
  expect(naLista()).toBe('CERVEJA (30 UN)');
  sempre('responder');
  await tocar('ler-que-faltam');
  await ler('cafe');
  digitar('un', '40');
  // The login ends.
  await controle.terminar();
  expect(loja.contados).toEqual({ cerveja: 30, cafe: 40 });
});

test('a typed total outlives a page that the phone throws away, also if the store’s total is unknown', async () => {
  const { loja, sempre, ler, digitar, tocar } = abrir();
  await ler('cafe');
  digitar('un', '37');
  // Nothing was saved here: a second page on the same storage lists the 37, so the total is kept
  // from the moment it is typed.
  expect(abrirPagina(loja.porta).naLista()).toBe('CAFÉ (37 UN)');
  // Gives the 37 up. It must not come back on the page opened at the end.
  await tocar('pular');
  sempre('perder');
  loja.porta.produto.mockImplementation(async () => CAFE);
  // The store counts this piece, but the page gets no answer and does not know the total. The 12
  // typed next is kept all the same, and becomes the store's total.
  await ler('cafe');
  digitar('un', '12');
  const depois = abrirPagina(loja.porta);
  expect(depois.naLista()).toBe('CAFÉ (12 UN)');
  sempre('responder');
  depois.tocar('ler-que-faltam');
  await passar(1);
  expect(loja.contados).toEqual({ cafe: 12 });
});

test('the order of what was read and typed does not depend on the phone’s clock', async () => {
  const { loja, sempre, ler, digitar, salvar, tocar } = abrir();
  await ler('lata');
  digitar('un', '30');
  sempre('perder');
  await salvar();
  // The clock goes back 60 hours between the typed 30 and the box. Ordered by the clock alone, the
  // box would seem older than the total and be taken as part of it. It has to be added: 30 + 12 =
  // 42.
  vi.setSystemTime(Date.now() - 60 * 60_000);
  sempre('responder');
  await ler('caixa');
  await tocar('encerrar-setor');
  expect(loja.contados).toEqual({ cerveja: 42 });
});

test('a sector that was left without a reading is chosen anew', async () => {
  const { loja, ler, casca, tela, tocar, controle } = abrir();
  await ler('cafe');
  await tocar('encerrar-setor');
  loja.aberta = true;
  loja.porta.setores.mockImplementation(async () => [SETOR, { ...SETOR, id: 'c4' }]);
  // The first round chooses the sector and reads nothing, so the second is asked again. After one
  // can the choice stands, and the count opens on 'c4' at once.
  for (const codigos of [[], ['lata']]) {
    await tocar('scan-contagem');
    expect(casca.sub?.t).toBe('setores');
    controle.clique('setor', 'c4');
    await passar(1);
    await ler(...codigos);
    casca.sub = null;
  }
  await tocar('scan-contagem');
  expect(tela().setor.id).toBe('c4');
});

test('a count that is handed in closes also where the person has opened it again meanwhile', async () => {
  const { loja, ler, casca, controle, tocar } = abrir();
  await ler('cafe');
  // Holds back the answer to the closing, so that the person can leave and open the count again
  // before it comes.
  let responder = () => {};
  loja.porta.encerrarSetor.mockReturnValueOnce(
    new Promise(r => {
      responder = r;
    }),
  );
  await tocar('encerrar-setor');
  casca.sub = null;
  controle.abrirInventario();
  expect(casca.sub).toMatchObject({ t: 'contagem' });
  responder();
  await passar(1);
  expect([casca.sub, casca.aviso?.tipo]).toEqual([null, 'certo']);
});

test('a refused reading has nothing to correct, and a closed sector is not offered again', async () => {
  const { loja, ler, casca, setorAtual, desenho, tocar, naLista } = abrir();
  await ler('lata');
  expect(desenho()).toContain('contagem-campos');
  // Other than 'calar', this is a final answer: the store refuses new operations while lookups
  // still work. The fields go, both codes are listed and the sector is forgotten.
  loja.aberta = false;
  // The person is told although they read on.
  void ler('lata', 'cafe');
  await passar(2);
  expect(desenho()).not.toContain('contagem-campos');
  expect(naLista()).toBe('lata, cafe');
  expect([casca.aviso?.texto, setorAtual()]).toEqual(['Este setor já foi encerrado.', null]);
  await tocar('scan-contagem');
  expect(loja.porta.setores).toHaveBeenCalled();
});

test('a refused correction stays to be corrected', async () => {
  const { loja, sempre, ler, digitar, salvar, tela } = abrir();
  await ler('cafe');
  digitar('un', '1,5');
  sempre(new FalhaDaLoja('Este produto é contado em unidades inteiras.', 422, 'FRACTION_NOT_ALLOWED'));
  await salvar();
  expect(tela().lido).toMatchObject({ linha: { contado: 1, campos: { un: '1,5' } } });
  sempre('responder');
  // The store in these tests would take any number, so its unchanged 1 shows that the page itself
  // held both texts back.
  for (const errado of ['1.234,5', '1000000']) {
    digitar('un', errado);
    await salvar();
  }
  expect(loja.contados).toEqual({ cafe: 1 });
  digitar('un', '2');
  await salvar();
  expect(loja.contados).toEqual({ cafe: 2 });
});

test('what a closed screen or page could not count is listed by the next one, and counted only once', async () => {
  const antes = abrir();
  const { loja, sempre, digitar, casca, tocar, naLista } = antes;
  await antes.ler('cafe');
  digitar('un', '6');
  sempre('perder');
  // The store now holds 6, though the page was told nothing. The can is read just before the
  // screen closes, and its lookup fails as well.
  await antes.salvar();
  antes.ler('lata');
  casca.sub = null;
  await passar(10_000);

  const depois = abrirPagina(loja.porta);
  expect(depois.naLista()).toBe('CAFÉ (6 UN), lata');
  await tocar('scan-contagem');
  expect(naLista()).toBe('CAFÉ (6 UN), lata');
  sempre('responder');
  // Both pages list the same two lines and both try to send them. The later one must add nothing:
  // the coffee stays at 6 and the can at 1.
  for (const tocar of [depois.tocar, antes.tocar]) {
    tocar('ler-que-faltam');
    await passar(1);
  }
  expect(loja.contados).toEqual({ cafe: 6, cerveja: 1 });
  expect(Object.keys(localStorage)).toEqual([]);
});

test('a line that the store may have forgotten is not sent again, but checked by its total', async () => {
  const { loja, sempre, ler, digitar, salvar, desenho, naLista, tocar, casca } = abrir();
  sempre('perder');
  // The lookup no longer depends on `sorte`, so the reading gets as far as the counting: the store
  // holds 1 and the answer is lost.
  loja.porta.produto.mockImplementation(async () => CAFE);
  await ler('cafe');
  // Trying again, refused for the phone's place or without an answer, does not make the line any younger.
  for (const sorte of [FORA_DA_LOJA, 'calar'] as const) {
    sempre(sorte);
    await passar(UM_DIA / 3);
    await tocar('ler-que-faltam');
  }
  // The last third completes a day since the first sending. From here the line is not sent again
  // and moves to the list of products to check, which also holds up the closing.
  await passar(UM_DIA / 3);
  sempre('responder');
  await tocar('ler-que-faltam');
  await tocar('encerrar-setor');
  expect(naLista()).toBe('');
  expect(desenho()).toMatch(/há mais de um dia: <b>CAFÉ</);
  expect(casca.aviso?.texto).toMatch(/a conferir/);
  expect(loja.contados).toEqual({ cafe: 1 });

  // Reading the product and saving a total settles the old line, whether or not the store had
  // counted it.
  await ler('cafe');
  digitar('un', '1');
  await salvar();
  expect(desenho()).not.toContain('há mais de um dia');
  expect(loja.contados).toEqual({ cafe: 1 });
});

test('a total that was typed while the phone’s clock was a day off is counted once it is right again', async () => {
  const { loja, sempre, ler, digitar, salvar, naLista, tocar, casca } = abrir();
  await ler('cafe');
  const certo = Date.now();
  vi.setSystemTime(certo + UM_DIA);
  sempre(new FalhaDaLoja('Acerte o relógio.', 403, 'CLOCK_SKEW'));
  digitar('un', '6');
  await salvar();
  vi.setSystemTime(certo);
  // Going by the times alone, the line is a day off. It must still be listed as one to send, not
  // as one to check by its total.
  expect(naLista()).toBe('CAFÉ (6 UN)');
  sempre('responder');
  await tocar('encerrar-setor');
  expect(casca.aviso?.texto).toMatch(/^Sua contagem foi enviada/);
  expect(loja.contados).toEqual({ cafe: 6 });
});

test('what another phone has counted of the same product meanwhile is told, and its card stays', async () => {
  const { loja, ler, digitar, salvar, casca, tela } = abrir();
  await ler('cafe');
  // Another phone brings the store from 1 to 4. This page knows of 1 and sends 6 − 1 = 5, which
  // makes 9. The card therefore stays with 9 for the person to confirm, and saving it again
  // changes nothing and closes it.
  loja.contados.cafe = 4;
  digitar('un', '6');
  await salvar();
  expect(casca.aviso).toEqual(recado('CAFÉ: 9 UN, e não 6. Outro aparelho também contou: confira.'));
  expect(tela().lido).toMatchObject({ linha: { campos: { un: '9' } } });
  await salvar();
  expect(loja.contados.cafe).toBe(9);
  expect(tela().lido).toBeNull();
});

test('a count is handed in whole, with what is read meanwhile, or not at all', async () => {
  const { loja, sempre, ler, casca, tocar } = abrir();
  await ler('nada');
  sempre('calar');
  await ler('lata', 'cafe');
  for (const sorte of ['calar', 'perder', FORA_DA_LOJA] as const) {
    sempre(sorte);
    await tocar('encerrar-setor');
    expect(casca.sub).not.toBeNull();
  }
  // While a piece is owed, the closing is not even asked for: a closed sector would take nothing
  // more.
  expect(loja.porta.encerrarSetor).not.toHaveBeenCalled();
  sempre('responder');
  const enviada = tocar('encerrar-setor');
  // The can is read while the count is being handed in, and goes with it: 2 cans. The unknown code
  // 'nada' does not hold up the closing, and its line is gone from the storage too.
  await Promise.all([enviada, ler('lata')]);
  expect(loja.contados).toEqual({ cerveja: 2, cafe: 1 });
  expect(casca).toMatchObject({
    sub: null,
    aviso: { texto: expect.stringMatching(/^Sua contagem foi enviada/) },
  });
  expect(Object.keys(localStorage)).toEqual([]);
});

test('what is read while the store closes the count is told as not counted', async () => {
  const { loja, ler, casca, tocar, naLista } = abrir();
  await ler('lata');
  // The coffee is read after the closing was asked for and before it is answered. It comes too
  // late to be counted, so it has to be listed and the person told.
  loja.porta.encerrarSetor.mockImplementationOnce(async () => {
    void ler('cafe');
    loja.aberta = false;
  });
  await tocar('encerrar-setor');
  await passar(10_000);
  expect(naLista()).toBe('cafe');
  expect(casca.aviso?.texto).toBe('Este setor já foi encerrado.');
});

test('a count handed in after the person has left it forgets its sector, and does not close their new screen', async () => {
  const { ler, sempre, tocar, casca, setorAtual, loja } = abrir();
  sempre('calar');
  await ler('lata');
  sempre('responder');
  const enviada = tocar('encerrar-setor');
  // The person moves on while the pieces are still being sent. The closing goes through, but it
  // may not take the new screen away.
  casca.sub = { t: 'etiquetas' };
  await enviada;
  expect(loja.contados).toEqual({ cerveja: 1 });
  expect(loja.aberta).toBe(false);
  expect([setorAtual(), casca.sub]).toEqual([null, { t: 'etiquetas' }]);
});

const SAIDAS = [{ fase: 'carregando' }, { esperando: 'Terminando de enviar…' }];
test.each(SAIDAS)('leaving the app (%j) waits for one silence, unless a count is handed in', async saida => {
  const { loja, ler, digitar, salvar, tocar, casca, controle, setorAtual } = abrir();
  const lojaQueCala = (vezes: number) => {
    // The first calls, as many as `vezes` says, take 15 seconds and end without an answer, and
    // later ones are answered. Infinity less one is still Infinity, so that store stays silent.
    loja.sorte = async () => {
      if (vezes-- <= 0) return 'responder';
      await new Promise(r => setTimeout(r, 15_000));
      return 'calar';
    };
  };
  // Leaves the app and demands that `terminar` is done within `ms`. Then the state is put back, so
  // that the same page can go on.
  const sair = async (ms: number) => {
    const saiu = vi.fn();
    Object.assign(casca, saida);
    void controle.terminar()?.then(saiu);
    await passar(ms);
    expect(saiu).toHaveBeenCalled();
    Object.assign(casca, { fase: 'app', esperando: null });
  };
  lojaQueCala(Number.POSITIVE_INFINITY);
  await ler('lata', 'cafe', 'lata');
  // `ler` has already used up ten of the first call's 15 seconds, so five more end it. Waiting for
  // a silence on each of the three codes would take far longer.
  await sair(5000);
  expect(abrirPagina(loja.porta).naLista()).toBe('lata × 2, cafe');

  loja.sorte = async () => 'responder';
  await ler('cafe');
  digitar('un', '9');
  lojaQueCala(Number.POSITIVE_INFINITY);
  void salvar();
  const recusa = nadaEmCurso();
  await sair(15_001);
  // For the next page to tell: the person believes that the total was saved.
  expect(await recusa).toBe('A loja não respondeu.');

  // The 9 has been sent, so skipping the card does not take it back: it is in the store at the
  // end.
  await tocar('pular');
  lojaQueCala(2);
  await tocar('encerrar-setor');
  // A count that is handed in is worth more than one silence: two of 15 seconds pass, and the
  // third call is answered.
  await sair(30_001);
  expect(loja).toMatchObject({ aberta: false, contados: { cerveja: 2, cafe: 9 } });
  // The next page does not go on with a count that is closed.
  expect(setorAtual()).toBeNull();
});

test.each<Sorte>(['calar', new FalhaDaLoja('Este setor já foi encerrado.', 409, 'COUNT_NOT_OPEN')])(
  'a typed total that the store does not take (%s) holds up a newer version only once, and is sent again as the page ends',
  async sorte => {
    const { ler, digitar, sempre, controle, loja, casca } = abrir();
    await ler('cafe');
    digitar('un', '9');
    sempre(sorte);
    // Forgets the call that counted the reading, so that the numbers below are those of the typed
    // total. Two calls of `terminar` send it once, and it goes out again when the page itself
    // ends.
    loja.porta.contar.mockClear();
    await controle.terminar();
    await controle.terminar();
    expect(loja.porta.contar).toHaveBeenCalledTimes(1);
    Object.assign(casca, { fase: 'carregando' });
    await controle.terminar();
    expect(loja.porta.contar).toHaveBeenCalledTimes(2);
  },
);

// The first round closes the sector and loses the answer. In the last one the store therefore
// refuses with COUNT_NOT_OPEN, which for a reading means failure but here proves that the count
// was handed in.
test('a count whose closing got no answer is told as handed in once the store says that it is closed', async () => {
  const { sempre, tocar, casca } = abrir();
  for (const [sorte, aviso] of [
    ['perder', /não respondeu/],
    [FORA_DA_LOJA, /na loja/],
    ['responder', /^Sua contagem foi enviada/],
  ] as const) {
    sempre(sorte);
    await tocar('encerrar-setor');
    expect(casca.aviso?.texto).toMatch(aviso);
  }
});

test('unreadable records in the storage do no harm to the lines beside them', async () => {
  const { sempre, ler, naLista } = abrir();
  sempre('calar');
  await ler('lata');
  // A broken text, a null, an object that lacks fields and one with a null code. 'n1' is the
  // `countId` of SETOR, so they lie among this count's own lines. Both the open page and a new one
  // must list the can and nothing else.
  for (const [i, estranho] of ['{', 'null', '{"id":1}', '{"id":"a","em":1,"codigo":null}'].entries())
    localStorage.setItem(`aruve-app-contagem:Mercado:n1:${i}`, estranho);
  expect([naLista(), abrir().naLista()]).toEqual(['lata', 'lata']);
});
