/*
 * Taps through the photo screens as a person would, and checks the step, the notice and the calls
 * that follow. Picture treatment is a mock, and so are the saves and the product lists, which lets
 * a test hold an answer back and decide what happens before it comes. The last test has no screen:
 * it sends photos to a local store through the port that signing in gives.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { criarLojaLocal } from '../../../loja-local/index';
import { assentar, contextoDeTeste, tocarEm } from '../../casca/contexto-de-teste';
import { nadaEmCurso } from '../../kit/em-curso';
import { entrarNaLoja } from '../../porta/loja-de-teste';
import type { ResultadoDaPorta } from '../../porta/resultado';
import type { PortaDasFotos } from './contrato';
import type { FotoTratada } from './fundo.worker';

const JPEG = btoa('\xff\xd8\xff foto');
/**
 * By default a photo that can be saved. A test overrides one field to reach another branch, such
 * as `base64: null` for a photo that is too large.
 */
const foto = (mudanca: Partial<FotoTratada> = {}): FotoTratada => {
  return { antes: '', depois: '', miniatura: '', base64: JPEG, avaliacao: 'BOA', ...mudanca };
};
const fotografar = vi.fn<() => Promise<FotoTratada>>();
// The mock replaces the module that `camera.ts` imports, so no worker starts. The screens are
// imported after it with `await import`, when `fotografar` already exists.
vi.mock('./tratador', () => ({ criarTratadorDeFoto: () => ({ preparar() {}, andamento: () => null, fotografar }) }));
// The shutter compares the video's `readyState` with this constant, which does not exist outside a
// browser. The fake video in `abrir` reports 4, which is not below 2, so a tap takes a picture.
vi.stubGlobal('HTMLMediaElement', { HAVE_CURRENT_DATA: 2 });
const { criarFotoProduto } = await import('./fotos');

const CAFE = { productId: 'p1', sku: '000101', descricao: 'CAFÉ', unidade: 'UN', codigo: '2000001001011' };
const linha = (n: number) => ({
  productId: `p${n}`,
  sku: `00010${n}`,
  description: `P${n}`,
  unit: 'un',
  barcode: null,
});

// Also drops answers that an earlier test queued and did not use; otherwise they would turn up in
// the next one.
beforeEach(() => {
  fotografar.mockReset().mockResolvedValue(foto());
});

const abrir = () => {
  const ctx = contextoDeTeste();
  const { casca } = ctx;
  // Every selector finds this same object, which stands for the `<video>` with a picture ready.
  Object.assign(ctx.raiz, { querySelector: () => ({ readyState: 4 }) });
  Object.assign(ctx.opcoes, { cameraDeFoto: { abrir: async () => {}, fechar() {} } });
  const gravar = vi.fn<PortaDasFotos['gravar']>(async () => ({ ok: true, data: null }));
  // Page 1 holds p1 and p3, page 2 holds p2 and p4: no product is on both, so the ids tell which
  // page is drawn.
  const semFoto = vi.fn<PortaDasFotos['semFoto']>(async page => {
    const contas = { pages: 2, total: 9, withPhoto: 5, missing: 4 };
    return { ok: true, data: { items: [linha(page), linha(page + 2)], page, ...contas } };
  });
  const buscarProdutos = vi.fn(async () => [CAFE]);
  const porta: PortaDasFotos = { gravar, semFoto, ler: vi.fn(), tirar: vi.fn() };
  const controle = criarFotoProduto({ ...ctx, porta, buscarProdutos });
  const tocar = tocarEm(controle);
  // False when no photo screen is open, otherwise the current step.
  const passo = () => casca.sub?.t === 'foto' && casca.sub.passo;
  return { ...ctx, controle, tocar, passo, gravar, semFoto, buscarProdutos };
};

test('the person is told what became of a save, also on another screen', async () => {
  const { controle, tocar, casca, gravar } = abrir();
  const salvar = async (resposta: ResultadoDaPorta<unknown>) => {
    let responder: (r: ResultadoDaPorta<unknown>) => void = () => {};
    // The promise runs its function at once, so `responder` is set before the first tap and the
    // test can answer when it likes.
    gravar.mockReturnValueOnce(new Promise(r => (responder = r)));
    const salva = vi.fn();
    controle.abrirCamera(CAFE, salva);
    await tocar('fp-disparo');
    await tocar('fp-usar');
    // The second tap on save and the tap on back both come while the photo is being sent, and both
    // must do nothing. That is why the photo screen is still open below.
    await tocar('fp-usar');
    await tocar('fp-voltar');
    expect(casca.sub?.t).toBe('foto');
    // Puts the person on another screen before the answer comes. The result then has to appear as
    // a notice with the product's name, as there is no step left to show it in.
    casca.sub = null;
    responder(resposta);
    await assentar();
    return [casca.aviso?.texto, salva.mock.calls.length];
  };
  const recusa = { ok: false, motivo: 'Sem internet.' } as const;
  expect(await salvar(recusa)).toEqual(['CAFÉ: Sem internet.', 0]);
  expect(await salvar({ ok: true, data: null })).toEqual(['CAFÉ: foto salva.', 1]);
  // Two saves with two taps each make two calls, not four.
  expect(gravar).toHaveBeenCalledTimes(2);
});

