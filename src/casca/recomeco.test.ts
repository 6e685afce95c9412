/*
 * Leaves a page whose one unsaved total the store refuses, on a bare shell. The refusal comes back
 * as text from `terminar`, and `recomecar` puts it in the status line only where something covers
 * the person's own screen.
 */
import { expect, test } from 'vitest';
import { naoDeu } from '../kit/aviso';
import { ateOFim } from '../kit/em-curso';
import { espera } from '../kit/espera';
import type { Casca } from './casca';
import { criarRecomecar, terminar } from './recomeco';

const NAO_FOI = 'Um envio seu não foi confirmado. Este setor já foi encerrado.';

/** Somebody is in, and has typed a total that the store refuses once it is saved. */
const comTotalDigitado = (sub: object | null = null) => {
  const salvar = async () => {
    // The write begins only after this wait, so `terminar` has to wait for the feature's own
    // promise too, not just for writes already under way.
    await espera(5);
    return ateOFim(espera(5).then(() => ({ ok: false, motivo: 'Este setor já foi encerrado.' })));
  };
  const estado = { fase: 'app', esperando: null, sub, aviso: null };
  return { estado, desenhar() {}, dentro: { terminar: salvar, perderia() {} } } as unknown as Casca;
};

test('a total that is saved only because the person leaves is told too, when the store refuses it', async () => {
  expect(await terminar(comTotalDigitado())).toBe(NAO_FOI);
});

test.each([
  ['the screen that tells why', null, null],
  ['a register’s request over that screen', { t: 'pedido', sobre: {} }, naoDeu(NAO_FOI)],
])(
  'whoever stays on the page for a refused write reads why, also after two taps: before them is %s',
  async (_, sub, aviso) => {
    const c = comTotalDigitado(sub);
    const recomecar = criarRecomecar(c);
    // The first call sets `esperando` to '' before it first waits, so the second finds it not null
    // and returns.
    await Promise.all([recomecar({}, 'recarregar'), recomecar({}, 'recarregar')]);
    expect(c.estado.aviso).toEqual(aviso);
  },
);
