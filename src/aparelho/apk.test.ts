/*
 * Tests the phone's side of the app, from scanner and fingerprint to position, printer and
 * notices, against a simulated Capacitor bridge. Calls that return a promise end in the mocks
 * below; listeners and watchers are filed by event name, and `acontecer` plays the native side by
 * calling them. A test sets the mocks' answers, runs the app's function and then checks both its
 * result and what reached the native side. State shared between tests is reset before each one.
 * The import on this line provides an IndexedDB, which Node lacks.
 */
import 'fake-indexeddb/auto';
import type { AppPlugin } from '@capacitor/app';
import type { GeolocationPlugin } from '@capacitor/geolocation';
import type { PushNotificationsPlugin } from '@capacitor/push-notifications';
import type { Barcode, BarcodeScannerPlugin, ScanOptions } from '@capacitor-mlkit/barcode-scanning';
import { beforeEach, expect, test, vi } from 'vitest';
import { armazemDeTeste } from '../kit/armazem-de-teste';
import { armazemNoAparelho } from '../telas/entregas/armazem';
import { copiaDaRota } from '../telas/entregas/copia';
import { criarPosicoesDaRota, seguirSemNinguem } from '../telas/entregas/posicoes';
import { rotaDeTeste } from '../telas/entregas/rota-de-teste';
import { avisosDoAndroid } from './avisos-android';
import { digitalDoAparelho } from './biometria';
import type { DestinoDoAviso } from './contrato';
import { impressoraBluetoothDoAndroid, type PluginDaImpressora } from './impressora';
import { localizacaoDoAparelho } from './localizacao';
import { esquecerPosicoesAntigas, iniciarPosicoesEntrega } from './posicoes';
import { cameraDoAparelho, iniciarLeitorEntrega } from './scanner';
import { ouvirTeclaVoltar } from './tecla-voltar';

// Stands in for the native half of the phone's package. The plugins' real scripts run on it: one that is called by a
// name that it does not have fails here too.
const scanner = {
  isGoogleBarcodeScannerModuleAvailable: vi.fn<BarcodeScannerPlugin['isGoogleBarcodeScannerModuleAvailable']>(),
  installGoogleBarcodeScannerModule: vi.fn<BarcodeScannerPlugin['installGoogleBarcodeScannerModule']>(),
  scan: vi.fn<(opcoes: ScanOptions) => Promise<{ barcodes: Pick<Barcode, 'rawValue'>[] }>>(),
  requestPermissions: vi.fn<BarcodeScannerPlugin['requestPermissions']>(),
  startScan: vi.fn<BarcodeScannerPlugin['startScan']>(),
  stopScan: vi.fn<BarcodeScannerPlugin['stopScan']>(),
};
/**
 * A mock without an answer resolves to undefined. For `internalAuthenticate` that already means
 * that the owner has confirmed.
 */
const digital = {
  checkBiometry: vi.fn<() => Promise<{ deviceIsSecure: boolean }>>(),
  internalAuthenticate: vi.fn<(opcoes: object) => Promise<void>>(),
};
const posicao = { getCurrentPosition: vi.fn<GeolocationPlugin['getCurrentPosition']>() };
/**
 * `addWatcher` is missing here because it reports through a callback: it is declared in the
 * headers below and handled by `nativeCallback`.
 */
const rota = { removeWatcher: vi.fn<(opcoes: { id: string }) => Promise<void>>() };
const impressora = { list: vi.fn<PluginDaImpressora['list']>(), print: vi.fn<PluginDaImpressora['print']>() };
const avisos = {
  checkPermissions: vi.fn<PushNotificationsPlugin['checkPermissions']>(),
  requestPermissions: vi.fn<PushNotificationsPlugin['requestPermissions']>(),
  createChannel: vi.fn<PushNotificationsPlugin['createChannel']>(),
  register: vi.fn<PushNotificationsPlugin['register']>(),
};
const app = { minimizeApp: vi.fn<AppPlugin['minimizeApp']>() };
/**
 * The keys are the names under which the bridge looks up a plugin. The headers are built from this
 * table, so a function added to a mock is announced without further work.
 */
