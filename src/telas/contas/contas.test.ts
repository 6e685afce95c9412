/*
 * Runs the bills control against the demo's port, with no browser page, and checks what it leaves
 * in the shell: the open sheet, the chosen bill, the notice and the drawn markup. Each test builds
 * its own demo data, clock and control through `abrir`, so no payment or new bill carries over to
 * the next. A test makes the store slow, deaf or refusing by replacing members of the port, then
 * taps, types and sends. Most of them are about timing: an answer that comes late, or gets lost,
 * after the person has moved on.
 */
import { expect, test, vi } from 'vitest';
import { assentar, contextoDeTeste, pendente, tocarEm } from '../../casca/contexto-de-teste';
import { criarDadosDaDemo } from '../../demonstracao/dados';
import { deuCerto, naoDeu, recado } from '../../kit/aviso';
import type { Recusa } from '../../porta/resultado';
import { criarControleContas } from './contas';
import { type BaixaDeConta, type PortaDasContas, recusaDaBaixa } from './contrato';
import { criarContasPagarDemo } from './demonstracao';
import type { FiltroDasContas } from './estado';

// Vitest hoists this above the imports, so the modules loaded there already get an `espera` that
// resolves at once, and no test sits through a real pause.
vi.mock('../../kit/espera', () => ({ espera: async () => {} }));

/**
 * It carries no `codigo`, so `recusaDaBaixa` gives null for it: the control does not read the list
 * again and shows `motivo` as it is.
 */
const SEM_REDE: Recusa = { ok: false, motivo: 'A loja não respondeu.' };
/**
 * Somebody else's payment, made behind the screen's back. On the first bill it turns a balance of
 * 312.40 into 212.40.
 */
const CEM: BaixaDeConta = {
  date: '2026-10-28',
  principal: '100.00',
  interest: '0',
  discount: '0',
  methodId: null,
  note: null,
};

/** The screen with the demo's overdue bills. `mudanca` replaces members of the demo's port. */
const abrir = async (mudanca: (loja: PortaDasContas) => Partial<PortaDasContas> = () => ({})) => {
  // An object rather than a plain date, because the demo data and the control both read `agora` at
  // each call: a test that replaces it moves the day for both. It starts one hour before midnight.
  const relogio = { agora: new Date('2026-10-28T23:00:00') };
  const loja: PortaDasContas = criarContasPagarDemo(criarDadosDaDemo(() => relogio.agora));
  const ctx = { ...contextoDeTeste(), agora: () => relogio.agora };
  const { casca } = ctx;
  // The replaced members come last and so win. `loja` itself stays unchanged, so a replacement can
  // still call the real demo, and a test can pay through it without the control noticing.
  const controle = criarControleContas({ ...ctx, porta: { ...loja, ...mudanca(loja) } });
  // A redraw has to lead to `montar`, because there the control takes note of the open sheet and
  // checks whether its list is still up to date.
  vi.mocked(ctx.desenhar).mockImplementation(() => controle.montar());
  const tela = () => (casca.sub?.t === 'contas' ? controle.tela(casca.sub).corpo : '');
  const aberta = () => (casca.folha?.t === 'cp-nova' || casca.folha?.t === 'cp-pagar' ? casca.folha : null);
  const folha = () => {
    const f = aberta();
    return f && controle.folha(f);
  };
  const tocar = tocarEm(controle);
  // Writes into the sheet's own `r`, past `controle.digitar`. With no sheet open the values go
  // into an object that is thrown away.
  const digitar = (r: Record<string, string>) => Object.assign(aberta()?.r ?? {}, r);
  const enviar = async () => {
    // No form element is passed, so the control's `FormData` is empty and overwrites nothing that
    // `digitar` put into `r`.
    controle.enviar(casca.folha?.t ?? '', () => '');
    await assentar();
  };
  controle.abrir('VENCIDAS');
  await assentar();
  return { controle, casca, relogio, loja, tela, folha, tocar, digitar, enviar };
};

