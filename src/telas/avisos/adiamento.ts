const CHAVE = 'aruve-avisos-adiado';

/** The day changes at midnight UTC, on every device alike. */
const diaUtc = (agora: Date) => agora.toISOString().slice(0, 10);

export const adiadoHoje = (agora: Date): boolean => {
  try {
    return localStorage.getItem(CHAVE) === diaUtc(agora);
  } catch {
    return false;
  }
};

export const adiarPorHoje = (agora: Date) => {
  try {
    localStorage.setItem(CHAVE, diaUtc(agora));
  } catch {
    // No storage in this browser: the app asks again at the next login.
  }
};
