import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import type { CameraDeFoto } from '../src/aparelho/contrato.ts';
import { abrirNavegador, CELULAR, empacotar } from './app.ts';

/**
 * Two fake cameras give the switch between front and rear something to switch to, and the fake
 * permission prompt answers itself, so no request waits for a person.
 */
const { perfil } = await abrirNavegador([
  '--use-fake-device-for-media-stream=device-count=2',
  '--use-fake-ui-for-media-stream',
]);
const porKit = await empacotar('testes/kit.pagina.ts', 'kit');

/**
 * A type for the compiler only. The value exists in the page once `porKit` has run, so `kit` can
 * be used inside `evaluate` but not in the test itself.
 */
declare const kit: typeof import('./kit.pagina.ts');

/** An empty page with the kit in it. */
const abrir = async (preparar: () => void = () => {}) => {
  const contexto = await perfil({ ...CELULAR, permissions: ['camera', 'clipboard-read', 'clipboard-write'] });
  // Browsers offer the camera and the clipboard only to secure origins, hence https. The route
  // answers the address itself, so nothing goes out to the network.
  const endereco = 'https://app.example/';
  await contexto.route(endereco, r => r.fulfill({ contentType: 'text/html', body: '<!doctype html><body></body>' }));
  const pagina = await contexto.newPage();
  // The order matters: an init script runs at the next navigation, so it must be registered before
  // `goto`. The kit comes after it, since a navigation would wipe the globals of the page. What
  // `preparar` replaces is therefore already replaced when the kit loads.
  await pagina.addInitScript(preparar);
  await pagina.goto(endereco);
  await porKit(pagina);
  return pagina;
};

/** What the journeys of the camera look at: every request for a side, and how many tracks are running. */
declare const vigia: {
  /**
   * The sides asked for, in order, including requests that were then refused.
   */
  pedidos: string[];
  /**
   * Sides whose next requests fail. A test pushes a side to break it and pops it to repair it.
   */
  recusados: string[];
  /**
   * When true, both sides get the first camera, as on a device that has just one.
   */
  umaSo: boolean;
  ligadas(): number;
  camera: CameraDeFoto;
};

/**
 * Wraps `getUserMedia` before the kit loads, then creates the camera and draws its area. The
 * second step cannot move into the init script, because `kit` and the body do not exist yet when
 * that runs.
 */
const abrirCamera = async () => {
  const pagina = await abrir(() => {
    const faixas: MediaStreamTrack[] = [];
    const pedidos: string[] = [];
    const recusados: string[] = [];
    const { mediaDevices } = navigator;
    // Bound to its object, since browsers reject the call without it, and kept before the
    // replacement, or the wrapper would call itself.
    const pedir = mediaDevices.getUserMedia.bind(mediaDevices);
    mediaDevices.getUserMedia = async pedido => {
      // The side is read from `facingMode.ideal`; a request with no `facingMode` ends here in a
      // TypeError.
      const lado = Object(pedido?.video).facingMode.ideal;
      pedidos.push(lado);
      // Fake cameras have no front and back: the last one plays the front camera.
      const cameras = (await mediaDevices.enumerateDevices()).filter(d => d.kind === 'videoinput');
      // With two cameras, 'user' takes index -1, the second, and the rear side index 0. With
      // `umaSo` both take index 0. The flag is read at each call, so a test can change it midway.
      const exact = cameras.at(lado === 'user' && !vigia.umaSo ? -1 : 0)?.deviceId ?? '';
      const fluxo = await pedir({ video: { deviceId: { exact } } });
      // Noted before the refusal below, so that `ligadas` counts the tracks of refused requests
      // too.
      faixas.push(...fluxo.getTracks());
      // A refused side opens its camera, stops it and then fails as a busy device does. Without
      // the stop, `ligadas` would report a running track that the kit never received.
      if (!recusados.includes(lado)) return fluxo;
      for (const f of fluxo.getTracks()) f.stop();
      throw new DOMException('', 'NotReadableError');
    };
    const ligadas = () => faixas.filter(f => f.readyState === 'live').length;
    // The arrays are shared with the wrapper, so pushes from a test take effect there. `umaSo` is
    // a plain value and has to be set on `vigia` itself.
    Object.assign(globalThis, { vigia: { pedidos, recusados, ligadas, umaSo: false } });
  });
  await pagina.evaluate(() => {
    Object.assign(vigia, { camera: kit.cameraDeFotoNoNavegador() });
    document.body.innerHTML = kit.areaDaCamera('cli-camera', 'cli');
  });
  return pagina;
};

