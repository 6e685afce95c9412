import type { Modulo } from '../porta/contrato';
import { funcaoLigada } from '../porta/funcoes';
import type { Casca } from './casca';
import type { Aba } from './contrato';
import { perfilSomenteCobranca, perfilSomenteEntregas } from './perfis';

// Who may see what. Asked at each use and never kept: the store may change a profile while the app is open.

export const ligada = (c: Casca, chave: string) => funcaoLigada(c.estado.pessoa, chave);

/** A tab that is switched off for the person does not exist. */
export const temAba = (c: Casca, aba: Aba) => (aba !== 'vender' && aba !== 'aprovar') || ligada(c, aba);

export const temModulo = (c: Casca, modulo: string) => c.estado.pessoa?.modulos.some(m => m === modulo) ?? false;

/** Rules in the form that the tables of screens and sheets take for `quem`. */
export const tem = (modulo: Modulo) => (c: Casca) => temModulo(c, modulo);
export const comFuncao = (chave: string) => (c: Casca) => ligada(c, chave);

export const somenteEntrega = (c: Casca) =>
  perfilSomenteEntregas(c.estado.pessoa) ||
  (c.opcoes.demonstracao === true && c.opcoes.demonstracaoEntregador === true);

export const somenteCobranca = (c: Casca) => !somenteEntrega(c) && perfilSomenteCobranca(c.estado.pessoa);

/** Street profiles have screens of their own; none of the shell's polls serves them. */
export const perfilDaRua = (c: Casca) => (somenteEntrega(c) ? 'entrega' : somenteCobranca(c) ? 'cobranca' : null);

export const podeCred = (c: Casca) => c.dentro?.controles.crediario !== undefined && temModulo(c, 'FINANCEIRO');

export const podeEtiquetas = (c: Casca) =>
  c.dentro?.controles.etiquetas !== undefined &&
  (c.estado.pessoa?.precificar?.canPrice === true || c.estado.pessoa?.scanner?.manage === true) &&
  ligada(c, 'etiquetas');

export const podePrecificar = (c: Casca) =>
  c.dentro?.controles.precificar !== undefined &&
  c.estado.pessoa?.precificar?.canPrice === true &&
  ligada(c, 'precificarNota');

/** The list of purchases is for people who price what was bought. */
export const podeCompras = (c: Casca) => c.dentro?.controles.compras !== undefined && podePrecificar(c);

/** The scanner and the inventory's tile both lead to a count, and each has its own switch: one of them is enough. */
export const podeContar = (c: Casca) => ligada(c, 'scanner.contar') || temModulo(c, 'INVENTARIO');

export const podeProdutosTabela = (c: Casca) => c.dentro?.controles.catalogo !== undefined && temModulo(c, 'PRODUTOS');

export const podeCriarPromocao = (c: Casca) =>
  c.dentro?.controles.promocoes !== undefined &&
  c.estado.pessoa?.promocoes?.canCreate === true &&
  ligada(c, 'promocoes');

export const podeVideoOfertas = (c: Casca) => c.dentro?.controles.video !== undefined && podeCriarPromocao(c);

export const podeAssistente = (c: Casca) =>
  c.dentro?.controles.assistente !== undefined && c.estado.pessoa?.assistente === true && !perfilDaRua(c);

export const podeModoTv = (c: Casca) =>
  c.dentro?.controles.modoTv !== undefined && c.estado.pessoa?.assistente === true;

export const podeVender = (c: Casca) => c.dentro?.controles.vender !== undefined && temModulo(c, 'VENDEDOR');

const podeRelatorio = (controle: 'fluxo' | 'kardex' | 'resumo', chave: string) => (c: Casca) =>
  c.dentro?.controles[controle] !== undefined && temModulo(c, 'RELATORIOS') && ligada(c, chave);
export const podeFluxo = podeRelatorio('fluxo', 'rel.fluxoCaixa');
export const podeKardex = podeRelatorio('kardex', 'mais.kardex');
export const podeResumo = podeRelatorio('resumo', 'rel.resumo');

/** The only way to "Abastecimento" is a button on the sheet "Minhas lojas": so both must be switched on. */
export const podeAbastecimento = (c: Casca) => ligada(c, 'lojas.minhas') && ligada(c, 'lojas.abastecimento');

export const numeroAprovar = (c: Casca) =>
  c.dentro ? c.dentro.controles.aprovar.numero() + c.dentro.controles.ajudas.numero() : 0;
