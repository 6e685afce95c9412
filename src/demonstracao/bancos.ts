/** Where the demo's customers get their wages. */
export const BANCOS_DEMO = [
  { id: 'demo-bc-1', nome: 'Norteban', sigla: 'NB', cor: 'AMARELO' },
  { id: 'demo-bc-2', nome: 'Serrano', sigla: null, cor: 'VERMELHO' },
  { id: 'demo-bc-3', nome: 'Ribeira', sigla: null, cor: 'AZUL' },
  { id: 'outros', nome: 'Outros', sigla: null, cor: 'CINZA' },
] as const;
