/*
 * Answers the questions of the five modules from the demo data held in memory, in the shape that a
 * store's answer has. The call at the end picks one builder by module; the builder returns only
 * the parts that it has, which are then laid over empty defaults. Nothing is kept between calls,
 * so a change that another screen makes to the shared data shows in the next answer. Sums are done
 * in whole cents, and amounts become decimal text only when put into a record or a figure.
 */
import { type CaixaDaDemo, numeroDoCaixa, porForma, vendidoHoje } from '../../demonstracao/caixas';
import type { ClienteDaDemo } from '../../demonstracao/clientes';
import { resumirContas } from '../../demonstracao/contas';
import { resumirParcelas } from '../../demonstracao/crediario';
import type { DadosDaDemo } from '../../demonstracao/dados';
import { ESTOQUE_DA_LOJA, type ProdutoDaDemo } from '../../demonstracao/estoque';
import { cortarPagina } from '../../demonstracao/paginas';
import { OPERADORES_DEMO } from '../../demonstracao/pessoas';
import { type Dia, diaBR, diaLocal, somarDias } from '../../kit/dia';
import { centavos, deCentavos } from '../../kit/dinheiro';
import { aspasRetas } from '../../kit/para-busca';
import { NOME_FORMA } from '../../kit/visoes';
import type { AjusteOferecido } from '../../porta/produto';
import type {
  MedidaDoModulo,
  PerguntaAoModulo,
  PortaDosModulos,
  RegistroDoModulo,
  SecaoDoModulo,
  VistaDoModulo,
} from './contrato';

/** What a module adds to the parts that all modules have. */
type Vista = Partial<VistaDoModulo>;

const medida = (label: string, value: string): MedidaDoModulo => ({ label, value, money: false });
/** An amount, given in cents; null for one that is not known. */
const dinheiro = (label: string, valor: number | null): MedidaDoModulo => {
  return { label, value: valor === null ? null : deCentavos(valor), money: true };
};
/**
 * `resto` is spread last, so it can replace the empty badge and the `money` flag. Without a
 * `value` there, the record has none, which the screen treats differently from null.
 */
const registro = (title: string, subtitle: string, resto: Partial<RegistroDoModulo> = {}): RegistroDoModulo => {
  return { title, subtitle, badge: '', money: false, ...resto };
};
const emReais = (valor: number) => ({ value: deCentavos(valor), money: true });
/**
 * A null total leaves the count out of the section's heading. Sections that show a count must pass
 * it in `resto`.
 */
const secao = (title: string, items: RegistroDoModulo[], resto: Partial<SecaoDoModulo> = {}): SecaoDoModulo => {
  return { title, items, total: null, more: false, ...resto };
};

// ---- sales ----

const [CAIXA_1, CAIXA_2] = [`Caixa 001 · ${OPERADORES_DEMO[0]}`, `Caixa 002 · ${OPERADORES_DEMO[1]}`];
/**
 * The value is that of the whole line, not of one unit: 2 × 21,90 = 43,80. The sale's total adds
 * these values up.
 */
const CAFE = registro('CAFÉ TORRADO E MOÍDO FICTÍCIO 500G', '2 UN · preço 21,90', emReais(43_80));
const FEIJAO = registro('FEIJÃO CARIOCA FICTÍCIO 1KG', '1 UN · preço 8,49', emReais(8_49));

/**
 * Any id but `demo-v411` gives sale 000412. Its lines add up to 43,80 + 8,49 = 52,29, the amount
 * that the list of latest sales states by hand, so the two must be changed together.
 */
const venda = (id: string): Vista => {
  const itens = id === 'demo-v411' ? [CAFE] : [CAFE, FEIJAO];
  const total = itens.reduce((soma, { value }) => soma + centavos(value ?? ''), 0);
  return {
    title: id === 'demo-v411' ? 'Venda 000411' : 'Venda 000412',
    metrics: [dinheiro('Total da venda', total), medida('Itens', String(itens.length))],
    sections: [secao('Itens da venda', itens)],
  };
};

/**
 * Longer periods are today's figures times the number of days: 7 days show seven times today's
 * amount and number of sales. The average ticket is not multiplied, as both its parts would grow
 * alike. The latest sales stay the same for all periods.
 */