test('a photo is taken from the picture, never from the black before it', async () => {
  const pagina = await abrirCamera();
  const [cedo, foto] = await pagina.evaluate(async () => {
    const video = document.querySelector('video');
    if (!video) throw new Error('sem vídeo');
    // Not awaited on purpose: the next line asks for a photo while the camera is still opening and
    // must get an empty string, not a black frame.
    const abrindo = vigia.camera.abrir(video);
    const cedo = await vigia.camera.tirar(video);
    await abrindo;
    const imagem = new Image();
    imagem.src = await vigia.camera.tirar(video);
    await imagem.decode();
    // The 23 characters are exactly the prefix `data:image/jpeg;base64,`. The natural size is
    // known only after `decode`, hence the wait before it.
    return [cedo, [imagem.src.slice(0, 23), imagem.naturalWidth, imagem.naturalHeight]];
  });
  expect(cedo).toBe('');
  expect(foto).toEqual(['data:image/jpeg;base64,', 360, 420]);
});

test('the camera follows redraws with one request and is off once its picture is gone', async () => {
  const pagina = await abrirCamera();
  const estado = await pagina.evaluate(async () => {
    const { camera, pedidos, ligadas } = vigia;
    // Looked up anew at each call, because a redraw replaces the element. With no video on the
    // page, a detached one stands in so that the calls still get an element.
    const video = () => document.querySelector('video') ?? document.createElement('video');
    const passos: unknown[] = [];
    const anotar = () => passos.push([pedidos.length, ligadas()]);

    // The page is redrawn while the camera opens: the newest element gets the picture.
    const primeira = camera.abrir(video());
    document.body.innerHTML = kit.areaDaCamera('cli-camera', 'cli');
    kit.fecharCameraSemVideo(document.body, camera);
    await Promise.all([primeira, camera.abrir(video())]);
    passos.push(video().videoWidth > 0);
    anotar();

    // The phone was locked, which ends the camera's track.
    const { srcObject } = video();
    // `stop()` fires no 'ended' event, so the camera can learn of the dead track only by looking
    // at it when it is opened again. That costs the second request.
    if (srcObject instanceof MediaStream) for (const f of srcObject.getTracks()) f.stop();
    await camera.abrir(video());
    anotar();

    // The person leaves while the app is switching to the other camera.
    const virando = camera.virar?.(video());
    // The video disappears while the third request is under way. The track it brings must be
    // stopped as well, giving 3 requests and 0 live tracks, and the side stays the rear one
    // because the switch was not completed.
    document.body.innerHTML = '';
    kit.fecharCameraSemVideo(document.body, camera);
    await virando;
    anotar();
    passos.push(camera.lado());
    return passos;
  });
  expect(estado).toEqual([true, [1, 1], [2, 1], [3, 0], 'TRASEIRA']);
});

test('the buttons follow the camera in use', async () => {
  const pagina = await abrirCamera();
  const passos = await pagina.evaluate(async () => {
    const { camera, recusados } = vigia;
    const raiz = document.body;
    const video = document.querySelector('video');
    const virar = document.querySelector<HTMLElement>('[data-acao="cli-cam-virar"]');
    const luz = document.querySelector<HTMLElement>('[data-acao="cli-cam-luz"]');
    if (!video || !virar || !luz) throw new Error('sem a área da câmera');
    const passos: unknown[] = [];
    // The elements are evaluated from left to right, so the side and the torch button are read
    // after the switch has ended.
    const flip = async () => [await kit.virarACamera(raiz, 'cli', camera, video), camera.lado(), luz.hidden];

    await camera.abrir(video);
    // Only the front camera has no torch here.
    MediaStreamTrack.prototype.getCapabilities = () => Object({ torch: camera.lado() === 'TRASEIRA' });
    // The torch setting is accepted without reaching the fake camera, so the button can follow an
    // apparent success.
    MediaStreamTrack.prototype.applyConstraints = async () => {};
    // The capabilities changed after the camera had opened, so the buttons have to be adjusted
    // once more by hand.
    kit.ajustarBotoesDaCamera(raiz, 'cli', camera);
    for (const _ of [1, 2]) passos.push([await kit.alternarALanterna(raiz, 'cli', camera), luz.ariaPressed]);
    passos.push(await flip(), await flip());

    // With the front refused, the switch falls back to the rear: 'IGUAL', with the side and the
    // torch button as before. The pop then lifts the refusal, so the next 'IGUAL' comes from
    // having a single camera.
    recusados.push('user');
    passos.push(await flip());
    recusados.pop();
    vigia.umaSo = true;
    passos.push(await flip(), [virar.hidden, virar.title]);
    // Now the way back is refused too. The result is 'FALHOU', and the count taken after it must
    // be 0, so no track is left running.
    recusados.push('user', 'environment');
    passos.push(await flip(), vigia.ligadas());
    return passos;
  });
  expect(passos).toEqual([
    [true, 'true'],
    [false, 'false'],
    ['VIROU', 'FRONTAL', true],
    ['VIROU', 'TRASEIRA', false],
    ['IGUAL', 'TRASEIRA', false],
    ['IGUAL', 'TRASEIRA', false],
    [true, 'Este aparelho só tem uma câmera.'],
    ['FALHOU', 'TRASEIRA', false],
    0,
  ]);
});

