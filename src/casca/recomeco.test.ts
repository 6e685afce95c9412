import { expect, test } from 'vitest';
import { ateOFim } from '../kit/em-curso';
import { espera } from '../kit/espera';
import type { Casca } from './casca';
import { terminar } from './recomeco';

test('a total that is saved only because the person leaves is told too, when the store refuses it', async () => {
  const salvar = async () => {
    await espera(5);
    return ateOFim(espera(5).then(() => ({ ok: false, motivo: 'Este setor já foi encerrado.' })));
  };
  const c = { estado: {}, desenhar() {}, dentro: { terminar: salvar, perderia() {} } } as unknown as Casca;
  expect(await terminar(c)).toBe('Um envio seu não foi confirmado. Este setor já foi encerrado.');
});
