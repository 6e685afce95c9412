/*
 * Builds the answer that an offers TV shows, and keeps the files that it refers to. responder lays
 * the store's settings over the defaults, picks promotions or everyday products, and puts each
 * photo, background, logo and sound into a map under its SHA-256, so that the answer carries
 * digests instead of bytes. The TV's later requests go through arquivo for a whole file or parte
 * for a slice of one, and both find only what an earlier responder call on the same instance has
 * stored. The composed song is shared by the whole module.
 */
import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { createCanvas } from '@napi-rs/canvas';
import { FAIXAS } from '../ferramentas/artes/tabela.ts';
import { fotoDaOferta } from './dados/embalagens.ts';
import { decimal } from './dinheiro.ts';
import type { criarOfertasDaTv } from './familias/ofertas-da-tv.ts';
import { criarOfertas, criarPlanos, SEM_VOZ } from './familias/videos-plano.ts';
import type { Loja } from './loja.ts';
import type { Corpo } from './rotas.ts';
import { gravarTons } from './sons.ts';
import { diaLocal, somarDias } from './tempo.ts';

/** The back office's settings of an offers TV. `config` is sent to the TV as it stands here. */
export interface AjusteDaTv {
  config?: Corpo;
  /** A theme of the gallery, or "LOJA" for a picture that the store has sent. */
  fundo?: string | null;
  logo?: boolean;
  /** Tells the TV that every promotion ends at midnight. */
  acabaHoje?: boolean;
  /** What the voice says, and how many minutes pass until it speaks again. */
  voz?: 'OFERTAS' | 'ABERTURA' | null;
  intervalo?: number;
  musica?: boolean;
}

/**
 * Defaults for a TV without settings of its own. The merge is shallow: a perScreen in the store's
 * config replaces this one whole.
 */
const CONFIG = {
  model: 'V1',
  perScreen: {},
  show: 'PROMOCOES',
  strikeFrom: true,
  phrase: 'ATE',
  theme: 'VERMELHO',
  color: null,
  v5Title: 'SEMANA',
  v6Strip: true,
  sector: null,
  seconds: 12,
  betweenVideo: null,
};

/** The size of the parts in which a song is sent. They are small, so that even a short song has several. */
const PARTE = 64 * 1024;

interface Arquivo {
  sha256: string;
  contentType: string;
  bytes: Buffer;
}

const arquivo = (contentType: string, bytes: Buffer): Arquivo => ({
  sha256: createHash('sha256').update(bytes).digest('hex'),
  contentType,
  bytes,
});

const daPagina = (caminho: string) => readFileSync(new URL(`../public/tv/${caminho}`, import.meta.url));

const desenharLogo = (sigla: string) => {
  const folha = createCanvas(300, 100);
  const ctx = folha.getContext('2d');
  ctx.fillStyle = '#fff';
  ctx.beginPath();
  ctx.roundRect(0, 0, 300, 100, 50);
  ctx.fill();
  ctx.fillStyle = '#0c3b37';
  ctx.font = '700 64px sans-serif';
  ctx.textAlign = 'center';
  ctx.fillText(`${sigla} ▲`, 150, 73);
  return arquivo('image/png', folha.toBuffer('image/png'));
};

/**
 * Holds the promise, not the finished file, so calls that arrive while the song is being composed
 * wait for the same work.
 */
let propria: Promise<Arquivo> | undefined;
/** The store's own song. Composing it takes a second, so it is made once. */
const musicaDaLoja = () => {
  propria ??= (async () => {
    const { fazerMp3 } = await import('../ferramentas/artes/faixas.ts');
    const [faixa] = FAIXAS;
    if (!faixa) throw new Error('sem faixas');
    return arquivo('audio/mpeg', Buffer.from(await fazerMp3({ ...faixa, batidas: 96 })));
  })();
  return propria;
};

const meiaNoite = (dia: string) => `${dia}T00:00:00-04:00`;

