/*
 * Turns the store's running promotions into a list of offers, and a chosen few of them into the
 * plan of a video. Both factories bind the store once and hand back a function: the first reads
 * promotions, stock and clock anew at each call, the second works from the offers it is given. An
 * offer carries `klass`, which picks the notice shown in its scene, and `block`, which the planner
 * does not look at, so the caller must. Amounts stay in cents until a scene writes them as text.
 */
import { fotoDaOferta, sha256DaFoto } from '../dados/embalagens.ts';
import { type Produto, saldo } from '../dados/produtos.ts';
import { situacaoDe, vivos } from '../dados/promocoes.ts';
import { decimal } from '../dinheiro.ts';
import type { Loja } from '../loja.ts';
import { type Corpo, texto } from '../rotas.ts';
import { diaBR, diaLocal } from '../tempo.ts';

/**
 * A request sends this in `voice` for a silent video. The plan then drops its two notes about a
 * generated voice, though its scenes keep their `speech`.
 */
export const SEM_VOZ = 'SEM_VOZ';
const COR = '#0E4FA8';

/**
 * The keys are the classes that `classeDe` answers. NORMAL is null, so `banner` is null for a
 * product without a notice.
 */
const AVISOS = {
  ALCOOL: { kind: 'ALCOOL', text: 'BEBA COM MODERAÇÃO. ESTE PRODUTO É DESTINADO A ADULTOS.' },
  LEITE: {
    kind: 'LEITE',
    text: 'O MINISTÉRIO DA SAÚDE INFORMA: O ALEITAMENTO MATERNO EVITA INFECÇÕES E ALERGIAS E É RECOMENDADO ATÉ OS 2 (DOIS) ANOS DE IDADE OU MAIS.',
  },
  NORMAL: null,
};

/** Products that need a legal notice. Alcohol is also kept out of some videos. */
const classeDe = ({ descricao }: Produto): keyof typeof AVISOS =>
  /\b(CERVEJA|VINHO|CACHAÇA)\b/.test(descricao) ? 'ALCOOL' : /\bLEITE\b/.test(descricao) ? 'LEITE' : 'NORMAL';

/** Which products are sold out, and whether the store checks its stock. */
export interface NaTv {
  esgotou(produto: Produto): boolean;
  confere(): boolean;
}

/** The offers that run now. `block` says why one may be in no video. */
export const criarOfertas = (loja: Loja, { esgotou, confere }: NaTv) => {
  // The first reason that holds wins: the sold-out mark counts even while stock is not checked,
  // and a balance of zero or less blocks only while it is.
  const bloqueio = (p: Produto) => {
    if (esgotou(p)) return 'ESGOTOU';
    if (confere() && saldo(p) <= 0) return 'SEM_ESTOQUE';
    return p.fracionado ? 'PESAVEL' : null;
  };
  // Balances are in thousandths of a unit: 4999 gives an `onHand` of 4, and `lowStock` as well
  // while the store checks its stock.
  return () =>
    loja.promocoes
      .filter(p => situacaoDe(p, diaLocal(loja.agora())) === 'ATIVA' && !p.arquivadaEm)
      .flatMap(promocao =>
        vivos(promocao).map(({ produto, de, por }) => ({
          productId: produto.productId,
          promotionId: promocao.id,
          promotionCode: promocao.codigo,
          name: produto.descricao,
          brand: produto.grupo,
          unit: produto.unidade,
          fromCents: de,
          toCents: por,
          startsOn: promocao.de,
          endsOn: promocao.ate,
          lotQty: null,
          onHand: Math.floor(saldo(produto) / 1000),
          lowStock: confere() && saldo(produto) < 5000,
          photoSha256: sha256DaFoto(fotoDaOferta(loja.catalogo, produto)),
          illustrative: false,
          klass: classeDe(produto),
          block: bloqueio(produto),
        })),
      );
};

export type Oferta = ReturnType<ReturnType<typeof criarOfertas>>[number];

/** Two short lines: a picture has no room for a theme's whole name in one. */
const titulo = (tema: string | null): [string, string] => {
  // Without a theme the default gives OFERTAS and DA SEMANA. 'dia-das-criancas' gives DIA and DAS
  // CRIANCAS; a theme of one word, such as 'natal', goes below OFERTAS.
  const [primeira = '', ...resto] = (tema ?? 'ofertas-da-semana').toUpperCase().split('-');
  return resto.length ? [primeira, resto.join(' ')] : ['OFERTAS', primeira];
};

