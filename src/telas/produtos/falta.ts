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

/** The search knows only what is for sale. */
const acharDono = async ({ buscarProdutos, produto }: OCatalogo, productId: string, sku: string) => {
  const achados = await buscarProdutos(sku).catch(() => []);
  const dono = achados.find(p => p.productId === productId) ?? (await produto(sku));
  return dono?.productId === productId ? dono : null;
};

/** Why the store refused: for a code that another product has, whose it is. The refusal itself knows no name. */
export const faltaDaRecusa = async (r: Recusa, catalogo: OCatalogo): Promise<Falta> => {
  const productId = texto(r.detalhes?.productId);
  const sku = texto(r.detalhes?.sku);
  if (r.codigo !== 'CODE_IN_USE' || !productId || !sku) return { frase: r.motivo };
  const dono = await semEsperarMuito(acharDono(catalogo, productId, sku));
  const { descricao = null, preco = null } = dono ?? {};
  const emUso: CodigoEmUso = { productId, sku, descricao, preco, podeAbrir: catalogo.podeAbrirProduto() };
  return emUso;
};

/** What is being mended is not held against the person any longer. Done in place, for it is a keystroke. */
export const perdoar = (
  form: { falta: Falta | null },
  { name }: Campo,
  { raiz }: Pick<ContextoDoControle, 'raiz'>,
): void => {
  const { falta } = form;
  const errado = falta && ('frase' in falta ? falta.campo : 'codigo');
  // A missing price may come from the cost.
  if (!errado || (errado !== name && !(ehDoPreco(errado) && ehDoPreco(name)))) return;
  form.falta = null;
  raiz.querySelector('[aria-invalid]')?.removeAttribute('aria-invalid');
  raiz.querySelector('#falta')?.remove();
};

/** An open keyboard, or a long form, would hide it. */
export const criarMostrarFalta =
  ({ desenhar, raiz }: Pick<ContextoDoControle, 'desenhar' | 'raiz'>) =>
  (form: { falta: Falta | null }, falta: Falta | null): void => {
    form.falta = falta;
    desenhar();
    if (falta) raiz.querySelector('.form-do-produto :is(.erro, .atencao)')?.scrollIntoView({ block: 'nearest' });
  };