const vendas = ({ id, days: n = 1 }: PerguntaAoModulo, caixas: readonly CaixaDaDemo[]): Vista => {
  if (id !== undefined) return venda(id);
  const { centavos: vendido, vendas: quantas } = vendidoHoje(caixas);
  return {
    title: 'Vendas',
    metrics: [
      dinheiro('Vendido', vendido * n),
      medida('Vendas', String(quantas * n)),
      dinheiro('Ticket médio', Math.round(vendido / quantas)),
    ],
    sections: [
      secao(
        'Por forma de pagamento',
        porForma(...caixas).map(({ forma, centavos }) =>
          registro(NOME_FORMA[forma], 'Pagamentos confirmados', emReais(centavos * n)),
        ),
      ),
      secao(
        'Por caixa e operador',
        caixas.map(({ i, operador, centavos, vendas }) =>
          registro(`Caixa ${numeroDoCaixa(i)} · ${operador}`, `${vendas * n} vendas`, emReais(centavos * n)),
        ),
      ),
      secao('Últimas vendas', [
        registro('Venda 000412', `14:32 · ${CAIXA_1}`, { id: 'demo-v412', ...emReais(52_29) }),
        registro('Venda 000411', `14:28 · ${CAIXA_2}`, { id: 'demo-v411', ...emReais(43_80) }),
      ]),
    ],
  };
};

// ---- finance ----

const POR_PAGINA = 30;

const financeiro = (
  { days, filter, page = 1 }: PerguntaAoModulo,
  { agora, contas, crediario: { parcelas, recebidos } }: DadosDaDemo,
): Vista => {
  const hoje = diaLocal(agora());
  // Anything but 7 counts as 30, also an absent period or 1. The screen marks its 30-day button by
  // the same rule.
  const dias = days === 7 ? 7 : 30;
  const ate = somarDias(hoje, dias);
  // Days are compared as text. What is due today is not overdue yet, in line with the figure that
  // says it includes today.
  const badge = (vence: Dia) => (vence < hoje ? 'Vencido' : 'A vencer');
  // There is no lower bound, so overdue instalments stay in whatever the period. `filter` makes a
  // new array, which keeps `sort` from reordering the shared data.
  const aReceber = parcelas
    .filter(p => p.vence <= ate)
    .sort((a, b) => a.vence.localeCompare(b.vence))
    .map(({ nome, vence, aberto }) =>
      registro(nome, `Vence ${diaBR(vence)}`, { ...emReais(aberto), badge: badge(vence) }),
    );
  // Cut after sorting, so the pages run from the oldest due date to the newest. What remains
  // besides the items is the page really given, which may be lower than the one asked for.
  const { items, ...paging } = cortarPagina(aReceber, page, POR_PAGINA);
  // The total counts the records before the cut. In the summary the section offers the filter that
  // opens it in full; once that filter is on, it offers its pages instead.
  const receber = secao(`Crediário · vencidos e próximos ${dias} dias`, items, {
    total: aReceber.length,
    more: paging.page < paging.pages,
    ...(filter === 'RECEIVABLE' ? { paging } : { expand: 'RECEIVABLE' }),
  });
  const aPagar = contas
    .filter(t => t.status !== 'SETTLED' && t.dueDate <= ate)
    .sort((a, b) => a.dueDate.localeCompare(b.dueDate))
    .map(({ counterparty, description, dueDate, balance }) =>
      registro(counterparty.name, `${description} · Vence ${diaBR(dueDate)}`, {
        ...emReais(centavos(balance)),
        badge: badge(dueDate),
      }),
    );
  // This list is not cut into pages, so `more` stays false and the total equals the rows sent.
  const pagar = secao(`A pagar · vencidas e próximos ${dias} dias`, aPagar, {
    total: aPagar.length,
    ...(filter !== 'PAYABLE' && { expand: 'PAYABLE' }),
  });
  // The figures come from all instalments and bills, not from the lists above, so the chosen
  // period does not change them.
  const { aberto, vencido } = resumirParcelas(parcelas, hoje);
  const recebidoHoje = recebidos.reduce((soma, r) => soma + (r.dia === hoje ? r.valor : 0), 0);
  const { overdueBalance, dueTodayBalance, next7Balance } = resumirContas(contas, hoje);
  return {
    title: 'Financeiro',
    metrics: [
      dinheiro('Crediário em aberto', aberto),
      dinheiro('Vencido', vencido),
      dinheiro('A vencer · inclui hoje', aberto - vencido),
      dinheiro('Crediário recebido hoje', recebidoHoje),
      dinheiro('A pagar vencido', centavos(overdueBalance)),
      dinheiro('A pagar hoje', centavos(dueTodayBalance)),
      dinheiro('A pagar · próximos 7 dias', centavos(next7Balance)),
    ],
    sections: filter === 'RECEIVABLE' ? [receber] : filter === 'PAYABLE' ? [pagar] : [receber, pagar],
  };
};

