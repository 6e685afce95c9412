/** The cloud's origin, written in by the build from the setting ARUVE_NUVEM. */
declare const __NUVEM_ARUVE__: string;

/** Settings of the build that are absent unless somebody sets them. */
interface ImportMetaEnv {
  /** The maps service that leads to a customer's house. */
  readonly ARUVE_MAPAS?: string;
  /** The chat service by which people write to customers. */
  readonly ARUVE_CONVERSAS?: string;
  /** The support panel's tickets: an address that ends in a slash. */
  readonly ARUVE_SUPORTE?: string;
}

/** QR and barcode of the demo's quotes, by the quote's number. The build draws them (loja-local/vite.ts). */
declare module 'virtual:desenhos-da-demonstracao' {
  export const QR_ORCAMENTO_DEMO: Readonly<Record<string, string>>;
  export const BARRAS_ORCAMENTO_DEMO: Readonly<Record<string, string>>;
}

/** The neural network that takes the background off photos; their worker fetches it (ferramentas/silueta.ts). */
declare module 'virtual:silueta' {
  /** The network's file, in pieces. */
  export const MODELO: readonly { url: string; bytes: number }[];
  export const BYTES_DO_MOTOR: number;
}
