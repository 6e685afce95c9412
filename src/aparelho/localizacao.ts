import { temPlugin } from './ponte';

/** A position as it is sent to the store, therefore with the store's own names. */
export interface PosicaoDoAparelho {
  latitude: number;
  longitude: number;
  accuracyMeters: number | null;
}

type Leitura = Record<'latitude' | 'longitude', number> & { accuracy?: number };

const posicao = ({ latitude, longitude, accuracy }: Leitura): PosicaoDoAparelho | null =>
  Number.isFinite(latitude) && Number.isFinite(longitude)
    ? { latitude, longitude, accuracyMeters: accuracy ?? null }
    : null;

const pelaPagina = (opcoes: PositionOptions) =>
  new Promise<PosicaoDoAparelho | null>(responder => {
    if (!('geolocation' in navigator)) return responder(null);
    navigator.geolocation.getCurrentPosition(
      p => responder(posicao(p.coords)),
      () => responder(null),
      opcoes,
    );
  });

/** Where the phone is now; never fails. */
export const localizacaoDoAparelho = async (esperaMs = 15_000): Promise<PosicaoDoAparelho | null> => {
  const opcoes = { enableHighAccuracy: true, timeout: esperaMs, maximumAge: 0 };
  if (await temPlugin('Geolocation')) {
    const { Geolocation } = await import('@capacitor/geolocation');
    try {
      return posicao((await Geolocation.getCurrentPosition(opcoes)).coords);
    } catch {
      // The page's own `navigator.geolocation` may still know.
    }
  }
  return pelaPagina(opcoes);
};

const MAPAS = import.meta.env.ARUVE_MAPAS ?? 'https://www.google.com';

/** Directions from wherever the phone is to a customer's house. */
export const urlRotaCasa = (latitude: number, longitude: number): string | null => {
  // Written so that a coordinate that is no number fails too.
  if (!(Math.abs(latitude) <= 90 && Math.abs(longitude) <= 180)) return null;
  const consulta = new URLSearchParams({
    api: '1',
    destination: `${latitude},${longitude}`,
    dir_action: 'navigate',
  });
  return `${MAPAS}/maps/dir/?${consulta}`;
};
