/*
 * Plays the store behind the offers video, in memory and with made-up products. `preparar` checks
 * a request, writes its plan and puts the video first in the list as `PREPARADO`; `musica` serves
 * the store's track only in that state, and `concluir` turns it into `PRONTO`. `previa` writes a
 * plan in the same way but records nothing. Videos, voices left and chosen tracks live in the
 * closure, so each demo made starts afresh. Every method waits a moment before it answers, as a
 * network would.
 */
import { DONA_DEMO, LOJA_DEMO } from '../../demonstracao/pessoas';
import { emBase64 } from '../../kit/base64';
import { type Dia, diaBR, diaNaLoja, somarDias } from '../../kit/dia';
import { espera } from '../../kit/espera';
import type { Recusa, ResultadoDaPorta } from '../../porta/resultado';
import type { CenaDoVideo, MusicaDaGaleria, PlanoDoVideo } from '../../video/plano';
import type { EntradaDoVideo, OfertaDoVideo, PortaDoVideo, SituacaoDoVideo, VideoFeito } from './contrato';
import { fotosDaDemo, shaVideoDemo } from './demonstracao-fotos';
import { abrirFaixa, faixaDaGaleria } from './faixas';
import { dinheiro, FRASES_VIDEO, LIMITES_VIDEO, MUSICA_GALERIA, SEM_VOZ, TEMAS_VIDEO, venceu } from './textos';

export interface OpcoesDoVideoDemo {
  /** `voz`: voices may be used. `semperm`: the person may make no video. `musica`: videos may use the TVs' music. */
  video?: 'voz' | 'semperm' | 'musica';
}

const NATAL: Dia = '2026-12-24';
const COR = '#B3141C';
const ID_DA_PREVIA = '00000000-0000-4000-8000-000000000000';
/**
 * The first video prepared gets number 1, so none shares the id of the previews, which ends in
 * zeros alone.
 */
const idDoVideo = (n: number) => `00000000-0000-4000-8000-${String(n).padStart(12, '0')}`;

const LOJA = { name: LOJA_DEMO, initials: 'BP', color: COR, place: 'Centro · Manaus/AM' };
const ENDERECO = 'Av. das Palmeiras, 210';
const TELEFONE = '(92) 3555-0142';

/**
 * Prices are whole cents: 2490 is R$ 24,90.
 */
type Produto = readonly [name: string, brand: string, fromCents: number, toCents: number, onHand: number];
const PRODUTOS: readonly Produto[] = [
  ['ARROZ TIPO 1 5KG', 'Pacote 5 kg', 2990, 2490, 84],
  ['CAFÉ TORRADO E MOÍDO 500G', 'Pacote 500 g', 2190, 1790, 41],
  ['ÓLEO DE SOJA 900ML', 'Garrafa 900 ml', 899, 699, 120],
  ['LEITE INTEGRAL 1L', 'Caixa 1 litro', 649, 499, 96],
  ['FEIJÃO CARIOCA 1KG', 'Pacote 1 kg', 949, 799, 4],
  ['AÇÚCAR CRISTAL 1KG', 'Pacote 1 kg', 529, 449, 60],
  ['MACARRÃO ESPAGUETE 500G', 'Pacote 500 g', 499, 399, 75],
];
/**
 * The position of the milk in `PRODUTOS`, which decides the class and with it the required notice.
 * It must follow if the rows move.
 */
const LEITE = 3;
/**
 * Stock below this is low: the beans with 4 are, while 5 would not be.
 */
const ESTOQUE_BAIXO = 5;

const FAIXA = { id: 'aruve-feira', kind: 'ARUVE', name: 'Dia de feira' };
const FAIXA_DA_LOJA = {
  id: 'tvmu-00000000-0000-4000-8000-0000000000d1',
  kind: 'LOJA',
  name: 'Música da loja (fictícia)',
};
/** What plays as the store's own track is another track of the app, which no gallery shows here. */
const DE_FAIXA = 'aruve-fim-de-tarde';
/**
 * The store's track is handed out in this many pieces, numbered 0 and 1.
 */
const PARTES = 2;
const GANHOS = { between: 0.25, underVoice: 0.16 };

const AVISO_DO_LEITE =
  'O MINISTÉRIO DA SAÚDE INFORMA: O ALEITAMENTO MATERNO EVITA INFECÇÕES E ALERGIAS E É RECOMENDADO ATÉ OS 2 (DOIS) ANOS DE IDADE OU MAIS.';

