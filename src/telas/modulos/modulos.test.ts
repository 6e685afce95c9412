/*
 * Drives the controller of the module screens against a fake store and checks the state in m, the
 * drawn text and the questions that the store got. abrir opens a module and waits for its first
 * answer, so call 0 of consultarModulo is that opening question. After that a test acts through
 * buscar, tocar or digitar, and may put a hanging or failing answer on the mock before it acts.
 * The m taken at the opening is changed in place, so a test can read it at its end.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { assentar, contextoDeTeste, pendente, preencher, tocarEm } from '../../casca/contexto-de-teste';
import { mudou } from '../../kit/em-dia';
import type { ModuloDeLeitura, PerguntaAoModulo, PortaDosModulos, VistaDoModulo } from './contrato';
import { criarControleModulos } from './modulos';

/**
 * The id also serves as the title, so a test can find a record in the drawn text by its id.
 */
const vista = (ids: string[], title = ''): VistaDoModulo => ({
  title,
  subtitle: '',
  updatedAt: '2026-03-07T14:00:00Z',
  metrics: [],
  notes: [],
  sections: [
    {
      title: 'Achados',
      total: null,
      more: false,
      items: ids.map(id => ({ id, title: id, subtitle: '', badge: '', money: false })),
    },
  ],
});

/** A store that answers each question with these ids, and a record with its own. */
const abrir = async (
  module: ModuloDeLeitura,
  achar: (pergunta: PerguntaAoModulo) => string[],
  query?: PerguntaAoModulo,
  lido: string | null = null,
) => {
  const ctx = contextoDeTeste();
  const consultarModulo = vi.fn<PortaDosModulos['consultarModulo']>(async (_, p) => vista(p.id ? [p.id] : achar(p)));
  // lido is what the camera reads; null, the default, leads to the message that nothing was read.
  const controle = criarControleModulos({
    ...ctx,
    opcoes: { ...ctx.opcoes, camera: { ler: async () => lido } },
    porta: { consultarModulo },
  });
  controle.abrir(module, query);
  await assentar();
  const { sub } = ctx.casca;
  if (sub?.t !== 'modulo') throw new Error('não abriu');
  const buscar = (termo: string) => {
    controle.enviar('mod-busca', () => termo);
    return assentar();
  };
  const tocar = tocarEm(controle);
  // Fills the field without sending it, which is the case that porEnviar looks for; buscar sends
  // the form.
  const digitar = (busca: string) => preencher(ctx, 'mod-busca', { busca });
  return {
    controle,
    m: sub.m,
    casca: ctx.casca,
    consultarModulo,
    buscar,
    digitar,
    tocar,
    ver: () => controle.tela(sub),
  };
};

beforeEach(() => {
  // A page change and the result of a code scroll to the top through the global scrollTo.
  vi.stubGlobal('scrollTo', vi.fn());
});

// Rows hold the module, the term, the ids found and the sheet that opens, if one does. Products
// and stock take 4 to 14 digits as a code: 3 or 15 digits are searched as words, and so are 8
// digits in customers. A code opens a sheet only when it leads to one product; with a and b the
// list stays.
test.each<[ModuloDeLeitura, string, string[], string | undefined]>([
  ['products', '789', ['a'], undefined],
  ['products', '7891', ['a'], 'a'],
  ['stock', '12345678901234', ['a'], 'a'],
  ['products', '123456789012345', ['a'], undefined],
  ['products', 'arroz', ['a'], undefined],
  // The same product twice: once by the code of its unit, once by that of its box.
  ['products', '7891', ['a', 'a'], 'a'],
  ['products', '7891', ['a', 'b'], undefined],
  ['customers', '12345678', ['a'], undefined],
])('in %s "%s" that finds %j opens %s', async (module, termo, achados, ficha) => {
  // Without a search the list is x and y, so x on the screen after going back proves that the code
  // is no longer part of the question.
  const { m, buscar, tocar, ver } = await abrir(module, ({ q }) => (q ? achados : ['x', 'y']));
  await buscar(termo);
  expect(m.query.id).toBe(ficha);
  if (!ficha) return expect(ver().corpo).toContain(`value="${termo}"`);
  await tocar('mod-voltar');
  expect(m.query).toMatchObject({ q: '' });
  expect(ver().corpo).toMatch(/value=""[\s\S]*mod-item:x/);
});

