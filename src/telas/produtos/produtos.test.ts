/*
 * Drives the product and count controls by calling their tap, typing and submit handlers directly,
 * without a page. `abrir` sets up a local store, a session and the controls, and returns the
 * helpers that the tests combine: act, then wait for the state or the status line. `falhar` makes
 * the store lose, delay or refuse an answer, so that a test can compare what the person sees with
 * what was written. The open screen, sheet and notice are in `casca` as `sub`, `folha` and
 * `aviso`; tests read them and sometimes set them, to act as a person who leaves.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { criarLojaLocal } from '../../../loja-local/index';
import { contextoDeTeste } from '../../casca/contexto-de-teste';
import type { Campo } from '../../casca/contrato';
import { criarControles } from '../../casca/controles';
import { armazemDeTeste } from '../../kit/armazem-de-teste';
import { nadaEmCurso } from '../../kit/em-curso';
import { entrarNaLoja } from '../../porta/loja-de-teste';

// These tests use the real port and the local store, and compare what the person is told with what the store has.

vi.mock('../../kit/espera', () => ({
  // Any wait the controls ask for becomes 1 ms, but stays a real timer, so other pending work
  // still gets its turn.
  espera: () => new Promise(r => setTimeout(r, 1)),
  // Sets no limit on the wait here: the answer is passed on whenever it comes, and a rejected
  // promise becomes null.
  semEsperarMuito: async <T>(pergunta: Promise<T>) => pergunta.catch(() => null),
}));
beforeEach(() => {
  vi.stubGlobal('scrollTo', vi.fn());
  vi.stubGlobal('sessionStorage', armazemDeTeste());
  vi.stubGlobal('addEventListener', vi.fn());
});

/** Waits long enough for a busy machine too. */
const ate = (feito: () => unknown) => vi.waitUntil(feito, { timeout: 15_000 });

const [FITA, PREGO] = ['centro-p-000103', 'centro-p-000105'];
const NOVO = '7896000001238';

/**
 * The person is put on `casca` before the controls are made, and the helpers come back only when
 * both `produtos` and `contagem` are ready. A test can therefore tap at once.
 */
const abrir = async (para: string) => {
  const local = criarLojaLocal();
  const porta = await entrarNaLoja(local, para);
  const ctx = contextoDeTeste();
  Object.assign(ctx.casca, { pessoa: await porta.pessoa() });
  const { casca } = ctx;
  const { controles, todos } = criarControles(ctx, porta, '');
  controles.produtos?.emSilencio(() => {});
  controles.contagem?.emSilencio(() => {});
  await ate(() => controles.produtos?.pronto && controles.contagem?.pronto);

  // `some` stops at the first control that answers with something truthy, so one tap is handled
  // once. An action that no control knows gives false and throws nothing; it shows up only when a
  // later wait runs out.
  const tocar = (acao: string, arg?: string) => todos().some(k => k.clique?.(acao, arg));
  const digitar = (form: string, campos: Record<string, string>) => {
    // One call per field, in the order of the object, as if the person filled in one after the
    // other. Controls get only `name` and `value`, not a real input element.
    for (const [name, value] of Object.entries(campos)) todos().some(k => k.digitar?.({ name, value } as Campo, form));
  };
  const enviar = (form: string, valor = '') =>
    todos().some(k => k.enviar?.(form, () => valor, { querySelector: () => null } as unknown as HTMLFormElement, null));
  return {
    ...local.controle,
    casca,
    opcoes: ctx.opcoes,
    fotos: porta.familias.fotos,
    /** Changes the price as another screen would. */
    mudarPreco: async (id: string, expectedPrice: string, preco: string) =>
      (await porta.familias.estoque?.())?.alterarPreco(id, preco, { expectedPrice, printLabel: false }, ''),
    tocar,
    digitar,
    enviar,
    /** Waits until the status line says this. */
    dizer: (texto: string) => ate(() => casca.aviso?.texto.includes(texto)),
    // Waits for the view of this very product. Waiting for just any view would let the next tap
    // act on the product that was open before.
    ficha: async (id: string) => {
      controles.modulos?.com(k => k.abrir('products', { id }));
      await ate(() => casca.sub?.t === 'modulo' && casca.sub.m.view?.stockAdjust?.productId === id);
    },
    /** The balance of the first place, as the product below shows it. */
    saldo: () => (casca.sub?.t === 'modulo' ? casca.sub.m.view?.stockAdjust?.areas[0]?.saldo : undefined),
    // Gives the sheet's markup, or something falsy when the stock sheet is not open or the control
    // is not ready.
    desenharFolha: () => casca.folha?.t === 'estoque' && controles.produtos?.pronto?.folha(casca.folha),
    editando: () => (casca.sub?.t === 'editar' ? casca.sub.e : null),
    cadastrando: () => (casca.sub?.t === 'cadastro' ? casca.sub.c : null),
    /** The manager's open requests whose text says `motivo`. */
    pedidos: async (motivo: string) => {
      // Signs in a manager to the same local store, so the requests made by the other session are
      // visible. The list is a snapshot: call `pedidos` again to see later ones.
      const gerente = await entrarNaLoja(local, 'gerente');
      const daqui = (await gerente.pedidos()).filter(p => p.motivo.includes(motivo));
      // `aprovar` decides the first match. Without a match it would send an empty id, which is why
      // the tests first wait for `quantos` to be above 0.
      return { quantos: daqui.length, aprovar: () => gerente.decidir(daqui[0]?.requestId ?? '', 'APROVAR', null) };
    },
  };
};

