import type { Campo } from '../../casca/contrato';
import { acompanharPreco, type CampoDoPreco, type CamposDoPreco, type LeitorDeDinheiro, margem } from './campos';

export const ehDoPreco = (nome: string): nome is CampoDoPreco =>
  nome === 'custo' || nome === 'markup' || nome === 'preco';

/**
 * Keeps a keystroke in the record that the form is drawn from. What follows from a cost, a markup or a price
 * changes in place: a redraw would make the next key wait on a slow phone.
 */
export const digitarNaFicha = (campos: CamposDoPreco, { name, value, form }: Campo, ler: LeitorDeDinheiro): void => {
  if (!(name in campos)) return;
  Object.assign(campos, { [name]: value });
  if (!ehDoPreco(name)) return;
  // A price that was there before the cost stays as the cost is typed, key by key.
  const semCusto = !(Number(ler(campos.custo)) > 0);
  if (name !== 'custo') campos.precoFica = name === 'preco' && value.trim() && semCusto ? '1' : '';
  else if (campos.preco.trim() && !campos.markup.trim()) campos.precoFica = '1';
  const segue = Object.entries(acompanharPreco(ler, campos, campos.precoFica ? 'preco' : name));
  for (const [nome, valor] of segue) {
    Object.assign(campos, { [nome]: valor });
    const outro = form?.querySelector<HTMLInputElement>(`[name="${nome}"]`);
    if (outro) outro.value = valor;
  }
  const figura = form?.querySelector('[data-r="margem"]');
  if (figura) figura.textContent = margem(ler(campos.custo), ler(campos.preco));
};
