/**
 * What stands in a field of a form on the screen, whether it was sent or not; null while there is no such field. What
 * stands there belongs to the next question, also where another button asks it.
 */
export const digitado = (raiz: HTMLElement, form: string, nome: string): string | null =>
  raiz.querySelector<HTMLInputElement>(`[data-form="${form}"] [name="${nome}"]`)?.value ?? null;