// ---- customers ----

const mascarar = (doc: string) => `•••••••${doc.slice(-4)}`;

/**
 * The city and state appear only when there is neither a phone nor an e-mail, so the section has
 * at least one row.
 */
const contatos = ({ info: { phone, email, address } }: ClienteDaDemo) => {
  const linhas = [phone, email].flatMap(contato => (contato ? registro(contato, 'Contato cadastrado') : []));
  const lugar = address ? [address.city, address.state].filter(Boolean).join(' · ') : 'Sem endereço';
  return linhas.length ? linhas : [registro('Telefone não informado', lugar)];
};

/** What the first two customers owe, in cents. All others owe nothing. */
const DIVIDAS = [
  { aberto: 380_50, vencido: 180_50 },
  { aberto: 120_00, vencido: 0 },
];

const cliente = (clientes: readonly ClienteDaDemo[], id: string): Vista => {
  // An unknown id gives -1, which becomes 0: the first customer is shown. The position also picks
  // the debts, so the order of the customers decides who owes what.
  const i = Math.max(
    0,
    clientes.findIndex(c => c.id === id),
  );
  const c = clientes[i];
  if (!c) return {};
  const { aberto, vencido } = DIVIDAS[i] ?? { aberto: 0, vencido: 0 };
  // Null means that the limit is not known, and then what is available is not known either. A
  // limit of zero is a real amount and goes through the subtraction.
  const limite = c.info.limit.amount === null ? null : centavos(c.info.limit.amount);
  // The record to edit is a copy, so changes made to it do not reach the demo data before they are
  // saved there.
  return {
    customerEdit: structuredClone(c.info),
    title: c.info.name,
    subtitle: [c.doc ? `Documento ${mascarar(c.doc)}` : 'Sem documento', c.info.address?.city]
      .filter(Boolean)
      .join(' · '),
    metrics: [
      dinheiro('Em aberto', aberto),
      dinheiro('Vencido', vencido),
      dinheiro('Limite', limite),
      dinheiro('Disponível', limite === null ? null : limite - aberto),
    ],
    sections: [
      secao('Contato', contatos(c)),
      ...(DIVIDAS[i]
        ? [
            secao('Últimas compras nesta loja', [registro('Venda 000405', `Ontem · ${CAIXA_1}`, emReais(120_00))]),
            secao('Últimos pagamentos confirmados', [registro('Parcela 1 de 3', 'Hoje · Pix', emReais(75_00))]),
          ]
        : []),
    ],
  };
};

const clientela = (clientes: readonly ClienteDaDemo[], { id, q = '' }: PerguntaAoModulo): Vista => {
  if (id !== undefined) return cliente(clientes, id);
  const cadastros = clientes.map(({ id, codigo, doc, info }) => {
    const onde = info.address?.city ?? 'sem endereço';
    return registro(info.name, `${codigo} · ${onde} · ${doc ? mascarar(doc) : 'sem documento'}`, { id });
  });
  // The search runs over the text of the row, where the document is masked: its last four digits
  // can be found, the earlier ones cannot. An empty search matches all.
  const achados = cadastros.filter(c => contem(`${c.title} ${c.subtitle}`, q));
  return { title: 'Clientes', customerCreate: true, sections: [secao('Cadastros', achados)] };
};

// ---- products and stock ----

/** Ignores capitals, but not accents. */
const contem = (texto: string, busca: string) =>
  aspasRetas(texto).toLowerCase().includes(aspasRetas(busca).toLowerCase());

const SITUACAO = { ENCERRADO: 'Encerrada', CONTANDO: 'Em contagem', RECONTAGEM: 'Recontagem', LIVRE: 'Livre' };

/**
 * The balance stays decimal text with a point, as in the stock data, and the store's own area is
 * the only one offered.
 */
