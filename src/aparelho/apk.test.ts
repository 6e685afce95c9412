import type { GeolocationPlugin } from '@capacitor/geolocation';
import type { PushNotificationsPlugin } from '@capacitor/push-notifications';
import type { Barcode, BarcodeScannerPlugin, ScanOptions } from '@capacitor-mlkit/barcode-scanning';
import { beforeEach, expect, test, vi } from 'vitest';
import { armazemDeTeste } from '../kit/armazem-de-teste';
import { avisosDoAndroid } from './avisos-android';
import { digitalDoAparelho } from './biometria';
import type { DestinoDoAviso } from './contrato';
import { impressoraBluetoothDoAndroid, type PluginDaImpressora } from './impressora';
import { localizacaoDoAparelho } from './localizacao';
import { esquecerPosicoesAntigas, iniciarPosicoesEntrega } from './posicoes';
import { cameraDoAparelho, iniciarLeitorEntrega } from './scanner';

// The native half of the package. The plugins' own packages run above it, so a name they do not know fails here.
const scanner = {
  isGoogleBarcodeScannerModuleAvailable: vi.fn<BarcodeScannerPlugin['isGoogleBarcodeScannerModuleAvailable']>(),
  installGoogleBarcodeScannerModule: vi.fn<BarcodeScannerPlugin['installGoogleBarcodeScannerModule']>(),
  scan: vi.fn<(opcoes: ScanOptions) => Promise<{ barcodes: Pick<Barcode, 'rawValue'>[] }>>(),
  requestPermissions: vi.fn<BarcodeScannerPlugin['requestPermissions']>(),
  startScan: vi.fn<BarcodeScannerPlugin['startScan']>(),
  stopScan: vi.fn<BarcodeScannerPlugin['stopScan']>(),
};
const digital = { internalAuthenticate: vi.fn<(opcoes: object) => Promise<void>>() };
const posicao = { getCurrentPosition: vi.fn<GeolocationPlugin['getCurrentPosition']>() };
const rota = { removeWatcher: vi.fn<(opcoes: { id: string }) => Promise<void>>() };
const impressora = { list: vi.fn<PluginDaImpressora['list']>(), print: vi.fn<PluginDaImpressora['print']>() };
const avisos = {
  checkPermissions: vi.fn<PushNotificationsPlugin['checkPermissions']>(),
  requestPermissions: vi.fn<PushNotificationsPlugin['requestPermissions']>(),
  createChannel: vi.fn<PushNotificationsPlugin['createChannel']>(),
  register: vi.fn<PushNotificationsPlugin['register']>(),
};
const plugins: Record<string, object> = {
  BarcodeScanner: scanner,
  BiometricAuthNative: digital,
  Geolocation: posicao,
  BackgroundGeolocation: rota,
  ThermalPrinter: impressora,
  PushNotifications: avisos,
};

const ouvintes = new Map<string, (dados: object) => void>();
const acontecer = (evento: string, dados: object) => ouvintes.get(evento)?.(dados);
const metodo = (name: string, rtype = 'promise') => ({ name, rtype });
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
  nativePromise: async (plugin: string, nome: string, opcoes: { eventName: string }) =>
    nome === 'removeListener'
      ? ouvintes.delete(opcoes.eventName)
      : Reflect.get(plugins[plugin] ?? {}, nome).call(null, opcoes),
  nativeCallback: async (_: string, nome: string, { eventName = nome }, f: (d: object) => void) => {
    ouvintes.set(eventName, f);
    return eventName;
  },
});

const visto = (...codigos: string[]) => ({ barcodes: codigos.map(rawValue => ({ rawValue })) });

beforeEach(() => {
  vi.resetAllMocks();
  ouvintes.clear();
});

test('the scanner looks for the codes of its purpose, and fetches its module before the first reading', async () => {
  const camera = await cameraDoAparelho();
  scanner.isGoogleBarcodeScannerModuleAvailable.mockResolvedValueOnce({ available: false });
  expect(await camera?.ler()).toBeNull();
  expect(scanner.installGoogleBarcodeScannerModule).toHaveBeenCalledOnce();
  expect(scanner.scan).not.toHaveBeenCalled();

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
  scanner.scan.mockResolvedValue(visto('7891000100103:260801'));
  expect(await camera?.ler('CONTAGEM', '7891000100103')).toBe('');
  scanner.scan.mockRejectedValue(new Error('canceled'));
  expect(await camera?.ler('ENTREGA')).toBeNull();
});

test('a delivery label counts once while it stays in view', async () => {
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
  for (const quadro of [visto('A'), visto('A'), visto('B'), visto(), visto('B')]) acontecer('barcodesScanned', quadro);
  expect(lidos).toEqual(['A', 'B', 'B']);
  const depois = performance.now() + 1000;
  vi.spyOn(performance, 'now').mockReturnValue(depois);
  for (const quadro of [visto('B'), visto('B')]) acontecer('barcodesScanned', quadro);
  expect(lidos).toEqual(['A', 'B', 'B', 'B']);
  scanner.stopScan.mockRejectedValue(new Error('já parado'));
  await parar();
  expect([classes.size, ouvintes.size]).toEqual([0, 0]);

  scanner.startScan.mockRejectedValue(new Error('sem câmera'));
  await expect(iniciar()).rejects.toThrow('sem câmera');
  expect([classes.size, ouvintes.size]).toEqual([0, 0]);
});

