/*
 * Holds the rules of the registration form without drawing anything or asking the store: it starts
 * a form, tells what is wrong at a step and converts the typed text into what is sent. Fields stay
 * as typed until that conversion. Only completarPreco writes to the form, and it has to run before
 * step 1 is checked, or an empty price with a good cost and markup is refused. The check of the
 * first stock and the stock that is sent come from the same function, so they cannot disagree.
 */
import { CODIGO_ACEITO, LEITURA_RECUSADA } from '../../kit/codigos';
import { campoDinheiro } from '../../kit/dinheiro';
import { pontoAmbiguo, pontoConfunde } from '../../kit/quantidade';
import { soDigitos } from '../../kit/so-digitos';
import { UNIDADES_APP_PADRAO } from '../../kit/unidades';
import { dinheiroDoCadastro, fatorContrato, fracionada, precoPeloMarkup, quantidadeAjuste } from './campos';
import type { AreaInicial, RascunhoDoCadastro } from './contrato';
import type { Cadastro, CamposDoCadastro, Falta } from './estado';

/**
 * The form compares a fault's sentence with this constant to place the message below the code, so
 * a copy with other wording would land at the end of the form.
 */
export const CODIGO_DE_ARQUIVADO =
  'Este código é de um produto arquivado (sem preço). Use outro código ou reative o produto na Dervona › Produtos › Arquivados.';

const rascunho = (codigo: string): CamposDoCadastro => ({
  codigo,
  descricao: '',
  unidade: 'UN',
  fracionar: '0',
  custo: '',
  markup: '40',
  preco: '',
  fardoNome: 'Fardo',
  fardoFator: '',
  fardoPreco: '',
  ncm: '',
  cest: '',
  origem: '',
  estoque: '',
  estoqueArea: '',
  estoqueCnpj: '',
});

/** The form for a new product. Without a code the person types it there. */
export const cadastroInicial = (codigo: string | null): Cadastro => ({
  passo: 1,
  campos: rascunho(codigo ?? ''),
  codigoFixo: codigo !== null,
  temFardo: false,
  unidades: UNIDADES_APP_PADRAO,
  areas: [],
  sugestao: null,
  skuPrevisto: undefined,
  dono: null,
  falta: null,
  ocupado: null,
  talvezFeito: false,
});

/**
 * The areas arrive after the form has opened, so the total can grow from 3 to 4 while the person
 * types; ask again instead of keeping the number.
 */
export const totalDePassos = ({ areas }: Cadastro): 3 | 4 => (areas.length ? 4 : 3);

// ---- the first stock ----

export const areaEscolhida = ({ areas, campos }: Cadastro): AreaInicial | undefined =>
  areas.find(a => a.stockLocationId === campos.estoqueArea) ?? areas[0];

/** The first stock to register with the product, or what is wrong with it. Null when there is none. */
const estoqueDoCadastro = (c: Cadastro): RascunhoDoCadastro['estoque'] | Falta => {
  const { campos, unidades } = c;
  const recusar = (campo: string, frase: string): Falta => ({ campo, frase });
  // An empty or unknown choice falls back to the first area. With no area at all, typed stock is
  // ignored.
  const area = areaEscolhida(c);
  if (!area || !campos.estoque.trim()) return null;
  // Comes before the conversion so that '1.000' gets a sentence about the point instead of being
  // read as one or as a thousand.
  if (pontoAmbiguo(campos.estoque)) return recusar('estoque', pontoConfunde(campos.estoque));
  const quantidade = quantidadeAjuste(campos.estoque, true);
  if (quantidade === null) return recusar('estoque', 'Estoque inicial inválido.');
  // Zero is settled before the CNPJ is looked up, so an area without one does not block a person
  // who registers no stock.
  if (Number(quantidade) === 0) return null;
  // The converted quantity uses a decimal point: '1,5' in UN is refused here, unless fracionar is
  // '1' or the unit itself takes fractions.
  if (quantidade.includes('.') && campos.fracionar !== '1' && !fracionada(unidades, campos.unidade))
    return recusar('estoque', `Produto em ${campos.unidade} não aceita estoque fracionado.`);
  const { establishments, stockLocationId } = area;
  // A CNPJ chosen for another area is not found in this one, and the first of this area takes its
  // place.
  const cnpj = establishments.find(e => e.fiscalEstablishmentId === campos.estoqueCnpj) ?? establishments[0];
  return cnpj
    ? { stockLocationId, fiscalEstablishmentId: cnpj.fiscalEstablishmentId, quantidade }
    : recusar('estoque', 'Seu usuário não tem CNPJ nesta loja para lançar o estoque inicial.');
};

// ---- what each step asks for ----

