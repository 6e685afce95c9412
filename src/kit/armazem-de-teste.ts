/** `localStorage` or `sessionStorage` for tests, which run without a browser. What it keeps stands in `dados`. */
export const armazemDeTeste = (dados = new Map<string, string>()) => ({
  getItem: (chave: string) => dados.get(chave) ?? null,
  setItem: (chave: string, valor: string) => dados.set(chave, valor),
  removeItem: (chave: string) => dados.delete(chave),
  clear: () => dados.clear(),
});