/** What the store sends to its offers TVs, and the files that this answer names by their digest. */
export const criarTelaDaTv = (loja: Loja, daTv: ReturnType<typeof criarOfertasDaTv>) => {
  // Keyed by digest, so storing the same bytes again on a later answer adds no second entry.
  const arquivos = new Map<string, Arquivo>();
  const noVideo = criarOfertas(loja, daTv);
  const planejar = criarPlanos(loja);
  const sigla = loja.nome.slice(0, 2).toUpperCase();

  const guardar = (novo: Arquivo) => {
    arquivos.set(novo.sha256, novo);
    return novo.sha256;
  };

  // Ends are exclusive: a promotion whose last day is the 10th ends at 00:00 on the 11th. With
  // acabaHoje the last day is today for all of them, whatever their own date.
  const promocoes = (acabaHoje: boolean) =>
    daTv.vigentes().map(({ produto, de, por, promocao }) => ({
      produto,
      from: decimal(de),
      to: decimal(por),
      startsAt: meiaNoite(promocao.de),
      endsAt: meiaNoite(somarDias(acabaHoje ? diaLocal(loja.agora()) : promocao.ate, 1)),
    }));

  /** Products at their everyday price. */
  const destaques = () =>
    loja.catalogo.produtos
      .slice(500, 517)
      .map(produto => ({ produto, from: null, to: decimal(produto.noCaixa ?? 0), startsAt: null, endsAt: null }));

  // Each tone lasts 0.35 s, so the three-tone opening takes 1.05 s. Offers get rising pairs, the
  // third one (i = 2) 370 and 480 Hz, which gives each offer's clip a digest of its own.
  const clip = (hertz: number[]) => guardar(arquivo('audio/wav', gravarTons(hertz, 0.35)));

  const musica = async () => {
    const { sha256, bytes } = await musicaDaLoja();
    // The song belongs to the module, but arquivo and parte look only in this instance's map, so
    // it has to be entered here too.
    guardar({ sha256, bytes, contentType: 'audio/mpeg' });
    // Takes the digest from the text of the page's own script. This track's bytes are not stored
    // here, and without a match the digest is undefined.
    const doApp = /"sha256":"([\da-f]{64})"/.exec(daPagina('musicas/aruve-feira.js').toString())?.[1];
    return {
      tracks: [
        { kind: 'LOJA', sha256, parts: Math.ceil(bytes.length / PARTE) },
        { kind: 'ARUVE', id: 'aruve-feira', sha256: doApp },
      ],
      random: false,
      level: 80,
      ceiling: 0.4,
      voiceShare: 0.5,
      underVoice: 0.2,
    };
  };

  const video = () => {
    const escolha = { theme: 'festa-junina', voice: SEM_VOZ, music: 'SEM_MUSICA', showFrom: true };
    // Blocked offers are dropped before the cut to four, so they take no place in the video. With
    // none left the answer is null.
    const ofertas = noVideo().filter(o => !o.block);
    return ofertas.length ? planejar(escolha, ofertas.slice(0, 4), `tv-${loja.id}`, null) : null;
  };

  const responder = async (ajuste: AjusteDaTv) => {
    const { config, fundo, logo, voz, intervalo = 10, musica: comMusica } = ajuste;
    const completa = { ...CONFIG, ...config };
    const ofertas = completa.show === 'DESTAQUES' ? destaques() : promocoes(ajuste.acabaHoje === true);
    // False unless the store's own picture is chosen; any other fundo is then sent as the id of a
    // gallery theme.
    const seuFundo = fundo === 'LOJA' && guardar(arquivo('image/jpeg', daPagina('fundos/hortifruti.jpg')));
    return {
      config: completa,
      store: { name: loja.nome, initials: sigla, color: '#0E4FA8' },
      sectorWithoutOffers: false,
      offers: ofertas.map(({ produto, ...oferta }) => {
        // The photo is decoded from base64 first, so its digest is that of the image bytes, not of
        // their text form.
        const { contentType, imageBase64 } = fotoDaOferta(loja.catalogo, produto);
        const photo = guardar(arquivo(contentType, Buffer.from(imageBase64, 'base64')));
        const { productId, descricao: name, unidade: unit } = produto;
        return { productId, name, unit, ...oferta, photo, limit: null };
      }),
      backgrounds: fundo
        ? [
            {
              startsAt: meiaNoite('2020-01-01'),
              endsAt: meiaNoite('2100-01-01'),
              background: seuFundo ? { kind: 'LOJA', sha256: seuFundo } : { kind: 'GALERIA', id: fundo },
            },
          ]
        : [],
      images: logo
        ? [{ sha256: guardar(desenharLogo(sigla)), width: 300, height: 100, logo: true, x: 20, y: 20, w: 150 }]
        : [],
      ...(voz && {
        sound: {
          clips: [
            { kind: 'A', sha256: clip([523, 659, 784]), productId: null },
            ...ofertas.map(({ produto: { productId } }, i) => ({
              kind: 'O',
              sha256: clip([330 + 20 * i, 440 + 20 * i]),
              productId,
            })),
          ],
          mode: voz,
          volume: 70,
          intervalMin: intervalo,
        },
      }),
      ...(comMusica && { music: await musica() }),
      ...(completa.betweenVideo === 'OFERTAS' && { offerVideo: video() }),
    };
  };

  return {
    responder,
    arquivo: (sha256: string) => {
      const achado = arquivos.get(sha256);
      return achado && { contentType: achado.contentType, imageBase64: achado.bytes.toString('base64') };
    },
    /** One part of a song. */
    parte: (sha256: string, numero: number) => {
      const achado = arquivos.get(sha256);
      const parts = Math.ceil((achado?.bytes.length ?? 0) / PARTE);
      // Parts count from 0. A song of 150,000 bytes has 3: parts 0 and 1 with 65,536 bytes each,
      // part 2 with the remaining 18,928. Number 3, a negative number, NaN or an unknown digest
      // gives undefined.
      if (!achado || !(numero >= 0 && numero < parts)) return undefined;
      const bytes = achado.bytes.subarray(numero * PARTE, (numero + 1) * PARTE);
      return { contentType: achado.contentType, part: numero, parts, imageBase64: bytes.toString('base64') };
    },
  };
};