test('the phone asks its owner, with the device code as a way in', async () => {
  const dono = await digitalDoAparelho();
  expect(await dono?.confirmar('Confirme para aprovar')).toBe(true);
  expect(digital.internalAuthenticate).toHaveBeenCalledWith({
    reason: 'Confirme para aprovar',
    androidTitle: 'Confirme para aprovar',
    cancelTitle: 'Cancelar',
    allowDeviceCredential: true,
    androidConfirmationRequired: false,
  });
  digital.internalAuthenticate.mockRejectedValue(new Error('userCancel'));
  expect(await dono?.confirmar()).toBe(false);
});

test('the page knows where it is when the plugin does not', async () => {
  const getCurrentPosition = vi.fn<(aceitar: (p: { coords: object }) => void) => void>();
  vi.stubGlobal('navigator', { geolocation: { getCurrentPosition } });
  posicao.getCurrentPosition.mockRejectedValue(new Error('location disabled'));
  getCurrentPosition.mockImplementationOnce(aceitar => aceitar({ coords: { latitude: -3.1, longitude: -60 } }));
  expect(await localizacaoDoAparelho()).toEqual({ latitude: -3.1, longitude: -60, accuracyMeters: null });
});

test('a route reports every five minutes at most, until it ends or the page that began it is gone', async () => {
  vi.stubGlobal('localStorage', armazemDeTeste());
  const vistas: string[] = [];
  const falhas: string[] = [];
  const receber = vi.fn(async (_: object, at: string) => void vistas.push(at.slice(11, 19)));
  const em = (time: number) =>
    acontecer('addWatcher', { latitude: -3.1, longitude: -60, accuracy: 8, time: Date.UTC(2026, 2, 7, 12) + time });

  const parar = await iniciarPosicoesEntrega(receber, texto => falhas.push(texto));
  em(0);
  // Still on its way: another one is not held back for later.
  em(300_000);
  await vi.waitFor(() => expect(vistas).toEqual(['12:00:00']));
  for (const ms of [299_999, 300_000, 300_001, 0]) {
    em(ms);
    await new Promise(r => setTimeout(r));
  }
  receber.mockRejectedValueOnce(new Error('fila cheia'));
  em(600_000);
  await vi.waitFor(() => expect(falhas).toEqual(['A posição ficou pendente de envio à loja.']));
  await parar();
  em(900_000);
  expect(vistas).toEqual(['12:00:00', '12:05:00']);

  await iniciarPosicoesEntrega(receber, () => {});
  await esquecerPosicoesAntigas();
  await esquecerPosicoesAntigas();
  expect(rota.removeWatcher.mock.calls).toEqual([[{ id: 'addWatcher' }], [{ id: 'addWatcher' }]]);
});

test('only paired devices that look like printers are offered, and receipts go out in plain letters', async () => {
  const provedor = await impressoraBluetoothDoAndroid();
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
  impressora.list.mockResolvedValue({
    devices: nomes.map((name, i) => ({ address: `00:${i}`, ...(name && { name }) })),
  });
  expect((await provedor?.listar())?.map(i => i.nome)).toEqual(['PT-210', 'MPT-II', 'Impressora 58mm', 'pos-80']);

  expect(await provedor?.imprimir('00:1', ['Não há saldo · Caixa 1', '❤️ 😀 |'])).toBe(true);
  const [[{ data, address } = { data: '', address: '' }] = []] = impressora.print.mock.calls;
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
  avisos.register.mockImplementation(async () => acontecer('registration', { value: 'token-1' }));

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
  const semServico = await avisosDoAndroid({ registrar, temFirebase: async () => false });
  expect(await semServico?.situacao()).toBe('INDISPONIVEL');
  expect(await semServico?.ativar()).toMatchObject({ ok: false, motivo: expect.stringContaining('Atualize o App') });
  expect(avisos.requestPermissions).not.toHaveBeenCalled();

  const provedor = await avisosDoAndroid({ registrar, temFirebase: async () => true });
  avisos.requestPermissions.mockResolvedValueOnce({ receive: 'denied' });
  expect(await provedor?.ativar()).toMatchObject({ ok: false, codigo: 'NEGADO' });

  vi.useFakeTimers();
  avisos.requestPermissions.mockResolvedValue({ receive: 'granted' });
  const semToken = provedor?.ativar();
  await vi.advanceTimersByTimeAsync(20_000);
  vi.useRealTimers();
  expect(await semToken).toMatchObject({ ok: false, motivo: expect.stringContaining('Confira a internet') });

  avisos.register.mockImplementation(async () => acontecer('registration', { value: 'token-2' }));
  expect(await provedor?.ativar()).toEqual({ ok: true, data: null });
});
