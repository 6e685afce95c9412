export const espera = (ms: number) => new Promise<void>(pronto => setTimeout(pronto, ms));
