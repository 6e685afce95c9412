export interface Unidade {
  sigla: string;
  nome: string;
  /** Products in this unit may be sold in fractions of it. */
  fracionada: boolean;
}

/** The units of a store that sends no list of its own. */
export const UNIDADES_APP_PADRAO: readonly Unidade[] = [
  { sigla: 'UN', nome: 'Unidade', fracionada: false },
  { sigla: 'KG', nome: 'Quilo', fracionada: true },
  { sigla: 'CX', nome: 'Caixa', fracionada: false },
  { sigla: 'L', nome: 'Litro', fracionada: true },
  { sigla: 'M', nome: 'Metro', fracionada: true },
  { sigla: 'M2', nome: 'Metro quadrado', fracionada: true },
  { sigla: 'M3', nome: 'Metro cúbico', fracionada: true },
];
