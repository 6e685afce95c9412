/*
 * Takes the customers' form through whole journeys: open a record, type, save, lose an answer, try
 * again. `abrir` makes a store for the test, logs one person in and returns helpers for taps,
 * typing and injected faults, with a second session for the manager. Each test then opens a
 * record, on its own or through a helper, and goes on from there. The handlers return before their
 * requests end, so a test waits for a state or a message before it relies on the outcome. A fault
 * has to be set before the action that it must hit.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { criarLojaLocal } from '../../../loja-local/index';
import { contextoDeTeste } from '../../casca/contexto-de-teste';
import type { Campo } from '../../casca/contrato';
import { criarControles } from '../../casca/controles';
import { nadaEmCurso } from '../../kit/em-curso';
import { mudou } from '../../kit/em-dia';
import { entrarNaLoja } from '../../porta/loja-de-teste';
import type { Campos } from './estado';

// These tests use the real port and the local store, and compare what the person is told with what the store has.

vi.mock('../../kit/espera', () => ({ espera: () => new Promise(r => setTimeout(r, 1)) }));
beforeEach(() => {
  vi.stubGlobal('scrollTo', vi.fn());
  vi.stubGlobal('addEventListener', vi.fn());
});

/** Waits up to 15 s: the machine that runs the tests may be busy. */
const ate = <T>(feito: () => T) => vi.waitUntil(feito, { timeout: 15_000 });

/**
 * Both must exist in the local store. The tests edit the first one's record and ask for a photo of
 * the second.
 */
const [ZILDA, HELIO] = ['centro-c-00002', 'centro-c-00003'];
const CADASTRO = '/v1/app/customers';
const FOTO = 'data:image/jpeg;base64,Zm90bw==';

/**
 * Builds one person's session on a new store, with a fake camera and fake page elements, so that a
 * test sees no data saved by another.
 */
