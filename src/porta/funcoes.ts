import type { CaixaComSangria, Modulo, PainelDoDia, Pessoa } from './contrato';

export type ModoDaSangria = 'VALORES' | 'PERCENTUAL' | 'NAO';
/** What the person's app profile switches on and off. A function that is absent is on; without a profile all are on. */
export type FuncoesDoApp = { [chave: string]: boolean | ModoDaSangria } & { sangria?: ModoDaSangria };

/** Somebody with an app profile. Where there is no person, everything is on. */
type ComFuncoes = Pick<Pessoa, 'funcoes'> | null | undefined;

/** The store's refusal of a call to a switched-off function. */
export const MOTIVO_FUNCAO_DESLIGADA = 'APP_FUNCTION_OFF';
export const FRASE_FUNCAO_DESLIGADA = 'Seu perfil não tem esta função no App.';

/** From this percentage of its limit a register asks for attention; from the next, for the withdrawal. */
export const SANGRIA_ATENCAO_PCT = 95;
export const SANGRIA_FAZER_PCT = 100;

/** The function by which a profile switches each module off. A module without one always stays. */
export const FUNCAO_DO_MODULO: Readonly<Partial<Record<Modulo, string>>> = {
  VENDEDOR: 'vender',
  APROVAR: 'aprovar',
  ALERTAS: 'alertas.ver',
  PDV: 'mais.vendas',
  CLIENTES: 'mais.clientes',
  ESTOQUE: 'mais.estoque',
  PRODUTOS: 'mais.produtos',
  FINANCEIRO: 'mais.financeiro',
  CONTAS_PAGAR: 'mais.contasPagar',
  PEDIDO_COMPRAS: 'mais.pedidosCompras',
  INVENTARIO: 'mais.inventario',
  COBRANCA: 'cobrador',
  ENTREGAS: 'entregador',
};

export const FUNCAO_DO_RELATORIO: Readonly<Record<string, string>> = {
  resumo: 'rel.resumo',
  caixa: 'inicio.caixas',
  vendas: 'rel.vendas',
  estoque: 'rel.estoque',
  fluxo: 'rel.fluxoCaixa',
  kardex: 'mais.kardex',
};

/**
 * The reports that make up the reports module. The live registers (`caixa`) are a report too, but a person with no
 * other one has no reports module.
 */
const RELATORIOS_DO_MODULO = ['resumo', 'vendas', 'estoque', 'fluxo', 'kardex'];

const ehModo = (valor: unknown): valor is ModoDaSangria =>
  valor === 'VALORES' || valor === 'PERCENTUAL' || valor === 'NAO';

/** Reads the functions of an app profile. What is not well formed is left out, and so counts as on. */
export const lerFuncoes = (valor: unknown): FuncoesDoApp | undefined => {
  if (typeof valor !== 'object' || !valor || Array.isArray(valor)) return undefined;
  const funcoes: FuncoesDoApp = {};
  for (const [chave, v] of Object.entries(valor)) {
    if (chave === 'sangria') {
      if (ehModo(v)) funcoes.sangria = v;
    } else if (typeof v === 'boolean') funcoes[chave] = v;
  }
  return funcoes;
};

export const funcaoLigada = (pessoa: ComFuncoes, chave: string): boolean => pessoa?.funcoes?.[chave] !== false;

export const relatorioLigado = (pessoa: ComFuncoes, id: string): boolean => {
  const chave = FUNCAO_DO_RELATORIO[id];
  return !chave || funcaoLigada(pessoa, chave);
};

export const modoSangria = (pessoa: ComFuncoes): ModoDaSangria => pessoa?.funcoes?.sangria ?? 'VALORES';

/** The person as the screens use it: without the modules that the profile switches off. */
export const pessoaComFuncoes = (pessoa: Pessoa): Pessoa => {
  const modulos = pessoa.modulos.filter(modulo => {
    if (modulo === 'RELATORIOS') return RELATORIOS_DO_MODULO.some(id => relatorioLigado(pessoa, id));
    const chave = FUNCAO_DO_MODULO[modulo];
    return !chave || funcaoLigada(pessoa, chave);
  });
  return modulos.length === pessoa.modulos.length ? pessoa : { ...pessoa, modulos };
};

// ---- what Home, the tab bar and the scanner show ----

export interface InicioVisivel {
  valores: boolean;
  qtdVendas: boolean;
  caixas: boolean;
  alertas: boolean;
  sangria: ModoDaSangria;
  /** The summary of a register shows its money, so it needs `caixas` and `valores`. */
  resumoCaixa: boolean;
}
export const visaoInicio = (pessoa: ComFuncoes): InicioVisivel => {
  const valores = funcaoLigada(pessoa, 'inicio.valores');
  const caixas = funcaoLigada(pessoa, 'inicio.caixas');
  return {
    valores,
    qtdVendas: funcaoLigada(pessoa, 'inicio.qtdVendas'),
    caixas,
    alertas: funcaoLigada(pessoa, 'alertas.ver'),
    sangria: modoSangria(pessoa),
    resumoCaixa: valores && caixas,
  };
};
export const INICIO_COMPLETO = visaoInicio(null);

export const inicioRestrito = (pessoa: ComFuncoes): boolean => {
  const v = visaoInicio(pessoa);
  return !v.valores || !v.qtdVendas || !v.caixas || v.sangria !== 'VALORES';
};

export interface FuncoesDoScanner {
  contagem: boolean;
  precos: boolean;
}
export const funcoesDoScanner = (pessoa: ComFuncoes): FuncoesDoScanner => ({
  contagem: funcaoLigada(pessoa, 'scanner.contar'),
  precos: funcaoLigada(pessoa, 'precificar'),
});

export interface BarraVisivel {
  vender: boolean;
  aprovar: boolean;
  scanner: boolean;
}
export const visaoBarra = (pessoa: ComFuncoes): BarraVisivel => {
  const vender = funcaoLigada(pessoa, 'vender');
  const { contagem, precos } = funcoesDoScanner(pessoa);
  // While selling, the scanner reads codes into the quote.
  return { vender, aprovar: funcaoLigada(pessoa, 'aprovar'), scanner: contagem || precos || vender };
};
export const BARRA_COMPLETA = visaoBarra(null);

// ---- withdrawals ----

export const pctDaSangria = ({ sangria, sangriaPct }: Pick<CaixaComSangria, 'sangria' | 'sangriaPct'>) => {
  const pct = sangriaPct ?? sangria?.pct;
  return typeof pct === 'number' && Number.isFinite(pct) ? pct : null;
};

export const nivelDaSangria = (pct: number): 'normal' | 'atencao' | 'fazer' =>
  pct >= SANGRIA_FAZER_PCT ? 'fazer' : pct >= SANGRIA_ATENCAO_PCT ? 'atencao' : 'normal';

/** A person without the live registers still gets the list of those that need a withdrawal. */
export const caixasDaSangria = (
  painel: Pick<PainelDoDia, 'caixas' | 'sangrias'> | null | undefined,
): readonly CaixaComSangria[] => (painel?.caixas.length ? painel.caixas : (painel?.sangrias ?? []));

export const sangriaPedeAviso = (caixa: CaixaComSangria, modo: ModoDaSangria): boolean => {
  if (modo === 'NAO' || caixa.estado === 'FECHADO') return false;
  const pct = modo === 'PERCENTUAL' ? pctDaSangria(caixa) : null;
  return pct === null ? !!caixa.sangria : pct >= SANGRIA_ATENCAO_PCT;
};
