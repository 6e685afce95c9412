/*
 * Holds the choices and the fixed sentences of the offers video, and the small functions that pick
 * or fill them. The tables are keyed by ids that travel to and from the store, so an id must stay
 * as it is while a name is only for the eye. `motivoFora` and `legendaDoVideo` choose among the
 * sentences of `TEXTOS_VIDEO`, and the refusals reuse some of them, so one edit can show in
 * several places. The monthly quota of `LIMITES_VIDEO` is also written out as a number inside a
 * sentence of `FRASES_VIDEO`; the two have to change together.
 */
import { diaBR, doisDigitos } from '../../kit/dia';
import { deCentavos } from '../../kit/dinheiro';
import type { PlanoDoVideo } from '../../video/plano';
import type { OfertaDoVideo, SituacaoDoVideo } from './contrato';

// The store's server and the back office have these same tables and sentences: do not change them here alone.

export const LIMITES_VIDEO = { maxOffers: 6, monthlyVoiceQuota: 15 } as const;

/**
 * Having no voice is an entry like the others, so that a list or `vozDe` needs no special case; it
 * is the one whose `gender` is null. `as const` keeps the ids as literal types.
 */
export const VOZES_VIDEO = [
  { id: 'FRANCISCA', name: 'Francisca', gender: 'F' },
  { id: 'BRENDA', name: 'Brenda', gender: 'F' },
  { id: 'THALITA', name: 'Thalita', gender: 'F' },
  { id: 'ANTONIO', name: 'Antonio', gender: 'M' },
  { id: 'HUMBERTO', name: 'Humberto', gender: 'M' },
  { id: 'PEDRO', name: 'Pedro', gender: 'M' },
  { id: 'SEM_VOZ', name: 'Sem voz', gender: null },
] as const;
/**
 * Must equal the id of the last entry above: `motivoFora` compares the chosen voice with this
 * constant to keep alcohol out of a silent video.
 */
export const SEM_VOZ = 'SEM_VOZ';

/**
 * The choices that need no track id. A track of the gallery is not listed here, since it takes a
 * second value to say which one. Both names are also spelled out in the refusal
 * `MUSIC_NOT_ALLOWED`, so a new name has to be written there too.
 */
export const MUSICAS_VIDEO = [
  { id: 'ANIMADA_1', name: 'Animada 1' },
  { id: 'SEM_MUSICA', name: 'Sem música' },
] as const;
/** The choice of a track of the TVs' gallery, which `galleryTrack` names. */
export const MUSICA_GALERIA = 'GALERIA';

/** The themes of a video. `screen` holds the two lines of its title. */
export const TEMAS_VIDEO = [
  { galleryId: 'ano-novo', screen: ['OFERTAS DE', 'ANO NOVO'], name: 'Ofertas de Ano Novo' },
  { galleryId: 'carnaval', screen: ['CARNAVAL', 'DE OFERTAS'], name: 'Carnaval de Ofertas' },
  { galleryId: 'pascoa', screen: ['OFERTAS', 'DE PÁSCOA'], name: 'Ofertas de Páscoa' },
  { galleryId: 'dia-das-maes', screen: ['ESPECIAL', 'DIA DAS MÃES'], name: 'Especial Dia das Mães' },
  { galleryId: 'festa-junina', screen: ['ARRAIÁ', 'DE OFERTAS'], name: 'Arraiá de Ofertas' },
  { galleryId: 'parintins', screen: ['OFERTAS DO', 'BOI-BUMBÁ'], name: 'Ofertas do Boi-Bumbá' },
  { galleryId: 'dia-dos-pais', screen: ['ESPECIAL', 'DIA DOS PAIS'], name: 'Especial Dia dos Pais' },
  { galleryId: 'semana-da-patria', screen: ['SEMANA', 'DA PÁTRIA'], name: 'Semana da Pátria' },
  { galleryId: 'dia-das-criancas', screen: ['DIA DAS', 'CRIANÇAS'], name: 'Ofertas do Dia das Crianças' },
  { galleryId: 'black-friday', screen: ['BLACK', 'FRIDAY'], name: 'Black Friday' },
  { galleryId: 'festival-de-dezembro', screen: ['FESTIVAL', 'DE DEZEMBRO'], name: 'Festival de Dezembro' },
  { galleryId: 'feliz-natal', screen: ['OFERTAS', 'DE NATAL'], name: 'Ofertas de Natal' },
  { galleryId: 'aniversario', screen: ['ANIVERSÁRIO', 'DA LOJA'], name: 'Aniversário da Loja' },
  { galleryId: 'acougue', screen: ['OFERTAS DO', 'AÇOUGUE'], name: 'Ofertas do Açougue' },
  { galleryId: 'hortifruti', screen: ['OFERTAS DO', 'HORTIFRÚTI'], name: 'Hortifrúti' },
  { galleryId: 'padaria', screen: ['OFERTAS DA', 'PADARIA'], name: 'Ofertas da Padaria' },
] as const;

