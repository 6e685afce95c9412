/** What comes with the app beside its code: pictures behind the offers, and music under them. */

/** The decorations as SVG paths, drawn around the origin and some 20 units high. */
export const FORMAS = {
  balao: 'M0-10C7-10 9-3 7 2C5 6 2 8 0 9L2 12H-2L0 9C-2 8-5 6-7 2C-9-3-7-10 0-10Z',
  bandeirinha: 'M-8-10H8V10L0 4L-8 10Z',
  bolinha: 'M-6 0A6 6 0 1 0 6 0A6 6 0 1 0-6 0Z',
  carne: 'M-10 1C-10-7-3-10 4-8C11-6 11 2 6 4C2 6 0 5-2 8C-5 11-10 8-10 1ZM4-4A2 2 0 1 0 4 0A2 2 0 1 0 4-4Z',
  confete: 'M-3-8L3-7L2 8L-4 7Z',
  coracao: 'M0 9C-14-1-8-11 0-5C8-11 14-1 0 9Z',
  estrela: 'M0-11L3-3.5L11-3L5 2L7 10L0 5.5L-7 10L-5 2L-11-3L-3-3.5Z',
  floco: 'M-1-11H1V-2L8-7L9-5L2-1V1L9 5L8 7L1 2V11H-1V2L-8 7L-9 5L-2 1V-1L-9-5L-8-7L-1-2Z',
  folha: 'M0-11C9-5 8 6 0 11C-8 6-9-5 0-11ZM-.6-6V9H.6V-6Z',
  gravata: 'M-4-11H4L2-6L5 6L0 11L-5 6L-2-6Z',
  losango: 'M0-10L9 0L0 10L-9 0Z',
  ovo: 'M0-11C6-11 8-2 8 3C8 8 4 10 0 10C-4 10-8 8-8 3C-8-2-6-11 0-11Z',
  pena: 'M0-13C5-6 5 5 1 9L.5 13H-.5L-1 9C-5 5-5-6 0-13Z',
  pinheiro: 'M0-12L5-5H2L7 2H3L9 9H1.5V12H-1.5V9H-9L-3 2H-7L-2-5H-5Z',
  raio: 'M3-12L-7 2H-1L-3 12L7-3H1Z',
  trigo:
    'M0-12C3-9 3-6 0-4C-3-6-3-9 0-12ZM1-3C5-6 7-5 7-2C5 1 3 1 1 0ZM-1-3C-5-6-7-5-7-2C-5 1-3 1-1 0ZM1 3C5 0 7 1 7 4C5 7 3 7 1 6ZM-1 3C-5 0-7 1-7 4C-5 7-3 7-1 6ZM-.5 0H.5V13H-.5Z',
} as const;

/**
 * What one background is painted from. Each theme gives two pictures, a lying one and an upright
 * one.
 */
interface Tema {
  /**
   * Names the files, 'carnaval' giving carnaval.jpg and carnaval-em-pe.jpg, and also seeds the
   * random numbers. Another id therefore means new files and a new arrangement of the decorations.
   */
  id: string;
  /** Colours of the light behind the offers, from its middle outwards. */
  luz: readonly [string, string, string];
  /**
   * One is drawn for each decoration with equal odds, whatever its shape; an empty list would make
   * them white.
   */
  enfeites: readonly string[];
  /**
   * Names of paths in FORMAS, which the type checks. A name that stands twice is drawn twice as
   * often: with 'pena', 'pena', 'estrela', about two of three decorations are feathers.
   */
  formas: readonly (keyof typeof FORMAS)[];
}

/**
 * Pictures are made only where the file is missing, so a change of colours or shapes here shows up
 * once the theme's two JPEGs have been deleted. The third light colour also tints the dark bands
 * and has to keep its six hex digits.
 */
