import type { ContextoDoControle } from '../../casca/contrato';
import { criarVez } from '../../kit/vez';
import { doCodigo } from './busca';
import type { PortaDasPromocoes, ProdutoDaPromocao } from './contrato';
import type { PassoDaEdicao } from './estado';
import { foraDaPromocao } from './linhas';

type Contexto = Pick<ContextoDoControle, 'desenhar' | 'raiz'> & { porta: Pick<PortaDasPromocoes, 'buscar'> };

/** Why a product cannot enter; null where it can. */
const porQueNaoEntra = (
  { detalhe, rascunho }: PassoDaEdicao,
  achados: readonly ProdutoDaPromocao[],
  achado: ProdutoDaPromocao | undefined,
): string | null => {
  if (!achado)
    return achados.length ? 'Mais de um produto com esse texto: digite o código ou o EAN.' : 'Produto não encontrado.';
  const fora = foraDaPromocao(achado);
  if (fora === 'pesável') return 'Pesável fica fora desta etapa da promoção.';
  if (fora) return 'Sem preço de venda: defina o preço na ficha antes.';
  const jaEsta = [...detalhe.items, ...rascunho.incluir].some(i => i.productId === achado.productId);
  return jaEsta ? 'Esse produto já está na promoção.' : null;
};

/** A product enters a scheduled promotion by its code. `aberta` tells whether the edit is still there. */
export const criarIncluir = ({ desenhar, raiz, porta }: Contexto, aberta: (passo: PassoDaEdicao) => boolean) => {
  const novaVez = criarVez();
  return async (passo: PassoDaEdicao) => {
    const { rascunho } = passo;
    const codigo = rascunho.codigo.trim();
    if (!codigo) return;
    const vale = novaVez();
    Object.assign(rascunho, { procurando: true, erroDoCodigo: null });
    desenhar();
    const r = await porta.buscar(codigo);
    if (!vale() || !aberta(passo)) return;
    rascunho.procurando = false;
    const achado = r.ok ? doCodigo(r.data, codigo) : undefined;
    rascunho.erroDoCodigo = r.ok ? porQueNaoEntra(passo, r.data, achado) : r.motivo;
    if (achado && !rascunho.erroDoCodigo) {
      Object.assign(rascunho, { incluir: [...rascunho.incluir, achado], codigo: '' });
      // Drawn empty before and after, it would keep what was typed.
      const campo = raiz.querySelector<HTMLInputElement>('[data-form="pr-ed"] [name="codigo"]');
      if (campo) campo.value = '';
    }
    desenhar();
    // Out from under the buttons that stay in sight.
    if (rascunho.erroDoCodigo) raiz.querySelector('.erro-do-codigo')?.scrollIntoView({ block: 'center' });
  };
};
