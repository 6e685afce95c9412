/*
 * Drives the crediário controller through its clicks, typing and changes against the demo store,
 * then checks the drawn markup, the shell's notice and sheet, and the calls that reach the store.
 * Each test begins with `abrir`, which leaves the first customer's instalments on the screen and
 * can replace single answers of the store, to make it slow, silent or refusing. Time is faked, so
 * a payment stays on its way until the test moves the clock on, and a test can act in between.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { contextoDeTeste } from '../../casca/contexto-de-teste';
import type { Campo } from '../../casca/contrato';
import { criarDadosDaDemo } from '../../demonstracao/dados';
import { deuCerto, naoDeu } from '../../kit/aviso';
import { FRASES_NUVEM } from '../../porta/frases';
import type { PortaDoCrediario } from './contrato';
import { criarControleCrediario } from './crediario';
import { criarCrediarioDemo } from './demonstracao';

beforeEach(() => {
  // The demo counts days late from this day, so the charges of R$ 3,50 depend on it, and the
  // receipt prints it as 07/03/2026 14:05.
  vi.useFakeTimers({ now: new Date('2026-03-07T14:05:00') });
  // Vitest runs the returned function after each test, so the fake clock does not leak into the
  // next one.
  return () => {
    vi.useRealTimers();
  };
});

const ANTONIA = 'demo-cr-1';
const SEM_RESPOSTA = { ok: false, motivo: 'Sem rede.', talvezFeita: true } as const;

/** Opens the first customer's instalments: R$ 140,00 with R$ 3,50 of charges, and two more of R$ 140,00. */
const abrir = async (
  mudar: (demo: PortaDoCrediario) => Partial<PortaDoCrediario> = () => ({}),
  impressora?: { imprimir(): Promise<boolean> },
) => {
  const ctx = contextoDeTeste();
  const bt = impressora && { listar: () => new Promise<never>(() => {}), ...impressora };
  const opcoes = { ...ctx.opcoes, demonstracao: true, ...(bt && { impressoraBluetooth: bt }) };
  const demo = criarCrediarioDemo(criarDadosDaDemo(ctx.agora), {
    concessoes: ['crediario.receber', 'inicio.crediario'],
  });
  // `mudar` gets this spy too, so a test that wraps `receber` still has its payments counted.
  const receber = vi.fn(demo.receber);
  // What `mudar` returns is spread last and so replaces the demo's own answers.
  const porta = { ...demo, receber, ...mudar({ ...demo, receber }) };
  const controle = criarControleCrediario({ ...ctx, opcoes, porta });
  const { casca } = ctx;
  const tela = () => (casca.sub?.t === 'cred' ? String(controle.tela(casca.sub).corpo) : '');
  // Clicks and lets a second of fake time pass, enough for a payment and the reading after it,
  // which take 150 ms each in the demo. A bare `controle.clique` leaves the answer still to come.
  const tocar = async (acao: string, arg?: string) => {
    controle.clique(acao, arg);
    await vi.advanceTimersByTimeAsync(1000);
  };
  // The list has to be read first: `cr-receber` looks the customer up in it and checks the
  // person's right, and does nothing if either is lacking.
  await tocar('cr-lista', 'ATRASO');
  await tocar('cr-receber', ANTONIA);
  const digitar = (valor: string) => controle.digitar({ name: 'rc-valor', value: valor } as Campo);
  return { controle, receber, casca, tela, tocar, digitar };
};

test('the button names the amount to receive, and the note tells what stays open', async () => {
  const { controle, tela, tocar, digitar } = await abrir();
  // Charges are paid first: of 43,50, 3,50 goes to fine and interest and 40,00 to the instalment,
  // so 100,00 of its 140,00 stays open.
  digitar('43,5');
  expect(tela()).toMatch(/Baixa parcial: na 2\/4 ficam R\$ 100,00[\s\S]*Receber R\$\s43,50 \(parcial\)/);
  // The dot separates thousands, so this is far beyond the 143,50 that is marked, and the button
  // names no amount.
  digitar('1.234');
  expect(tela()).toMatch(/Passa do total das parcelas marcadas \(R\$ 143,50\)[\s\S]*disabled>Receber</);
  await tocar('cr-inteiro');
  expect(tela()).toMatch(/Quita as parcelas marcadas\.[\s\S]*Receber R\$\s143,50</);
  controle.mudar({ name: 'rc-marca', value: `${ANTONIA}-t2`, checked: true } as HTMLInputElement);
  // The second instalment is marked too, but no money is left for it.
  expect(tela()).toMatch(/Baixa parcial: na 3\/4 ficam R\$ 140,00[\s\S]*Receber R\$\s143,50 \(parcial\)/);
});

