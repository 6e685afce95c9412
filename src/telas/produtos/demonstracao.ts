/*
 * Plays the store for the product screens in the demonstration, answering from memory. Products,
 * balances and photos come from the stock that the other screens share, so a change made here
 * shows there too. What that stock does not hold, the fiscal data and the package prices, is kept
 * in two maps that live as long as the returned object. A sheet is put together from both sources,
 * and registering or saving writes to both. Refusals are returned as results, and they come before
 * the first write.
 */
import type { DadosDaDemo } from '../../demonstracao/dados';
import { ESTOQUE_DA_LOJA, type ProdutoDaDemo } from '../../demonstracao/estoque';
import { LOJA_DEMO } from '../../demonstracao/pessoas';
import { centavos, deCentavos } from '../../kit/dinheiro';
import { espera } from '../../kit/espera';
import { FRASES_EDICAO_PRODUTO } from '../../porta/produto';
import type { Recusa } from '../../porta/resultado';
import { saldoDepois } from './ajuste-regras';
import type { ApresentacaoDaFicha, EntradaDaEdicao, FichaDoProduto, PortaDosProdutos } from './contrato';
import { FRASES_CADASTRO, FRASES_ESTOQUE } from './frases';

/** What only the product's sheet tells; the rest stands in the catalogue that all screens share. */
type SoDaFicha = Pick<FichaDoProduto, 'fiscal' | 'fractionalOwn'>;

/**
 * Stands in for products whose fiscal data was never saved; cadastrar also starts from it and
 * replaces ncm, cest and origin.
 */
const FISCAL = {
  ncm: '09012100',
  cest: null,
  origin: '0',
  cfopOut: '5102',
  cfopIn: '1102',
  cstCsosn: '102',
  pis: '49',
  cofins: '49',
  taxableUnit: 'UN',
};

/**
 * Leaves codigo and detalhes out of the result altogether when they are not given, instead of
 * setting them to undefined.
 */
const recusar = (motivo: string, codigo?: string, detalhes?: Recusa['detalhes']): Recusa => {
  return { ok: false, motivo, ...(codigo && { codigo }), ...(detalhes && { detalhes }) };
};
const emUso = ({ codigo, productId, sku }: ProdutoDaDemo, motivo: string) =>
  recusar(motivo, 'CODE_IN_USE', { value: codigo, productId, sku });

