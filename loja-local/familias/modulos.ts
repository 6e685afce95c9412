import type { Cliente } from '../dados/clientes.ts';
import { LOCAIS, type Produto, saldo } from '../dados/produtos.ts';
import { criarSorte } from '../dados/sorte.ts';
import { decimalOuNada } from '../dinheiro.ts';
import type { Loja } from '../loja.ts';
import { comFuncao, comModulo, Recusa, type Rotas } from '../rotas.ts';
import { diaBR, diaLocal, horaLocal, somarDias } from '../tempo.ts';
import { semAcento } from '../texto.ts';
import { type Forma, type Situacao, somar, type Venda } from './dia.ts';

interface Registro {
  id?: string;
  title: string;
  subtitle?: string;
  badge?: string;
  value?: string | null;
  money?: boolean;
}

const medida = (label: string, value: string) => ({ label, value, money: false });
const dinheiro = (label: string, centavos: number | null) => ({ label, value: decimalOuNada(centavos), money: true });
const emReais = (centavos: number | null) => ({ value: decimalOuNada(centavos), money: true });
const milesimos = (n: number) => String(n / 1000);
/** As people write it. */
const comVirgula = (n: number) => milesimos(n).replace('.', ',');

const buscavel = (texto: string) => semAcento(texto).toLowerCase();

/** Long on purpose where lists are long: the app must cope with whatever a store sends at once. */
const POR_PAGINA = { titulos: 30, clientes: 50, produtos: 300 };

const pagina = (title: string, itens: readonly Registro[], porPagina: number, busca: URLSearchParams) => {
  const pages = Math.max(1, Math.ceil(itens.length / porPagina));
  const page = Math.min(pages, Math.max(1, Number(busca.get('page')) || 1));
  return {
    title,
    total: itens.length,
    items: itens.slice((page - 1) * porPagina, page * porPagina),
    more: page < pages,
    ...(pages > 1 && { paging: { page, pages } }),
  };
};

const NOME_DA_FORMA: Readonly<Record<Forma, string>> = {
  PIX: 'Pix',
  DEBITO: 'Cartão de débito',
  CREDITO: 'Cartão de crédito',
  DINHEIRO: 'Dinheiro',
  CREDIARIO: 'Crediário',
};

const caixaDe = ({ numero, operador }: Situacao) => `Caixa ${numero} · ${operador}`;
const quantasVendas = (n: number) => `${n} ${n === 1 ? 'venda' : 'vendas'}`;

