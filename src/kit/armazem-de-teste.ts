/**
 * `localStorage` or `sessionStorage` for tests, which run without a browser. As in a browser, what is kept stands in
 * properties of its own. `cabe` tells whether the device still has room.
 */
export const armazemDeTeste = (cabe: (chave: string, valor: string) => boolean = () => true) => {
  const dados: Record<string, string> = Object.create({
    getItem: (chave: string) => dados[chave] ?? null,
    setItem(chave: string, valor: string) {
      if (!cabe(chave, valor)) throw new Error('QuotaExceededError');
      dados[chave] = valor;
    },
    removeItem: (chave: string) => delete dados[chave],
    clear() {
      for (const chave of Object.keys(dados)) delete dados[chave];
    },
  });
  return dados;
};
