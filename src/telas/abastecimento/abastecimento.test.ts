/*
 * Drives the supply screen's controller from taps to stored links, with three in-memory stores
 * behind it. `montar` builds the stores, writes the starting links, opens the screen and hands
 * back helpers. A test then taps, may swap a faulty method into one store's port, and compares the
 * screen's error or markup with what the stores really hold. The faults cover silence, refusal,
 * lost answers and late writes, since a link is spread over several stores and must not stay half
 * written unnoticed.
 */
import { expect, test } from 'vitest';
import { assentar, contextoDeTeste, tocarEm } from '../../casca/contexto-de-teste';
import { deuCerto, naoDeu } from '../../kit/aviso';
import type { LojaPareada, PortaDaLoja } from '../../porta/contrato';
import type { Recusa } from '../../porta/resultado';
import { criarControleAbastecimento } from './abastecimento';
import type { PortaDoAbastecimento, VinculoDeAbastecimento } from './contrato';
import { criarAbastecimentoDemo } from './demonstracao';

const NOMES = ['Centro', 'Norte', 'Sul'] as const;
type Nome = (typeof NOMES)[number];
type Links = Partial<Record<Nome, VinculoDeAbastecimento>>;

/**
 * `listada` takes its ids from here too, so a reference in a link finds its store through
 * `mesmaLoja`.
 */
const ref = (name: Nome) => ({ physicalSiteId: `site-${name}`, storeNodeId: `node-${name}`, name });
/**
 * The order Norte, Sul matters: links are compared as JSON, and the controller builds `supplied`
 * in listing order.
 */
const PRINCIPAL: VinculoDeAbastecimento = { role: 'PRINCIPAL', supplied: [ref('Norte'), ref('Sul')] };
const ABASTECIDA: VinculoDeAbastecimento = { role: 'ABASTECIDA', principal: ref('Centro') };
const TODAS: Links = { Centro: PRINCIPAL, Norte: ABASTECIDA, Sul: ABASTECIDA };
/**
 * Null is a store that answered without a link. `gravadas` gives undefined for a failed read, so
 * the two cannot be confused in `toEqual`.
 */
const NENHUMA: Links = { Centro: null, Norte: null, Sul: null };

/**
 * The motive 'x' must not reach the screen: with `talvezFeita` set, the rules put their own "Sem
 * resposta da loja." in its place.
 */
const SEM_RESPOSTA: Recusa = { ok: false, motivo: 'x', codigo: 'STORE_OFFLINE', talvezFeita: true };
/**
 * Without `talvezFeita` this is a definite no, so the refusing store itself needs no undoing.
 */
const NAO: Recusa = { ok: false, motivo: 'Só o proprietário faz isso.', codigo: 'OWNER_ONLY' };

/** The open screen over three stores with these links. `estragar` puts something faulty into one store's port. */
const montar = async (antes: Links = {}) => {
  const ctx = contextoDeTeste();
  const lojas = new Map(NOMES.map(n => [n as string, criarAbastecimentoDemo(() => new Date(), true)]));
  const gravarNasLojas = async (links: Links) => {
    for (const nome of NOMES) await lojas.get(nome)?.gravar(links[nome] ?? null);
  };
  await gravarNasLojas(antes);
  const estragar = (nome: Nome, com: (porta: PortaDoAbastecimento) => Partial<PortaDoAbastecimento>) => {
    // Only the map entry is replaced. The faulty methods receive the former port, so they can
    // still pass calls on to the real store.
    const porta = lojas.get(nome);
    if (porta) lojas.set(nome, { ...porta, ...com(porta) });
  };
  const listada = (nome: Nome): LojaPareada => {
    const { physicalSiteId, storeNodeId } = ref(nome);
    return { id: nome, nome, online: true, atual: nome === 'Centro', legado: false, physicalSiteId, storeNodeId };
  };
  const controle = criarControleAbastecimento({
    ...ctx,
    porta: {
      listar: async () => NOMES.map(listada),
      selecionar: async () => false,
      descartar() {},
      mesmaPessoa: async () => true,
      // The map is read at every call, so a port spoilt after the controller was created still
      // takes effect.
      daLoja: id => ({ abastecimento: async () => lojas.get(id) }) as unknown as PortaDaLoja,
    },
    listadas: () => [],
  });
  // Copied before any test spoils a port, so `gravadas` reads the real store even when its `ler`
  // has been made to fail.
  const originais = new Map(lojas);
  const gravadas = async (): Promise<Links> => {
    const lidas = await Promise.all(NOMES.map(async n => [n, await originais.get(n)?.ler()] as const));
    return Object.fromEntries(lidas.map(([n, r]) => [n, r?.ok ? r.data.link : undefined]));
  };
  const tela = () => (ctx.casca.sub?.t === 'abastecimento' ? ctx.casca.sub : null);
  const markup = () => {
    const t = tela();
    return t ? String(controle.tela(t).corpo) : '';
  };
  const tocar = tocarEm(controle);
  await tocar('ab-abrir');
  return { casca: ctx.casca, controle, estragar, gravarNasLojas, gravadas, tela, markup, tocar };
};

