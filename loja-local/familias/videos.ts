/*
 * Answers the app's calls about offer videos, from the state of the page to the finished file's
 * data. A device prepares a plan, asks for the tones of each scene and perhaps for the music in
 * parts, and then reports the digest and measures of what it made. `videos` and `ajuste` live in
 * memory and are shared by the routes and by the controls returned beside them. Voice, music and
 * finish look up what prepare has stored, so they need its `videoId` and the same device.
 */
import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { fotoDaOferta } from '../dados/embalagens.ts';
import { itemPromovido } from '../dados/promocoes.ts';
import type { Loja } from '../loja.ts';
import { type Atender, type Chamada, type Corpo, comFuncao, Recusa, type Rotas } from '../rotas.ts';
import { gravarTons } from '../sons.ts';
import { diaLocal, HORA } from '../tempo.ts';
import { criarOfertas, criarPlanos, type NaTv, type Oferta, type Plano, SEM_VOZ } from './videos-plano.ts';

/**
 * Counts the ids in a request. One to six pass, and an empty list is refused like one that is too
 * long.
 */
const MAXIMO_DE_OFERTAS = 6;
/**
 * Three hours, counted from `criadoEm`. After that an unfinished video gets no voice or music and
 * can't be finished.
 */
const VALIDADE_DO_PREPARO_MS = 3 * HORA;
/** How often a phone may ask for the voice of one scene. It asks again when an answer got lost, but never so often. */
const PEDIDOS_POR_CENA = 5;

/** This song comes with the app, so the store sends only its name and digest. */
const FAIXA_DA_ARUVE = { id: 'aruve-feira', kind: 'ARUVE', name: 'Dia de feira', seconds: 17 };
/**
 * `seconds` also sets the length of the tones: 8 seconds over 16 notes make 0.5 seconds for each.
 */
const FAIXA_DA_LOJA = { id: 'tvmu-da-loja', kind: 'LOJA', name: 'Chamada da loja', seconds: 8 };
/**
 * The plan announces this number as `parts`, and `tocar` cuts the song by it, so both must use the
 * same constant.
 */
const PARTES = 2;
/**
 * Only reported, as `limit`. Whether a voice is refused depends on `ajuste.cota`.
 */
const LIMITE = 15;

/**
 * The song is made anew at each call. The digest in a plan fits the parts sent later only while
 * the same tones give the same bytes.
 */
const musicaDaLoja = () => {
  const escala = [262, 330, 392, 523, 392, 330, 294, 349, 440, 587, 440, 349, 330, 392, 494, 262];
  return gravarTons(escala, FAIXA_DA_LOJA.seconds / escala.length);
};
const sha256 = (bytes: Buffer) => createHash('sha256').update(bytes).digest('hex');
/**
 * Takes the digest out of the text of the song's module, without running it. A module without 64
 * hex digits after "sha256" gives an empty text; a file that is not there throws.
 */
const sha256DaFaixa = (id: string) => {
  const modulo = readFileSync(new URL(`../../public/tv/musicas/${id}.js`, import.meta.url), 'utf8');
  return /"sha256":"([\da-f]{64})"/.exec(modulo)?.[1] ?? '';
};

export interface AjusteDosVideos {
  /** How many videos with a voice are left this month; null while the store offers no voice. */
  cota?: number | null;
  /**
   * False stops the owner too; true lets nobody in who is not the owner.
   */
  permitido?: boolean;
  /** Videos may use the TVs' music. */
  musica?: boolean;
}

interface Video {
  readonly videoId: string;
  /**
   * The device that prepared the video. Voice, music and finish find the video only for this
   * device.
   */
  readonly aparelho: string;
  /** The request that the phone sent. The same request again gets this same video, and costs no second voice. */
  readonly escolha: string;
  readonly plano: Plano;
  /**
   * Start of the three hours in which the video can still be made.
   */
  readonly criadoEm: Date;
  readonly criadoPor: string;
  /**
   * Fixed when the video is prepared, so a later change of the store's stock check does not alter
   * what the list says about it.
   */
  readonly semConferencia: boolean;
  /**
   * How often the voice of each scene was asked for, by the scene's position in the plan. Refused
   * requests count too.
   */
  readonly pedidos: Map<number, number>;
  /**
   * What the phone reported about the finished file; null until then. It decides between PREPARADO
   * and PRONTO.
   */
  arquivo: Corpo | null;
}

/**
 * Videos of the offers that run now. The store makes their plans, sends short tones as the voice, and keeps a list of
 * finished videos.
 */
