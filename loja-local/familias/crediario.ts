/*
 * Serves the counter where customers pay instalments: the card of who owes, the settling of
 * several instalments at once and the printing of receipts. `card` groups the debts by customer,
 * turns each group into a row with `linhaDe` and derives the bank summary and the customer counts
 * from those rows. What is late or due depends on the day that the client sends as `today`.
 * `receber` checks the whole payment before `baixar` touches the debts.
 */
import { BANCOS, type Cliente } from '../dados/clientes.ts';
import type { Divida } from '../dados/dividas.ts';
import { centavos, decimal } from '../dinheiro.ts';
import { baixar, recebiveisDe } from '../dividas.ts';
import type { Loja } from '../loja.ts';
import type { Pessoa } from '../pessoas.ts';
import { type Chamada, comModulo, Recusa, type Rotas, texto } from '../rotas.ts';
import { diasEntre, somarDias } from '../tempo.ts';
import { somar } from './dia.ts';
import { FORMAS } from './formas.ts';

const IMPRESSORAS = ['001', '002', '010'].map(numero => ({
  stationId: `estacao-${numero}`,
  displayName: `Caixa ${numero}`,
}));
const POR_LINHA = 64;

const hojeDe = ({ busca }: Chamada) => {
  const hoje = busca.get('today') ?? '';
  if (!/^\d{4}-\d\d-\d\d$/.test(hoje)) throw new Recusa(400, 'FIELD_INVALID', { field: 'today' });
  return hoje;
};

/**
 * Zero passes, as an instalment paid without charges has an interest of 0.00.
 */
const quantia = (valor: unknown) => {
  const lida = centavos(valor);
  if (lida === null || lida < 0) throw new Recusa(400, 'AMOUNT_INVALID');
  return lida;
};

const lista = (valor: unknown): Record<string, unknown>[] => {
  if (!Array.isArray(valor) || !valor.length) throw new Recusa(400, 'FIELD_INVALID');
  return valor;
};

/** Who may receive instalments at the counter. Only the owner also sees the credit's figures on the Home. */
const concessoes = ({ modulos, dono }: Pessoa) => ({
  'inicio.crediario': dono === true,
  'crediario.receber': modulos.includes('FINANCEIRO'),
});

const aberto = (dividas: readonly Divida[]) => decimal(somar(dividas, d => d.aberto));

const linhaDe = ({ customerId, nome, bankId, payDay, foto }: Cliente, suas: readonly Divida[], hoje: string) => {
  // The oldest due date decides the row's state. An empty list would fall back to today.
  const [maisAntiga = hoje] = suas.map(d => d.vence).sort();
  // Due on 2026-03-05 and seen on the 9th, it is 4 days late; a date still ahead is held at 0.
  const atraso = Math.max(0, diasEntre(maisAntiga, hoje));
  // A late instalment outweighs one due today, because the state follows the oldest date.
  // `dueNext7` excludes today and includes the seventh day.
  return {
    customerId,
    name: nome,
    bankId,
    payDay,
    titles: suas.length,
    overdue: aberto(suas.filter(d => d.vence < hoje)),
    open: aberto(suas),
    situation: atraso ? 'EM_ATRASO' : maisAntiga === hoje ? 'VENCE_HOJE' : 'EM_DIA',
    daysLate: atraso,
    oldestDue: maisAntiga,
    dueNext7: maisAntiga > hoje && maisAntiga <= somarDias(hoje, 7),
    fiscalEstablishmentIds: [...new Set(suas.map(d => d.compra.fiscalEstablishmentId))],
    hasPhoto: foto !== null,
  };
};

type Linha = ReturnType<typeof linhaDe>;

/** The customers who owe, by their bank; those without a bank come last. */
const porBanco = (linhas: readonly Linha[]) =>
  [...BANCOS, { id: null, nome: 'Sem banco', cor: 'CINZA' }].map(({ id, ...banco }) => {
    // The entry added to the banks has the id null and so collects the customers without a bank.
    const suas = linhas.filter(l => l.bankId === id);
    // `?? []` drops customers without a pay day. The compare function is needed because the
    // default sort goes by text and would put 10 before 5.
    const dias = [...new Set(suas.flatMap(l => l.payDay ?? []))].sort((a, b) => a - b);
    return {
      bankId: id,
      ...banco,
      clientes: suas.length,
      emAtraso: suas.filter(l => l.situation === 'EM_ATRASO').length,
      dias: dias.map(dia => ({ dia })),
    };
  });

