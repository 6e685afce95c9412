/** The cloud's origin, written in by the build from the setting ARUVE_NUVEM. */
declare const __NUVEM_ARUVE__: string;

/** Settings of the build that are absent unless somebody sets them. */
interface ImportMetaEnv {
  /** The maps service that leads to a customer's house. */
  readonly ARUVE_MAPAS?: string;
  /** The chat service that a customer is written to by. */
  readonly ARUVE_CONVERSAS?: string;
  /** The support panel's tickets: an address that ends in a slash. */
  readonly ARUVE_SUPORTE?: string;
}

/** Drawn at build time (loja-local/vite.ts): the numbers of the demo's quotes, by number. */
declare module 'virtual:desenhos-da-demonstracao' {
  export const QR_ORCAMENTO_DEMO: Readonly<Record<string, string>>;
  export const BARRAS_ORCAMENTO_DEMO: Readonly<Record<string, string>>;
}

/** The network that the photos' worker fetches (ferramentas/silueta.ts). */
declare module 'virtual:silueta' {
  /** In pieces. */
  export const MODELO: readonly { url: string; bytes: number }[];
  export const BYTES_DO_MOTOR: number;
}