const abrir = async (para: string) => {
  const local = criarLojaLocal();
  const porta = await entrarNaLoja(local, para);
  const ctx = contextoDeTeste();
  const { casca } = ctx;
  Object.assign(casca, { pessoa: await porta.pessoa() });
  Object.assign(ctx.opcoes, {
    cameraDeFoto: {
      abrir: async () => {},
      tirar: async () => FOTO,
      fechar() {},
      lado: () => 'TRASEIRA',
      temLanterna: () => false,
    },
  });
  Object.assign(ctx.raiz, { querySelector: () => ({ scrollIntoView() {}, focus() {}, remove() {} }) });
  const { controles, todos } = criarControles(ctx, porta, '');
  // A redraw mounts only the modules' control. The form is mounted when a test calls `montar`,
  // which lets the test choose the moment at which the form is read again.
  vi.mocked(ctx.desenhar).mockImplementation(() => controles.modulos?.pronto?.montar());
  // Has the customers' control loaded before the test starts, so that the first tap doesn't depend
  // on how long that takes.
  controles.clientes?.emSilencio(() => {});
  await ate(() => controles.clientes?.pronto);

  const clientes = async (q: string) =>
    (await (await porta.familias.modulos?.())?.consultarModulo('customers', { q }))?.sections[0]?.items ?? [];
  // Gives back the record's `customerEdit` once the module is no longer busy, so a test can check
  // phone, address, limit and version on the result. For a person who gets no `customerEdit` the
  // wait runs into its time limit.
  const ficha = async (id: string) => {
    controles.modulos?.com(k => k.abrir('customers', { id }));
    return ate(() => casca.sub?.t === 'modulo' && !casca.sub.m.ocupada && casca.sub.m.view?.customerEdit);
  };
  const form = () => (casca.sub?.t === 'cliente' ? casca.sub.e : null);
  // The controls are asked in turn, and the first that takes the action ends the search.
  const tocar = (acao: string, arg?: string) => todos().some(k => k.clique?.(acao, arg));
  const digitar = (campos: Partial<Campos>) => {
    for (const [name, value] of Object.entries(campos))
      todos().some(k => k.digitar?.({ name, value, removeAttribute() {} } as unknown as Campo, 'cliente'));
  };
  // Types the given fields and submits, without waiting for the save. Called with nothing, it
  // sends the form again as it stands.
  const salvar = (campos: Partial<Campos> = {}) => {
    digitar(campos);
    todos().some(k => k.enviar?.('cliente', () => '', {} as HTMLFormElement, null));
  };

  const autorizar = (name: string) => todos().some(k => k.mudar?.({ name, checked: true } as HTMLInputElement, ''));
  /** Opens the form of a new customer, and takes their photo. */
  const fotografarNovo = async () => {
    // The button for a new customer stands on the list, so the way there is to open a record and
    // go back.
    await ficha(ZILDA);
    tocar('mod-voltar');
    await ate(() => casca.sub?.t === 'modulo' && casca.sub.m.view?.customerCreate);
    tocar('cli-cadastrar');
    autorizar('cli-autorizou');
    tocar('cli-foto-abrir');
    tocar('cli-foto-tirar');
    await ate(() => form()?.foto);
  };

  // A second session on the same store: it decides on requests, and changes data behind the form's
  // back.
  const gerente = await entrarNaLoja(local, 'gerente');
  // The request appears some time after the save was started, so this asks again until there is
  // one. It has no time limit of its own; that of the test applies.
  const decidir = async (decisao: 'APROVAR' | 'RECUSAR') => {
    const daqui = () => gerente.pedidos().then(todos => todos.filter(p => p.acao === 'CUSTOMER_EDIT'));
    let [pedido] = await daqui();
    while (!pedido) [pedido] = await daqui();
    await gerente.decidir(pedido.requestId, decisao, null);
    return pedido;
  };
  // `falhar` and `pedirFoto` come from the local store's own controls, spread in here.
  return {
    ...local.controle,
    casca,
    clientes,
    ficha,
    form,
    tocar,
    digitar,
    salvar,
    autorizar,
    fotografarNovo,
    /** What the shell does for the form after each redraw. */
    montar: () => controles.clientes?.pronto?.montar?.(),
    avisar: (pedido: string) => controles.avisos.abrirDestino({ tipo: 'foto-cliente', id: pedido }),
    /** Waits until the status line says this. */
    dizer: (texto: string) => ate(() => casca.aviso?.texto.includes(texto)),
    /** Waits until the form shows this error and can be changed again. */
    errar: (texto: string) => ate(() => form()?.fase === 'editar' && form()?.erro?.frase.includes(texto)),
    decidir,
    gerente,
    /** Waits for the writes that a page must finish before it ends. */
    acabar: nadaEmCurso,
  };
};

test('a registration whose answer got lost, corrected and sent again, makes one customer', async () => {
  const { clientes, casca, form, ficha, tocar, salvar, falhar, errar, dizer } = await abrir('dona');
  await ficha(ZILDA);
  tocar('mod-voltar');
  await ate(() => casca.sub?.t === 'modulo' && casca.sub.m.view?.customerCreate);
  tocar('cli-cadastrar');
  // With `perder` the store does the work and only the answer is lost, so the customer exists
  // although the form shows an error.
  falhar({ tipo: 'perder', caminho: CADASTRO });
  salvar({ nome: 'TEREZA QUADROS' });
  // A second press while the first save is still under way must not register the customer twice.
  salvar();
  await errar('A loja não respondeu');
  // The repeat is refused because of the hour: that says nothing about the first try, which may be done.
  falhar({ tipo: 'recusar', status: 403, details: { access: 'OUT_OF_HOURS' }, caminho: CADASTRO });
  salvar({ telefone: '92991110000' });
  await errar('Fora do seu horário');
  salvar();
  await dizer('Cliente cadastrado por Maria');
  // Taking two results checks both things at once: the corrected phone number reached the
  // customer, and there is no second one.
  const [tereza, outra] = await clientes('tereza quadros');
  expect([tereza?.subtitle, outra]).toEqual([expect.stringContaining('(92) 99111-0000'), undefined]);
  expect(form()).toBeNull();
});