test('photos of a product are sent one after the other, also while the person leaves the app', async () => {
  const { controle, tocar, casca, gravar } = abrir();
  const respostas: ((r: ResultadoDaPorta<unknown>) => void)[] = [];
  // Keeps the answers open in the order of the calls, so the length of the list is also the number
  // of saves that were sent.
  gravar.mockImplementation(() => new Promise(r => respostas.push(r)));
  const enviar = async () => {
    controle.abrirCamera(CAFE, () => {});
    await tocar('fp-disparo');
    await tocar('fp-usar');
    casca.sub = null;
  };
  await enviar();
  await enviar();
  // The second save waits in `envios` for the first, so the port has seen only one call.
  expect(gravar).toHaveBeenCalledTimes(1);
  const saiu = vi.fn();
  void nadaEmCurso().then(saiu);
  respostas[0]?.({ ok: true, data: null });
  await assentar();
  expect(gravar).toHaveBeenCalledTimes(2);
  // The first answer lets the second save go out. Work is still in progress then, so whoever waits
  // before leaving the app must go on waiting.
  expect(saiu).not.toHaveBeenCalled();
  respostas[1]?.({ ok: true, data: null });
  await vi.waitFor(() => expect(saiu).toHaveBeenCalled());
});

test('a photo whose answer got lost is told as uncertain when the person leaves, and as saved after another try', async () => {
  const { controle, tocar, gravar } = abrir();
  const perdida = { ok: false, motivo: 'A loja não respondeu.', talvezFeita: true } as const;
  const salva = vi.fn();
  // In the first round the person leaves after the lost answer, and the opener hears null. In the
  // second they save again and it succeeds, which clears the doubt: the opener hears the photo
  // once, with no null after it.
  for (const depois of [null, 'fp-usar']) {
    gravar.mockResolvedValueOnce(perdida);
    controle.abrirCamera(CAFE, salva);
    await tocar('fp-disparo');
    await tocar('fp-usar');
    await tocar(depois ?? 'fp-voltar');
  }
  expect(salva.mock.calls).toEqual([[null], [expect.objectContaining({ base64: JPEG })]]);
});

test('a photo that comes after the person has left is dropped, and one that cannot be saved is not offered', async () => {
  const { controle, tocar, passo } = abrir();
  let chegar: (f: FotoTratada) => void = () => {};
  fotografar.mockReturnValueOnce(new Promise(r => (chegar = r)));
  controle.abrirCamera(CAFE, () => {});
  await tocar('fp-disparo');
  expect(passo()).toEqual({ t: 'tratando' });
  await tocar('fp-voltar');
  controle.abrirCamera({ ...CAFE, productId: 'p2' }, () => {});
  // The late photo belongs to the screen that was left. It may change neither the step nor the
  // error of the camera that is now open for p2.
  chegar(foto());
  await assentar();
  expect(passo()).toMatchObject({ t: 'camera', erro: null });

  // Judged good but without data to send: `passoDaFoto` throws, and the person is back at the
  // camera with the error.
  fotografar.mockResolvedValueOnce(foto({ base64: null }));
  await tocar('fp-disparo');
  expect(passo()).toMatchObject({ t: 'camera', erro: 'Não foi possível tratar a foto. Tente de novo.' });
  fotografar.mockResolvedValueOnce(foto({ avaliacao: 'BORDAS' }));
  await tocar('fp-disparo');
  // Saving counts only in the step `resultado`, so this tap leaves the bad photo where it is.
  await tocar('fp-usar');
  expect(passo()).toMatchObject({ t: 'ruim' });
});

