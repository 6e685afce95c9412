import { compararNomes } from '../../kit/comparar-nomes';
import { campoDinheiro, dinheiroContrato } from '../../kit/dinheiro';
import { comVirgula, pontoAmbiguo, pontoConfunde } from '../../kit/quantidade';
import { soDigitos } from '../../kit/so-digitos';
import { UNIDADES_APP_PADRAO } from '../../kit/unidades';
import { reais } from '../../kit/visoes';
import type { ProdutoDaFoto } from '../../porta/produto';
import { fatorContrato, fracionada, markupDe, tipoDoCodigo } from './campos';
import type { ApresentacaoDaFicha, EntradaDaEdicao, FichaDoProduto } from './contrato';
import type { Apresentacao, CamposDaEdicao, Edicao, Falta } from './estado';

// ---- from the sheet into the form ----

const camposDaFicha = (f: FichaDoProduto): CamposDaEdicao => {
  const unidade = f.baseUnit.toUpperCase();
  const deAntesDaMarca =
    f.fractionalSale && f.capabilitiesSource === 'PRODUCT' && !fracionada(UNIDADES_APP_PADRAO, unidade);
  return {
    descricao: f.description,
    unidade,
    fracionar: f.fractionalOwn || deAntesDaMarca ? '1' : '0',
    custo: campoDinheiro(f.cost),
    markup: markupDe(f.cost, f.price),
    preco: campoDinheiro(f.price),
    ncm: f.fiscal.ncm ?? '',
    cest: f.fiscal.cest ?? '',
    origem: f.fiscal.origin ?? '',
  };
};

const adicionais = ({ presentations }: FichaDoProduto) =>
  presentations.filter(a => a.kind === 'ADDITIONAL' && a.active);

type CamposDaApresentacao = Pick<Apresentacao, 'nome' | 'codigo' | 'fator' | 'preco'>;

const camposDaApresentacao = (a: ApresentacaoDaFicha): CamposDaApresentacao => ({
  nome: a.name,
  codigo: a.codes[0]?.value ?? '',
  fator: comVirgula(a.factor),
  preco: campoDinheiro(a.price),
});

const apresentacaoDaFicha = (a: ApresentacaoDaFicha, n: number): Apresentacao => {
  return { n, presentationId: a.presentationId, unidade: a.unit ?? '', ...camposDaApresentacao(a) };
};

export const edicaoDaFicha = (ficha: FichaDoProduto, approvalId?: string): Edicao => {
  const aps = adicionais(ficha).map(apresentacaoDaFicha);
  return {
    abertura: crypto.randomUUID(),
    ficha,
    campos: camposDaFicha(ficha),
    aps,
    numeradas: aps.length,
    unidades: UNIDADES_APP_PADRAO,
    approvalId,
    foto: null,
    enviada: null,
    fase: 'editar',
    lendo: null,
    falta: null,
  };
};

/** The barcode on a single unit of the product. */
export const codigoDaBase = ({ presentations }: FichaDoProduto) =>
  presentations.find(a => a.kind === 'BASE')?.codes[0] ?? null;

export const produtoDaFicha = (ficha: FichaDoProduto): ProdutoDaFoto => ({
  productId: ficha.productId,
  sku: ficha.sku.trim(),
  descricao: ficha.description,
  unidade: ficha.baseUnit.toUpperCase(),
  codigo: codigoDaBase(ficha)?.value ?? null,
});

export const novaApresentacao = (n: number): Apresentacao => {
  return { n, presentationId: null, unidade: 'cx', nome: '', codigo: '', fator: '', preco: '' };
};

// ---- the sheet read anew ----

const CAMPOS = ['descricao', 'unidade', 'fracionar', 'custo', 'preco', 'ncm', 'cest', 'origem'] as const;
const DA_APRESENTACAO = ['nome', 'codigo', 'fator', 'preco'] as const;

/**
 * A field that the person has not changed takes the store's new value. After a save that got no answer, a field may
 * look unchanged because the person has changed it back: if that save had sent another value, the field stays.
 */
