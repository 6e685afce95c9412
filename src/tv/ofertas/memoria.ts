import { ehObjeto, lerObjeto } from '../../kit/objeto';
import { lerOfertas, type OfertasDaTv } from './resposta';

/** The last good reading, and by which clock it counts. */
export interface MemoriaDaTv {
  view: OfertasDaTv;
  /** On the TV's clock. */
  lidoTv: number;
  /** From the TV's clock to the cloud's. What the offers say is judged by the cloud's: a TV's may be wrong. */
  diferenca: number;
}

export const LIMITES_OFERTAS = {
  /** So long after a reading its prices may be shown. */
  offlineMaxMs: 2 * 3_600_000,
  pollMs: 30_000,
  erroMs: 10_000,
} as const;

/** By the TV's clock, which goes on while the TV is off. One that was set back proves nothing. */
export const podeMostrarPreco = (
  lidoTv: number,
  agoraTv: number,
  maxMs: number = LIMITES_OFERTAS.offlineMaxMs,
): boolean => agoraTv >= lidoTv - 5000 && agoraTv - lidoTv <= maxMs;

/**
 * What a reading becomes on this TV. One that the cloud had kept is as old as it says, or too old for prices; its
 * `serverTime` may be as old, so there `data`, the time on the answer itself, tells how wrong the TV's clock is;
 * a browser that hides it leaves what the reading before told.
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

/** The cloud may have heard from the store after this TV did: when its last answer got lost on the way. */
export const maisNova = (a: OfertasDaTv, b: OfertasDaTv): boolean => lidaNaNuvem(a) > lidaNaNuvem(b);

/** The answer is kept as it came: a newer page may read more of it. */
export const escreverMemoria = (resposta: unknown, { lidoTv, diferenca }: MemoriaDaTv): string =>
  JSON.stringify({ view: resposta, lidoTv, diferenca });

export const lerMemoria = (texto: string | null): MemoriaDaTv | null => {
  const guardado = lerObjeto(texto ?? '');
  const view = ehObjeto(guardado?.view) ? lerOfertas(guardado.view) : null;
  if (!view || typeof guardado?.lidoTv !== 'number' || typeof guardado.diferenca !== 'number') return null;
  return { view, lidoTv: guardado.lidoTv, diferenca: guardado.diferenca };
};
