import { diaLocal } from '../kit/dia';

const CHAVE = 'aruve-atualizacao-depois';

/** Where "Depois" is kept. */
export interface Adiamento {
  ler(): string | null;
  gravar(valor: string): void;
}

/** Remembers a tap on "Depois". In a browser without storage only for as long as the page is open. */
export const adiamentoNoAparelho = (): Adiamento => {
  let naMemoria: string | null = null;
  return {
    ler: () => {
      try {
        return localStorage.getItem(CHAVE) ?? naMemoria;
      } catch {
        return naMemoria;
      }
    },
    gravar: valor => {
      naMemoria = valor;
      try {
        localStorage.setItem(CHAVE, valor);
      } catch {
        // No storage in this browser: `naMemoria` has the value.
      }
    },
  };
};

/** A version is put off until the device's own day ends. */
export const marcaDoAdiamento = (versionCode: number, agora: Date) => `${versionCode}|${diaLocal(agora)}`;