/** The same screen with a payment on its way, which `responder` answers. */
const comPagamentoPreso = async () => {
  const { resposta, responder } = pendente<Recusa>();
  // The payment stays unanswered until `responder` is called, so `enviando` stays true on the
  // sheet of the first bill.
  const t = await abrir(() => ({ pagar: () => resposta }));
  await t.tocar('cp-pagar', 'demo-tit-1');
  await t.enviar();
  return { ...t, responder };
};

test('while a sheet writes no other list opens; a person who has gone elsewhere is told of the refusal', async () => {
  const { controle, casca, tocar, responder } = await comPagamentoPreso();
  const aberta = casca.folha;
  await tocar('cp-nova');
  await tocar('cp-aba', 'PAGAS');
  expect([casca.folha, casca.sub, controle.podeFecharFolha()]).toMatchObject([
    aberta,
    { c: { aba: 'VENCIDAS' } },
    false,
  ]);
  // Set on the shell directly, since the control would not let go of a sheet that is writing.
  // `recusar` then finds another sheet than its own, or none, and puts the refusal in the status
  // line with the payee's name.
  casca.folha = casca.sub = null;
  responder(SEM_REDE);
  await assentar();
  expect(casca.aviso).toEqual(naoDeu('Águas da Serra: A loja não respondeu.'));
});

test('while one bill is being paid the next one can be opened; back at the first, its sheet is as it was', async () => {
  const { controle, casca, folha, tocar, responder } = await comPagamentoPreso();
  const primeira = casca.folha;
  controle.seta('linha', 1);
  expect([casca.folha, controle.podeFecharFolha()]).toMatchObject([{ titleId: 'demo-tit-2' }, true]);
  // With a new form here the person would pay the bill twice.
  controle.seta('linha', -1);
  // `toBe` asks for the very same object: `pagamentos` holds the sheet that was sent, still marked
  // as sending, so a second send of it does nothing.
  expect(casca.folha).toBe(primeira);
  await tocar('ca-linha', 'demo-tit-2');
  responder(SEM_REDE);
  await assentar();
  // The refusal was written on the first bill's sheet, which is not the open one. It stays in
  // `pagamentos`, as only a successful payment removes it, and so shows up when that bill is
  // opened again.
  expect(folha()).not.toContain('não respondeu');
  await tocar('cp-pagar', 'demo-tit-1');
  expect(folha()).toContain('A loja não respondeu.');
});

test('the arrows lead from bill to bill; what was typed stays with its own', async () => {
  const { controle, casca, tocar, digitar } = await abrir();
  const aberta = () => {
    const f = casca.folha;
    return f?.t === 'cp-pagar' && [f.titleId, f.r.valor];
  };
  // No bill is chosen yet, so the step back starts from `vaga`, and `Math.max(0, …)` keeps it from
  // going before the first bill.
  controle.seta('linha', -1);
  expect(aberta()).toEqual(['demo-tit-1', '312,40']);
  digitar({ valor: '100,00' });
  await tocar('ca-linha', 'demo-tit-1');
  expect(aberta()).toEqual(['demo-tit-1', '100,00']);
  controle.seta('linha', 1);
  // The list ends at the second bill: this step finds nothing at the next index and leaves the
  // sheet open.
  controle.seta('linha', 1);
  expect(aberta()).toEqual(['demo-tit-2', '2.807,60']);
  await tocar('cp-aba', 'PAGAS');
  expect(casca.folha).toBeNull();
  // Among paid bills the arrows still move the choice, but `escolher` opens no payment sheet
  // there.
  controle.seta('linha', 1);
  expect([casca.folha, casca.sub]).toMatchObject([null, { c: { sel: expect.any(String) } }]);
});