// Follows one balance: 84, then 82 although that removal is sent twice, then 80 although it is
// typed twice, then 78 for a removal that is really new.
test('two broken pieces are taken off once if the answer gets lost, and again when two more break later', async () => {
  const { ficha, tocar, digitar, enviar, falhar, casca, dizer, saldo, desenharFolha } = await abrir('dona');
  await ficha(FITA);
  const tirarDois = () => {
    tocar('estoque-ajustar');
    digitar('estoque', { modo: 'REMOVE', quantidade: '2', motivo: 'Quebrou' });
    enviar('estoque');
    enviar('estoque');
  };
  // Without `vezes` the failure hits one call only: the resend further down gets its answer
  // without any reset.
  falhar({ tipo: 'perder', caminho: `/v1/app/stock/products/${FITA}/adjust` });
  tirarDois();
  await ate(() => casca.folha?.t === 'estoque' && casca.folha.erro);
  // The person takes it for not done and sends it again, although the product below shows the new balance by now.
  await ate(() => saldo() === '82');
  // Leads back to the form, so the same removal is sent again over a balance of 82 that already
  // includes it. Taken as a new one, it would end at 80.
  tocar('estoque-voltar');
  desenharFolha();
  enviar('estoque');
  enviar('estoque');
  await dizer('Estoque ajustado: 84 → 82 UN.');
  await ate(() => saldo() === '82');
  falhar({ tipo: 'perder', caminho: `/v1/app/stock/products/${FITA}/adjust` });
  tirarDois();
  await ate(() => casca.folha?.t === 'estoque' && casca.folha.erro);
  // The person may also close the sheet, and type the same again over the new balance.
  casca.folha = null;
  // The lost removal was written: 82 - 2 = 80. Waiting for it makes sure the next entry is typed
  // over the new balance.
  await ate(() => saldo() === '80');
  tirarDois();
  await dizer('Estoque ajustado: 82 → 80 UN. A tela já mostrava 80,');
  // The lost removal has been accounted for by now, so the same entry counts as a new one: 80 - 2
  // = 78.
  tirarDois();
  await dizer('Estoque ajustado: 80 → 78 UN.');
});

