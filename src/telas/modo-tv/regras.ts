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

const tem = (lojas: readonly LojaNaNuvem[], loja: LojaNaNuvem) => lojas.some(l => mesmaLoja(l, loja));
/** Also in their order, in which the TV shows them. */
const asMesmas = (a: readonly LojaNaNuvem[], b: readonly LojaNaNuvem[]) =>
  a.length === b.length && a.every((l, i) => mesmaLoja(l, b[i] ?? {}));

/** The stores that the TV will show, in their order there. */
export const escolhidas = ({ marcadas, lojas: { lista } }: EstadoModoTv): readonly LojaParaTv[] =>
  (lista && marcadas?.flatMap(m => lista.find(l => mesmaLoja(m, l)) ?? [])) ?? lista ?? [];

/** The TV shows already what was asked for. */
export const jaEstaAssim = (tv: TvLigada, { nome, lojas, modo, segundos, oculto }: LigacaoDaTv): boolean =>
  tv.nome === nome && tv.modo === modo && tv.segundos === segundos && tv.oculto === oculto && asMesmas(tv.lojas, lojas);

/** What the person has not changed on the TV being edited follows the cloud: somebody else may have. */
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
