/** Turns a table of handlers by name into one that tells whether the name was its own. */
export const porNome =
  <A extends unknown[]>(tabela: Readonly<Record<string, (...args: A) => void>>) =>
  (nome: string, ...args: A): boolean => {
    const faz = Object.hasOwn(tabela, nome) ? tabela[nome] : undefined;
    faz?.(...args);
    return faz !== undefined;
  };
