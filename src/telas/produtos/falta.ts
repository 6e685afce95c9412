import type { Campo, ContextoDoControle } from '../../casca/contrato';
import { semEsperarMuito } from '../../kit/espera';
import type { CodigoEmUso } from '../../kit/sku';
import type { Recusa } from '../../porta/resultado';
import { ehDoPreco } from './digitar';
import type { Falta } from './estado';

interface Achado {
  productId: string;
  sku: string;
  descricao: string;
  preco: string | null;
}

/** The whole catalogue, which another feature reads. Nothing is found where the port has no search. */
export interface OCatalogo {
  buscarProdutos(termo: string): Promise<readonly Achado[]>;
  produto(codigo: string): Promise<Omit<Achado, 'sku'> | null>;
  /** The person may open a product. */
  podeAbrirProduto(): boolean;
}

const texto = (valor: unknown) => (typeof valor === 'string' && valor ? valor : null);

/** The search finds only products that are for sale. Any other is looked up by its number. */
const acharDono = async ({ buscarProdutos, produto }: OCatalogo, productId: string, sku: string) => {
  const achados = await buscarProdutos(sku).catch(() => []);
  const dono = achados.find(p => p.productId === productId) ?? (await produto(sku));
  return dono?.productId === productId ? dono : null;
};

/** Why the store refused. If another product has the code, its name is looked up: the refusal only has its number. */
export const faltaDaRecusa = async (r: Recusa, catalogo: OCatalogo): Promise<Falta> => {
  const productId = texto(r.detalhes?.productId);
  const sku = texto(r.detalhes?.sku);
  if (r.codigo !== 'CODE_IN_USE' || !productId || !sku) return { frase: r.motivo };
  const dono = await semEsperarMuito(acharDono(catalogo, productId, sku));
  const { descricao = null, preco = null } = dono ?? {};
  const emUso: CodigoEmUso = { productId, sku, descricao, preco, podeAbrir: catalogo.podeAbrirProduto() };
  return emUso;
};

/** Takes the error away once the person types into its field. No redraw: on a slow phone the next key would wait. */
export const perdoar = (
  form: { falta: Falta | null },
  { name }: Campo,
  { raiz }: Pick<ContextoDoControle, 'raiz'>,
): void => {
  const { falta } = form;
  const errado = falta && ('frase' in falta ? falta.campo : 'codigo');
  // Cost, markup and price follow one another: typing into one of them may correct the error of another.
  if (!errado || (errado !== name && !(ehDoPreco(errado) && ehDoPreco(name)))) return;
  form.falta = null;
  raiz.querySelector('[aria-invalid]')?.removeAttribute('aria-invalid');
  raiz.querySelector('#falta')?.remove();
};

/** Shows an error, and scrolls to it: an open keyboard or a long form could hide it. */
export const criarMostrarFalta =
  ({ desenhar, raiz }: Pick<ContextoDoControle, 'desenhar' | 'raiz'>) =>
  (form: { falta: Falta | null }, falta: Falta | null): void => {
    form.falta = falta;
    desenhar();
    if (falta) raiz.querySelector('.form-do-produto :is(.erro, .atencao)')?.scrollIntoView({ block: 'nearest' });
  };
