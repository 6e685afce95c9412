import { naoVisto } from '../kit/em-curso';
import type { Casca } from './casca';
import type { EstadoDoControle, FolhaAberta, Lugar } from './contrato';

// A register's request, or its call for help, opens over whatever the person is doing, and leads back there.

/** The request or call for help that is open; null if there is none. */
export const porCima = ({ sub }: Lugar) => (sub && 'sobre' in sub ? sub : null);

export const abrirPorCima = (estado: EstadoDoControle, t: 'pedido' | 'ajudas', id: string) => {
  estado.toast = null;
  // The request is open already: its notice was tapped once more.
  if (porCima(estado)?.id === id) return;
  // The status line still tells of what was done before: "Aprovado" there would seem to be said of this request.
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

/** What lies below the register's request. To the features it is open: what is under way there goes on. */
export const ondeTrabalha = (lugar: Lugar): Lugar => {
  const pedido = porCima(lugar);
  return pedido ? ondeTrabalha(pedido.sobre) : lugar;
};

const DO_SINO = ['sino', 'sino-det', 'alertas'] as const satisfies readonly FolhaAberta['t'][];
const noSino = ({ folha }: Lugar) => DO_SINO.some(t => t === folha?.t);
/** The sheets that open over any work and say nothing of it. */
const SOBRE_TUDO: readonly (FolhaAberta['t'] | undefined)[] = [...DO_SINO, 'sair', 'lojas', 'lojas-seletor'];

/** Whether something lies over the person's work, so that they don't see what it has to tell. */
export const coberto = (lugar: Lugar) => porCima(lugar) !== null || SOBRE_TUDO.includes(lugar.folha?.t);

/**
 * The person goes elsewhere: a register's request closes first, so that they leave from their work, as from any screen.
 * The sheet that lay over the request stays for the tap itself: "Ver o caixa" reads from it which register it is.
 */
export const deixar = (c: Casca) => {
  const { estado } = c;
  if (!coberto(estado)) return;
  // The bell empties the status line as it opens, and hides it: what stands there by now nobody has read.
  const aviso = naoVisto() ?? (noSino(estado) ? estado.aviso : null);
  const trabalho = ondeTrabalha(estado);
  Object.assign(estado, trabalho, { folha: estado.folha ?? trabalho.folha });
  if (!aviso) return;
  // Say it once this tap is through, for the tap itself may clear the status line or write there which code was read.
  setTimeout(() => {
    estado.aviso = aviso;
    c.desenhar();
  });
};

/** The shell's state, with screen and sheet from where the feature has them. */
const vistoDe = <E extends Lugar>(estado: E, onde: (nome: string | symbol) => Lugar): E => {
  const dono = (nome: string | symbol) => {
    const lugar = onde(nome);
    return nome in lugar ? lugar : estado;
  };
  return new Proxy(estado, {
    get: (_, nome) => Reflect.get(dono(nome), nome),
    set: (_, nome, valor) => Reflect.set(dono(nome), nome, valor),
  });
};

/**
 * The state as the features see it. To them their screen and sheet are open also while a request lies over these: so a
 * list that is loading arrives, and a sheet closes once it is saved.
 */
export const estadoDoTrabalho = <E extends Lugar>(estado: E): E => vistoDe(estado, () => ondeTrabalha(estado));

/** Where the bell's sheet is: over a register's request, or below it. */
const ondeOSino = (lugar: Lugar): Lugar | null => {
  if (noSino(lugar)) return lugar;
  const pedido = porCima(lugar);
  return pedido && ondeOSino(pedido.sobre);
};

/** The state as the bell sees it: of all features it alone opens its sheet over a register's request too. */
export const estadoDoSino = <E extends Lugar>(estado: E): E =>
  vistoDe(estado, nome => (nome === 'folha' ? (ondeOSino(estado) ?? estado) : ondeTrabalha(estado)));