test('two taps send one payment, and a printer that never answers holds no receipt back', async () => {
  const { controle, receber, tela, tocar, digitar } = await abrir(undefined, { imprimir: () => new Promise(() => {}) });
  digitar('50');
  controle.mudar({ name: 'rc-imp', value: 'BT:pt' } as Campo);
  // No time passes between the two taps, so the second one comes while the first payment is still
  // on its way.
  controle.clique('cr-confirmar');
  await tocar('cr-confirmar');
  expect(tela()).toMatch(
    /Recebido <span class="inteiro">R\$ 50,00[\s\S]*Imprimindo o recibo…[\s\S]*07\/03\/2026 14:05 · APP-\n/,
  );
  expect(receber).toHaveBeenCalledTimes(1);
  await vi.advanceTimersByTimeAsync(20_000);
  expect(tela()).toContain('A impressora Bluetooth não respondeu.');
  await tocar('cr-imprimir');
  expect(tela()).toContain('Imprimindo o recibo…');
});

test('the receipt tells what stays open, also while the store still shows the old debt', async () => {
  const { tela, tocar, digitar } = await abrir(({ parcelas }) => {
    // The first answer is kept and given to every later call, so the reading after the payment
    // still tells 140,00 and 3,50. The receipt must work out the rest itself: 143,50 - 50,00 =
    // 93,50 here, and 423,50 - 50,00 = 373,50 for the customer.
    let antigas: ReturnType<typeof parcelas> | undefined;
    return {
      parcelas: (...quais) => {
        antigas ??= parcelas(...quais);
        return antigas;
      },
    };
  });
  digitar('50');
  await tocar('cr-confirmar');
  expect(tela()).toMatch(/Fica nesta parcela +R\$ 93,50[\s\S]*Saldo do cliente +R\$ 373,50/);
});

test('without an answer the instalments tell whether the payment was made', async () => {
  // The demo books the payment and just the answer is lost, so the instalments read afterwards are
  // lower.
  const perdida = await abrir(({ receber }) => ({ receber: baixa => receber(baixa).then(() => SEM_RESPOSTA) }));
  perdida.digitar('50');
  perdida.controle.mudar({ name: 'rc-imp', value: 'CAIXA:demo-st-2' } as Campo);
  await perdida.tocar('cr-confirmar');
  // So much was paid, but the store does not say at which counter: the person asks there before they print it.
  expect(perdida.tela()).toMatch(/R\$ 50,00<\/span> sem confirmação[\s\S]*Imprimir o recibo[\s\S]* · APP-\n/);

  // Here nothing is booked: the instalments are unchanged, so the form stays with its amount,
  // ready for another try.
  const naoChegou = await abrir(() => ({ receber: async () => SEM_RESPOSTA }));
  naoChegou.digitar('50');
  await naoChegou.tocar('cr-confirmar');
  expect(naoChegou.tela()).toContain(FRASES_NUVEM.STORE_TIMEOUT);
  expect(naoChegou.tela()).toMatch(/value="50"[\s\S]*Receber R\$\s50,00 \(parcial\)/);
});

test('of two counters that receive at the same moment, the second is told that the instalments have changed', async () => {
  const { tela, tocar, digitar } = await abrir(({ receber }) => ({
    // The demo books the amount as if the other counter had paid it, and this counter gets a
    // refusal. The instalments then show 93,50 although this payment was not taken.
    receber: async baixa => {
      await receber(baixa);
      return { ok: false, motivo: 'Confira o valor: passa do que falta da parcela.' };
    },
  }));
  digitar('50');
  await tocar('cr-confirmar');
  expect(tela()).toMatch(/R\$ 93,50[\s\S]*Nada foi recebido: estas parcelas mudaram/);
  expect(tela()).not.toContain('passa do que falta');
});

