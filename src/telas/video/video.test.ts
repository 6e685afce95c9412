/*
 * Drives the real controller of the video screen through taps, against a fake store and a fake
 * clock, and reads the result from its markup and from the calls the store received. `abrir`
 * builds a fresh controller and opens it; a test then changes what the store answers, taps, and
 * lets time pass. The encoder, the sound and the voice playback are mocked, so what is tested is
 * the order of calls, the retries, what is kept after a failure and what the person is told. Time
 * moves only through `passar`, so anything delayed stays pending until a test advances the clock.
 */
import { parse } from 'valibot';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { contextoDeTeste, pendente } from '../../casca/contexto-de-teste';
import type { ResultadoDaPorta } from '../../porta/resultado';
import type { PlanoDoVideo } from '../../video/plano';
import { type ConclusaoDoVideo, type PortaDoVideo, type SituacaoDoVideo, situacaoDoVideo } from './contrato';
import type { Montar } from './montador';
import { FILME_GUARDADO } from './palavras';
import { feitoDeTeste, ofertaDeTeste, planoDeTeste, situacaoDeTeste } from './plano-de-teste';
import { TEXTOS_VIDEO } from './textos';
import { criarControleVideo } from './video';

// Stands in for what only a browser can do. The journeys do it for real.
const MONTAGEM = {
  filme: new Blob(['filme']),
  sha256: 'resumo',
  largura: 1080,
  altura: 1920,
  duracaoMs: 20_000,
  capa: null,
};
/**
 * Shared by all tests, so that one can hold the assembly back or count how often it ran.
 */
const montar = vi.fn<Montar>();
// Vitest lifts `vi.mock` above the imports, so the factory may touch `montar` only inside the
// function it returns, which runs once the constant exists.
vi.mock('./montador', () => ({ abrirMontador: async () => montar }));
vi.mock('./som', () => ({ codificarSom: async () => null }));
vi.mock('./musica', () => ({ trazerMusica: async () => {}, musicaDoPlano: async () => null }));
vi.mock('./tamanhos', () => ({ codificaSom: async () => true }));
vi.mock('../../kit/tela-acesa', () => ({ manterTelaAcesa: () => {} }));
vi.mock('../../video/som', () => ({ mixar: async () => null }));
vi.mock('../../video/voz', () => ({ vozDaCena: async () => [] }));

