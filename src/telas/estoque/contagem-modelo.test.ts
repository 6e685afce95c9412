import fc from 'fast-check';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { FalhaDaLoja } from '../../porta/resultado';
import { abrirPagina, criarDisco, criarLoja, type Loja, type Sorte } from './contagem-de-teste';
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
        .constantFrom('salvar', 'ler-que-faltam', 'encerrar-setor', 'voltar', 'fechar', 'outra-janela')
        .map(toque => ({ tocar: toque })),
    },
  ),
  /** How many calls end before the next step, and how long it takes to come. */
  respostas: fc.nat(6),
  ms: fc.constantFrom(1, 1, 1, 500, 5000, 40_000),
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
const devidas = (): Linha[] => Object.values({ ...localStorage }).map(texto => JSON.parse(String(texto)));

/** What a product may rightly have. A typed total is one more possibility until it is told as saved. */
interface Possivel {
  total: number;
  digitado?: number;
  /** Its card was left: it may be on its way to the store, with the pieces listed since, or gone. */
  abandonado?: true;
  /** It holds what was read before it was typed. */
  em: number;
}

test('what a person was told is counted is in the store once, and every other piece is listed', async () => {
  await fc.assert(
    fc.asyncProperty(
      fc.scheduler(),
      fc.array(passo, { maxLength: 30 }),
      fc.infiniteStream(sorte),
      async (s, passos, sortes) => {
        vi.stubGlobal('localStorage', criarDisco());
        const loja = criarLoja();
        loja.sorte = async (): Promise<Sorte> => {
          const esta = voltou ? 'responder' : sortes.next().value;
          await s.schedule(Promise.resolve());
          if (esta !== 'pendurar') return esta;
          await new Promise(r => setTimeout(r, 15_000));
          return 'calar';
        };
        const naLoja = (p: Produto) => loja.contados[p === 'CAFÉ' ? 'cafe' : 'cerveja'] ?? 0;
        const naoContadas = (p: Produto) =>
          devidas()
            .map(l => l.total === null && PECAS[l.codigo])
            .reduce((soma, peca) => soma + (peca && peca.produto === p ? peca.unidades : 0), 0);
        const possiveis: Record<Produto, Possivel[]> = { CAFÉ: [{ total: 0, em: 0 }], CERVEJA: [{ total: 0, em: 0 }] };
        let janela = abrirJanela(loja);
        let outra = janela;
        let enviada = false;
        let voltou = false;

        const ouvir = () => {
          for (const { estado } of new Set([janela, outra])) {
            const [, produto, total] = /^(CAFÉ|CERVEJA): (\d+) UN salvo/.exec(estado.aviso?.texto ?? '') ?? [];
            if (produto === 'CAFÉ' || produto === 'CERVEJA') {
              const qual = possiveis[produto].findIndex(p => p.digitado === Number(total));
              expect(naLoja(produto)).toBe(Number(total));
              if (qual >= 0) possiveis[produto].splice(0, qual);
            }
            enviada ||= estado.aviso?.texto.startsWith('Sua contagem foi enviada') === true;
            estado.aviso = null;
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
          const antes = new Map(devidas().map(l => [l.id, l.em]));
          janela.ler(codigo);
          const linha = devidas().find(l => l.total === null && l.em === Date.now());
          const lidaEm = antes.get(linha?.id ?? '');
          const peca = PECAS[codigo];
          if (!peca) return;
          // Only what stands in the list may be the same piece read again.
          if (lidaEm) expect(naLista.some(l => l.split(' ')[0] === codigo)).toBe(true);
          possiveis[peca.produto] = possiveis[peca.produto].flatMap(p => {
            const comEsta = { ...p, total: p.total + peca.unidades };
            if (lidaEm && p.abandonado) return [p, comEsta];
            return !lidaEm || p.em > lidaEm ? [comEsta] : [p];
          });
        };
        const digitar = (total: number) => {
          const { lido, ocupada } = janela.tela();
          const produto = lido?.produto && PECAS[lido.codigo]?.produto;
          if (!produto || !lido.produto || !lido.linha || ocupada === 'enviando') return;
          if (lido.produto.embalagens?.length) janela.digitar('f:12', '0');
          janela.digitar('un', String(total));
          if (lido.linha.digitadoEm) possiveis[produto].push({ total, digitado: total, em: Date.now() });
        };
        const abandonar = () => {
          for (const p of Object.values(possiveis).flat()) {
            if (p.digitado !== undefined) p.abandonado = true;
            delete p.digitado;
          }
        };
        const tocar = async (toque: string) => {
          if (toque === 'salvar') janela.salvar();
          else if (toque === 'voltar') {
            abandonar();
            janela.estado.sub = null;
            janela.controle.abrirInventario();
          } else if (toque === 'fechar') {
            abandonar();
            janela.fechar();
            const nova = abrirJanela(loja);
            if (outra === janela) outra = nova;
            janela = nova;
          } else if (toque === 'outra-janela') {
            // Nobody works in two windows at once; what the first has left is owed in both.
            janela.salvar();
            await descansar();
            abandonar();
            if (outra === janela) outra = abrirJanela(loja);
            [janela, outra] = [outra, janela];
            janela.tocar('pular');
          } else janela.tocar(toque);
        };

        for (const { faz, respostas, ms } of passos) {
          if (enviada) break;
          if ('ler' in faz) ler(faz.ler);
          else if ('digitar' in faz) digitar(faz.digitar);
          else await tocar(faz.tocar);
          await passar(1);
          await responder(respostas);
          await passar(ms);
        }

        // The store is back, and the person hands the count in.
        voltou = true;
        for (let i = 0; i < 8 && !enviada; i++) {
          if (i % 2) janela.tocar('encerrar-setor');
          await descansar();
        }
        // Closed without an answer, the count takes nothing more: that is told, and stays listed.
        expect(enviada || !loja.aberta).toBe(true);
        for (const produto of ['CAFÉ', 'CERVEJA'] as const)
          expect(possiveis[produto].map(p => p.total)).toContain(naLoja(produto) + naoContadas(produto));
      },
    ),
    { numRuns: 2000 },
  );
}, 60_000);
