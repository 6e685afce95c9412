import fc from 'fast-check';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { armazemDeTeste } from '../../kit/armazem-de-teste';
import { FalhaDaLoja } from '../../porta/resultado';
import { abrirPagina, criarLoja, type Loja, type Sorte } from './contagem-de-teste';
import type { Linha } from './devidas';

beforeEach(() => {
  vi.useFakeTimers();
  vi.stubGlobal('navigator', {});
  vi.stubGlobal('addEventListener', () => {});
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

type Produto = 'CAFÉ' | 'CERVEJA';
const PECAS: Record<string, { produto: Produto; unidades: number }> = {
  cafe: { produto: 'CAFÉ', unidades: 1 },
  lata: { produto: 'CERVEJA', unidades: 1 },
  caixa: { produto: 'CERVEJA', unidades: 12 },
};

const passo = fc.record({
  faz: fc.oneof(
    { weight: 12, arbitrary: fc.constantFrom('cafe', 'lata', 'caixa', 'nada').map(codigo => ({ ler: codigo })) },
    { weight: 4, arbitrary: fc.nat(40).map(total => ({ digitar: total })) },
    {
      weight: 9,
      arbitrary: fc
        .constantFrom('salvar', 'pular', 'ler-que-faltam', 'encerrar-setor', 'voltar', 'fechar', 'outra-janela')
        .map(toque => ({ tocar: toque })),
    },
    {
      weight: 2,
      arbitrary: fc.constantFrom('scan-precos', 'scan-contagem', 'scan-contagem').map(toque => ({ tocar: toque })),
    },
  ),
  /** How many calls end before the next step, and after how many ms it comes. */
  respostas: fc.nat(6),
  ms: fc.constantFrom(1, 1, 1, 500, 5000, 40_000),
  /** The phone corrects its clock. */
  relogio: fc.constantFrom(0, 0, 0, -20 * 60_000, 20 * 60_000),
});

const sorte = fc.oneof(
  { weight: 8, arbitrary: fc.constant('responder' as const) },
  { weight: 4, arbitrary: fc.constantFrom('perder' as const, 'calar' as const, 'pendurar' as const) },
  { weight: 1, arbitrary: fc.constant(new FalhaDaLoja('Só na loja.', 403, 'DEVICE_IN_STORE_ONLY')) },
);

/** A window that can be closed at any moment: it then neither sends nor hears anything. */
const abrirJanela = ({ porta }: Loja) => {
  let aberta = true;
  const enquantoAberta =
    <A extends unknown[], R>(chamar: (...a: A) => Promise<R>) =>
    async (...a: A): Promise<R> => {
      const nunca = new Promise<never>(() => {});
      try {
        return await (aberta ? chamar(...a) : nunca);
      } finally {
        if (!aberta) await nunca;
      }
    };
  const pagina = abrirPagina({
    ...porta,
    produto: enquantoAberta(porta.produto),
    contar: enquantoAberta(porta.contar),
    encerrarSetor: enquantoAberta(porta.encerrarSetor),
  });
  const fechar = () => {
    aberta = false;
  };
  return { ...pagina, fechar };
};

/** What the device still keeps as not counted. */
const devidas = (): Linha[] =>
  Object.values({ ...localStorage })
    .map(texto => JSON.parse(String(texto)))
    .sort((a: Linha, b: Linha) => a.em - b.em);

/** A total that the store may rightly hold. A typed one is one possibility more until it is saved or given up. */
interface Possivel {
  total: number;
  digitado?: { id: string; total: number };
  /** The turn (`vez`) in which the total was typed: it includes the pieces that were read before. */
  em: number;
}

test('what a person was told is counted is in the store once, and every other piece is listed', async () => {
  await fc.assert(
    fc.asyncProperty(
      fc.scheduler(),
      fc.array(passo, { maxLength: 30 }),
      fc.infiniteStream(sorte),
      async (s, passos, sortes) => {
        vi.stubGlobal('localStorage', armazemDeTeste());
        const loja = criarLoja();
        loja.sorte = async (): Promise<Sorte> => {
          const esta = voltou ? 'responder' : sortes.next().value;
          await s.schedule(Promise.resolve());
          if (esta !== 'pendurar') return esta;
          await new Promise(r => setTimeout(r, 15_000));
          return 'calar';
        };
        const naLoja = (p: Produto) => loja.contados[p === 'CAFÉ' ? 'cafe' : 'cerveja'] ?? 0;
        /** What the store has, and what the phone still owes it: the last total typed, and the pieces read since. */
        const registrado = (p: Produto) => {
          const daqui = devidas().filter(l => PECAS[l.codigo]?.produto === p);
          const digitada = daqui.findLast(l => l.total !== null);
          return daqui
            .filter(l => l.total === null && l.em > (digitada?.em ?? 0))
            .reduce((soma, l) => soma + (PECAS[l.codigo]?.unidades ?? 0), digitada?.total ?? naLoja(p));
        };
        const possiveis: Record<Produto, Possivel[]> = { CAFÉ: [{ total: 0, em: 0 }], CERVEJA: [{ total: 0, em: 0 }] };
        /** The turn (`vez`) in which each piece was last read. */
        const lidas = new Map<string, number>();
        let vez = 0;
        let janela = abrirJanela(loja);
        let outra = janela;
        let enviada = false;
        let voltou = false;
        /** Whether the person chose last to count or to check prices. The screen may still be busy with the other. */
        let escolhido = 'scan-contagem';

        const ouvir = () => {
          for (const { casca } of new Set([janela, outra])) {
            expect(casca.aviso?.texto ?? '').not.toMatch(/Outro aparelho/);
            const [, produto, total] = /^(CAFÉ|CERVEJA): (\d+) UN salvo/.exec(casca.aviso?.texto ?? '') ?? [];
            if (produto === 'CAFÉ' || produto === 'CERVEJA') {
              const qual = possiveis[produto].findIndex(p => p.digitado?.total === Number(total));
              expect(naLoja(produto)).toBe(Number(total));
              if (qual >= 0) possiveis[produto].splice(0, qual);
            }
            enviada ||= casca.aviso?.texto.startsWith('Sua contagem foi enviada') === true;
            casca.aviso = null;
          }
        };
        const passar = async (ms: number) => {
          await vi.advanceTimersByTimeAsync(ms);
          ouvir();
        };
        const responder = async (quantas: number) => {
          for (let i = 0; i < quantas && s.count() > 0; i++) {
            await s.waitOne();
            await passar(0);
          }
        };

        const descansar = async () => {
          do {
            await responder(Number.POSITIVE_INFINITY);
            await passar(20_000);
          } while (s.count() > 0);
        };

        const ler = (codigo: string) => {
          const naLista = janela.naLista().split(', ');
          janela.ler(codigo);
          if (escolhido === 'scan-precos') return;
          const id = devidas().findLast(l => l.total === null)?.id ?? '';
          const lidaEm = lidas.get(id);
          lidas.set(id, ++vez);
          const peca = PECAS[codigo];
          if (!peca) return;
          // Only what stands in the list may be the same piece read again.
          if (lidaEm) expect(naLista.some(l => l.split(' ')[0] === codigo)).toBe(true);
          possiveis[peca.produto] = possiveis[peca.produto].flatMap(p => {
            const comEsta = { ...p, total: p.total + peca.unidades };
            return !lidaEm || p.em > lidaEm ? [comEsta] : [p];
          });
        };
        const digitar = (total: number) => {
          const { lido, ocupada } = janela.tela();
          const produto = lido?.produto && PECAS[lido.codigo]?.produto;
          if (!produto || !lido.produto || !lido.linha || ocupada === 'enviando' || !loja.aberta) return;
          esquecerDigitado();
          if (lido.produto.embalagens?.length) janela.digitar('f:12', '0');
          janela.digitar('un', String(total));
          const { digitada } = lido.linha;
          if (digitada) possiveis[produto].push({ total, digitado: { id: digitada.id, total }, em: ++vez });
        };
        /** The total on the card is taken back, unless it is on its way. */
        const esquecerDigitado = () => {
          const { lido } = janela.tela();
          const digitada = lido?.produto && lido.linha?.digitada;
          if (!digitada || !devidas().some(l => l.id === digitada.id && !l.enviada?.em)) return;
          for (const p of ['CAFÉ', 'CERVEJA'] as const)
            possiveis[p] = possiveis[p].filter(({ digitado }) => digitado?.id !== digitada.id);
        };
        /** What was typed last is saved, now or by the next screen. */
        const deixar = () => {
          for (const p of ['CAFÉ', 'CERVEJA'] as const) {
            const { total, em, digitado } = possiveis[p].at(-1) ?? { total: 0, em: 0 };
            if (digitado !== undefined) possiveis[p] = [{ total, em }];
          }
        };
        const voltar = () => {
          deixar();
          escolhido = 'scan-contagem';
          janela.casca.sub = null;
          janela.controle.abrirInventario();
        };
        const tocar = async (toque: string) => {
          if (toque === 'salvar') janela.salvar();
          else if (toque === 'pular') {
            if (!janela.tela().ocupada) esquecerDigitado();
            janela.tocar('pular');
          } else if (toque === 'voltar') voltar();
          else if (toque === 'fechar') {
            deixar();
            escolhido = 'scan-contagem';
            janela.fechar();
            const nova = abrirJanela(loja);
            if (outra === janela) outra = nova;
            janela = nova;
          } else if (toque === 'outra-janela') {
            // Nobody works in two windows at once; what the first has left is owed in both.
            janela.salvar();
            await descansar();
            if (outra === janela) outra = abrirJanela(loja);
            [janela, outra] = [outra, janela];
            voltar();
          } else {
            if (toque.startsWith('scan-')) escolhido = toque;
            if (toque !== 'encerrar-setor' || escolhido === 'scan-contagem') janela.tocar(toque);
          }
        };

        for (const { faz, respostas, ms, relogio } of passos) {
          if (enviada) break;
          vi.setSystemTime(Date.now() + relogio);
          if ('ler' in faz) ler(faz.ler);
          else if ('digitar' in faz) digitar(faz.digitar);
          else await tocar(faz.tocar);
          await passar(1);
          await responder(respostas);
          await passar(ms);
        }

        // The store is back, and the person hands the count in.
        voltou = true;
        janela.tocar('scan-contagem');
        for (let i = 0; i < 8 && !enviada; i++) {
          if (i % 2) janela.tocar('encerrar-setor');
          await descansar();
        }
        // If the answer to the closing got lost, the store takes nothing more. What it lacks then stays listed.
        expect(enviada || !loja.aberta).toBe(true);
        for (const produto of ['CAFÉ', 'CERVEJA'] as const)
          expect(possiveis[produto].map(p => p.total)).toContain(registrado(produto));
      },
    ),
    { numRuns: 2000 },
  );
}, 60_000);