beforeEach(() => {
  // Noon in UTC of a fixed day. The expiry test depends on this date, and advancing the timers
  // moves `Date` along with them.
  vi.useFakeTimers({ now: new Date('2026-12-07T12:00:00Z') });
  // An empty class is enough: the name has to exist, while the mixing itself is mocked.
  vi.stubGlobal('OfflineAudioContext', class {});
  // The reset also drops answers that a previous test queued and did not use up; the default film
  // has to be set again after it.
  montar.mockReset().mockResolvedValue(MONTAGEM);
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

// The raw answer is parsed with the contract's schema, since the warnings put these quantities
// into a sentence as numbers.
test('a stock that the store writes as text is the one that the warning names', () => {
  const offers = [{ ...ofertaDeTeste('cafe'), onHand: '3', lotQty: '12.000' }];
  expect(parse(situacaoDoVideo, { ...situacaoDeTeste(), offers }).offers).toMatchObject([{ onHand: 3, lotQty: 12 }]);
});

const ok = <T>(data: T): ResultadoDaPorta<T> => ({ ok: true, data });
/**
 * With `talvezFeita` the store may have done the work although no answer came. The controller
 * therefore has to look before it repeats a registration.
 */
const SEM_RESPOSTA = {
  ok: false,
  motivo: 'A loja não respondeu.',
  codigo: 'STORE_OFFLINE',
  talvezFeita: true,
} as const;
/**
 * A definite refusal, without `talvezFeita`. The sentence defaults to the code, so only tests that
 * look for a text need to pass one.
 */
const recusa = (codigo: string, motivo = codigo) => ({ ok: false, motivo, codigo }) as const;
/**
 * Even 0 ms is useful: the async variant lets pending promises settle and runs the timers that are
 * due.
 */
const passar = (ms = 0) => vi.advanceTimersByTimeAsync(ms);

/**
 * Opens the screen over a store that answers at once and with success. Overrides apply to the
 * first state only; a test changes later answers through `porta`. The functions for music and
 * photos have no answer set, as the modules that would need them are mocked or not reached.
 */
const abrir = async (situacao: Partial<SituacaoDoVideo> = {}) => {
  const porta = {
    estado: vi.fn<PortaDoVideo['estado']>(async () => ok(situacaoDeTeste(situacao))),
    previa: vi.fn<PortaDoVideo['previa']>(async () => ok(planoDeTeste())),
    preparar: vi.fn<PortaDoVideo['preparar']>(async ({ voice }) => ok(planoDeTeste({ voice }))),
    voz: vi.fn<PortaDoVideo['voz']>(async () => ok({ parts: [], remaining: 2, limit: 15 })),
    musica: vi.fn<PortaDoVideo['musica']>(),
    concluir: vi.fn<PortaDoVideo['concluir']>(async () => ok(feitoDeTeste())),
    foto: vi.fn<PortaDoVideo['foto']>(),
  };
  const ctx = contextoDeTeste();
  const { casca } = ctx;
  // The progress is on the page only while the video's own screen is open.
  const querySelector = (s: string) => (s === '[data-vo-passo]' && casca.sub?.t === 'video' ? {} : null);
  // Only `querySelector` exists on this root, so code that needs more of the page would fail here.
  const raiz = { querySelector } as unknown as HTMLElement;
  const k = criarControleVideo({ ...ctx, raiz, porta, naoCarregou: 'Sem internet.' });
  // Used for the first visit and for coming back: setting `casca.sub` to null leaves the screen
  // while the controller lives on, and this opens it again.
  const ir = () => {
    casca.sub = { t: 'video', volta: { t: 'promocoes' } };
    k.abrir();
    return passar();
  };
  await ir();
  // Taps in a row without letting any delay run out, which is how several quick choices are made.
  const tocar = async (...acoes: string[]) => {
    for (const acao of acoes) {
      // Splits at the first colon only: `vo-set:music:GALERIA:y` gives the name `vo-set` and the
      // argument `music:GALERIA:y`. Without a colon the whole text is the name and the argument is
      // undefined.
      const [, nome = acao, arg] = /^([^:]*):(.*)$/.exec(acao) ?? [];
      // The controller answers true for an action it knows, so a misspelt name fails here and not
      // in some later check.
      expect(k.clique(nome, arg)).toBe(true);
      await passar();
    }
  };
  // Goes through the whole consent: the first tap opens the sheet, the box has to be ticked, and
  // only then does confirming start the work.
  const gerar = async () => {
    await tocar('vo-gerar');
    k.mudar({ name: 'vo-aceite', checked: true } as HTMLInputElement);
    await tocar('vo-confirmar');
  };
  // The choice as the store last saw it. One-letter ids make the order readable at a glance, and a
  // preview still waiting for its delay is not included.
  const escolhidos = () => porta.previa.mock.lastCall?.[0].productIds.join('');
  return { k, porta, casca, ir, tocar, gerar, escolhidos, tela: () => k.tela().corpo, folha: () => k.folha() ?? '' };
};

test('four offers to begin with, six at most, in the order in which they are marked', async () => {
  const offers = ['a', 'b', 'c', 'd', 'e', 'f', 'g', 'h'].map(id =>
    ofertaDeTeste(id, { block: id === 'a' ? 'SEM_ESTOQUE' : null }),
  );
  const { tocar, escolhidos, porta } = await abrir({ offers });
  // The blocked `a` is passed over, so the first four that can enter are b, c, d and e.
  expect(escolhidos()).toBe('bcde');
  // Traced: c is unmarked (bde), h joins (bdeh), a is blocked and ignored, c returns at the end
  // (bdehc), f makes six, and g is refused as the seventh.
  await tocar('vo-marcar:c', 'vo-marcar:h', 'vo-marcar:a', 'vo-marcar:c', 'vo-marcar:f', 'vo-marcar:g');
  // Lets the delay run out that gathers quick taps into a single request for a preview.
  await passar(200);
  expect(escolhidos()).toBe('bdehcf');
  // The store was asked once for all of these taps.
  expect(porta.previa).toHaveBeenCalledTimes(2);
});

// The two rules meet here: choosing no voice drops the alcoholic offer, and an empty quota forces
// that same choice whatever voice is tapped.
test('without a voice no alcohol, and no voice without a quota', async () => {
  const offers = [ofertaDeTeste('a'), ofertaDeTeste('b', { klass: 'ALCOOL' }), ofertaDeTeste('c')];
  const comCota = await abrir({ offers });
  expect(comCota.escolhidos()).toBe('abc');
  await comCota.tocar('vo-set:voice:SEM_VOZ');
  await passar(200);
  expect(comCota.escolhidos()).toBe('ac');

  const semCota = await abrir({ offers, voice: { status: 'LIGADA', limit: 15, remaining: 0 } });
  // With nothing left of the quota the tap on a voice has no effect, so the alcoholic `b` cannot
  // be marked either.
  await semCota.tocar('vo-set:voice:PEDRO', 'vo-marcar:b');
  await passar(200);
  expect(semCota.porta.previa.mock.lastCall?.[0]).toMatchObject({ productIds: ['a', 'c'], voice: 'SEM_VOZ' });
});

test('a track that has left the gallery is not asked for', async () => {
  const tracks = [{ id: 'x', kind: 'LOJA', name: 'Da loja' }];
  const { tocar, porta } = await abrir({ music: { videoKey: true, tracks } });
  // `y` is not in the gallery and `x` is, so the request that follows must name `x`.
  await tocar('vo-set:music:GALERIA:y', 'vo-set:music:GALERIA:x');
  await passar(200);
  expect(porta.previa.mock.lastCall?.[0]).toMatchObject({ music: 'GALERIA', galleryTrack: 'x' });
  porta.estado.mockResolvedValue(ok(situacaoDeTeste({ music: { videoKey: true, tracks: [] } })));
  await tocar('vo-recarregar');
  // Once the chosen track has gone, the controller falls back to the built-in music by itself.
  expect(porta.previa.mock.lastCall?.[0]).toMatchObject({ music: 'ANIMADA_1' });
});

test('an older preview never replaces a newer one', async () => {
  const { tocar, tela, porta } = await abrir();
  const respostas: ((plan: PlanoDoVideo) => void)[] = [];
  // Keeps each answer open, so that the test can decide the order in which they arrive.
  porta.previa.mockImplementation(() => new Promise(r => respostas.push(plan => r(ok(plan)))));
  for (const id of ['a', 'b']) {
    await tocar(`vo-marcar:${id}`);
    await passar(200);
  }
  const [velha, nova] = respostas;
  nova?.(planoDeTeste());
  await passar();
  // The late answer carries a plan without scenes; had it been taken over, the length on the
  // screen would no longer be 0:12.
  velha?.(planoDeTeste({ scenes: [] }));
  await passar();
  expect(tela()).toContain('0:12');
});

test('after a refused preview the person can go on', async () => {
  const t = await abrir();
  t.porta.previa.mockResolvedValueOnce(SEM_RESPOSTA);
  await t.tocar('vo-recarregar');
  await t.tocar('vo-prever');
  // The pattern relies on `disabled` directly following `data-acao` in the markup of the button.
  expect(t.tela()).not.toMatch(/A loja não respondeu|vo-gerar" disabled/);

  // An offer has ended meanwhile: it leaves the choice, and the person is told.
  t.porta.estado.mockResolvedValue(ok(situacaoDeTeste({ offers: [ofertaDeTeste('b')] })));
  t.porta.previa.mockResolvedValueOnce(recusa('OFFER_NOT_ELIGIBLE', 'Uma das ofertas não pode entrar'));
  await t.tocar('vo-prever');
  // The refusal makes the controller read the offers again and ask for a new preview with what
  // remains, while the refusal's sentence stays on the page.
  expect(t.escolhidos()).toBe('b');
  expect(t.tela()).toContain('Uma das ofertas não pode entrar');
  expect(t.tela()).not.toMatch(/vo-gerar" disabled/);
});

test('a person who answers a register meanwhile finds the video afterwards, and is told that it is ready', async () => {
  const montagem = pendente<Awaited<ReturnType<Montar>>>();
  // Holds back the assembly, so that the person can leave and return while the work is under way.
  montar.mockReturnValue(montagem.resposta);
  const { casca, gerar, ir, folha, tela, porta } = await abrir();
  await gerar();
  casca.sub = null;
  await ir();
  expect(folha()).toContain('Gerando o vídeo');
  casca.sub = null;
  montagem.responder(MONTAGEM);
  await passar();
  expect(casca.aviso?.texto).toBe('Vídeo pronto');
  await ir();
  expect(tela()).toContain('Compartilhar');
  // Coming back joined the work that was running; a second preparation would have reserved another
  // video.
  expect(porta.preparar).toHaveBeenCalledTimes(1);
});

test('an answer that arrives after the video was cancelled changes nothing', async () => {
  const fala = pendente<Awaited<ReturnType<PortaDoVideo['voz']>>>();
  const t = await abrir();
  t.porta.voz.mockReturnValue(fala.resposta);
  await t.gerar();
  expect(t.folha()).toContain('Gravando a voz (cena 1 de 2)');
  await t.tocar('vo-cancelar-geracao');
  expect(t.folha()).toBe('');
  fala.responder(recusa('VOICE_PROVIDER_FAILED'));
  // A full minute, so that a retry or a late notice would have had time to show itself.
  await passar(60_000);
  expect(t.folha()).toBe('');
  expect(t.casca.aviso).toBeNull();
  expect(t.porta.concluir).not.toHaveBeenCalled();
});

test('a lost answer costs neither a voice nor the video', async () => {
  const registrados: ConclusaoDoVideo[] = [];
  const t = await abrir();
  t.porta.voz.mockResolvedValueOnce(SEM_RESPOSTA);
  t.porta.concluir.mockImplementation(async conclusao => {
    registrados.push(conclusao);
    const { sha256 } = conclusao;
    // The store did register the film and only the answer is lost. The same `sha256` in its list
    // is how the controller recognises it.
    t.porta.estado.mockResolvedValue(ok(situacaoDeTeste({ videos: [feitoDeTeste({ sha256 })] })));
    return SEM_RESPOSTA;
  });
  await t.gerar();
  await passar(60_000);
  // Scene 0 is asked for twice because its first answer was lost; the order of the scenes is kept.
  expect(t.porta.voz.mock.calls.map(([c]) => c.scene)).toEqual([0, 0, 1]);
  expect(registrados).toHaveLength(1);
  expect(t.tela()).toContain('Compartilhar');
});

test("the month's last voice is kept for the video that took it", async () => {
  const t = await abrir();
  // The quota reads as used up because this very video has taken the last voice. The reservation
  // has to count for it, or the retry would be forced to go without a voice.
  t.porta.estado.mockResolvedValue(ok(situacaoDeTeste({ voice: { status: 'LIGADA', limit: 15, remaining: 0 } })));
  t.porta.voz.mockResolvedValueOnce(recusa('VOICE_PROVIDER_FAILED'));
  await t.gerar();
  await t.tocar('vo-folha-fechar');
  t.casca.sub = null;
  await t.ir();
  expect(t.tela()).toContain('Francisca');
  await t.gerar();
  expect(t.tela()).toContain('Compartilhar');
  await t.tocar('vo-outro');
  // Another video is a new reservation, and for that one the quota really is empty.
  expect(t.tela()).toContain('Sem voz</b>');
});

test('a voice counts as taken also when the answer got lost', async () => {
  const t = await abrir();
  t.porta.preparar.mockResolvedValue(SEM_RESPOSTA);
  t.porta.estado.mockResolvedValue(ok(situacaoDeTeste({ voice: { status: 'LIGADA', limit: 15, remaining: 2 } })));
  await t.gerar();
  // The lost answer may have cost a voice, so the count is read again from the store and not
  // worked out on the page.
  expect(t.tela()).toContain('faltam 2 de 15');
});

test('a video that could not be registered is kept for the same choice, for three hours', async () => {
  const t = await abrir();
  t.porta.concluir.mockResolvedValue(SEM_RESPOSTA);
  await t.gerar();
  await passar(60_000);
  // The first attempt and three repeats, all within the minute.
  expect(t.porta.concluir).toHaveBeenCalledTimes(4);
  expect(t.folha()).toContain('A loja não respondeu.');
  await t.tocar('vo-folha-fechar');
  t.casca.sub = null;
  await t.ir();
  // A registration that never answers, so that cancelling happens in the middle of it. The
  // finished film is kept, and the person is told so.
  t.porta.concluir.mockReturnValue(pendente<Awaited<ReturnType<PortaDoVideo['concluir']>>>().resposta);
  await t.gerar();
  await t.tocar('vo-cancelar-geracao');
  expect([t.folha(), t.casca.aviso?.texto]).toEqual(['', FILME_GUARDADO]);
  t.porta.concluir.mockResolvedValue(ok(feitoDeTeste()));
  await t.gerar();
  expect(t.tela()).toContain('Compartilhar');
  expect(t.casca.aviso).toBeNull();
  // Leaving, returning and cancelling did not cost a new preparation: the same film was offered
  // again each time.
  expect(t.porta.preparar).toHaveBeenCalledTimes(1);

  await t.tocar('vo-outro');
  t.porta.concluir.mockResolvedValue(SEM_RESPOSTA);
  await t.gerar();
  // One millisecond past the three hours. The second video took the second preparation, and the
  // expired film now forces a third.
  await passar(3 * 3_600_000 + 1);
  await t.tocar('vo-folha-fechar');
  await t.gerar();
  expect(t.porta.preparar).toHaveBeenCalledTimes(3);
});

test('a film that gets ready as the person is leaving the app holds up nothing, and can still be registered', async () => {
  const t = await abrir();
  montar.mockImplementationOnce(async () => {
    // An empty string counts as waiting too; only null means that nothing is pending in the shell.
    // The film is then kept without being registered or shown in a sheet.
    Object.assign(t.casca, { esperando: '' });
    return MONTAGEM;
  });
  await t.gerar();
  expect([t.folha(), t.porta.concluir.mock.calls.length]).toEqual(['', 0]);
  Object.assign(t.casca, { esperando: null });
  await t.gerar();
  expect(t.tela()).toContain('Compartilhar');
  expect(montar).toHaveBeenCalledTimes(1);
});

test('a registration whose answer got lost is found at the next try', async () => {
  const t = await abrir();
  // With the state unreachable as well, the controller cannot find out at first whether the
  // registration went through.
  t.porta.estado.mockResolvedValue(SEM_RESPOSTA);
  t.porta.concluir.mockResolvedValue(SEM_RESPOSTA);
  await t.gerar();
  await passar(60_000);
  await t.tocar('vo-folha-fechar');
  t.porta.estado.mockResolvedValue(ok(situacaoDeTeste({ videos: [feitoDeTeste({ sha256: MONTAGEM.sha256 })] })));
  // The store would refuse this film by now, so the test passes only if the list of videos settles
  // the matter.
  t.porta.concluir.mockResolvedValue(recusa('VIDEO_NOT_FOUND'));
  await t.gerar();
  expect(t.tela()).toContain('Compartilhar');
});

test('a film that waited is not registered when its prices have changed', async () => {
  const t = await abrir();
  t.porta.concluir.mockResolvedValue(SEM_RESPOSTA);
  await t.gerar();
  await passar(60_000);
  // Forgets the calls so far but keeps the lost answer as the behaviour, so the last check counts
  // only the new attempt.
  t.porta.concluir.mockClear();
  // The price now differs from the one in the waiting film, which must not be published as an
  // offer any more.
  t.porta.estado.mockResolvedValue(ok(situacaoDeTeste({ offers: [ofertaDeTeste('a', { toCents: 1999 })] })));
  await t.gerar();
  expect(t.folha()).toContain('As promoções mudaram');
  expect(t.tela()).toContain('R$ 19,99');
  expect(t.porta.concluir).not.toHaveBeenCalled();
});

test('a video that expired overnight is marked as expired in the morning', async () => {
  const t = await abrir();
  t.porta.preparar.mockResolvedValue(ok(planoDeTeste({ lastEndsOn: '2026-12-07' })));
  await t.gerar();
  expect(t.tela()).not.toContain('VENCEU');
  // The last day is the fixed day of the clock, on which the film still holds. A day later the
  // same screen is drawn with the new date, without any tap.
  await passar(24 * 3_600_000);
  expect(t.tela()).toContain('VENCEU');
});

test('"Gerar sem voz" asks again, or says why nothing is left to be shown', async () => {
  const alcool = ofertaDeTeste('b', { klass: 'ALCOOL' });
  const t = await abrir({ offers: [ofertaDeTeste('a'), alcool] });
  t.porta.preparar.mockResolvedValue(recusa('VOICE_QUOTA_EXHAUSTED'));
  await t.gerar();
  await t.tocar('vo-sem-voz');
  expect(t.folha()).toContain(TEXTOS_VIDEO.t1Check);
  // Consent was given for the video with a voice. The sheet opens again with the box empty,
  // because the video without one is a different video.
  expect(t.folha()).not.toContain('checked');

  const soAlcool = await abrir({ offers: [alcool] });
  soAlcool.porta.preparar.mockResolvedValue(recusa('VOICE_QUOTA_EXHAUSTED'));
  await soAlcool.gerar();
  await soAlcool.tocar('vo-sem-voz');
  // Without its only offer there is nothing to confirm: the sheet closes and the screen gives the
  // reason.
  await passar(200);
  expect(soAlcool.folha()).toBe('');
  expect(soAlcool.tela()).toContain('Bebida alcoólica só entra no vídeo com locução');
});

test('offers that changed are read again before the person is told', async () => {
  const t = await abrir();
  t.porta.preparar.mockResolvedValue(recusa('OFFERS_CHANGED', 'As promoções mudaram'));
  t.porta.estado.mockResolvedValue(ok(situacaoDeTeste({ offers: [ofertaDeTeste('b'), ofertaDeTeste('d')] })));
  await t.gerar();
  expect(t.folha()).toContain('As promoções mudaram');
  // Going without a voice would not help against changed offers, so that way out is not offered
  // here.
  expect(t.folha()).not.toContain('Gerar sem voz');
  expect(t.escolhidos()).toBe('bd');
});