test('the next adjustment starts from the new balance, even before the product is read again', async () => {
  const { ficha, tocar, digitar, enviar, falhar, dizer, casca, saldo, desenharFolha } = await abrir('dona');
  await ficha(FITA);
  // No `modo` is typed, and the quantity then acts as the counted total: 70 over 84 ends at 70,
  // not at 14 or 154.
  const ajustar = (quantidade: string) => {
    tocar('estoque-ajustar');
    digitar('estoque', { quantidade, motivo: 'Contei' });
  };
  ajustar('70');
  enviar('estoque');
  // Holds back the reading of the product for 300 ms, so the next sheet is opened while the view
  // still has the old balance.
  falhar({ tipo: 'demorar', ms: 300, caminho: `/v1/app/modules/products/${FITA}` });
  enviar('estoque');
  await dizer('84 → 70 UN');
  ajustar('60');
  expect(desenharFolha()).toContain('saldo agora <b class="inteiro">70 UN</b>');
  // The store now lists the places in another order, and each has one piece more.
  const view = casca.sub?.t === 'modulo' ? casca.sub.m.view : null;
  // Reading the product again puts a new view object in place, so comparing identity shows that
  // the delayed answer has arrived.
  await ate(() => casca.sub?.t === 'modulo' && casca.sub.m.view !== view);
  expect(saldo()).toBe('70');
  const areas = casca.sub?.t === 'modulo' ? casca.sub.m.view?.stockAdjust?.areas : null;
  // Changes the view in place. The sheet must find its own place again and show 70 + 1 = 71; going
  // by position it would show the balance of another place.
  areas?.reverse();
  for (const area of areas ?? []) area.saldo = String(Number(area.saldo) + 1);
  expect(desenharFolha()).toContain('saldo agora <b class="inteiro">71 UN</b>');
  // The screen shows 71 and the store has 70, as if one was sold before the new balance got there.
  enviar('estoque');
  enviar('estoque');
  await dizer('70 → 60 UN. O saldo tinha mudado (a tela mostrava 71): conte de novo na prateleira.');
});

// Two requests are open side by side: the one for FITA stays with the manager while PREGO is
// approved and edited.
test('a person who leaves while the manager decides finds the approval later, and can edit other products meanwhile', async () => {
  const { ficha, tocar, digitar, enviar, pedidos, editando, dizer } = await abrir('estoquista');
  await ficha(FITA);
  tocar('prod-editar');
  await ficha(PREGO);
  tocar('prod-editar');
  await dizer('Aguardando a aprovação do gerente');
  await ate(async () => (await pedidos('PREGO')).quantos);
  await (await pedidos('PREGO')).aprovar();
  await ate(() => editando()?.ficha.productId === PREGO);

  tocar('ed-cancelar');
  await ficha(FITA);
  tocar('prod-editar');
  // Still one request after the second tap on the same product: coming back takes up the open
  // request and does not add another.
  expect((await pedidos('FITA')).quantos).toBe(1);
  await (await pedidos('FITA')).aprovar();
  await ate(() => editando()?.ficha.productId === FITA);
  digitar('editar', { preco: '14,90' });
  enviar('editar');
  await ate(() => editando()?.fase === 'conferir');
  enviar('editar');
  await dizer('Produto salvo por Tainá Barbosa (pelo App). O caixa cobra o preço novo depois da etiqueta trocada');
});

test('an approval that comes while a balance is being typed does not interrupt that, and counts afterwards', async () => {
  const { ficha, tocar, digitar, pedidos, editando, dizer, casca } = await abrir('estoquista');
  await ficha(FITA);
  tocar('prod-editar');
  await ate(async () => (await pedidos('FITA')).quantos);
  tocar('estoque-ajustar');
  digitar('estoque', { quantidade: '12' });
  await (await pedidos('FITA')).aprovar();
  await dizer('O gerente aprovou a edição.');
  // The approval is only announced: the product stays open below and the sheet keeps the typed 12.
  expect(casca).toMatchObject({ sub: { t: 'modulo' }, folha: { quantidade: '12' } });
  casca.folha = null;
  // No second decision by the manager follows, so the editor can only open on the approval that
  // came during the typing.
  tocar('prod-editar');
  await ate(editando);
});