test('a search that a newer one overtook opens nothing', async () => {
  const { m, buscar, consultarModulo } = await abrir('products', ({ q }) => [`de ${q}`]);
  let responder = (_: VistaDoModulo) => {};
  // Only the next question hangs, the one for 1111; the later one for farinha gets its normal
  // answer.
  consultarModulo.mockReturnValueOnce(
    new Promise(r => {
      responder = r;
    }),
  );
  await buscar('1111');
  await buscar('farinha');
  // Overtaken questions are aborted: at a silent store they would hold all the connections of the browser.
  expect(consultarModulo.mock.calls.map(([, , sinal]) => sinal?.aborted)).toEqual([true, true, false]);
  // One product found by a code would open its sheet, but the signal of this question is aborted,
  // so perguntar gives null and buscarCodigo stops.
  responder(vista(['outro']));
  await assentar();
  expect(m.query).toMatchObject({ q: 'farinha' });
  expect(m.query.id).toBeUndefined();
  expect(m.view?.sections[0]?.items[0]?.id).toBe('de farinha');
});

test('words typed and not yet sent count for the next filter or page', async () => {
  const { digitar, tocar, consultarModulo } = await abrir('stock', () => ['a']);
  digitar('cimento ');
  await tocar('mod-filtro', 'NEGATIVE');
  // The words are part of the query by now, so page 2 is simply added to the same question.
  await tocar('mod-pagina', '2');
  digitar('');
  // The emptied field counts as a new search, which begins at page 1, so the tapped page 3 is
  // dropped.
  await tocar('mod-pagina', '3');
  const filter = 'NEGATIVE';
  expect(consultarModulo.mock.calls.slice(1).map(([, p]) => p)).toEqual([
    { days: 1, q: 'cimento', filter },
    { days: 1, q: 'cimento', filter, page: 2 },
    { days: 1, q: '', filter },
  ]);
});

test('a code searched while a filtered list is on its way leaves that list on the screen, no other', async () => {
  const { m, buscar, tocar, consultarModulo } = await abrir('stock', ({ q, filter = '' }) => (q ? [] : [filter]));
  // The NEGATIVE list never arrives, so the opening list, whose one id is ALL, is still shown when
  // the code search begins.
  consultarModulo.mockReturnValueOnce(new Promise(() => {}));
  await tocar('mod-filtro', 'NEGATIVE');
  // Both tries, with NEGATIVE and then with ALL, find nothing. The filtered list is not in
  // m.listas, because its question was aborted, so buscarCodigo asks for it again.
  await buscar('7891');
  expect(m).toMatchObject({ naoAchado: '7891', filtro: 'NEGATIVE' });
  expect(m.view?.sections[0]?.items[0]?.id).toBe('NEGATIVE');
});

