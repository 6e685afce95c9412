/*
 * Exercises the local cloud from outside, by handing Request objects straight to its `fetch` and
 * reading the answers. `abrir` builds a store with a clock that the test moves, and a phone with
 * its own key pair: `parear` trades an invitation for a device id, `assinar` builds a signed
 * envelope for that id, and `postar` sends it. So a test pairs before it signs. TVs sign nothing;
 * they go through `daTv` with a pairing secret and later a bearer token. `controle` plays the
 * people and the faults around the store.
 */
import { expect, test } from 'vitest';
import { escreverCanonico } from './assinatura.ts';
import { bytesDoTexto, resumoHex } from './bytes.ts';
import { criarLojaLocal, type Guardados, type Opcoes } from './index.ts';

const BASE = 'http://localhost/v2/mobile/organizations/albuquerque/sites/site-centro/nodes/node-centro';
const ECDSA = { name: 'ECDSA', namedCurve: 'P-256', hash: 'SHA-256' };

/**
 * The map has no entry for `=`, so the fallback drops the padding. The bytes FB FF give `+/8=` in
 * base64 and come out as `-_8`.
 */
const base64url = (bytes: ArrayBuffer) =>
  btoa(String.fromCharCode(...new Uint8Array(bytes))).replace(/[+/=]/g, c => ({ '+': '-', '/': '_' })[c] ?? '');

/** A phone that signs by hand, so that a test can spoil any part of what it sends. */
const abrir = async (opcoes: Opcoes = {}) => {
  // Milliseconds added to a fixed noon in UTC. Time stands still until `passar` raises this, so
  // the tests of time limits don't depend on how fast they run.
  let adianto = 0;
  const agora = () => new Date(Date.UTC(2026, 2, 7, 12) + adianto);
  const loja = criarLojaLocal({ ...opcoes, agora });
  // `false` keeps only the private key from being exported. A public key can always be exported,
  // which `parear` needs.
  const par = await crypto.subtle.generateKey(ECDSA, false, ['sign', 'verify']);

  // Lifts the fields of `details` to the top level beside the HTTP status, so that a test can
  // match `reason` directly. A success has no `reason`.
  const postar = async (servico: string, corpo: unknown) => {
    const resposta = await loja.fetch(new Request(BASE + servico, { method: 'POST', body: JSON.stringify(corpo) }));
    const { details, ...resto } = await resposta.json();
    return { status: resposta.status, ...details, ...resto };
  };
  // Without `deviceId` the field is undefined, JSON leaves it out, and the cloud answers with an
  // id. Passing a known id pairs that same device again.
  const parear = async (convite: string, deviceId?: string, chave = par.publicKey) =>
    postar('/pair', {
      deviceId,
      code: /codigo=(\d{8})/.exec(convite)?.[1],
      deviceName: 'Balcão',
      platform: 'WEB_PWA',
      publicKey: await crypto.subtle.exportKey('jwk', chave),
    });

  /** `canonico` is the text that the signature covers for `body`. */
  const assinar = async (
    deviceId: string,
    { path = '/v1/app/session/logout', body = null as unknown, canonico = escreverCanonico(body), haMs = 0 } = {},
  ) => {
    // The order of these fields matters: `Object.values` below turns them into signed lines in
    // just this order. A positive `haMs` makes the envelope look that much older than the store's
    // clock.
    const envelope = {
      deviceId,
      method: 'POST',
      path,
      timestamp: new Date(agora().getTime() - haMs).toISOString(),
      nonce: base64url(crypto.getRandomValues(new Uint8Array(24)).buffer),
    };
    // Four fixed lines and five from the envelope, then the hash of the canonical body as the
    // tenth. The body is signed only through that hash, so a `canonico` that differs from the
    // body's real canonical text spoils the signature.
    const linhas = ['aruve-mobile/2.0.0', 'albuquerque', 'site-centro', 'node-centro', ...Object.values(envelope)];
    const texto = bytesDoTexto([...linhas, await resumoHex(canonico)].join('\n'));
    return { ...envelope, body, signature: base64url(await crypto.subtle.sign(ECDSA, par.privateKey, texto)) };
  };
  return { ...loja, postar, parear, assinar, passar: (ms: number) => (adianto += ms) };
};