test('the manager is asked again when the store refuses his approval, and nothing is saved if the person went back', async () => {
  const { ficha, tocar, digitar, enviar, pedidos, editando, dizer, falhar } = await abrir('estoquista');
  await ficha(FITA);
  tocar('prod-editar');
  await ate(async () => (await pedidos('FITA')).quantos);
  await (await pedidos('FITA')).aprovar();
  await ate(editando);
  const salvar = async () => {
    enviar('editar');
    await ate(() => editando()?.fase === 'conferir');
    // Set only after the review is reached, so that the refusal meets the save itself. It is set
    // anew for each call of `salvar`.
    falhar({
      tipo: 'recusar',
      status: 409,
      details: { reason: 'APPROVAL_INVALID' },
      caminho: `POST /v1/app/catalog/products/${FITA}`,
    });
    enviar('editar');
  };
  digitar('editar', { descricao: 'FITA' });
  await salvar();
  await ate(() => editando()?.fase === 'aguardando');
  // The person goes back before the manager decides. The approval below must then not send the
  // first description, FITA, on its own.
  tocar('ed-voltar');
  await ate(async () => (await pedidos('FITA')).quantos);
  await (await pedidos('FITA')).aprovar();
  digitar('editar', { descricao: 'FITA PRETA' });
  await salvar();
  await dizer('Produto salvo');
  // The second save was refused once as well, yet it ended as saved without a further decision,
  // and no request is left open.
  expect((await pedidos('FITA')).quantos).toBe(0);
});

test('a price that a save without an answer has raised, and that was lowered since, can be raised again', async () => {
  const { ficha, tocar, digitar, enviar, editando, dizer, falhar, casca, mudarPreco } = await abrir('dona');
  // `de` is the price the form must open with and `para` the one to save. With `responde` false
  // the answer gets lost, and the round ends at `falta` instead of at the notice.
  const mudar = async (de: string, para: string, responde = true) => {
    await ficha(FITA);
    tocar('prod-editar');
    await ate(editando);
    expect(editando()?.campos.preco).toBe(de);
    digitar('editar', { preco: para });
    enviar('editar');
    await ate(() => editando()?.fase === 'conferir');
    if (!responde) falhar({ tipo: 'perder', caminho: `POST /v1/app/catalog/products/${FITA}` });
    enviar('editar');
    await (responde ? dizer('Produto salvo') : ate(() => editando()?.falta));
    // Clears the notice; otherwise the next round's wait for "Produto salvo" would be met by this
    // old one.
    casca.aviso = null;
  };
  await mudar('12,90', '14,90', false);
  await mudar('14,90', '12,90');
  await mudar('12,90', '14,90', false);
  // The store has 12.90 again from here on, while the form below still opens with 14,90. The port
  // takes prices with a point, the form with a comma.
  await mudarPreco(FITA, '14.90', '12.90');
  // The form still has the price that the person was never told to be saved.
  await mudar('14,90', '14,90');
  await mudar('14,90', '15,00');
});