const plugins: Record<string, object> = {
  App: app,
  BarcodeScanner: scanner,
  BiometricAuthNative: digital,
  Geolocation: posicao,
  BackgroundGeolocation: rota,
  ThermalPrinter: impressora,
  PushNotifications: avisos,
};

/**
 * Holds one callback per event name, so a later listener replaces the earlier one. An event that
 * nobody listens to any more is dropped silently, which lets a test fire one after stopping.
 */
const ouvintes = new Map<string, (dados: object, erro?: object) => void>();
const acontecer = (evento: string, dados: object, erro?: object) => ouvintes.get(evento)?.(dados, erro);
let vigias = 0;
/**
 * The return type decides the way through the bridge: "promise" goes to `nativePromise`,
 * "callback" to `nativeCallback`.
 */
const metodo = (name: string, rtype = 'promise') => ({ name, rtype });
// Capacitor takes the page for an Android app when this global exists.
vi.stubGlobal('androidBridge', {});
vi.stubGlobal('Capacitor', {
  PluginHeaders: Object.entries(plugins).map(([name, nativo]) => ({
    name,
    methods: [
      ...Object.keys(nativo).map(m => metodo(m)),
      ...['addListener', 'addWatcher'].map(m => metodo(m, 'callback')),
      metodo('removeListener'),
    ],
  })),
  // A function that the mock lacks is undefined here, so `.call` throws and the app receives a
  // rejected promise.
  nativePromise: async (plugin: string, nome: string, opcoes: { eventName: string }) =>
    nome === 'removeListener'
      ? ouvintes.delete(opcoes.eventName)
      : Reflect.get(plugins[plugin] ?? {}, nome).call(null, opcoes),
  // `addListener` passes an event name; `addWatcher` passes none and is filed under its own name,
  // which is why positions are fired as "addWatcher".
  nativeCallback: async (_: string, nome: string, { eventName = nome }, f: (d: object) => void) => {
    ouvintes.set(eventName, f);
    // Each watcher gets a new number, so a test can tell which one was removed.
    return nome === 'addWatcher' ? `vigia ${++vigias}` : eventName;
  },
});

/**
 * One answer of the scanner or one frame of the camera. Without arguments it is a frame with no
 * code in view.
 */
const visto = (...codigos: string[]) => ({ barcodes: codigos.map(rawValue => ({ rawValue })) });

// Resetting also removes lasting answers such as a rejecting `stopScan`, which would otherwise
// leak into the next test. The counter restarts because tests expect "vigia 1" for their first
// watcher.
beforeEach(() => {
  vi.resetAllMocks();
  ouvintes.clear();
  vigias = 0;
});

test('the scanner looks for the codes of its purpose, and fetches its module before the first reading', async () => {
  const camera = await cameraDoAparelho();
  // While the module is missing, the reading ends with null and begins the installation; the
  // camera is not opened.
  scanner.isGoogleBarcodeScannerModuleAvailable.mockResolvedValueOnce({ available: false });
  expect(await camera?.ler()).toBeNull();
  expect(scanner.installGoogleBarcodeScannerModule).toHaveBeenCalledOnce();
  expect(scanner.scan).not.toHaveBeenCalled();

  // Two codes are in view and the first one counts. The calls checked below show that each purpose
  // narrows the formats, and that zoom is off for QR codes.
  scanner.isGoogleBarcodeScannerModuleAvailable.mockResolvedValue({ available: true });
  scanner.scan.mockResolvedValue(visto('7891000100103', 'outro'));
  expect([await camera?.ler('CONTAGEM'), await camera?.ler('CHAVE'), await camera?.lerQr()]).toEqual(
    Array(3).fill('7891000100103'),
  );
  expect(scanner.scan.mock.calls).toEqual([
    [{ formats: ['EAN_13', 'EAN_8', 'UPC_A', 'UPC_E', 'ITF', 'CODE_128'], autoZoom: true }],
    [{ formats: ['CODE_128'], autoZoom: true }],
    [{ formats: ['QR_CODE'], autoZoom: false }],
  ]);
  // Here the second argument is the bare number and the label carries the same number with a
  // suffix: the reading gives an empty text, not the code.
  scanner.scan.mockResolvedValue(visto('7891000100103:260801'));
  expect(await camera?.ler('CONTAGEM', '7891000100103')).toBe('');
  // This scan never settles, so it is `fechar` alone that ends the reading. Closing gives an empty
  // text, whereas the rejected scan below gives null.
  scanner.scan.mockReturnValueOnce(new Promise(() => {}));
  const aberta = camera?.ler();
  camera?.fechar();
  expect(await aberta).toBe('');
  scanner.scan.mockRejectedValue(new Error('canceled'));
  expect(await camera?.ler('ENTREGA')).toBeNull();
});