test('without a way to share, the file is downloaded whole and the text copied', async () => {
  const pagina = await abrir();
  // Listening starts before the share, because a download that began earlier would go unnoticed.
  const baixado = pagina.waitForEvent('download');
  const resultado = await pagina.evaluate(() => {
    // 'ç' and 'ú' take two bytes each in UTF-8, so a file that was cut or re-encoded would not
    // read back as the same text.
    const bytes = new TextEncoder().encode('%PDF-1.4 açúcar');
    return kit.compartilharPdf(bytes, 'Orcamento-1.pdf', 'Olá!', 'Orçamento');
  });
  expect(resultado).toBe('BAIXADO');
  expect((await baixado).suggestedFilename()).toBe('Orcamento-1.pdf');
  expect(readFileSync(await (await baixado).path(), 'utf8')).toBe('%PDF-1.4 açúcar');
  const colado = await pagina.evaluate(async () => [
    await kit.copiarTexto('Olá, Ana!'),
    await navigator.clipboard.readText(),
  ]);
  expect(colado).toEqual([true, 'Olá, Ana!']);
});

test('the share sheet of a browser: shared, closed by the person, broken', async () => {
  const pagina = await abrir();
  const resultados = await pagina.evaluate(async () => {
    const levados: unknown[] = [];
    // One outcome for each call, in order; null means that the sharing works. A plain Error saying
    // 'Share canceled' must count as a cancellation just like an AbortError, while another message
    // is a failure.
    const falhas = [null, new DOMException('', 'AbortError'), new Error('Share canceled'), new Error('no permission')];
    Object.assign(navigator, {
      canShare: () => true,
      share: async ({ files, ...resto }: { files: File[] }) => {
        levados.push([resto, files.map(f => [f.name, f.type, f.size])]);
        const falha = falhas.shift();
        if (falha) throw falha;
      },
    });
    const resultados: string[] = [];
    // Goes over a copy, because `share` shifts the original. Over the original, the loop would end
    // after two rounds instead of four.
    for (const _ of [...falhas]) {
      resultados.push(await kit.compartilharVideo(new Uint8Array(3), 'ofertas.mp4', 'Só hoje', 'Vídeo'));
    }
    return [resultados, levados[0]];
  });
  expect(resultados).toEqual([
    ['COMPARTILHADO', 'CANCELADO', 'CANCELADO', 'FALHOU'],
    [{ title: 'Vídeo', text: 'Só hoje' }, [['ofertas.mp4', 'video/mp4', 3]]],
  ]);
});

/** The phone behind the package's bridge: its files, its free space, the longest text that crossed, what was shared. */
interface Celular {
  arquivos: Record<string, Blob>;
  /**
   * In bytes. Writing lowers it, and deleting a file does not give it back.
   */
  livre: number;
  maior: number;
  partilhas: unknown[];
}
declare const celular: Celular;

/**
 * Makes the page look like the Android package to Capacitor, which reads these globals when it
 * loads; that is why they are set in the init script.
 */
const abrirNoApk = () =>
  abrir(() => {
    const celular: Celular = { arquivos: {}, livre: 60e6, maior: 0, partilhas: [] };
    // `writeFile` leaves `antes` empty and so starts the file afresh, while `appendFile` passes
    // what is already stored. The space is charged before the file is stored, so a piece that does
    // not fit leaves the file as it was.
    const gravar = ({ path = '', data = '' }: Record<string, string>, antes = new Blob()) => {
      // `fromBase64` is not in the published types yet.
      const pedaco = new Blob([Object(Uint8Array).fromBase64(data)]);
      celular.maior = Math.max(celular.maior, data.length);
      celular.livre -= pedaco.size;
      if (celular.livre < 0) throw new Error('ENOSPC');
      celular.arquivos[path] = new Blob([antes, pedaco]);
      return { uri: `file:///${path}` };
    };
    const metodos: Record<string, (opcoes: Record<string, string>) => unknown> = {
      writeFile: o => gravar(o),
      appendFile: o => gravar(o, celular.arquivos[o.path ?? '']),
      deleteFile: ({ path = '' }) => delete celular.arquivos[path],
      share: o => celular.partilhas.push(o),
    };
    // Capacitor builds the native methods from these headers, and 'promise' sends their calls to
    // `nativePromise`. The plugin's name is ignored there, so both plugins share one table and
    // list the same methods.
    const methods = Object.keys(metodos).map(name => ({ name, rtype: 'promise' }));
    const Capacitor = {
      PluginHeaders: ['Filesystem', 'Share'].map(name => ({ name, methods })),
      nativePromise: async (_: string, metodo: string, opcoes: Record<string, string>) => metodos[metodo]?.(opcoes),
    };
    Object.assign(globalThis, { androidBridge: {}, celular, Capacitor });
  });

