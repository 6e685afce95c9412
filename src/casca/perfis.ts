import type { Pessoa } from '../porta/contrato';

const somente = (p: Pessoa | null, precisa: string, aceita: readonly string[]) =>
  p?.modulos.some(m => m === precisa) === true && p.modulos.every(m => aceita.includes(m));

/** Street profiles: the app is their route or their round, and nothing else. */
export const perfilSomenteEntregas = (p: Pessoa | null) =>
  somente(p, 'ENTREGAS', ['ENTREGAS', 'COBRANCA', 'CLIENTES', 'ALERTAS']);

export const perfilSomenteCobranca = (p: Pessoa | null) => somente(p, 'COBRANCA', ['COBRANCA', 'CLIENTES', 'ALERTAS']);
