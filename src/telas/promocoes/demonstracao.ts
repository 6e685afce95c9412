/*
 * Answers the promotions port from memory, with short waits in place of a server. The preview and
 * the save run the same plan over the products, so a product that is refused in one is refused in
 * the other while the data stay the same. The plan sees the fixed products below, those registered
 * in the demo's stock and the promotions known so far. A new promotion is handed to the shared
 * demo store only after all its products have passed.
 */
import type { DadosDaDemo } from '../../demonstracao/dados';
import type { ProdutoDaDemo } from '../../demonstracao/estoque';
import { diaBR, diaLocal } from '../../kit/dia';
import { espera } from '../../kit/espera';
import { paraBusca } from '../../kit/para-busca';
import type { ResultadoDaPorta } from '../../porta/resultado';
import { decCent, margemDe, markupDe, percentualAnunciado, precoDaRegra, textoPct } from './contas-promocao';
import type {
  EntradaDaPrevia,
  EntradaDaPromocao,
  ItemDaPrevia,
  ItemDaPromocao,
  PortaDasPromocoes,
  ProdutoDaPromocao,
  PromocaoDaLoja,
  RegraDaPromocao,
} from './contrato';
import { centavosDemo, criarPromocoesDaLojaDemo, type ProdutoDemo, promocaoNova, recusar } from './demonstracao-loja';
import { rs } from './textos';

/**
 * The demo's products. Each is a case that a store meets: plain ones, below cost at 10% off, promoted already, by
 * weight, without a price.
 */
const produtosPromocaoDemo = (): ProdutoDaPromocao[] => {
  // `n` counts from 1 and picks the code at `n - 1`: the banana, 7, gets 2000002000073. A product
  // beyond the eighth would get null as its code until the list of endings grows.
  const produto = (
    n: number,
    id: string,
    description: string,
    price: string | null,
    cost: string,
  ): ProdutoDaPromocao => ({
    productId: `demo-pr-${id}`,
    sku: `00040${n}`,
    mainCode: ['11', '28', '35', '42', '59', '66', '73', '80'].map(fim => `20000020000${fim}`)[n - 1] ?? null,
    description,
    price,
    cost,
    weighable: false,
    activePromotion: null,
  });
  return [
    produto(1, 'cafe', 'CAFÉ TORRADO E MOÍDO 500G', '16.90', '12.00'),
    produto(2, 'biscoito', 'BISCOITO RECHEADO 130G', '3.79', '2.10'),
    produto(3, 'arroz', 'ARROZ TIPO 1 5KG', '24.90', '19.50'),
    produto(4, 'sal', 'SAL REFINADO 1KG', '2.00', '1.90'),
    produto(5, 'detergente', 'DETERGENTE LÍQUIDO 500ML', '2.99', '1.95'),
    produto(6, 'leite', 'LEITE INTEGRAL 1L', '5.69', '4.80'),
    { ...produto(7, 'banana', 'BANANA PRATA KG', '6.98', '4.00'), weighable: true },
    produto(8, 'bala', 'BALA SORTIDA 100G', null, '0.10'),
  ];
};

/**
 * The promotion is left null because both the search and the plan pass the product through
 * `comPromocao` afterwards. A missing `fracionado` counts as false, so that the product is not
 * refused as weighable.
 */
const comoNaPromocao = (p: ProdutoDaDemo): ProdutoDaPromocao => ({
  productId: p.productId,
  sku: p.sku,
  mainCode: p.codigo,
  description: p.descricao,
  price: p.preco,
  cost: p.custo,
  weighable: p.fracionado === true,
  activePromotion: null,
});

