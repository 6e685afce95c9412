import type { criarLojaLocal } from '../../loja-local/index';
import { cofreEmMemoria } from '../aparelho/cofre';
import { lerLinkDePareamento, type Registro } from '../aparelho/vinculos';
import { criarPortaNuvem } from './porta-nuvem';

/** The record of a device that is paired with a store. */
export const REGISTRO: Registro = {
  nuvem: 'https://nuvem.aruve.example',
  organizacao: 'org',
  deviceId: 'd1',
  loja: 'Centro',
  pessoa: 'Rita',
  pareadoEm: '2026-01-02T12:00:00.000Z',
};

type Loja = Pick<ReturnType<typeof criarLojaLocal>, 'fetch' | 'controle'>;

/** The same store, with all that it is asked in `pedidos`: a reading that was given up is aborted there. */
export const anotarPedidos = ({ fetch, controle }: Loja) => {
  const pedidos: Request[] = [];
  return {
    controle,
    pedidos,
    fetch: (pedido: Request) => {
      pedidos.push(pedido);
      return fetch(pedido);
    },
  };
};

/** The real port over a local store, on a device of this person's own: for tests of what people are told. */
export const entrarNaLoja = async ({ fetch, controle }: Loja, para: string) => {
  const porta = criarPortaNuvem({
    cofre: cofreEmMemoria(),
    fetch: (url, pedido) => fetch(new Request(url, pedido)),
    tentativas: 0,
  });
  const link = lerLinkDePareamento(controle.convite({ para }));
  await porta.parear(link?.codigo ?? '', '', link);
  return porta;
};