test('the drive marks the photographed products, and finds a code on its page or in the store', async () => {
  const { controle, tocar, casca, opcoes, ligada, passo, semFoto, buscarProdutos } = abrir();
  // One entry for each tap on `fp-bipar`, in order: found, not in the store, search failed, not a
  // product code, and reading given up.
  const lidos = ['2000001001011', '7891000100103', '7891000100103', 'https://x.example', null];
  Object.assign(opcoes, { camera: { ler: async () => lidos.shift() } });
  const modulo = { module: 'products', query: {}, view: { productEdit: { permissao: 'DIRETO' } } };
  Object.assign(casca, { sub: { t: 'modulo', m: modulo } });
  expect(ligada('produto.alterar')).toBe(true);
  await tocar('fp-mutirao');
  const desenhado = () => (casca.sub?.t === 'mutirao' ? controle.tela(casca.sub).corpo : '');
  // Picks item ids and state labels in the order they are drawn, so the comparison covers the
  // order of the list too.
  const situacoes = () => desenhado().match(/>(Feita|Sem foto)<|fp-item:\w+/g);

  await tocar('fp-item', 'p3');
  await tocar('fp-disparo');
  await tocar('fp-usar');
  // The photographed p3 now stands before p1, although the page lists p1 first.
  expect(situacoes()).toEqual(['fp-item:p3', '>Feita<', 'fp-item:p1', '>Sem foto<']);
  semFoto.mockResolvedValueOnce({ ok: false, motivo: 'Sem internet.' });
  await tocar('fp-pagina', '2');
  expect(casca.aviso?.texto).toBe('Sem internet.');
  // The same page is asked for again after the failure; when it comes, the old notice goes.
  await tocar('fp-pagina', '2');
  expect(casca.aviso).toBe(null);
  expect(situacoes()).toEqual(['fp-item:p2', '>Sem foto<', 'fp-item:p4', '>Sem foto<']);

  await tocar('fp-bipar');
  expect([casca.sub?.t, passo()]).toMatchObject(['foto', { t: 'camera' }]);
  await tocar('fp-voltar');
  buscarProdutos.mockResolvedValueOnce([]);
  await tocar('fp-bipar');
  expect(casca.aviso?.texto).toBe('Código 7891000100103 não encontrado na loja.');
  // The search failed, which is no proof that the store does not have the product.
  buscarProdutos.mockRejectedValueOnce(new TypeError('Failed to fetch'));
  await tocar('fp-bipar');
  expect(casca.aviso?.texto).toBe('Não foi possível consultar a loja. Tente de novo.');
  await tocar('fp-bipar');
  expect(casca.aviso?.texto).toContain('Este código não é de produto.');
  await tocar('fp-bipar');
  expect([casca.aviso, casca.sub?.t]).toEqual([null, 'mutirao']);
});

test('a photo of an earlier drive that is saved late counts as done in the open one', async () => {
  const { controle, tocar, casca, gravar, semFoto } = abrir();
  const modulo = { t: 'modulo', m: { module: 'products', query: {}, view: { productEdit: { permissao: 'DIRETO' } } } };
  Object.assign(casca, { sub: modulo });
  await tocar('fp-mutirao');
  await tocar('fp-item', 'p3');
  await tocar('fp-disparo');
  let salvar: (r: ResultadoDaPorta<unknown>) => void = () => {};
  gravar.mockReturnValueOnce(new Promise(r => (salvar = r)));
  await tocar('fp-usar');
  // Leaves while the save is still open, then starts a second drive.
  Object.assign(casca, { sub: modulo });
  // The new drive's list never arrives, so the label `Feita` can come only from the late save.
  semFoto.mockReturnValueOnce(new Promise(() => {}));
  await tocar('fp-mutirao');
  salvar({ ok: true, data: null });
  await assentar();
  expect(casca.sub?.t === 'mutirao' && controle.tela(casca.sub).corpo).toContain('>Feita<');
});

test('the store takes photos of products, and says why it refuses another file', async () => {
  const porta = await (await entrarNaLoja(criarLojaLocal(), 'dona')).familias.fotos?.();
  const id = 'centro-p-000101';
  const enviar = async (imageBase64: string, contentType = 'image/jpeg') => {
    const r = await porta?.gravar(id, { imageBase64, contentType });
    return r?.ok ? 'ok' : r?.motivo;
  };
  expect(await porta?.ler(id)).toMatchObject({ motivo: 'A foto não existe mais neste produto: atualize a ficha.' });
  expect(await enviar(btoa('<svg>'))).toBe('A foto não foi aceita: use JPG, PNG ou WEBP.');
  // Base64 uses 4 characters for 3 bytes, so this text stands for roughly 135,000 bytes.
  expect(await enviar(JPEG.padEnd(180_004, 'A'))).toBe('A foto é grande demais: use uma imagem menor.');
  expect(await enviar(JPEG)).toBe('ok');
  expect(await porta?.ler(id)).toEqual({ ok: true, data: { contentType: 'image/jpeg', imageBase64: JPEG } });
  expect(await porta?.gravar('nenhum', { imageBase64: JPEG, contentType: 'image/jpeg' })).toMatchObject({
    codigo: 'PRODUCT_NOT_FOUND',
    motivo: expect.stringContaining('alterado em outro computador'),
  });
  // A page that is not a number or lies below 1 becomes page 1, and a fraction is cut: 2.7 gives
  // 2.
  const paginas = await Promise.all([porta?.semFoto(Number.NaN), porta?.semFoto(-3), porta?.semFoto(2.7)]);
  expect(paginas.map(p => p?.ok && p.data.page)).toEqual([1, 1, 2]);
  expect(await porta?.tirar(id)).toMatchObject({ ok: true });
  // The product still exists, so the code names the photo and not the product.
  expect(await porta?.ler(id)).toMatchObject({ codigo: 'PHOTO_NOT_FOUND' });
});