test('the photo of a new customer is saved too, also after the store has refused an earlier try', async () => {
  const { fotografarNovo, ficha, form, tocar, salvar, falhar, errar, dizer, clientes } = await abrir('dona');
  await fotografarNovo();
  falhar({ tipo: 'perder', caminho: CADASTRO });
  salvar({ nome: 'TEREZA QUADROS' });
  await errar('A loja não respondeu');
  // This document belongs to another customer, so the store refuses the try. Clearing it lets the
  // next save through, and the photo must still go along.
  salvar({ documento: '529.982.247-25' });
  await errar('Já existe um cliente com este CPF/CNPJ');
  salvar({ documento: '' });
  await dizer('Cliente salvo por Maria');
  const [tereza] = await clientes('tereza quadros');
  await ficha(tereza?.id ?? '');
  tocar('cli-editar');
  // `naLoja` shows that the photo came from the store, not from what the camera left in the form.
  await ate(() => form()?.foto?.naLoja);
});

test('after a registration without an answer "Cancelar" shows the list, also while the store is silent', async () => {
  const { ficha, casca, tocar, salvar, falhar, errar } = await abrir('dona');
  await ficha(ZILDA);
  tocar('mod-voltar');
  const lista = () => (casca.sub?.t === 'modulo' && casca.sub.m.view?.customerCreate ? casca.sub.m.view : null);
  await ate(lista);
  tocar('cli-cadastrar');
  // Without a path the silence covers all requests, so the list can't be fetched again.
  falhar({ tipo: 'calar', vezes: 'sempre' });
  salvar({ nome: 'TEREZA QUADROS' });
  await errar('A loja não respondeu');
  tocar('cli-cancelar');
  // There is no wait here on purpose: the list has to be there as soon as the tap returns.
  expect(lista()).not.toBeNull();
});

test('after "Cancelar" on a save without an answer, the form opens with what the store has now', async () => {
  const { ficha, form, casca, tocar, salvar, falhar, errar, dizer, gerente } = await abrir('dona');
  const outro = await gerente.familias.clientes?.();
  const editar = async () => {
    await ate(() => casca.sub?.t === 'modulo' && casca.sub.m.view?.customerEdit);
    tocar('cli-editar');
  };
  await ficha(ZILDA);
  await editar();
  falhar({ tipo: 'perder', caminho: `${CADASTRO}/${ZILDA}` });
  salvar({ referencia: 'Casa azul' });
  await errar('A loja não respondeu');
  tocar('cli-cancelar');
  await editar();
  expect(form()?.campos.referencia).toBe('Casa azul');
  // The lost save had raised the version to 2, so the manager's change is accepted. The open form
  // still holds 2, which is now out of date, and its next save is refused.
  expect(await outro?.salvar(ZILDA, { expectedVersion: 2, phone: '9236334410' }, undefined)).toMatchObject({
    ok: true,
  });
  salvar({ referencia: 'Casa verde' });
  await errar('Este cadastro mudou em outro lugar.');
  tocar('cli-cancelar');
  await editar();
  salvar({ referencia: 'Casa verde' });
  await dizer('Cliente salvo por Maria');
  // Both changes must survive: the manager's phone number and the reference typed after the form
  // was opened anew.
  expect(await ficha(ZILDA)).toMatchObject({ phone: '9236334410', address: { reference: 'Casa verde' } });
});

test('after a save without an answer the credit data are still there, with what was typed', async () => {
  const { ficha, form, tocar, salvar, falhar, errar, montar } = await abrir('dona');
  await ficha(ZILDA);
  tocar('cli-editar');
  const perfil = await ate(() => form()?.perfil);
  falhar({ tipo: 'calar', vezes: 'sempre' });
  salvar({ telefone: '92991110000' });
  await errar('A loja não respondeu');
  // The form is read again, in vain.
  montar();
  // Nothing visible marks the end of a read that fails, so a fixed pause stands in for it.
  await new Promise(r => setTimeout(r, 100));
  // `toBe` asks for the very same object: the failed read must not have replaced it, not even by
  // an equal one.
  expect(form()?.perfil).toBe(perfil);
});