const fala = (mark: string, text: string) => ({ mark, text });

/** Makes the plan of a video: what it shows and says, scene by scene. */
export const criarPlanos = (loja: Loja) => {
  // 'Albuquerque Materiais · Centro' gives the name, the initials AL and the place 'Centro ·
  // Manaus/AM'. Without the separator the district stays empty.
  const [name = '', bairro = ''] = loja.nome.split(' · ');
  const dados = {
    name,
    initials: name.slice(0, 2).toUpperCase(),
    color: COR,
    place: `${bairro} · Manaus/AM`,
  };

  // `comDe` governs the old price in three places at once, `fromText`, `fromCents` and the spoken
  // 'de' part, so that picture and voice agree.
  const cena = (o: Oferta, i: number, total: number, comDe: boolean) => {
    const [toInt, toDec] = decimal(o.toCents).split('.');
    return {
      kind: 'OFERTA',
      index: i + 1,
      total,
      offer: {
        productId: o.productId,
        name: o.name,
        sub: o.brand,
        fromText: comDe ? decimal(o.fromCents).replace('.', ',') : null,
        fromCents: comDe ? o.fromCents : null,
        toInt,
        toDec,
        toCents: o.toCents,
        perKg: false,
        validity: `Válido até ${diaBR(o.endsOn)} ou enquanto durar o estoque desta loja`,
        banner: AVISOS[o.klass],
        photoSha256: o.photoSha256,
        illustrative: false,
      },
      speech: [
        ...(comDe ? [fala('de', `De ${decimal(o.fromCents)}`)] : []),
        fala('por', `${o.name} por ${decimal(o.toCents)}`),
      ],
    };
  };

  // The scenes are the opening, then one for each offer, then the closing. Other code counts on
  // this: it takes the offers as the scenes less two, and a scene's position as its number.
  return (corpo: Corpo, ofertas: readonly Oferta[], videoId: string, galleryMusic: Corpo | null) => {
    // Days written as year, month, day sort as text in the order of time, so the first and the
    // last entry are the earliest and the latest end.
    const dias = ofertas.map(o => o.endsOn).sort();
    const lastEndsOn = dias.at(-1) ?? diaLocal(loja.agora());
    // One date for the whole video is given only if all offers end on the same day. Otherwise, and
    // without offers, this is null and the texts point to the validity of each offer.
    const until = dias[0] === lastEndsOn ? lastEndsOn : null;
    const galleryId = corpo.theme === 'AUTO' || corpo.theme === 'COR_DA_LOJA' ? null : texto(corpo, 'theme');
    const falada = corpo.voice !== SEM_VOZ;
    // The opening also uses this without its first three characters, 'ou ', so a new wording must
    // begin with them too.
    const emTodas = 'ou enquanto durar o estoque desta loja';
    return {
      contract: '1.0.0',
      videoId,
      createdAt: loja.agora().toISOString(),
      store: dados,
      theme: { choice: corpo.theme, galleryId, color: COR, title: titulo(galleryId) },
      voice: texto(corpo, 'voice'),
      music: texto(corpo, 'music'),
      showFrom: corpo.showFrom === true,
      until,
      lastEndsOn,
      footer: `${falada ? 'Voz gerada por IA · ' : ''}Feito no ARUVÉ Commerce`,
      scenes: [
        {
          kind: 'ABERTURA',
          title: titulo(galleryId),
          validityBadge: until
            ? `Válido até ${diaBR(until)} ${emTodas}`
            : `Confira a validade de cada oferta · ${emTodas.slice(3)}`,
          speech: [fala('tit', `Ofertas da ${loja.nome}`)],
        },
        ...ofertas.map((o, i) => cena(o, i, ofertas.length, corpo.showFrom === true)),
        {
          kind: 'FECHO',
          validityLine1: until ? 'Ofertas válidas até' : 'Confira a validade',
          validityLine2: until ? diaBR(until) : 'de cada oferta',
          validityLine3: emTodas,
          address: corpo.showAddress === true ? 'Av. Eduardo Ribeiro, 520 · (92) 3555-0199' : null,
          place: dados.place,
          aiNotice: falada ? 'Locução com voz gerada por inteligência artificial.' : null,
          speech: [fala('val', 'Confira a validade'), fala('end', dados.place)],
        },
      ],
      ...(galleryMusic && { galleryMusic }),
    };
  };
};

export type Plano = ReturnType<ReturnType<typeof criarPlanos>>;
