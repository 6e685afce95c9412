import { ehObjeto, lerObjeto } from '../../kit/objeto';
import { lerOfertas, type OfertasDaTv } from './resposta';

/** The last good reading of the store's offers, and when it was made. */
export interface MemoriaDaTv {
  view: OfertasDaTv;
  /** When the reading was made, by the TV's clock. */
  lidoTv: number;
  /**
   * What has to be added to the TV's clock to get the cloud's. Whether an offer holds goes by the cloud's time, for a
   * TV's clock may be wrong.
   */
  diferenca: number;
}

export const LIMITES_OFERTAS = {
  /** How long after a reading its prices may be shown. */
  offlineMaxMs: 2 * 3_600_000,
  pollMs: 30_000,
  erroMs: 10_000,
} as const;

/**
 * Whether the prices of a reading may still be shown. Its age goes by the TV's clock, which goes on while the TV is
 * off. If that clock was set back, nobody knows the age, and no price is shown.
 */
export const podeMostrarPreco = (
  lidoTv: number,
  agoraTv: number,
  maxMs: number = LIMITES_OFERTAS.offlineMaxMs,
): boolean => agoraTv >= lidoTv - 5000 && agoraTv - lidoTv <= maxMs;

/**
 * Gives a reading its time on this TV's clock. An answer that the cloud had kept (`staleSince`) is as old as it says;
 * if that cannot be read, it is too old for prices. `serverTime` tells how wrong the TV's clock is. In a kept answer it
 * may be old too: there the date of the HTTP answer (`data`) tells it, or the reading before, where the browser hides
 * that date.
 */
export const memorizar = (
  view: OfertasDaTv,
  agoraTv: number,
  data: string | null,
  antes: MemoriaDaTv | null,
): MemoriaDaTv => {
  const naNuvem = Date.parse((view.staleSince === null ? view.serverTime : data) ?? '');
  const diferenca = Number.isNaN(naNuvem) ? (antes?.diferenca ?? 0) : naNuvem - agoraTv;
  if (view.staleSince === null) return { view, lidoTv: agoraTv, diferenca };
  const lido = Date.parse(view.staleSince) - diferenca;
  const velho = agoraTv - LIMITES_OFERTAS.offlineMaxMs - 1;
  return { view, lidoTv: Number.isNaN(lido) ? velho : Math.min(lido, agoraTv), diferenca };
};

const lidaNaNuvem = ({ staleSince, serverTime }: OfertasDaTv) => Date.parse(staleSince ?? serverTime ?? '');

/**
 * Whether `a` left the store later than `b`. An answer that the cloud had kept may be newer than the TV's own last one,
 * if the TV missed an answer in between.
 */
export const maisNova = (a: OfertasDaTv, b: OfertasDaTv): boolean => lidaNaNuvem(a) > lidaNaNuvem(b);

/** Writes a reading for the TV's storage. The answer is kept as it came: a newer page may read more of it. */
export const escreverMemoria = (resposta: unknown, { lidoTv, diferenca }: MemoriaDaTv): string =>
  JSON.stringify({ view: resposta, lidoTv, diferenca });

export const lerMemoria = (texto: string | null): MemoriaDaTv | null => {
  const guardado = lerObjeto(texto ?? '');
  const view = ehObjeto(guardado?.view) ? lerOfertas(guardado.view) : null;
  if (!view || typeof guardado?.lidoTv !== 'number' || typeof guardado.diferenca !== 'number') return null;
  return { view, lidoTv: guardado.lidoTv, diferenca: guardado.diferenca };
};