const ajusteOferecido = (p: ProdutoDaDemo, saldo: string): AjusteOferecido => ({
  productId: p.productId,
  descricao: p.descricao,
  unidade: p.unidade,
  fracionado: p.fracionado === true,
  permissao: 'DIRETO',
  areas: [{ ...ESTOQUE_DA_LOJA, saldo, scope: 'LOJA' }],
});

const mercadorias = (
  { procurar, doProduto, saldos, setores, etiquetas }: DadosDaDemo['estoque'],
  deEstoque: boolean,
  { id, q = '', filter }: PerguntaAoModulo,
): Vista => {
  // With an id the search text is ignored, and at most one product remains. An unknown id may
  // leave none, and the code below copes with that.
  const produtos =
    id === undefined ? procurar(p => contem(`${p.descricao} ${p.codigo} ${p.sku}`, q)) : doProduto(id).slice(0, 1);
  // The SKU must come first, before the first ` · `: the product's sheet reads it from there. The
  // subtitle shows the balance with a comma, while `value` keeps the point that the screen's
  // formatting expects. A product without a balance counts as 0.
  const achados = produtos.map(p => {
    const saldo = saldos.get(p.productId) ?? '0';
    return registro(p.descricao, `${p.sku} · ${p.unidade} · saldo ${saldo.replace('.', ',')}`, {
      id: p.productId,
      value: deEstoque ? saldo : p.preco,
      money: !deEstoque,
      badge: Number(saldo) < 0 ? 'Negativo' : '',
    });
  });
  // Taken before the filter is applied, so the two stock figures describe the whole search
  // whichever filter is on.
  const negativos = achados.filter(p => p.badge);
  // No product has a minimum stock here, so the filter for low stock gives an empty list.
  const ficam = filter === 'NEGATIVE' ? negativos : filter === 'LOW' ? [] : achados;
  const lista =
    id === undefined ? secao('Produtos encontrados', ficam, { total: ficam.length }) : secao('Produto', ficam);
  // Only a question about one product opens it. For a list `aberto` is undefined, and spreading
  // `muda` below then adds nothing.
  const [aberto] = id === undefined ? [] : produtos;
  const muda = aberto && {
    stockAdjust: ajusteOferecido(aberto, saldos.get(aberto.productId) ?? '0'),
    productEdit: { permissao: 'DIRETO' } as const,
  };
  if (!deEstoque)
    return {
      ...muda,
      title: 'Produtos',
      productEdit: { permissao: 'DIRETO' },
      sections: [lista],
      notes: [
        ...(aberto && etiquetas.has(aberto.productId) ? ['O preço novo espera a troca da etiqueta.'] : []),
        'Preço do cadastro. Promoções não estão disponíveis nesta versão da loja.',
      ],
    };
  // The counts by sector do not depend on the question, so they also stand below a single product.
  const contagens = [...setores.values()].map(s => registro(s.nome, s.detalhe, { badge: SITUACAO[s.situacao] }));
  return {
    ...muda,
    title: 'Estoque',
    metrics: [
      medida('Produtos na busca', String(achados.length)),
      medida('Com saldo negativo', String(negativos.length)),
    ],
    sections: [lista, secao('Contagens por setor', contagens)],
    notes: ['Estoque mínimo não configurado neste cenário.'],
  };
};

export const criarModulosDemonstracao = (dados: DadosDaDemo): PortaDosModulos => ({
  consultarModulo: async (modulo, pergunta) => {
    // Functions, not finished views: only the builder of the module asked for runs.
    const daqui = {
      sales: () => vendas(pergunta, dados.caixas),
      finance: () => financeiro(pergunta, dados),
      customers: () => clientela(dados.clientes, pergunta),
      products: () => mercadorias(dados.estoque, false, pergunta),
      stock: () => mercadorias(dados.estoque, true, pergunta),
    }[modulo]();
    // The order matters: the builder's parts replace the defaults, while `notes` comes after them
    // so that the demo notice stays first and the module's own notes follow it.
    return {
      title: '',
      subtitle: 'Demonstração · dados fictícios',
      updatedAt: dados.agora().toISOString(),
      metrics: [],
      sections: [],
      ...daqui,
      notes: ['Demonstração com dados fictícios. Nenhuma operação atinge uma loja.', ...(daqui.notes ?? [])],
    };
  },
});