test('a delivery label counts once while it stays in view', async () => {
  // Plays the class list of the page's body, so the test can see whether the camera's class is set
  // and taken away again.
  const classes = new Set<string>();
  const pagina = {
    body: { classList: { add: (c: string) => classes.add(c), remove: (c: string) => classes.delete(c) } },
  };
  const lidos: string[] = [];
  const iniciar = () => iniciarLeitorEntrega(c => lidos.push(c), pagina);

  scanner.requestPermissions.mockResolvedValueOnce({ camera: 'denied' });
  await expect(iniciar()).rejects.toThrow('Libere a câmera para ler os volumes.');

  scanner.requestPermissions.mockResolvedValue({ camera: 'granted' });
  const parar = await iniciar();
  expect([...classes]).toEqual(['en-camera-ativa']);
  // A counts once over two frames. B counts, is gone for one empty frame and counts again on its
  // return: A, B, B.
  for (const quadro of [visto('A'), visto('A'), visto('B'), visto(), visto('B')]) acontecer('barcodesScanned', quadro);
  expect(lidos).toEqual(['A', 'B', 'B']);
  // With the clock a second ahead, B counts anew although no empty frame came between. The clock
  // then stands still, so the second frame falls on the same moment and adds nothing.
  const depois = performance.now() + 1000;
  vi.spyOn(performance, 'now').mockReturnValue(depois);
  for (const quadro of [visto('B'), visto('B')]) acontecer('barcodesScanned', quadro);
  expect(lidos).toEqual(['A', 'B', 'B', 'B']);
  // Even when the native stop fails, `parar` must resolve and take away both the class and the
  // listener.
  scanner.stopScan.mockRejectedValue(new Error('já parado'));
  await parar();
  expect([classes.size, ouvintes.size]).toEqual([0, 0]);

  // A start that fails halfway has to undo what it had set up, and still pass the error on to the
  // caller.
  scanner.startScan.mockRejectedValue(new Error('sem câmera'));
  await expect(iniciar()).rejects.toThrow('sem câmera');
  expect([classes.size, ouvintes.size]).toEqual([0, 0]);
});

test('the phone asks its owner to confirm, by finger, face or the device code', async () => {
  const dono = await digitalDoAparelho();
  expect(await dono?.confirmar('Confirme para aprovar')).toBe(true);
  expect(digital.internalAuthenticate).toHaveBeenCalledWith({
    reason: 'Confirme para aprovar',
    androidTitle: 'Confirme para aprovar',
    cancelTitle: 'Cancelar',
    allowDeviceCredential: true,
    androidConfirmationRequired: false,
  });
  // A cancelled prompt is an answer, not an error: the caller gets false and needs no catch.
  digital.internalAuthenticate.mockRejectedValue(new Error('userCancel'));
  expect(await dono?.confirmar()).toBe(false);

  // A check that fails does not rule the confirmation out. Null comes back when the phone states
  // that it has no screen lock.
  digital.checkBiometry.mockRejectedValueOnce(new Error('sem resposta'));
  expect(await digitalDoAparelho()).not.toBeNull();
  digital.checkBiometry.mockResolvedValueOnce({ deviceIsSecure: false });
  expect(await digitalDoAparelho()).toBeNull();
});