/**
 * Only these two fields of the store are needed, so a caller can pass the plan's whole store or a
 * small object.
 */
type Lugar = Pick<PlanoDoVideo['store'], 'name' | 'place'>;
/**
 * A null or empty place drops the separator as well: "Mercado · Centro" with a place, plain
 * "Mercado" without one.
 */
const lojaELugar = ({ name, place }: Lugar) => `${name}${place ? ` · ${place}` : ''}`;

/**
 * The functions among these sentences expect days that are already formatted for reading, such as
 * 24/12/2026, and put them in as they come; the callers run `diaBR` first. The plain strings are
 * shared by reference with `BLOQUEIOS` and `FRASES_VIDEO` below, which is why this table has to be
 * defined before them.
 */
export const TEXTOS_VIDEO = {
  t1Title: 'Antes de publicar',
  t1Body: 'O vídeo é uma oferta da sua loja. Quem mostrar o vídeo até a validade pode exigir o preço.',
  t1Items: [
    'Confira produto, foto, preço e validade.',
    'Tenha estoque para atender.',
    'Não encerre a promoção antes da data do vídeo.',
  ],
  t1Ai: 'A locução usa voz gerada por inteligência artificial. O aviso fica no vídeo.',
  t1Check: 'Conferi as ofertas. A loja é responsável pelo que publicar e vai cumprir os preços até a validade.',
  t1Help:
    'O que aparece no vídeo vale como oferta (Código de Defesa do Consumidor, art. 30). Se a loja recusar, o cliente pode exigir o preço, levar um produto equivalente ou desistir (art. 35). O vídeo continua circulando nas redes depois que a promoção acaba, por isso a validade aparece em todas as cenas.',
  // Shown under a film that still holds. The day is the plan's `lastEndsOn`, so with mixed offers
  // it is the latest one.
  t2: (validade: string) => `Válido até ${validade}. Depois dessa data, apague dos seus status e publicações.`,
  // The caption when one last day holds for all the offers. It names the store because the text
  // travels away from the app, where nothing else says whose stock is meant.
  t2b: (validade: string, loja: Lugar) =>
    `Ofertas válidas até ${validade} ou enquanto durar o estoque desta loja. ${lojaELugar(loja)}.`,
  // The caption when the offers end on different days: no single date would be true for all, so it
  // sends the reader to the dates in the video.
  t2bMixed: (loja: Lugar) =>
    `Confira a validade de cada oferta no vídeo. Enquanto durar o estoque desta loja. ${lojaELugar(loja)}.`,
  // Takes the place of `t2` from the day after the last one, at the same time as the share button
  // is disabled.
  t4: (validade: string) =>
    `Este vídeo venceu em ${validade}. Apague dos seus status e publicações. Ele não pode mais ser compartilhado por aqui.`,
  t5a: 'Cigarro não pode entrar em vídeo de oferta: a propaganda é proibida por lei (Lei 9.294/1996, art. 3º).',
  t5b: 'Este produto não pode ter promoção anunciada (Lei 11.265/2006, art. 4º).',
  t5c: 'Remédios ainda não entram no vídeo das ofertas.',
  t6: 'Bebida alcoólica: o vídeo vai mostrar e falar "Beba com moderação. Este produto é destinado a adultos."',
  t7: 'Leite: o vídeo mostra o aviso do Ministério da Saúde exigido por lei (Lei 11.265/2006, art. 5º).',
  // The quantity goes into the sentence unformatted, so it has to be a number by then. The store
  // may write it as text; the schema `situacaoDoVideo` turns "3" into 3 and "12.000" into 12
  // beforehand.
  t8: (n: number) =>
    `Estoque baixo: ${n} unidades. Anunciar o que pode acabar logo pode ser visto como isca. Informe a quantidade da oferta ou retire do vídeo.`,
  t10: 'O vídeo já publicado não some das redes. A frase "enquanto durar o estoque" ajuda, mas o cliente pode pedir um produto equivalente pelo preço anunciado.',
  voiceOff: 'Locução ainda não liberada. O vídeo sai só com música.',
  alcoholNoVoice: 'Bebida alcoólica só entra no vídeo com locução (o aviso "Beba com moderação" precisa ser falado).',
  noStock: 'Sem estoque nesta loja: não entra no vídeo.',
  soldOut: 'Marcado "Esgotou": não entra no vídeo.',
  stockByStore:
    'Esta loja não confere estoque no sistema. O vídeo continua nas redes mesmo depois de tocar em Esgotou.',
  stockRecord: 'estoque sob responsabilidade da loja',
} as const;