test('what a save without an answer has changed can be taken back at once', async () => {
  const { ficha, tocar, digitar, enviar, editando, dizer, falhar } = await abrir('dona');
  const editar = async () => {
    await ficha(FITA);
    tocar('prod-editar');
    await ate(editando);
  };
  const conferir = async (campos: Record<string, string>) => {
    digitar('editar', campos);
    enviar('editar');
    await ate(() => editando()?.fase === 'conferir');
  };
  await editar();
  const pacotes = editando()?.aps.length ?? 0;
  tocar('ed-mais');
  // Each package row has its own number `n`, which is part of its field names and also tells
  // `ed-tirar` which row to remove.
  const n = editando()?.aps.at(-1)?.n;
  await conferir({ preco: '14,90', [`ap-nome-${n}`]: 'CX 40', [`ap-fator-${n}`]: '40' });
  falhar({ tipo: 'perder', caminho: `POST /v1/app/catalog/products/${FITA}` });
  enviar('editar');
  await ate(() => editando()?.falta);
  tocar('ed-voltar');
  tocar('ed-tirar', String(n));
  // 12,90 is the price the edit began with, but the store has 14.90 by now. Compared with the old
  // data alone this would look like no change, and 14.90 would stay.
  await conferir({ preco: '12,90' });
  enviar('editar');
  await dizer('Produto salvo');
  await editar();
  expect(editando()).toMatchObject({ campos: { preco: '12,90' }, aps: { length: pacotes } });
});

test('what somebody else has changed since the review stays, or is shown before it is replaced', async () => {
  const { ficha, tocar, digitar, enviar, editando, dizer, mudarPreco } = await abrir('dona');
  const conferir = async (campos: Record<string, string>) => {
    await ficha(FITA);
    tocar('prod-editar');
    await ate(editando);
    digitar('editar', campos);
    enviar('editar');
    await ate(() => editando()?.fase === 'conferir');
  };
  // Only the description is changed here, so the other screen's price of 11.50 must survive the
  // save.
  await conferir({ descricao: 'FITA PRETA' });
  await mudarPreco(FITA, '12.90', '11.50');
  enviar('editar');
  await dizer('Produto salvo');

  await conferir({ preco: '14,00' });
  expect(editando()?.ficha).toMatchObject({ description: 'FITA PRETA', price: '11.50' });
  // Now both sides change the same field. The first submission replaces nothing: it shows 10.00 as
  // the current price and keeps the typed 14,00, and the second one goes through.
  await mudarPreco(FITA, '11.50', '10.00');
  enviar('editar');
  await ate(() => editando()?.falta);
  expect(editando()).toMatchObject({ fase: 'conferir', ficha: { price: '10.00' }, campos: { preco: '14,00' } });
  enviar('editar');
  await dizer('O caixa cobra o preço novo');
});

test('a new package whose answer got lost is not added a second time by the next save', async () => {
  const { ficha, tocar, digitar, enviar, editando, dizer, falhar } = await abrir('dona');
  await ficha(FITA);
  tocar('prod-editar');
  await ate(editando);
  const conferir = async () => {
    enviar('editar');
    await ate(() => editando()?.fase === 'conferir');
  };
  const quantas = editando()?.aps.length ?? 0;
  tocar('ed-mais');
  const n = editando()?.aps.at(-1)?.n;
  digitar('editar', { [`ap-nome-${n}`]: 'CX 40', [`ap-fator-${n}`]: '40', [`ap-preco-${n}`]: '480' });
  await conferir();
  falhar({ tipo: 'perder', caminho: `POST /v1/app/catalog/products/${FITA}` });
  enviar('editar');
  await ate(() => editando()?.falta);
  tocar('ed-voltar');
  // The new package is still in the form, so the next save has both this description and a package
  // that the store already has.
  digitar('editar', { descricao: 'FITA PRETA' });
  await conferir();
  enviar('editar');
  await dizer('Produto salvo');
  await ficha(FITA);
  tocar('prod-editar');
  await ate(editando);
  // One more than at the start; a package added twice would make it two more.
  expect(editando()?.aps).toHaveLength(quantas + 1);
});

/**
 * No price is given: the price check below expects 11.20 for this cost of 8, which is 40% more.
 */
const noCadastro = { descricao: 'SELANTE', custo: '8' };

