/** The cloud's origin, written in by the build from the setting ARUVE_NUVEM. */
declare const __NUVEM_ARUVE__: string;
