import { umaVez } from '../kit/uma-vez';

/**
 * When a phone is full its browser clears what sites have stored, unless they have asked it not to. To be called
 * before anything is kept that exists nowhere else; a browser that refuses still keeps it for now.
 */
export const pedirQueFique = umaVez(async () => {
  await navigator.storage?.persist?.().catch(() => false);
});
