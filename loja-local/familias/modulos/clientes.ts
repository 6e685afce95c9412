/*
 * Builds the customer list and the page of one customer from the store's customers, debts,
 * payments and register shifts. The list searches, sorts by name and cuts a page. The customer
 * page joins debts and the payments in `recebidos` by customer id, but purchases and register
 * payments by the exact customer name, so a change to how names are recorded affects those two
 * sections.
 */
import type { Cliente } from '../../dados/clientes.ts';
import { decimalOuNada } from '../../dinheiro.ts';
import type { Loja } from '../../loja.ts';
import { type Pessoa, permissaoDe } from '../../pessoas.ts';
import { Recusa } from '../../rotas.ts';
import { diaLocal } from '../../tempo.ts';
import { paraBusca } from '../../texto.ts';
import { somar } from '../dia.ts';
import { nomeDaForma } from '../formas.ts';
import { diaDe, linhaDaVenda, NOME_DA_FORMA, vendidas } from './vendas.ts';
import { dinheiro, emReais, pagina, type Registro } from './vista.ts';

const POR_PAGINA = 50;
/** How many of a customer's last purchases and payments their page lists. */
const ULTIMAS = 10;

/**
 * With base sensitivity, case and accents don't count, so 'Álvaro' and 'alvaro' compare as equal.
 */
const compararNomes = new Intl.Collator('pt-BR', { sensitivity: 'base' }).compare;

/** Formats a phone number, however it was typed. Older numbers have no area code. */
const telefone = ({ telefone }: Cliente) => {
  // Keeps the digits alone. More than nine means that the first two are the area code:
  // '1133334444' becomes '(11) 3333-4444', while '912345678' becomes '91234-5678'. A missing
  // number stays undefined, so callers can put their own text in its place.
  const t = telefone?.replace(/\D/g, '');
  return t && `${t.length > 9 ? `(${t.slice(0, 2)}) ${t.slice(2, -4)}` : t.slice(0, -4)}-${t.slice(-4)}`;
};

/**
 * The 'Telefone não informado' row appears when both phone and email are missing; an email alone
 * is enough to suppress it. The address row always closes the list.
 */
const contatos = (c: Cliente): Registro[] => {
  const achados = [telefone(c), c.email].flatMap(t => (t ? { title: t, subtitle: 'Contato cadastrado' } : []));
  return [...(achados.length ? achados : [{ title: 'Telefone não informado' }]), lugar(c)];
};

/** An address always has a city; all its other fields may be missing. */
const lugar = ({ endereco }: Cliente): Registro => {
  // A customer without an address takes the same path as one with empty fields. If there is no
  // street, the city line moves up to the title and the reference takes the subtitle.
  const { street, number, district, city, state, reference } = endereco ?? {};
  const juntar = (partes: readonly (string | null | undefined)[], entre: string) => partes.filter(Boolean).join(entre);
  const rua = street && juntar([street, number], ', ');
  const cidade = juntar([district, city, state], ' · ');
  return rua
    ? { title: rua, subtitle: juntar([cidade, reference], ' · ') }
    : { title: cidade || 'Sem endereço', subtitle: reference ?? '' };
};

/**
 * The record for a person who may change it. The CPF or CNPJ itself never leaves the store, only whether there is one.
 */
const editavel = (c: Cliente, pessoa: Pessoa, nova: boolean) => {
  // The same permission is sent twice, once for the record and once for its credit limit. The
  // limit also carries its own version beside the record's, and `employment` is added just for a
  // store with `nova` set.
  const permissao = permissaoDe(pessoa);
  return {
    version: c.versao,
    type: c.tipo,
    name: c.nome,
    hasDocument: c.documento !== null,
    phone: c.telefone,
    email: c.email,
    address: c.endereco,
    ...(nova && { employment: c.trabalho }),
    limit: { amount: decimalOuNada(c.limite), version: c.versaoDoLimite },
    permissao,
    limite: permissao,
  };
};