/** What the store tells of its areas, for looking only. */
export const criarModulos = (loja: Loja) => {
  const { catalogo, clientes, dividas } = loja;
  const hoje = () => diaLocal(loja.agora());
  const vista = (title: string, partes: object) => ({
    title,
    updatedAt: loja.agora().toISOString(),
    notes: [],
    ...partes,
  });

  // ---- sales ----

  const vendidas = (turnos: readonly Situacao[]) =>
    turnos
      .flatMap(turno => turno.vendas.map(venda => ({ turno, venda, id: `${turno.cashSessionId}-${venda.numero}` })))
      .sort((a, b) => b.venda.em - a.venda.em);
  type Vendida = ReturnType<typeof vendidas>[number];

  const linhaDaVenda = ({ turno, venda, id }: Vendida): Registro => ({
    id,
    title: `Venda ${venda.numero}`,
    subtitle: `${horaLocal(venda.em)} · ${caixaDe(turno)}${venda.cliente ? ` · ${venda.cliente}` : ''}`,
    badge: NOME_DA_FORMA[venda.forma],
    ...emReais(venda.total),
  });

  const vendas = (busca: URLSearchParams) => {
    const turnos = loja.turnos(Number(busca.get('days')) || 1);
    const todas = vendidas(turnos);
    const total = (quais: readonly Vendida[]) => somar(quais, v => v.venda.total);
    const grupo = (title: string, quais: readonly Vendida[]): Registro => {
      return { title, subtitle: quantasVendas(quais.length), ...emReais(total(quais)) };
    };
    const caixas = [...new Set(turnos.map(caixaDe))];
    return vista('Vendas', {
      subtitle: loja.nome,
      metrics: [
        dinheiro('Vendido', total(todas)),
        medida('Vendas', String(todas.length)),
        dinheiro('Ticket médio', todas.length ? Math.round(total(todas) / todas.length) : 0),
      ],
      sections: [
        {
          title: 'Por forma de pagamento',
          items: Object.entries(NOME_DA_FORMA).map(([forma, nome]) =>
            grupo(
              nome,
              todas.filter(v => v.venda.forma === forma),
            ),
          ),
        },
        {
          title: 'Por caixa e operador',
          items: caixas.map(caixa =>
            grupo(
              caixa,
              todas.filter(v => caixaDe(v.turno) === caixa),
            ),
          ),
        },
        { title: 'Últimas vendas', items: todas.slice(0, 30).map(linhaDaVenda), more: todas.length > 30 },
      ],
    });
  };

  /** Products that make up the amount; sand, sold by the gram, makes up the rest of it. */
  const itensDaVenda = ({ em, itens, total }: Venda): Registro[] => {
    const { entre } = criarSorte(em);
    const areia = catalogo.procurar('areia granel')[0];
    const linha = (p: Produto, quanto: string, valor: number): Registro => {
      const preco = String((p.noCaixa ?? 0) / 100).replace('.', ',');
      return { title: p.descricao, subtitle: `${quanto} ${p.unidade} · preço ${preco}`, ...emReais(valor) };
    };
    const linhas: Registro[] = [];
    let resta = total;
    for (let faltam = itens; faltam > 1; faltam--) {
      const cabem = catalogo.produtos.filter(p => p.noCaixa && p.noCaixa <= resta / faltam);
      const produto = cabem[entre(0, cabem.length - 1)];
      if (!produto?.noCaixa) break;
      linhas.push(linha(produto, '1', produto.noCaixa));
      resta -= produto.noCaixa;
    }
    if (areia?.noCaixa) linhas.push(linha(areia, comVirgula(Math.round((resta * 1000) / areia.noCaixa)), resta));
    return linhas;
  };

  const venda = (id: string) => {
    const turno = loja.turnos(30).find(t => id.startsWith(`${t.cashSessionId}-`));
    const achada = turno && vendidas([turno]).find(v => v.id === id);
    if (!achada) throw new Recusa(404, 'SALE_NOT_FOUND');
    const { title, subtitle = '', badge = '' } = linhaDaVenda(achada);
    const items = itensDaVenda(achada.venda);
    return vista(title, {
      subtitle: `${diaBR(diaLocal(new Date(achada.venda.em)))} ${subtitle}`,
      metrics: [dinheiro('Total da venda', achada.venda.total), medida('Itens', String(items.length))],
      sections: [
        { title: 'Itens da venda', items },
        { title: 'Pagamento', items: [{ title: badge, ...emReais(achada.venda.total) }] },
      ],
    });
  };

  // ---- finance ----

  /** Until bills have a ledger of their own. */
  const contas = [
    { de: 'Cimentos do Norte S.A.', oque: 'Mercadorias · NF 45812', emDias: -2, valor: 18_420_00 },
    { de: 'Amazônia Energia Distribuidora', oque: 'Energia elétrica', emDias: 0, valor: 2_318_77 },
    { de: 'Tintas Serrana Indústria e Comércio Ltda.', oque: 'Mercadorias · NF 9071', emDias: 4, valor: 9_650_40 },
    { de: 'Contabilidade Horizonte', oque: 'Serviços', emDias: 9, valor: 1_450_00 },
  ].map(conta => ({ ...conta, vence: somarDias(hoje(), conta.emDias) }));

  const financeiro = (busca: URLSearchParams) => {
    const dias = busca.get('days') === '7' ? 7 : 30;
    const [dia, ate] = [hoje(), somarDias(hoje(), dias)];
    const titulo = (title: string, oque: string, vence: string, valor: number): Registro => ({
      title,
      subtitle: `${oque}Vence ${diaBR(vence)}`,
      badge: vence < dia ? 'Vencido' : 'A vencer',
      ...emReais(valor),
    });
    const nomes = new Map(clientes.map(c => [c.customerId, c.nome]));
    const aReceber = dividas
      .filter(d => d.vence <= ate)
      .sort((a, b) => a.vence.localeCompare(b.vence))
      .map(d => titulo(nomes.get(d.customerId) ?? '', '', d.vence, d.aberto));
    const aPagar = contas.filter(c => c.vence <= ate).map(c => titulo(c.de, `${c.oque} · `, c.vence, c.valor));

    const filtro = busca.get('filter');
    const inteira = (nome: string, itens: readonly Registro[], expand: string) => {
      const secao = pagina(`${nome} próximos ${dias} dias`, itens, POR_PAGINA.titulos, busca);
      if (filtro === expand) return secao;
      const { paging: _, ...resumo } = secao;
      return { ...resumo, expand };
    };
    const devido = (quais: (vence: string) => boolean) =>
      somar(
        dividas.filter(d => quais(d.vence)),
        d => d.aberto,
      );
    const aPagarEm = (quais: (vence: string) => boolean) =>
      somar(
        contas.filter(c => quais(c.vence)),
        c => c.valor,
      );
    return vista('Financeiro', {
      subtitle: loja.nome,
      metrics: [
        dinheiro(
          'Crediário em aberto',
          devido(() => true),
        ),
        dinheiro(
          'Vencido',
          devido(v => v < dia),
        ),
        dinheiro(
          'A vencer · inclui hoje',
          devido(v => v >= dia),
        ),
        dinheiro(
          'Crediário recebido hoje',
          somar(loja.turnos(), t => somar(t.recebimentos, r => r.total)),
        ),
        dinheiro(
          'A pagar vencido',
          aPagarEm(v => v < dia),
        ),
        dinheiro(
          'A pagar hoje',
          aPagarEm(v => v === dia),
        ),
        dinheiro(
          'A pagar · próximos 7 dias',
          aPagarEm(v => v >= dia && v <= somarDias(dia, 7)),
        ),
      ],
      sections: [
        ...(filtro === 'PAYABLE' ? [] : [inteira('Crediário · vencidos e', aReceber, 'RECEIVABLE')]),
        ...(filtro === 'RECEIVABLE' ? [] : [inteira('A pagar · vencidas e', aPagar, 'PAYABLE')]),
      ],
    });
  };

  // ---- customers ----

  const porNome = new Intl.Collator('pt-BR', { sensitivity: 'base' }).compare;
  const telefone = ({ telefone: t }: Cliente) =>
    t && (t.length > 9 ? `(${t.slice(0, 2)}) ${t.slice(2, -4)}-${t.slice(-4)}` : `${t.slice(0, -4)}-${t.slice(-4)}`);

  const clientela = (busca: URLSearchParams) => {
    const palavras = buscavel(busca.get('q') ?? '').split(/\s+/);
    const achados = clientes
      .filter(c => {
        const texto = buscavel([c.codigo, c.nome, c.telefone, c.documento, c.endereco?.city].join(' '));
        return palavras.every(palavra => texto.includes(palavra));
      })
      .sort((a, b) => porNome(a.nome, b.nome))
      .map(
        (c): Registro => ({
          id: c.customerId,
          title: c.nome,
          subtitle: [c.codigo, c.endereco?.city ?? 'sem endereço', telefone(c) ?? 'sem telefone'].join(' · '),
        }),
      );
    return vista('Clientes', {
      subtitle: loja.nome,
      metrics: [],
      sections: [pagina('Cadastros', achados, POR_PAGINA.clientes, busca)],
    });
  };

  const cliente = (id: string) => {
    const c = clientes.find(({ customerId }) => customerId === id);
    if (!c) throw new Recusa(404, 'CUSTOMER_NOT_FOUND');
    const suas = dividas.filter(d => d.customerId === id);
    const aberto = somar(suas, d => d.aberto);
    const { street, number, district, city, state } = c.endereco ?? {};
    const turnos = loja.turnos(30);
    const contatos = [telefone(c), c.email].flatMap(t => (t ? { title: t, subtitle: 'Contato cadastrado' } : []));
    return vista(c.nome, {
      subtitle: `Cliente ${c.codigo}`,
      metrics: [
        dinheiro('Em aberto', aberto),
        dinheiro(
          'Vencido',
          somar(suas, d => (d.vence < hoje() ? d.aberto : 0)),
        ),
        dinheiro('Limite', c.limite),
        dinheiro('Disponível', c.limite === null ? null : c.limite - aberto),
      ],
      sections: [
        {
          title: 'Contato',
          items: [
            ...(contatos.length ? contatos : [{ title: 'Telefone não informado' }]),
            street
              ? { title: `${street}, ${number}`, subtitle: `${district} · ${city} · ${state}` }
              : { title: 'Sem endereço' },
          ],
        },
        {
          title: 'Últimas compras nesta loja',
          items: vendidas(turnos)
            .filter(v => v.venda.cliente === c.nome)
            .slice(0, 10)
            .map(v => ({
              ...linhaDaVenda(v),
              subtitle: `${diaBR(diaLocal(new Date(v.venda.em)))} · ${caixaDe(v.turno)}`,
            })),
        },
        {
          title: 'Últimos pagamentos confirmados',
          items: turnos
            .flatMap(t => t.recebimentos)
            .filter(r => r.cliente === c.nome)
            .slice(0, 10)
            .map(r => ({
              title: `${r.parcelas} ${r.parcelas === 1 ? 'parcela' : 'parcelas'}`,
              subtitle: `${diaBR(diaLocal(new Date(r.em)))} · ${NOME_DA_FORMA[r.forma]}`,
              ...emReais(r.total),
            })),
        },
      ],
    });
  };

  // ---- products and stock ----

  const mercadoria = (p: Produto, deEstoque: boolean): Registro => ({
    id: p.productId,
    title: p.descricao,
    subtitle: `${p.sku} · ${p.unidade} · saldo ${comVirgula(saldo(p))}`,
    badge: saldo(p) < 0 ? 'Negativo' : '',
    ...(deEstoque ? { value: milesimos(saldo(p)) } : emReais(p.noCaixa)),
  });

  const mercadorias = (deEstoque: boolean) => (busca: URLSearchParams) => {
    const achados = catalogo.procurar(busca.get('q') ?? '');
    const negativos = achados.filter(p => saldo(p) < 0);
    const filtro = busca.get('filter');
    const ficam = filtro === 'NEGATIVE' ? negativos : filtro === 'LOW' ? [] : achados;
    const linhas = ficam.map(p => mercadoria(p, deEstoque));
    return vista(deEstoque ? 'Estoque' : 'Produtos', {
      subtitle: loja.nome,
      metrics: deEstoque
        ? [medida('Produtos na busca', String(achados.length)), medida('Com saldo negativo', String(negativos.length))]
        : [],
      sections: [pagina('Produtos encontrados', linhas, POR_PAGINA.produtos, busca)],
    });
  };

  const produto = (id: string, deEstoque: boolean) => {
    const p = catalogo.doId(id);
    const nomes = new Map<string, string>(Object.entries(LOCAIS));
    const locais = Object.entries(p.saldos).map(([local, daqui]) => {
      return { title: nomes.get(local) ?? local, value: milesimos(daqui), badge: daqui < 0 ? 'Negativo' : '' };
    });
    return vista(deEstoque ? 'Estoque' : 'Produtos', {
      subtitle: p.grupo,
      metrics: [],
      sections: [
        { title: 'Produto', items: [mercadoria(p, deEstoque)] },
        { title: 'Saldo por local', items: locais },
        {
          title: 'Códigos e embalagens',
          items: [
            { title: p.codigo, subtitle: p.unidade, ...emReais(p.noCaixa) },
            ...p.embalagens.map(e => ({
              title: e.nome,
              subtitle: e.codigo ?? 'sem código',
              ...emReais(e.preco ?? (p.noCaixa === null ? null : p.noCaixa * e.fator)),
            })),
          ],
        },
      ],
      notes: catalogo.etiquetas.has(p) ? ['O preço novo espera a troca da etiqueta.'] : [],
    });
  };

  // ---- who sees what ----

  const ler = (modulo: string, funcao: string, vista: (busca: URLSearchParams, id: string) => unknown) =>
    comModulo(
      modulo,
      comFuncao(funcao, ({ busca }, id = '') => vista(busca, id)),
    );
  const rotas: Rotas = {
    'GET /v1/app/modules/sales': ler('VENDAS', 'mais.vendas', vendas),
    'GET /v1/app/modules/sales/:id': ler('VENDAS', 'mais.vendas', (_, id) => venda(id)),
    'GET /v1/app/modules/finance': ler('FINANCEIRO', 'mais.financeiro', financeiro),
    'GET /v1/app/modules/customers': ler('CLIENTES', 'mais.clientes', clientela),
    'GET /v1/app/modules/customers/:id': ler('CLIENTES', 'mais.clientes', (_, id) => cliente(id)),
    'GET /v1/app/modules/products': ler('PRODUTOS', 'mais.produtos', mercadorias(false)),
    'GET /v1/app/modules/products/:id': ler('PRODUTOS', 'mais.produtos', (_, id) => produto(id, false)),
    'GET /v1/app/modules/stock': ler('ESTOQUE', 'mais.estoque', mercadorias(true)),
    'GET /v1/app/modules/stock/:id': ler('ESTOQUE', 'mais.estoque', (_, id) => produto(id, true)),
  };
  return { rotas };
};