test('a link is written into every store, shown locked, and taken back from all of them', async () => {
  const m = await montar();
  for (const nome of ['Norte', 'Sul']) await m.tocar('ab-marcar', nome);
  await m.tocar('ab-vincular');
  expect(await m.gravadas()).toEqual(TODAS);
  expect(m.markup()).not.toContain('ab-vincular');
  // The stored link outranks the marks, so this tap does not narrow the undo: all three stores
  // lose their side. The mark it leaves must be gone afterwards.
  await m.tocar('ab-marcar', 'Sul');
  await m.tocar('ab-desfazer');
  expect(await m.gravadas()).toEqual(NENHUMA);
  expect(m.markup()).not.toContain(' checked');
});

const SO_SUL: Links = { ...NENHUMA, Centro: { role: 'PRINCIPAL', supplied: [ref('Sul')] }, Sul: ABASTECIDA };

test.each<['ab-vincular' | 'ab-desfazer', Links, Links, RegExp]>([
  ['ab-vincular', NENHUMA, SO_SUL, /Sul" checked/],
  ['ab-desfazer', TODAS, SO_SUL, /Sul" checked/],
  ['ab-desfazer', TODAS, NENHUMA, /"ab-vincular" disabled/],
])(
  '%s after another phone has changed the link writes nothing, and shows the link as it is now',
  async (acao, antes, agora, mostra) => {
    const m = await montar(antes);
    // This mark must be dropped once the change is noticed. In the last case no link is left to
    // hide it, so a kept mark would show Norte as checked.
    await m.tocar('ab-marcar', 'Norte');
    // Goes straight to the stores, so the screen still holds its older reading when the button is
    // tapped.
    await m.gravarNasLojas(agora);
    await m.tocar(acao);
    expect([m.tela()?.erro, await m.gravadas()]).toEqual([expect.stringContaining('O vínculo mudou'), agora]);
    expect(m.markup()).toMatch(mostra);
    expect(m.markup()).not.toContain('Norte" checked');
    expect(m.casca.aviso).toBeNull();
  },
);

// In the first three cases the silence is found by the reading before the write, so no store is
// written. In the third, Centro's side is empty and only Sul itself told of its link; the undo
// still knows Sul because the choice is taken before that reading. In the last, Centro and Norte
// are already written when Sul refuses, and they are restored last first.
test.each<[string, 'ab-vincular' | 'ab-desfazer', Links, Nome, Partial<PortaDoAbastecimento>, string, Links]>([
  [
    'does not answer',
    'ab-vincular',
    {},
    'Sul',
    { ler: async () => SEM_RESPOSTA },
    'Sul: Sem resposta da loja.',
    NENHUMA,
  ],
  [
    'does not answer when the link is taken back',
    'ab-desfazer',
    TODAS,
    'Norte',
    { ler: async () => SEM_RESPOSTA },
    'Norte: Sem resposta da loja.',
    TODAS,
  ],
  [
    'stops answering, and the principal had not told of it',
    'ab-desfazer',
    { Norte: ABASTECIDA, Sul: ABASTECIDA },
    'Sul',
    { ler: async () => SEM_RESPOSTA },
    'Sul: Sem resposta da loja.',
    { ...NENHUMA, Norte: ABASTECIDA, Sul: ABASTECIDA },
  ],
  [
    'refuses',
    'ab-vincular',
    {},
    'Sul',
    { gravar: async () => NAO },
    'Sul: Só o proprietário faz isso. Desfeito em Norte, Centro.',
    NENHUMA,
  ],
])('one store %s: all of them stay as they were', async (_, acao, antes, nome, falha, erro, depois) => {
  const m = await montar(antes);
  if (acao === 'ab-vincular') for (const marcada of ['Norte', 'Sul']) await m.tocar('ab-marcar', marcada);
  // Spoilt only after the screen has been opened, so the first reading succeeded and the fault
  // meets the write.
  m.estragar(nome, () => falha);
  // A success message left from an earlier write, which must not stand beside the new error.
  m.casca.aviso = deuCerto('Lojas vinculadas.');
  await m.tocar(acao);
  expect([m.tela()?.erro, m.casca.aviso]).toEqual([erro, null]);
  expect(await m.gravadas()).toEqual(depois);
});

test('a store that did not answer is asked again, and can be linked once it does', async () => {
  const m = await montar();
  await m.tocar('ab-marcar', 'Norte');
  let calada = true;
  m.estragar('Norte', porta => ({ ler: async () => (calada ? SEM_RESPOSTA : porta.ler()) }));
  await m.tocar('ab-vincular');
  expect(m.markup()).toMatch(/"ab-vincular" disabled/);
  calada = false;
  // The refusal kept the mark on Norte, so once this reading succeeds the next tap links it
  // without marking again.
  await m.controle.insistir();
  await m.tocar('ab-vincular');
  expect(await m.gravadas()).toEqual({
    ...NENHUMA,
    Centro: { role: 'PRINCIPAL', supplied: [ref('Norte')] },
    Norte: ABASTECIDA,
  });
});

test('when the answer to a write gets lost, the store is asked whether it was done', async () => {
  const m = await montar();
  m.estragar('Norte', porta => ({
    gravar: async link => {
      // The store has the link although the answer says otherwise. Reading it back shows the
      // wanted link, so nothing is undone.
      await porta.gravar(link);
      return SEM_RESPOSTA;
    },
  }));
  for (const nome of ['Norte', 'Sul']) await m.tocar('ab-marcar', nome);
  await m.tocar('ab-vincular');
  expect([m.tela()?.erro, await m.gravadas()]).toEqual([null, TODAS]);
});

test('a write that the store does only after the app has given it up leaves no half link', async () => {
  const m = await montar();
  await m.tocar('ab-marcar', 'Norte');
  let atrasada = async () => {};
  m.estragar('Norte', porta => ({
    gravar: async link => {
      await atrasada();
      if (!link) return porta.gravar(link);
      // Holds the write back until the next call to this store, and clears itself first so that it
      // runs only once.
      atrasada = async () => {
        atrasada = async () => {};
        await porta.gravar(link);
      };
      return SEM_RESPOSTA;
    },
  }));
  await m.tocar('ab-vincular');
  // Runs the late write if it is still pending. The undo sent to Norte has already let it through
  // and then overwritten it with null, so nothing happens here.
  await atrasada();
  expect([m.tela()?.erro, await m.gravadas()]).toEqual([
    'Norte: Sem resposta da loja. Desfeito em Norte, Centro.',
    NENHUMA,
  ]);
});

test('a store that stops answering during its write is named to the owner, even on another screen', async () => {
  const m = await montar();
  await m.tocar('ab-marcar', 'Norte');
  let calada = false;
  let calar = () => {};
  m.estragar('Norte', porta => ({
    ler: async () => (calada ? SEM_RESPOSTA : porta.ler()),
    gravar: async link => {
      if (calada) return SEM_RESPOSTA;
      await porta.gravar(link);
      // Norte already holds the link while its answer hangs, which keeps the screen in the writing
      // state until `calar` is called.
      await new Promise<void>(r => {
        calar = r;
      });
      calada = true;
      return SEM_RESPOSTA;
    },
  }));
  await m.tocar('ab-vincular');
  m.casca.sub = null;
  // Reopening during a write brings back the same screen object, not a fresh one.
  await m.tocar('ab-abrir');
  expect(m.markup()).toContain('Gravando…');
  await m.tocar('ab-marcar', 'Sul');
  m.casca.sub = null;
  // The screen is closed by now, so the failure goes to the notice, prefixed with the screen's
  // title. Norte is silent for its undo too, hence "Confira Norte".
  calar();
  await assentar();
  expect(m.casca.aviso).toEqual(
    naoDeu('Abastecimento: Norte: Sem resposta da loja. Desfeito em Centro. Confira Norte: não deu para desfazer.'),
  );
});

test('a store that was written but could not confirm it shows its link as soon as it answers', async () => {
  const m = await montar();
  await m.tocar('ab-marcar', 'Norte');
  let calada = false;
  m.estragar('Norte', porta => ({
    ler: async () => (calada ? SEM_RESPOSTA : porta.ler()),
    gravar: async link => {
      // Only the first write arrives. The undo meets silence, so Norte keeps a link that Centro
      // has already given back.
      if (!calada) await porta.gravar(link);
      calada = true;
      return SEM_RESPOSTA;
    },
  }));
  await m.tocar('ab-vincular');
  expect(m.tela()?.erro).toContain('Confira Norte');
  calada = false;
  await m.controle.insistir();
  expect(m.markup()).toContain('ab-desfazer');
});

test.each<[string, Links]>([
  ['the principal', { Centro: PRINCIPAL }],
  ['a supplied store', { Norte: ABASTECIDA }],
  ['the principal and one of two', { Centro: PRINCIPAL, Sul: ABASTECIDA }],
])('a link that only %s knows of can be completed, or taken back', async (_, antes) => {
  for (const [acao, sobra] of [
    ['ab-vincular', 'inteiro'],
    ['ab-desfazer', 'nada'],
  ] as const) {
    // Each action gets fresh stores, because the first one would already have repaired the half
    // link.
    const m = await montar(antes);
    expect(m.markup()).toContain('ab-vincular');
    expect(m.markup()).toContain('ab-desfazer');
    await m.tocar(acao);
    const links = Object.values(await m.gravadas());
    // Completing gives different links per case: with only Norte's side known, Sul stays out. So
    // that branch checks the screen's wording instead.
    if (sobra === 'nada') expect(links).toEqual([null, null, null]);
    else expect(m.markup()).toContain('vinculadas');
  }
});
