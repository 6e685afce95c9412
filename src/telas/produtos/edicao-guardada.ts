import * as v from 'valibot';
import type { ContextoDoControle } from '../../casca/contrato';
import { ateSair, criarRascunho } from '../../kit/rascunho';
import { type FichaDoProduto, fichaDoProduto } from './contrato';
import { acompanharFicha, mudancasDaEdicao } from './edicao-regras';
import type { Edicao } from './estado';

const apresentacao = v.object({
  n: v.number(),
  presentationId: v.nullable(v.string()),
  unidade: v.string(),
  nome: v.string(),
  codigo: v.string(),
  fator: v.string(),
  preco: v.string(),
});
const guardada = v.object({
  ficha: fichaDoProduto,
  campos: v.record(v.string(), v.string()),
  aps: v.array(apresentacao),
  numeradas: v.number(),
});

/**
 * Keeps the half-done edit of one product. A person who has left it, or whose page the phone has thrown away, finds it
 * again.
 */
export const criarEdicaoGuardada = (ctx: Pick<ContextoDoControle, 'casca' | 'opcoes'>) => {
  const rascunho = criarRascunho(ctx, 'edicao', dados => v.parse(guardada, dados), ateSair);
  const ler = ({ productId }: FichaDoProduto) => {
    const antes = rascunho.ler();
    return antes?.ficha.productId === productId ? antes : null;
  };
  /** This product's edit is saved or given up. */
  const largar = ({ ficha }: Edicao) => {
    if (ler(ficha)) rascunho.guardar(null);
  };
  return {
    largar,
    guardar: (e: Edicao) => {
      const { ficha, campos, aps, numeradas } = e;
      if (mudancasDaEdicao(e).length) rascunho.guardar({ ficha, campos: { ...campos }, aps, numeradas });
      else largar(e);
    },
    /**
     * Puts the kept edit into the form of the same product, which was just opened with newer data. Answers whether
     * there is something to save.
     */
    retomar: (e: Edicao): boolean => {
      const { ficha } = e;
      const antes = ler(ficha);
      if (!antes) return false;
      Object.assign(e, antes, { campos: { ...e.campos, ...antes.campos } });
      acompanharFicha(e, ficha);
      return mudancasDaEdicao(e).length > 0;
    },
  };
};