const seguir = <K extends string>(
  nomes: readonly K[],
  form: Record<K, string>,
  enviado: Record<K, string> | undefined,
  antes: Record<K, string>,
  agora: Record<K, string>,
) => {
  const mudou = (campos: Record<K, string>, nome: K) => campos[nome].trim() !== antes[nome].trim();
  for (const nome of nomes) if (!mudou(form, nome) && !mudou(enviado ?? antes, nome)) form[nome] = agora[nome];
};

/** Whether both are the same package of the product: by its code, which no other one has, or by name if it has none. */
const mesmoPacote = (a: CamposDaApresentacao, b: CamposDaApresentacao) =>
  a.codigo.trim() === b.codigo && (b.codigo !== '' || compararNomes(a.nome.trim(), b.nome) === 0);

/** What the person has not touched follows the store: somebody else may have changed it meanwhile. */
export const acompanharFicha = (e: Edicao, nova: FichaDoProduto): void => {
  const { campos, ficha, enviada } = e;
  const daquiEnviado = (n: number) => enviada?.aps.find(ap => ap.n === n);
  seguir(CAMPOS, campos, enviada?.campos, camposDaFicha(ficha), camposDaFicha(nova));
  campos.markup = markupDe(dinheiroContrato(campos.custo), dinheiroContrato(campos.preco));

  const antes = new Map(adicionais(ficha).map(a => [a.presentationId, camposDaApresentacao(a)]));
  const agora = new Map(adicionais(nova).map(a => [a.presentationId, a]));
  e.aps = e.aps.filter(ap => {
    const aberta = antes.get(ap.presentationId ?? '');
    const naLoja = agora.get(ap.presentationId ?? '');
    if (aberta && naLoja) seguir(DA_APRESENTACAO, ap, daquiEnviado(ap.n), aberta, camposDaApresentacao(naLoja));
    // Somebody else has taken this package off, so it goes here too. If the person has edited it, it stays: the store
    // will refuse it and say why.
    return !aberta || naLoja || DA_APRESENTACAO.some(nome => ap[nome] !== aberta[nome]);
  });
  for (const [id, a] of agora) {
    if (antes.has(id)) continue;
    // A package that is new in this form may be in the store already, from a save that got no answer. It gets its id
    // here, or the next save would add it a second time.
    const aMesma = (ap: Apresentacao) => ap.presentationId === null && mesmoPacote(ap, camposDaApresentacao(a));
    const daqui = e.aps.find(aMesma);
    if (daqui) daqui.presentationId = id;
    // Otherwise somebody else has added it: show it. But if it was in that save, this person has removed it since.
    else if (!enviada?.aps.some(aMesma)) e.aps.push(apresentacaoDaFicha(a, e.numeradas++));
  }
  e.ficha = nova;
};

// ---- from the form to the store ----

/** An amount that was not changed goes back exactly as the store sent it. Undefined for a wrong amount. */
const dinheiroDe = (campo: string, daFicha: string | null) =>
  campo.trim() === campoDinheiro(daFicha) ? daFicha : dinheiroContrato(campo);

const codigoFiscal = (campo: string, daFicha: string | null) =>
  soDigitos(campo) === soDigitos(daFicha) ? daFicha : soDigitos(campo) || null;

/** Whether this product is marked as sold in fractions. With a unit that always is, as KG, it needs no mark. */
export const fracionarDaEdicao = ({ campos, unidades }: Edicao): boolean =>
  campos.fracionar === '1' && !fracionada(unidades, campos.unidade);

