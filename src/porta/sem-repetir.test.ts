/*
 * Plays stores that lose requests or answers, and checks that `criarSemRepetir` pays once and
 * repeats when it must. In `pagar`, sending and asking draw from the same list of mishaps, and the
 * person taps until a success comes; the other tests bring their own `enviar` and `conferir`.
 * Waiting time is read from `relogio`.
 */
import fc from 'fast-check';
import { expect, test, vi } from 'vitest';
import { espera, relogio } from '../kit/espera-de-teste';
import { FalhaDaLoja, type ResultadoDaPorta } from './resultado';
import { criarSemRepetir } from './sem-repetir';

vi.mock('../kit/espera', () => import('../kit/espera-de-teste'));

const SEM_RESPOSTA = { ok: false, motivo: 'A loja não respondeu.', talvezFeita: true } as const;

/** A store that does a write each time it comes, and a person who tries until the app says that it is done. */
const pagar = async (sortes: string[], jaTentada = false) => {
  let pagas = 0;
  /** `line cut`: the store goes on with it, and is done eight seconds later. */
  const chegam: number[] = jaTentada ? [relogio.passaram + 8000] : [];
  const respostas: ResultadoDaPorta<number>[] = [];
  const enviar = async (): Promise<ResultadoDaPorta<number>> => {
    const sorte = sortes.shift();
    if (sorte === 'line cut') chegam.push(relogio.passaram + 8000);
    if (sorte === 'line cut') return SEM_RESPOSTA;
    if (sorte === 'request lost') return SEM_RESPOSTA;
    if (sorte === 'refused at the door') return { ok: false, motivo: 'Fora do horário.' };
    // Also reached by 'silent' and by an empty list: once the list has run out, a write that is
    // sent goes through, so the loop below ends.
    pagas++;
    return sorte === 'answer lost' ? SEM_RESPOSTA : { ok: true, data: pagas };
  };
  const conferir = async () => {
    if (sortes.shift() === 'silent') throw new FalhaDaLoja('Sem rede.', 0, 'STORE_OFFLINE');
    // `+` binds before `||`, so a sum of 0 becomes null, which `achar` takes as nothing shown.
    return pagas + chegam.filter(em => em <= relogio.passaram).length || null;
  };
  const semRepetir = criarSemRepetir<number>();
  const tentar = () =>
    semRepetir({ assunto: 'conta', enviar, conferir, deAntes: jaTentada ? { conferir, aCaminhoMs: 10_000 } : null });
  do respostas.push(...(await Promise.all([tentar(), tentar()])));
  while (!respostas.at(-1)?.ok);
  // A cut write counts even before its eight seconds are over, since the store will still do it.
  return { pagas: pagas + chegam.length, respostas };
};

test('whatever gets lost, and however often it is tapped, a bill is paid once', () =>
  fc.assert(
    fc.asyncProperty(
      fc.array(fc.constantFrom('answer lost', 'request lost', 'line cut', 'refused at the door', 'silent', 'fine'), {
        maxLength: 12,
      }),
      fc.boolean(),
      async (sortes, jaTentada) => {
        expect((await pagar(sortes, jaTentada)).pagas).toBe(1);
      },
    ),
  ));

test('a write that was surely not done is sent again without a question', async () => {
  const { respostas } = await pagar(['refused at the door', 'fine', 'silent']);
  // Two taps at once share one write, hence the pairs. The refusal leaves no doubt behind, so
  // 'fine' is sent next and 'silent' is never drawn.
  expect(respostas.map(r => r.ok)).toEqual([false, false, true, true]);
});

test('a write that may come twice is sent again at once, unless the store shows it', async () => {
  const antes = relogio.passaram;
  const enviar = vi.fn(async () => SEM_RESPOSTA);
  const conferir = vi.fn(async (): Promise<string | null> => null);
  const semRepetir = criarSemRepetir<string>(0);
  for (const _ of [1, 2]) await semRepetir({ assunto: 'oferta', enviar, conferir });
  conferir.mockResolvedValue('tirada');
  expect(await semRepetir({ assunto: 'oferta', enviar, conferir })).toEqual({ ok: true, data: 'tirada' });
  // With 0 the doubt is over as soon as it is noted: the second call asks once, without a pause,
  // and sends. The third finds 'tirada' and sends nothing.
  expect([enviar.mock.calls.length, relogio.passaram - antes]).toEqual([2, 0]);
});

test('a store that takes its time to answer prolongs the wait for an earlier try by one question only', async () => {
  const antes = relogio.passaram;
  const conferir = () => espera(3000).then(() => null);
  const enviar = async () => ({ ok: true, data: 1 }) as const;
  await criarSemRepetir<number>()({ assunto: 'conta', enviar, conferir, deAntes: { conferir, aCaminhoMs: 30_000 } });
  // A question takes 3 s and the pause after it 2 s, so questions start at 0, 5 and so on up to 30
  // s. The one at 30 s is the last and ends at 33 s.
  expect(relogio.passaram - antes).toBeLessThan(36_000);
});

test('a repeat that is refused because the first try came late is a success', async () => {
  const respostas = [SEM_RESPOSTA, { ok: false, motivo: 'Já está paga.', codigo: 'TITLE_CLOSED' } as const];
  let paga: string | null = null;
  const semRepetir = criarSemRepetir<string>();
  const tentar = () =>
    semRepetir({
      assunto: 'conta',
      enviar: async () => {
        const r = respostas.shift() ?? SEM_RESPOSTA;
        // Turns true only as the repeat is being refused, so the questions before it still find
        // nothing and the one after it finds the payment.
        if (!respostas.length) paga = 'paga';
        return r;
      },
      conferir: async () => paga,
    });
  expect(await tentar()).toEqual(SEM_RESPOSTA);
  expect(await tentar()).toEqual({ ok: true, data: 'paga' });
});
