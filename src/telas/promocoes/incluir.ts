import type { ContextoDoControle } from '../../casca/contrato';
import { lerCodigo } from './codigos-lidos';
import type { PortaDasPromocoes, ProdutoDaPromocao } from './contrato';
import type { PassoDaEdicao } from './estado';
import { foraDaPromocao } from './linhas';

type Contexto = Pick<ContextoDoControle, 'desenhar' | 'raiz'> & { porta: Pick<PortaDasPromocoes, 'buscar'> };

/** Why a product cannot enter; null where it can. */
const porQueNao = (
  { detalhe, rascunho }: PassoDaEdicao,
  achado: ProdutoDaPromocao | undefined,
  outros: boolean,
): string | null => {
  if (!achado && outros) return 'Mais de um produto com esse texto: digite o código ou o EAN.';
  if (!achado) return 'Produto não encontrado.';
  const fora = foraDaPromocao(achado);
  if (fora === 'pesável') return 'Pesável fica fora desta etapa da promoção.';
  if (fora) return 'Sem preço de venda: defina o preço na ficha antes.';
  const jaEsta = [...detalhe.items, ...rascunho.incluir].some(i => i.productId === achado.productId);
  return jaEsta ? 'Esse produto já está na promoção.' : null;
};

/** A product enters a scheduled promotion by its code. `aberta` tells whether the edit is still there. */
export const criarIncluir = (ctx: Contexto, aberta: (passo: PassoDaEdicao) => boolean) => {
  const incluir = (passo: PassoDaEdicao, codigo: string) => {
    const { rascunho } = passo;
    void lerCodigo(ctx.porta, codigo, {
      lista: rascunho,
      vale: () => aberta(passo),
      porQueNao: (achado, achados) => {
        const motivo = porQueNao(passo, achado, achados.length > 0);
        return motivo && `${codigo}: ${motivo}`;
      },
      adicionar: p => {
        rascunho.incluir = [...rascunho.incluir, p];
      },
      mudou: () => {
        ctx.desenhar();
        // Scroll to the line that tells of the missing code: the buttons at the foot of the screen may cover it.
        if (rascunho.faltam.has(codigo)) ctx.raiz.querySelector('.faltam-promo')?.scrollIntoView({ block: 'center' });
      },
    });
  };

  return {
    incluir: (passo: PassoDaEdicao) => {
      const codigo = passo.rascunho.codigo.trim();
      if (!codigo) return;
      passo.rascunho.codigo = '';
      // Empty the field: the reader may be typing the next code already, which would be joined to this one.
      const campo = ctx.raiz.querySelector<HTMLInputElement>('[data-form="pr-ed"] [name="codigo"]');
      if (campo) campo.value = '';
      incluir(passo, codigo);
    },
    procurarDeNovo: (passo: PassoDaEdicao) => {
      for (const codigo of passo.rascunho.faltam.keys()) incluir(passo, codigo);
    },
  };
};
