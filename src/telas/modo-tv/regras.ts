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

/** The six characters of a TV's code, from what was typed by hand or from the whole text of its QR. */
export const codigoDoTexto = (texto: string): string =>
  (qrDeTv(texto) ? texto.trim().slice(PREFIXO_QR_TV.length) : texto)
    .toUpperCase()
    .replace(/[^A-Z0-9]/g, '')
    .slice(0, CODIGO_TV_TAMANHO);

/** The stores that a TV can show. Those that are linked in the older way name no site, so no TV can. */
export const lojasDaTv = (lojas: readonly LojaPareada[]): LojaParaTv[] =>
  lojas.flatMap(({ id, nome, online, legado, physicalSiteId, storeNodeId }) =>
    !legado && physicalSiteId && storeNodeId ? { id, nome, online, physicalSiteId, storeNodeId } : [],
  );

export const mesmaLoja = (a: LojaNaNuvem, b: Partial<LojaNaNuvem>): boolean =>
  a.physicalSiteId === b.physicalSiteId && a.storeNodeId === b.storeNodeId;

const tem = (lojas: readonly LojaNaNuvem[], loja: LojaNaNuvem) => lojas.some(l => mesmaLoja(l, loja));
/** Whether both lists have the same stores in the same order, for that is the order on the TV. */
const asMesmas = (a: readonly LojaNaNuvem[], b: readonly LojaNaNuvem[]) =>
  a.length === b.length && a.every((l, i) => mesmaLoja(l, b[i] ?? {}));

/** The stores that the TV will show, in their order there. */
export const escolhidas = ({ marcadas, lojas: { lista } }: EstadoModoTv): readonly LojaParaTv[] =>
  (lista && marcadas?.flatMap(m => lista.find(l => mesmaLoja(m, l)) ?? [])) ?? lista ?? [];

/** Whether the TV already shows what is asked for. */
export const jaEstaAssim = (tv: TvLigada, { nome, lojas, modo, segundos, oculto }: LigacaoDaTv): boolean =>
  tv.nome === nome && tv.modo === modo && tv.segundos === segundos && tv.oculto === oculto && asMesmas(tv.lojas, lojas);

/**
 * While a TV is edited, whatever the person has not changed there follows the cloud: somebody else may have changed it.
 */
export const acompanhar = (e: EstadoModoTv, editada: { tv: TvLigada }, tvs: readonly TvLigada[]): void => {
  const antes = editada.tv;
  const agora = tvs.find(({ tvId }) => tvId === antes.tvId);
  if (!agora) return;
  if (e.nome === antes.nome) e.nome = agora.nome;
  if (e.modo === antes.modo) e.modo = agora.modo;
  if (e.segundos === antes.segundos) e.segundos = agora.segundos;
  if (e.oculto === antes.oculto) e.oculto = agora.oculto;
  const minhas = e.marcadas ?? [];
  const deOutros = agora.lojas.filter(l => !tem(antes.lojas, l) && !tem(minhas, l));
  e.marcadas = asMesmas(minhas, antes.lojas)
    ? agora.lojas
    : [...minhas.filter(l => !tem(antes.lojas, l) || tem(agora.lojas, l)), ...deOutros];
  editada.tv = agora;
};