test('an older answer brings back neither the former photo nor a credit that was blocked since', async () => {
  const { ficha, form, tocar, autorizar, falhar, montar } = await abrir('dona');
  await ficha(ZILDA);
  tocar('cli-editar');
  await ate(() => form()?.bloqueio && form()?.perfil);
  // Both reads are held back 300 ms, so their answers come in after the new photo and the block,
  // and tell of the time before them.
  for (const qual of ['credit-profile', 'credit-block'])
    falhar({ tipo: 'atrasar', ms: 300, caminho: `GET /v1/customers/${ZILDA}/${qual}` });
  // Marks the customers' data as changed, so that the following `montar` reads them again.
  mudou('clientes');
  montar();
  autorizar('cli-autorizou');
  tocar('cli-foto-abrir');
  tocar('cli-foto-tirar');
  tocar('cli-cred-bloquear');
  await ate(() => form()?.foto && form()?.bloqueio?.blocked);
  montar();
  // Longer than the 300 ms of the delay, so the late answers are in before the check.
  await new Promise(r => setTimeout(r, 500));
  expect(form()).toMatchObject({ foto: { naLoja: true }, bloqueio: { blocked: true } });
});

test('a late address leaves what was typed meanwhile', async () => {
  const { ficha, form, tocar, digitar, falhar } = await abrir('dona');
  await ficha(ZILDA);
  tocar('cli-editar');
  falhar({ tipo: 'demorar', ms: 20, caminho: '/v1/address/cep/69057035' });
  // The postal code starts the lookup, and the street is typed before its answer comes. The
  // district, which nobody typed, then shows that the answer has arrived.
  digitar({ cep: '69057-035', rua: 'Vila do Rio Javari' });
  await ate(() => form()?.campos.bairro === 'Vieiralves');
  expect(form()?.campos.rua).toBe('Vila do Rio Javari');
});

test('one approval serves the data and the limit, and a save that has to be repeated', async () => {
  const { ficha, form, tocar, salvar, falhar, errar, dizer, decidir } = await abrir('estoquista');
  await ficha(ZILDA);
  tocar('cli-editar');
  // Only the limit's answer is lost. The data go first, which is why the error below says that
  // they were saved.
  falhar({ tipo: 'perder', caminho: `${CADASTRO}/${ZILDA}/purchase-limit` });
  salvar({ referencia: 'Casa azul', limite: '700' });
  expect(await decidir('APROVAR')).toMatchObject({
    valor: '700.00',
    motivo: 'Editar o cadastro de Dona Zilda Ferreira: endereço; limite R$ 700,00',
  });
  await errar('Os dados foram salvos. A loja não respondeu');
  // No second decision follows, so this repeat has to succeed with the approval already given.
  // Version 2 below shows that the record was raised only once.
  salvar();
  await dizer('Cliente salvo por Tainá Barbosa (pelo App).');
  expect(await ficha(ZILDA)).toMatchObject({
    address: { reference: 'Casa azul' },
    limit: { amount: '700.00' },
    version: 2,
  });

  tocar('cli-editar');
  salvar({ limite: '900' });
  await decidir('RECUSAR');
  await errar('A alteração não foi aprovada. Nada foi salvo.');
  // The person leaves the form before the manager answers: the approval comes too late, and nothing is saved.
  salvar({ limite: '950' });
  // Cancelling has to happen while the form waits for the manager, so the test makes sure of that
  // phase first.
  await ate(() => form()?.fase === 'aguardando');
  tocar('cli-cancelar');
  await decidir('APROVAR');
  // That nothing is saved can't be waited for, so the late approval gets 100 ms to do harm.
  await new Promise(r => setTimeout(r, 100));
  expect(await ficha(ZILDA)).toMatchObject({ limit: { amount: '700.00' } });
});

test('a save goes on to its end while the person goes elsewhere, or logs out', async () => {
  const { ficha, form, casca, tocar, salvar, falhar, acabar } = await abrir('dona');
  await ficha(ZILDA);
  tocar('cli-editar');
  await ate(() => form()?.perfil);
  // The delay keeps the save under way while the next lines try to leave.
  falhar({ tipo: 'demorar', ms: 50, caminho: `${CADASTRO}/${ZILDA}` });
  salvar({ telefone: '9236334410', 'cred-dia': '20' });
  tocar('cli-cancelar');
  // "Cancelar" doesn't close the form once the writing has begun.
  expect(form()?.fase).toBe('gravando');
  casca.sub = null;
  await acabar();
  // The finished save still reports its result, but doesn't bring the form back onto the screen
  // that the person went to.
  expect([casca.sub, casca.aviso?.texto]).toEqual([null, expect.stringContaining('Cliente salvo por Maria')]);
  expect(await ficha(ZILDA)).toMatchObject({ phone: '9236334410' });
  tocar('cli-editar');
  await ate(() => form()?.campos['cred-dia'] === '20');
});