const fracoes = (e: Edicao): Pick<EntradaDaEdicao, 'fractionalSale' | 'fractionalOwn'> => {
  const { ficha, campos, unidades } = e;
  const antes = camposDaFicha(ficha);
  const mesmaUnidade = campos.unidade === antes.unidade;
  if (mesmaUnidade && campos.fracionar === antes.fracionar) {
    const { fractionalSale, fractionalOwn } = ficha;
    return { fractionalSale, ...(fractionalOwn !== undefined && { fractionalOwn }) };
  }
  const propria = fracionarDaEdicao(e);
  const listada = unidades.some(u => u.sigla === campos.unidade);
  const doGrupo = mesmaUnidade && !listada && ficha.fractionalSale && ficha.capabilitiesSource === 'GROUP';
  return {
    fractionalSale: propria || doGrupo || fracionada(unidades, campos.unidade),
    ...((propria || ficha.fractionalOwn) && { fractionalOwn: propria }),
  };
};

const FISCAIS = ['cfopOut', 'cfopIn', 'cstCsosn', 'pis', 'cofins', 'taxableUnit'];
/** Older stores do not have these tax fields, and refuse them: only those that the store sent go back. */
const FISCAIS_NOVOS = ['classTrib', 'zfmAlcEligibility', 'selectiveTax', 'amAgriculturalEdible', 'packageContent'];

const fiscal = ({ campos, ficha: { fiscal: f } }: Edicao): EntradaDaEdicao['fiscal'] => ({
  ncm: codigoFiscal(campos.ncm, f.ncm),
  cest: codigoFiscal(campos.cest, f.cest),
  origin: campos.origem || null,
  ...Object.fromEntries(FISCAIS.map(nome => [nome, f[nome] ?? null])),
  ...Object.fromEntries(FISCAIS_NOVOS.filter(nome => nome in f).map(nome => [nome, f[nome]])),
});

type Lida = { apresentacao: EntradaDaEdicao['presentations'][number] } | { falta: Falta };

const lerApresentacao = (ap: Apresentacao, ficha: FichaDoProduto): Lida => {
  const nome = ap.nome.trim();
  const codigo = ap.codigo.trim();
  const recusar = (campo: string, frase: string) => ({ falta: { campo: `ap-${campo}-${ap.n}`, frase } });
  if (!nome) return recusar('nome', 'Dê um nome a cada apresentação (ex.: CX 12).');
  if (pontoAmbiguo(ap.fator)) return recusar('fator', pontoConfunde(ap.fator));
  const factor = fatorContrato(ap.fator);
  if (!factor) return recusar('fator', `Fator da apresentação "${nome}" inválido.`);
  const antes = ficha.presentations.find(a => a.presentationId === ap.presentationId);
  const price = dinheiroDe(ap.preco, antes?.price ?? null);
  if (price === undefined) return recusar('preco', `Preço da apresentação "${nome}" inválido.`);
  return {
    apresentacao: {
      presentationId: ap.presentationId,
      name: nome,
      unit: ap.unidade || 'cx',
      factor,
      code: codigo ? { type: tipoDoCodigo(codigo), value: codigo } : null,
      price,
    },
  };
};

/** What is to be saved, or the first thing that is wrong. */
export const entradaDaEdicao = (e: Edicao): { entrada: EntradaDaEdicao } | { falta: Falta } => {
  const { campos, ficha } = e;
  const description = campos.descricao === ficha.description ? ficha.description : campos.descricao.trim();
  if (!description.trim()) return { falta: { campo: 'descricao', frase: 'Escreva a descrição do produto.' } };
  const price = dinheiroDe(campos.preco, ficha.price);
  if (price === undefined) return { falta: { campo: 'preco', frase: 'Preço de venda inválido.' } };
  const cost = dinheiroDe(campos.custo, ficha.cost);
  if (cost === undefined) return { falta: { campo: 'custo', frase: 'Custo inválido.' } };

  const presentations: EntradaDaEdicao['presentations'] = [];
  for (const ap of e.aps) {
    const lida = lerApresentacao(ap, ficha);
    if ('falta' in lida) return lida;
    presentations.push(lida.apresentacao);
  }
  const codigo = codigoDaBase(ficha);
  const mesmaUnidade = campos.unidade.toLowerCase() === ficha.baseUnit.toLowerCase();
  return {
    entrada: {
      description,
      shortDescription: ficha.shortDescription,
      baseUnit: mesmaUnidade ? ficha.baseUnit : campos.unidade.toLowerCase(),
      ...fracoes(e),
      group: ficha.group,
      brand: ficha.brand,
      mainCode: codigo ?? null,
      price,
      cost,
      fiscal: fiscal(e),
      traceability: ficha.traceability,
      presentations,
      initialStock: null,
    },
  };
};