/**
 * The type lets through only codes that have a sentence, so a refusal cannot lack its words.
 */
const recusar = (codigo: keyof typeof FRASES_VIDEO): Recusa => ({ ok: false, motivo: FRASES_VIDEO[codigo], codigo });
/** Answers with a copy: what the screen changes in it does not reach the next answer. */
const responder = <T>(data: T): ResultadoDaPorta<T> => ({ ok: true, data: structuredClone(data) });

const temaDoDia = (hoje: Dia): string | null => {
  const [, mes, dia = ''] = hoje.split('-');
  if (mes !== '12') return null;
  // Two-digit days compare correctly as text. The 15th to the 25th, both included, are Christmas;
  // the 14th and the 26th have the theme of the month.
  return dia >= '15' && dia <= '25' ? 'feliz-natal' : 'festival-de-dezembro';
};

/** The store that knows the day's offers and writes the videos' plans. It has no cloud, and so no voice. */
export const criarVideoOfertasDemo = (agora: () => Date, { video }: OpcoesDoVideoDemo = {}): PortaDoVideo => {
  const comVoz = video === 'voz';
  let restam = comVoz ? 12 : 0;
  let preparados = 0;
  // Remembers what `preparar` accepted for each video, since `musica` is later asked only with the
  // video's id and a part.
  const musicas = new Map<string, MusicaDaGaleria | null>();
  const fotos = fotosDaDemo();

  // Reads the clock at each call, so a demo left open past midnight moves on to the new day.
  const hoje = () => diaNaLoja(agora().getTime());

  // Built anew at each call, because the end depends on today. Up to 24 December the offers end on
  // that day; from the 25th on they end 20 days ahead, so the 25th gives 14 January. The demo thus
  // has running offers on any date.
  const ofertas = (): OfertaDoVideo[] =>
    PRODUTOS.map(([name, , fromCents, toCents, onHand], i) => ({
      productId: `demo-video-${i}`,
      name,
      fromCents,
      toCents,
      endsOn: hoje() <= NATAL ? NATAL : somarDias(hoje(), 20),
      lotQty: null,
      onHand,
      lowStock: onHand < ESTOQUE_BAIXO,
      photoSha256: fotos[shaVideoDemo(i)] ? shaVideoDemo(i) : null,
      klass: i === LEITE ? 'LEITE' : 'NORMAL',
      block: null,
    }));

  let videos: VideoFeito[] = [
    {
      videoId: '00000000-0000-4000-8000-0000000000a1',
      createdAt: `${somarDias(hoje(), -30)}T14:10:00.000Z`,
      createdBy: DONA_DEMO,
      offers: 4,
      voice: 'FRANCISCA',
      lastEndsOn: somarDias(hoje(), -20),
      status: 'PRONTO',
      sha256: 'a'.repeat(64),
      bytes: 9_800_000,
      durationMs: 41_000,
      expired: false,
      stockMode: null,
    },
  ];
  // The stored `expired` is not what the screen gets: it is worked out from the last day and today
  // whenever a video is handed out.
  const comValidade = (v: VideoFeito): VideoFeito => ({ ...v, expired: venceu(v.lastEndsOn, hoje()) });

  const situacao = (): SituacaoDoVideo => ({
    today: hoje(),
    canGenerate: video !== 'semperm',
    voice: { status: comVoz ? 'LIGADA' : 'DESLIGADA', limit: LIMITES_VIDEO.monthlyVoiceQuota, remaining: restam },
    autoTheme: temaDoDia(hoje()),
    offers: ofertas(),
    videos: videos.map(comValidade),
    stockMode: null,
    music: video === 'musica' ? { videoKey: true, tracks: [FAIXA, FAIXA_DA_LOJA] } : { videoKey: false, tracks: [] },
  });

  /** The gallery's track that a request names: null if it names none, a refusal if it may not have it. */
  const musicaDoPedido = async ({ music, galleryTrack }: EntradaDoVideo): Promise<MusicaDaGaleria | Recusa | null> => {
    // A track together with other music is a contradiction and refused, not ignored. The form of
    // the request is checked first, then the permission, then whether the track exists.
    if (music !== MUSICA_GALERIA) return galleryTrack === undefined ? null : recusar('FIELD_INVALID');
    if (!galleryTrack) return recusar('FIELD_INVALID');
    if (video !== 'musica') return recusar('MUSIC_NOT_ALLOWED');
    const daLoja = galleryTrack === FAIXA_DA_LOJA.id;
    const faixa = daLoja || galleryTrack === FAIXA.id ? await faixaDaGaleria(daLoja ? DE_FAIXA : FAIXA.id) : null;
    if (!faixa) return recusar('MUSIC_NOT_FOUND');
    const { kind, id } = daLoja ? FAIXA_DA_LOJA : FAIXA;
    // The kind and id are those of the track asked for, but the checksum belongs to the sound that
    // really plays. Only the store's track has parts, and `musica` serves no other kind.
    return { kind, id, sha256: faixa.sha256, parts: daLoja ? PARTES : null, ...GANHOS };
  };

  const cenaDaOferta = (o: OfertaDoVideo, i: number, total: number, showFrom: boolean): CenaDoVideo => {
    // 499 cents are written as 4,99 and split into 4 and 99, which the plan holds apart.
    const [toInt = '', toDec = ''] = dinheiro(o.toCents).split(',');
    // With the old price switched off, both its number and its text become null, so the plan does
    // not hold it at all.
    const fromCents = showFrom ? o.fromCents : null;
    return {
      kind: 'OFERTA',
      index: i + 1,
      total,
      offer: {
        productId: o.productId,
        name: o.name,
        sub: PRODUTOS.find(([name]) => name === o.name)?.[1] ?? '',
        fromText: fromCents === null ? null : dinheiro(fromCents),
        fromCents,
        toInt,
        toDec,
        toCents: o.toCents,
        perKg: false,
        validity: `Válido até ${diaBR(o.endsOn)} ou enquanto durar o estoque desta loja`,
        banner: o.klass === 'LEITE' ? { kind: 'LEITE', text: AVISO_DO_LEITE } : null,
        photoSha256: o.photoSha256,
        illustrative: false,
      },
    };
  };

  const plano = (
    pedido: EntradaDoVideo,
    videoId: string,
    galleryMusic: MusicaDaGaleria | null,
  ): PlanoDoVideo | null => {
    const todas = ofertas();
    // Walks the request and not the offers, which keeps the person's order. An unknown id drops
    // out, and an id given twice appears twice.
    const escolhidas = pedido.productIds.flatMap(id => todas.find(o => o.productId === id) ?? []);
    // All of the demo's offers end on the same day.
    const until = escolhidas[0]?.endsOn;
    // No offer was found, so there is no last day and no plan; the callers turn this null into a
    // refusal.
    if (!until) return null;
    // `AUTO` takes the theme of the day, which is null outside December. `COR_DA_LOJA` is null as
    // well, and any other value is itself the theme's id.
    const galleryId =
      pedido.theme === 'AUTO' ? temaDoDia(hoje()) : pedido.theme === 'COR_DA_LOJA' ? null : pedido.theme;
    const title = TEMAS_VIDEO.find(t => t.galleryId === galleryId)?.screen ?? (['OFERTAS', 'DA SEMANA'] as const);
    const falada = pedido.voice !== SEM_VOZ;
    // `galleryMusic` is added only when there is a track, because the contract wants the key left
    // out rather than empty.
    return {
      videoId,
      store: LOJA,
      theme: { galleryId, title },
      voice: pedido.voice,
      music: pedido.music,
      until,
      lastEndsOn: until,
      footer: `${falada ? 'Voz gerada por IA · ' : ''}Feito no ARUVÉ Commerce`,
      scenes: [
        {
          kind: 'ABERTURA',
          title,
          validityBadge: `Válido até ${diaBR(until)} ou enquanto durar o estoque desta loja`,
        },
        ...escolhidas.map((o, i) => cenaDaOferta(o, i, escolhidas.length, pedido.showFrom)),
        {
          kind: 'FECHO',
          validityLine1: 'Ofertas válidas até',
          validityLine2: diaBR(until),
          validityLine3: 'ou enquanto durar o estoque desta loja',
          address: pedido.showAddress ? `${ENDERECO} · ${TELEFONE}` : null,
          place: LOJA.place,
          aiNotice: falada ? 'Locução com voz gerada por inteligência artificial.' : null,
        },
      ],
      ...(galleryMusic && { galleryMusic }),
    };
  };

  return {
    estado: async () => {
      await espera(120);
      return responder(situacao());
    },

    previa: async pedido => {
      await espera(60);
      const musica = await musicaDoPedido(pedido);
      // Only a refusal has the key `ok`; a track does not.
      if (musica && 'ok' in musica) return musica;
      // A preview needs neither the right to make videos nor a voice from the quota, and uses up
      // no number.
      const plan = plano(pedido, ID_DA_PREVIA, musica);
      return plan ? responder(plan) : recusar('OFFER_NOT_ELIGIBLE');
    },

    preparar: async pedido => {
      await espera(120);
      if (video === 'semperm') return recusar('NOT_ALLOWED');
      const musica = await musicaDoPedido(pedido);
      if (musica && 'ok' in musica) return musica;
      const agoraSao = ofertas();
      // An offer that is gone, or has another price or last day, counts as changed. An empty
      // `expected` passes.
      const mudou = pedido.expected.some(
        visto =>
          !agoraSao.some(
            o => o.productId === visto.productId && o.toCents === visto.toCents && o.endsOn === visto.endsOn,
          ),
      );
      if (mudou) return recusar('OFFERS_CHANGED');
      const falada = pedido.voice !== SEM_VOZ;
      if (falada && !comVoz) return recusar('VOICE_DISABLED');
      if (falada && restam <= 0) return recusar('VOICE_QUOTA_EXHAUSTED');
      // The number is taken even when no plan comes of it, so ids may have gaps. The voice is
      // counted only after the plan exists, so a refused request costs none.
      const plan = plano(pedido, idDoVideo(++preparados), musica);
      if (!plan) return recusar('OFFER_NOT_ELIGIBLE');
      musicas.set(plan.videoId, musica);
      if (falada) restam--;
      const novo: VideoFeito = {
        videoId: plan.videoId,
        createdAt: agora().toISOString(),
        createdBy: DONA_DEMO,
        offers: pedido.productIds.length,
        voice: pedido.voice,
        lastEndsOn: plan.lastEndsOn,
        status: 'PREPARADO',
        sha256: null,
        bytes: null,
        durationMs: null,
        expired: false,
        stockMode: null,
      };
      // The newest goes first, the order that the contract promises.
      videos = [novo, ...videos];
      return responder(plan);
    },

    voz: async () => {
      await espera(120);
      return recusar('CLOUD_UNAVAILABLE');
    },

    concluir: async ({ videoId, sha256, bytes, durationMs }) => {
      await espera(120);
      const preparado = videos.find(v => v.videoId === videoId);
      if (!preparado) return recusar('VIDEO_NOT_FOUND');
      const feito: VideoFeito = { ...preparado, status: 'PRONTO', sha256, bytes, durationMs };
      // Compares by identity, which holds because nothing is awaited between finding the video and
      // replacing it.
      videos = videos.map(v => (v === preparado ? feito : v));
      return responder(comValidade(feito));
    },

    foto: async productId => {
      await espera(40);
      // `demo-video-3` gives 3 and so the key of the fourth picture. An id without a number gives
      // `NaN`, whose key none of the drawn pictures has.
      const url = fotos[shaVideoDemo(Number(productId.replace('demo-video-', '')))] ?? '';
      // Splits the data address into its image type and its base64 text. If it does not match,
      // both are undefined and the photo counts as not found.
      const [, contentType, imageBase64] = /^data:(image\/[a-z]+);base64,(.+)$/.exec(url) ?? [];
      return contentType && imageBase64 ? responder({ contentType, imageBase64 }) : recusar('PHOTO_NOT_FOUND');
    },

    musica: async ({ videoId, part }) => {
      await espera(40);
      const musica = musicas.get(videoId);
      const preparado = videos.some(v => v.videoId === videoId && v.status === 'PREPARADO');
      // Once the video is finished its track is no longer served. A video without music, or with a
      // track of the app, is refused too.
      if (musica?.kind !== 'LOJA' || !preparado) return recusar('VIDEO_NOT_FOUND');
      if (!Number.isInteger(part) || part < 0 || part >= PARTES) return recusar('FIELD_INVALID');
      const faixa = await faixaDaGaleria(DE_FAIXA);
      const mp3 = faixa && (await abrirFaixa(faixa, musica.sha256));
      if (!mp3) return recusar('MUSIC_NOT_FOUND');
      // Rounded up so that no byte is lost: 101 bytes give parts of 51 and 50, since `subarray`
      // stops at the end. Joined in order, the parts are the whole track.
      const metade = Math.ceil(mp3.length / PARTES);
      const audioBase64 = emBase64(mp3.subarray(part * metade, (part + 1) * metade));
      return responder({ sha256: musica.sha256, part, audioBase64 });
    },
  };
};
