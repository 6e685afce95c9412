/*
 * Drives the assistant's controller against a fake store that answers only when a test says so,
 * and then reads the drawn markup. Holding answers back lets the tests set the order in which
 * counts and questions come in, which is what most of them are about. The tests of the controller
 * start from `abrir`, which opens the screen and delivers a first count of 10 out of 60. The last
 * table checks the markup of answers without a controller.
 */
import { expect, test, vi } from 'vitest';
import { assentar, contextoDeTeste } from '../../casca/contexto-de-teste';
import { criarControleAssistente } from './assistente';
import { textoDaIA } from './assistente-visoes';
import { COTA_ESGOTADA, type PortaDoAssistente } from './contrato';

/**
 * Derived from the port, so that the fake answers must follow its contract.
 */
type Resultado<F extends keyof PortaDoAssistente> = Awaited<ReturnType<PortaDoAssistente[F]>>;

/** The store answers what was asked, in whatever order, only when the test says so. */
const abrir = async () => {
  const ctx = contextoDeTeste({ sub: { t: 'assistente' } });
  // One resolver for each call still waiting, oldest first. The helpers below release them in that
  // order and do nothing when none waits.
  const estados: ((r: Resultado<'estado'>) => void)[] = [];
  const perguntas: ((r: Resultado<'perguntar'>) => void)[] = [];
  const controle = criarControleAssistente({
    ...ctx,
    loja: () => null,
    porta: {
      estado: () => new Promise(r => estados.push(r)),
      perguntar: () => new Promise(r => perguntas.push(r)),
    },
  });
  const contar = async (restantes: number) => {
    estados.shift()?.({ ok: true, data: { ligado: true, limite: 60, restantes } });
    await assentar();
  };
  const responder = async (r: Resultado<'perguntar'>) => {
    perguntas.shift()?.(r);
    await assentar();
  };
  // `CAIU` is declared further down, which works because it is read only when a test calls this.
  const semContar = async () => {
    estados.shift()?.(CAIU);
    await assentar();
  };
  // Not awaited, as its count is released only by the next line. The store must have been asked by
  // then, or that count would find no call to answer.
  void controle.abrir();
  await contar(10);
  return {
    ...ctx,
    controle,
    perguntas,
    contar,
    semContar,
    responder,
    // The reader returns the same text whatever field it is asked for.
    perguntar: (texto: string) => controle.enviar('ia-pergunta', () => texto),
    corpo: () => controle.tela().corpo,
  };
};
const certo = (resposta: string, restantes: number): Resultado<'perguntar'> => {
  return { ok: true, data: { resposta, limite: 60, restantes } };
};
/**
 * `as const` keeps `ok` as the literal false, which the result type needs to tell failure from
 * success.
 */
const CAIU = { ok: false, motivo: 'A loja não respondeu agora.' } as const;

test('only one question is sent at a time, and none that is too short', async () => {
  const { perguntar, perguntas, responder, corpo } = await abrir();
  // The first two are too short, and the last comes while the third is still waiting, so a single
  // question reaches the store.
  for (const texto of ['oi', '   ', 'Quanto vendi hoje?', 'Quanto vendi hoje?']) perguntar(texto);
  expect(perguntas).toHaveLength(1);
  await responder(certo('Pouco.', 9));
  // The same sentence is also a suggestion, so a single match shows that the invitation has gone
  // too.
  expect(corpo().match(/Quanto vendi hoje\?/g)).toHaveLength(1);
  expect(corpo()).toContain('Restam 9 de 60');
});

test('a failed question is back in the field, and a person who was on another screen still reads why', async () => {
  const { casca, desenhar, controle, perguntar, responder, contar, corpo } = await abrir();
  perguntar(' Quem está devendo? ');
  expect(corpo()).toMatch(/ disabled><\/textarea>/);
  casca.sub = null;
  // Forgets the drawing done so far, so that the check below sees only what the answer causes.
  vi.mocked(desenhar).mockClear();
  await responder(CAIU);
  expect(desenhar).not.toHaveBeenCalled();

  casca.sub = { t: 'assistente' };
  void controle.abrir();
  controle.montar();
  await contar(10);
  // The question was typed with spaces around it and comes back trimmed.
  expect(corpo()).toContain('>Quem está devendo?</textarea>');
  expect(corpo()).toContain(CAIU.motivo);
  // The closing tag tells the heading from the field's placeholder, which starts with the same
  // words. The heading shows that the failed question left no turn behind.
  expect(corpo()).toContain('Pergunte sobre a sua loja</h2>');
  void controle.abrir();
  expect(corpo()).not.toContain(CAIU.motivo);
});

test("a count that was asked for before an answer came does not replace the answer's own", async () => {
  const { controle, perguntar, responder, contar, corpo } = await abrir();
  perguntar('Quanto vendi hoje?');
  // Asks for a second count while the question waits; it is answered only after the question is.
  void controle.abrir();
  await responder(certo('Nada.', 0));
  // If this older count were taken, one question would be left and the field would come back.
  await contar(1);
  expect(corpo()).toContain('As 60 perguntas deste mês acabaram.');
  expect(corpo()).not.toContain('<textarea');
  // A count that is asked for after the answer is newer.
  void controle.abrir();
  await contar(60);
  expect(corpo()).toContain('<textarea');
});

test('a count that fails while a question waits is not shown as the failure of the question', async () => {
  const { controle, perguntar, responder, semContar, corpo } = await abrir();
  perguntar('Quanto vendi hoje?');
  void controle.abrir();
  // The count fails while the question is still open, so its reason must not appear now or after
  // the answer.
  await semContar();
  expect(corpo()).not.toContain(CAIU.motivo);
  await responder(certo('Pouco.', 9));
  expect(corpo()).not.toContain(CAIU.motivo);
});

test('after a refusal because the questions are used up none is left, whatever was counted before', async () => {
  const { perguntar, responder, corpo } = await abrir();
  perguntar('Quanto vendi hoje?');
  // The first count said 10, yet this code alone must bring the number down to 0.
  await responder({ ...CAIU, codigo: COTA_ESGOTADA });
  expect(corpo()).toContain('Restam 0 de 60');
  expect(corpo()).not.toContain(CAIU.motivo);
});

test.each([
  ['<img src=x> "a" & b', '<p>&lt;img src=x&gt; &quot;a&quot; &amp; b</p>'],
  ['5 * 3 e **15 <b>**', '<p>5 * 3 e <b>15 &lt;b&gt;</b></p>'],
  ['**a\nb**', '<p>**a</p><p>b**</p>'],
  ['• Pix: **R$ 1.234,50**', '<p class="ia-item">Pix: <b><span class="inteiro">R$ 1.234,50</span></b></p>'],
])('the answer %j is text, but for its lines and bold words', (texto, marcacao) => {
  // Each paragraph ends in a space, which is removed here to keep the expected texts short.
  expect(textoDaIA(texto).replaceAll('</p> ', '</p>')).toBe(marcacao);
});