test('the back key goes back within the page, then to the page before, and at last to the app before', async () => {
  const back = vi.fn();
  vi.stubGlobal('history', { back });
  // Two open layers, closed from the end. The callback returns true while it had one to close, and
  // then neither the history nor the app is touched.
  const abertas = ['contagem', 'folha'];
  await ouvirTeclaVoltar(() => abertas.pop() !== undefined);
  // The expected counts are running totals. The first two presses close the layers, whatever
  // `canGoBack` says; the third goes back in the history, and the fourth has nowhere to go and
  // minimises the app.
  for (const [canGoBack, voltou, minimizou] of [
    [true, 0, 0],
    [false, 0, 0],
    [true, 1, 0],
    [false, 1, 1],
  ] as const) {
    acontecer('backButton', { canGoBack });
    // The native call runs through promises, so the counts are read one timer turn later.
    await new Promise(r => setTimeout(r));
    expect([back.mock.calls.length, app.minimizeApp.mock.calls.length]).toEqual([voltou, minimizou]);
  }
});

test('where the plugin does not know the position, the page asks the browser', async () => {
  const getCurrentPosition = vi.fn<(aceitar: (p: { coords: object }) => void) => void>();
  vi.stubGlobal('navigator', { geolocation: { getCurrentPosition } });
  // The plugin fails, so the position has to come from the browser. That one gives no accuracy,
  // which must arrive as null and not as undefined.
  posicao.getCurrentPosition.mockRejectedValue(new Error('location disabled'));
  getCurrentPosition.mockImplementationOnce(aceitar => aceitar({ coords: { latitude: -3.1, longitude: -60 } }));
  expect(await localizacaoDoAparelho()).toEqual({ latitude: -3.1, longitude: -60, accuracyMeters: null });
});

/**
 * Sends a position taken `ms` milliseconds after 12:00 UTC. The interval between reports is judged
 * by this time, so the test needs no waiting.
 */
const fixar = (ms: number) =>
  acontecer('addWatcher', { latitude: -3.1, longitude: -60, accuracy: 8, time: Date.UTC(2026, 2, 7, 12) + ms });
/**
 * Ids of the removed watchers, in the order of their removal.
 */
const tirados = () => rota.removeWatcher.mock.calls.map(([{ id }]) => id);

test('a route reports every five minutes at most, until it ends or the page that began it is gone', async () => {
  vi.stubGlobal('localStorage', armazemDeTeste());
  const vistas: string[] = [];
  const falhas: string[] = [];
  const receber = vi.fn(async (_: object, at: string) => void vistas.push(at.slice(11, 19)));
  const parar = await iniciarPosicoesEntrega(receber, texto => falhas.push(texto));
  fixar(0);
  // The first position is still being sent: this one is dropped, not kept for later.
  fixar(300_000);
  await vi.waitFor(() => expect(vistas).toEqual(['12:00:00']));
  // Counted from 12:00:00, the first is one millisecond too early and the second is sent as
  // 12:05:00. The third comes one millisecond after that, and the last lies before it, so neither
  // is sent.
  for (const ms of [299_999, 300_000, 300_001, 0]) {
    fixar(ms);
    await new Promise(r => setTimeout(r));
  }
  // A rejected call does not run the recording function, so 12:10:00 is absent from `vistas` and
  // shows up as a message in `falhas` instead.
  receber.mockRejectedValueOnce(new Error('fila cheia'));
  fixar(600_000);
  await vi.waitFor(() => expect(falhas).toEqual(['A posição ficou pendente de envio à loja.']));
  await parar();
  // After stopping, a position that is due by its time must no longer arrive.
  fixar(900_000);
  expect(vistas).toEqual(['12:00:00', '12:05:00']);

  // This watcher is never stopped by its own function, as when its page is gone. The first
  // clean-up removes it and the second finds nothing: "vigia 2" appears once.
  await iniciarPosicoesEntrega(receber, () => {});
  await esquecerPosicoesAntigas();
  await esquecerPosicoesAntigas();
  expect(tirados()).toEqual(['vigia 1', 'vigia 2']);
});

