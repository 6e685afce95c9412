/*
 * Answers an owner's questions with text built from the store's current figures. A question is
 * matched against the patterns in RESPOSTAS, and the function beside the pattern reads sales,
 * stock, debts or bills and writes a headline with a short list. The factory keeps one count of
 * the questions left, shared by the session route and restar. Asking for STATE reads that count
 * without lowering it.
 */
import { ehObjeto } from '../assinatura.ts';
import { emAberto } from '../dados/contas.ts';
import { saldo } from '../dados/produtos.ts';
import type { Loja } from '../loja.ts';
import { type Chamada, Recusa, type Rotas, texto } from '../rotas.ts';
import { diaBR, diaLocal, diasEntre, somarDias } from '../tempo.ts';
import { somar } from './dia.ts';
import { NOME_DA_FORMA } from './modulos/vendas.ts';

const LIMITE = 60;
/** The one store that has not switched the assistant on. */
const SEM_ASSISTENTE = 'distrito';
/**
 * Cuts only the lists; the counts and sums in the headlines still cover everything found.
 */
const LINHAS = 20;

/**
 * Takes centavos: 123456 becomes R$ 1.234,56 between bold marks.
 */
const reais = (centavos: number) =>
  `**R$ ${(centavos / 100).toLocaleString('pt-BR', { minimumFractionDigits: 2, maximumFractionDigits: 2 })}**`;

const lista = <T>(itens: readonly T[], linha: (item: T) => string) =>
  itens
    .slice(0, LINHAS)
    .map(item => `• ${linha(item)}`)
    .join('\n');

const vendas = ({ turnos }: Loja) => {
  const feitas = turnos().flatMap(t => t.vendas);
  const formas = [...new Set(feitas.map(v => v.forma))].map(forma => ({
    forma,
    total: somar(feitas, v => (v.forma === forma ? v.total : 0)),
  }));
  return `Hoje você vendeu ${reais(somar(feitas, v => v.total))} em **${feitas.length} vendas**.
${lista(
  formas.sort((a, b) => b.total - a.total),
  f => `${NOME_DA_FORMA[f.forma]}: ${reais(f.total)}`,
)}`;
};

const acabando = ({ catalogo }: Loja) => {
  // Balances are in thousandths of a unit, so 2000 is the cut at two units and 1500 is shown as
  // 1,5. Negative balances come first in the list but are not in the count of zeros.
  const baixos = catalogo.produtos.filter(p => saldo(p) <= 2000).sort((a, b) => saldo(a) - saldo(b));
  return `**${baixos.filter(p => saldo(p) === 0).length} produtos** estão zerados. Os saldos mais baixos:
${lista(baixos, p => `${p.descricao}: **${String(saldo(p) / 1000).replace('.', ',')} ${p.unidade}**`)}`;
};

const devedores = ({ dividas, clientes, agora }: Loja) => {
  const hoje = diaLocal(agora());
  const vencidas = dividas.filter(d => d.vence < hoje);
  const atrasados = clientes
    .flatMap(({ customerId, nome }) => {
      const suas = vencidas.filter(d => d.customerId === customerId);
      // The oldest debt sets the days. For a customer with nothing overdue this is -Infinity,
      // which the next line drops by returning an empty array.
      const dias = Math.max(...suas.map(d => diasEntre(d.vence, hoje)));
      return suas.length ? { nome, dias, deve: somar(suas, d => d.aberto) } : [];
    })
    .sort((a, b) => b.deve - a.deve);
  return `**${atrasados.length} clientes** estão em atraso, com ${reais(somar(vencidas, d => d.aberto))} vencidos.
${lista(atrasados, c => `${c.nome}: ${reais(c.deve)}, há ${c.dias} dias`)}`;
};

const caixas = ({ turnos }: Loja) => {
  const abertos = turnos().filter(t => t.estado === 'ABERTO');
  return `**${abertos.length} caixas** estão abertos.
${lista(abertos, t => `Caixa ${t.numero}, ${t.operador}: ${reais(t.total)} em ${t.vendas.length} vendas`)}`;
};

