import type { Plugin } from 'vite';

/** Mounts the local cloud and store on the app's own origin. */
export const lojaLocal = (): Plugin => ({ name: 'loja-local' });
