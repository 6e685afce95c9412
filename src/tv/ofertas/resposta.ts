import { ehObjeto, type Objeto } from '../../kit/objeto';
import { lerDinheiro } from '../../kit/reais';
import { MAX_IMAGENS } from './imagens';
import { type ImagemNaTela, MODELOS, type Reais, type TelaDeOfertas } from './tela';

// The cloud's answer to an offers TV. What the TV cannot do without is required, the rest has a stand-in: a
// newer store, or one odd offer, must not darken the screen. Read by hand, for the app's schemas bring along
// expressions at which a TV's browser stops.

/** A picture of the page's gallery, or one that the store sent. */
export type FundoDaTv = { kind: 'GALERIA'; id: string } | { kind: 'LOJA'; sha256: string };

export interface SomDaTv {
  /** Kind A says the store's name, kind O one offer. */
  clips: { kind: string; sha256: string; productId: string | null }[];
  mode: 'ABERTURA' | 'OFERTAS';
  /** The volume of the voice; null when the store has set none. */
  volume: number | null;
  intervalMin: number;
}

export interface OfertasDaTv {
  config: {
    model: TelaDeOfertas['modelo'];
    perScreen: TelaDeOfertas['porTela'];
    show: TelaDeOfertas['mostrar'];
    strikeFrom: boolean;
    phrase: TelaDeOfertas['frase'];
    theme: TelaDeOfertas['tema'];
    color: string | null;
    v5Title: TelaDeOfertas['v5Titulo'];
    v6Strip: boolean;
    sector: string | null;
    validitySeal: TelaDeOfertas['validade'];
    /** How long each page stays. */
    seconds: number;
    betweenVideo: string | null;
  };
  store: { name: string; initials: string; color: string | null };
  sectorWithoutOffers: boolean;
  offers: {
    productId: string;
    name: string;
    unit: string;
    from: Reais | null;
    to: Reais;
    startsAt: string | null;
    endsAt: string | null;
    photo: string | null;
    limit: number | null;
  }[];
  backgrounds: { startsAt: string; endsAt: string; background: FundoDaTv }[];
  images: { sha256: string; width: number; height: number; logo: boolean; x: number; y: number; w: number }[];
  sound: SomDaTv | null;
  /** Not read here: faixas.ts reads the music, video.ts the offers video. */
  music: unknown;
  offerVideo: unknown;
  serverTime: string | null;
  /** Since when the cloud does not reach the store: the answer is what it knew then. Null for a fresh one. */
  staleSince: string | null;
}

const texto = (x: unknown) => (typeof x === 'string' ? x : null);
const numero = (x: unknown) => (typeof x === 'number' && Number.isFinite(x) ? x : null);
const positivo = (x: unknown) => (typeof x === 'number' && x > 0 ? x : null);
const instante = (x: unknown) => (typeof x === 'string' && Number.isFinite(Date.parse(x)) ? x : null);
const reais = (x: unknown): Reais | null => (typeof x === 'string' ? (lerDinheiro(x) ? x : null) : numero(x));
/** The value if it is one of the known words, else the first of these. */
const um = <T extends string>(x: unknown, opcoes: readonly [T, ...T[]]): T => opcoes.find(o => o === x) ?? opcoes[0];

/** Reads a list, and leaves out the records that cannot be read. */
const lista = <T>(x: unknown, ler: (registro: Objeto) => T | null): T[] =>
  (Array.isArray(x) ? x : [])
    .map(registro => (ehObjeto(registro) ? ler(registro) : null))
    .filter((lido): lido is NonNullable<typeof lido> => lido !== null);

const lerSelo = (x: unknown) => {
  const lugar = ehObjeto(x) ? { x: numero(x.x), y: numero(x.y) } : { x: null, y: null };
  return lugar.x === null || lugar.y === null ? null : { x: lugar.x, y: lugar.y };
};

const lerConfig = (c: Objeto): OfertasDaTv['config'] => ({
  model: um(c.model, MODELOS),
  perScreen: ehObjeto(c.perScreen) ? c.perScreen : {},
  show: um(c.show, ['PROMOCOES', 'DESTAQUES']),
  strikeFrom: c.strikeFrom === true,
  phrase: um(c.phrase, ['ATE', 'ESTOQUE']),
  theme: um(c.theme, ['VERMELHO', 'AMARELO', 'AZUL']),
  color: texto(c.color),
  v5Title: um(c.v5Title, ['SEMANA', 'FDS', 'MES']),
  v6Strip: c.v6Strip === true,
  sector: texto(c.sector),
  validitySeal: lerSelo(c.validitySeal),
  seconds: positivo(c.seconds) ?? 12,
  betweenVideo: texto(c.betweenVideo),
});

/** An offer whose price or dates cannot be read is not shown: nobody could say whether it holds. */
const lerOferta = (o: Objeto): OfertasDaTv['offers'][number] | null => {
  const [productId, name, to] = [texto(o.productId), texto(o.name), reais(o.to)];
  const [startsAt, endsAt] = [instante(o.startsAt), instante(o.endsAt)];
  const semDatas = (startsAt === null && o.startsAt != null) || (endsAt === null && o.endsAt != null);
  if (productId === null || name === null || to === null || semDatas) return null;
  return {
    productId,
    name,
    unit: texto(o.unit) ?? '',
    from: reais(o.from),
    to,
    startsAt,
    endsAt,
    photo: texto(o.photo),
    limit: positivo(o.limit),
  };
};