/** The customers who owe, and their payments at the counter. */
export const criarCrediario = (loja: Loja) => {
  const clienteDe = (id: string) => {
    const cliente = loja.clientes.find(c => c.customerId === id);
    if (!cliente) throw new Recusa(404, 'CUSTOMER_NOT_FOUND');
    return cliente;
  };

  const card = (hoje: string) => {
    const porCliente = new Map<string, Divida[]>();
    for (const d of loja.dividas) porCliente.set(d.customerId, [...(porCliente.get(d.customerId) ?? []), d]);
    const linhas = loja.clientes.flatMap(c => {
      const suas = porCliente.get(c.customerId);
      // Customers without debts get no row, so `clientes` in the totals counts debtors.
      return suas ? [linhaDe(c, suas, hoje)] : [];
    });
    const quantos = (situacao: string) => linhas.filter(l => l.situation === situacao).length;
    // `geral` counts customers by their oldest due date, while `totais` adds up money over the
    // debts themselves. Someone who is late and also owes today is missing from `venceHoje` in the
    // first, but their instalment is included in the second.
    return {
      today: hoje,
      porBanco: loja.nova,
      bancos: loja.nova ? porBanco(linhas) : [],
      geral: {
        vencidos: quantos('EM_ATRASO'),
        venceHoje: quantos('VENCE_HOJE'),
        proximos7: linhas.filter(l => l.dueNext7).length,
      },
      alerta: { clientesEmAtraso: quantos('EM_ATRASO'), porBanco: [] },
      totais: {
        clientes: linhas.length,
        emAberto: aberto(loja.dividas),
        vencido: aberto(loja.dividas.filter(d => d.vence < hoje)),
        venceHoje: aberto(loja.dividas.filter(d => d.vence === hoje)),
      },
      linhas,
      truncated: false,
    };
  };

  /** This route takes no `operationId`, so the store cannot tell a repeated payment from a second one. */
  const receber = ({ pessoa, corpo }: Chamada) => {
    if (!concessoes(pessoa)['crediario.receber']) throw new Recusa(403, 'PERMISSION_DENIED');
    const dia = texto(corpo, 'date');
    const linhas = lista(corpo.lines).map(l => ({
      titleId: String(l.titleId),
      principal: quantia(l.principal),
      encargos: quantia(l.interest),
    }));
    // Adds up the tenders in cents and refuses a payment method that is unknown or inactive.
    const pago = lista(corpo.tenders).reduce((s, t) => {
      if (!FORMAS.some(f => f.active && f.methodId === t.methodId)) throw new Recusa(422, 'FIELD_INVALID');
      return s + quantia(t.amount);
    }, 0);
    // Tenders must match principal plus charges exactly: 100.00 and 2.50 need 102.50.
    if (pago !== linhas.reduce((s, l) => s + l.principal + l.encargos, 0)) throw new Recusa(422, 'TENDERS_MISMATCH');
    const baixadas = baixar(loja, {
      pagamentos: linhas,
      dia,
      em: loja.agora(),
      methodId: texto(corpo, 'methodId'),
    });
    return {
      items: baixadas.map(d => ({
        titleId: d.titleId,
        balance: decimal(d.aberto),
        settlements: [{ settlementId: crypto.randomUUID(), date: dia, reversed: false }],
      })),
      waived: '0.00',
      approvalId: null,
    };
  };

  const imprimir = ({ corpo }: Chamada) => {
    const impressora = IMPRESSORAS.find(i => i.stationId === corpo.stationId);
    if (!impressora) throw new Recusa(404, 'NOT_FOUND');
    const linhas = Array.isArray(corpo.lines) ? corpo.lines : [];
    // One bad line refuses the whole print. A line of exactly 64 characters still fits.
    if (!linhas.length || linhas.some(l => typeof l !== 'string' || l.length > POR_LINHA))
      throw new Recusa(400, 'FIELD_INVALID', { field: 'lines' });
    return { jobId: crypto.randomUUID(), ...impressora, state: 'NA_FILA' };
  };

  // `app-grants/me` has no module guard, so a person whose modules lack FINANCEIRO still gets an
  // answer there, with `crediario.receber` false.
  const rotas: Rotas = {
    'GET /v1/credit/today': comModulo('FINANCEIRO', c => card(hojeDe(c))),
    'GET /v1/credit/app-grants/me': ({ pessoa }) => concessoes(pessoa),
    'GET /v1/pdv/receivables/customers/:id': comModulo('FINANCEIRO', (c, id) =>
      recebiveisDe(clienteDe(id), loja.dividas, hojeDe(c)),
    ),
    'POST /v1/finance/titles/settle-batch': comModulo('FINANCEIRO', receber),
    'GET /v1/credit/receipt-printers': () => ({
      items: IMPRESSORAS.map(i => ({ ...i, lastSeenAt: loja.agora().toISOString() })),
    }),
    'POST /v1/credit/receipt-print': comModulo('FINANCEIRO', imprimir),
  };
  return { rotas };
};