test('in the package a 40 MB video crosses the bridge in pieces, whole or not at all', async () => {
  const pagina = await abrirNoApk();
  const visto = await pagina.evaluate(async () => {
    // A Uint8Array keeps the low 8 bits, so the value changes every 512 bytes and starts over
    // after 131,072.
    const video = new Uint8Array(40e6).map((_, i) => i >> 9);
    const resumo = async (b: BufferSource) => String(new Uint8Array(await crypto.subtle.digest('SHA-256', b)));
    const partilhado = await kit.compartilharVideo(video, 'ofertas.mp4', 'Só hoje', 'Vídeo');
    const gravado = await celular.arquivos['ofertas.mp4']?.arrayBuffer();
    const inteiro = gravado && (await resumo(gravado)) === (await resumo(video));
    // The first video left 60e6 - 40e6 = 20e6 bytes, so this save runs out of space partway. The
    // list of files must then show no half-written second one.
    const semEspaco = await kit.salvarVideo(video, 'ofertas.mp4');
    return { partilhado, inteiro, semEspaco, ...celular, arquivos: Object.keys(celular.arquivos) };
  });
  expect(visto).toMatchObject({
    partilhado: 'COMPARTILHADO',
    inteiro: true,
    partilhas: [
      { title: 'Vídeo', text: 'Só hoje', files: ['file:///ofertas.mp4'], dialogTitle: 'Compartilhar o vídeo' },
    ],
    semEspaco: { ok: false, motivo: 'SEM_PASTA' },
    arquivos: ['ofertas.mp4'],
  });
  // Exactly 2 ** 20 characters still pass. That much base64 carries 786,432 bytes, so the 40 MB
  // need at least 51 pieces.
  expect(visto.maior).toBeLessThan(2 ** 20 + 1);
});

test('in the package a PDF to be seen goes to the share sheet', async () => {
  const pagina = await abrirNoApk();
  expect(await pagina.evaluate(() => kit.baixarPdf(new Uint8Array(9), 'Orcamento-1/2026.pdf', true))).toBe(true);
  // Polled, because the true above does not prove that the share has already reached the bridge.
  // The slash in the name must have become a hyphen, or it would name a folder.
  await pagina.waitForFunction(() => celular.partilhas.length);
  expect(await pagina.evaluate(() => celular.partilhas)).toMatchObject([{ files: ['file:///Orcamento-1-2026.pdf'] }]);
  expect(await pagina.evaluate(() => kit.salvarVideo(new Uint8Array(9), 'v.mp4'))).toEqual({
    ok: true,
    onde: 'Documentos/ARUVE/v.mp4',
  });
});

test('a logo becomes a small JPEG on white; what is no picture becomes no logo', async () => {
  const pagina = await abrir();
  const logos = await pagina.evaluate(async () => {
    // Nothing is drawn, so the PNG is fully transparent. A JPEG has no transparency, and without a
    // white ground such pixels usually turn black.
    const imagem = (largura: number, altura: number, tipo: string) => {
      const folha = Object.assign(document.createElement('canvas'), { width: largura, height: altura });
      folha.getContext('2d');
      return folha.toDataURL(tipo);
    };
    // 1200 by 400 shrinks by 4 to 300 by 100, and 200 by 100 keeps its size. The 20 by 20 WebP
    // gives null, as do the entries after it.
    const casos = [
      imagem(1200, 400, 'image/png'),
      imagem(200, 100, 'image/jpeg'),
      imagem(20, 20, 'image/webp'),
      'data:image/png;base64,AAAA',
      'https://x.example/logo.png',
      '',
    ];
    const logos = await Promise.all(casos.map(kit.logoParaPdf));
    const png = logos[0] && (await createImageBitmap(new Blob([logos[0].jpeg])));
    // A canvas of one pixel keeps just the top left corner of the logo. Opaque white there shows
    // that the transparency was filled; with no logo drawn it would read 0, 0, 0, 0.
    const pincel = new OffscreenCanvas(1, 1).getContext('2d');
    if (png) pincel?.drawImage(png, 0, 0);
    return [...logos.map(l => l && [l.largura, l.altura]), [...(pincel?.getImageData(0, 0, 1, 1).data ?? [])]];
  });
  expect(logos).toEqual([[300, 100], [200, 100], null, null, null, null, [255, 255, 255, 255]]);
});
