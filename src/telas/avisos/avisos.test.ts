/*
 * Checks the notices controller against the demonstration provider: when sheet and bar appear, how
 * the state follows the device, and what a tapped notice does before the login. Tests build a
 * controller with `montar`, drive it through its click names and methods, and read the result from
 * `casca`, the object that the controller changes in place. The last two tests need no controller:
 * they cover the address of a support ticket, and sound and vibration for a new request.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { SituacaoDosAvisos } from '../../aparelho/contrato';
import { urlDoChamadoNoPainel } from '../../aparelho/suporte';
import { comFuncoes, contextoDeTeste } from '../../casca/contexto-de-teste';
import { armazemDeTeste } from '../../kit/armazem-de-teste';
import { avisarPedidoNovo } from '../../pagina/som';
import { criarControleAvisos } from './avisos';
import { avisosDemonstracao } from './demonstracao';

beforeEach(() => {
  vi.stubGlobal('localStorage', armazemDeTeste());
  vi.useFakeTimers({ now: new Date('2026-03-07T14:00:00Z') });
  // Vitest runs a function returned by `beforeEach` after the test, so the real clock and globals
  // come back even if the test fails.
  return () => {
    vi.useRealTimers();
    vi.unstubAllGlobals();
  };
});

const montar = (estado: Parameters<typeof contextoDeTeste>[0] = {}) => {
  const ctx = contextoDeTeste(estado);
  const vizinhos = {
    abrirCaixa: vi.fn(),
    abrirPedido: vi.fn(),
    abrirAjuda: vi.fn(),
    abrirCrediario: vi.fn(),
    abrirFotoPedida: vi.fn(),
    abrirEntregas: vi.fn(),
    abrirAlerta: vi.fn(),
    verAparelho: vi.fn(),
  };
  // The demonstration provider has no `aoMudar`. The controller hands its callback to this mock
  // when it is created, and a test can call it later.
  const provedor = { ...avisosDemonstracao(), aoMudar: vi.fn<(avisar: () => void) => void>() };
  const opcoes = { ...ctx.opcoes, avisos: provedor };
  return { casca: ctx.casca, provedor, avisos: criarControleAvisos({ ...ctx, ...vizinhos, opcoes }) };
};

test('the app asks to switch notices on after the login; "Agora não" puts that off until midnight UTC', async () => {
  const { casca, avisos } = montar();
  await avisos.preparar();
  expect(casca.folha?.t).toBe('avisos');
  avisos.clique('avisos-depois');
  // 23:59 is still the same UTC day, so the sheet stays away; one minute later the day has changed
  // and it opens again.
  vi.setSystemTime(new Date('2026-03-07T23:59:00Z'));
  await avisos.preparar();
  expect(casca.folha).toBeNull();
  vi.setSystemTime(new Date('2026-03-08T00:00:00Z'));
  await avisos.preparar();
  expect(casca.folha?.t).toBe('avisos');
});

test('switching notices on closes the sheet and takes the bar away', async () => {
  const { casca, avisos } = montar();
  await avisos.preparar();
  expect(avisos.faixa()).toContain('Ativar');
  avisos.clique('avisos-ativar');
  // The click does not hand back the promise of `ativar`. Advancing by 0 ms lets its steps finish
  // before the state is read.
  await vi.advanceTimersByTimeAsync(0);
  expect(casca).toMatchObject({
    folha: null,
    avisos: 'ATIVO',
    aviso: { texto: expect.stringContaining('Avisos ligados') },
  });
  expect(avisos.faixa()).toBe('');
});

test('what the person has changed in the settings shows at once, when they come back, or tap the bar', async () => {
  const { casca, avisos, provedor } = montar();
  const situacao = vi.spyOn(provedor, 'situacao').mockResolvedValue('NEGADO');
  // A first reading is needed: `reler` returns at once while `casca.avisos` is null.
  await avisos.preparar();
  const depoisDe = async (nova: SituacaoDosAvisos, faz: () => unknown) => {
    situacao.mockResolvedValue(nova);
    faz();
    await vi.advanceTimersByTimeAsync(0);
    return [casca.avisos, casca.folha?.t];
  };
  const tocarNaFaixa = () => avisos.clique('avisos-abrir');
  // The tap opens the sheet before the device is asked, and an unchanged NEGADO leaves it open.
  expect(await depoisDe('NEGADO', tocarNaFaixa)).toEqual(['NEGADO', 'avisos']);
  // ATIVO closes the sheet just opened. The PEDIR after it opens none, because `reler` can only
  // close a sheet.
  expect(await depoisDe('ATIVO', avisos.voltou)).toEqual(['ATIVO', undefined]);
  expect(await depoisDe('PEDIR', avisos.voltou)).toEqual(['PEDIR', undefined]);
  // Calls what the controller registered, as a device does when the state changes while the app
  // stays open.
  const mudarSemSair = () => provedor.aoMudar.mock.lastCall?.[0]();
  expect(await depoisDe('NEGADO', mudarSemSair)).toEqual(['NEGADO', undefined]);
  expect(await depoisDe('ATIVO', tocarNaFaixa)).toEqual(['ATIVO', undefined]);
});

test('whoever blocks notices reads only how to allow them on this device', async () => {
  const { casca, avisos, provedor } = montar();
  await avisos.preparar();
  // The answer changes only after `preparar`: `ativar` does nothing without an open sheet, and
  // NEGADO would not have opened one.
  vi.spyOn(provedor, 'situacao').mockResolvedValue('NEGADO');
  vi.spyOn(provedor, 'ativar').mockResolvedValue({ ok: false, motivo: 'Para ligar: Ajustes do celular' });
  avisos.clique('avisos-ativar');
  await vi.advanceTimersByTimeAsync(0);
  expect(casca).toMatchObject({ avisos: 'NEGADO', folha: { erro: null, enviando: false } });
});

test('a person who delivers and counts stock, but approves nothing, is asked about the route', async () => {
  const { casca, avisos } = montar({ pessoa: { ...comFuncoes({}), modulos: ['ESTOQUE', 'ENTREGAS'] } });
  await avisos.preparar();
  const { folha } = casca;
  // If another sheet or none were open, the left side would be false and the check would fail.
  expect(folha?.t === 'avisos' && avisos.folha(folha)).toContain('Receber mudanças na rota');
  expect(avisos.faixa()).toBe('');
});

test('a notice tapped before the login is followed after it', () => {
  const { casca, avisos } = montar({ fase: 'entrada' });
  avisos.abrirDestino({ tipo: 'aprovar', id: 'p1' });
  // Outside the phase 'app', `abrirDestino` stores the destination and returns before it calls a
  // neighbour.
  expect(casca).toMatchObject({ destino: { tipo: 'aprovar', id: 'p1' }, sub: null });
});

test.each([
  ['3f2b8c1e-9a4d-4e6f-8b7a-0c1d2e3f4a5b', true],
  ['3f2b8c1e-9a4d-0e6f-8b7a-0c1d2e3f4a5b', false],
  ['3f2b8c1e-9a4d-4e6f-cb7a-0c1d2e3f4a5b', false],
  ['1042', false],
  ['../3f2b8c1e-9a4d-4e6f-8b7a-0c1d2e3f4a5b', false],
])('support ticket %s has an address: %s', (id, tem) => {
  // The second id differs from the first only in its version digit, 0, and the third in its
  // variant digit, c. The last puts a path before a valid id.
  expect(urlDoChamadoNoPainel(id) !== null).toBe(tem);
});

test('without sound the phone still vibrates, and the other way round; one audio context serves the page', () => {
  const parametro = () => ({ value: 0, setValueAtTime() {}, exponentialRampToValueAtTime() {} });
  const no = () => ({
    frequency: parametro(),
    gain: parametro(),
    // As in Web Audio, `connect` returns its target, so calls can be chained.
    connect: (destino: unknown) => destino,
    start: vi.fn(),
    stop() {},
  });
  const resume = vi.fn(async () => {});
  // An arrow function can't be called with `new`. The object returned here takes the place of the
  // new instance.
  const AudioContext = vi.fn(function contexto() {
    return { state: 'suspended', currentTime: 0, resume, createOscillator: no, createGain: no };
  });
  const comSom = { AudioContext: AudioContext as unknown as new () => AudioContext };
  expect(avisarPedidoNovo({ navigator: { vibrate: () => true } })).toEqual({ som: false, vibrou: true });
  expect(avisarPedidoNovo(comSom)).toEqual({ som: true, vibrou: false });
  avisarPedidoNovo(comSom);
  expect(AudioContext).toHaveBeenCalledTimes(1);
  // The fake `resume` leaves the state at 'suspended', so both calls with sound have to resume the
  // one context.
  expect(resume).toHaveBeenCalledTimes(2);
});
