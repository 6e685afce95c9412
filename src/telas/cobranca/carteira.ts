/*
 * Narrows the loaded portfolio by filter and search, then sorts what is left by district, by
 * distance or by lateness. Ties in the first two orders fall back to lateness, which itself goes
 * by days, then overdue amount, then name. The distance in metres comes from coordinates in
 * degrees, and a small formatter turns metres into text.
 */
import type { PosicaoDoAparelho } from '../../aparelho/localizacao';
import { compararNomes } from '../../kit/comparar-nomes';
import { centavos } from '../../kit/dinheiro';
import { paraBusca } from '../../kit/para-busca';
import type { ItemDaCarteira } from './contrato';
import type { EstadoDaCobranca } from './estado';

type Ponto = Pick<PosicaoDoAparelho, 'latitude' | 'longitude'>;

const RAIO_DA_TERRA = 6_371_000;

/** The distance of two places in metres, in a straight line. */
export const distancia = (a: Ponto, b: Ponto): number => {
  const rad = (graus: number) => (graus * Math.PI) / 180;
  const seno2 = (graus: number) => Math.sin(rad(graus) / 2) ** 2;
  // Haversine formula: the sines need radians, and the cosines shrink a difference in longitude
  // towards the poles.
  const h =
    seno2(b.latitude - a.latitude) +
    Math.cos(rad(a.latitude)) * Math.cos(rad(b.latitude)) * seno2(b.longitude - a.longitude);
  return 2 * RAIO_DA_TERRA * Math.asin(Math.sqrt(h));
};

/**
 * Rounds to tens of metres below one kilometre: 994 gives "990 m", 1540 gives "1,5 km".
 */
export const distTexto = (metros: number): string =>
  metros < 1000 ? `${Math.round(metros / 10) * 10} m` : `${(metros / 1000).toFixed(1).replace('.', ',')} km`;

const porAtraso = (a: ItemDaCarteira, b: ItemDaCarteira) =>
  b.overdueDaysMax - a.overdueDaysMax || centavos(b.overdue) - centavos(a.overdue) || compararNomes(a.name, b.name);

/** The portfolio as the collector wants to see it. */
export const ordenarCarteira = (
  itens: readonly ItemDaCarteira[],
  { filtro, ordem, busca, aqui }: Pick<EstadoDaCobranca, 'filtro' | 'ordem' | 'busca' | 'aqui'>,
): ItemDaCarteira[] => {
  const termo = paraBusca(busca);
  // `filter` makes a new array, so the sorts below leave the order of the caller's list alone.
  const achados = itens.filter(
    i =>
      (filtro === 'TODOS' || i.situation === filtro) &&
      (!termo || [i.name, i.district, i.address.street].some(texto => paraBusca(texto ?? '').includes(termo))),
  );
  if (ordem === 'BAIRRO')
    return achados.sort((a, b) => compararNomes(a.district ?? '~', b.district ?? '~') || porAtraso(a, b));
  // Without a known position, nearest first cannot be computed and lateness decides.
  if (ordem === 'ATRASO' || !aqui) return achados.sort(porAtraso);
  // A house that is not marked comes after all others.
  const longe = new Map(
    achados.map(i => [i, i.address.geo ? distancia(aqui, i.address.geo) : Number.MAX_VALUE] as const),
  );
  return achados.sort((a, b) => (longe.get(a) ?? 0) - (longe.get(b) ?? 0) || porAtraso(a, b));
};