test('a product that is registered in the middle of a count is in the store once, and counted once', async () => {
  const { tocar, digitar, enviar, casca, falhar, cadastrando } = await abrir('dona');
  tocar('scan-contagem');
  await ate(() => casca.sub?.t === 'setores' && casca.sub.lista.fase === 'pronta');
  tocar('setor', 'ferragens');
  const contagem = () => (casca.sub?.t === 'contagem' ? casca.sub.c : null);
  await ate(contagem);
  // Kept in a variable because the registration form takes the place of the count in `casca.sub`,
  // while the result is checked on this same object at the end.
  const c = contagem();
  enviar('codigo-coleta', NOVO);
  // Strictly null: the code was read and has no product. While there is no reading yet, the
  // expression is undefined.
  await ate(() => c?.lido?.produto === null);
  // The store tells late which product has the code: by then it is this new one.
  falhar({ tipo: 'demorar', ms: 150, caminho: '/v1/app/collect/code-owner' });
  tocar('cadastrar', NOVO);
  digitar('cadastro', { ...noCadastro, ncm: '32141010', origem: '0' });
  for (const passo of [1, 2]) {
    enviar('cadastro');
    expect(cadastrando()?.passo).toBe(passo + 1);
  }
  falhar({ tipo: 'perder', caminho: '/v1/app/collect/products' });
  enviar('cadastro');
  await ate(() => cadastrando()?.falta);
  // The answer to the registration tells all that the count needs.
  falhar({ tipo: 'calar', caminho: '/v1/app/collect/product', vezes: 'sempre' });
  // Longer than the 150 ms delay above, so the late answer about the code arrives before the
  // person sends again.
  await new Promise(r => setTimeout(r, 200));
  enviar('cadastro');
  enviar('cadastro');
  // The page does not end before the product is counted.
  await nadaEmCurso();
  expect(casca.aviso?.texto).toBe(
    'SELANTE cadastrado · SKU 002054 e contado. O resto da ficha fica na Dervona › Produtos.',
  );
  expect(c?.contadas.produtos).toMatchObject([{ descricao: 'SELANTE', qtd: 1 }]);
});

test('the price check shows the product that was registered from there', async () => {
  const { tocar, digitar, enviar, casca, cadastrando } = await abrir('dona');
  tocar('scan-precos');
  enviar('codigo-coleta', NOVO);
  // Gives null while the count is busy, so waiting for it ends only on a finished reading.
  const lido = () => (casca.sub?.t === 'contagem' && !casca.sub.c.ocupada ? casca.sub.c.lido : null);
  await ate(lido);
  tocar('cadastrar', NOVO);
  digitar('cadastro', { ...noCadastro, ncm: '32141010', origem: '0' });
  for (const _ of [1, 2, 3, 4]) {
    // A form that has closed also passes this wait, because `cadastrando()` is null then.
    await ate(() => !cadastrando()?.ocupado);
    enviar('cadastro');
  }
  await ate(() => casca.aviso);
  expect(casca.aviso?.texto).toContain('SELANTE cadastrado · SKU 002054. O resto');
  expect(lido()?.produto).toMatchObject({ descricao: 'SELANTE', preco: '11.20' });
});

test('what was suggested for a code that was read by mistake goes when the next code is read', async () => {
  const { ficha, tocar, digitar, enviar, casca, cadastrando } = await abrir('dona');
  await ficha(FITA);
  tocar('prod-cadastrar');
  enviar('cad-codigo', NOVO);
  await ate(() => cadastrando()?.campos.ncm);
  digitar('cadastro', { descricao: 'SELANTE' });
  enviar('cad-codigo', 'SEL-1');
  // What the person typed stays; the `ncm`, which came from the suggestion for the first code, is
  // emptied.
  expect(cadastrando()?.campos).toMatchObject({ codigo: 'SEL-1', descricao: 'SELANTE', ncm: '' });
  // The notice about the suggestion goes too.
  tocar('cancelar-cadastro');
  expect(casca.aviso).toBeNull();
});