test('a paid bill cannot be paid again while the list is slow, and the arrows go on where it stood', async () => {
  let presa = false;
  const { controle, casca, tocar, enviar } = await abrir(loja => ({
    // Only the whole list is slow, not the reading of the one bill right before it is paid.
    lista: q => (presa && !('to' in q) ? new Promise(() => {}) : loja.lista(q)),
  }));
  await tocar('cp-aba', 'AVENCER');
  // The first bill is skipped so that the paid one stands at index 1. A restart from the top of
  // the list would then be noticed.
  const [, paga, seguinte] = (casca.sub?.t === 'contas' && casca.sub.c.lista?.items) || [];
  await tocar('ca-linha', paga?.titleId);
  presa = true;
  await enviar();
  await tocar('cp-pagar', paga?.titleId);
  expect(casca.folha).toBeNull();
  // The paid bill is gone from the list, so its index is -1 and the step uses `vaga`, which is 1.
  // After the removal the following bill stands at index 1.
  controle.seta('linha', 1);
  expect(casca.folha).toMatchObject({ t: 'cp-pagar', titleId: seguinte?.titleId });
});

test('somebody else pays a part meanwhile: the refusal names what is left', async () => {
  const { loja, folha, tocar, enviar, digitar, casca } = await abrir();
  await tocar('cp-pagar', 'demo-tit-1');
  // The control's list still says 312.40 after this. The refused send makes it read the list
  // again, and the new balance of 212.40 goes into the sentence.
  await loja.pagar('demo-tit-1', CEM, '');
  digitar({ valor: '50' });
  await enviar();
  expect(folha()).toContain('Outro pagamento entrou nesta conta: o saldo agora é R$ 212,40.');
  digitar({ valor: '312,40' });
  await enviar();
  expect(folha()).toContain('O valor passa do saldo da conta (212,40).');
  digitar({ valor: '212,40', juros: '2,50' });
  await enviar();
  expect([folha(), casca.aviso]).toEqual([null, deuCerto('Pagamento de R$ 214,90 registrado em 28/10/2026.')]);
});

test('the request gets lost while somebody else pays a part: nothing is told as paid', async () => {
  let semLista = false;
  const { folha, tocar, digitar, enviar } = await abrir(loja => ({
    lista: async q => {
      // Once the payment is lost the whole list fails too, while a query with `from` still gets
      // through. The control's own list thus keeps the old balance, and the sentence has to come
      // from the refusal itself.
      if (semLista && !('from' in q)) throw new Error();
      return loja.lista(q);
    },
    pagar: async titleId => {
      await loja.pagar(titleId, CEM, '');
      semLista = true;
      return { ...SEM_REDE, talvezFeita: true };
    },
  }));
  await tocar('cp-pagar', 'demo-tit-1');
  digitar({ valor: '50' });
  await enviar();
  expect(folha()).toContain('Outro pagamento entrou nesta conta: o saldo agora é R$ 212,40.');
});

test.each([
  [
    'was refused',
    { ...SEM_REDE, codigo: 'TITLE_CLOSED', motivo: recusaDaBaixa('TITLE_CLOSED', '') ?? '' },
    'mas a baixa não foi feita (Esta conta já está paga.).',
  ],
  ['may have been made', { ...SEM_REDE, talvezFeita: true as const }, 'A loja não respondeu se a baixa foi feita'],
])('a bill stays posted when its payment %s, and the person is told', async (_, recusa, frase) => {
  const { casca, tocar, digitar, enviar } = await abrir(() => ({ pagar: async () => recusa }));
  await tocar('cp-nova');
  digitar({ nome: 'Gás', descricao: 'Outubro', valor: '90' });
  // `paga` belongs to the sheet and not to its `r`, so `digitar` cannot set it.
  Object.assign(casca.folha ?? {}, { paga: true });
  await enviar();
  await vi.waitFor(() => expect(casca.aviso).toEqual(recado(expect.stringContaining(frase))));
});

