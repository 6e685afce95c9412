/*
 * Pins down how pairing links are read and written, and how the records that come of them are
 * named. The link tests start from one valid QR or invite and change a part of it, so that a
 * refusal comes from that part. The expected namespaces are written out in full because they are
 * parts of storage keys: another spelling would leave a device's kept records unfound.
 */
import { expect, test } from 'vitest';
import type { LinkDePareamento } from '../porta/contrato';
import {
  continuar,
  conviteDoLink,
  identidadeDoVinculo,
  lerLinkDePareamento,
  marcaDePareamentoNoNavegador,
  NUVEM_ARUVE,
  namespaceDoVinculo,
  soDemonstracaoNoEndereco,
} from './vinculos';

const PARAMETROS = { nuvem: NUVEM_ARUVE, org: 'org_1', codigo: '12345678' };
/**
 * A change replaces the parameter of the same name or adds a new one, and its value is
 * percent-encoded.
 */
const qr = (mudancas: Record<string, string> = {}) =>
  `aruve://parear?${new URLSearchParams({ ...PARAMETROS, ...mudancas })}`;
const LEGADO: LinkDePareamento = { nuvem: NUVEM_ARUVE, organizacao: 'org_1', codigo: '12345678' };

test.each([
  ['the plain one', ` ${qr()}\n`, LEGADO],
  ['a final slash of the cloud', qr({ nuvem: `${NUVEM_ARUVE}/` }), LEGADO],
  ['a cloud on the device', qr({ nuvem: 'http://localhost:8080' }), { ...LEGADO, nuvem: 'http://localhost:8080' }],
  [
    'a scope and a use',
    qr({ site: 's', node: 'n', uso: 'loja' }),
    { ...LEGADO, physicalSiteId: 's', storeNodeId: 'n', uso: 'LOJA' },
  ],
])('reads a QR: %s', (_, texto, link) => {
  expect(lerLinkDePareamento(texto)).toEqual(link);
});

// The line break is encoded as `%0A`, so `trim` does not remove it and the pattern for eight
// digits must refuse it. An empty `site` or `use` counts as present: it makes the link invalid
// instead of being read as left out.
test.each([
  ['no address at all', '12345678'],
  ['another host', qr().replace('parear', 'pareare')],
  ['another scheme', qr().replace('aruve:', 'outro:')],
  ['another cloud', qr({ nuvem: 'https://nuvem.example' })],
  ['a look-alike of the device', qr({ nuvem: 'http://localhost.example' })],
  ['a path in the cloud', qr({ nuvem: `${NUVEM_ARUVE}/x` })],
  ['a short code', qr({ codigo: '1234567' })],
  ['a code with a line break', qr({ codigo: '12345678\n' })],
  ['a long organisation', qr({ org: 'a'.repeat(129) })],
  ['a site without a node', qr({ site: 's' })],
  ['an empty scope', qr({ site: '', node: '' })],
  ['a use in upper case', qr({ uso: 'LOJA' })],
  ['an empty use', qr({ uso: '' })],
])('refuses a QR: %s', (_, texto) => {
  expect(lerLinkDePareamento(texto)).toBeNull();
});

test('an invite carries the whole link', () => {
  const link: LinkDePareamento = { ...LEGADO, physicalSiteId: 's', storeNodeId: 'n', uso: 'QUALQUER' };
  const convite = conviteDoLink(link);
  expect(convite).toBe(
    `${NUVEM_ARUVE}/app/#parear?nuvem=${encodeURIComponent(NUVEM_ARUVE)}&org=org_1&codigo=12345678&uso=qualquer&site=s&node=n`,
  );
  expect(lerLinkDePareamento(convite)).toEqual(link);
  expect(lerLinkDePareamento(convite.replace('/app/', '/app/index.html'))).toEqual(link);
});

// `replace` changes the first match, which is in the address. The cloud named after the `#` is
// percent-encoded and stays as it was, so in the last case the two origins differ.
test.each([
  ['without encryption', (c: string) => c.replace('https:', 'http:')],
  ['with a user', (c: string) => c.replace('https://', 'https://eu@')],
  ['at another path', (c: string) => c.replace('/app/', '/app')],
  ['on a cloud that it does not name', (c: string) => c.replace(NUVEM_ARUVE, 'https://nuvem.example')],
])('refuses an invite %s', (_, mudar) => {
  expect(lerLinkDePareamento(mudar(conviteDoLink(LEGADO)))).toBeNull();
});

test('a link of the older kind and a scoped one of the same organisation never share records', () => {
  // An organisation read from a link has only letters, digits, `_` and `-`, so `o:d` cannot begin
  // with a bracket as a scoped namespace does.
  const legado = { nuvem: 'https://n', organizacao: 'o', deviceId: 'd', loja: '', pessoa: '', pareadoEm: '' };
  const comEscopo = { ...legado, physicalSiteId: 's', storeNodeId: 'n' };
  expect(identidadeDoVinculo(legado)).toBe('["https://n","o",null,null]');
  expect(namespaceDoVinculo(legado)).toBe('o:d');
  expect(namespaceDoVinculo(comEscopo)).toBe('["https://n","o","s","n"]:d');
});

test('a device that is paired anew finds its records by the same link only, whatever id it has there now', () => {
  const antes = { nuvem: 'https://n', organizacao: 'o', deviceId: 'd', loja: 'Silva', pessoa: '', pareadoEm: '' };
  const outro = { ...antes, physicalSiteId: 's', storeNodeId: 'n' };
  // The first keeps `o:d` although its id is now `d2` and the store's name has changed, for
  // neither is part of the link's identity. The second has a scope, matches nothing known and gets
  // a namespace of its own.
  const novos = [{ ...antes, deviceId: 'd2', loja: 'Silva Filho' }, outro].map(novo => continuar(novo, [antes]));
  expect(novos.map(namespaceDoVinculo)).toEqual(['o:d', '["https://n","o","s","n"]:d']);
});

test('the mark of a paired browser bears a storage that refuses everything', () => {
  const recusar = () => {
    throw new Error('proibido');
  };
  const semArmazem = marcaDePareamentoNoNavegador({ getItem: recusar, setItem: recusar });
  semArmazem.gravar();
  expect(semArmazem.ler()).toBe(false);

  const guardado = new Map([['aruve.pareadoUmaVez', 'true']]);
  const marca = marcaDePareamentoNoNavegador({
    getItem: c => guardado.get(c) ?? null,
    setItem: (c, v) => guardado.set(c, v),
  });
  // The stored `true` does not count, since the mark is exactly `1`.
  expect(marca.ler()).toBe(false);
  marca.gravar();
  expect(marca.ler()).toBe(true);
});

// The pairs are counted before they are compared, so even a repeated `demo=1` is refused.
test.each([
  ['?demo=1', true],
  ['?demo=1&config=1', false],
  ['?demo=1&demo=1', false],
  ['?demo=2', false],
  ['', false],
])('the address %s asks for the demo only: %s', (busca, so) => {
  expect(soDemonstracaoNoEndereco(busca)).toBe(so);
});
