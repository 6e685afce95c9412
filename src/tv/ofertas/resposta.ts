import * as v from 'valibot';
import { MAX_IMAGENS } from './imagens';
import { type ImagemNaTela, MODELOS, type TelaDeOfertas } from './tela';

// The cloud's answer to an offers TV. What the TV cannot do without is required, the rest has a stand-in: a
// newer store, or one odd offer, must not darken the screen.

const legivel = (texto: string) => Number.isFinite(Date.parse(texto));
const instante = v.pipe(v.string(), v.check(legivel));
const instanteOuNada = v.nullish(instante, null);
const reais = v.union([v.number(), v.pipe(v.string(), v.regex(/^\d+(\.\d+)?$/))]);
const textoOuNada = v.fallback(v.nullable(v.string()), null);
const positivo = v.pipe(v.number(), v.gtValue(0));

const lista = <T>(registro: v.GenericSchema<unknown, T>) =>
  v.pipe(
    v.array(v.unknown()),
    v.transform(itens =>
      itens
        .map(item => v.safeParse(registro, item))
        .filter(lido => lido.success)
        .map(lido => lido.output),
    ),
  );

const Config = v.object({
  model: v.fallback(v.picklist(MODELOS), 'V1'),
  perScreen: v.fallback(v.record(v.string(), v.string()), {}),
  show: v.fallback(v.picklist(['PROMOCOES', 'DESTAQUES']), 'PROMOCOES'),
  strikeFrom: v.fallback(v.boolean(), false),
  phrase: v.fallback(v.picklist(['ATE', 'ESTOQUE']), 'ATE'),
  theme: v.fallback(v.picklist(['VERMELHO', 'AMARELO', 'AZUL']), 'VERMELHO'),
  color: textoOuNada,
  v5Title: v.fallback(v.picklist(['SEMANA', 'FDS', 'MES']), 'SEMANA'),
  v6Strip: v.fallback(v.boolean(), false),
  sector: textoOuNada,
  validitySeal: v.fallback(v.nullable(v.object({ x: v.number(), y: v.number() })), null),
  /** How long each page stays. */
  seconds: v.fallback(positivo, 12),
  betweenVideo: textoOuNada,
});

/** An offer whose price or dates cannot be read is not shown: nobody could say whether it holds. */
const Oferta = v.object({
  productId: v.string(),
  name: v.string(),
  unit: v.fallback(v.string(), ''),
  from: v.fallback(v.nullable(reais), null),
  to: reais,
  startsAt: instanteOuNada,
  endsAt: instanteOuNada,
  photo: textoOuNada,
  limit: v.fallback(v.nullable(positivo), null),
});

const Fundo = v.union([
  v.object({ kind: v.literal('GALERIA'), id: v.string() }),
  v.object({ kind: v.string(), sha256: v.string() }),
]);
export type FundoDaTv = v.InferOutput<typeof Fundo>;

const Som = v.object({
  clips: lista(v.object({ kind: v.string(), sha256: v.string(), productId: textoOuNada })),
  mode: v.fallback(v.picklist(['ABERTURA', 'OFERTAS']), 'OFERTAS'),
  /** Null: no volume was set. */
  volume: v.fallback(v.nullable(v.number()), null),
  intervalMin: v.fallback(positivo, 10),
});
export type SomDaTv = v.InferOutput<typeof Som>;

const Resposta = v.pipe(
  v.object({
    config: Config,
    store: v.object({ name: v.string(), initials: v.fallback(v.string(), ''), color: textoOuNada }),
    sectorWithoutOffers: v.fallback(v.boolean(), false),
    offers: lista(Oferta),
    backgrounds: lista(v.object({ startsAt: instante, endsAt: instante, background: Fundo })),
    images: v.fallback(
      lista(
        v.object({
          sha256: v.string(),
          width: positivo,
          height: positivo,
          logo: v.fallback(v.boolean(), false),
          x: v.number(),
          y: v.number(),
          w: v.number(),
        }),
      ),
      [],
    ),
    sound: v.fallback(v.nullable(Som), null),
    // Read by those who play them.
    music: v.optional(v.unknown()),
    offerVideo: v.optional(v.unknown()),
    serverTime: v.optional(v.string()),
    /** The cloud did not reach the store, and answers what it knew then. */
    staleSince: v.optional(v.string()),
  }),
  v.check(r => r.staleSince !== undefined || legivel(r.serverTime ?? '')),
);
export type OfertasDaTv = v.InferOutput<typeof Resposta>;

/** Null for what is no answer to show: a failed reading, and a kept one that counts as none. */
export const lerOfertas = (corpo: unknown): OfertasDaTv | null => {
  const lida = v.safeParse(Resposta, corpo);
  return lida.success ? lida.output : null;
};

export const fundoAgora = (r: OfertasDaTv, agora: number): FundoDaTv | null =>
  r.backgrounds.find(f => Date.parse(f.startsAt) <= agora && agora < Date.parse(f.endsAt))?.background ?? null;

export const corDaResposta = (r: OfertasDaTv): string | null => r.config.color || r.store.color || null;

/** The address of a file that the answer names by its digest; null while it is not there. */
export type Foto = (sha256: string) => string | null;

/** Those that have arrived; the others come in later. */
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
