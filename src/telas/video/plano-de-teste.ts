/*
 * Makes complete sample offers, situations, plans and finished videos, of which a test states only
 * what matters to it. `mudanca` is spread last and so wins over the defaults, but it replaces
 * whole fields: a changed `voice` or `theme` must be given in full. Each call builds new objects.
 */
import type { PlanoDoVideo } from '../../video/plano';
import type { OfertaDoVideo, SituacaoDoVideo, VideoFeito } from './contrato';

export const ofertaDeTeste = (productId: string, mudanca: Partial<OfertaDoVideo> = {}): OfertaDoVideo => ({
  productId,
  name: productId.toUpperCase(),
  fromCents: 2990,
  toCents: 2490,
  endsOn: '2026-12-24',
  lotQty: null,
  onHand: 50,
  lowStock: false,
  photoSha256: null,
  klass: 'NORMAL',
  block: null,
  ...mudanca,
});

/**
 * Seven offers are one more than the six that the chooser's text allows. The voice is on with 3
 * left, and without `videoKey` no gallery track is offered.
 */
export const situacaoDeTeste = (mudanca: Partial<SituacaoDoVideo> = {}): SituacaoDoVideo => ({
  today: '2026-12-07',
  canGenerate: true,
  voice: { status: 'LIGADA', limit: 15, remaining: 3 },
  autoTheme: null,
  offers: ['a', 'b', 'c', 'd', 'e', 'f', 'g'].map(id => ofertaDeTeste(id)),
  videos: [],
  stockMode: null,
  music: { videoKey: false, tracks: [] },
  ...mudanca,
});

/**
 * Without an `OFERTA` scene this plan wants no photos, and `musicaDoPlano` gives null for it.
 */
export const planoDeTeste = (mudanca: Partial<PlanoDoVideo> = {}): PlanoDoVideo => ({
  videoId: 'v1',
  store: { name: 'Mercado', initials: 'ME', color: '#B3141C', place: 'Centro' },
  theme: { galleryId: null, title: ['OFERTAS', 'DA SEMANA'] },
  voice: 'SEM_VOZ',
  music: 'SEM_MUSICA',
  until: '2026-12-24',
  lastEndsOn: '2026-12-24',
  footer: '',
  scenes: [
    { kind: 'ABERTURA', title: ['OFERTAS', 'DA SEMANA'], validityBadge: '' },
    {
      kind: 'FECHO',
      validityLine1: '',
      validityLine2: '',
      validityLine3: '',
      address: null,
      place: null,
      aiNotice: null,
    },
  ],
  ...mudanca,
});

export const feitoDeTeste = (mudanca: Partial<VideoFeito> = {}): VideoFeito => ({
  videoId: 'v1',
  createdAt: '2026-12-07T12:00:00Z',
  createdBy: 'Helena',
  offers: 4,
  voice: 'SEM_VOZ',
  lastEndsOn: '2026-12-24',
  status: 'PRONTO',
  sha256: null,
  bytes: 1_000_000,
  durationMs: 20_000,
  expired: false,
  stockMode: null,
  ...mudanca,
});