test('while nobody is in, a route that is out goes on: its positions wait for its courier until it is closed', async () => {
  vi.stubGlobal('localStorage', armazemDeTeste());
  const vinculo = { nuvem: '', organizacao: '', deviceId: '', loja: '', pessoa: '', pareadoEm: '', namespace: 'n' };
  const copia = copiaDaRota('n', () => 'Caio');
  const naFila = () => armazemNoAparelho('n').listar();
  await copia.guardar(rotaDeTeste([], { status: 'CONFERIDA' }));
  // The watcher of the page that began the route, "vigia 1". `seguirSemNinguem` has to remove it
  // and start its own, or two would report side by side.
  await iniciarPosicoesEntrega(
    async () => {},
    () => {},
  );

  await seguirSemNinguem(vinculo);
  expect(tirados()).toEqual(['vigia 1']);
  // Nobody is signed in, yet the position is queued under Caio, whose name was saved with the copy
  // of the route.
  fixar(0);
  const envio = { tipo: 'posicao', corpo: { routeId: 'r', points: [{ at: '2026-03-07T12:00:00.000Z' }] } };
  await vi.waitFor(async () => expect(await naFila()).toMatchObject([{ dono: 'Caio', envio }]));

  // The next position comes a full five minutes later, so the interval is not what holds it back:
  // the closed route is. It ends the second watcher and is not queued, so the queue stays at one
  // entry.
  await copia.guardar(rotaDeTeste([], { status: 'ENCERRADA' }));
  fixar(300_000);
  await vi.waitFor(() => expect(tirados()).toEqual(['vigia 1', 'vigia 2']));
  expect(await naFila()).toHaveLength(1);
});

test('a phone whose location was off says so until it knows where it is', async () => {
  vi.stubGlobal('localStorage', armazemDeTeste());
  // A browser without geolocation, so the fallback cannot supply a position either.
  vi.stubGlobal('navigator', {});
  posicao.getCurrentPosition.mockRejectedValue(new Error('location disabled'));
  const enviar = vi.fn();
  const posicoes = criarPosicoesDaRota({
    fila: { enviar },
    agora: () => new Date(),
    visivel: () => true,
    desenhar() {},
  });
  posicoes.acertar(rotaDeTeste([], { status: 'CONFERIDA' }), 'Caio');
  await vi.waitFor(() => expect(posicoes.aviso()).toBe('Localização indisponível. Confira a permissão do aparelho.'));
  // An error from the watcher comes as the callback's second argument, and replaces the earlier
  // message with its own.
  acontecer('addWatcher', {}, new Error('Location services disabled.'));
  expect(posicoes.aviso()).toMatch(/^A localização da entrega está indisponível/);
  // The first real position clears the message and is the first thing sent: neither failure before
  // it has put anything in the queue.
  fixar(0);
  await vi.waitFor(() => expect(posicoes.aviso()).toBeNull());
  expect(enviar).toHaveBeenCalledOnce();
});