test('a code pairs one device, in its own store, within ten minutes', async () => {
  const { controle, parear, passar } = await abrir();
  expect(await parear(controle.convite({ legado: true }))).toMatchObject({ reason: 'PAIRING_CODE_INVALID' });
  const primeiro = controle.convite();
  const { deviceId } = await parear(primeiro);
  expect(await parear(primeiro)).toMatchObject({ reason: 'PAIRING_CODE_USED' });

  // The same id with the same key is accepted again under a new code. With another key it is
  // refused, even though the code is fresh.
  expect(await parear(controle.convite(), deviceId)).toMatchObject({ status: 200, deviceId });
  const alheia = await crypto.subtle.generateKey(ECDSA, false, ['sign', 'verify']);
  expect(await parear(controle.convite(), deviceId, alheia.publicKey)).toMatchObject({ reason: 'SIGNATURE_INVALID' });

  // The limit itself is already too late: at exactly 600,000 ms the code has expired.
  const velho = controle.convite();
  passar(10 * 60_000);
  expect(await parear(velho)).toMatchObject({ reason: 'PAIRING_CODE_EXPIRED' });
});

test('a signed call is taken once, from a known device, and only unchanged', async () => {
  const { controle, parear, assinar, postar } = await abrir();
  const { deviceId } = await parear(controle.convite());
  const body = { b: 'é/', a: [3, { d: null, c: true }], 10: 2, 9: 1e21 };
  // Written by hand to pin the format: 9 comes before 10, which sorting as text would reverse,
  // nested keys are sorted too, arrays keep their order, and 1e21 becomes `1e+21`.
  const bom = await assinar(deviceId, { body, canonico: '{"9":1e+21,"10":2,"a":[3,{"c":true,"d":null}],"b":"é/"}' });
  // The spoiled copy goes first and carries the same nonce. As the good one is still accepted
  // after it, a failed signature does not use the nonce up.
  expect(await postar('/call', { ...bom, body: { ...body, 9: 1 } })).toMatchObject({ reason: 'SIGNATURE_INVALID' });
  expect(await postar('/call', bom)).toEqual({ status: 200, data: null });
  expect(await postar('/call', bom)).toMatchObject({ reason: 'NONCE_REUSED' });

  const recusas = async () => {
    const chamadas = [assinar(deviceId), assinar('outro'), assinar(deviceId, { haMs: 301_000 })];
    return Promise.all(chamadas.map(async c => (await postar('/call', await c)).reason));
  };
  expect(await recusas()).toEqual([undefined, 'DEVICE_UNKNOWN', 'CLOCK_SKEW']);
  // An envelope that was signed for a store route is refused at the cloud's own endpoints.
  expect(await postar('/sites', await assinar(deviceId))).toMatchObject({ reason: 'ROUTE_NOT_ALLOWED' });
  controle.bloquear();
  expect(await postar('/call', await assinar(deviceId))).toMatchObject({ reason: 'DEVICE_REVOKED' });
});

test('a store that hangs holds up only its own calls, until the app gives them up', async () => {
  const { controle, controleDe, fetch, parear, assinar, postar } = await abrir();
  const { deviceId } = await parear(controle.convite());
  controleDe('distrito').falhar({ tipo: 'prender', vezes: 'sempre' });
  expect(await postar('/call', await assinar(deviceId))).toEqual({ status: 200, data: null });

  // From here the test's own store hangs. The call goes through `fetch` directly because `postar`
  // takes no abort signal. Pairing still answers meanwhile, as it doesn't wait for the store.
  controle.falhar({ tipo: 'prender', vezes: 'sempre' });
  const body = JSON.stringify(await assinar(deviceId));
  const presa = fetch(new Request(`${BASE}/call`, { method: 'POST', body, signal: AbortSignal.timeout(50) }));
  await expect(presa).rejects.toMatchObject({ name: 'TimeoutError' });
  expect(await parear(controle.convite(), deviceId)).toMatchObject({ status: 200 });
  controle.pararDeFalhar();
  expect(await postar('/call', await assinar(deviceId))).toEqual({ status: 200, data: null });
});

test("another origin may call with the app's headers and read how long to wait", async () => {
  const { fetch, controle } = criarLojaLocal();
  const antes = await fetch(new Request(`${BASE}/call`, { method: 'OPTIONS' }));
  expect([antes.status, antes.headers.get('access-control-allow-headers')]).toEqual([
    204,
    'content-type, x-api-version, authorization, x-tv-pairing-secret',
  ]);
  // The body `{}` has no envelope, yet the answer is 429, so this fault comes before any check of
  // the signature. Browsers hide `retry-after` from scripts of another origin unless it is
  // exposed.
  controle.falhar({ tipo: 'recusar', status: 429, retryAfter: '30' });
  const cheia = await fetch(new Request(`${BASE}/call`, { method: 'POST', body: '{}' }));
  expect([cheia.status, cheia.headers.get('retry-after')]).toEqual([429, '30']);
  expect(cheia.headers.get('access-control-expose-headers')).toBe('retry-after');
});