export const criarClientela = ({ nome, nova, agora, clientes, dividas, recebidos, turnos }: Loja) => ({
  lista: (busca: URLSearchParams, pessoa: Pessoa) => {
    // Every word has to occur somewhere in the customer's text, in any order, so 'silva maria'
    // finds Maria da Silva. An empty word occurs in any text, so a query that comes down to
    // nothing keeps all customers.
    const palavras = paraBusca(busca.get('q') ?? '').split(/\s+/);
    // `filter` makes a new array, so the in-place sort leaves the store's own order alone.
    const achados = clientes
      .filter(c => {
        // `join` writes null and undefined as nothing, so missing fields don't add the word 'null'
        // to the text. The document can be searched for although the rows don't show it.
        const texto = paraBusca([c.codigo, c.nome, c.telefone, c.documento, c.endereco?.city].join(' '));
        return palavras.every(palavra => texto.includes(palavra));
      })
      .sort((a, b) => compararNomes(a.nome, b.nome))
      .map((c): Registro => {
        const subtitle = [c.codigo, c.endereco?.city ?? 'sem endereço', telefone(c) ?? 'sem telefone'].join(' · ');
        return { id: c.customerId, title: c.nome, subtitle };
      });
    return {
      title: 'Clientes',
      subtitle: nome,
      customerCreate: pessoa.altera,
      sections: [pagina('Cadastros', achados, POR_PAGINA, busca)],
    };
  },

  ficha: (id: string, pessoa: Pessoa) => {
    const c = clientes.find(({ customerId }) => customerId === id);
    if (!c) throw new Recusa(404, 'CUSTOMER_NOT_FOUND');
    const hoje = diaLocal(agora());
    const suas = dividas.filter(d => d.customerId === id);
    const aberto = somar(suas, d => d.aberto);
    // A debt due today is not overdue yet; it counts from the day after.
    const vencido = somar(suas, d => (d.vence < hoje ? d.aberto : 0));
    const mes = turnos(30);
    // `vendidas` returns the newest sale first, so the slice below takes the latest purchases.
    const compras = vendidas(mes).filter(v => v.venda.cliente === c.nome);
    // Register payments carry a form code and the others a method id. Both become a display name
    // here, so that one list can be sorted newest first before it is cut to `ULTIMAS`.
    const pagamentos = [
      ...mes
        .flatMap(t => t.recebimentos)
        .filter(r => r.cliente === c.nome)
        .map(r => ({ ...r, forma: NOME_DA_FORMA[r.forma] })),
      ...recebidos.filter(r => r.customerId === id).map(r => ({ ...r, forma: nomeDaForma(r.methodId) })),
    ].sort((a, b) => b.em - a.em);
    // Without a limit the available amount is null, not zero. With one it may go below zero: a
    // limit of 500 with 620 open gives -120. `customerEdit` is present just for people who may
    // change records.
    return {
      title: c.nome,
      subtitle: `Cliente ${c.codigo}`,
      ...(pessoa.altera && { customerEdit: editavel(c, pessoa, nova) }),
      metrics: [
        dinheiro('Em aberto', aberto),
        dinheiro('Vencido', vencido),
        dinheiro('Limite', c.limite),
        dinheiro('Disponível', c.limite === null ? null : c.limite - aberto),
      ],
      sections: [
        { title: 'Contato', items: contatos(c) },
        {
          title: 'Últimas compras nesta loja',
          items: compras.slice(0, ULTIMAS).map(v => linhaDaVenda(v, diaDe(v.venda.em))),
        },
        {
          title: 'Últimos pagamentos confirmados',
          items: pagamentos.slice(0, ULTIMAS).map(r => ({
            title: r.parcelas === 1 ? '1 parcela' : `${r.parcelas} parcelas`,
            subtitle: `${diaDe(r.em)} · ${r.forma}`,
            ...emReais(r.total),
          })),
        },
      ],
    };
  },
});
