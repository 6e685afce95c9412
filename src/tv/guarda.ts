import type { GuardaDaTv } from './contrato';

/** Keeps a text in the browser. Without storage the TV has to be linked anew at each opening. */
export const guardaNoNavegador = (chave: string): GuardaDaTv => ({
  ler: () => {
    try {
      return localStorage.getItem(chave);
    } catch {
      return null;
    }
  },
  gravar: texto => {
    try {
      if (texto) localStorage.setItem(chave, texto);
      else localStorage.removeItem(chave);
    } catch {
      // Without storage the TV's loop (tv.ts) has the text in memory.
    }
  },
});

export const guardaNaMemoria = (texto: string | null): GuardaDaTv => ({
  ler: () => texto,
  gravar: novo => {
    texto = novo;
  },
});