// ---- what the person reads before saving ----

export interface Troca {
  /** The name of the field, needed where one line lists several changes of a package. */
  campo?: string;
  antes: string;
  agora: string;
}
/** A line of the review. */
export interface Mudanca {
  oQue: string;
  trocas?: readonly Troca[];
  texto?: string;
}

const ouTraco = (texto: string | null | undefined) => texto || '—';
const emReais = (campo: string) => (campo.trim() ? reais(dinheiroContrato(campo) ?? '0') : '—');

const DAQUI_PRA_FRENTE = ' — a unidade muda daqui pra frente; vendas e estoque antigos ficam como estão';

const mudancasDaApresentacao = (ap: Apresentacao, antes: CamposDaApresentacao | undefined): Mudanca[] => {
  const { nome, fator, codigo, preco } = ap;
  if (!antes) {
    const texto = `${nome.trim()} · fator ${fator.trim()} · ${codigo.trim() || 'sem código'} · ${emReais(preco)}`;
    return [{ oQue: 'Nova', texto }];
  }
  const trocas = [
    { campo: 'nome', antes: antes.nome, agora: nome.trim() },
    { campo: 'código', antes: ouTraco(antes.codigo), agora: ouTraco(codigo.trim()) },
    { campo: 'fator', antes: antes.fator, agora: fator.trim() },
    { campo: 'preço', antes: emReais(antes.preco), agora: emReais(preco) },
  ].filter(t => t.antes !== t.agora);
  return trocas.length ? [{ oQue: antes.nome, trocas }] : [];
};

export const mudancasDaEdicao = (e: Edicao): Mudanca[] => {
  const { campos, ficha, aps } = e;
  const antes = camposDaFicha(ficha);
  const mudanca = (oQue: string, de: string, para: string, texto = ''): Mudanca[] =>
    de === para ? [] : [{ oQue, trocas: [{ antes: de, agora: para }], texto }];
  const abertura = new Map(adicionais(ficha).map(a => [a.presentationId, camposDaApresentacao(a)]));
  const ficaram = new Set(aps.map(ap => ap.presentationId));
  // With a unit that is always sold in fractions, as KG, the mark changes nothing.
  const mudaVenda = campos.fracionar !== antes.fracionar && !fracionada(e.unidades, campos.unidade);

  return [
    ...mudanca('Descrição', ficha.description.trim(), campos.descricao.trim()),
    ...mudanca('Unidade', antes.unidade, campos.unidade, ficha.hasMovement === false ? '' : DAQUI_PRA_FRENTE),
    ...(mudaVenda
      ? campos.fracionar === '1'
        ? mudanca('Venda', 'inteiro', 'fraciona (o caixa aceita 0,5)')
        : mudanca('Venda', 'fraciona', 'inteiro')
      : []),
    ...mudanca('Custo', emReais(antes.custo), emReais(campos.custo)),
    ...mudanca('Preço', emReais(antes.preco), emReais(campos.preco)),
    ...mudanca('NCM', ouTraco(soDigitos(antes.ncm)), ouTraco(soDigitos(campos.ncm))),
    ...mudanca('CEST', ouTraco(soDigitos(antes.cest)), ouTraco(soDigitos(campos.cest))),
    ...mudanca('Origem', ouTraco(antes.origem), ouTraco(campos.origem)),
    ...aps.flatMap(ap => mudancasDaApresentacao(ap, abertura.get(ap.presentationId ?? ''))),
    ...[...abertura].filter(([id]) => !ficaram.has(id)).map(([, { nome }]) => ({ oQue: 'Sai', texto: nome })),
  ];
};
