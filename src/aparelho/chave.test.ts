/*
 * Checks the canonical JSON, the base64url text, the signed envelope and the device's key from the
 * outside. The envelope test plays the receiver: it rebuilds the signed text by hand from the
 * returned request, imports the public key and verifies the signature. A change to the order of
 * the lines, to the version prefix or to the hashing of the body therefore fails here.
 */
import { expect, test, vi } from 'vitest';
import { base64url, deBase64url } from '../kit/base64';
import { sha256Hex } from '../kit/resumo';
import { assinar, chaveDoAparelho, chavePublica, jsonCanonico } from './chave';
import { cofreEmMemoria } from './cofre';

// Names sort by code unit, so Z comes before a and é last, while 9 precedes 10 because JavaScript
// lists whole-number names first. An undefined member vanishes, but inside an array it becomes
// null.
test.each([
  [undefined, 'null'],
  [{ b: 1, a: [3, { d: null, c: true }] }, '{"a":[3,{"c":true,"d":null}],"b":1}'],
  [{ b: 0, 10: 0, 9: 0, 'a!': 0, a: 0, Z: 0, é: 0 }, '{"9":0,"10":0,"Z":0,"a":0,"a!":0,"b":0,"é":0}'],
  [{ sai: undefined, fica: [undefined], quando: new Date(0) }, '{"fica":[null],"quando":"1970-01-01T00:00:00.000Z"}'],
  [JSON.parse('{"b":1,"__proto__":{"a":2}}'), '{"__proto__":{"a":2},"b":1}'],
  ['é/\u0001\ud800', '"é/\\u0001\\ud800"'],
  [[100.0, 0.1, 1e21, 1e-7, -0, Number.NaN], '[100,0.1,1e+21,1e-7,0,null]'],
])('the canonical text of %j', (valor, texto) => {
  expect(jsonCanonico(valor)).toBe(texto);
});

test('base64url has its own alphabet and no padding', () => {
  // The bits split into 62, 63, 63, 62, 63 and a padded 48, which gives both special characters
  // and no trailing equals signs.
  expect(base64url(new Uint8Array([0xfb, 0xff, 0xfe, 0xff]))).toBe('-__-_w');
  expect(base64url(new ArrayBuffer(0))).toBe('');
});

test.each([
  ['a scoped link', { physicalSiteId: 's1', storeNodeId: 'n1' }, 'aruve-mobile/2.0.0\norg\ns1\nn1\n'],
  ['a link with a site only', { physicalSiteId: 's1' }, 'aruve-mobile/1.0.0\norg\n'],
])('the receiver can check what %s signed', async (_, escopo, comeco) => {
  const par = await chaveDoAparelho(cofreEmMemoria());
  const vinculo = { organizacao: 'org', deviceId: 'd1', ...escopo };
  const pedir = () =>
    assinar(par, vinculo, { method: 'POST', path: '/v1/x?a=1', body: { b: 1, a: 'é' } }, new Date(1e12));
  const { signature, ...pedido } = await pedir();
  expect(pedido).toEqual({
    deviceId: 'd1',
    method: 'POST',
    path: '/v1/x?a=1',
    body: { b: 1, a: 'é' },
    timestamp: '2001-09-09T01:46:40.000Z',
    nonce: expect.stringMatching(/^[\w-]{32}$/),
  });
  // The body was built with b first; the hash is taken over the sorted text.
  const corpo = await sha256Hex('{"a":"é","b":1}');
  const texto = `${comeco}d1\nPOST\n/v1/x?a=1\n${pedido.timestamp}\n${pedido.nonce}\n${corpo}`;
  const publica = await crypto.subtle.importKey(
    'jwk',
    { ...(await chavePublica(par)) },
    { name: 'ECDSA', namedCurve: 'P-256' },
    false,
    ['verify'],
  );
  const ecdsa = { name: 'ECDSA', hash: 'SHA-256' };
  expect(await crypto.subtle.verify(ecdsa, publica, deBase64url(signature), new TextEncoder().encode(texto))).toBe(
    true,
  );
  // The date is the same in both calls, so only the random bytes can make the nonces differ.
  expect((await pedir()).nonce).not.toBe(pedido.nonce);
});

test('a device has one key, which cannot be read out; a failed attempt is forgotten', async () => {
  const cofre = cofreEmMemoria();
  const guardar = vi.spyOn(cofre, 'guardarChave').mockRejectedValueOnce(new Error('sem espaço'));
  await expect(chaveDoAparelho(cofre)).rejects.toThrow('sem espaço');
  const [uma, outra] = await Promise.all([chaveDoAparelho(cofre), chaveDoAparelho(cofre)]);
  expect(uma).toBe(outra);
  // One call for the failed attempt and one shared by the two simultaneous requests.
  expect(guardar).toHaveBeenCalledTimes(2);
  await expect(crypto.subtle.exportKey('pkcs8', uma.privateKey)).rejects.toThrow();
});
