/*
 * Plays a person who repeats one price change against a simulated store until it succeeds, while
 * answers get lost and somebody else changes the price. `subir` runs a script of such events
 * through `criarComoVisto`; one test feeds it random scripts, the other checks the exact refusals
 * of three fixed ones.
 */
import fc from 'fast-check';
import { expect, test } from 'vitest';
import { criarComoVisto } from './como-visto';
import type { ResultadoDaPorta } from './resultado';

const SEM_RESPOSTA = { ok: false, motivo: 'A loja não respondeu.', talvezFeita: true } as const;

/**
 * Both "lost" steps matter only to a write: "answer lost" has set the price, "request lost" has
 * not. "silent" fails a reading as well.
 */
type Passo = 'answer lost' | 'request lost' | 'silent' | 'fine' | 'somebody else';

/** A price that a manager sets too, while a person taps "22" until the app says that it is done. */
const subir = async (passos: readonly Passo[], assunto: string | null) => {
  // Each change replaces this object, so `vista` keeps the price that was last shown.
  let loja = { preco: 10 };
  let vista = loja;
  const comoVisto = criarComoVisto();
  const ditos: ResultadoDaPorta<null>[] = [];
  const fila = [...passos];
  const acontecer = () => {
    for (; fila[0] === 'somebody else'; fila.shift()) loja = { preco: loja.preco + 1 };
  };
  const sorte = () => {
    acontecer();
    // An exhausted script means that all goes well, which is why the loop below ends.
    return fila.shift() ?? 'fine';
  };
  do {
    acontecer();
    ditos.push(
      await comoVisto<{ preco: number }, null>({
        assunto,
        vista,
        base: l => l.preco,
        reler: async () => (sorte() === 'silent' ? SEM_RESPOSTA : { ok: true, data: loja }),
        mudou: agora => {
          vista = agora;
          return `Agora ${agora.preco}.`;
        },
        enviar: async () => {
          const esta = sorte();
          if (esta === 'request lost' || esta === 'silent') return SEM_RESPOSTA;
          loja = { preco: 22 };
          return esta === 'answer lost' ? SEM_RESPOSTA : { ok: true, data: null };
        },
      }),
    );
  } while (!ditos.at(-1)?.ok);
  return { ditos, loja };
};

const PASSOS: Passo[] = ['answer lost', 'request lost', 'silent', 'fine', 'somebody else'];

test('whatever gets lost, the write ends done', () =>
  fc.assert(
    fc.asyncProperty(fc.array(fc.constantFrom(...PASSOS), { maxLength: 12 }), async passos => {
      expect((await subir(passos, 'preco')).loja.preco).toBe(22);
    }),
  ));

// In the last two cases the reading takes "fine" and the write "answer lost", so the store has 22
// while the person still sees 10. With a name the repeat is sent unread; with null it is compared,
// and refused once more with "Agora 22.".
test.each<[string, Passo[], string | null, string[]]>([
  ['what changed since is told, and the next tap is about that', ['somebody else', 'fine'], 'preco', ['Agora 11.']],
  ['a first try that got there is no change of somebody else', ['fine', 'answer lost'], 'preco', [SEM_RESPOSTA.motivo]],
  [
    'but a repeat that takes whatever stands there is compared every time',
    ['fine', 'answer lost'],
    null,
    [SEM_RESPOSTA.motivo, 'Agora 22.'],
  ],
])('%s', async (_, passos, assunto, recusas) => {
  const { ditos } = await subir(passos, assunto);
  expect(ditos.flatMap(d => (d.ok ? [] : [d.motivo]))).toEqual(recusas);
});