/**
 * The sentence for each block code that has one. Two codes may share a sentence, as
 * `FORMULA_INFANTIL` and `PUERICULTURA` do. The type is open to any string because the code comes
 * from the store, so look codes up through `motivoFora`, which copes with those not listed.
 */
const BLOQUEIOS: Readonly<Record<string, string>> = {
  CIGARRO: TEXTOS_VIDEO.t5a,
  FORMULA_INFANTIL: TEXTOS_VIDEO.t5b,
  PUERICULTURA: TEXTOS_VIDEO.t5b,
  MEDICAMENTO: TEXTOS_VIDEO.t5c,
  SEM_ESTOQUE: TEXTOS_VIDEO.noStock,
  ESGOTOU: TEXTOS_VIDEO.soldOut,
  PESAVEL: 'Pesável ainda não entra no vídeo (a Promoção não aceita pesável nesta etapa).',
};

/** The store's refusals by their reason. */
export const FRASES_VIDEO = {
  NOT_ALLOWED: 'Seu perfil não gera o vídeo das ofertas: peça ao proprietário a permissão "Gerar o vídeo das ofertas".',
  OFFERS_CHANGED:
    'As promoções mudaram desde a tela (preço, validade ou estoque). A lista foi relida: confira e gere de novo.',
  OFFER_NOT_ELIGIBLE: 'Uma das ofertas não pode entrar no vídeo agora. A lista foi relida: confira.',
  THEME_NOT_ALLOWED:
    'Este tema não vale para estas ofertas (Black Friday pede "de" em todas; tema infantil não aceita bebida alcoólica).',
  VOICE_DISABLED: TEXTOS_VIDEO.voiceOff,
  VOICE_QUOTA_EXHAUSTED:
    'Os 15 vídeos com voz deste mês acabaram. Gere "Sem voz" (sem limite) ou espere o mês que vem.',
  VOICE_PROVIDER_FAILED:
    'A voz não respondeu agora. Tente de novo em instantes (o vídeo já reservado não gasta outro da cota) ou gere "Sem voz".',
  CLOUD_UNAVAILABLE: 'Sem ligação com a nuvem agora: a voz não está disponível. Gere "Sem voz" ou tente de novo.',
  VIDEO_NOT_FOUND: 'O vídeo preparado venceu (3 horas). Gere de novo.',
  TOO_MANY_CALLS: 'Muitos pedidos de voz para este vídeo. Gere de novo.',
  PHOTO_NOT_FOUND: 'Foto não encontrada.',
  FIELD_INVALID: 'Confira as opções do vídeo.',
  SCRIPT_REJECTED: 'O texto falado foi recusado. Confira o nome dos produtos.',
  PERMISSION_DENIED: 'Seu perfil não vê o vídeo das ofertas.',
  APP_FUNCTION_OFF: 'Promoções está desligado para o seu perfil no App.',
  MUSIC_NOT_ALLOWED: 'A chave "No vídeo das ofertas" está desligada: escolha Animada 1 ou Sem música.',
  MUSIC_NOT_FOUND: 'Esta música não está mais na galeria. Escolha outra.',
} as const;