const lucro = ({ catalogo }: Loja) => {
  const rendem = catalogo.produtos
    .flatMap(p => (p.custo === null || p.preco === null ? [] : { p, ganho: p.preco - p.custo }))
    .sort((a, b) => b.ganho - a.ganho);
  // The list shows three, but rendem itself stays whole, because the last line gets the number of
  // products without cost or price by subtracting its length.
  return `Por unidade vendida, os que mais rendem:
${lista(rendem.slice(0, 3), ({ p, ganho }) => `${p.descricao}: ${reais(ganho)}`)}
**${catalogo.produtos.length - rendem.length} produtos** ainda estão sem custo ou sem preço.`;
};

const aPagar = ({ contas, agora }: Loja) => {
  const hoje = diaLocal(agora());
  // Both ends count: on the 10th, bills due from the 10th to the 17th are taken. Those with
  // nothing left to pay are dropped.
  const daSemana = contas
    .filter(c => emAberto(c) > 0 && c.vence >= hoje && c.vence <= somarDias(hoje, 7))
    .sort((a, b) => a.vence.localeCompare(b.vence));
  return `De hoje a sete dias vencem **${daSemana.length} contas**, ao todo ${reais(somar(daSemana, emAberto))}.
${lista(daSemana, c => `${diaBR(c.vence).slice(0, 5)}, ${c.credor}: ${reais(emAberto(c))}`)}`;
};

/** Answers to the questions that the app suggests. */
const RESPOSTAS: readonly (readonly [assunto: RegExp, responder: (loja: Loja) => string])[] = [
  [/vendi/i, vendas],
  [/acabando/i, acabando],
  [/devendo/i, devedores],
  [/caixas/i, caixas],
  [/lucro/i, lucro],
  [/pagar/i, aPagar],
];

const ehTurno = (turno: unknown) =>
  ehObjeto(turno) &&
  (turno.role === 'user' || turno.role === 'assistant') &&
  typeof turno.content === 'string' &&
  turno.content.length <= 1500;

/** Answers the owner's questions with the store's own figures. */
export const criarAssistente = (loja: Loja) => {
  const ligado = loja.id !== SEM_ASSISTENTE;
  let restantes = LIMITE;

  const perguntar = ({ corpo }: Chamada) => {
    const pergunta = texto(corpo, 'question');
    const { history } = corpo;
    // Up to 600 characters and eight turns of history pass. This check, the switch and the quota
    // all come before the count goes down, so a refused request costs nothing.
    if (pergunta.length > 600 || !Array.isArray(history) || history.length > 8 || !history.every(ehTurno))
      throw new Recusa(400, 'FIELD_INVALID');
    if (!ligado) throw new Recusa(403, 'ASSISTANT_DISABLED');
    if (restantes <= 0) throw new Recusa(429, 'ASSISTANT_QUOTA_EXHAUSTED', { limit: LIMITE });
    restantes--;
    // The first matching pattern wins, so the order of RESPOSTAS matters: a question with both
    // vendi and lucro gets the sales answer. A question that matches none has still cost one from
    // the quota.
    const responder = RESPOSTAS.find(([assunto]) => assunto.test(pergunta))?.[1];
    const answer = responder?.(loja) ?? `Sobre "${pergunta}" eu não sei responder nesta loja de testes.`;
    return { answer, limit: LIMITE, remaining: restantes };
  };

  const rotas: Rotas = {
    'GET /v1/app/assistant/session': c => {
      if (!c.pessoa.dono) throw new Recusa(403, 'ASSISTANT_OWNER_ONLY');
      return c.busca.get('purpose') === 'STATE'
        ? { enabled: ligado, limit: LIMITE, remaining: restantes }
        : perguntar(c);
    },
  };
  return {
    rotas,
    restar: (quantas: number) => {
      restantes = quantas;
    },
  };
};
