/** Tells whether a text that came with an action or a field is one of these. */
export const umDe = <T extends string>(...valores: readonly T[]) => {
  const todos: readonly string[] = valores;
  return (texto: string | undefined): texto is T => texto !== undefined && todos.includes(texto);
};