/** Why an offer cannot enter a video with this voice; null when it can. */
export const motivoFora = ({ block, klass }: Pick<OfertaDoVideo, 'block' | 'klass'>, voz: string): string | null => {
  // `Object.hasOwn` keeps inherited names out: without it the code "toString" would find the
  // function of the object's prototype instead of a sentence.
  const bloqueio = block !== null && Object.hasOwn(BLOQUEIOS, block) ? BLOQUEIOS[block] : undefined;
  // The block comes first, because choosing a voice would not lift it. A sold-out alcoholic offer
  // gives `soldOut` with or without a voice; one without a block gives `alcoholNoVoice` for
  // `SEM_VOZ` and null for `FRANCISCA`.
  return bloqueio ?? (klass === 'ALCOOL' && voz === SEM_VOZ ? TEXTOS_VIDEO.alcoholNoVoice : null);
};

/** Offers that the store lets into a video come first. */
export const ofertasDaTela = ({ offers }: Pick<SituacaoDoVideo, 'offers'>): OfertaDoVideo[] => [
  ...offers.filter(o => !o.block),
  ...offers.filter(o => o.block),
];

/** The caption that the person pastes beside the video. */
export const legendaDoVideo = ({ until, store }: Pick<PlanoDoVideo, 'until' | 'store'>): string =>
  until ? TEXTOS_VIDEO.t2b(diaBR(until), store) : TEXTOS_VIDEO.t2bMixed(store);

/** Whether a video has expired, by the store's day. On its last day it still holds. */
export const venceu = (lastEndsOn: string, today: string): boolean => today > lastEndsOn;

/** Whole reais without a dot between the thousands, as the video itself shows them. */
export const dinheiro = (centavos: number): string => deCentavos(centavos).replace('.', ',');

/**
 * Minutes and seconds for a label. Minutes are not carried into hours, so 3600 seconds read as
 * 60:00.
 */
export const duracaoCurta = (segundos: number): string => {
  // Rounding the whole length first keeps the seconds below 60: 59.5 becomes 60 and then 1:00.
  // Rounding after the split could give 0:60. Lengths below zero are shown as 0:00.
  const s = Math.max(0, Math.round(segundos));
  return `${Math.floor(s / 60)}:${doisDigitos(s % 60)}`;
};

/**
 * An id that is not in the table is shown as it is, so a voice that only the store knows still
 * gets a label.
 */
export const vozDe = (id: string): string => VOZES_VIDEO.find(v => v.id === id)?.name ?? id;
/**
 * Gives the one-line name, not the two lines of `screen`, which can differ: `hortifruti` gives
 * "Hortifrúti". An unknown id comes back unchanged, and so does the empty string that the header
 * passes for a plan without a theme of the gallery.
 */
export const nomeDaGaleria = (id: string): string => TEMAS_VIDEO.find(t => t.galleryId === id)?.name ?? id;