export const criarVideos = (loja: Loja, naTv: NaTv) => {
  const ofertas = criarOfertas(loja, naTv);
  const planejar = criarPlanos(loja);
  // One object for the life of the store: `ajustar` writes into it and `preparar` takes voices off
  // its `cota`.
  const ajuste: Required<AjusteDosVideos> = { cota: 12, permitido: true, musica: true };
  /** The videos that were made, the newest first. */
  let videos: Video[] = [];
  // Number of the last video id given out. It only grows, so two prepared videos never share an
  // id.
  let ultimo = 0;

  // Two gates stand before each route: the function 'promocoes', and then the person's right to
  // change things.
  const comPromocoes = (atender: Atender): Atender =>
    comFuncao('promocoes', (chamada, ...ids) => {
      if (!chamada.pessoa.altera) throw new Recusa(403, 'PERMISSION_DENIED');
      return atender(chamada, ...ids);
    });
  const podeGerar = ({ pessoa }: Chamada) => pessoa.dono === true && ajuste.permitido;
  // A store without a voice reports 0 left. `situacao` tells that apart from a used-up quota by
  // its `status`.
  const cota = () => ({ limit: LIMITE, remaining: ajuste.cota ?? 0 });

  // The order of the fields matters: the file's data is spread after the nulls and replaces them.
  // The days are compared as text, and a video whose last offer ends today is not yet expired.
  const escrever = ({ plano, arquivo, ...v }: Video) => ({
    videoId: v.videoId,
    createdAt: v.criadoEm.toISOString(),
    createdBy: v.criadoPor,
    offers: plano.scenes.length - 2,
    voice: plano.voice,
    theme: plano.theme.choice,
    until: plano.until,
    lastEndsOn: plano.lastEndsOn,
    status: arquivo ? 'PRONTO' : 'PREPARADO',
    sha256: null,
    bytes: null,
    width: null,
    height: null,
    durationMs: null,
    ...arquivo,
    expired: plano.lastEndsOn < diaLocal(loja.agora()),
    ...(v.semConferencia && { stockMode: 'LOJA' }),
  });

  const situacao = (chamada: Chamada) => ({
    contract: '1.0.0',
    serverTime: loja.agora().toISOString(),
    today: diaLocal(loja.agora()),
    canGenerate: podeGerar(chamada),
    voice: {
      status: ajuste.cota === null ? 'DESLIGADA' : 'LIGADA',
      period: diaLocal(loja.agora()).slice(0, 7),
      ...cota(),
    },
    autoTheme: null,
    offers: ofertas(),
    videos: videos.map(escrever),
    stockMode: naTv.confere() ? 'SISTEMA' : 'LOJA',
    music: { videoKey: ajuste.musica, tracks: ajuste.musica ? [FAIXA_DA_ARUVE, FAIXA_DA_LOJA] : [] },
  });

  // Checks the wanted music and describes it for the plan. Null means that no gallery song was
  // asked for; a track sent without GALERIA is refused rather than ignored.
  const musicaPedida = ({ music, galleryTrack }: Corpo): Corpo | null => {
    if (music !== 'GALERIA') {
      if (galleryTrack !== undefined) throw new Recusa(400, 'FIELD_INVALID');
      return null;
    }
    if (!ajuste.musica) throw new Recusa(409, 'MUSIC_NOT_ALLOWED');
    const ganhos = { between: 0.25, underVoice: 0.16 };
    if (galleryTrack === FAIXA_DA_LOJA.id) {
      const musica = musicaDaLoja();
      return { ...FAIXA_DA_LOJA, sha256: sha256(musica), bytes: musica.length, parts: PARTES, ...ganhos };
    }
    if (galleryTrack !== FAIXA_DA_ARUVE.id) throw new Recusa(404, 'MUSIC_NOT_FOUND');
    // `bytes` and `parts` are null for the song that comes with the app, and `tocar` refuses to
    // send it.
    return { ...FAIXA_DA_ARUVE, sha256: sha256DaFaixa(FAIXA_DA_ARUVE.id), bytes: null, parts: null, ...ganhos };
  };

  // Finds the wanted offers in the order of the request, which becomes the order of the scenes. A
  // single unfit one refuses the whole request.
  const escolhidas = ({ productIds, voice, theme }: Corpo): Oferta[] => {
    const ids: unknown[] = Array.isArray(productIds) ? productIds : [];
    if (!ids.length || ids.length > MAXIMO_DE_OFERTAS) throw new Recusa(400, 'FIELD_INVALID');
    const todas = ofertas();
    const achadas = ids.map(id => {
      const oferta = todas.find(o => o.productId === id);
      // An alcoholic product is accepted only in a video with a voice, even if nothing blocks it.
      if (!oferta || oferta.block || (oferta.klass === 'ALCOOL' && voice === SEM_VOZ))
        throw new Recusa(409, 'OFFER_NOT_ELIGIBLE');
      return oferta;
    });
    if (theme === 'dia-das-criancas' && achadas.some(o => o.klass === 'ALCOOL'))
      throw new Recusa(409, 'THEME_NOT_ALLOWED');
    return achadas;
  };

  // Makes the same plan as `preparar` but stores nothing and spends no voice. The fixed id belongs
  // to no stored video, so the other routes don't find it.
  const prever = ({ corpo }: Chamada) => {
    const musica = musicaPedida(corpo);
    return planejar(corpo, escolhidas(corpo), '00000000-0000-4000-8000-000000000000', musica);
  };

  // Still to be finished and less than three hours old; at exactly three hours it is over.
  const viva = (v: Video) => !v.arquivo && loja.agora().getTime() - v.criadoEm.getTime() < VALIDADE_DO_PREPARO_MS;

  /**
   * The phone has asked too often for the voice of a scene and gets it no more. The same request then makes a new
   * video.
   */
  const calado = ({ pedidos }: Video) => [...pedidos.values()].some(vezes => vezes > PEDIDOS_POR_CENA);

  // All refusals come before the quota is touched, so a refused request costs no voice.
  const preparar = (chamada: Chamada) => {
    const { corpo, aparelho, pessoa } = chamada;
    if (!podeGerar(chamada)) throw new Recusa(403, 'NOT_ALLOWED');
    if (corpo.accepted !== true) throw new Recusa(400, 'FIELD_INVALID');
    const musica = musicaPedida(corpo);
    const agora = ofertas();
    const vistas: Corpo[] = Array.isArray(corpo.expected) ? corpo.expected : [];
    // The phone sends the prices and last days that it showed. An offer that is gone, blocked or
    // different in one of them stops the request, so nobody gets a video with other prices than
    // they accepted.
    const igual = (visto: Corpo) => {
      const o = agora.find(o => o.productId === visto.productId);
      return o && !o.block && (['toCents', 'fromCents', 'endsOn'] as const).every(campo => o[campo] === visto[campo]);
    };
    if (!vistas.every(igual)) throw new Recusa(409, 'OFFERS_CHANGED');
    const doVideo = escolhidas(corpo);

    // The whole body as text is the key, so the same fields in another order count as another
    // request.
    const escolha = JSON.stringify(corpo);
    // This comes before the quota: a phone that lost the answer gets its plan again without paying
    // for a second voice.
    const antes = videos.find(v => v.aparelho === aparelho && v.escolha === escolha && viva(v) && !calado(v));
    if (antes) return antes.plano;
    if (corpo.voice !== SEM_VOZ) {
      // Null means that the store offers no voice, zero that the month's voices are used up. The
      // phone gets a different reason for each.
      if (ajuste.cota === null) throw new Recusa(409, 'VOICE_DISABLED');
      if (ajuste.cota <= 0) throw new Recusa(409, 'VOICE_QUOTA_EXHAUSTED');
      ajuste.cota--;
    }
    const videoId = `00000000-0000-4000-8000-${String(++ultimo).padStart(12, '0')}`;
    const plano = planejar(corpo, doVideo, videoId, musica);
    const novo: Video = {
      videoId,
      aparelho,
      escolha,
      plano,
      criadoEm: loja.agora(),
      criadoPor: pessoa.nome.split(' ')[0] ?? '',
      semConferencia: !naTv.confere(),
      pedidos: new Map(),
      arquivo: null,
    };
    videos = [novo, ...videos];
    return plano;
  };

  /** The video that this device has prepared and is still making; another device does not get it. */
  const emPreparo = ({ corpo, aparelho }: Chamada): Video => {
    // An unknown id, another device's video, a finished one and an outdated one all get the same
    // refusal.
    const video = videos.find(v => v.videoId === corpo.videoId && v.aparelho === aparelho && viva(v));
    if (!video) throw new Recusa(404, 'VIDEO_NOT_FOUND');
    return video;
  };

  const falar = (chamada: Chamada) => {
    const { plano, pedidos } = emPreparo(chamada);
    const numero = Number(chamada.corpo.scene);
    const cena = plano.scenes[numero];
    // A `scene` that is no number, or lies beyond the last one, finds no scene and ends here,
    // before anything is counted.
    if (!cena || plano.voice === SEM_VOZ) throw new Recusa(400, 'FIELD_INVALID');
    const vezes = (pedidos.get(numero) ?? 0) + 1;
    // Counted before the check on purpose: the sixth request must be stored as 6, because `calado`
    // looks for more than 5. Otherwise the same prepare request would keep returning this muted
    // video.
    pedidos.set(numero, vezes);
    if (vezes > PEDIDOS_POR_CENA) throw new Recusa(429, 'TOO_MANY_CALLS');
    // The pitch tells scene and part apart: the second part of scene 2 has tones of 560 and 660.
    return {
      parts: cena.speech.map(({ mark }, i) => ({
        mark,
        audioBase64: gravarTons([440 + 60 * numero, 550 + 110 * i], 0.35).toString('base64'),
      })),
      ...cota(),
    };
  };

  const concluir = (chamada: Chamada) => {
    const { corpo, aparelho } = chamada;
    // A finished video is no longer `viva`, so it is looked up first. Thus a repeated report is
    // answered again, however late, and replaces the stored data.
    const feito = videos.find(v => v.videoId === corpo.videoId && v.aparelho === aparelho && v.arquivo);
    const video = feito ?? emPreparo(chamada);
    const { sha256, bytes, width, height, durationMs } = corpo;
    if (!/^[\da-f]{64}$/.test(String(sha256)) || !(Number(bytes) > 0)) throw new Recusa(400, 'FIELD_INVALID');
    video.arquivo = { sha256, bytes, width, height, durationMs };
    return escrever(video);
  };

  // Sends one part of the store's own song, and only to a video in the making whose plan names
  // that song.
  const tocar = (chamada: Chamada) => {
    const { videoId, plano } = emPreparo(chamada);
    const { part } = chamada.corpo;
    if (plano.galleryMusic?.kind !== 'LOJA') throw new Recusa(404, 'VIDEO_NOT_FOUND');
    if (typeof part !== 'number' || !(part >= 0 && part < PARTES)) throw new Recusa(400, 'FIELD_INVALID');
    const musica = musicaDaLoja();
    // Rounded up, so that the parts cover an odd length: 101 bytes give 51 and then 50.
    const metade = Math.ceil(musica.length / PARTES);
    return {
      videoId,
      sha256: sha256(musica),
      part,
      parts: PARTES,
      contentType: 'audio/wav',
      audioBase64: musica.subarray(part * metade, (part + 1) * metade).toString('base64'),
    };
  };

  const fotografar = ({ corpo }: Chamada) => {
    const produto = loja.catalogo.produtos.find(p => p.productId === corpo.productId);
    if (!produto) throw new Recusa(404, 'PHOTO_NOT_FOUND');
    return { productId: produto.productId, ...fotoDaOferta(loja.catalogo, produto) };
  };

  const rotas: Rotas = {
    'POST /v1/offer-video/state': comPromocoes(situacao),
    'POST /v1/offer-video/preview': comPromocoes(prever),
    'POST /v1/offer-video/prepare': comPromocoes(preparar),
    'POST /v1/offer-video/voice': comPromocoes(falar),
    'POST /v1/offer-video/finish': comPromocoes(concluir),
    'POST /v1/offer-video/photo': comPromocoes(fotografar),
    'POST /v1/offer-video/music': comPromocoes(tocar),
  };

  return {
    rotas,
    // Changes only the settings that are named and keeps the others.
    ajustar: (novo: AjusteDosVideos) => void Object.assign(ajuste, novo),
    /** Adds a promotion like the first one, of so many products. */
    promover: (quantos: number) => {
      const [modelo] = loja.promocoes;
      if (!modelo) return;
      // Skips the first 400 products and takes those not sold by weight with a `noCaixa` above
      // 500. The promotional price is nine tenths, so 1290 becomes 1161.
      const produtos = loja.catalogo.produtos.slice(400).filter(p => !p.fracionado && (p.noCaixa ?? 0) > 500);
      const itens = produtos.slice(0, quantos).map(p => itemPromovido(p, Math.round((p.noCaixa ?? 0) * 0.9)));
      loja.promocoes.push({ ...modelo, id: `${loja.id}-promo-geral`, codigo: 'P-9000', nome: 'Loja toda', itens });
    },
  };
};