const daTv = async (loja: (pedido: Request) => Promise<Response>, caminho: string, headers = {}) => {
  const method = caminho === '/pairing' ? 'POST' : 'GET';
  return (await loja(new Request(`http://localhost/v2/tv${caminho}`, { method, headers }))).json();
};

test('a TV is linked by the owner alone, with the consent of each store, and survives a restart', async () => {
  let guardados: Guardados | null = null;
  // The clone freezes each saved state, so later changes in the running store can't leak into what
  // the restart below receives.
  const { controle, fetch, parear, assinar, postar } = await abrir({ aoMudar: g => (guardados = structuredClone(g)) });
  const { pairingId, secret, code } = await daTv(fetch, '/pairing');
  const conferir = (segredo: string, loja = fetch) =>
    daTv(loja, `/pairing/${pairingId}`, { 'x-tv-pairing-secret': segredo });
  // A wrong secret gets the same answer as an expired pairing, not an error of its own.
  expect([await conferir(secret), await conferir('outro')]).toEqual([{ state: 'WAITING' }, { state: 'EXPIRED' }]);

  // A path under `/v2` is an endpoint of the cloud and is posted to `servico`. Any other path is a
  // store route and travels through `/call`, which is why the grants pass an empty `servico`.
  const pedir = async (deviceId: string, servico: string, body: unknown, path = `/v2/mobile${servico}`) =>
    postar(path.startsWith('/v2') ? servico : '/call', await assinar(deviceId, { path, body }));
  const { deviceId: gerente } = await parear(controle.convite({ para: 'gerente' }));
  expect(await pedir(gerente, '/tv/lookup', { code })).toMatchObject({ reason: 'TV_OWNER_ONLY' });
  const { deviceId: dona } = await parear(controle.convite());
  const { tvId } = await pedir(dona, '/tv/lookup', { code });
  const stores = [{ physicalSiteId: 'site-centro', storeNodeId: 'node-centro' }];
  const ligacao = { code, name: 'Escritório', stores, mode: 'ALTERNAR', seconds: 15, hidden: true };
  // The same request fails here and succeeds after the owner's grant. The grant needs the `tvId`,
  // so the lookup has to come before both.
  expect(await pedir(dona, '/tv/link', ligacao)).toMatchObject({ reason: 'TV_NOT_GRANTED' });
  expect(await pedir(gerente, '', { tvId }, '/v1/app/tv/grants')).toMatchObject({ reason: 'OWNER_ONLY' });
  await pedir(dona, '', { tvId }, '/v1/app/tv/grants');
  expect(await pedir(dona, '/tv/link', ligacao)).toMatchObject({ tv: { tvId, name: 'Escritório' } });

  // The new instance gets nothing but the last saved state, and the TV's old pairing id and secret
  // must still yield a token there.
  const depois = criarLojaLocal({ guardados }).fetch;
  const { token } = await conferir(secret, depois);
  const painel = await daTv(depois, '/panel', { authorization: `Bearer ${token}` });
  // A register whose closing is still to be checked does not count as closed.
  expect(painel.lojas).toMatchObject([{ caixasAbertos: 7, caixasTotal: 8 }]);
  // The TV hides values, so the answer has no amount in it: amounts are texts with two decimals.
  expect(JSON.stringify(painel)).not.toMatch(/"-?\d+\.\d\d"/);
  expect(await daTv(fetch, '/panel', { authorization: 'Bearer x' })).toEqual({ details: { reason: 'TV_REVOKED' } });
});

test('a silent store keeps its figures on the TV until its day is over', async () => {
  const { controle, fetch, passar } = await abrir();
  const { pairingId, secret, code } = await daTv(fetch, '/pairing');
  controle.ligarTv({ codigo: code });
  const { token } = await daTv(fetch, `/pairing/${pairingId}`, { 'x-tv-pairing-secret': secret });
  const painel = () => daTv(fetch, '/panel', { authorization: `Bearer ${token}` });
  // Read while the store still answers, to compare with the panel after it goes silent.
  const { grupo } = await painel();
  controle.ligar(false);
  expect(await painel()).toMatchObject({ grupo, lojas: [{ situacao: 'SEM_RESPOSTA', temDados: true }] });
  // A full day takes the clock to the next noon. The kept figures then belong to yesterday, so the
  // group's total falls to zero.
  passar(24 * 3_600_000);
  expect(await painel()).toMatchObject({ grupo: { total: '0.00' }, lojas: [{ temDados: false }] });
});
