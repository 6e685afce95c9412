import { FalhaDaLoja } from './resultado';

const NA_ATUALIZACAO = 'Esta tela chega com a atualização do servidor da loja (R82).';

/** For the route that a whole screen needs: where an older store does not have it, the person reads when it comes. */
export const daTelaNova = <T>(leitura: Promise<T>): Promise<T> =>
  leitura.catch(falha => {
    const semRota = falha instanceof FalhaDaLoja && falha.reason === 'ROUTE_NOT_ALLOWED';
    throw semRota ? new FalhaDaLoja(NA_ATUALIZACAO, falha.status, falha.reason) : falha;
  });