test('the next customer is served while the store is slow to tell the new debts', async () => {
  // Any reading after the first stays pending, as `mockImplementationOnce` below lets the demo
  // answer just once. The old list must remain usable meanwhile, or the next customer could not be
  // opened.
  const hoje = vi.fn<PortaDoCrediario['hoje']>().mockReturnValue(new Promise(() => {}));
  const { tela, tocar, digitar } = await abrir(demo => ({ hoje: hoje.mockImplementationOnce(demo.hoje) }));
  digitar('50');
  await tocar('cr-confirmar');
  await tocar('cr-lista');
  expect(tela()).toMatch(/ANTÔNIA[\s\S]*pagou agora[\s\S]*BENEDITO ROCHA[\s\S]*R\$ 48,00/);
  await tocar('cr-receber', 'demo-cr-2');
  await tocar('cr-lista');
  // The list of who owes was read when it was opened first and after the payment, not once more each time it is shown.
  expect(hoje).toHaveBeenCalledTimes(2);
});

test('a person who has left the screen is told how the payment ended', async () => {
  const { controle, casca, tocar, digitar } = await abrir();
  digitar('50');
  // The answer is still to come when the list opens. Opening a screen clears the notice, so the
  // one expected below was set after the person had left.
  controle.clique('cr-confirmar');
  await tocar('cr-lista');
  expect(casca.aviso).toEqual(deuCerto('Recebido R$ 50,00 de ANTÔNIA FERREIRA DA SILVA.'));

  const recusa = await abrir(() => ({ receber: async () => ({ ok: false, motivo: 'Fora do horário.' }) }));
  recusa.digitar('50');
  recusa.controle.clique('cr-confirmar');
  recusa.casca.sub = null;
  await vi.advanceTimersByTimeAsync(1000);
  expect(recusa.casca.aviso).toEqual(naoDeu('R$ 50,00 de ANTÔNIA FERREIRA DA SILVA não confirmado: Fora do horário.'));
});

test('the receipt does not close a sheet that was opened while the payment was on its way', async () => {
  const { controle, casca, tela, digitar } = await abrir();
  digitar('50');
  controle.clique('cr-confirmar');
  casca.folha = { t: 'sair' };
  await vi.advanceTimersByTimeAsync(1000);
  expect(tela()).toContain('Recebido');
  expect(casca.folha).toEqual({ t: 'sair' });
});

test('payment methods that did not come are asked for again, and those that came are not', async () => {
  // The one rejection is used up by the opening inside `abrir`; later calls reach the demo.
  const formas = vi.fn<PortaDoCrediario['formas']>().mockRejectedValueOnce(new Error('Sem rede.'));
  const { tela, tocar } = await abrir(demo => ({ formas: formas.mockImplementation(demo.formas) }));
  // The error stands beside the button, which is in sight on the smallest phone.
  expect(tela().split('ao-alcance')[1]).toContain('Sem rede.');
  // The first round asks again and succeeds, the second uses what came: with the failed call that
  // makes two.
  for (let vez = 0; vez < 2; vez++) {
    await tocar('cr-lista');
    await tocar('cr-receber', ANTONIA);
    expect(tela()).toContain('Dinheiro');
  }
  expect(formas).toHaveBeenCalledTimes(2);
});

test('while the store is silent, opening the next customer frees the connections of the one before', async () => {
  const sinais: (AbortSignal | undefined)[] = [];
  // Notes the signal of each reading and never answers. `parcelas` takes its signal as third
  // argument, the other two as their first.
  const calar = (sinal?: AbortSignal) => {
    sinais.push(sinal);
    return new Promise<never>(() => {});
  };
  const { tocar } = await abrir(() => ({ parcelas: (_, __, sinal) => calar(sinal), formas: calar, caixas: calar }));
  await tocar('cr-lista');
  await tocar('cr-receber', 'demo-cr-2');
  // Three readings for each customer: those of the first are aborted, those of the second still
  // run.
  expect(sinais.map(s => s?.aborted)).toEqual([true, true, true, false, false, false]);
});
