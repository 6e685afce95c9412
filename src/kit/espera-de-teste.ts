import { vi } from 'vitest';

/** How many milliseconds `espera` has let pass. A test may set it back; `performance.now()` only ever goes on. */
export const relogio = { passaram: 0 };

const deVerdade = performance.now.bind(performance);
let pulou = 0;
performance.now = () => deVerdade() + pulou;

/** Takes no time: the clock jumps instead. For `vi.mock` of `kit/espera`. */
export const espera = vi.fn(async (ms: number) => {
  relogio.passaram += ms;
  pulou += ms;
});