const lerFundo = ({ startsAt, endsAt, background: b }: Objeto): OfertasDaTv['backgrounds'][number] | null => {
  const [inicio, fim] = [instante(startsAt), instante(endsAt)];
  if (inicio === null || fim === null || !ehObjeto(b)) return null;
  const [id, sha256] = [texto(b.id), texto(b.sha256)];
  const periodo = { startsAt: inicio, endsAt: fim };
  if (b.kind === 'GALERIA') return id === null ? null : { ...periodo, background: { kind: 'GALERIA', id } };
  return sha256 === null ? null : { ...periodo, background: { kind: 'LOJA', sha256 } };
};

const lerImagem = (i: Objeto): OfertasDaTv['images'][number] | null => {
  const [sha256, width, height] = [texto(i.sha256), positivo(i.width), positivo(i.height)];
  const [x, y, w] = [numero(i.x), numero(i.y), numero(i.w)];
  if (sha256 === null || width === null || height === null || x === null || y === null || w === null) return null;
  return { sha256, width, height, logo: i.logo === true, x, y, w };
};

const lerSom = (s: Objeto): SomDaTv => ({
  clips: lista(s.clips, c => {
    const [kind, sha256] = [texto(c.kind), texto(c.sha256)];
    return kind === null || sha256 === null ? null : { kind, sha256, productId: texto(c.productId) };
  }),
  mode: um(s.mode, ['OFERTAS', 'ABERTURA']),
  volume: numero(s.volume),
  intervalMin: positivo(s.intervalMin) ?? 10,
});

/** Reads an answer of the cloud, or one from the TV's storage. Null when it lacks what a screen needs. */
export const lerOfertas = (r: unknown): OfertasDaTv | null => {
  if (!ehObjeto(r) || !ehObjeto(r.config) || !ehObjeto(r.store)) return null;
  if (!Array.isArray(r.offers) || !Array.isArray(r.backgrounds)) return null;
  const [serverTime, staleSince] = [instante(r.serverTime), texto(r.staleSince)];
  if (serverTime === null && staleSince === null) return null;
  const { name, initials, color } = r.store;
  return {
    config: lerConfig(r.config),
    store: { name: texto(name) ?? '', initials: texto(initials) ?? '', color: texto(color) },
    sectorWithoutOffers: r.sectorWithoutOffers === true,
    offers: lista(r.offers, lerOferta),
    backgrounds: lista(r.backgrounds, lerFundo),
    images: lista(r.images, lerImagem),
    sound: ehObjeto(r.sound) ? lerSom(r.sound) : null,
    music: r.music,
    offerVideo: r.offerVideo,
    serverTime,
    staleSince,
  };
};

export const fundoAgora = (r: OfertasDaTv, agora: number): FundoDaTv | null =>
  r.backgrounds.find(f => Date.parse(f.startsAt) <= agora && agora < Date.parse(f.endsAt))?.background ?? null;

export const corDaResposta = (r: OfertasDaTv): string | null => r.config.color || r.store.color || null;

/** The address of a file that the answer names by its digest; null while it is not there. */
export type Foto = (sha256: string) => string | null;

/** The store's own images that have arrived; the others appear later. */
export const imagensDaResposta = (r: OfertasDaTv, foto: Foto): ImagemNaTela[] =>
  r.images
    .map(({ sha256, width, height, logo, x, y, w }) => ({ url: foto(sha256), logo, x, y, w, ar: height / width }))
    .filter((i): i is ImagemNaTela => i.url !== null)
    .slice(0, MAX_IMAGENS);

const ms = (texto: string | null) => (texto === null ? null : Date.parse(texto));

export const telaDaResposta = (
  r: OfertasDaTv,
  agora: number,
  foto: Foto,
  fundo: (f: FundoDaTv) => string | null,
): TelaDeOfertas => {
  const { config, store } = r;
  const arte = fundoAgora(r, agora);
  return {
    modelo: config.model,
    porTela: config.perScreen,
    mostrar: config.show,
    deRiscado: config.strikeFrom,
    frase: config.phrase,
    tema: config.theme,
    cor: corDaResposta(r),
    v5Titulo: config.v5Title,
    v6Faixa: config.v6Strip,
    loja: { nome: store.name, sigla: store.initials },
    setor: config.sector,
    semOferta: r.sectorWithoutOffers,
    ofertas: r.offers.map(o => ({
      id: o.productId,
      nome: o.name,
      unidade: o.unit,
      de: o.from,
      por: o.to,
      inicio: ms(o.startsAt),
      fim: ms(o.endsAt),
      foto: o.photo === null ? null : foto(o.photo),
      limite: o.limit,
    })),
    fundo: arte && fundo(arte),
    agora,
    imagens: imagensDaResposta(r, foto),
    validade: config.validitySeal,
  };
};