test('only paired devices that look like printers are offered, and receipts go out in plain letters', async () => {
  const provedor = await impressoraBluetoothDoAndroid();
  // The names probe the filter: "pos-80" passes, while "Repositor", which merely contains those
  // letters, does not. A device without a name is left out too.
  const nomes = [
    'Fone BT',
    'PT-210',
    'MPT-II',
    'JBL Flip',
    undefined,
    'Impressora 58mm',
    'Repositor',
    'pos-80',
    'XP58',
  ];
  // For the nameless device the key is left out altogether, not set to undefined.
  impressora.list.mockResolvedValue({
    devices: nomes.map((name, i) => ({ address: `00:${i}`, ...(name && { name }) })),
  });
  expect((await provedor?.listar())?.map(i => i.nome)).toEqual(['PT-210', 'MPT-II', 'Impressora 58mm', 'pos-80']);

  expect(await provedor?.imprimir('00:1', ['Não há saldo · Caixa 1', '❤️ 😀 |'])).toBe(true);
  // The defaults let the line run when nothing was printed; the comparison below then fails on an
  // empty address instead of throwing here.
  const [[{ data, address } = { data: '', address: '' }] = []] = impressora.print.mock.calls;
  // Accents are dropped, and a character without a plain form becomes one space per UTF-16 unit.
  // The heart takes two, the face two, and the blanks after them one each: six spaces before the
  // bar.
  expect([address, atob(data)]).toEqual(['00:1', '\x1b@\x1bM\x01Nao ha saldo   Caixa 1\n      |\n\n\n\n\x1dVB\x00']);
  impressora.print.mockRejectedValue(new Error('desligada'));
  expect(await provedor?.imprimir('00:1', [])).toBe(false);
});

test('the phone registers for notices once, and a tapped notice leads into the app', async () => {
  const registrar = vi.fn(async () => true);
  const provedor = await avisosDoAndroid({ registrar, temFirebase: async () => true });
  const destinos: DestinoDoAviso[] = [];
  provedor?.aoTocar(d => destinos.push(d));
  avisos.checkPermissions.mockResolvedValue({ receive: 'granted' });
  // The token does not come back from `register` itself but through the "registration" event,
  // which this fires during the call.
  avisos.register.mockImplementation(async () => acontecer('registration', { value: 'token-1' }));

  // The state is asked twice with the same token, yet the server is told once.
  expect([await provedor?.situacao(), await provedor?.situacao()]).toEqual(['ATIVO', 'ATIVO']);
  await vi.waitFor(() => expect(registrar).toHaveBeenCalledWith({ provider: 'FCM', token: 'token-1' }));
  expect(registrar).toHaveBeenCalledOnce();

  const tocar = (data: object) => acontecer('pushNotificationActionPerformed', { notification: { data } });
  tocar({ tipo: 'APROVAR', pedidoId: '' });
  tocar({ tipo: 'APROVAR', pedidoId: 'p1' });
  expect(destinos).toEqual([{ tipo: 'aprovar', id: 'p1' }]);

  avisos.checkPermissions.mockResolvedValue({ receive: 'denied' });
  expect(await provedor?.situacao()).toBe('NEGADO');
});

test('switching notices on says what stands in the way', async () => {
  const registrar = async () => true;
  // Without the messaging service a permission would be of no use, so the phone's owner is not
  // asked for one.
  const semServico = await avisosDoAndroid({ registrar, temFirebase: async () => false });
  expect(await semServico?.situacao()).toBe('INDISPONIVEL');
  expect(await semServico?.ativar()).toMatchObject({ ok: false, motivo: expect.stringContaining('Atualize o App') });
  expect(avisos.requestPermissions).not.toHaveBeenCalled();

  const provedor = await avisosDoAndroid({ registrar, temFirebase: async () => true });
  avisos.requestPermissions.mockResolvedValueOnce({ receive: 'denied' });
  expect(await provedor?.ativar()).toMatchObject({ ok: false, codigo: 'NEGADO' });

  // The fake clock must be in place before `ativar` starts its wait, or that wait would run on the
  // real one. `register` succeeds here but no event brings a token.
  vi.useFakeTimers();
  avisos.requestPermissions.mockResolvedValue({ receive: 'granted' });
  // Not awaited yet: the promise settles only after the clock has moved on, so waiting here would
  // block the test.
  const semToken = provedor?.ativar();
  await vi.advanceTimersByTimeAsync(20_000);
  vi.useRealTimers();
  expect(await semToken).toMatchObject({ ok: false, motivo: expect.stringContaining('Confira a internet') });

  // The same provider can be tried again after the failure, and succeeds as soon as a token
  // arrives.
  avisos.register.mockImplementation(async () => acontecer('registration', { value: 'token-2' }));
  expect(await provedor?.ativar()).toEqual({ ok: true, data: null });
});
