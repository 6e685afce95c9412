/** The models an offers TV is set to; V6 is the standing TV. */
export const MODELOS = ['V1', 'V2', 'V3', 'V4', 'V5', 'V6'] as const;
export type Modelo = (typeof MODELOS)[number];
export type Tema = 'VERMELHO' | 'AMARELO' | 'AZUL';

/** An amount in reais, as the store writes it. */
export type Reais = number | string;

export interface OfertaNaTela {
  id: string;
  nome: string;
  /** The unit of the price. What is sold in KG is weighed. */
  unidade: string;
  /** The price before the offer. */
  de: Reais | null;
  por: Reais;
  inicio: number | null;
  /** When the offer ends: 00h00 of the day after its last day. Null for a highlight at its normal price. */
  fim: number | null;
  foto: string | null;
  limite: number | null;
}

/** An image of the store's own. Its corner and width are thousandths of the screen; `ar` is height over width. */
export interface ImagemNaTela {
  url: string;
  logo: boolean;
  x: number;
  y: number;
  w: number;
  ar: number;
}

export interface Loja {
  nome: string;
  sigla: string;
}

/** Everything that an offers screen shows. The models read nothing else. */
export interface TelaDeOfertas {
  modelo: Modelo;
  /** How many offers each model shows at once, or "LISTA", as the store set it. */
  porTela: Readonly<Record<string, unknown>>;
  mostrar: 'PROMOCOES' | 'DESTAQUES';
  deRiscado: boolean;
  frase: 'ATE' | 'ESTOQUE';
  tema: Tema;
  cor: string | null;
  v5Titulo: 'SEMANA' | 'FDS' | 'MES';
  v6Faixa: boolean;
  loja: Loja;
  setor: string | null;
  semOferta: boolean;
  ofertas: readonly OfertaNaTela[];
  fundo: string | null;
  /** The time by which offers end: the trusted one, not the TV's clock. */
  agora: number;
  imagens: readonly ImagemNaTela[];
  /** Where the V5 seal was put: its centre, in thousandths of the screen. */
  validade: { x: number; y: number } | null;
  parado?: boolean;
  comLogo?: boolean;
}