test('the product that has the code is shown at any step, and a person who has left the form is told how it ended', async () => {
  const { ficha, tocar, digitar, enviar, casca, falhar, cadastrando, dizer } = await abrir('dona');
  await ficha(FITA);
  const volta = casca.sub;
  tocar('prod-cadastrar');
  // The 50 ms let the person reach step 3 before the store names the owner of the code, and the
  // form then goes back to step 1.
  falhar({ tipo: 'demorar', ms: 50, caminho: '/v1/app/collect/code-owner' });
  digitar('cadastro', { ...noCadastro, codigo: '2000002005001', ncm: '32141010', origem: '0' });
  enviar('cadastro');
  enviar('cadastro');
  expect(cadastrando()?.passo).toBe(3);
  await ate(() => cadastrando()?.falta);
  const dono = { sku: '000105', descricao: 'PREGO 17X27 COM CABEÇA' };
  expect(cadastrando()).toMatchObject({ passo: 1, falta: dono });
  enviar('cad-codigo', '2000002005001');
  expect(cadastrando()?.falta).toMatchObject(dono);

  digitar('cadastro', { codigo: 'SEL-1' });
  for (const _ of [1, 2, 3, 4]) {
    await ate(() => !cadastrando()?.ocupado);
    enviar('cadastro');
  }
  tocar('cancelar-cadastro');
  // The form for the next product is empty while the first one is still on its way to the store.
  tocar('prod-cadastrar');
  expect(cadastrando()).toMatchObject({ passo: 1, campos: { codigo: '' } });
  digitar('cadastro', { codigo: 'SEL-2' });
  await dizer('SELANTE cadastrado');
  // Leaves the form without cancelling it, so its draft is kept: SEL-2 is there again afterwards,
  // untouched by the end of the first registration.
  casca.sub = volta;
  tocar('prod-cadastrar');
  expect(cadastrando()?.campos.codigo).toBe('SEL-2');
  tocar('cancelar-cadastro');
  expect(casca.sub).toMatchObject({ t: 'modulo', m: { query: { id: FITA } } });
});

test('"Cadastrar" registers the product also if the person goes to another tab while the store is slow', async () => {
  const { ficha, tocar, digitar, enviar, casca, falhar, cadastrando, dizer } = await abrir('dona');
  await ficha(FITA);
  falhar({ tipo: 'demorar', ms: 100, caminho: '/v1/app/collect/initial-stock' });
  tocar('prod-cadastrar');
  digitar('cadastro', { ...noCadastro, codigo: 'SEL-1', ncm: '32141010', origem: '0' });
  for (const _ of [1, 2, 3]) enviar('cadastro');
  expect(cadastrando()?.ocupado).toBe('esperando');
  // Leaves while the form is still waiting for the delayed answer; the registration must go on
  // without its screen.
  casca.sub = null;
  await dizer('SELANTE cadastrado');
});

test('back from the camera the edit shows the photo that the store has, also when the answer to it got lost', async () => {
  const { ficha, tocar, casca, editando, opcoes, fotos } = await abrir('dona');
  // An `EventTarget` can be constructed and listened to like a worker, but does no work and sends
  // no messages.
  vi.stubGlobal('Worker', EventTarget);
  Object.assign(opcoes, { cameraDeFoto: {} });
  const semFoto = 'centro-p-000101';
  await ficha(semFoto);
  tocar('prod-editar');
  await ate(editando);
  // Kept because the camera takes the place of the edit in `casca.sub`, and `editando()` gives
  // null meanwhile.
  const e = editando();
  expect(e?.foto?.tem).toBe(false);
  tocar('fp-ficha');
  await ate(() => casca.sub?.t === 'foto');
  const imageBase64 = btoa('\xff\xd8\xff foto');
  await (await fotos?.())?.gravar(semFoto, { contentType: 'image/jpeg', imageBase64 });
  // The photo is in the store, but null is what the camera hands back. The edit has to ask the
  // store to learn of it.
  if (casca.sub?.t === 'foto') casca.sub.aoSalvar(null);
  await ate(() => e?.foto?.tem);
  expect(e?.foto?.url).toContain(imageBase64);
});
