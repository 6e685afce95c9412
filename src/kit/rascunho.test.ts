import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { contextoDeTeste } from '../casca/contexto-de-teste';
import { armazemDeTeste } from './armazem-de-teste';
import { ateSair, criarRascunho, doAparelho, esquecerAoSair, esquecerRascunhos } from './rascunho';

beforeEach(() => {
  for (const qual of ['sessionStorage', 'localStorage']) vi.stubGlobal(qual, armazemDeTeste());
});
afterEach(() => vi.unstubAllGlobals());

/** The work as a page finds it that has just been loaded. */
const abrir = (nome = 'Helena', demonstracao = false, onde?: typeof ateSair) => {
  const { casca, opcoes } = contextoDeTeste();
  // The name is part of the storage key, so another name finds another draft.
  const pessoa = casca.pessoa && { ...casca.pessoa, nome };
  const ler = ({ itens }: Record<string, unknown>) => (Array.isArray(itens) ? { itens } : null);
  return criarRascunho({ casca: { ...casca, pessoa }, opcoes: { ...opcoes, demonstracao } }, 'orcamento', ler, onde);
};

test('half-done work outlives the page, for its person alone and until it is done', () => {
  abrir().guardar({ itens: ['café'] });
  expect(abrir().ler()).toEqual({ itens: ['café'] });
  expect(abrir('Bruna').ler()).toBeNull();
  abrir().guardar(null);
  expect(abrir().ler()).toBeNull();
});

test('a change of store drops half-done work, but not what the store may have done already', () => {
  abrir().guardar({ itens: [] });
  const emDuvida = abrir('Bruna', false, doAparelho);
  emDuvida.guardar({ itens: ['café'] });
  // This key lacks the drafts' prefix, by which `esquecerRascunhos` picks what it removes.
  sessionStorage.setItem('outra', '1');
  esquecerRascunhos();
  expect([abrir().ler(), emDuvida.ler()]).toEqual([null, { itens: ['café'] }]);
  expect(sessionStorage.getItem('outra')).toBe('1');
});

test('a page that is ending forgets nothing, and still keeps what it sends to the store', () => {
  const { casca, opcoes } = contextoDeTeste();
  const acabando = { casca: { ...casca, fase: 'carregando' }, opcoes };
  const emDuvida = criarRascunho(acabando, 'pagamentos', ({ pago }) => ({ pago }), doAparelho);
  emDuvida.guardar({ pago: '30.00' });
  // Outside the phase `app` only a record for `doAparelho` is written; null returns early, so the
  // 30.00 stays.
  emDuvida.guardar(null);
  expect(emDuvida.ler()).toEqual({ pago: '30.00' });
});

test('work that shows costs is deleted when the person logs out, other work is kept', () => {
  const comCustos = abrir('Helena', false, ateSair);
  comCustos.guardar({ itens: ['café'] });
  // Same person and draft name, but `ateSair` has a longer prefix: two keys in one storage,
  // neither overwriting the other.
  abrir().guardar({ itens: ['sal'] });
  expect(comCustos.ler()).toEqual({ itens: ['café'] });
  esquecerAoSair();
  expect(comCustos.ler()).toBeNull();
  expect(abrir().ler()).toEqual({ itens: ['sal'] });
});

test('the demo keeps nothing, and a full or missing storage stops no work', () => {
  abrir('Helena', true).guardar({ itens: [] });
  expect(Object.keys(sessionStorage)).toEqual([]);
  // Using the undefined storage throws; `guardar` swallows that and `ler` answers null.
  vi.stubGlobal('sessionStorage', undefined);
  abrir().guardar({ itens: [] });
  expect(abrir().ler()).toBeNull();
});