test('a code that the filter hides is found without it, and the filter stays', async () => {
  // This store finds ids only for a search with the filter ALL, so the first try with NEGATIVE
  // comes back empty and buscarCodigo has to ask a second time.
  const soSem =
    (...ids: string[]) =>
    ({ q, filter }: PerguntaAoModulo) =>
      q && filter === 'ALL' ? ids : [];
  const { m, tocar, ver, consultarModulo } = await abrir('stock', soSem('a'), { filter: 'NEGATIVE' }, '7891000100103');
  await tocar('mod-scanner');
  expect(m.query.id).toBe('a');
  expect(consultarModulo.mock.lastCall?.[1]).toEqual({ id: 'a' });
  await tocar('mod-voltar');
  expect(m.query).toEqual({ days: 1, q: '', filter: 'NEGATIVE' });
  expect(ver().corpo).toContain('data-acao="mod-filtro:NEGATIVE" aria-pressed="true"');

  const dois = await abrir('stock', soSem('a', 'b'), { filter: 'NEGATIVE' });
  await dois.buscar('7891');
  // The query now has the filter ALL while m.filtro still says NEGATIVE. Reading again must use
  // the query, or both products would vanish from the list.
  await dois.tocar('mod-atualizar');
  expect(dois.ver().corpo).toMatch(/mod-filtro:NEGATIVE" aria-pressed="true"[\s\S]*mod-item:b/);

  const nenhum = await abrir('stock', soSem(), { filter: 'NEGATIVE' });
  await nenhum.buscar('7891');
  expect(nenhum.ver().corpo).toContain('Código 7891 não encontrado na loja. Busque pela descrição.');
  // The person has closed the camera, or it has failed: it does not tell which.
  await nenhum.tocar('mod-scanner');
  expect(nenhum.ver().corpo).toContain('A câmera não leu. Você pode digitar o código.');
});

test('after a failure the earlier answer stays below the error; without one the app offers another try', async () => {
  const { consultarModulo, tocar, ver, casca, m } = await abrir('sales', () => ['venda']);
  consultarModulo.mockRejectedValue(new TypeError('Failed to fetch'));
  await tocar('mod-periodo', '7');
  expect(ver().corpo).toMatch(/Tente novamente\. · Os dados abaixo são da última consulta\.[\s\S]*venda/);
  // A list does not stand in for a record: irPara drops the older view when the id differs, so
  // only the error and the retry remain.
  await tocar('mod-item', 'venda');
  expect(ver()).toMatchObject({ lugar: 'venda', voltar: 'mod-voltar' });
  expect(ver().corpo).toMatch(/Não foi possível consultar[\s\S]*data-acao="mod-atualizar">Tentar de novo/);

  consultarModulo.mockResolvedValue(vista(['tarde']));
  // Not awaited yet, because casca.sub has to be cleared while the question is still under way.
  const tarde = tocar('mod-atualizar');
  // A form has opened over the screen meanwhile: the answer is kept for when the person comes back.
  casca.sub = null;
  await tarde;
  expect(m).toMatchObject({ view: { sections: [{ items: [{ id: 'tarde' }] }] }, ocupada: null });
});

test('a code that is being looked up opens its product, also when a slow write ends meanwhile', async () => {
  const { controle, m, buscar, consultarModulo } = await abrir('products', () => ['a', 'b']);
  const lento = pendente<VistaDoModulo>();
  consultarModulo.mockReturnValueOnce(lento.resposta);
  await buscar('7891');
  mudou('produtos');
  // While m.ocupada is set, emDia gets no open module and reads nothing. A reading here would
  // abort the lookup, and c would not open.
  controle.montar();
  lento.responder(vista(['c']));
  await assentar();
  expect(m.query.id).toBe('c');
});

test('a record that a write has changed is not shown again as it was', async () => {
  const { controle, m, consultarModulo, tocar } = await abrir('customers', () => ['a', 'b']);
  await tocar('mod-item', 'a');
  await tocar('mod-voltar');
  mudou('clientes');
  // This clears m.registros, which still held a from the first visit, and reads the list again.
  controle.montar();
  await assentar();
  // With a silent store m.view can only come from what was kept, so null proves that the old
  // record is gone.
  consultarModulo.mockReturnValue(new Promise(() => {}));
  await tocar('mod-item', 'a');
  expect(m.view).toBeNull();
});

test('back leads from a whole list to the summary, then out of the screen', async () => {
  const { tocar, ver } = await abrir('finance', () => []);
  expect(ver().voltar).toBe('fechar-sub');
  await tocar('mod-filtro', 'RECEIVABLE');
  // Back from page 2 is the filter ALL, which also drops the page, so it does not stop at page 1
  // of the list.
  await tocar('mod-pagina', '2');
  expect(ver().voltar).toBe('mod-filtro:ALL');
});

test('a count is written with a point for the thousands, a balance with a decimal comma', async () => {
  const { consultarModulo, tocar, ver } = await abrir('stock', () => []);
  // The store's point is a decimal sign: 1953 is drawn as 1.953, but 1.234 as 1,234.
  const metrics = ['1953', '1.234'].map(value => ({ label: 'Saldo', value, money: false }));
  consultarModulo.mockResolvedValue({ ...vista([]), metrics });
  await tocar('mod-atualizar');
  expect(ver().corpo).toMatch(/<b>1\.953<\/b>[\s\S]*<b>1,234<\/b>/);
});
