/*
 * Builds the sales screen and the page of one sale from the sales held in register shifts.
 * `vendidas` flattens the shifts into one list and gives each sale an id made of its session id
 * and number. The list view groups and totals that result, and the page uses the id to find its
 * shift and sale again. The customer page shares the same list and row functions.
 */
import type { Produto } from '../../dados/produtos.ts';
import { criarSorte } from '../../dados/sorte.ts';
import { decimal } from '../../dinheiro.ts';
import type { Loja } from '../../loja.ts';
import { Recusa } from '../../rotas.ts';
import { diaBR, diaLocal, horaLocal } from '../../tempo.ts';
import { type Forma, type Situacao, somar, type Venda } from '../dia.ts';
import { dinheiro, emReais, medida, type Registro } from './vista.ts';

/**
 * The order of the keys is also the order of the payment groups on the sales screen.
 */
export const NOME_DA_FORMA: Readonly<Record<Forma, string>> = {
  PIX: 'Pix',
  DEBITO: 'Cartão de débito',
  CREDITO: 'Cartão de crédito',
  DINHEIRO: 'Dinheiro',
  CREDIARIO: 'Crediário',
};

export const diaDe = (instante: number) => diaBR(diaLocal(new Date(instante)));
const caixaDe = ({ numero, operador }: Situacao) => `Caixa ${numero} · ${operador}`;

/** The sales of these registers, the last one first. */
export const vendidas = (turnos: readonly Situacao[]) =>
  turnos
    .flatMap(turno =>
      turno.vendas.map(venda => ({ venda, id: `${turno.cashSessionId}-${venda.numero}`, caixa: caixaDe(turno) })),
    )
    .sort((a, b) => b.venda.em - a.venda.em);
type Vendida = ReturnType<typeof vendidas>[number];

/**
 * The caller supplies `quando`, because the sales list needs the time, a customer's page the day,
 * and a sale's own page both. A sale without a customer simply loses that part of the subtitle.
 */
export const linhaDaVenda = ({ venda, id, caixa }: Vendida, quando: string): Registro => ({
  id,
  title: `Venda ${venda.numero}`,
  subtitle: [quando, caixa, venda.cliente].filter(Boolean).join(' · '),
  badge: NOME_DA_FORMA[venda.forma],
  ...emReais(venda.total),
});

const total = (quais: readonly Vendida[]) => somar(quais, v => v.venda.total);
/**
 * An empty group still gives a row, with '0 vendas' and a total of zero, so each form of payment
 * stays visible.
 */
const grupo = (title: string, quais: readonly Vendida[]): Registro => {
  return { title, subtitle: `${quais.length} ${quais.length === 1 ? 'venda' : 'vendas'}`, ...emReais(total(quais)) };
};

export const criarVendas = ({ nome, turnos, catalogo }: Loja) => {
  /**
   * Invents the items of a sale so that they add up to its total: whole products, and sand, which is sold by the gram,
   * for the rest.
   */
  const itensDaVenda = ({ em, itens, total }: Venda): Registro[] => {
    // The choice starts from the sale's own instant; nothing in the request affects it.
    const { entre } = criarSorte(em);
    const linha = (p: Produto, quanto: number, valor: number): Registro => {
      const [quantidade, preco] = [String(quanto), decimal(p.noCaixa ?? 0)].map(n => n.replace('.', ','));
      return { title: p.descricao, subtitle: `${quantidade} ${p.unidade} · preço ${preco}`, ...emReais(valor) };
    };
    const linhas: Registro[] = [];
    let resta = total;
    // Runs one time fewer than there are items, because the last item is the sand that takes the
    // rest.
    for (let faltam = itens; faltam > 1; faltam--) {
      // A product may cost at most an even share of what is left, so money remains for the others.
      // With a total of 6000 and 3 items the first costs up to 2000; if it costs 1500, the next
      // may cost up to 4500 / 2 = 2250.
      const cabem = catalogo.produtos.filter(p => p.noCaixa && p.noCaixa <= resta / faltam);
      const produto = cabem[entre(0, cabem.length - 1)];
      // When nothing is cheap enough, `cabem` is empty and there is no product. The loop ends
      // early and the sand takes a larger rest.
      if (!produto?.noCaixa) break;
      linhas.push(linha(produto, 1, produto.noCaixa));
      resta -= produto.noCaixa;
    }
    const [areia] = catalogo.procurar('areia granel');
    // The row's value is `resta` itself, not quantity times price, so the rounding to three
    // decimals can't upset the sum. A rest of 2500 at a price of 400 gives 6.25 units.
    if (areia?.noCaixa) linhas.push(linha(areia, Math.round((resta * 1000) / areia.noCaixa) / 1000, resta));
    return linhas;
  };

  return {
    lista: (busca: URLSearchParams) => {
      // Values other than '7' and '30' find nothing, so `turnos` gets undefined.
      const todas = vendidas(turnos([7, 30].find(n => String(n) === busca.get('days'))));
      const formas = Object.entries(NOME_DA_FORMA);
      // The label holds both register and operator, so one register worked by two people gives two
      // groups.
      const caixas = [...new Set(todas.map(v => v.caixa))].sort();
      // The sales are already newest first, so the first 30 are the latest; `more` below tells the
      // app that others were left out.
      const ultimas = todas.slice(0, 30).map(v => linhaDaVenda(v, horaLocal(v.venda.em)));
      const daForma = (forma: string) => todas.filter(v => v.venda.forma === forma);
      const doCaixa = (caixa: string) => todas.filter(v => v.caixa === caixa);
      return {
        title: 'Vendas',
        subtitle: nome,
        metrics: [
          dinheiro('Vendido', total(todas)),
          medida('Vendas', String(todas.length)),
          dinheiro('Ticket médio', todas.length ? Math.round(total(todas) / todas.length) : 0),
        ],
        sections: [
          { title: 'Por forma de pagamento', items: formas.map(([forma, nome]) => grupo(nome, daForma(forma))) },
          { title: 'Por caixa e operador', items: caixas.map(caixa => grupo(caixa, doCaixa(caixa))) },
          { title: 'Últimas vendas', items: ultimas, more: todas.length > ultimas.length },
        ],
      };
    },

    ficha: (id: string) => {
      // The hyphen is part of the prefix, so session 'a1' doesn't claim the id 'a12-5'. The full
      // id is compared afterwards, and a sale that isn't in these shifts ends in the 404.
      const turno = turnos(30).find(t => id.startsWith(`${t.cashSessionId}-`));
      const vendida = turno && vendidas([turno]).find(v => v.id === id);
      if (!vendida) throw new Recusa(404, 'SALE_NOT_FOUND');
      const { venda } = vendida;
      const { title, subtitle } = linhaDaVenda(vendida, `${diaDe(venda.em)} ${horaLocal(venda.em)}`);
      // The item count shown is the number of rows made here, not `venda.itens`, so it agrees with
      // the list even when the loop stopped early.
      const items = itensDaVenda(venda);
      return {
        title,
        subtitle,
        metrics: [dinheiro('Total da venda', venda.total), medida('Itens', String(items.length))],
        sections: [
          { title: 'Itens da venda', items },
          { title: 'Pagamento', items: [{ title: NOME_DA_FORMA[venda.forma], ...emReais(venda.total) }] },
        ],
      };
    },
  };
};