test('a bill corrected after a lost answer is posted by the next tap, once the person knows of the first', async () => {
  // With 'vai cair' the store can be read, and it posts the bill but its answer is lost. That
  // turns the line to 'caiu', where reading fails as well; 'boa' answers everything.
  let linha: 'boa' | 'vai cair' | 'caiu' = 'vai cair';
  const { casca, tocar, digitar, enviar, folha, tela } = await abrir(loja => ({
    lista: async q => {
      if (linha === 'caiu') throw new Error();
      return loja.lista(q);
    },
    lancar: async conta => {
      const r = await loja.lancar(conta);
      if (linha === 'boa') return r;
      linha = 'caiu';
      return { ...SEM_REDE, talvezFeita: true };
    },
  }));
  await tocar('cp-aba', 'AVENCER');
  await tocar('cp-nova');
  digitar({ nome: 'Galpão Sul', descricao: 'Aluguel', valor: '24000', parcelas: '12' });
  const semResposta = async () => {
    await enviar();
    // Sending clears the old error before its first wait, so the one found here belongs to this
    // send.
    await vi.waitFor(() => expect(folha()).toContain('class="erro"'));
  };
  await semResposta();
  digitar({ parcelas: '10' });
  // Where the store can't be asked, nothing is posted.
  await semResposta();
  linha = 'boa';
  await enviar();
  await vi.waitFor(() =>
    expect(folha()).toContain('Galpão Sul, 12 parcelas de R$ 2.000,00, a primeira em 28/10/2026.'),
  );
  // Whoever taps on posts nothing unread.
  expect(folha()).toContain('data-na-hora="pausa"');
  const noGalpao = () => tela().match(/Galpão Sul/g)?.length;
  await vi.waitFor(() => expect(noGalpao()).toBe(12));
  await enviar();
  // The 12 instalments of the first send and the 10 of the corrected one make 22. A send that
  // posted unasked in between would raise the count.
  await vi.waitFor(() => expect([casca.aviso, noGalpao()]).toEqual([deuCerto('10 parcelas lançadas.'), 22]));
});

test('a list counts only for the tab and the day that asked for it', async () => {
  const { relogio, tela, tocar, controle } = await abrir(loja => ({
    lista: async q => {
      const lista = await loja.lista(q);
      if (q.status === 'SETTLED') await new Promise(r => setTimeout(r, 20));
      return lista;
    },
  }));
  // `clique` is not awaited, so both lists are on their way at once. The paid one comes 20 ms
  // later, when its turn is over, and is dropped.
  controle.clique('cp-aba', 'PAGAS');
  controle.clique('cp-aba', 'AVENCER');
  // Midnight falls between the question and the answer: the control sees that `dia` is no longer
  // today and asks again.
  relogio.agora = new Date('2026-10-29T00:00:00');
  await new Promise(r => setTimeout(r, 40));
  expect(tela()).toContain('vence 02/11');
  expect(tela()).not.toMatch(/28\/10|PAGA</);
  await tocar('cp-aba', 'VENCIDAS');
  expect(tela()).toContain('venceu 28/10 · ontem');
  await tocar('cp-aba', 'AVENCER');
  relogio.agora = new Date('2026-11-03T08:00:00');
  // The list on screen was asked for on 29/10, and the bill due on 02/11 would now be drawn as
  // overdue. With no sheet open, the new day makes the control read it again.
  controle.virarODia();
  await assentar();
  expect(tela()).not.toContain('venceu');
});

test('the chart has a column for each day that was asked for', async () => {
  const { casca, tela, tocar } = await abrir();
  await tocar('cp-aba', 'AVENCER');
  const colunas = (filtro: FiltroDasContas) => {
    if (casca.sub?.t === 'contas') casca.sub.c.filtro = filtro;
    return /<figcaption>.+<\/figcaption>/.exec(tela())?.[0].match(/<span>/g)?.length;
  };
  // Counted from 28/10: '7' is today and the seven days after it, up to 04/11, which makes 8;
  // 'MES' is what remains of October, the 28th to the 31st, which makes 4.
  expect([colunas('TODOS'), colunas('7'), colunas('MES')]).toEqual([30, 8, 4]);
});
