/*
 * Exercises the help requests from their wording and order up to the controller, with a fake store
 * in place of the real one. Most tests build a controller through one helper, read the list once
 * so that later requests count as new, then change the store's answer and look at the toast,
 * status line, count or rendered section. The timing tests depend on the order of their calls: an
 * answer has to arrive after a login, a second tap or a changed list.
 */
import { expect, test, vi } from 'vitest';
import { assentar, contextoDeTeste } from '../../casca/contexto-de-teste';
import { ajudaUrgente, tituloDaAjuda } from '../../kit/ajuda-do-caixa';
import { deuCerto, naoDeu } from '../../kit/aviso';
import type { PedidoDeAjuda } from '../../porta/contrato';
import { FalhaDaLoja, type ResultadoDaPorta } from '../../porta/resultado';
import { haQuanto, ordenarAjudas } from './ajuda';
import { criarControleAjudas } from './ajudas';

const ajuda = (requestId: string, motivo = 'Preço', pedidoEm = '2026-03-07T14:00:00Z'): PedidoDeAjuda => ({
  requestId,
  caixa: 'Caixa 3',
  operador: 'Davi',
  motivo,
  pedidoEm,
  atendidoPor: null,
});

/**
 * Without a store name the controller acts as for a single store. With one, register names get the
 * store in front and notices from other stores count as possible.
 */
const montar = (loja?: string) => {
  const ctx = contextoDeTeste({ aba: 'aprovar' });
  const aoAtender = vi.fn();
  const ajudas = {
    lista: vi.fn(async () => [ajuda('1')]),
    atender: vi.fn<() => Promise<ResultadoDaPorta<PedidoDeAjuda>>>(async () => ({ ok: true, data: ajuda('1') })),
  };
  return {
    ctx,
    casca: ctx.casca,
    porta: ajudas,
    aoAtender,
    ajudas: criarControleAjudas({
      ...ctx,
      porta: { ajudas },
      avisamOutras: () => loja !== undefined,
      comLoja: caixa => (loja ? `${loja} · ${caixa}` : caixa),
      aoAtender,
    }),
  };
};

// Case, accents, outer spaces and trailing words do not matter, but merely mentioning "troco" is
// not enough to be urgent.
test.each([
  [' SOS — urgente', true, 'SOS · Caixa 3'],
  ['Sém Troco', true, 'Sem troco · Caixa 3'],
  ['preciso de troco', false, 'Ajuda · Caixa 3'],
])('"%s" is urgent: %s, titled %s', (motivo, urgente, titulo) => {
  expect([ajudaUrgente(motivo), tituloDaAjuda(ajuda('1', motivo))]).toEqual([urgente, titulo]);
});

test('urgent requests come first, then whoever waits longest', () => {
  const lista = [
    ajuda('a', 'Preço', '2026-03-07T13:00:00Z'),
    ajuda('b', 'SOS', '2026-03-07T14:00:00Z'),
    ajuda('c', 'Sem troco', '2026-03-07T13:59:00Z'),
  ];
  // "a" has waited longest but is not urgent, so it goes last. Both others are urgent, and 13:59
  // comes before 14:00.
  expect(ordenarAjudas(lista).map(p => p.requestId)).toEqual(['c', 'b', 'a']);
});

// 119 seconds are 1.98 minutes and count as 1; 3,900 seconds are 65 minutes, hence 1 h 05. The
// negative case is an instant in the future, as when two clocks differ, and is held at zero.
test.each([
  [59, 'agora'],
  [119, 'há 1 min'],
  [3_900, 'há 1 h 05'],
  [-60, 'agora'],
])('%i seconds ago reads %s', (segundos, texto) => {
  const agora = new Date('2026-03-07T14:00:00Z');
  expect(haQuanto(new Date(agora.getTime() - segundos * 1000).toISOString(), agora)).toBe(texto);
});

// The last column is the number of reads after two updates. Only a lasting refusal stops the
// second one.
test.each([
  ['for good', new FalhaDaLoja('x', 403, 'FORBIDDEN'), 1],
  ['for the hour', new FalhaDaLoja('x', 403, null, { access: 'OUT_OF_HOURS' }), 2],
  ['for the place', new FalhaDaLoja('x', 403, 'DEVICE_IN_STORE_ONLY'), 2],
  ['by something between phone and store, without a reason', new FalhaDaLoja('x', 403), 2],
  ['by nobody: the store did not answer', new FalhaDaLoja('x', 0), 2],
])('the list of help requests, refused %s, is asked for again unless that lasts', async (_, falha, leituras) => {
  const { porta, ajudas } = montar();
  porta.lista.mockRejectedValueOnce(falha);
  await ajudas.atualizar();
  await ajudas.atualizar();
  expect(porta.lista).toHaveBeenCalledTimes(leituras);
  // After one read the list was refused and the count is 0; after two, the second read brought the
  // single request and the count is 1.
  expect(ajudas.numero()).toBe(leituras - 1);
});