test('whoever leaves while a new customer is being saved learns that the photo was refused', async () => {
  const { fotografarNovo, salvar, falhar, acabar } = await abrir('dona');
  await fotografarNovo();
  // The id that the local store gives to the next new customer. The fault needs the path before
  // that customer exists.
  const foto = '/v1/customers/centro-c-03001/photo';
  falhar({ tipo: 'recusar', status: 403, details: { reason: 'PERMISSION_DENIED' }, caminho: foto });
  salvar({ nome: 'TEREZA QUADROS', 'cred-dia': '20' });
  expect(await acabar()).toMatch(/^A foto não foi salva: /);
});

test('a new pay day leaves the bank as somebody else has changed it meanwhile', async () => {
  const { ficha, form, tocar, salvar, falhar, errar, dizer, gerente } = await abrir('dona');
  const crediario = (await gerente.familias.clientes?.())?.crediario;
  await ficha(ZILDA);
  tocar('cli-editar');
  await ate(() => form()?.perfil);
  // The form has already read the profile, so it now holds an outdated bank. A profile is written
  // with bank and day together: sending the old bank along would undo this change.
  await crediario?.gravarPerfil(ZILDA, { bankId: 'bc-norte', payDay: 15 });
  salvar({ 'cred-dia': '20' });
  await dizer('Crediário salvo.');
  expect(await crediario?.perfil(ZILDA)).toMatchObject({ data: { bankId: 'bc-norte', payDay: 20 } });

  await ficha(ZILDA);
  tocar('cli-editar');
  await ate(() => form()?.perfil);
  // Naming the method limits the fault to the write; reading the profile still works.
  falhar({ tipo: 'perder', caminho: `POST /v1/customers/${ZILDA}/credit-profile` });
  salvar({ 'cred-dia': '5' });
  await errar('Banco e dia sem confirmação: A loja não respondeu');
  // The store had saved day 5 all the same. The next save replaces it, but not the bank that somebody else has changed.
  await crediario?.gravarPerfil(ZILDA, { bankId: 'bc-outros', payDay: 5 });
  salvar({ 'cred-dia': '20' });
  await dizer('Cliente salvo');
  expect(await crediario?.perfil(ZILDA)).toMatchObject({ data: { bankId: 'bc-outros', payDay: 20 } });
});

test('the credit is blocked at once: a save after it has nothing to save', async () => {
  const { ficha, form, tocar, salvar, dizer } = await abrir('dona');
  await ficha(ZILDA);
  tocar('cli-editar');
  // The block can be changed only by a person with `canManage`, and that is known once the store
  // has answered.
  await ate(() => form()?.bloqueio?.canManage);
  tocar('cli-cred-bloquear');
  await dizer('Crediário bloqueado.');
  // Blocking was a write of its own, so the form holds no change that is left to send.
  salvar();
  await dizer('Nada mudou.');
});

test('a photo that the store has asked for is sent once, and the half-filled form below is there again', async () => {
  const { casca, ficha, form, tocar, digitar, falhar, pedirFoto, avisar, autorizar, dizer } = await abrir('dona');
  await ficha(ZILDA);
  tocar('cli-editar');
  digitar({ referencia: 'Casa azul' });
  // The request is for another customer than the one whose form is open, so the photo screen lies
  // over a half-filled form.
  const pedido = pedirFoto(HELIO);
  avisar(pedido);
  await ate(() => casca.sub?.t === 'foto-cliente' && casca.sub.p.pedido);
  autorizar('cr-autorizou');
  falhar({ tipo: 'perder', caminho: `/v1/customers/photo-requests/${pedido}` });
  // Two taps in a row and a lost answer must still end in one sent photo.
  tocar('cr-foto-tirar');
  tocar('cr-foto-tirar');
  await dizer('Foto enviada ao cadastro de Hélio Marcondes.');
  expect(form()?.campos.referencia).toBe('Casa azul');
  // The request has been answered by now. Opening it again only gives a message, and the form
  // stays in place.
  avisar(pedido);
  await dizer('Este pedido de foto já foi atendido ou venceu.');
  expect(form()?.campos.referencia).toBe('Casa azul');
});