export const TEMAS: readonly Tema[] = [
  {
    id: 'ano-novo',
    luz: ['#3a4fa3', '#1b2560', '#0a0e30'],
    enfeites: ['#ffd45e', '#ffffff', '#f3b73b'],
    formas: ['estrela', 'confete', 'floco'],
  },
  {
    id: 'carnaval',
    luz: ['#b3339c', '#7a1c8a', '#3d0c56'],
    enfeites: ['#ffd21f', '#21d0c3', '#ff6a3d', '#9bf04a'],
    formas: ['confete', 'bolinha', 'estrela', 'losango'],
  },
  {
    id: 'pascoa',
    luz: ['#8d5bb8', '#633a92', '#38205c'],
    enfeites: ['#ffc94d', '#ff9ec4', '#8fe0d2', '#fff1d6'],
    formas: ['ovo', 'folha', 'bolinha'],
  },
  {
    id: 'dia-das-maes',
    luz: ['#d8527f', '#ad2c5c', '#6a1437'],
    enfeites: ['#ffc4d6', '#ff8fb1', '#ffe9c9'],
    formas: ['coracao', 'folha', 'coracao'],
  },
  {
    id: 'festa-junina',
    luz: ['#c7591f', '#8e3413', '#4d1a0b'],
    enfeites: ['#ffd21f', '#2fa7e0', '#f04e3e', '#57c25a', '#ffffff'],
    formas: ['bandeirinha', 'bandeirinha', 'estrela'],
  },
  {
    id: 'parintins',
    luz: ['#c01f36', '#5c2266', '#0d2b78'],
    enfeites: ['#ff5a52', '#3f8cff', '#ffffff', '#ffd45e'],
    formas: ['pena', 'pena', 'estrela'],
  },
  {
    id: 'dia-dos-pais',
    luz: ['#2d6a9c', '#184468', '#0a2238'],
    enfeites: ['#8fc7ea', '#f0b24a', '#e8eef2'],
    formas: ['gravata', 'estrela', 'losango'],
  },
  {
    id: 'semana-da-patria',
    luz: ['#169447', '#0b6a34', '#053c22'],
    enfeites: ['#ffdf32', '#2f6fd0', '#ffffff'],
    formas: ['losango', 'estrela', 'bandeirinha'],
  },
  {
    id: 'dia-das-criancas',
    luz: ['#1f9bd1', '#1268a8', '#0a3a6b'],
    enfeites: ['#ffd21f', '#ff6b57', '#7be07a', '#ff9edb'],
    formas: ['balao', 'estrela', 'losango'],
  },
  {
    id: 'black-friday',
    luz: ['#3c3c42', '#1b1b1f', '#060608'],
    enfeites: ['#ffd21f', '#6a6a72', '#f04a3a'],
    formas: ['raio', 'losango', 'confete'],
  },
  {
    id: 'festival-de-dezembro',
    luz: ['#c2323a', '#7d1830', '#3c0a1f'],
    enfeites: ['#ffd45e', '#ffffff', '#ff8d6b'],
    formas: ['estrela', 'floco', 'bolinha'],
  },
  {
    id: 'feliz-natal',
    luz: ['#1c8a50', '#0f5c37', '#06331f'],
    enfeites: ['#e8413d', '#ffd45e', '#ffffff', '#4fc07c'],
    formas: ['pinheiro', 'bolinha', 'estrela', 'floco'],
  },
  {
    id: 'aniversario',
    luz: ['#e0633a', '#b0322f', '#641425'],
    enfeites: ['#ffd21f', '#ffffff', '#37c6c0', '#ff9ec4'],
    formas: ['balao', 'confete', 'balao', 'estrela'],
  },
  {
    id: 'acougue',
    luz: ['#b3302c', '#7c1719', '#40090d'],
    enfeites: ['#e8726a', '#ffd9c9', '#c94641'],
    formas: ['carne', 'folha'],
  },
  {
    id: 'hortifruti',
    luz: ['#4f9c35', '#2c6d25', '#133c16'],
    enfeites: ['#ff6b3d', '#ffcf3a', '#a6e05a', '#e8413d'],
    formas: ['folha', 'bolinha', 'folha'],
  },
  {
    id: 'padaria',
    luz: ['#b9772f', '#85491a', '#47240d'],
    enfeites: ['#ffd98c', '#f3b15a', '#fff0cf'],
    formas: ['trigo', 'trigo', 'bolinha'],
  },
];

/**
 * One piece of music. Tempo, chords and drums shape the sound, while the other fields go into the
 * module that carries it.
 */
interface Faixa {
  id: string;
  /** The file of the track's module, and the name that the module exports. */
  arquivo: string;
  /**
   * Written straight after `export const`, so it must be a valid identifier and the one that the
   * importing code asks for.
   */
  nome: 'MUSICA' | 'TRILHA_ANIMADA_1';
  /**
   * Copied unchanged into the module's record, beside the sound.
   */
  credito: string;
  /**
   * First state of the sequence that masks the MP3's bytes. The module carries it too, so that a
   * reader can run the same sequence and undo the mask. It has no part in the sound: the noise of
   * the drums starts from a state of its own.
   */
  semente: number;
  /**
   * Beats per minute. A track has 32 beats, so 112 gives 17.14 seconds, which is then rounded to
   * 714 whole MP3 blocks, or 17.136 seconds. The beat is stretched or shortened to fit that
   * length.
   */
  batidas: number;
  /** Lowest note of each bar's chord, in half tones from A, with its third. */
  acordes: readonly (readonly [baixo: number, terca: number])[];
  /** How much of the drums is heard, from 0 to 1. */
  bateria: number;
}

/**
 * Fills in the fields that follow from the id of a gallery track. All of these modules export the
 * same name, which does not clash because each has its own file. The return type leaves out seed,
 * tempo, chords and drums, so an entry that forgets one of them fails the type check.
 */
const daGaleria = (id: string): Pick<Faixa, 'id' | 'arquivo' | 'nome' | 'credito'> => ({
  id,
  arquivo: `tv/musicas/${id}.js`,
  nome: 'MUSICA',
  credito: 'ARUVÉ',
});

/** The tracks, each a loop of some 17 seconds. */
export const FAIXAS: readonly Faixa[] = [
  {
    id: 'ANIMADA_1',
    arquivo: 'video/trilha-animada-1.js',
    nome: 'TRILHA_ANIMADA_1',
    credito: 'ARUVÉ',
    semente: 20_261_207,
    batidas: 112,
    acordes: [
      [3, 4],
      [10, 4],
      [0, 3],
      [8, 4],
    ],
    bateria: 1,
  },
  {
    ...daGaleria('aruve-feira'),
    semente: 7_110_001,
    batidas: 112,
    acordes: [
      [5, 4],
      [2, 3],
      [10, 4],
      [0, 4],
    ],
    bateria: 0.8,
  },
  {
    ...daGaleria('aruve-fim-de-tarde'),
    semente: 7_110_002,
    batidas: 112,
    acordes: [
      [0, 3],
      [5, 3],
      [8, 4],
      [7, 4],
    ],
    bateria: 0.35,
  },
];
