export interface Setor {
  id: string;
  nome: string;
  detalhe: string;
  situacao: 'LIVRE' | 'CONTANDO' | 'ENCERRADO' | 'RECONTAGEM';
  countId?: string;
}

export type TelaDoEstoque = { t: 'setores'; lista: Setor[] | null } | { t: 'etiquetas' };
export type FolhaDoEstoque = { t: 'scanner' };
