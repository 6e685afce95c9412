/** The cloud's origin, written in by the build from the setting ARUVE_NUVEM. */
declare const __NUVEM_ARUVE__: string;

/** Settings of the build that are absent unless somebody sets them. */
interface ImportMetaEnv {
  /** The maps service that leads to a customer's house. */
  readonly ARUVE_MAPAS?: string;
  /** The support panel's tickets: an address that ends in a slash. */
  readonly ARUVE_SUPORTE?: string;
}