const faltaNosDados = ({ campos, codigoFixo, dono }: Cadastro): Falta | null => {
  const codigo = campos.codigo.trim();
  // A code that was handed to the form has no field to correct, so that fault names no campo.
  if (!CODIGO_ACEITO.test(codigo))
    return codigoFixo
      ? { frase: LEITURA_RECUSADA }
      : { campo: 'codigo', frase: 'Informe o código de barras ou o código interno do produto.' };
  if (campos.descricao.trim().length < 3) return { campo: 'descricao', frase: 'Dê uma descrição ao produto.' };
  // Undefined means text that is not an amount. An empty field is something else: an empty cost
  // passes, and an empty price is stopped by the comparison with zero.
  const [custo, preco] = [dinheiroDoCadastro(campos.custo), dinheiroDoCadastro(campos.preco)];
  if (custo === undefined) return { campo: 'custo', frase: 'Custo inválido.' };
  if (preco === undefined) return { campo: 'preco', frase: 'Preço de venda inválido.' };
  // The negated comparison also catches NaN and null, which a test for zero or less would not do
  // for NaN.
  if (!(Number(preco) > 0)) return { campo: 'preco', frase: 'Informe o preço de venda (ou o custo e o markup).' };
  // The store's answer counts only while the same code stands in the field, so an answer about an
  // earlier code cannot block the new one.
  return dono?.codigo === codigo ? dono.falta : null;
};

const faltaNoFardo = ({ campos, temFardo }: Cadastro): Falta | null => {
  if (!temFardo) return null;
  if (pontoAmbiguo(campos.fardoFator)) return { campo: 'fardoFator', frase: pontoConfunde(campos.fardoFator) };
  const frase = 'No fardo, diga quantas unidades e o preço.';
  // A factor that cannot be converted becomes an empty text and fails the pattern: '12' passes,
  // '12345' and '0,5' do not.
  if (!/^\d{1,4}$/.test(fatorContrato(campos.fardoFator) ?? '')) return { campo: 'fardoFator', frase };
  return Number(dinheiroDoCadastro(campos.fardoPreco)) > 0 ? null : { campo: 'fardoPreco', frase };
};

const faltaNoFiscal = ({ campos }: Cadastro): Falta | null => {
  // Only digits count, so '0901.21.00' passes with eight and '0901210' fails with seven.
  if (soDigitos(campos.ncm).length !== 8)
    return { campo: 'ncm', frase: 'O NCM tem 8 números. Sem o fiscal completo, o produto não vende (P5).' };
  return campos.origem ? null : { campo: 'origem', frase: 'Informe a origem da mercadoria.' };
};

const faltaNoEstoque = (c: Cadastro): Falta | null => {
  // Stock and fault share one return type; only the fault has a frase, and that tells them apart.
  const estoque = estoqueDoCadastro(c);
  return estoque && 'frase' in estoque ? estoque : null;
};

const POR_PASSO: Readonly<Record<Cadastro['passo'], (c: Cadastro) => Falta | null>> = {
  1: faltaNosDados,
  2: faltaNoFardo,
  3: faltaNoFiscal,
  4: faltaNoEstoque,
};

export const faltaNoPasso = (c: Cadastro): Falta | null => POR_PASSO[c.passo](c);

/** Fills in an empty price from the cost and the markup. */
export const completarPreco = ({ campos }: Cadastro): void => {
  // A typed price wins over the markup, and a blank markup leaves the price empty for the check to
  // report.
  if (campos.preco.trim() || !campos.markup.trim()) return;
  campos.preco = campoDinheiro(precoPeloMarkup(dinheiroDoCadastro(campos.custo), campos.markup));
};

/** The registration as it is sent to the store. Each step has checked its fields by then. */
export const lerCadastro = (c: Cadastro): RascunhoDoCadastro => {
  // The review on the last step calls this too, before that step is checked. Values that cannot be
  // read therefore become null or an empty text, and a first stock with a fault is left out.
  const { campos, temFardo, unidades } = c;
  const estoque = estoqueDoCadastro(c);
  return {
    codigo: campos.codigo.trim(),
    descricao: campos.descricao.trim(),
    unidade: campos.unidade,
    unidadeFracionada: fracionada(unidades, campos.unidade),
    fracionar: campos.fracionar === '1',
    custo: dinheiroDoCadastro(campos.custo) ?? null,
    preco: dinheiroDoCadastro(campos.preco) ?? '',
    fardo: temFardo
      ? {
          nome: campos.fardoNome.trim() || 'Fardo',
          fator: fatorContrato(campos.fardoFator) ?? '',
          preco: dinheiroDoCadastro(campos.fardoPreco) ?? '',
        }
      : null,
    ncm: soDigitos(campos.ncm),
    cest: soDigitos(campos.cest),
    origem: campos.origem,
    estoque: estoque && 'quantidade' in estoque ? estoque : null,
  };
};
