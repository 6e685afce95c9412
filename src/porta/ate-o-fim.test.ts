/*
 * Checks the register of work in progress that a page asks before it ends. The writing helpers
 * enter their work there, `nadaEmCurso` waits until it is done and answers with the words of a
 * refusal or null, and `tudoDito` and `tudoVisto` keep a refusal from being told again.
 */
import { expect, test } from 'vitest';
import { ateOFim, nadaEmCurso, tudoDito, tudoVisto } from '../kit/em-curso';
import { espera } from '../kit/espera';
import { criarComAprovacao } from './com-aprovacao';
import { criarComoVisto } from './como-visto';
import type { ResultadoDaPorta } from './resultado';
import { criarSemRepetir } from './sem-repetir';

type Enviar = () => Promise<ResultadoDaPorta>;
const LIDO = { ok: true, data: null } as const;
const RECUSADA = { ok: false, motivo: 'Já está paga.' } as const;

// Each helper does something slow before it writes: the gap between the two is where a page could
// end too early.
test.each<[string, (ler: () => Promise<unknown>, enviar: Enviar) => unknown]>([
  [
    'what a manager may have to approve',
    (ler, enviar) =>
      criarComAprovacao()({
        mudanca: 'preço',
        precisa: false,
        pedir: undefined,
        aguardando() {},
        aberta: () => true,
        gravar: () => ler().then(enviar),
        frases: { semPedido: '', negada: '' },
      }),
  ],
  [
    'what is compared first',
    (ler, enviar) =>
      criarComoVisto()({
        assunto: null,
        vista: null,
        base: () => 0,
        reler: () => ler().then(() => LIDO),
        mudou: () => '',
        enviar,
      }),
  ],
  [
    'what is looked for first',
    (ler, enviar) => {
      // Null means that no earlier write was found, so the helper goes on to send.
      const conferir = () => ler().then(() => null);
      return criarSemRepetir<null>()({ assunto: 'conta', enviar, conferir, deAntes: { conferir, aCaminhoMs: 0 } });
    },
  ],
])('a page that ends after a tap still writes %s', async (_, escrever) => {
  let escrito = false;
  // The promise is dropped on purpose: only `nadaEmCurso` may hold the page until the write. With
  // 20 ms of reading first, a helper that entered only the write itself would leave `escrito`
  // false.
  escrever(
    () => espera(20),
    async () => {
      escrito = true;
      return LIDO;
    },
  );
  await nadaEmCurso();
  expect(escrito).toBe(true);
});

test('whoever waits for the end is told nothing of a write whose answer got lost, once the store shows it', async () => {
  const semResposta = { ok: false, motivo: 'A loja não respondeu.', talvezFeita: true } as const;
  void criarSemRepetir<string>()({
    assunto: 'pagamento',
    // The sending is entered on its own too, so its lost answer must not be reported before
    // `conferir` has found the payment.
    enviar: () => ateOFim(espera(20).then(() => semResposta)),
    conferir: async () => 'pago',
  });
  expect(await nadaEmCurso()).toBeNull();
});

test('whoever waits for the end learns that one of several writes was refused, in the words for the person', async () => {
  const pagar = (r: ResultadoDaPorta) =>
    criarSemRepetir<null>()({ assunto: 'conta', enviar: async () => r, conferir: async () => null });
  // The inner write fails with a bare code and the outer one with a sentence: the sentence must
  // win.
  void ateOFim(pagar({ ok: false, motivo: 'TITLE_CLOSED' }).then(() => RECUSADA));
  // This write starts after 20 ms, while the 30 ms wait below keeps the page busy. Its success
  // must not wipe out the earlier refusal.
  void espera(20).then(() => pagar(LIDO));
  void ateOFim(espera(30));
  // The page was about to start anew when the login ended: both wait, and only one of them gets to tell it.
  expect(await Promise.all([nadaEmCurso(), nadaEmCurso()])).toEqual([RECUSADA.motivo, RECUSADA.motivo]);
  // Once told, the refusal is forgotten, and the next wait ends with null.
  tudoDito();
  expect(await nadaEmCurso()).toBeNull();
});

test('whoever leaves after they have read why a write failed is not told again', async () => {
  const salvar = async () => {
    await espera(5);
    // Called while `salvar` is still running, so even a refusal that is returned afterwards counts
    // as seen.
    void tudoVisto();
    return RECUSADA;
  };
  void ateOFim(salvar());
  expect(await nadaEmCurso()).toBeNull();
});
