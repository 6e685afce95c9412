import fc from 'fast-check';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { contextoDeTeste } from '../../casca/contexto-de-teste';
import { armazemDeTeste } from '../../kit/armazem-de-teste';
import { centavos } from '../../kit/dinheiro';
import { FalhaDaLoja, type ResultadoDaPorta } from '../../porta/resultado';
import type { BaixaDeConta, PortaDasContas, TituloAPagar } from './contrato';
import { criarContasPagarDemo } from './demonstracao';
import { criarEscritas } from './escritas';
import type { CamposDaNova } from './estado';
import { entradaNovaConta, folhaNovaContaInicial } from './regras';

vi.mock('../../kit/espera', () => ({ espera: async () => {} }));

const guardado = new Map<string, string>();
beforeEach(() => {
  guardado.clear();
  vi.stubGlobal('sessionStorage', armazemDeTeste(guardado));
});
afterEach(() => vi.unstubAllGlobals());

const HOJE = '2026-10-28';
const agora = () => new Date(`${HOJE}T16:00:00Z`);
const SORTES = ['request lost', 'answer lost', 'page gone', 'fine'] as const;
type Escritas = ReturnType<typeof criarEscritas>;

/**
 * Somebody who tries until the app says that it is done, over a road that loses things. `vistas` are the open
 * bills as the page showed them at first; a page that is gone is opened anew.
 */
const insistir = async (
  sortes: (typeof SORTES)[number][],
  escrever: (e: Escritas, vistas: readonly TituloAPagar[]) => Promise<ResultadoDaPorta<unknown>>,
) => {
  guardado.clear();
  const loja: PortaDasContas = criarContasPagarDemo({ agora });
  let sumir = () => {};
  const naEstrada =
    <A extends unknown[], T>(faz: (...args: A) => Promise<T>) =>
    async (...args: A): Promise<T> => {
      const sorte = sortes.shift();
      const resposta = sorte === 'request lost' ? null : await faz(...args);
      if (sorte === 'page gone') {
        sumir();
        return new Promise(() => {});
      }
      if (!resposta || sorte === 'answer lost') throw new FalhaDaLoja('', 0, 'STORE_OFFLINE');
      return resposta;
    };
  const porta: PortaDasContas = {
    ...loja,
    lista: naEstrada(loja.lista),
    lancar: naEstrada(loja.lancar),
    pagar: naEstrada(loja.pagar),
  };
  const abrirPagina = async () => {
    const vistas = await abertas(loja);
    return new Promise<boolean>(fim => {
      sumir = () => fim(false);
      const escritas = criarEscritas({ ...contextoDeTeste(), agora, porta, mesmaPessoa: () => () => true });
      const tentar = async (): Promise<void> => ((await escrever(escritas, vistas)).ok ? fim(true) : tentar());
      void tentar();
    });
  };
  while (!(await abrirPagina()));
  return loja;
};

const abertas = async (loja: PortaDasContas) => (await loja.lista({ today: HOJE, status: 'OPEN_ALL' })).items;
const pagas = async (loja: PortaDasContas) =>
  (await loja.lista({ today: HOJE, status: 'SETTLED', paidFrom: HOJE, paidTo: HOJE })).items;
const lida = (campos: Partial<CamposDaNova>, paga: boolean) => {
  const r = entradaNovaConta({ ...folhaNovaContaInicial(HOJE).r, ...campos }, paga, HOJE);
  if (!r.ok) throw new Error(r.falta);
  return r;
};
const sortes = () => fc.array(fc.constantFrom(...SORTES), { maxLength: 10 });

test.each([
  ['in instalments', '3', false],
  ['that is paid already', '1', true],
])('whatever gets lost, a bill %s is posted once', (_, parcelas, paga) =>
  fc.assert(
    fc.asyncProperty(sortes(), async s => {
      const { input, baixa } = lida({ nome: 'Gás', descricao: 'Outubro', valor: '100', parcelas }, paga);
      const loja = await insistir(s, (e, vistas) => e.lancar(input, baixa, vistas));
      const doGas = [...(await abertas(loja)), ...(await pagas(loja))].filter(t => t.counterparty.name === 'Gás');
      expect(doGas.map(t => t.amount)).toEqual(paga ? ['100.00'] : ['33.33', '33.33', '33.34']);
    }),
  ),
);

const PARTE: BaixaDeConta = {
  date: HOJE,
  principal: '100.00',
  interest: '0',
  discount: '0',
  methodId: null,
  note: null,
};

test('whatever gets lost, a part is paid once', () =>
  fc.assert(
    fc.asyncProperty(sortes(), async s => {
      const loja = await insistir(s, async (e, [agua]) => {
        // A new page shows what was done on the one before.
        return !agua || centavos(agua.balance) < 312_40 ? { ok: true, data: null } : e.pagar(agua, PARTE);
      });
      expect((await abertas(loja))[0]).toMatchObject({ status: 'PARTIAL', balance: '212.40' });
    }),
  ));

test('a second bill just like the first is posted too, although its request gets lost', async () => {
  const { input, baixa } = lida({ nome: 'Gás', descricao: 'Botijão', valor: '90' }, true);
  let lancadas = 0;
  const loja = await insistir(['fine', 'fine', 'request lost'], async (e, vistas) => {
    const r = await e.lancar(input, baixa, vistas);
    if (r.ok) lancadas++;
    return lancadas < 2 ? { ok: false, motivo: '' } : r;
  });
  expect((await pagas(loja)).filter(t => t.counterparty.name === 'Gás')).toHaveLength(2);
});

test('so is one just like a bill that somebody posted before', async () => {
  const loja = await insistir(['request lost'], (e, vistas) => {
    const [agua = expect.fail()] = vistas;
    const { counterparty, description: descricao, dueDate: vencimento, amount: valor } = agua;
    const { input } = lida({ nome: counterparty.name, descricao, vencimento, valor }, false);
    return e.lancar(input, null, vistas);
  });
  expect((await abertas(loja)).map(t => t.amount).filter(valor => valor === '312.40')).toHaveLength(2);
});