export const criarProdutosDemonstracao = ({ estoque, pedirAprovacao }: DadosDaDemo): PortaDosProdutos => {
  // These are the shared collections themselves, taken once. They must be changed in place:
  // assigning a new array here would cut this object off from the other screens.
  const { produtos, saldos, fotos, doProduto, proximoSku } = estoque;
  const guardadas = new Map<string, SoDaFicha>();
  const doCodigo = (codigo: string) => produtos.find(p => p.codigo === codigo);

  /** Prices of packages, by product and name. A package that is missing here costs as much as its units do. */
  const precos = new Map<string, string | null>();
  // A stored null counts as no price, because ?? falls through to the units. At 2.50 a unit, a
  // factor of 12 gives 250 × 12 = 3000 cents, so 30.00. The rounding is needed because a factor
  // may have decimals.
  const precoDoPacote = ({ productId, preco }: ProdutoDaDemo, nome: string, fator: string) =>
    precos.get(`${productId} ${nome}`) ?? deCentavos(Math.round(centavos(preco ?? '0') * Number(fator)));

  const apresentacoes = (p: ProdutoDaDemo): ApresentacaoDaFicha[] => {
    const ean = (value: string) => [{ type: 'EAN13', value }];
    const base = {
      presentationId: `${p.productId}-base`,
      kind: 'BASE',
      active: true,
      name: p.unidade,
      unit: p.unidade.toLowerCase(),
      factor: '1',
      price: p.catalogPrice ?? p.preco,
      codes: ean(p.codigo),
    };
    // The position in the list makes the id, so taking out a package shifts the ids after it.
    // Codes are matched by the package's name; one without a row of its own gets an empty list.
    const pacotes = (p.embalagens ?? []).map(({ nome, unidade, fator }, i) => ({
      presentationId: `${p.productId}-${i}`,
      kind: 'ADDITIONAL',
      active: true,
      name: nome,
      unit: unidade,
      factor: fator,
      price: precoDoPacote(p, nome, fator),
      codes: doProduto(p.productId).flatMap(({ apresentacao, codigo }) => (apresentacao === nome ? ean(codigo) : [])),
    }));
    return [base, ...pacotes];
  };

  // The saved data is spread after FISCAL and replaces the whole fiscal object, with no merging of
  // single fields.
  const ficha = (unidade: ProdutoDaDemo): FichaDoProduto => ({
    fiscal: FISCAL,
    ...guardadas.get(unidade.productId),
    cost: unidade.custo,
    productId: unidade.productId,
    sku: unidade.sku,
    description: unidade.descricao,
    shortDescription: null,
    baseUnit: unidade.unidade.toLowerCase(),
    fractionalSale: unidade.fracionado === true,
    capabilitiesSource: 'PRODUCT',
    group: null,
    brand: null,
    price: unidade.catalogPrice ?? unidade.preco,
    traceability: null,
    presentations: apresentacoes(unidade),
    photo: fotos.has(unidade.productId),
    hasMovement: true,
  });

  /** Replaces the packages of a product. Those with a code of their own are found by it from now on. */
  const trocarPacotes = (unidade: ProdutoDaDemo, novos: EntradaDaEdicao['presentations']) => {
    const { productId } = unidade;
    unidade.embalagens = novos.map(a => ({ nome: a.name, unidade: a.unit, fator: a.factor }));
    // Keeps the rows of other products and the one row passed in; this product's former package
    // rows drop out here.
    const outros = produtos.filter(p => p.productId !== productId || p === unidade);
    // Copies the row as it is now, so description, unit and cost must be set before this runs. A
    // package without a code gets no row and lives in embalagens alone.
    const comCodigo = novos.flatMap(({ name, factor, code }) =>
      code ? { ...unidade, codigo: code.value, apresentacao: name, quantidadePorLeitura: factor } : [],
    );
    // Refills the same array, since the other holders of the catalogue keep a reference to it.
    produtos.splice(0, produtos.length, ...outros, ...comCodigo);
    for (const a of novos) precos.set(`${productId} ${a.name}`, a.price);
  };

  return {
    unidades: async () => [],
    sugerirCadastro: async () => ({}),
    estoqueInicial: async () => [
      { ...ESTOQUE_DA_LOJA, establishments: [{ fiscalEstablishmentId: 'demo-cnpj', nome: LOJA_DEMO }] },
    ],
    proximoSku: async () => proximoSku(),
    donoDoCodigo: async codigo => {
      const p = doCodigo(codigo.trim());
      return p
        ? { productId: p.productId, sku: p.sku, descricao: p.descricao, preco: p.preco, arquivado: false }
        : null;
    },

    cadastrar: async r => {
      await espera(500);
      if (r.descricao.length < 3) return recusar('Dê uma descrição ao produto.');
      // Written as a negation so that a text that is no number, which becomes NaN, is refused
      // along with zero and the empty text.
      if (!(Number(r.preco) > 0)) return recusar('Informe o preço de venda.');
      if (r.ncm.length !== 8) return recusar('O NCM tem 8 números (P5: sem o fiscal completo, o produto não vende).');
      const dono = doCodigo(r.codigo);
      if (dono) return emUso(dono, FRASES_CADASTRO.CODE_IN_USE);
      const { fardo, estoque: inicial } = r;
      const novo = estoque.cadastrar({
        productId: `demo-p-${r.codigo}`,
        codigo: r.codigo,
        descricao: r.descricao.toUpperCase(),
        unidade: r.unidade,
        fracionado: r.unidadeFracionada || r.fracionar,
        preco: r.preco,
        custo: r.custo,
        podeAlterarPreco: true,
        ...(fardo && { embalagens: [{ nome: fardo.nome, unidade: 'fd', fator: fardo.fator }] }),
      });
      // The key must be built just as precoDoPacote builds it, product id, space, name, or the
      // price typed for the package is not found.
      if (fardo) precos.set(`${novo.productId} ${fardo.nome}`, fardo.preco);
      // fractionalOwn is true just when the person chose fractions for a unit that has none. If
      // the unit is fractional itself, it stays false.
      guardadas.set(novo.productId, {
        fiscal: { ...FISCAL, ncm: r.ncm, cest: r.cest || null, origin: r.origem },
        fractionalOwn: r.fracionar && !r.unidadeFracionada,
      });
      if (inicial) saldos.set(novo.productId, inicial.quantidade);
      return { ok: true, data: { ...novo } };
    },

    produtos: {
      ficha: async productId => {
        const [unidade] = doProduto(productId);
        return unidade
          ? { ok: true, data: ficha(unidade) }
          : recusar(FRASES_EDICAO_PRODUTO.PRODUCT_NOT_FOUND, 'PRODUCT_NOT_FOUND');
      },
      salvar: async (productId, entrada) => {
        const [unidade] = doProduto(productId);
        if (!unidade) return recusar(FRASES_EDICAO_PRODUTO.PRODUCT_NOT_FOUND, 'PRODUCT_NOT_FOUND');
        const { cost, fiscal, fractionalSale, fractionalOwn, price } = entrada;
        // Compares with the price that ficha showed, and must do so before the row is changed.
        const mudou = price !== (unidade.catalogPrice ?? unidade.preco);
        const donos = entrada.presentations.map(a => a.code && doCodigo(a.code.value));
        // A code that already belongs to this same product is no conflict, so a sheet can be saved
        // again with its codes unchanged.
        const outro = donos.find(p => p && p.productId !== productId);
        if (outro) return emUso(outro, FRASES_EDICAO_PRODUTO.CODE_IN_USE);

        unidade.descricao = entrada.description;
        unidade.unidade = entrada.baseUnit.toUpperCase();
        unidade.fracionado = fractionalSale;
        unidade.custo = cost;
        trocarPacotes(unidade, entrada.presentations);
        // Comes after the packages were replaced, so that clearing the price also reaches their
        // new rows. An unchanged price touches nothing.
        if (mudou && price) estoque.mudarPreco(productId, price);
        else if (mudou) for (const p of doProduto(productId)) Object.assign(p, { preco: null, catalogPrice: null });
        guardadas.set(productId, { fiscal, fractionalOwn });
        return { ok: true, data: null };
      },
      pedirAprovacao,
    },

    estoque: {
      ajustar: async (productId, { mode, quantity }) => {
        const antes = saldos.get(productId) ?? '0';
        const depois = String(saldoDepois(antes, mode, quantity));
        // Compared as numbers, so that "10.0" and "10" count as the same balance. Setting 10 where
        // 10 already stands is refused and writes nothing.
        if (Number(antes) === Number(depois)) return recusar(FRASES_ESTOQUE.NO_CHANGE, 'NO_CHANGE');
        saldos.set(productId, depois);
        return { ok: true, data: { antes, depois, unidade: doProduto(productId)[0]?.unidade ?? 'UN' } };
      },
      pedirAprovacao,
    },
  };
};