/** What the store would say of one product: its line of the preview, and the code of its refusal. */
const planejar = (produtos: readonly ProdutoDemo[], { productId, rule }: ItemDaPromocao, geral: RegraDaPromocao) => {
  const p = produtos.find(x => x.productId === productId);
  const de = centavosDemo(p?.price ?? null);
  const custo = centavosDemo(p?.cost ?? null);
  // Built before the product is known to exist, so that even an unknown id gets a full line. It
  // starts as refused, and only the last return changes that.
  const item: ItemDaPrevia = {
    productId,
    description: p?.description ?? '(produto não encontrado)',
    cost: p?.cost ?? null,
    from: p?.price ?? null,
    to: null,
    discountPercent: null,
    margin: null,
    markupBefore: de === null ? null : textoPct(markupDe(de, custo)),
    markupAfter: null,
    outcome: 'RECUSADO',
    reason: null,
  };
  // Keeps the refused outcome and adds what is known by then, such as the price that the rule
  // gave. The first check that fails decides the reason.
  const recusado = (codigo: string, reason: string, mais: Partial<ItemDaPrevia> = {}) => ({
    item: { ...item, ...mais, reason },
    codigo,
  });
  if (!p) return recusado('PRODUCT_NOT_FOUND', 'Produto não encontrado (ou não está ativo).');
  // `!de` covers both a missing price and a price of zero, and from here on `de` is a positive
  // number of cents.
  if (!de || de < 0) return recusado('NO_PRICE', 'Sem preço de venda: defina o preço na ficha antes.');
  if (p.weighable)
    return recusado(
      'WEIGHABLE',
      'Pesável/fracionado: fora desta etapa da promoção (a etiqueta da balança divide pelo preço unitário).',
    );
  // A product's own rule takes the place of the general one; the two are not added together.
  const { porC, motivo } = precoDaRegra(rule ?? geral, de, custo);
  if (porC === null) return recusado('FIELD_INVALID', motivo);
  const to = decCent(porC);
  if (porC <= 0)
    return recusado('PRICE_ZERO', 'O preço ficaria zero ou negativo: item R$ 0,00 não sai na nota.', { to });
  if (porC >= de) return recusado('PRICE_ZERO', `Não é desconto: ${rs(porC)} não fica abaixo de ${rs(de)}.`, { to });

  // Calculated before the check for another promotion, because that refusal shows these figures
  // too.
  const precificado = {
    to,
    discountPercent: percentualAnunciado(de, porC),
    margin: textoPct(margemDe(porC, custo)),
    markupAfter: textoPct(markupDe(porC, custo)),
  };
  const { activePromotion: outra } = p;
  if (outra) {
    const porQuanto = rs(centavosDemo(outra.price) ?? 0);
    return recusado(
      'ALREADY_IN_PROMOTION',
      `Já está na promoção ${outra.code} (${outra.name}) por ${porQuanto} até ${diaBR(outra.endsOn)}: a segunda não é salva.`,
      precificado,
    );
  }
  // A price equal to the cost is still OK, and a product without a cost cannot be below it. The
  // salt, 2.00 with a cost of 1.90, goes to 1.80 at 10% off and is below.
  const abaixo = custo !== null && porC < custo;
  const reason = abaixo
    ? `Abaixo do custo (${rs(custo)}): só com a permissão "Vender abaixo do custo" e a ciência marcada.`
    : null;
  const outcome = abaixo ? ('ABAIXO_DO_CUSTO' as const) : ('OK' as const);
  return { item: { ...item, ...precificado, outcome, reason }, codigo: null };
};

export const criarPromocoesDemonstracao = ({ agora, estoque }: DadosDaDemo): PortaDasPromocoes => {
  const hoje = () => diaLocal(agora());
  const daqui = produtosPromocaoDemo();
  // The stock's list is read at each call, so a product that is registered later is found without
  // building the port again.
  const produtos = () => [...daqui, ...estoque.cadastrados.map(comoNaPromocao)];
  const { porta, guardar, comPromocao } = criarPromocoesDaLojaDemo(agora, produtos);
  let numero = 1;
  const planos = ({ rule, items }: EntradaDaPrevia) => {
    const atuais = produtos().map(comPromocao);
    return items.map(i => planejar(atuais, i, rule));
  };

  const criar = async (entrada: EntradaDaPromocao): Promise<ResultadoDaPorta<PromocaoDaLoja>> => {
    await espera(450);
    const { name, startsOn, endsOn, where, belowCost } = entrada;
    // Equal days pass, so a promotion may last one day, and it may end today.
    if (endsOn < startsOn) return recusar('DATES_INVALID', 'Confira as datas de e até.');
    if (endsOn < hoje()) return recusar('ENDS_IN_PAST', 'O "até" já passou: a promoção terminaria antes de hoje.');
    const planejados = planos(entrada);
    const itens = planejados.map(p => p.item);
    // One refused product stops the whole promotion: nothing is kept, and the first refusal gives
    // the answer.
    const recusado = planejados.find(p => p.codigo !== null);
    if (recusado?.codigo) return recusar(recusado.codigo, recusado.item.reason);
    if (!belowCost && itens.some(i => i.outcome === 'ABAIXO_DO_CUSTO'))
      return recusar('BELOW_COST', 'Há produto abaixo do custo: marque a ciência.');

    const status = startsOn > hoje() ? 'AGENDADA' : 'ATIVA';
    const nova = { name, startsOn, endsOn, where, status, items: itens.length } as const;
    // The number goes up before it is used, so the first promotion made here is 0002. A refused
    // one returns earlier and uses up no number.
    const data = promocaoNova(String(++numero).padStart(4, '0'), nova);
    guardar(data, itens);
    return { ok: true, data };
  };

  // The spread comes first, so that the methods below replace those of the same name in the shared
  // port.
  return {
    ...porta,
    buscar: async texto => {
      await espera(300);
      const termo = texto.trim();
      const nome = paraBusca(termo);
      // A code has to match whole, while a description matches by any part of it. When `nome` is
      // empty, every product is found.
      const achados = produtos().filter(
        p => p.sku === termo || p.mainCode === termo || paraBusca(p.description).includes(nome),
      );
      return { ok: true, data: achados.map(comPromocao) };
    },
    previa: async entrada => {
      const items = planos(entrada).map(p => p.item);
      await espera(350);
      const quantos = (outcome: ItemDaPrevia['outcome']) => items.filter(i => i.outcome === outcome).length;
      const refused = quantos('RECUSADO');
      // Products below cost are counted in the labels: of five with one refused and one below
      // cost, four get a label.
      const labels = items.length - refused;
      return { ok: true, data: { items, ok: quantos('OK'), belowCost: quantos('ABAIXO_DO_CUSTO'), refused, labels } };
    },
    criar,
  };
};
