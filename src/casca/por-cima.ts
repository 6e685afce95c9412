import { naoDeu } from '../kit/aviso';
import { envioNaoConfirmado, recusaNaoVista } from '../kit/em-curso';
import type { Casca } from './casca';
import type { EstadoDoControle, Lugar } from './contrato';
import { folhaEscreve } from './estado';

// A register's request, or its call for help, opens over whatever the person is doing, and leads back there.

/** The request or call for help that is open; null if there is none. */
export const porCima = ({ sub }: Lugar) => (sub && 'sobre' in sub ? sub : null);

export const abrirPorCima = (estado: EstadoDoControle, t: 'pedido' | 'ajudas', id: string) => {
  estado.toast = null;
  // The request is open already: its notice was tapped once more.
  if (porCima(estado)?.id === id) return;
  // "Aprovado" would seem to be said of this request.
  estado.aviso = null;
  const { aba, sub, folha } = estado;
  estado.aba = 'aprovar';
  estado.sub = { t, id, sobre: { aba, sub, folha } };
  estado.folha = null;
};

/**
 * The register has its answer, so its request closes. If another request was opened over it, the person no longer comes
 * back to this one from there.
 */
export const fecharPedido = (lugar: Lugar, id: string) => {
  const { folha } = lugar;
  if (folha && 'pedido' in folha && folha.id === id) lugar.folha = null;
  const pedido = porCima(lugar);
  if (!pedido) return;
  fecharPedido(pedido.sobre, id);
  if (pedido.id === id && !lugar.folha) Object.assign(lugar, pedido.sobre);
};

/**
 * What the features take to be open: what lies below the register's request, as long as the person does nothing else
 * over that request.
 */
export const ondeTrabalha = (lugar: Lugar): Lugar => {
  const pedido = porCima(lugar);
  return pedido && !pedido.parado ? ondeTrabalha(pedido.sobre) : lugar;
};

export const sobreTrabalho = ({ estado }: Casca) => ondeTrabalha(estado) !== estado;

/**
 * The person opens something else over the request, as the bell. From now on the features see what is really open, or
 * the bell would not see its own sheet.
 */
export const pararTrabalho = (c: Casca) => {
  const pedido = sobreTrabalho(c) && porCima(c.estado);
  if (!pedido) return;
  // From now on the answer to a write finds its sheet closed, and is told in the status line: left open, the sheet
  // would say "Gravando…" for ever.
  if (folhaEscreve(c)) ondeTrabalha(c.estado).folha = null;
  pedido.parado = true;
  // What has failed below the request is told there, but the person may never come back to it. Say it once this tap is
  // through, for the tap itself may clear the status line.
  const recusa = recusaNaoVista();
  if (!recusa) return;
  setTimeout(() => {
    c.estado.aviso ??= naoDeu(envioNaoConfirmado(recusa));
    c.desenhar();
  });
};

/**
 * The state as the features see it. To them their screen and sheet are open also while a request lies over these: so a
 * list that is loading arrives, and a sheet closes once it is saved.
 */
export const estadoDoTrabalho = <E extends Lugar>(estado: E): E => {
  const dono = (nome: string | symbol) => {
    const lugar = ondeTrabalha(estado);
    return nome in lugar ? lugar : estado;
  };
  return new Proxy(estado, {
    get: (_, nome) => Reflect.get(dono(nome), nome),
    set: (_, nome, valor) => Reflect.set(dono(nome), nome, valor),
  });
};
