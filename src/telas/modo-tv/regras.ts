import type { LojaPareada } from '../../porta/contrato';
import {
  CODIGO_TV_TAMANHO,
  type LigacaoDaTv,
  type LojaNaNuvem,
  type LojaParaTv,
  PREFIXO_QR_TV,
  type TvLigada,
} from './contrato';
import type { EstadoModoTv } from './estado';

export const qrDeTv = (texto: string): boolean => texto.trim().toUpperCase().startsWith(PREFIXO_QR_TV);

/** However it came, typed by hand or as a TV's whole QR: the same six characters. */
export const codigoDoTexto = (texto: string): string =>
  (qrDeTv(texto) ? texto.trim().slice(PREFIXO_QR_TV.length) : texto)
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '')
    .slice(0, CODIGO_TV_TAMANHO);

/** A link of the older kind names no site: no TV can show that store. */
export const lojasDaTv = (lojas: readonly LojaPareada[]): LojaParaTv[] =>
  lojas.flatMap(({ id, nome, online, legado, physicalSiteId, storeNodeId }) =>
    !legado && physicalSiteId && storeNodeId ? { id, nome, online, physicalSiteId, storeNodeId } : [],
  );

export const mesmaLoja = (a: LojaNaNuvem, b: Partial<LojaNaNuvem>): boolean =>
  a.physicalSiteId === b.physicalSiteId && a.storeNodeId === b.storeNodeId;

/** The stores that the TV will show, in their order there. */
export const escolhidas = ({ marcadas, lojas: { lista } }: EstadoModoTv): readonly LojaParaTv[] =>
  (lista && marcadas?.flatMap(m => lista.find(l => mesmaLoja(m, l)) ?? [])) ?? lista ?? [];

/** The TV shows already what was asked for. */
export const jaEstaAssim = (tv: TvLigada, { nome, lojas, modo, segundos, oculto }: LigacaoDaTv): boolean =>
  tv.nome === nome &&
  tv.modo === modo &&
  tv.segundos === segundos &&
  tv.oculto === oculto &&
  tv.lojas.length === lojas.length &&
  // The TV shows them in this order.
  lojas.every((l, i) => mesmaLoja(l, tv.lojas[i] ?? {}));
