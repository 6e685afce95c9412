/** The fictitious people and places that every part of the demo shares. */
export const LOJA_DEMO = 'Mercado Bom Preço';
export const UNIDADE_DEMO = 'Matriz';
export const DISTRIBUIDORA_DEMO = 'Distribuidora Serra Azul';

export const DONA_DEMO = 'Helena';
export const VENDEDOR_DEMO = 'Marina';
export const COBRADOR_DEMO = 'Otávio';
/** The customer who owes the most. */
export const DEVEDORA_DEMO = 'ANTÔNIA FERREIRA DA SILVA';
/** The cashiers of registers 001 to 006, in this order. */
export const OPERADORES_DEMO = ['Bruna', 'Caio', 'Davi', 'Elisa', 'Fábio', 'Gabi'] as const;