test('a refused list that was asked for before the login does not hide the requests after it', async () => {
  const { porta, ajudas } = montar();
  // The timer holds the refusal back until entrar() has run. By then its turn has been dropped, so
  // it must not mark the new login as refused.
  porta.lista.mockImplementationOnce(async () => {
    await new Promise(r => setTimeout(r));
    throw new FalhaDaLoja('x', 403);
  });
  const antes = ajudas.atualizar();
  ajudas.entrar();
  await antes;
  await ajudas.atualizar();
  expect(ajudas.numero()).toBe(1);
});

test('an SOS that arrives later raises a toast; requests attended side by side leave the list at once', async () => {
  const { casca, porta, ajudas } = montar();
  // The first list never raises a toast, so it has to be read before the SOS can count as new.
  await ajudas.atualizar();
  expect(casca.toast).toBeNull();
  porta.lista.mockResolvedValue([ajuda('1'), ajuda('2', 'SOS')]);
  await ajudas.atualizar();
  expect(casca.toast).toMatchObject({ titulo: 'SOS · Caixa 3', acao: 'ajuda:2' });

  // The first "Atender" gets an answer that never comes, which shows that a hanging request does
  // not block the next one.
  porta.atender.mockReturnValueOnce(new Promise(() => {}));
  // The second tap on "2" falls while its first is still on the way, so the store is called once
  // for each id.
  for (const id of ['1', '2', '2']) ajudas.clique('ajuda-atender', id);
  expect(ajudas.secao().match(/disabled>Indo…/g)).toHaveLength(2);
  await assentar();
  expect(porta.atender.mock.calls).toEqual([['1'], ['2']]);
  // Only "2" was answered and removed; "1" stays in the list because its call still hangs.
  expect(ajudas.numero()).toBe(1);
  expect(casca.aviso).toEqual(deuCerto('Atendido: SOS · Caixa 3. O caixa vê que você está indo.'));
});

test.each(['the request has left the list', 'the person has left the list'])(
  'a refused "Atender" is told also when %s meanwhile',
  async quem => {
    const { casca, porta, ajudas } = montar();
    await ajudas.atualizar();
    // The change happens inside the store call, after the tap and before the refusal. The
    // controller looked the request up beforehand, so the notice can still name it when the list
    // is empty.
    porta.atender.mockImplementationOnce(async () => {
      if (quem === 'the person has left the list') casca.aba = 'mais';
      else {
        porta.lista.mockResolvedValueOnce([]);
        await ajudas.atualizar();
      }
      return { ok: false, motivo: 'Outra pessoa foi.' };
    });
    ajudas.clique('ajuda-atender', '1');
    await assentar();
    expect(casca.aviso).toEqual(naoDeu('Ajuda · Caixa 3: Outra pessoa foi.'));
  },
);

test('a request that the person opened from its notice raises no toast', async () => {
  const { casca, porta, ajudas } = montar();
  await ajudas.atualizar();
  porta.lista.mockResolvedValue([ajuda('1'), ajuda('2', 'SOS')]);
  // The first list has been read already, so only the highlight set by this tap keeps the new SOS
  // from raising a toast.
  ajudas.abrir('2');
  await assentar();
  expect(ajudas.secao()).toContain('procurada');
  expect(casca.toast).toBeNull();
});

test('with several stores, list, toast and status line name the store of a help request', async () => {
  const { casca, porta, ajudas } = montar('Centro');
  await ajudas.atualizar();
  porta.lista.mockResolvedValue([ajuda('1'), ajuda('2', 'SOS')]);
  await ajudas.atualizar();
  expect(casca.toast?.titulo).toBe('SOS · Centro · Caixa 3');
  // The pattern accepts any white space before each separator, not just an ordinary space.
  expect(ajudas.secao()).toMatch(/Ajuda\s· Centro\s· Caixa 3/);
  ajudas.clique('ajuda-atender', '2');
  await assentar();
  expect(casca.aviso?.texto).toContain('SOS · Centro · Caixa 3');
});

const DE_OUTRA = 'Este pedido de ajuda já foi atendido ou é de outra loja.';
test('with several stores, a notice whose request is not in the open store’s list says so', async () => {
  const { porta, ajudas } = montar('Centro');
  ajudas.abrir('norte-1');
  // Until a list has arrived nobody knows whether the request still waits, so the message must not
  // show yet.
  expect(ajudas.secao()).not.toContain(DE_OUTRA);
  await assentar();
  expect(ajudas.secao()).toContain(DE_OUTRA);

  // Opening another request clears the earlier message. This one is found, which ends the search,
  // so a later list without it does not bring the message back.
  ajudas.abrir('1');
  await assentar();
  // Somebody else attends the request later: it was in the list when its notice was tapped.
  porta.lista.mockResolvedValue([]);
  await ajudas.atualizar();
  expect(ajudas.secao()).not.toContain(DE_OUTRA);

  // With a single store the request is missing just the same, but the text stays hidden because no
  // notices of other stores come to this device.
  const { ajudas: deUma } = montar();
  deUma.abrir('norte-1');
  await assentar();
  expect(deUma.secao()).not.toContain(DE_OUTRA);
});
