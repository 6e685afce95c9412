/** Turns a table of handlers into a function that calls the one with the given name, and tells whether there is one. */
export const porNome =
  <A extends unknown[]>(tabela: Readonly<Record<string, (...args: A) => void>>) =>
  (nome: string, ...args: A): boolean => {
    const faz = Object.hasOwn(tabela, nome) ? tabela[nome] : undefined;
    faz?.(...args);
    return faz !== undefined;
  };

/** Makes handlers that need the record of what is open: while nothing is, they do nothing. */
export const comAberta =
  <R>(aberta: () => R | null) =>
  <A extends unknown[]>(faz: (aberta: R, ...args: A) => unknown) =>
  (...args: A): void => {
    const atual = aberta();
    if (atual) faz(atual, ...args);
  };
